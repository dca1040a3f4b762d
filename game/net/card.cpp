/*
 * Builds cards from a kind or from a server record, keeps their experience and level within
 * bounds, and answers what a card is worth to the current player. The previews are copies that go
 * through SetExp, so their level follows the same way as an owned card's. The questions about
 * bonus, materials and marks read GameServer::Player() at the moment of the call and store nothing
 * in the card.
 */
#include "game/net/card.h"

#include "game/core/common.h"
#include "game/core/game_constants.h"
#include "game/core/game_text.h"
#include "game/net/game_server.h"

#include <fmt/format.h>

Card::Card(int monster, int level, int skillLevel, int boosts)
	: Monster(monster), skillLevel(skillLevel), boosts(boosts) {
	SetExp(ExpForLevel(level));
	// The level asked for has the last word over the one that SetExp derived.
	SetLevel(level);
}

Card::Card(const GameJSON::CardRecord& record)
	: Monster(record.monster), uid(record.uid), skillLevel(record.skill), boosts(record.boost),
	  extra(record.extra), acquiredTime(record.time) {
	SetExp(record.exp);
	SetLevel(record.level);
}

void Card::SetExp(int newExp) {
	// Experience beyond the last level is lost here, not carried along.
	exp = std::clamp(newExp, 0, MaxExp());
	SetLevel(LevelForExp(exp));
}

// Leaves exp as it is. The inner max keeps the bounds in order for a kind whose maxLevel is 0, as
// clamp requires.
void Card::SetLevel(int newLevel) { level = std::clamp(newLevel, 1, std::max(maxLevel, 1)); }

// The level isn't taken over but derived again from the experience.
void Card::Take(const master::Grown& grown) {
	SetExp(grown.exp);
	skillLevel = grown.skill;
	boosts = grown.boosts;
}

Card Card::WithAddedExp(int gain) const { return WithExp(exp + gain); }

// The copy keeps the uid, so a preview of an owned card still answers for its marks and teams.
Card Card::WithExp(int newExp) const {
	Card card = *this;
	card.SetExp(newExp);
	return card;
}

Card Card::WithLevel(int newLevel) const { return WithExp(ExpForLevel(newLevel)); }

std::string Card::LevelText() const {
	// A kind with a single level shows "1", not the text for a finished card.
	return maxLevel > 1 && level >= maxLevel ? GameText::Get("max_level") : std::to_string(level);
}

std::string Card::BoostText(int boosts) {
	if (boosts == 0) return {};
	constexpr double percentOfOne = 0.3;
	// Three significant digits hide binary remainders: 3 boosts give 0.9, 5 give 1.5.
	return GameText::Format("card_boosted", {{"boosts", GameText::FormatCount(boosts, "card_boost")},
												{"percent", fmt::format("{:.3g}", boosts * percentOfOne)}});
}

master::Merge::Terms Card::MergeTerms() {
	// Needs a loaded profile.
	return {.event = GameServer::Player().profile->user.boost,
		.sameElement = GameConstants::SameAttributeBonus(),
		.sameGroup = GameConstants::SameGroupBonus()};
}

float Card::BonusFactor() const {
	const CardPtr& target = GameServer::Player().focusCard;
	if (!target) return 1;
	const auto terms = MergeTerms();
	return MergeBonus(*target, terms.sameElement, terms.sameGroup) *
		   static_cast<float>(master::EventFactor(terms.event));
}

int Card::ValueAWithBonus() const {
	const CardPtr& target = GameServer::Player().focusCard;
	// With a card being worked on, this is the gain of a trial merge with this card as the one
	// material.
	return target ? master::Merge(target->Grown(), {Grown()}, MergeTerms()).gain : ValueA();
}

bool Card::HasEvolveMaterials() const {
	const auto& owned = GameServer::Player().materialCounts;
	return CanEvolve() && !materials.empty() && std::ranges::all_of(materials, [&](int kind) {
		const auto found = owned.find(kind);
		// A kind listed twice must be owned twice: for {7, 7, 9} the player needs two of 7 and one
		// of 9.
		return found != owned.end() && found->second >= std::ranges::count(materials, kind);
	});
}

static bool Holds(const std::vector<int>& uids, int uid) {
	return std::ranges::find(uids, uid) != uids.end();
}

bool Card::IsMarked1() const { return Holds(GameServer::Player().Favourites(), uid); }
void Card::SetMarked1(bool on) { GameServer::Player().SetMark(uid, on, true); }
bool Card::IsMarked2() const { return Holds(GameServer::Player().Marked(), uid); }
void Card::SetMarked2(bool on) { GameServer::Player().SetMark(uid, on, false); }
bool Card::IsInTeamSet() const { return GameServer::Player().TeamOf(*this) != 0; }

bool Card::IsProfileCard() const {
	const auto& profile = GameServer::Player().profile;
	return profile && profile->leaderUid == uid;
}

bool Card::IsNew() const {
	const int age = Common::GetServerUnixTime() - acquiredTime; // below 0 if a clock was ahead
	return age >= 0 && age <= GameConstants::NewCardSeconds();
}
