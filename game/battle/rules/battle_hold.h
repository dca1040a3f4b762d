#pragma once

class Battle;

// Keeps the battle from going on while a sequence runs: the turn while one is being resolved, else the
// player's input. Gives back exactly what it took, once, and nothing that has been reset since.
class BattleHold {
public:
	BattleHold() = default;
	BattleHold(BattleHold&&) noexcept;
	BattleHold& operator=(BattleHold&&) noexcept;
	~BattleHold() { Release(); }

	void Release();
	// The input stays locked until the next wave begins.
	void LeaveToWave();

	bool HoldsInput() const { return what == Input; }

private:
	friend Battle;
	enum What { Nothing, Turn, Input };

	Battle* battle = nullptr;
	What what = Nothing;
	int age = 0;
};
