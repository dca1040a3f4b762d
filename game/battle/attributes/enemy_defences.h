/*
 * Rules that lower the damage an enemy takes, at one of several points. The team's attacks can be
 * scaled to nothing once they are computed, a single hit can be scaled in enemyHitting, or its
 * amount can be cut in enemyHit. Another way is to change the enemy's defence itself as the team's
 * hit points move. Rules that depend on what happened earlier in the turn gather it in fields and
 * clear them at turnStarted.
 */
#pragma once

#include "game/battle/attributes/enemy_rule.h"

// Enemies that some hits hurt less.

// Before element and defence.
class EnemyDefence : public EnemyRule {
public:
	using EnemyRule::EnemyRule;

protected:
	void Begin(AttachReason) override { Listen(battle.events.enemyHitting, &EnemyDefence::OnEnemyHitting); }
	virtual void Soften(EnemyHitting&) = 0;

private:
	void OnEnemyHitting(EnemyHitting& hit) {
		if (&hit.target == enemy) Soften(hit);
	}
};

class EnemyAttributeTypeGuard : public EnemyDefence {
public:
	EnemyAttributeTypeGuard(Battle& battle, const Numbers& n)
		: EnemyDefence(battle, MarkOf({0, 62, 58, 60, 61, 63, 0, 0, 59}, n[0])), type(int(n[0])) {}

private:
	void Soften(EnemyHitting& hit) override {
		if (hit.attacker && hit.attacker->stats.type == type) hit.damage /= 2;
	}

	int type;
};

class EnemyAttributeTypeOnly : public EnemyDefence {
public:
	EnemyAttributeTypeOnly(Battle& battle, const Numbers& n)
		: EnemyDefence(battle, MarkOf({0, 139, 138, 137, 141, 140, 0, 0, 142}, n[0])), type(int(n[0])),
		  factor(n[1]) {}

private:
	void Soften(EnemyHitting& hit) override {
		// A hit without an attacker keeps its full damage. 1000 from a member of another type
		// becomes 250 at a factor of 0.25.
		if (hit.attacker && hit.attacker->stats.type != type) hit.damage *= factor;
	}

	int type;
	float factor;
};

class EnemyAttributeElementOnly : public EnemyDefence {
public:
	EnemyAttributeElementOnly(Battle& battle, const Numbers& n)
		: EnemyDefence(battle, MarkOf({0, 133, 132, 134, 136, 135}, n[0])), element(int(n[0])), factor(n[1]) {
	}
	// Names a weakness just when the beating element is also the one that isn't reduced; otherwise
	// a softened hit would be announced as a strong one.
	int GetWeakness(int beating) const override { return beating == element ? beating : Element::none; }

private:
	void Soften(EnemyHitting& hit) override {
		if (hit.attacker && hit.element != element) hit.damage *= factor;
	}

	int element;
	float factor;
};

// Against all that doesn't beat its element.
class EnemyAttributeElementResist : public EnemyDefence {
public:
	EnemyAttributeElementResist(Battle& battle, const Numbers& n) : EnemyDefence(battle, 0), factor(n[0]) {}

private:
	void TakeForm(AttachReason) override {
		constexpr std::array marks{0, 38, 37, 39, 41, 40, 0};
		// Places 0 and 6 have no mark, and at() throws for an element beyond them. The mark goes
		// by the original element, while Soften goes by the current one.
		if (const int mark = marks.at(enemy->stats.originalElement)) enemy->ShowAttributeMark(mark);
	}
	void Soften(EnemyHitting& hit) override {
		if (Element::IsAdvantage(hit.element, enemy->stats.element)) return;
		// Asks for the element's own multiplier to be left out, so that the factor stands in its
		// place.
		hit.skipElement = true;
		hit.damage *= factor;
	}

	float factor;
};

// Against elements whose own enhanced gems were cleared this turn: a quarter, or in its strict form at
// most 1.
class EnemyAttributeSpecialGemWard : public EnemyDefence {
public:
	EnemyAttributeSpecialGemWard(Battle& battle, const Numbers& n)
		: EnemyDefence(battle, n[0] ? 125 : 126), strict(n[0]) {}

private:
	void Begin(AttachReason reason) override {
		Listen(battle.events.gemsCleared, &EnemyAttributeSpecialGemWard::OnGemsCleared);
		Listen(battle.events.turnStarted, &EnemyAttributeSpecialGemWard::OnTurnStarted);
		// Each form hears one of two events. The strict one acts in enemyHit, the other through
		// the base's enemyHitting and Soften; calling the base for both would also quarter the
		// hits on the strict form.
		if (strict) {
			Listen(battle.events.enemyHit, &EnemyAttributeSpecialGemWard::OnEnemyHit);
		} else {
			EnemyDefence::Begin(reason);
		}
	}
	void Save(WordWriter& words) const override {
		for (const bool element : cleared) words.Add(element);
	}
	void Load(WordReader& words) override {
		for (bool& element : cleared) element = words.Next();
	}
	// Or-ing keeps an element marked when a later group of it holds no enhanced gem.
	void OnGemsCleared(GemsCleared& group) { cleared[group.element] |= group.enhancedCount > 0; }
	void OnTurnStarted() { cleared.fill(false); }
	void Soften(EnemyHitting& hit) override {
		if (cleared[hit.element]) hit.damage *= 0.25f;
	}
	void OnEnemyHit(EnemyHit& hit) {
		if (&hit.target == enemy && cleared[hit.element]) Shield(hit, true);
	}

