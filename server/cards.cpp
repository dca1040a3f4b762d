/*
 * Carries out what a player does with his teams, cards and diamonds. Each method checks the
 * request, throws a Refusal if it does not fit, and otherwise changes the given Player in place.
 * Cards and coins may already be taken when a later check refuses, so the caller must drop the
 * changed player after an exception. Merging and evolving share Grown and Take, which carry a
 * card's values to the rules in master and back.
 */
#include "server/game_service.h"

#include <algorithm>

using namespace GameJSON;

// Whoever saves one team must not fail for another that he left alone.
UserTeam GameService::SaveTeams(Player& player, const request::TeamSave& given) {
	// The teams come as one flat list: place i of team t is at t * teamSize + i.
	if (given.decks.size() != Player::teamCount * Player::teamSize)
		throw Refusal{ResultCode::BadRequest, "not five teams"};
	for (int team = 0; team < Player::teamCount; ++team) {
		const auto first = given.decks.begin() + team * Player::teamSize;
		std::vector<int> deck(first, first + Player::teamSize);
		for (int& uid : deck) uid = std::max(uid, 0); // empty places come as 0 or -1
		// Compared only after the empty places have become 0, or a team sent with -1 would look
		// changed. An unchanged team skips the checks below, even if it is not open.
		if (deck == player.decks[team]) continue;
		if (team >= player.OpenTeams()) throw Refusal{ResultCode::Refused, "the team is not open"};
		// A team with no cards at all may be stored without the check.
		if (std::ranges::count(deck, 0) < Player::teamSize)
			player.CheckTeam(world, deck, ResultCode::Refused);
		player.decks[team] = std::move(deck);
	}
	// A number outside the open teams is ignored and the present choice stays.
	if (given.team >= 0 && given.team < player.OpenTeams()) player.team = given.team;
	// If the chosen team has no leader, the first team with a card in its first place is chosen
	// instead.
	if (!player.Leader()) { // others see him
		const auto led = std::ranges::find_if(player.decks, [](const auto& deck) { return deck[0] != 0; });
		if (led == player.decks.end()) throw Refusal{ResultCode::Refused, "no team is left"};
		player.team = static_cast<int>(led - player.decks.begin());
	}
	// Also when nothing is new here: the answer to the first time may have been lost.
	return {.teams = Teams{player.decks}};
}

// What merging and evolving change of a card.
static master::Grown Grown(const GameWorld& world, const OwnedCard& card) {
	// Points into the world's table of monsters, so the result must not outlive it.
	return {&world.monsters.at(card.monster), card.exp, card.level, card.skill, card.boost};
}

static void Take(OwnedCard& card, const master::Grown& grown) {
	card.monster = grown.kind->id;
	card.exp = grown.exp;
	card.level = grown.level;
	card.skill = grown.skill;
	card.boost = grown.boosts;
}

CardMerge GameService::MergeCards(Player& player, const request::CardMerge& given) {
	const auto count = static_cast<int>(given.materials.size());
	// One to five materials, and the card itself may not be among them: it would be taken away
	// before it could grow.
	if (count < 1 || count > 5 ||
		std::find(given.materials.begin(), given.materials.end(), given.card) != given.materials.end())
		throw Refusal{ResultCode::BadRequest, "bad materials"};
	const std::vector<OwnedCard> materials = player.TakeCards(given.materials);
	// Looked up after TakeCards, since removing cards from the box may move the others and leave
	// an earlier pointer astray.
	OwnedCard* card = player.FindCard(given.card);
	if (!card) throw Refusal{ResultCode::None, "no such card"};
	std::vector<master::Grown> food;
	for (const OwnedCard& material : materials) food.push_back(Grown(world, material));
	// A monster whose active skill is not in the table merges with 1 as its highest skill level.
	const auto skill = world.skills.find(world.monsters.at(card->monster).activeSkillId);
	const master::Merge merge(Grown(world, *card), food,
		{.mostSkill = skill == world.skills.end() ? 1 : skill->second.maxLevel, .event = player.boost});
	player.PayCoins(merge.price);
	Take(*card, merge.result);
	return {.data = CardMergeData{merge.gain}};
}

