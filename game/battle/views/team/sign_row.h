#pragma once

#include "game/battle/views/digits.h"
#include "game/battle/views/signs.h"
#include "game/core/behaviour.h"

class BoardButton;

// All that is active in the battle, a sign each with the turns that it has left. While a finger rests on the
// row, or after a tap, it tells what they mean.
class SignRow : public BehaviourBase {
public:
	static SignRow& Create(GameObject& view);

	void Show(std::vector<Sign>);
	void Update() override;
	bool Close(); // false: it told nothing

private:
	struct Badge {
		std::string name;
		Ref<GameObject> object;
		Ref<Digits> count;
		float x;
	};
	Badge AddBadge(const std::string& name, float x);
	void Introduce(const Badge&, int place);
	void Explain();

	std::vector<Sign> signs;
	std::vector<Badge> badges;
	Ref<BoxCollider> area;
	Ref<GameObject> panel;
	bool isOpen = false; // what a resumed battle brings along is there at once
};