	bool strict;
	std::array<bool, Element::count> cleared{};
};

// The weaker the team, the weaker its defence.
class EnemyAttributeHpLinkedDefence : public EnemyRule {
public:
	EnemyAttributeHpLinkedDefence(Battle& battle, const Numbers&) : EnemyRule(battle, 144) {}

private:
	void TakeForm(AttachReason) override {
		full = enemy->stats.unit->defence;
		current = enemy->stats.defence;
		Follow(battle.team.hp);
	}
	void Begin(AttachReason) override {
		Listen(battle.events.teamHpChanged, &EnemyAttributeHpLinkedDefence::OnTeamHpChanged);
	}
	// The change is added by hand because team.hp still has its old value when the event comes.
	void OnTeamHpChanged(float change) { Follow(battle.team.hp + change); }
	void Follow(float teamHp) {
		const float next = full * std::clamp(teamHp / battle.team.maxHp, 0.f, 1.f);
		// Moves the defence by the difference instead of setting it, so that changes by other
		// rules survive. With full at 1000 and the team falling to half, 500 is taken off; if
		// something else then adds 200, a full team brings it to 1200.
		enemy->stats.defence += next - std::exchange(current, next);
	}

	float full = 0, current = 0;
};

// The attack of one turn can't take more than this share of its hit points.
class EnemyAttributeAttackCap : public EnemyRule {
public:
	EnemyAttributeAttackCap(Battle& battle, const Numbers& n) : EnemyRule(battle, 143), share(n[0]) {}
	EnemyTerms GetTerms() const override { return {.amount = share}; }

private:
	void Begin(AttachReason) override {
		Listen(battle.events.turnStarted, &EnemyAttributeAttackCap::OnTurnStarted);
		Listen(battle.events.enemyHit, &EnemyAttributeAttackCap::OnEnemyHit);
	}
	void OnTurnStarted() { taken = 0; }
	void OnEnemyHit(EnemyHit& hit) {
		if (&hit.target != enemy || !battle.board.actionPending || !(hit.hitKind & (derivedHit | normalHit)))
			return;
		// With 10000 hit points and a share of 0.2 the turn's limit is 2001: after a hit of 1500,
		// one of 900 is cut to 501 and later ones to 0.
		const float left = enemy->stats.maxHp * share + 1 - taken;
		if (hit.damage > left) {
			hit.damage = left;
			hit.plainDamage = std::min(hit.plainDamage, left);
		}
		// Previews are capped but not counted, or looking ahead would use up the limit.
		if (!hit.preview) taken += hit.damage;
	}

	float share, taken = 0;
};

// Attacks on all enemies come to nothing: those that large groups made, or those that only a skill made.
class EnemyGateBlock : public EnemyRule {
public:
	EnemyGateBlock(Battle& battle, bool bySkill) : EnemyRule(battle, bySkill ? 199 : 198), bySkill(bySkill) {}

private:
	void Begin(AttachReason) override {
		Listen(battle.events.teamAttackComputed, &EnemyGateBlock::OnTeamAttackComputed);
	}
	void OnTeamAttackComputed() {
		const auto& rules = battle.rules;
		// Multiplies by 0 the attack of each member the test picks. Comparing hitsAllBySkill with
		// bySkill chooses the source to block, so EnemyAttributeGateClosedBlock, which passes
		// false, spares elements that hit all through a skill.
		ScaleAttacks(0, [&](const PlayerMonsterInstance& member) {
			const int element = member.stats.element;
			return rules.hitsAllByAttribute[element] && rules.hitsAllBySkill[element] == bySkill &&
				   battle.board.attackingElements[element];
		});
	}

	bool bySkill;
};

class EnemyAttributeGateClosedBlock : public EnemyGateBlock {
public:
	EnemyAttributeGateClosedBlock(Battle& battle, const Numbers&) : EnemyGateBlock(battle, false) {}
};

class EnemyAttributeGateOpenBlock : public EnemyGateBlock {
public:
	EnemyAttributeGateOpenBlock(Battle& battle, const Numbers&) : EnemyGateBlock(battle, true) {}
};
