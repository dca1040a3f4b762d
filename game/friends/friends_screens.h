#pragma once

// All that is built by name here; after RegisterUiPrefabs.
void RegisterFriendsScreens();
