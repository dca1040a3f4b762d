/*
 * To be called before the prefab "battle/stage" is spawned.
 */
#pragma once

void RegisterStagePrefabs();
