/*
 * Sorts and filters the lists of cards and players that the screens show. Sorting turns an element
 * into a Rank, a row of numbers in which the higher one wins, so values that should rise are
 * entered negated. SortCards first drops what the key or the order hides, then ranks the rest; the
 * catalogue and the players share the same ranks. Filtering reads a bit mask and looks at a card,
 * which for a player is the featured one.
 */
#include "game/net/cards.h"
#include "game/net/friends.h"

namespace GameServer {

// Compared from the left; the higher one comes first.
using Rank = std::vector<int>;

// The rank is worked out once for an element, not at each comparison. Equal ranks keep their
// former order, so a rank that is empty throughout leaves the list as it was.
template <class List, class RankOf> static void SortByRank(List& list, RankOf rankOf) {
	std::vector<std::pair<Rank, typename List::value_type>> ranked;
	ranked.reserve(list.size());
	for (auto& element : list) ranked.emplace_back(rankOf(*element), element);
	// Compares the ranks alone, never the pointers. {5, 2} comes before {5, 1}, and an empty rank
	// after any other.
	std::ranges::stable_sort(
		ranked, std::greater(), [](const auto& entry) -> const Rank& { return entry.first; });
	std::ranges::transform(ranked, list.begin(), [](auto& entry) { return std::move(entry.second); });
}

static int TypeRank(const Card& card) {
	// The position counts, negated: type 5 gives -1, type 8 gives -2, and a type that isn't listed
	// -10, which puts it last.
	static constexpr int order[] = {0, 5, 8, 1, 2, 3, 4, 6, 7, 9};
	return -static_cast<int>(std::ranges::find(order, card.racialType) - std::begin(order));
}

// What comes before the number in the book.
static Rank LeadingRank(const Card& card, SortKey key) {
	switch (key) {
	case SortKey::Level: return {card.Level()};
	case SortKey::Attack: return {card.Stat2()};
	case SortKey::HitPoints: return {card.Stat1()};
	case SortKey::Recovery: return {card.Stat3()};
	case SortKey::Favourites: return {card.IsMarked1()};
	case SortKey::Rarity: return {card.rarity};
	// Two numbers, which RanksBeforeTeams has to match.
	case SortKey::CanEvolve: return {card.HasEvolveMaterials(), card.rarity};
	case SortKey::SalePrice: return {card.ValueB()};
	// Whole percents, so that nearly equal factors count as equal and the experience decides: 1.5
	// becomes 150.
	case SortKey::MergeExperience: return {static_cast<int>(card.BonusFactor() * 100), card.ValueA()};
	case SortKey::SkillLevel: return {card.skillLevel};
	case SortKey::Type: return {TypeRank(card)};
	case SortKey::Element: return {-card.element};
	default: return {};
	}
}

static Rank FullRank(const Card& card, SortKey key) {
	Rank rank = LeadingRank(card, key);
	// Breaks ties by the lower place in the book, then the lower id, then the higher uid.
	rank.insert(rank.end(), {-card.bookOrder, -card.id, card.uid});
	return rank;
}

static bool IsShown(const Card& card, SortKey key, bool freeOnly) {
	const bool isFree = !card.IsInUse() && !card.IsMarked1();
	const CardPtr& focus = Player().focusCard;
	// The card being worked on can't be its own material, so it is left out as well.
	if (freeOnly && (!isFree || (focus && focus->uid == card.uid))) return false;
	switch (key) {
	case SortKey::CanLevelUp: return card.maxLevel > 1;
	case SortKey::CanEvolve: return card.CanEvolve();
	case SortKey::SalePrice:
	case SortKey::MergeExperience: return isFree;
	// Without a card being worked on there is nothing to compare with, and the list stays empty.
	case SortKey::SameSkill: return focus && card.activeSkillId == focus->activeSkillId;
	default: return true;
	}
}

template <std::size_t Count> static bool IsOneOf(SortKey key, const SortKey (&keys)[Count]) {
	return std::ranges::find(keys, key) != std::end(keys);
}

int RanksBeforeTeams(SortKey key) {
	// Must not exceed the count of numbers that LeadingRank gives for the key, since SortCards
	// inserts at this place.
	return key == SortKey::CanEvolve ? 2 : key == SortKey::Favourites ? 1 : 0;
}

std::vector<CardPtr> SortCards(SortKey key, CardOrder order) {
	PlayerState& player = Player();
	// Comes before the filter, which would otherwise still hide the former focus card. FreeOfFocus
	// leaves the focus alone.
	if (order == CardOrder::Free) player.focusCard = nullptr;
	// Relies on Free and FreeOfFocus being the highest values of CardOrder.
	const bool freeOnly = order >= CardOrder::Free;
	std::vector<CardPtr> cards;
	if (!player.profile) return cards;
	for (const auto& [uid, card] : player.profile->cards.cards) {
		if (IsShown(*card, key, freeOnly)) cards.push_back(card);
	}

	// These keys keep the order in which the profile holds the cards; teams or leader may still
	// move to the front.
	const bool asSent = IsOneOf(key, {SortKey::Acquired, SortKey::LastLogin, SortKey::SkillLevel});
	SortByRank(cards, [&](const Card& card) {
		Rank rank = asSent ? Rank() : FullRank(card, key);
		const auto place = rank.begin() + RanksBeforeTeams(key);
		// By level, a leader of level 40 that is in a team starts with {1, 1, 40}. By CanEvolve
		// the two flags come third and fourth.
		if (order == CardOrder::TeamFirst) rank.insert(place, {card.IsProfileCard(), card.IsInTeamSet()});
		if (order == CardOrder::LeaderFirst) rank.insert(place, card.IsProfileCard());
		return rank;
	});
	return cards;
}

std::vector<CardPtr> SortCatalogueCards(SortKey key) {
	std::vector<CardPtr> kinds;
	for (const auto& [id, monster] : Catalogue().monsters) {
		if (monster.bookOrder > 0) kinds.push_back(std::make_shared<Card>(id));
	}
	// With any other key the kinds stay in the catalogue's order.
	if (IsOneOf(key, {SortKey::Number, SortKey::Rarity, SortKey::Type, SortKey::Element}))
		SortByRank(kinds, [key](const Card& card) { return FullRank(card, key); });
	return kinds;
}

std::vector<RemotePlayerPtr> SortPlayers(std::vector<RemotePlayerPtr> players, SortKey key) {
	if (!IsOneOf(key, {SortKey::Number, SortKey::Attack, SortKey::HitPoints, SortKey::Recovery,
						  SortKey::Rarity, SortKey::LastLogin, SortKey::SkillLevel}))
		return players;
	SortByRank(players, [key](const RemotePlayerRecord& player) -> Rank {
		const CardPtr card = player.FeaturedCard();
		// Needs no card, so a player without one still takes his place by time.
		if (key == SortKey::LastLogin) return {player.timeStamp};
		// For players, Number means the level of the featured card. Whoever has no card gets an
		// empty rank and comes last.
		return card ? FullRank(*card, key == SortKey::Number ? SortKey::Level : key) : Rank{};
	});
	return players;
}

// Which elements and racial types a filter's bits stand for.
static std::vector<int> Chosen(int mask, int firstBit, std::initializer_list<int> values) {
	std::vector<int> chosen;
	for (const int value : values) {
		// The bit moves on whether or not it is set. Mask 34 has bits 1 and 5, which choose
		// element 2 and racial type 5.
		if (mask & 1 << firstBit++) chosen.push_back(value);
	}
	return chosen;
}

template <class List, class CardOf> static List Filter(const List& list, int mask, CardOf cardOf) {
	const auto elements = Chosen(mask, 0, {1, 2, 3, 4, 5});
	// The order belongs to the mask and differs from the one in TypeRank: bit 9 stands for type 4
	// and bit 10 for type 3.
	const auto types = Chosen(mask, 5, {5, 8, 1, 2, 4, 3, 6, 7, 9});
	const auto passes = [](const std::vector<int>& chosen, int value) {
		return chosen.empty() || std::ranges::find(chosen, value) != chosen.end();
	};
	// Without a choice, entries that have no card stay in the list; with one, they drop out.
	if (elements.empty() && types.empty()) return list;

	List passed;
	std::ranges::copy_if(list, std::back_inserter(passed), [&](const auto& entry) {
		const CardPtr card = cardOf(entry);
		// One match within a group is enough, but both groups must agree.
		return card && passes(elements, card->element) && passes(types, card->racialType);
	});
	return passed;
}

std::vector<CardPtr> FilterCards(const std::vector<CardPtr>& cards, int mask) {
	return Filter(cards, mask, [](const CardPtr& card) { return card; });
}

std::vector<TeamSkill> FindTeamSkills(std::vector<CardPtr> team, const RemotePlayerPtr& helper) {
	if (const CardPtr card = helper ? helper->FeaturedCard() : nullptr) team.push_back(card);
	std::vector<TeamSkill> found;
	for (const auto& [id, skill] : Catalogue().teamSkills) {
		// Apply works on a copy, so the catalogue's skill stays untouched for the next team.
		if (TeamSkill applied = skill; applied.Apply(team)) found.push_back(std::move(applied));
	}
	return found;
}

std::vector<RemotePlayerPtr> FilterPlayers(const std::vector<RemotePlayerPtr>& players, int mask) {
	return Filter(players, mask, [](const RemotePlayerPtr& player) { return player->FeaturedCard(); });
}

} // namespace GameServer
