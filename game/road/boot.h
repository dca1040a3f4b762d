#pragma once

#include "game/core/behaviour.h"

// Brings the game from its start to the title: settings from the server, the last run's state, new pictures
// and sounds.
class Boot : public BehaviourBase {
public:
	void Start() override;

private:
	void AskServer();
	void FetchContent();
	Coroutine GoOn();

	bool isBuilt = false; // what the title stands in
};
