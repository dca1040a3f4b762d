#include "game/cards/card_work.h"

#include "game/core/game_constants.h"
#include "game/net/game_server.h"

std::vector<CardPtr> CardWork::Materials() const {
	std::vector<CardPtr> cards;
	std::ranges::copy_if(
		mergeMaterials, std::back_inserter(cards), [](const CardPtr& card) { return card != nullptr; });
	return cards;
}

void CardWork::Focus(CardPtr card) {
	mergeMaterials = {};
	GameServer::Player().focusCard = std::move(card);
}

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
	next.uid = card.uid;
	next.boosts = card.boosts;
	next.skillLevel = next.activeSkillId == card.activeSkillId ? card.skillLevel : 1;
	next.SetExp(card.Exp());
	return next;
}

CardPtr CardWork::LeastOfKind(int monster, const std::vector<CardPtr>& taken) {
	const PlayerState& player = GameServer::Player();
	auto cards = player.profile->cards.GetOfferCardsOfKind(monster, false);
	std::erase_if(cards, [&](const CardPtr& card) {
		return card == player.focusCard || std::ranges::find(taken, card) != taken.end();
	});
	const auto least = std::ranges::min_element(
		cards, {}, [](const CardPtr& card) { return std::pair(card->IsMarked2(), card->Exp()); });
	return least == cards.end() ? nullptr : *least;
}

MergePlan::MergePlan(const Card& base, const std::vector<CardPtr>& materials)
	: result(base), boosts(base.boosts) {
	const int mostSkill = std::max(base.ActiveSkill().maxLevel, 1);
	for (const CardPtr& material : materials) {
		price += base.Level100();
		gain += int(material->ValueA() * material->MergeBonus(base, GameConstants::SameAttributeBonus(),
											 GameConstants::SameGroupBonus()));
		boosts += material->boosts;
		if (material->activeSkillId == base.activeSkillId)
			result.skillLevel = std::min(result.skillLevel + 1, mostSkill);
	}
	if (const int boost = GameServer::Player().profile->user.boost)
		gain = boost == 1 ? gain * 3 / 2 : gain * 2;
	result.boosts = std::min(boosts, mostBoosts);
	result.SetExp(base.Exp() + gain);
}
