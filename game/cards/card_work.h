#pragma once

#include "game/core/game_text.h"
#include "game/net/card.h"
#include "game/ui/framework/screen_id.h"
#include "platform/basics.h"

#include <array>
#include <optional>
#include <set>

class DialogBuilder;
enum class CardUse;
struct IconData;

// What the card screens hand each other, as GameServer::Player().Of<CardWork>(). The card that all this is
// for is the player's focusCard.
struct CardWork {
	std::array<CardPtr, 5> mergeMaterials;
	int editSlot = 0; // the material's place that is being chosen

	std::set<int> unsold; // uids of what the server was to buy, but didn't

	std::vector<CardPtr> Materials() const; // without the empty places
	void Focus(CardPtr);                    // begins anew with this one
	// After an answer: cards that are gone leave their places, the others are what they are now.
	void Follow();

	static Card Evolved(const Card&); // what it would become
	// The one that would be missed least; none: he has none to give.
	static CardPtr LeastOfKind(int monster, const std::vector<CardPtr>& taken);

	// He would miss it: it is rare, or rarer than all his team, has grown, could evolve, or none is
	// left when he gives so many.
	static bool IsDear(const Card&, int given = 1);
	// First what is made for it, then whom he wouldn't miss: they are marked. Last come the grown ones and
	// those who aren't free. Returns the text that tells of the order, if anybody is spare.
	static const char* SortToGive(
		std::vector<IconData>&, CardUse, const std::function<bool(const Card&)>& isFree);
	static std::vector<CardPtr> DearOnes(const std::vector<CardPtr>& given);
	static std::string WhyDear(const std::vector<CardPtr>&);
	static void ShowIn(DialogBuilder&, std::vector<CardPtr>); // the rarest of them, if they are many

	// Who could no longer evolve without these cards, and which of them he needs.
	struct Need {
		CardPtr whom, what;
		GameText::Values Names() const { return {{"name", whom->Name()}, {"food", what->Name()}}; }
	};
	// One for each kind that is given. What monsters of the kind `except` need doesn't count.
	static std::vector<Need> FindNeeds(const std::vector<CardPtr>& given, int except = 0);

	// The last merge or evolution, to be shown: the card before it, and what it took in.
	std::optional<Card> before;
	std::vector<CardPtr> used;
};

// What merging would do to a card.
struct MergePlan {
	MergePlan(const Card& base, const std::vector<CardPtr>& materials);
	// It has learned all that they could teach it.
	bool IsInVain(const Card& base) const;

	Card result;
	int price = 0, gain = 0; // coins, experience
	int boosts = 0;          // with those that it can't hold
};
