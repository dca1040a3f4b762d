#pragma once

#include "game/battle/rules/rule_table.h"
#include "game/battle/rules/skill.h"
#include "game/battle/rules/status.h"

// Calls another monster in its user's place.
class ReliefSkill : public ActiveSkill {
public:
	ReliefSkill(Battle& battle, const Numbers&) : ActiveSkill(battle) {}
	void Activate(PlayerMonsterInstance& user) override;
};

// A skill that leaves a lasting effect, which is built from the skill's own numbers. It can't be used while
// an effect of the same kind lasts.
template <class Effect> class EffectSkill : public ActiveSkill {
public:
	using Maker = std::shared_ptr<Effect> (*)(Battle&, const Numbers&);

	EffectSkill(Battle& battle, const Numbers& numbers, Maker make)
		: ActiveSkill(battle), numbers(numbers), make(make) {}

	std::shared_ptr<Status> MakeStatus(PlayerMonsterInstance& user) const override { return Make(user); }

protected:
	std::shared_ptr<Effect> Make(PlayerMonsterInstance& user) const {
		auto effect = make(battle, numbers);
		effect->skillId = id;
		effect->user = &user;
		return effect;
	}
	int Kind() const { return make(battle, numbers)->kind; }

private:
	Numbers numbers;
	Maker make;
};

// On the battle as a whole.
class FieldStatusSkill : public EffectSkill<CountdownStatus> {
public:
	using EffectSkill::EffectSkill;
	bool CanUse() const override;
	Obstacle GetObstacle() const override { return Obstacle::SameEffect; }
	void Activate(PlayerMonsterInstance& user) override;
};

// Strikes every enemy with a multiple of the team's hit points first, even if the effect lasts already.
class StrikeFieldSkill : public FieldStatusSkill {
public:
	StrikeFieldSkill(Battle& battle, const Numbers& numbers, Maker make)
		: FieldStatusSkill(battle, numbers, make), factor(numbers[1]), element(int(numbers[2])) {}
	bool CanUse() const override;
	Obstacle GetObstacle() const override { return Obstacle::NoStrength; }
	bool DealsDamage() const override { return true; }
	void Activate(PlayerMonsterInstance& user) override;

private:
	float factor;
	int element;
};

// An effect that may strike as it begins.
class BoostFieldSkill : public FieldStatusSkill {
public:
	BoostFieldSkill(Battle& battle, const Numbers& numbers, Maker make)
		: FieldStatusSkill(battle, numbers, make), strikesLater(numbers[4]) {}
	bool DealsDamage() const override { return !strikesLater; }

private:
	bool strikesLater;
};

// On every enemy, each with an effect of its own.
class EnemyStatusSkill : public EffectSkill<EnemyStatus> {
public:
	using EffectSkill::EffectSkill;
	bool CanUse() const override;
	Obstacle GetObstacle() const override;
	void Activate(PlayerMonsterInstance& user) override;
};
