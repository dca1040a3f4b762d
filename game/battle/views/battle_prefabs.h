/*
 * Declares the call that registers the battle's prefabs by name.
 */
#pragma once

void RegisterBattlePrefabs();
