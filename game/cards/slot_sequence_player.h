#pragma once

#include "game/cards/draw_light.h"
#include "game/core/behaviour.h"

#include <array>
#include <span>

// Up to five drawn cards, placed like the pips of a die. They come one after the other; touched, each shows
// its details.
class SlotSequencePlayer : public BehaviourBase {
public:
	static constexpr int slotCount = 5;
	std::array<Ref<GameObject>, slotCount> slots; // the middle, then the corners row by row

	static bool IsUsed(int slot, int cards); // any other number uses all
	void PlaceCards(std::span<const DrawnCard>);
	Coroutine ShowInTurn();

private:
	struct Placed {
		Ref<GameObject> object;
		int rarity;
	};
	std::vector<Placed> placed;
};

// Its middle here; `reach` is from there to a corner's middle.
SlotSequencePlayer& AddSlots(GameObject& parent, Vec2 middle, Vec2 reach, float scale = 1);
