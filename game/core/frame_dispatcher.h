#pragma once

#include "engine/engine.h"
#include "game/core/service.h"

// What is to happen once a frame and has no component to do it. The list can be emptied at once, as when a
// battle ends.
class FrameDispatcher : public Service<FrameDispatcher> {
public:
	explicit FrameDispatcher(Engine& engine) : frame(engine.frame.Connect([this] { handlers.Raise(); })) {}

	[[nodiscard]] Connection AddHandler(Fn handler) { return handlers.Connect(std::move(handler)); }
	void Clear() { handlers.Clear(); }

private:
	Signal<> handlers;
	Connection frame;
};
