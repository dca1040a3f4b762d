/*
 * Holds the rules for giving cards away and for what a merge or an evolution would make of one.
 * The list screens use SortToGive to put what can be spared first; before a sale, DearOnes,
 * WhyDear and FindNeeds supply the warnings. All of them judge by ReasonToKeep and by how many of
 * a kind the box would still hold. Previews are worked out on copies, so the player's cards stay
 * as they are.
 */
#include "game/cards/card_work.h"

#include "game/core/common.h"
#include "game/core/game_constants.h"
#include "game/net/game_server.h"
#include "game/ui/card_use.h"
#include "game/ui/dialogs/dialog_builder.h"
#include "game/ui/framework/ui_camera.h"
#include "game/ui/widgets/card_cell.h"
#include "game/ui/widgets/card_icon.h"

#include <fmt/ranges.h>

std::vector<CardPtr> CardWork::Materials() const {
	std::vector<CardPtr> cards;
	std::ranges::copy_if(
		mergeMaterials, std::back_inserter(cards), [](const CardPtr& card) { return card != nullptr; });
	return cards;
}

void CardWork::Focus(CardPtr card) {
	// The materials were chosen for the former card, and the new one might even be among them.
	mergeMaterials = {};
	GameServer::Player().focusCard = std::move(card);
}

// Looks up the held cards again by uid, for places are compared by CardPtr and an old pointer
// would no longer match the box. A card that is gone becomes null. A material is dropped as well
// once it is in use or marked; the focus card may be either.
void CardWork::Follow() {
	PlayerState& player = GameServer::Player();
	const CardCollection& box = player.profile->cards;
	if (player.focusCard) player.focusCard = box.GetCard(player.focusCard->uid);
	for (CardPtr& card : mergeMaterials) {
		if (card) card = box.GetCard(card->uid);
		if (card && (card->IsInUse() || card->IsMarked1())) card = nullptr;
	}
}

Card CardWork::Evolved(const Card& card) {
	if (!card.CanEvolve()) return card;
	Card next(card.evolvesInto);
	// The uid stays, so the new form still counts as the same card in the box. One that cannot
	// evolve comes back as an unchanged copy.
	next.uid = card.uid;
	next.Take(master::Evolve(card.Grown(), next));
	return next;
}

CardPtr CardWork::LeastOfKind(int monster, const std::vector<CardPtr>& taken) {
	const PlayerState& player = GameServer::Player();
	auto cards = player.profile->cards.GetOfferCardsOfKind(monster, false);
	std::erase_if(cards, [&](const CardPtr& card) {
		return card == player.focusCard || std::ranges::find(taken, card) != taken.end();
	});
	// Pairs compare the mark first, and false comes before true: an unmarked card with 500
	// experience is taken before a marked one with none. Among equals in this, the least
	// experience goes.
	const auto least = std::ranges::min_element(
		cards, {}, [](const CardPtr& card) { return std::pair(card->IsMarked2(), card->Exp()); });
	return least == cards.end() ? nullptr : *least;
}

// An equal rarity in the team is enough to make this false. For an empty team all_of is true, so a
// fighting card then counts as rarer.
static bool IsRarerThanTheTeam(const Card& card) {
	return UseOf(card) == CardUse::Fighting &&
		   std::ranges::all_of(GameServer::Player().ActiveTeam().Cards(),
			   [&](const CardPtr& member) { return member->rarity < card.rarity; });
}

// The gravest reason to keep it; empty: there is none.
static std::string ReasonToKeep(const Card& card, bool isLast) {
	// The first reason that holds wins, so the order is the ranking. A grown card is dear even if
	// others of its kind remain; the reasons with isLast need to know that none would.
	if (card.Exp() > 0) return "dear_grown";
	if (card.rarity >= GameConstants::rarityToWarnAbout) return "dear_rare";
	if (isLast && card.HasEvolveMaterials()) return "dear_evolves";
	if (IsRarerThanTheTeam(card)) return "dear_rarer";
	const CardUse use = UseOf(card);
	const bool isUseful = use == CardUse::Fighting || use == CardUse::Evolution;
	return isUseful && isLast ? "dear_only" : "";
}

bool CardWork::IsDear(const Card& card, int given) {
	// given is how many of this kind are to go. Of three owned, giving two leaves one and 3 <= 2
	// is false; giving three makes it the last.
	const bool isLast = GameServer::Player().profile->cards.CountCardsOfKind(card.id) <= given;
	return !ReasonToKeep(card, isLast).empty();
}

static void MarkAsSpare(const IconData&, CardCell& cell) {
	cell.SetNote(GameText::Get("card_spare"), Look::accent);
}

const char* CardWork::SortToGive(
	std::vector<IconData>& cards, CardUse use, const std::function<bool(const Card&)>& isFree) {
	enum Rank { Best, Spare, Dear, Grown, Kept };
	std::map<int, int> given, ranks; // so many of a kind; by uid
	for (IconData& entry : cards) {
		const Card& card = *entry.card;
		const int count = GameServer::Player().profile->cards.CountCardsOfKind(card.id);
		const CardUse best = UseOf(card);
		const bool mayGo = isFree(card), isPlain = card.Exp() == 0;
		// Counts the plain, free cards of a kind as they come, and the one that reaches the full
		// count is the last. Of three such cards two are Spare and the third is Dear. If one of
		// the three is in use, the count stops at 2 and both others may go.
		const bool isLast = mayGo && isPlain && ++given[card.id] == count;
		const bool isDear = IsDear(card) || isLast || best == CardUse::Evolution || best == CardUse::Sale;
		ranks[card.uid] = !mayGo ? Kept : best == use ? Best : !isPlain ? Grown : isDear ? Dear : Spare;
		if (ranks[card.uid] <= Spare) entry.onShown = MarkAsSpare;
	}
	const auto rankOf = [&](const IconData& entry) { return ranks[entry.card->uid]; };
	// A stable sort keeps the order the player chose within each rank. The text returned tells
	// that dear cards come last just when something to spare stands at the front.
	std::ranges::stable_sort(cards, {}, rankOf);
	return !cards.empty() && rankOf(cards.front()) <= Spare ? "card_box_dear_last" : "card_box_count";
}

