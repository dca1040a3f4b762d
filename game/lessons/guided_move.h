#pragma once

#include "engine/render.h"
#include "game/core/behaviour.h"

class Battle;
struct TutorialBoard;

// Shows one move on the board of a battle: the cells along which a gem is to be dragged stay light, and a
// hand leads along them until the player does it himself.
class GuidedMove : public BehaviourBase {
public:
	void Serve(Battle&);
	// Lays this board. A move that bursts fewer groups or isn't what the board's form asks for is taken back;
	// after two of them any is good enough.
	void Teach(const TutorialBoard&, int groups);
	// The board lies there already, and whatever changes it ends it. Shown to whoever has touched nothing for
	// so many seconds.
	void Suggest(const TutorialBoard&, float afterSeconds);
	void End() { board = nullptr; }

	// The player has taken the gem of this cell.
	void Take(int cell);

	bool IsOn() const { return board && rest <= 0; }
	bool IsLate() const { return restAsked > 0; } // it came because he did nothing
	bool WasTakenBack() const { return triesLeft < patience; }
	bool WasInVain() const { return isInVain; } // the last move burst nothing
	enum class Mistake { Start, Way, Pace };
	Mistake LastMistake() const { return mistake; } // of the move that was taken back

	void Update() override;

private:
	static constexpr int patience = 2;

	void Light();
	void AddArrow(Vec2 from, Vec2 to), AddGoal(), AddStart();
	void RunArrows();
	void WaitForRest();
	void Watch();
	bool IsAsShown() const;
	bool IsBoardThere() const;
	void JudgeMove();

	Battle* battle = nullptr;
	const TutorialBoard* board = nullptr;
	int wanted = 0, triesLeft = patience, taken = 0;
	float timeLeft = 0;            // for the move
	float restAsked = 0, rest = 0; // without a touch, until it shows
	bool isAstray = false, isInVain = false;
	Mistake mistake = Mistake::Way;
	Ref<GameObject> shade, start;
	std::vector<Ref<Sprite>> arrows;
	float clock = 0;        // of the arrows
	bool isShowing = false; // the hand
};
