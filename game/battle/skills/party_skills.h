#pragma once

#include "game/battle/rules/battle.h"
#include "game/battle/rules/rule_table.h"
#include "game/battle/rules/skill.h"

#include <algorithm>
#include <array>

// The kinds of party skills. Most give more, the more members take part in them.

class CountedPartySkill : public PartySkill {
public:
	CountedPartySkill(Battle& battle, const Numbers& numbers) : PartySkill(battle), numbers(numbers) {}
	void Attach(int count, const std::vector<int>& cardIds) final {
		members = MembersByCardId(cardIds);
		this->count = count;
		Begin();
	}
	void Detach() override { StopListening(); }

protected:
	virtual void Begin() = 0;

	// What so many members are worth: from two of them on, up to six. A single number holds for any count.
	float Worth(float nothing) const {
		if (numbers.size() == 1) return numbers[0];
		return count >= 2 && count - 2 < int(numbers.size()) ? numbers[count - 2] : nothing;
	}
	bool TakesPart(const PlayerMonsterInstance& member) const {
		return std::ranges::find(members, &member) != members.end();
	}
	// Shows by whom something is done.
	void TouchMembers() const {
		for (auto* member : members) member->Bounce();
	}
	// Multiplies attacks of this turn.
	void Boost(float factor, const Choice& isChosen = {}) {
		if (!ScaleAttacks(factor, isChosen)) return;
		battle.observer.PlaySound("skillBoost");
		TouchMembers();
	}

	Numbers numbers;
	int count = 0;
	std::vector<PlayerMonsterInstance*> members;

private:
	// Another one for each id, also when there are several of a kind. A relief takes the part of the first.
	std::vector<PlayerMonsterInstance*> MembersByCardId(const std::vector<int>& ids) const {
		std::vector<PlayerMonsterInstance*> found;
		for (const int id : ids) {
			const auto& all = battle.rules.members;
			const auto member = std::ranges::find_if(all, [&](const auto& member) {
				return member->first.monsterId == id && std::ranges::count(found, member.get()) == 0;
			});
			if (member != all.end()) found.push_back(member->get());
		}
		return found;
	}
};

// --- Numbers of the members

class StatBonusPartySkill : public CountedPartySkill {
public:
	using CountedPartySkill::CountedPartySkill;

protected:
	void Begin() override { RaiseAttack(Worth(1)); }
	void RaiseAttack(float factor) {
		for (auto* member : members) member->stats.attack += member->stats.baseAttack * (factor - 1);
	}
	void RaiseRecovery(float factor) {
		for (auto* member : members) member->stats.recovery += member->stats.baseRecovery * (factor - 1);
	}
};

class StatBonusBPartySkill : public StatBonusPartySkill {
public:
	using StatBonusPartySkill::StatBonusPartySkill;

private:
	void Begin() override {
		for (auto* member : members) member->stats.hp += member->stats.baseHp * (Worth(1) - 1);
	}
};

class StatBonusCPartySkill : public StatBonusPartySkill {
public:
	using StatBonusPartySkill::StatBonusPartySkill;

private:
	void Begin() override { RaiseRecovery(Worth(1)); }
};

// Their skills begin charged by some turns.
class CountBonusPartySkill : public CountedPartySkill {
public:
	using CountedPartySkill::CountedPartySkill;

private:
	void Begin() override {
		if (battle.state.resumePending) return;
		for (auto* member : members)
			for (int turn = 0; turn < int(numbers[0]); ++turn) member->ChargeTurn();
	}
};

// When luck makes a skill ready again, theirs are charged by a turn.
class TurnCountPartySkill : public CountedPartySkill {
public:
	using CountedPartySkill::CountedPartySkill;

private:
	void Begin() override { Listen(battle.skills.skillRenewed, &TurnCountPartySkill::OnSkillRenewed); }
	void OnSkillRenewed() {
		for (auto* member : members) member->ChargeTurn();
	}
};

// --- The team

// Dodging.
class ScaledChancePartySkill : public CountedPartySkill {
public:
	using CountedPartySkill::CountedPartySkill;

private:
	void Begin() override { battle.team.dodgeChance += Worth(0); }
	void Detach() override { battle.team.dodgeChance -= Worth(0); }
};

