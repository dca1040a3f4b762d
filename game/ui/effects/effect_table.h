#pragma once

#include "game/ui/effects/widget_effect.h"

#include <string_view>
#include <vector>

// Everything that flares up, bursts and whirls once, by name; `./run --screen effects` shows them all. It
// ends by itself and takes no touches. The place counts from the parent, x to the right and y downwards.
WidgetEffect& PlayEffect(
	std::string_view name, GameObject& parent, Vec3 place, Colour = Colour(1), float size = 1);

// The light of a kind from 1 to 12, white for others.
Colour KindTint(int kind);

// Plays it again and again somewhere in an area of the parent, now larger, now faster.
void ScatterEffect(std::string_view name, GameObject& parent, Rect area, float z, int count, float seconds,
	std::vector<Colour> colours, float size = 1);

std::vector<std::string_view> EffectNames();
