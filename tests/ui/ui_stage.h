#pragma once

#include "engine/engine.h"
#include "platform/fake.h"

#include <filesystem>

// A small stage for interface tests: the interface with its screens, a player, and nobody to ask. Places are
// in the design space.
class UiStage {
public:
	explicit UiStage(Display = Display::None);
	~UiStage();

	void Run(float seconds);
	void Press(Vec2), Drag(Vec2), Release(Vec2);
	void Tap(Vec2);
	void Tap(GameObject&); // its middle
	void Back();
	void Show(int screen);               // and waits until it stands
	void Shoot(const std::string& name); // build/shots/<name>.png

	struct Services;
	std::unique_ptr<Services> services;
	Engine& engine;
};
