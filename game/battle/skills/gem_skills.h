#pragma once

#include "game/battle/rules/battle.h"
#include "game/battle/rules/rule_table.h"
#include "game/battle/rules/skill.h"

class PuzzleGem;

// Turns the gems of one kind into another.
class ElementShiftSkill : public ActiveSkill {
public:
	ElementShiftSkill(Battle& battle, const Numbers& numbers)
		: ActiveSkill(battle), from(int(numbers[0])), to(int(numbers[1])), enhance(numbers[2]) {}
	bool CanUse() const override;
	void Activate(PlayerMonsterInstance& user) override;

private:
	int from, to;
	bool enhance;
};

// Turns the gems of two kinds into a third.
class TwinElementShiftSkill : public ActiveSkill {
public:
	TwinElementShiftSkill(Battle& battle, const Numbers& numbers)
		: ActiveSkill(battle), first(int(numbers[0])), second(int(numbers[1])), to(int(numbers[2])) {}
	bool CanUse() const override;
	void Activate(PlayerMonsterInstance& user) override;

private:
	int first, second, to;
};

// Enhances the gems of an element, and turns hearts and the gems it beats into more of them.
class GemRecolorSkill : public ActiveSkill {
public:
	GemRecolorSkill(Battle& battle, const Numbers& numbers) : ActiveSkill(battle), element(int(numbers[0])) {}
	bool CanUse() const override;
	void Activate(PlayerMonsterInstance& user) override;

private:
	int element;
};

// Enhances the gems of one kind, or of all kinds.
class ElementEmpowerSkill : public ActiveSkill {
public:
	ElementEmpowerSkill(Battle& battle, const Numbers& numbers)
		: ActiveSkill(battle), element(numbers.empty() ? anyElement : int(numbers[0])) {}
	bool CanUse() const override;
	void Activate(PlayerMonsterInstance& user) override;

private:
	static constexpr int anyElement = -1;
	bool Touches(const PuzzleGem&) const;

	int element;
};

// Breaks gems and strikes every enemy, the harder the more there were. New gems come in their places.
class GemBurstSkill : public ActiveSkill {
public:
	// What breaks: the gems of the element or all others. What comes: any gem, or none of the element again.
	enum class Kind { Element, ElementForGood, AllOthers };

	GemBurstSkill(Battle& battle, const Numbers& numbers, Kind kind)
		: ActiveSkill(battle), element(int(numbers[0])), kind(kind) {}
	bool CanUse() const override;
	bool DealsDamage() const override { return true; }
	void Activate(PlayerMonsterInstance& user) override;

private:
	bool Breaks(const PuzzleGem&) const;
	Coroutine Strike(PlayerMonsterInstance& user, float weight);

	int element;
	Kind kind;
};

// Several gem changes in one.
class CompositeSkill : public ActiveSkill {
public:
	CompositeSkill(Battle&, const Numbers&);
	bool CanUse() const override;
	void Activate(PlayerMonsterInstance& user) override;

private:
	std::vector<std::shared_ptr<ActiveSkill>> parts;
};
