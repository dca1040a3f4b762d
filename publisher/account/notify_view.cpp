#include "publisher/account/notify_view.h"

#include <algorithm>

namespace account {

float UINotifyView::CurrentOpacity() const {
	const double passed = platform.clock.Steady() - start;
	return passed >= seconds ? to : from + (to - from) * float(std::max(passed, 0.0) / seconds);
}

void UINotifyView::Fade(float target, double duration, Fn then) {
	from = CurrentOpacity();
	to = target;
	start = platform.clock.Steady();
	seconds = duration;
	timer = platform.loop.After(duration, std::move(then));
}

void UINotifyView::Present(double duration, double speed, Fn completion) {
	isAnimating = true;
	Fade(destinationOpacity, speed, [=, this] {
		timer = platform.loop.After(duration, [=, this] {
			Fade(0, speed, [this, completion] {
				isAnimating = false;
				const Fn told = completion; // may end this notice
				if (told) told();
			});
		});
	});
}

} // namespace account
