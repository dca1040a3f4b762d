#pragma once

#include "game/battle/attributes/enemy_rule.h"
#include "game/battle/rules/status.h"

// Costs the team a share of its hit points every turn. One for all poisoners, at the rate of the first.
class TeamPoisonStatus : public CountdownStatus {
public:
	static constexpr int id = -1; // no skill makes it
	static constexpr int sign = 25;

	TeamPoisonStatus(Battle& battle, float rate) : CountdownStatus(battle), rate(rate) {
		iconId = sign;
		skillId = id;
		turns = endless;
	}
	void Attach() override {}
	void End() override {}
	bool CountDown() override { return false; }
	void OnAttackEnd(float&) override { battle.rules.DamageTeamDirect(-HarmEachTurn()); }
	float HarmEachTurn() const override { return battle.team.maxHp * rate; }

	float rate;
	int sources = 0;
};

class EnemyAttributeTeamPoison : public EnemyRule {
public:
	EnemyAttributeTeamPoison(Battle& battle, const Numbers& n)
		: EnemyRule(battle, TeamPoisonStatus::sign), rate(n[0]) {}
	EnemyTerms GetTerms() const override { return {.amount = poison ? poison->rate : rate}; }

private:
	void Begin(AttachReason) override {
		auto* running = dynamic_cast<TeamPoisonStatus*>(battle.rules.FindFieldEffect(TeamPoisonStatus::id));
		if (running) {
			poison = std::static_pointer_cast<TeamPoisonStatus>(running->shared_from_this());
		} else {
			poison = std::make_shared<TeamPoisonStatus>(battle, rate);
			battle.rules.AddFieldEffect(poison, false);
		}
		++poison->sources;
	}
	void End() override {
		if (--poison->sources == 0) battle.rules.ClearFieldEffects();
	}
	// The one that set the rate may have fallen.
	void Save(WordWriter& words) const override { words.AddFloat(poison->rate); }
	void Load(WordReader& words) override { poison->rate = words.NextFloat(); }

	float rate;
	std::shared_ptr<TeamPoisonStatus> poison;
};
