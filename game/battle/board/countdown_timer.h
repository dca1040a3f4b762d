#pragma once

#include "engine/render.h"

// A ring that runs out, and reddens as it does.
class CountdownTimer : public Renderer {
public:
	float share = 1; // of the time that is left

	void Paint(Painter&) const override;
};
