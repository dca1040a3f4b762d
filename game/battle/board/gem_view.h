#pragma once

#include "engine/render.h"
#include "game/core/behaviour.h"

class GemBursts;
class PuzzleGem;

// One gem as it is seen. It does what it was told last, and comes to rest in its place. Places are in the
// design space.
class GemView : public BehaviourBase {
public:
	static constexpr float pictureSize = 256; // a gem's cell on its sheet

	Ref<Sprite> sprite;
	Ref<GemBursts> bursts;
	std::shared_ptr<Material> plain, bright; // shared by all gems

	static std::string FaceOf(const PuzzleGem&);
	static float FallTime(float height); // seconds

	void ShowFace(const PuzzleGem&);
	void Stand(Vec2 place);
	void StandFaintly(Vec2 place);            // the gem itself is in the player's hand
	void Settle(Vec2 hand, Vec2 place);       // out of it
	void Circle(Vec2 place);                  // around the gem that comes the other way
	void Fall(Vec2 from, Vec2 place);         // with weight
	void Appear(Vec2 place, float delay);     // out of nothing
	void Turn(const PuzzleGem&, float delay); // into another
	void Pop(float delay);                    // gone
	void Tumble(float delay, Vec3 spin);      // off the screen
	void Hide() { Begin(Act::Gone); }

	Vec2 Place() const;
	bool IsResting() const { return act == Act::Rest; }
	bool IsGone() const { return act == Act::Gone; }
	void Update() override;

private:
	enum class Act { Rest, Settle, Circle, Fall, Land, Appear, Turn, Pop, Tumble, Gone };
	void Begin(Act, float delay = 0);
	void Look(Vec2 scale, float alpha = 1);
	void Put(Vec2 place);
	void Advance(float seconds);

	Act act = Act::Gone;
	float clock = 0; // below 0: not yet
	Vec2 from{0}, place{0};
	Vec3 spin{0};
	std::string face; // shown, or soon
	int kind = 0;
};
