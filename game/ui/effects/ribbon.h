#pragma once

#include "engine/render.h"

#include <span>
#include <vector>

// A soft band through places of the world that always faces the viewer.
struct Knot {
	Vec3 place;
	float width;
	Colour colour;
};

class Ribbon : public Renderer {
public:
	Ribbon(); // it shines
	void Paint(Painter&) const override;

protected:
	std::vector<Knot> knots;
};

// What a moving thing leaves behind: narrower and fainter the longer ago it was there.
class Trail : public Ribbon {
public:
	struct Style {
		float width = 30, seconds = 0.4f;
		float emitsFor = 0; // seconds; 0: as long as there is a thing to follow
		std::vector<Colour> colours{Colour(1), Colour(1, 1, 1, 0)}; // from the head to the end
		std::vector<float> widths{1, 0};                            // shares of the width, likewise
	};
	// It stays in the world, and is gone a while after the thing is.
	static Trail& Follow(GameObject&, Style);
	void Stop() { followed = {}; }

	void LateUpdate() override;

private:
	struct Step {
		Vec3 place;
		float age;
	};
	void Remember(Vec3 place);
	void Tie();

	Ref<GameObject> followed;
	Style style;
	std::vector<Step> steps; // the newest first
};

// Crackles from its place to another, the wilder the farther away.
class Bolt : public Ribbon {
public:
	// Both places below the parent, y downwards.
	static Bolt& Strike(GameObject& parent, Vec3 from, Vec3 to, Colour, float seconds, float width = 16);

	void Update() override;

private:
	Vec3 way{0}; // to its goal, in its own units
	Colour colour{1};
	float width = 0, length = 0, age = 0;
	Vec3 seed{0};
	Ref<Sprite> endLight;
};
