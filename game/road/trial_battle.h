#pragma once

#include "game/road/battle_scene.h"

// Five members of five elements against three waves.
BattleSetup TrialFloor();

// A battle without a server, a login or anything at stake. Going on costs pretended diamonds, and after its
// end it begins again.
class TrialBattle : public BattleScene {
public:
	BattleSetup setup;

	// With the interface, which dialogs need; as the scene "trial" does it, or for another floor.
	static TrialBattle& Open(BattleSetup);

private:
	BattleSetup Prepare() const override { return setup; }
	void KeepBattleRecord(const std::string&) override {}
	void KeepProgressText(const std::string&) override {}
	void SetWaveIndex(int) override {}
	void PayForContinue() override;
	void LeaveBattle(const BattleResult&) override;
};
