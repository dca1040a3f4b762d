#pragma once

#include "game/battle/views/battle_view.h"

#include <vector>

class Sound;
class ComboView;
class GuidePointer;
class MemberIcon;
class SignRow;
class TeamGauge;

// The player's side of a battle: the team's row with its hit points, what the matches add up to, and the
// lasting effects of both sides.
class TeamView : public BattleView {
public:
	Ref<GameObject> row;
	Ref<TeamGauge> gauge;
	Ref<ComboView> combos;
	Ref<SignRow> signs;
	std::vector<Ref<MemberIcon>> icons; // by the member's place in the list

	void Show(Battle&) override;
	bool CloseText() override;
	void Update() override;

	void MemberCharged(const PlayerMonsterInstance&, int element, Vec2 centre) override;
	void AttackChanged(const PlayerMonsterInstance&, float seconds) override;
	void AttackTaken(const PlayerMonsterInstance&) override;
	void MemberTouched(const PlayerMonsterInstance&) override;
	void MemberMarked(const PlayerMonsterInstance&, bool on) override;
	void SkillChargeChanged(const PlayerMonsterInstance&) override;
	void SkillStarted(const PlayerMonsterInstance&, const ActiveSkill&, float seconds) override;
	void SkillFinished(const PlayerMonsterInstance&) override;
	void MemberRelieved(const PlayerMonsterInstance& leaving, const PlayerMonsterInstance& coming) override;
	void TeamShot(const ShotAtEnemy&) override;

	void RecoveryCharged(float amount, int element, Vec2 centre) override;
	void TurnRecoveryChanged(float total) override;
	void TeamHpChanged(float change) override;
	void TeamHit(float damage, const EnemyInstance*, int element) override;
	void HitsShown() override;
	void TeamDefeated() override;
	void TeamRevived() override;

	void GroupCleared(const GroupClear&) override;
	void ComboFinished(int comboCount) override;
	void TeamAttackFinished() override;
	void BoardBrightened() override;
	void PanelsChanged() override { RefreshSigns(); }
	void SignsChanged() override { RefreshSigns(); }
	void PlayerTurnStarted() override { RefreshSigns(); }
	void ShowEffect(const BattleEffect&) override;
	void WaveBuilt() override;
	void EntranceFinished() override;

private:
	void Build();
	MemberIcon& AddIcon(PlayerMonsterInstance&);
	MemberIcon* IconOf(const PlayerMonsterInstance&) const; // null before the team stands
	void WhenCharged(Fn show);
	void RefreshSigns();
	void ShowHint();
	// Of a skill that is heard as no other one: ready before it is used. False: it has none, or they are
	// there.
	bool LoadExtraSounds(int skill);

	Battle* battle = nullptr;
	Ref<GameObject> info;                                // about a member, while a finger rests on it
	const PlayerMonsterInstance* actingMember = nullptr; // uses its skill
	int actingSkill = 0;
	std::shared_ptr<Sound> greatSound, greatEnd; // if somebody needs them
	double chargedAt = -1;
	float loss = 0;       // of hit points, by no hit
	Ref<GuidePointer> hint; // a hand over a member whose skill waits to be used
	float idle = 0;
	bool knowsSkills = false; // has used one in this battle
	bool isEntering = false;  // the enemies are: no skill can be used, and nothing seals it
};
