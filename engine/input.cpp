/*
 * Turns the window's reports of fingers, keys and text into touches, gestures and typed entries,
 * and finds the colliders that a ray meets. Finger reports are only queued; Advance, meant to run
 * once a frame, applies them to the touches, keeps one stroke per touch and raises gestures from
 * the two. Keys and text skip that queue and act at once on the open entry, which is held weakly.
 * Picking uses none of this state: it reads the world's colliders and clip areas.
 */
#include "engine/input.h"

#include "engine/engine.h"
#include "engine/render.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr float longPressSeconds = 0.5f, stillPixels = 10;
constexpr float swipeSeconds = 0.4f, swipePixels = 60;
constexpr Vec2 nowhere{-10000, -10000};

// Where the ray enters a box, in multiples of its direction. Flat boxes count, too.
std::optional<double> Enter(glm::dvec3 origin, glm::dvec3 direction, const Bounds& box) {
	// Starting at 0 makes a ray that begins inside the box enter at 0 and rejects boxes behind it.
	// The ray is inside the box only while it is inside all three axes' ranges: ranges of 2 to 4
	// and 5 to 6 give enter 5, leave 4, a miss.
	double enter = 0, leave = std::numeric_limits<double>::infinity();
	for (int axis = 0; axis < 3; ++axis) {
		const double low = box.centre[axis] - box.size[axis] / 2.0, high = low + box.size[axis];
		// A ray parallel to these faces never crosses them, and dividing by zero could give NaN.
		// Only the origin decides here.
		if (direction[axis] == 0) {
			if (origin[axis] < low || origin[axis] > high) return {};
			continue;
		}
		const double a = (low - origin[axis]) / direction[axis], b = (high - origin[axis]) / direction[axis];
		enter = std::max(enter, std::min(a, b));
		leave = std::min(leave, std::max(a, b));
	}
	if (enter > leave) return {};
	return enter;
}

// A clip area counts only for its own object and those below it. The point is taken into that
// object's units, so a turned or scaled area still cuts correctly; depth is ignored.
bool IsCutAway(const GameObject& object, Vec3 point) {
	for (const ClipArea* clip : World::Get().clipAreas) {
		const GameObject* above = &object;
		while (above && above != &clip->Object()) above = above->Parent();
		if (!above || !clip->IsEnabled()) continue;
		const Vec3 place = glm::inverse(above->ToWorld()) * glm::vec4(point, 1);
		const Rect& area = clip->area;
		if (place.x < area.x || place.x > area.x + area.width || place.y < area.y ||
			place.y > area.y + area.height) {
			return true;
		}
	}
	return false;
}

} // namespace

void BoxCollider::SetSize(Vec3 size, Vec3 centre) { own = {centre, size}; }

void BoxCollider::Fit() { own.reset(); }

Bounds BoxCollider::LocalBounds() const {
	// A size set by hand wins, then the renderer's bounds, then those last remembered.
	if (own) return *own;
	const auto renderer = Object().Get<Renderer>();
	return renderer ? renderer->LocalBounds() : last;
}

Bounds BoxCollider::WorldBounds() const { return Object().ToWorld() * LocalBounds(); }

std::vector<Picked> Pick(const Ray& ray, std::vector<Layer> layers) {
	std::vector<Picked> hits;
	const glm::dvec3 direction = glm::normalize(glm::dvec3(ray.direction));
	for (BoxCollider* collider : World::Get().colliders) {
		const GameObject& object = collider->Object();
		if (!collider->IsEnabled() || !object.IsActiveInTree()) continue;
		if (!layers.empty() && std::ranges::find(layers, object.GetLayer()) == layers.end()) continue;

		// Doubles: things that lie equally near must not be ordered by rounding.
		const glm::dmat4 toWorld(object.ToWorld());
		// An object scaled to nothing has no inverse.
		if (glm::determinant(toWorld) == 0) continue;
		const glm::dmat4 toOwn = glm::inverse(toWorld);
		// The direction is not normalised again after the transform, so distances stay in world
		// units and can be compared. At scale 2 and 10 units away, the origin becomes 5 away and
		// the direction 0.5 long: again 10.
		const auto distance = Enter(
			toOwn * glm::dvec4(ray.origin, 1), toOwn * glm::dvec4(direction, 0), collider->LocalBounds());
		if (!distance) continue;
		const Vec3 point = glm::dvec3(ray.origin) + direction * *distance;
		if (!IsCutAway(object, point)) hits.push_back({collider, point, float(*distance)});
	}
	std::ranges::stable_sort(hits, {}, &Picked::distance);
	return hits;
}

std::shared_ptr<TextEntry> Input::Open(TextEntry wanted) {
	// The former holder may still keep its entry, so it is told that it is over.
	if (const auto before = entry.lock()) before->done = true;
	const auto opened = std::make_shared<TextEntry>(std::move(wanted));
	entry = opened;
	return opened;
}

void Input::Press(int finger, Vec2 place) { reports.push_back({Touch::Began, finger, place}); }

void Input::Drag(int finger, Vec2 place) { reports.push_back({Touch::Moved, finger, place}); }

void Input::Release(int finger, Vec2 place) { reports.push_back({Touch::Ended, finger, place}); }

void Input::CancelTouches() {
	// Reports not yet taken are dropped, so a press still waiting never becomes a touch.
	reports.clear();
	for (const Touch& touch : touches) reports.push_back({Touch::Cancelled, touch.finger, touch.position});
}