CardEvolve GameService::EvolveCard(Player& player, const request::CardEvolve& given) {
	const OwnedCard* found = player.FindCard(given.card);
	if (!found) throw Refusal{ResultCode::None, "no such card"};
	const master::Monster& monster = world.monsters.at(found->monster);
	if (monster.evolvesInto == 0) throw Refusal{ResultCode::Refused, "it does not evolve"};
	if (std::find(given.materials.begin(), given.materials.end(), given.card) != given.materials.end())
		throw Refusal{ResultCode::BadRequest, "bad materials"};

	// Both lists are sorted so that order does not matter but number does: if 5, 5, 9 are needed,
	// 9, 5, 5 will do and 5, 9, 9 will not.
	std::vector<int> kinds, needed = monster.materials;
	for (const OwnedCard& material : player.TakeCards(given.materials)) kinds.push_back(material.monster);
	std::sort(kinds.begin(), kinds.end());
	std::sort(needed.begin(), needed.end());
	if (kinds != needed) throw Refusal{ResultCode::Refused, "wrong materials"};
	player.PayCoins(monster.EvolvePrice());

	const master::Monster& next = world.monsters.at(monster.evolvesInto);
	// Searched again because TakeCards may have moved the cards since found was set. The monster
	// is still good, as it belongs to the world and not to the card.
	OwnedCard& card = *player.FindCard(given.card);
	Take(card, master::Evolve(Grown(world, card), next));
	player.ownedMonsters.insert(next.id);
	player.seenMonsters.insert(next.id);

	CardEvolve answer{.data = CardEvolveData{}};
	// The card is the new monster by now, so the old id has to come from the table entry.
	answer.data->evolved = {card, monster.id, next.id};
	answer.data->show = true;
	return answer;
}

CardSell GameService::SellCards(Player& player, const request::CardSell& given) {
	if (given.cards.empty()) throw Refusal{ResultCode::BadRequest, "no cards"};
	// The cards leave the box first, then each brings the price for its own level.
	for (const OwnedCard& card : player.TakeCards(given.cards))
		player.GainCoins(world.monsters.at(card.monster).salePrice.At(card.level));
	return {};
}

// Shop

BaseJson GameService::EnlargeBox(Player& player, const request::BoxExpand& given) {
	// The division rounds down, so a remainder too small for a whole step is not sold: with 7
	// places left and steps of 5, one step is allowed. Dividing here also keeps a huge count from
	// overflowing a product.
	if (given.count < 1 || given.count > (master::largestCardBox - player.box) / master::placesAtOnce)
		throw Refusal{ResultCode::BadRequest, "the box cannot grow so much"};
	player.PayDiamonds(given.count * prices.box);
	player.box += given.count * master::placesAtOnce;
	return {};
}

DiamondRestoreStamina GameService::RestoreStamina(Player& player, const request::StaminaRestore&) {
	// Refused before the payment, so that nobody pays for nothing.
	if (player.stamina >= player.StaminaMax()) throw Refusal{ResultCode::BadRequest, "stamina is full"};
	player.PayDiamonds(prices.stamina);
	player.FillStamina();
	return {.data = RestoredStamina{player.stamina, player.diamonds}};
}

// First the rarity, by its odds, then any of its monsters, or of those with this element.
int GameService::DrawMonster(bool paid, int element) {
	const auto& odds = paid ? master::paidDraws : master::friendDraws;
	// The position in the odds is the rarity itself. They are weights and need not add up to 100.
	const int rarity = std::discrete_distribution<int>(odds.begin(), odds.end())(dice);

	std::vector<int> monsters;
	for (const master::Monster* monster : world.MonstersToDraw(paid))
		if (monster->rarity == rarity && (element == 0 || monster->element == element))
			monsters.push_back(monster->id);
	// The tables are at odds with each other here, not the request, hence no Refusal.
	if (monsters.empty()) throw std::runtime_error("no monster of rarity " + std::to_string(rarity));
	return PickOne(dice, monsters);
}

LuckyDraw GameService::Draw(Player& player, const request::LuckyDraw& given) {
	constexpr int most = 10;
	const bool paid = given.kind == "paid";
	// A single draw ignores the count. For many, 25 becomes 10 and 0 becomes 1.
	const int count = given.many ? std::clamp(given.count, 1, most) : 1;
	int element = 0;
	if (given.extra && !given.many) ParseNumber(*given.extra, element);
	const auto offer = std::ranges::find(player.offers, element, &DrawOffer::element);
	// Offers hold for single paid draws. Element 0 stands for any element, and may have an offer
	// too.
	const bool isOffered = paid && !given.many && offer != player.offers.end();
	if (element != 0 && !isOffered) throw Refusal{ResultCode::Gone, "no such offer"};
	// Checked before anything is paid. With 25 cards in a box of 30, five more fit and ten do not.
	if (int(player.cards.size()) + count > player.box) throw Refusal{ResultCode::Refused, "the box is full"};
	if (paid)
		player.PayDiamonds(isOffered ? offer->price : count * prices.draw);
	else {
		if (player.friendPoints < count * master::pointsForDraw)
			throw Refusal{ResultCode::Refused, "not enough points"};
		player.friendPoints -= count * master::pointsForDraw;
	}

	LuckyDraw answer{.data = LuckyDrawData{}};
	answer.data->kind = paid ? 2 : 1;
	for (int i = 0; i < count; ++i) {
		OwnedCard& card = player.AddCard(DrawMonster(paid, element), now);
		// Set before the card is copied into the answer, so that the box and the answer agree. The
		// reference is used only until the next AddCard, which may move the cards.
		card.boost = Chance(dice, 10);
		answer.data->cards.push_back(card);
		answer.data->slots.push_back(i);
	}
	return answer;
}
