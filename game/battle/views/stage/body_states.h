#pragma once

#include "engine/particles.h"
#include "game/battle/rules/element.h"
#include "game/core/behaviour.h"

#include <vector>

class Shards;

// Something about an enemy that is seen on its body.
struct BodyState {
	enum Kind {
		Ice,
		Stone,
		Sleep,
		Confusion,
		Poison,
		Fire,
		Spell,
		Rage,
		Aura,
		Shield,
		Gold,
		Stance,
		Venom,
		DenseVenom
	};
	Kind kind;
	int element = Element::none; // of a spell, an aura or a stance

	bool operator==(const BodyState&) const = default;
};

// Dresses an enemy in its states: colours its picture, lets light and little things rise around it, and
// covers it with what breaks when the state ends.
class BodyStates : public BehaviourBase {
public:
	Ref<GameObject> front; // on the board's plane, between the enemy's feet: covers hang there
	Ref<Shards> shards;
	float fury = 1;                 // how much is seen of a rage, red or golden
	int ownElement = Element::none; // in which the picture is drawn: any other one colours it

	void Dress(Sprite& picture);
	void Show(const std::vector<BodyState>&);
	Colour Tint() const; // of the picture, by all states together
	bool IsStone() const;

	void Update() override;

private:
	struct Worn {
		BodyState state;
		Ref<Sprite> light, cover;
		Ref<Particles> motes;
	};
	Worn PutOn(BodyState);
	void Land(BodyState);
	void TakeOff(const Worn&);
	float StrengthOf(const Worn&) const;

	Ref<Sprite> picture;
	std::vector<Worn> worn;
	bool isSettled = false;
};
