/*
 * Stacks renderers downwards in lines, keeping each line's things centred on its middle.
 */
#include "game/ui/stack_layout.h"

#include "game/ui/ui_parts.h"

#include <algorithm>

void StackLayout::Add(Renderer& thing) {
	line.clear();
	lineTop = end;
	lineHeight = 0;
	AddBeside(thing);
}

void StackLayout::AddBeside(Renderer& thing) {
	line.push_back(&thing);
	lineHeight = std::max(lineHeight, thing.LocalBounds().size.y * thing.Object().LocalScale().y);
	end = std::max(end, lineTop + lineHeight);
	// A taller thing moves the middle for all: a height of 20 from top 0 centres at -10, and with
	// one of 40 beside it both centre at -20.
	for (const Renderer* each : line) {
		GameObject& object = each->Object();
		const Vec3 place = object.LocalPosition();
		const float middle = each->LocalBounds().centre.y * object.LocalScale().y;
		object.SetLocalPosition({place.x, -lineTop - lineHeight / 2 - middle, place.z});
	}
}

void StackLayout::Finish(std::string_view frame, float width) { AddFrame(panel, frame, {0, 0, width, end}); }
