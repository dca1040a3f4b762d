#pragma once

#include "game/core/behaviour.h"

// Brings the game from its start to the title: settings from the server, the last run's state, new pictures
// and sounds.
class Boot : public BehaviourBase {
public:
	// Older data than this can't be read any more and is dropped.
	static constexpr int dataVersion = 3;

	void Start() override;

private:
	void DropOldData();
	void AskServer();
	void FetchContent();
};
