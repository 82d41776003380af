#pragma once

/// Makes the models of this folder known to CTableModelFactory.
void registerUpgradeTableModels();
