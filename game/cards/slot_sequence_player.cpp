/*
 * Lays drawn cards out in a pattern and lets them pop up one after the other. AddSlots builds the
 * five places, PlaceCards fills those that IsUsed picks for the number of cards and leaves them at
 * scale zero, and ShowInTurn makes them grow. PlaceCards must therefore come first, since
 * ShowInTurn goes through what it has stored.
 */
#include "game/cards/slot_sequence_player.h"

#include "engine/engine.h"
#include "game/core/game_text.h"
#include "game/ui/effects/motions.h"
#include "game/ui/effects/sparks.h"
#include "game/ui/sound/sound_manager.h"
#include "game/ui/ui_parts.h"
#include "game/ui/widgets/card_icon.h"

namespace {

constexpr float iconScale = 1.28f;

void AddStars(GameObject& parent, int count, float y) {
	constexpr float step = 21;
	// Centres the row on zero: three stars stand at -21, 0 and 21, two at -10.5 and 10.5.
	for (int i = 0; i < count; ++i)
		AddSprite(parent, Look::common, "star", step * (i - (count - 1) / 2.0f), y, -12).scale = Vec2(0.8f);
}

} // namespace

bool SlotSequencePlayer::IsUsed(int slot, int cards) {
	// One row for each number of cards from one to four; slots left out are false. Two cards take
	// slots 1 and 4, the upper left and lower right corners.
	constexpr std::array<std::array<bool, slotCount>, 4> patterns{{{true}, {false, true, false, false, true},
		{true, true, false, false, true}, {false, true, true, true, true}}};
	// The range is checked before the row is read. Five cards have no row and use all the slots.
	return cards < 1 || cards > int(patterns.size()) || patterns[cards - 1][slot];
}

void SlotSequencePlayer::PlaceCards(std::span<const DrawnCard> cards) {
	auto next = cards.begin();
	// Ends with the slots or the cards, whichever run out first, so a sixth card would not be
	// placed.
	for (int i = 0; i < slotCount && next != cards.end(); ++i) {
		if (!IsUsed(i, int(cards.size()))) continue;
		GameObject& place = AddPart(*slots[i], "card");
		CardIcon::Spawn(next->card, place).Object().SetLocalScale(Vec3(iconScale, iconScale, 1));
		AddStars(place, next->card->rarity, 66);
		if (next->isNew) {
			GameObject& mark = AddPart(place, "new", -34, -60, -14);
			Motion::Tilt(mark);
			AddSprite(mark, "draw", "ribbon", 0, 0).scale = Vec2(0.72f);
			AddLabel(mark, "draw_new", 0, -1, -1, {.size = Look::small - 1});
		}
		place.SetLocalScale({0, 0, 1});
		placed.push_back({place, next->card->rarity});
		++next;
	}
}

Coroutine SlotSequencePlayer::ShowInTurn() {
	constexpr float step = 0.09f;
	for (const Placed& card : placed) {
		// Rarer cards sound higher and throw more sparks: rarity 3 gives a pitch of 1.15 and 12
		// sparks.
		SoundManager::Se().PlayWithPitch(SoundId::RewardShows, 0.85f + 0.1f * card.rarity);
		Tween(*card.object).Scale(Vec3(1), 0.3f).Ease(Ease::OutBack);
		ThrowSparks(*card.object, {0, 0, -20}, 4 * card.rarity, 200, LightOfRarity(card.rarity));
		// Shorter than the 0.3 seconds of growing, so the cards overlap as they appear.
		co_await Seconds(step);
	}
}

SlotSequencePlayer& AddSlots(GameObject& parent, Vec2 middle, Vec2 reach, float scale) {
	constexpr std::array<Vec2, SlotSequencePlayer::slotCount> ways{
		Vec2(0, 0), Vec2(-1, -1), Vec2(1, -1), Vec2(-1, 1), Vec2(1, 1)};
	auto& player = AddPart(parent, "slots", middle.x, middle.y).Add<SlotSequencePlayer>();
	for (std::size_t i = 0; i < ways.size(); ++i) {
		const Vec2 place = ways[i] * reach;
		GameObject& slot = AddPart(player.Object(), "slot", place.x, place.y);
		slot.SetLocalScale(Vec3(scale, scale, 1));
		player.slots[i] = slot;
	}
	return player;
}
