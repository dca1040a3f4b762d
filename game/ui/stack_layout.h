#pragma once

#include "engine/render.h"

#include <string_view>
#include <vector>

// Places the lines of a panel below each other, each as high as the highest thing on it. Things are made as
// children of the panel at the x where they belong; this gives them their y.
class StackLayout {
public:
	explicit StackLayout(GameObject& panel, float top = 0) : panel(panel), end(top) {}

	void Add(Renderer&); // on a line of its own
	void AddSpace(float height) { end += height; }
	void AddBeside(Renderer&); // on the middle of the last line
	float Height() const { return end; }
	// A frame of ui/common behind all of it.
	void Finish(std::string_view frame, float width);

private:
	GameObject& panel;
	std::vector<Renderer*> line;
	float lineTop = 0, lineHeight = 0;
	float end;
};
