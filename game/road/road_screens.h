#pragma once

// The screens of the road from the title into a battle and back; after RegisterUiPrefabs.
void RegisterRoadScreens();
