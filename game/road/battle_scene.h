#pragma once

#include "game/battle/rules/battle.h"
#include "game/battle/views/battle_tutorial.h"

#include <functional>
#include <memory>

// Holds the running battle and speaks for the player: keeps what must outlast it, asks him, pays for him, and
// leads him away when it is over.
class BattleScene : public BehaviourBase, public BattlePlayer {
public:
	static BattleScene* Current(); // null: there is no battle
	static void OpenMenu();        // the pause menu; nothing while the battle is ending
	static void GiveUp();          // from that menu: he is asked when it has gone

	std::unique_ptr<Battle> battle;
	Ref<BattleView> view;
	Ref<BattleTutorial> tutorial; // none: nobody is taught here

	void Awake() override;
	void Start() override;
	void Update() override;
	void OnDestroy() override;

protected:
	virtual BattleSetup Prepare() const; // the floor that the player has entered

private:
	void KeepBattleRecord(const std::string& text) override;
	void KeepProgressText(const std::string& text) override;
	void SetWaveIndex(int wave) override;
	void OfferContinue(ContinueOffer) override;
	void PayForContinue() override;
	void OfferRevival() override;
	void LeaveBattle(const BattleResult&) override;

	void Open();
	void AskToPayAgain();
	void AskRetreat();
	void OpenShop(); // for diamonds, and back into the battle
	void AskWhereTo();
	Fn InBattle(std::function<void(Battle&)> act);
	Coroutine Leave(BattleResult);
	void Close();

	bool isLeaving = false; // asked from the menu: meanwhile the battle stands still
};
