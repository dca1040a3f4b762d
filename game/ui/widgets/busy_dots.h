#pragma once

#include "engine/render.h"
#include "game/core/behaviour.h"

#include <array>

// A ring of dots that turns while something goes on.
class BusyDots : public BehaviourBase {
public:
	static BusyDots& Create(GameObject& parent, Vec2 middle, float z, Colour = {1, 1, 1, 1});

	bool isBusy = false;

	void Update() override;

private:
	std::array<Ref<Sprite>, 8> dots;
	Colour colour;
};
