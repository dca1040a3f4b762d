#pragma once

// What the server tells, codes, help and guide; after RegisterUiPrefabs.
void RegisterNewsScreens();
