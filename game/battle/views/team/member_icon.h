#pragma once

#include "game/battle/views/board_touch.h"
#include "game/battle/views/count_labels.h"
#include "game/battle/views/gauge_bar.h"

#include <vector>

class PlayerMonsterInstance;
class Shards;

// A member in the team's row: its picture, how far its skills are charged, and what it gathers for its
// attack.
class MemberIcon : public BehaviourBase {
public:
	// `area` in the design space.
	static MemberIcon& Create(GameObject& row, const PlayerMonsterInstance&, Rect area);

	void ShowSkills(const PlayerMonsterInstance&); // how far they are charged
	void SetBright(bool), SetMarked(bool);
	void SetSealed(bool, int turnsLeft); // 0: nobody knows for how long
	void Flash();                        // power arrives
	void Hop();                          // it acts
	void SetDown(bool);                  // with the whole team
	void Remove();                       // it turns away …
	void ShowPortraitFrame();            // … and another turns up in its place, frame and all

	Ref<BoardButton> button;
	Ref<PulsingCountLabel> attack;

private:
	struct Charge {
		Ref<GaugeBar> bar;
		Ref<GameObject> ready;
	};
	void AddPicture(const PlayerMonsterInstance&, float pictureX, float width);
	void AddCharge(Vec2 place);
	Ref<Sprite> AddGlow(float width, Colour);
	void SetReady(bool);
	void Tint(float brightness), Paint(Shader);

	Ref<GameObject> body; // what hops
	Ref<GameObject> seal;
	Ref<Shards> shards; // of the seal
	Ref<Digits> sealTurns;
	std::vector<Ref<Sprite>> pictures;
	Ref<Sprite> readyGlow, markGlow;
	std::vector<Charge> charges;
	float brightness = 1;
	bool isBright = true, isReady = false;
};
