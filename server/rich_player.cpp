/*
 * Gives a player the state of months of play, by fixed rules from the world, the time and the card
 * count, without chance. Prosper sets exp first, because stamina and team cost depend on the
 * level, then adds cards and fills the teams from them, then clears floors and adds friends,
 * requests and gifts.
 */
#include "server/player.h"

#include <algorithm>

// Cards from his first to his best, grown differently, the newest last.
static void FillBox(Player& player, const GameWorld& world, int now, int count) {
	auto kind = world.monsters.begin();
	const auto grow = [&](OwnedCard& card, int level) {
		card.level = level;
		card.exp = world.monsters.at(card.monster).ExpForLevel(level);
	};
	for (OwnedCard& card : player.cards) grow(card, world.monsters.at(card.monster).maxLevel / 2);
	// The count includes the cards he already has.
	for (int i = int(player.cards.size()); i < count; ++i) {
		const master::Monster& monster = kind->second;
		// Starts over after the last monster, so a large count gives doubles.
		if (++kind == world.monsters.end()) kind = world.monsters.begin();
		OwnedCard& card = player.AddCard(monster.id, now - (count - i) * 3600);
		// Stays between 1 and maxLevel: card 10 with a maximum of 50 gets 70 % 50 + 1 = 21.
		grow(card, 1 + i * 7 % monster.maxLevel);
		card.skill = 1 + i % 3;
		card.boost = i % 5 == 0 ? i % 20 : 0;
	}
}

// Cards that are in no team yet, in their order, as far as the cost allows.
static void FillTeams(Player& player, const GameWorld& world) {
	for (std::vector<int>& deck : player.decks) {
		// A team that has a leader stays as it is.
		if (deck[0] != 0) continue;
		int room = player.CostLimit();
		auto place = deck.begin();
		for (const OwnedCard& card : player.cards) {
			const int cost = world.monsters.at(card.monster).cost;
			if (place == deck.end()) break;
			// Each place may take an equal share of the room left, so the later ones can be filled
			// too: 60 for five places allows 12, and after a card of 8 the next may cost 13.
			if (cost > room / int(deck.end() - place) || player.IsInTeam(card.uid)) continue;
			*place++ = card.uid;
			room -= cost;
		}
	}
}

void Player::Prosper(const GameWorld& world, int now, int cardCount) {
	constexpr int wealth = 1'234'567, level = 45, friendCount = 20, requestCount = 5, giftCount = 5;
	name = "Rowan";
	exp = master::PlayerLevels()[level - 1];
	coins = wealth;
	diamonds = 500;
	friendPoints = 12'000;
	FillStamina();

	FillBox(*this, world, now, cardCount);
	// Leaves more than three steps of free places.
	box = std::max(box, (int(cards.size()) / master::placesAtOnce + 4) * master::placesAtOnce);
	FillTeams(*this, world);
	for (const auto& [id, monster] : world.monsters) seenMonsters.insert(id);

	while (clearedFloors.size() < world.floors.size() * 2 / 3) {
		const std::size_t before = clearedFloors.size();
		// Clearing floors can unlock others, so the world is asked again each round.
		for (const master::Floor& floor : world.SeenFloors(clearedFloors))
			if (floor.unlocked) clearedFloors.insert(floor.id);
		// Nothing more can be unlocked; without this the loop would never end.
		if (clearedFloors.size() == before) break;
	}

	for (const auto& [uid, neighbour] : world.neighbours) {
		if (friends.size() < friendCount)
			friends.insert(uid);
		else if (requests.size() < requestCount)
			requests.insert(uid);
	}
	for (const int uid : friends) {
		if (gifts.size() < giftCount) gifts.push_back({nextGift++, uid, 5, now + 2 * dayLength});
	}
	newRequests = requests;
	newGifts = true;
	since = now - 20 * dayLength;
	const int day = DayOf(now);
	calendar.insert({day - 4, day - 3, day - 1}); // and missed one
}
