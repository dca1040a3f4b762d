#pragma once

#include <string_view>

// A recipe of "sounds/battle.txt"; the same one starts once a frame at most.
void PlayBattleSound(std::string_view name);
void PlayBattleSound(std::string_view name, float delay);
