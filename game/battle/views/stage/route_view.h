#pragma once

#include "game/battle/views/stage/backdrop.h"
#include "game/battle/views/stage/route.h"

#include <map>

// A cave instead of open land: the team walks along a route through it, around corners and up stairs, and
// halts where the next wave waits.
class RouteView : public Backdrop {
public:
	void Build(BattleCameras&) override;
	void Follow(const Battle&) override;
	void StandAt(int wave) override;
	void Walk(float seconds, bool hurries) override;

	void Update() override;

private:
	struct Pose {
		Vec3 place;    // of the walker's feet
		float degrees; // to where he looks
	};
	struct Room {                // of one cell
		float low = 0, high = 0; // of the floor; a stair leads from one to the other …
		int towards = 0;         // … this way
	};
	using Rooms = std::map<std::pair<int, int>, Room>;

	Rooms FindRooms() const;
	void BuildWalls(const Rooms&);
	void HangLanterns(const Rooms&);
	void LightUp(GameObject& lantern);
	void PlaceGate();
	void LightTheEnd();
	Vec3 PlaceOn(float cells) const;
	Pose PoseAt(float cells) const;
	void Stand(const Pose&);

	Route::Way route;
	std::vector<float> lengths; // from the first waypoint to each, in cells
	std::vector<int> halts;
	Ref<GameObject> cave, bars;            // of its gate, which rise when the team goes on
	std::vector<Ref<GameObject>> lanterns; // they always face the player
	float from = 0, to = 0, seconds = 0, walked = 0;
};
