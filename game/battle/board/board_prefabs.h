/*
 * One call makes the board known to the prefabs by name.
 */
#pragma once

void RegisterBoardPrefabs();