std::vector<CardPtr> CardWork::DearOnes(const std::vector<CardPtr>& given) {
	std::vector<CardPtr> dear;
	std::ranges::copy_if(given, std::back_inserter(dear), [&](const CardPtr& card) {
		// Counted within the same gift: two cards of a kind with none left over are both dear,
		// though either alone would not be for that reason.
		return IsDear(*card, int(std::ranges::count(given, card->id, &Card::id)));
	});
	return dear;
}

// Whoever is dear for no graver reason is the last of its kind.
static std::string WhyIsDear(const Card& card) {
	return UseOf(card) == CardUse::Sale ? "dear_sale" : ReasonToKeep(card, true);
}

std::string CardWork::WhyDear(const std::vector<CardPtr>& cards) {
	if (cards.empty()) return {};
	const Card& card = *cards.front();
	const int count = int(cards.size());
	int coins = 0;
	std::vector<std::string> reasons;
	for (const CardPtr& one : cards) {
		coins += one->ValueB();
		const std::string reason = WhyIsDear(*one);
		// Reasons are gathered once each, in the order of the cards. Grown, rare, grown gives two,
		// which end up as one sentence joined by ", or ".
		if (!std::ranges::count(reasons, reason)) reasons.push_back(reason);
	}
	const GameText::Values values{{"name", card.Name()}, {"level", card.Level()}, {"count", count},
		{"exp", Common::FormatNumber(card.Exp())}, {"coins", Common::FormatNumber(coins)}};
	const std::string& first = reasons.front();
	if (count == 1) return GameText::Format(first, values);
	const bool isShared = reasons.size() == 1;
	if (isShared && first == "dear_sale") return GameText::Format("dear_sales", values);
	const bool areAlike = std::ranges::count(cards, card.id, &Card::id) == count;
	if (isShared && first == "dear_only" && areAlike) return GameText::Format("dear_last", values);
	// first refers into this vector, so it must not be read as a key after this loop.
	for (std::string& reason : reasons) reason = GameText::Get(reason + "_many");
	return GameText::Format(
		"dear_many", {{"count", count}, {"reasons", fmt::format("{}", fmt::join(reasons, ", or "))}});
}

void CardWork::ShowIn(DialogBuilder& box, std::vector<CardPtr> cards) {
	constexpr std::size_t most = 10;
	// Sorted before the cut, so that with more than ten cards the rarest are the ones shown.
	std::ranges::stable_sort(cards, std::greater(), &Card::rarity);
	if (cards.size() > most) cards.resize(most);
	for (const CardPtr& card : cards)
		box.AddIcon(CardIcon::CreateForMonster(card->id, *UiCamera::RootTransform()).Object());
}

std::vector<CardWork::Need> CardWork::FindNeeds(const std::vector<CardPtr>& given, int except) {
	const CardCollection& box = GameServer::Player().profile->cards;
	const auto isGiven = [&](const CardPtr& card) { return std::ranges::find(given, card) != given.end(); };
	std::vector<Need> needs;
	for (const auto& [uid, whom] : box.cards) {
		if (!whom->CanEvolve() || isGiven(whom) || whom->id == except) continue;
		for (const CardPtr& what : given) {
			// If whom needs two of a kind, three are on offer and two are given, one is left: 1 <
			// 2 makes it a need. whom itself is not counted, as it cannot be its own material.
			const auto needed = std::ranges::count(whom->materials, what->id);
			const auto isLeft = [&](const CardPtr& card) { return card != whom && !isGiven(card); };
			if (needed == 0 ||
				std::ranges::count_if(box.GetOfferCardsOfKind(what->id, true), isLeft) >= needed)
				continue;
			const auto known =
				std::ranges::find(needs, what->id, [](const Need& need) { return need.what->id; });
			if (known == needs.end())
				needs.push_back({whom, what});
			else if (std::pair(whom->HasEvolveMaterials(), whom->IsInTeamSet()) >
					 std::pair(known->whom->HasEvolveMaterials(), known->whom->IsInTeamSet()))
				known->whom = whom; // he matters more
		}
	}
	return needs;
}

MergePlan::MergePlan(const Card& base, const std::vector<CardPtr>& materials) : result(base) {
	std::vector<master::Grown> food;
	for (const CardPtr& material : materials) food.push_back(material->Grown());
	auto terms = Card::MergeTerms();
	// The limit for the skill depends on the base, so it is set anew for each plan.
	terms.mostSkill = base.ActiveSkill().maxLevel;
	const master::Merge merge(base.Grown(), food, terms);
	result.Take(merge.result);
	price = merge.price;
	gain = merge.gain;
	boosts = merge.boosts;
}

// Expects the base that the plan was made from; any other would be compared with a result that is
// not its own.
bool MergePlan::IsInVain(const Card& base) const {
	return result.Exp() == base.Exp() && result.boosts == base.boosts && result.skillLevel == base.skillLevel;
}
