#pragma once

#include "engine/particles.h"
#include "game/battle/views/battle_cameras.h"

#include <string>
#include <vector>

class Battle;

// The landscape behind the enemies: a road between two rows of things, with hills and sky at its end. It
// rolls towards the camera while the team walks on to the next wave.
class Backdrop : public BehaviourBase {
public:
	int scene = 1; // 1 to 9

	virtual void Build(BattleCameras&);
	virtual void Follow(const Battle&) {} // once it is known what will happen here
	virtual void StandAt(int /*wave*/) {}
	// On the way to the last wave the team hurries.
	virtual void Walk(float seconds, bool hurries);

	void Update() override;

protected:
	static constexpr float eyeHeight = 1.108f; // over the ground, in units of the enemies' world

	void BuildAir(BattleCameras&);        // sky and haze, and what floats in them
	float ClearnessAt(float ahead) const; // through the haze
	// Of a way, after this share of its time: the team gathers speed, strides on, and stops in fewer steps.
	static float ShareWalked(float time);
	void ScatterMotes();
	void Float();

	std::string atlas;

private:
	struct Aside {
		Ref<Sprite> thing;
		float side; // -1 left, 1 right
	};

	void Paint(BattleCameras&, const char* name, float distance, Rect where);
	void AddGround();
	void AddRow(float side);
	void Place(const Aside&, float ahead);
	void ShowThroughHaze(const Aside&);
	void AddMotes();
	void Roll(float distance);

	std::vector<Ref<GameObject>> ground;
	std::vector<Aside> rows;
	Ref<Particles> motes;
	float walkSeconds = 0, walked = 0, way = 0;
};

void RegisterBackdrops();
