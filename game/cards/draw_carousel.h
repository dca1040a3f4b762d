#pragma once

#include "game/cards/card_sequence_player.h"
#include "game/ui/widgets/orbit_ring.h"

#include <array>
#include <span>

// The draw machine. Loaded, it waits for its handle to be pulled; then it throws out a ball for each card,
// they turn on a ring, and gather in one light. A ball that is touched there tells how rare its card is.
class DrawCarousel : public BehaviourBase {
public:
	void Load(std::vector<int> rarities, Fn onPulled, Fn onGathered);

	Ref<CardSequencePlayer> player;
	Ref<GameObject> machine, handle;
	Ref<OrbitRing> ring;
	Ref<Sprite> arm, glass, veil;
	std::array<Ref<Sprite>, 2> strips;
	std::array<Ref<GameObject>, 7> gears;
	Ref<TapButton> grip;

	void Awake() override;
	void Update() override;

private:
	enum class Mode { Idle, Waiting, Pulled, Released };

	void Grab(Vec2), Drag(Vec2), LetGo();
	void PullAlone(), Release();
	void SetPull(float);
	void Tick(float way);
	void ScrollLights();
	void ThrowBall(int index, int count);
	void Tell(GameObject& ball, int rarity);
	Coroutine RevealSequence(), ClosingSequence();

	Mode mode = Mode::Idle;
	std::vector<int> rarities;
	Fn onPulled, onGathered;
	bool grabbed = false;
	float pull = 0;        // how far down the handle is
	float travel = 0;      // since the last tick of the ratchet
	float springSpeed = 0; // a frame, on the way back
	float touchStart = 0, lightPhase = -0.2f;
};

// The upper end of its middle here.
DrawCarousel& AddDrawMachine(GameObject& parent, Vec2 place, CardSequencePlayer&);
