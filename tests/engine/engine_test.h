/*
 * Gives tests an engine that draws nothing, with a fake platform and a list of logged lines to
 * search.
 */
#pragma once

#include "engine/engine.h"
#include "platform/fake.h"

#include <gtest/gtest.h>

// A game without a window; its log is kept.
class EngineTest : public testing::Test {
protected:
	// What the engine logs while it is built comes before this and is not kept.
	EngineTest() {
		SetLogListener([this](std::string_view line) { log.emplace_back(line); });
	}
	// The listener points to this fixture and must not outlive it.
	~EngineTest() override { SetLogListener({}); }

	void Steps(int count) {
		while (count-- > 0) engine.Step(frameLength);
	}
	bool Logged(std::string_view part) const {
		for (const auto& line : log) {
			if (line.find(part) != std::string::npos) return true;
		}
		return false;
	}

	std::vector<std::string> log;
	FakePlatform platform;
	Engine engine{platform, Display::None};
};

inline void ExpectNear(Vec3 a, Vec3 b, float by = 1e-4f) {
	EXPECT_LT(glm::distance(a, b), by)
		<< a.x << " " << a.y << " " << a.z << " instead of " << b.x << " " << b.y << " " << b.z;
}
