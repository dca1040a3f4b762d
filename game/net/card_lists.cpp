#include "game/core/watchdog.h"
#include "game/net/game_server.h"

#include <fmt/format.h>

// The orders that the player can choose.
namespace SortKey {
enum {
	Level = 1,
	Number = 2,
	Attack = 3,
	HitPoints = 4,
	Recovery = 5,
	Favourites = 7,
	Rarity = 8,
	LastLogin = 10,
	CanLevelUp = 14,
	CanEvolve = 15,
	SalePrice = 16,
	MergeExperience = 17,
	SkillLevel = 18,
	Type = 19,
	SameSkill = 20,
	Element = 21,
};
}

// Whose list it is: the box shows teams and leader first, the selling and merging lists only what is free.
namespace SortDirection {
enum { TeamFirst = 1, Plain = 2, LeaderFirst = 3, Free = 4, FreeOfFocus = 5 };
}

// Compared from the left; the higher one comes first.
using Rank = std::vector<int>;

template <class List, class RankOf> static void SortByRank(List& list, RankOf rankOf) {
	std::vector<std::pair<Rank, typename List::value_type>> ranked;
	ranked.reserve(list.size());
	for (auto& element : list) ranked.emplace_back(rankOf(*element), element);
	std::ranges::stable_sort(
		ranked, std::greater(), [](const auto& entry) -> const Rank& { return entry.first; });
	std::ranges::transform(ranked, list.begin(), [](auto& entry) { return std::move(entry.second); });
}

static int TypeRank(const Card& card) {
	static constexpr int order[] = {0, 5, 8, 1, 2, 3, 4, 6, 7, 9};
	return -static_cast<int>(std::ranges::find(order, card.racialType) - std::begin(order));
}

// What comes before the number in the book.
static Rank LeadingRank(const Card& card, int key) {
	switch (key) {
	case SortKey::Level: return {card.Level()};
	case SortKey::Attack: return {card.Stat2()};
	case SortKey::HitPoints: return {card.Stat1()};
	case SortKey::Recovery: return {card.Stat3()};
	case SortKey::Favourites: return {card.IsMarked1()};
	case SortKey::Rarity: return {card.rarity};
	case SortKey::CanEvolve: return {card.HasEvolveMaterials(), card.rarity};
	case SortKey::SalePrice: return {card.ValueB()};
	case SortKey::MergeExperience: return {static_cast<int>(card.BonusFactor() * 100), card.ValueA()};
	case SortKey::SkillLevel: return {card.skillLevel};
	case SortKey::Type: return {TypeRank(card)};
	case SortKey::Element: return {-card.element};
	default: return {};
	}
}

static Rank FullRank(const Card& card, int key) {
	Rank rank = LeadingRank(card, key);
	rank.insert(rank.end(), {-card.bookOrder, -card.id, card.uid});
	return rank;
}

static bool IsShown(const Card& card, int key, bool freeOnly) {
	const bool isFree = !card.IsInUse() && !card.IsMarked1();
	const CardPtr& focus = GameServer::Player().focusCard;
	if (freeOnly && (!isFree || (focus && focus->uid == card.uid))) return false;
	switch (key) {
	case SortKey::CanLevelUp: return card.maxLevel > 1;
	case SortKey::CanEvolve: return card.CanEvolve();
	case SortKey::SalePrice:
	case SortKey::MergeExperience: return isFree;
	case SortKey::SameSkill: return focus && card.activeSkillId == focus->activeSkillId;
	default: return true;
	}
}

void GameServer::ResetSortMemo() { Instance().sorted = {}; }

