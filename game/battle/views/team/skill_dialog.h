#pragma once

class PlayerMonsterInstance;

// Asks whether the member shall use its skill, and which one if it has several; or says why it can't. Without
// the question in the settings, a single skill that can be used is used at once.
void OpenSkillDialog(PlayerMonsterInstance&);
