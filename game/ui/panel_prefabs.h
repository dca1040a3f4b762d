#pragma once

void RegisterPanelPrefabs(); // called by RegisterUiPrefabs
