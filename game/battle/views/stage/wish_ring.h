#pragma once

#include "game/core/behaviour.h"

#include <string>
#include <vector>

class Shards;

// Marks in a ring that turns around an enemy. New ones spread from its middle; a mark that is done bursts and
// leaves another one.
class WishRing : public BehaviourBase {
public:
	struct Mark {
		const char* atlas;
		std::string picture;
		Colour colour{1};

		bool operator==(const Mark&) const = default;
	};
	Ref<Shards> shards; // of marks that break
	float radius = 60;

	void Show(const std::vector<Mark>&); // more of them, or changed ones; fewer begin anew
	void Close();                        // back into its middle
	void Break();                        // all marks fly off
	int Count() const { return int(places.size()); }

	void Update() override;

private:
	struct Place {
		Mark mark;
		Ref<Sprite> picture;
	};
	void Change(Place&, const Mark&);
	Ref<Sprite> Add(const Mark&, Vec2 place);

	std::vector<Place> places;
	float angle = 0;
};
