#pragma once

#include "game/battle/rules/battle.h"

#include <functional>

// Uses the skill that was chosen; false: it could not be used.
using SkillUse = std::function<bool(SkillChoice, int index)>;

// One of its skills is ready and would do something.
bool HasUsefulSkill(const Battle&, PlayerMonsterInstance&);

// Asks whether the member shall use its skill, and which one if it has several; or says why it can't, or that
// it would hurt nobody. Without the question in the settings, a single skill that does something is used at
// once.
void OpenSkillDialog(const Battle&, PlayerMonsterInstance&, SkillUse);
