#pragma once

/// Gives the whole program its look: Fusion with res/style.qss, the palette and the font. Called once at
/// start, before the first window.
void applyLook();