void Input::Press(Key key) {
	const auto typed = entry.lock();
	const bool isTyping = typed && !typed->done;
	if (key == Key::Escape) {
		back.Raise();
	} else if (isTyping && key == Key::Enter) {
		typed->done = true;
	} else if (isTyping && key == Key::Backspace) {
		std::string& text = typed->text;
		if (std::exchange(typed->isSelected, false)) return text.clear();
		// The bytes that go on a character, then its first.
		while (!text.empty() && (text.back() & 0xC0) == 0x80) text.pop_back();
		// For a two-byte character such as C3 A9, the loop has removed A9 and this removes C3.
		if (!text.empty()) text.pop_back();
	}
}

bool Input::Press(const KeyStroke& stroke) {
	const auto typed = entry.lock();
	if (!typed || typed->done) return false;
	if (typed->takeStroke)
		typed->takeStroke(stroke);
	else if (stroke.control && stroke.key == "a")
		typed->isSelected = true;
	else
		return false;
	return true;
}

void Input::Type(std::string_view text) {
	if (!IsTyping() && text != "\t") unheard.Raise();
	// Looked up only after the signal, so an entry that a listener opens meanwhile receives this
	// very text.
	const auto typed = entry.lock();
	if (!typed || typed->done || Press(KeyStroke{.text = std::string(text)})) return;
	for (const char letter : text) {
		const bool isDigit = letter >= '0' && letter <= '9';
		if (!isDigit && typed->kind == TextEntry::Digits) continue;
		// Comes after the digit check, so a refused letter leaves the selected text alone. A tab
		// is added without replacing it.
		if (letter != '\t' && std::exchange(typed->isSelected, false)) typed->text.clear();
		typed->text += letter;
	}
}

bool Input::IsTyping() const {
	const auto typed = entry.lock();
	return typed && !typed->done;
}

// A finger does one thing a frame: what comes after a press or a release waits for the next.
bool Input::Take(const Report& report) {
	const auto touch = std::ranges::find(touches, report.finger, &Touch::finger);
	if (touch == touches.end()) {
		if (report.phase == Touch::Began) touches.push_back({Touch::Began, report.finger, report.place, {}});
		return true;
	}
	// False keeps the report queued. If press, drag and release arrive together, this frame shows
	// Began; the next takes both others and shows Ended, with the drag's way in its step.
	if (touch->phase != Touch::Stationary && touch->phase != Touch::Moved) return false;
	if (report.phase == Touch::Began) return true;
	touch->phase = report.phase;
	touch->step += report.place - touch->position;
	touch->position = report.place;
	return true;
}

void Input::Advance(float seconds) {
	// Ended touches stay visible for one frame. This relies on Ended and Cancelled being the last
	// phases.
	std::erase_if(touches, [](const Touch& touch) { return touch.phase >= Touch::Ended; });
	for (Touch& touch : touches) {
		touch.phase = Touch::Stationary;
		touch.step = {};
	}
	std::erase_if(reports, [&](const Report& report) { return Take(report); });

	for (const Touch& touch : touches) {
		if (touch.phase == Touch::Began) {
			// Done before the gestures are raised, so an entry opened in answer to this press is
			// not closed by it.
			if (const auto typed = entry.lock()) typed->done = true;
			strokes.push_back({touch.finger, touch.position});
		}
		// Always found: a stroke is added when its touch begins and goes only once that touch has
		// ended.
		Stroke& stroke = *std::ranges::find(strokes, touch.finger, &Stroke::finger);
		if (touch.phase != Touch::Began) stroke.seconds += seconds;
		if (glm::distance(touch.position, stroke.start) > stillPixels) stroke.isStill = false;
		if (gestures.enabled) Recognise(touch, stroke, seconds);
	}
	// Waits until all touches are handled, so a finger lifted in this frame still counts as a
	// second one.
	std::erase_if(strokes, [&](const Stroke& stroke) {
		return std::ranges::find(touches, stroke.finger, &Touch::finger)->phase >= Touch::Ended;
	});
}

void Input::Recognise(const Touch& touch, const Stroke& stroke, float seconds) {
	const bool isAlone = strokes.size() == 1; // two fingers neither swipe nor press long
	// True only in the frame that crosses the limit: with frames of 0.04, going from 0.48 to 0.52
	// counts, from 0.52 to 0.56 no longer.
	const bool isLongNow = stroke.seconds >= longPressSeconds && stroke.seconds - seconds < longPressSeconds;
	if (isAlone && touch.phase < Touch::Ended && stroke.isStill && isLongNow) {
		gestures.longPress.Raise(touch.position);
	}
	if (touch.phase == Touch::Began) gestures.down.Raise(touch.finger, touch.position);
	if (touch.phase == Touch::Moved) gestures.move.Raise(touch.finger, touch.position);
	if (touch.phase == Touch::Cancelled) gestures.up.Raise(touch.finger, nowhere);
	if (touch.phase != Touch::Ended) return;

	gestures.up.Raise(touch.finger, touch.position);
	const Vec2 off = touch.position - stroke.start;
	if (!isAlone || glm::length(off) < swipePixels || stroke.seconds > swipeSeconds) return;
	// The longer axis decides, a tie going to up or down. An offset of (-80, 60) in 0.25 seconds
	// is 100 pixels long: a swipe to the left at 400 pixels a second.
	const bool isAcross = std::abs(off.x) > std::abs(off.y);
	const auto way = isAcross ? (off.x > 0 ? Gestures::Right : Gestures::Left)
							  : (off.y > 0 ? Gestures::Up : Gestures::Down);
	gestures.swipe.Raise(stroke.start, way, glm::length(off) / std::max(stroke.seconds, seconds));
}