// A fatal hit leaves a healthy team one hit point.
class ThresholdPartySkill : public CountedPartySkill {
public:
	using CountedPartySkill::CountedPartySkill;

private:
	void Begin() override { Listen(battle.events.teamHitIncomingLast, &ThresholdPartySkill::OnTeamHit); }
	void OnTeamHit(TeamHitIncoming& hit) {
		if (Survive(hit, numbers[0]) && !hit.preview) TouchMembers();
	}
};

// One new gem in so many is of the leader's element.
class SpawnComponentPartySkill : public CountedPartySkill {
public:
	using CountedPartySkill::CountedPartySkill;
	void Detach() override { battle.board.RemoveModifier(modifier); }

private:
	void Begin() override {
		modifier = battle.board.PushModifier([this](std::vector<int>& kinds) { FavourLeader(kinds); }, 0);
	}
	void FavourLeader(std::vector<int>& kinds) const {
		if (kinds.size() != 6) return;
		const int element = battle.rules.leaderMember->stats.element;
		const int repeats = int(numbers[0]) - 1; // of the five others
		std::vector<int> others = kinds;
		const int same = int(std::erase(others, element));
		kinds.clear();
		for (int i = 0; i < repeats; ++i) kinds.insert(kinds.end(), others.begin(), others.end());
		kinds.insert(kinds.end(), same + 4, element);
	}

	int modifier = 0;
};

// --- Attacks

// Now and then they attack harder.
class ChancePartySkill : public StatBonusPartySkill {
public:
	using StatBonusPartySkill::StatBonusPartySkill;

protected:
	void Begin() override {
		Listen(battle.events.teamAttackComputed, &ChancePartySkill::OnTeamAttackComputed);
	}
	virtual float Chance() const { return Worth(0); }
	virtual float Factor() const { return 2; }

private:
	void OnTeamAttackComputed() {
		if (battle.random.RandomChance(Chance(), BattleRandom::Skills))
			Boost(Factor(), [this](const PlayerMonsterInstance& member) { return TakesPart(member); });
	}
};

// The more hit points the team has lost, the more often.
class GrowingRatePartySkill : public ChancePartySkill {
public:
	using ChancePartySkill::ChancePartySkill;

private:
	float Chance() const override { return 1 - battle.team.hp / battle.team.maxHp; }
	float Factor() const override { return Worth(1); }
};

// Always stronger and healthier, too.
class DoubleRatePartySkill : public ChancePartySkill {
public:
	using ChancePartySkill::ChancePartySkill;

private:
	void Begin() override {
		RaiseAttack(numbers[0]);
		RaiseRecovery(numbers[1]);
		ChancePartySkill::Begin();
	}
	float Chance() const override { return numbers[2]; }
};

class ComboEventPartySkill : public CountedPartySkill {
public:
	using CountedPartySkill::CountedPartySkill;

private:
	void Begin() override {
		Listen(battle.events.teamAttackComputed, &ComboEventPartySkill::OnTeamAttackComputed);
	}
	void OnTeamAttackComputed() {
		if (battle.board.comboCount >= int(numbers[0])) Boost(numbers[1]);
	}
};

// What a heal has above the team's maximum strikes every enemy.
class PulseStrikePartySkill : public CountedPartySkill {
public:
	using CountedPartySkill::CountedPartySkill;

	static constexpr std::array ids{26, 27};

	// For so much healing.
	Hit MakeHit(float above) const {
		return {.amount = above * numbers[0] * float(count),
			.kind = skillHit,
			.allowZero = true,
			.ignoreAttribute = true,
			.direct = numbers[1] == 0};
	}

	int pauses = 0; // above 0 somebody else makes use of that healing

private:
	void Begin() override { Listen(battle.events.teamHpChanged, &PulseStrikePartySkill::OnTeamHpChanged); }
	void OnTeamHpChanged(float change) {
		constexpr double pause = 0.99;
		const float above = battle.team.hp + change - battle.team.maxHp;
		const double now = battle.time.Time().Now();
		if (pauses > 0 || change <= 0 || above < 1 || now - lastStrike <= pause) return;
		lastStrike = now;
		Shoot(ActiveEnemies(), MakeHit(above));
	}

	double lastStrike = -1;
};

// --- Board

// A battle begins with the gems of their elements enhanced.
class BoardPartySkill : public CountedPartySkill {
public:
	using CountedPartySkill::CountedPartySkill;

private:
	void Begin() override {
		if (battle.state.resumePending) return;
		for (auto* gem : battle.board.gems)
			if (std::ranges::any_of(
					members, [=](const auto* member) { return member->stats.element == gem->kind; }))
				gem->Upgrade();
	}
};
