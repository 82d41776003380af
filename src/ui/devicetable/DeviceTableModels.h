#pragma once

/// Tells CTableModelFactory of the models in this folder. Called once at start, before the first page.
void registerDeviceTableModels();
