#pragma once

#include "game/net/monster.h"

// One card that a player owns, or the preview of one.
class Card : public Monster {
public:
	int uid = 0; // 0: a preview
	int skillLevel = 1, boosts = 0, extra = 0;
	int acquiredTime = 0; // server clock

	explicit Card(int monster, int level = 1, int skillLevel = 1, int boosts = 0);
	explicit Card(const GameJSON::CardRecord& record);

	int Exp() const { return exp; }
	int Level() const { return level; }
	void SetExp(int exp); // the level follows; neither passes the last level
	void SetLevel(int level);
	master::Grown Grown() const { return {this, exp, level, skillLevel, boosts}; }
	void Take(const master::Grown&); // of the same kind

	// Previews of what an owned card would become.
	Card WithAddedExp(int gain) const;
	Card WithExp(int exp) const;
	Card WithLevel(int level) const;

	int ExpAtLevel() const { return ExpForLevel(level); }
	int ExpAtNextLevel() const { return ExpForLevel(level + 1); }
	int ExpIntoLevel() const { return exp - ExpAtLevel(); }
	int ExpSpanOfLevel() const { return ExpAtNextLevel() - ExpAtLevel(); }
	std::string LevelText() const;
	std::string BoostText() const { return BoostText(boosts); }
	static std::string BoostText(int boosts); // and what they do; empty: there are none

	// Hit points, attack and recovery, with boosts.
	int Stat1() const { return StatAt(hp, level, boosts); }
	int Stat2() const { return StatAt(attack, level, boosts); }
	int Stat3() const { return StatAt(recovery, level, boosts); }

	int ValueA() const { return mergeExp.At(level); }  // experience that it gives when merged
	int ValueB() const { return salePrice.At(level); } // coins
	int Level100() const { return MergePrice(level); } // coins for each material merged into it
	int EvolveValue() const { return EvolvePrice(); }  // coins
	// What it gives to the card that is being worked on.
	float BonusFactor() const;
	static master::Merge::Terms MergeTerms(); // of today, for any card
	int ValueAWithBonus() const;

	NormalSkill ActiveSkill() const { return NormalSkill(activeSkillId, skillLevel); }
	bool CanEvolve() const { return evolvesInto != 0; }
	bool HasEvolveMaterials() const; // the player owns them all

	bool IsMarked1() const; // a favourite: neither sold nor used up
	void SetMarked1(bool on);
	bool IsMarked2() const;
	void SetMarked2(bool on);
	bool IsInTeamSet() const;
	bool IsProfileCard() const; // shown to other players
	bool IsInUse() const { return IsInTeamSet() || IsProfileCard(); }
	bool IsNew() const;

private:
	int exp = 0, level = 1;
};

using CardPtr = std::shared_ptr<Card>;
