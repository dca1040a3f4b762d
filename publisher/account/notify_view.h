#pragma once

#include "platform/platform.h"

#include <array>
#include <string>

namespace account {

enum class NotifyImage { None, Success, Error };

// A notice that fades in, stays for a moment and fades out.
class UINotifyView {
public:
	UINotifyView(Platform& platform, NotifyImage image, std::string text)
		: image(image), text(std::move(text)), platform(platform) {}

	void Present(double duration, double speed, Fn completion = {}); // hold and fade, in seconds

	float CurrentOpacity() const; // of the box; what stands in it is there as soon as this is above 0
	bool IsAnimating() const { return isAnimating; }

	NotifyImage image;
	std::string text;
	float destinationOpacity = 0.75f;
	float roundness = 10;                         // of its corners, in points
	std::array<float, 4> borderColor{0, 0, 0, 0}; // of a line of one point; red, green, blue, alpha

private:
	void Fade(float to, double seconds, Fn then);

	Platform& platform;
	float from = 0, to = 0;
	double start = 0, seconds = 0;
	bool isAnimating = false;
	Timer timer;
};

} // namespace account
