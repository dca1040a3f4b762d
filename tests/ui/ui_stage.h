#pragma once

#include "engine/engine.h"
#include "platform/fake.h"
#include "tests/finger.h"

// A small stage for interface tests: the interface with its screens, a player, and nobody to ask.
class UiStage : public Finger {
public:
	explicit UiStage(Display = Display::None);
	~UiStage();

	using Finger::Tap;
	void Tap(GameObject&); // its middle
	void Show(int screen); // and waits until it stands

	struct Services;
	std::unique_ptr<Services> services;
	Engine& engine;
};