void GameServer::SortCards(int key, int direction, bool force) {
	SortMemo& memo = Instance().sorted;
	if (!force && memo.cards == key && memo.direction == direction) return;
	memo.cards = key;
	memo.direction = direction;

	const std::string timer = fmt::format("sort cards {} {}", key, direction);
	Watchdog::StartTimer(timer);
	PlayerState& player = Player();
	if (direction == SortDirection::Free) player.focusCard = nullptr;
	const bool freeOnly = direction >= SortDirection::Free;
	player.sortedCards.clear();
	if (player.profile) {
		for (const auto& [uid, card] : player.profile->cards.cards) {
			if (IsShown(*card, key, freeOnly)) player.sortedCards.push_back(card);
		}
	}

	static constexpr int unsorted[] = {6, 9, 10, 11, 12, 13, SortKey::SkillLevel};
	if (std::ranges::find(unsorted, key) == std::end(unsorted)) {
		SortByRank(player.sortedCards, [&](const Card& card) {
			Rank rank = FullRank(card, key);
			// Whoever looks for cards to evolve wants to see those first, in a team or not.
			const auto place = key == SortKey::CanEvolve ? rank.begin() + 2 : rank.begin();
			if (direction == SortDirection::TeamFirst)
				rank.insert(place, {card.IsProfileCard(), card.IsInTeamSet()});
			if (direction == SortDirection::LeaderFirst) rank.insert(place, card.IsProfileCard());
			return rank;
		});
	}
	Watchdog::LogElapsed(timer);
}

void GameServer::SortCatalogueCards(int key, bool force) {
	SortMemo& memo = Instance().sorted;
	if (!force && memo.kinds == key) return;
	memo.kinds = key;

	auto& kinds = Player().sortedKinds;
	kinds.clear();
	for (const auto& [id, monster] : Catalogue().monsters) {
		if (monster.bookOrder > 0) kinds.push_back(std::make_shared<Card>(id));
	}
	static constexpr int known[] = {SortKey::Number, SortKey::Rarity, SortKey::Type, SortKey::Element};
	if (std::ranges::find(known, key) == std::end(known)) return;
	SortByRank(kinds, [key](const Card& card) { return FullRank(card, key); });
}

void GameServer::SortOtherList(int key) {
	SortMemo& memo = Instance().sorted;
	if (memo.others == key) return;
	memo.others = key;

	auto& helpers = Player().sortedHelpers;
	helpers = Player().helpers;
	static constexpr int known[] = {SortKey::Number, SortKey::Attack, SortKey::HitPoints, SortKey::Recovery,
		SortKey::Rarity, SortKey::LastLogin, SortKey::SkillLevel};
	if (std::ranges::find(known, key) == std::end(known)) return;
	SortByRank(helpers, [key](const RemotePlayerRecord& helper) -> Rank {
		const CardPtr card = helper.FeaturedCard();
		if (key == SortKey::LastLogin) return {helper.timeStamp};
		return card ? FullRank(*card, key) : Rank{};
	});
}

// Which elements and racial types a filter's bits stand for.
static std::vector<int> Chosen(int mask, int firstBit, std::initializer_list<int> values) {
	std::vector<int> chosen;
	for (const int value : values) {
		if (mask & 1 << firstBit++) chosen.push_back(value);
	}
	return chosen;
}

template <class List, class CardOf> static List Filter(const List& list, int mask, CardOf cardOf) {
	const auto elements = Chosen(mask, 0, {1, 2, 3, 4, 5});
	const auto types = Chosen(mask, 5, {5, 8, 1, 2, 4, 3, 6, 7, 9});
	const auto passes = [](const std::vector<int>& chosen, int value) {
		return chosen.empty() || std::ranges::find(chosen, value) != chosen.end();
	};
	if (elements.empty() && types.empty()) return list;

	List passed;
	std::ranges::copy_if(list, std::back_inserter(passed), [&](const auto& entry) {
		const CardPtr card = cardOf(entry);
		return card && passes(elements, card->element) && passes(types, card->racialType);
	});
	return passed;
}

static CardPtr LeaderOf(const RemotePlayerPtr& player) { return player->FeaturedCard(); }

std::vector<RemotePlayerPtr> GameServer::FilterHelpers(int mask) {
	return Filter(Player().sortedHelpers, mask, LeaderOf);
}

std::vector<RemotePlayerPtr> GameServer::FilterFriends(int mask) {
	return Filter(Player().friends, mask, LeaderOf);
}

std::vector<CardPtr> GameServer::FilterKinds(int mask) {
	return Filter(Player().sortedKinds, mask, [](const CardPtr& card) { return card; });
}
