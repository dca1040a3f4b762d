/*
 * Changes values over time. A Tween gathers its settings in a State, and its destructor hands that
 * State to Engine's list of running tweens, so nothing moves while the statement is still being
 * built. Tweens::Advance then drives each State by its object's own clock: the State waits out the
 * delay, calls begin once to read the starting value, and passes an eased share of the way to
 * write. Stopping only sets a flag; the list drops flagged tweens at the end of Advance.
 */
#include "engine/tween.h"

#include "engine/engine.h"
#include "engine/render.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

constexpr float pi = std::numbers::pi_v<float>;

enum class Family { Quad, Cubic, Quart, Quint, Sine, Expo, Circle, Linear, Bounce, Back, Elastic };

// Falls to 1 and jumps up three times, each time lower.
float Bounce(float t) {
	constexpr struct {
		float until, middle, top;
	} jumps[] = {{4, 0, 0}, {8, 6, 0.75f}, {10, 9, 0.9375f}, {12, 10.5f, 0.984375f}};
	for (const auto& [until, middle, top] : jumps) {
		// Each piece is a parabola around middle / 11 that meets its neighbour at 1. At t = 4/11
		// the first gives 7.5625 * 16 / 121 = 1, and the second, 2/11 before its middle, gives
		// 0.25 + 0.75 = 1.
		const float off = t - middle / 11;
		if (t * 11 < until) return 7.5625f * off * off + top;
	}
	return 1;
}

// Eases in; the other ways are made of it.
float Shape(Family family, float t) {
	switch (family) {
	case Family::Quad: return t * t;
	case Family::Cubic: return t * t * t;
	case Family::Quart: return t * t * t * t;
	case Family::Quint: return t * t * t * t * t;
	case Family::Sine: return 1 - std::cos(pi * t / 2);
	// The formula gives about 0.001 at 0, not 0, so the start is set by hand.
	case Family::Expo: return t <= 0 ? 0 : std::exp2(10 * (t - 1));
	// The max keeps a t slightly past 1 from asking for the root of a negative number.
	case Family::Circle: return 1 - std::sqrt(std::max(0.0f, 1 - t * t));
	case Family::Bounce: return 1 - Bounce(1 - t);
	// Below zero until t is about 0.63, which draws the value back before it goes forward.
	case Family::Back: return t * t * (2.70158f * t - 1.70158f);
	case Family::Elastic:
		return t <= 0 ? 0 : t >= 1 ? 1 : -std::exp2(10 * (t - 1)) * std::sin((t - 1.075f) * 2 * pi / 0.3f);
	case Family::Linear: break;
	}
	return t;
}

} // namespace

float Eased(Ease ease, float t) {
	// Three numbers a family, but two for the linear one.
	const int number = int(ease) + (ease > Ease::Linear);
	// OutBack is 27 and becomes 28: 28 / 3 is 9, Back, and 28 % 3 is 1, the way out. The order of
	// Family and the numbers of Ease must therefore change together.
	const auto family = Family(number / 3);
	const int way = family == Family::Linear ? 0 : number % 3;
	if (way == 0) return Shape(family, t);
	if (way == 1) return 1 - Shape(family, 1 - t);
	// Two half-sized curves that meet at 0.5. For a cubic, t = 0.25 gives 0.5³ / 2 = 0.0625 and t
	// = 0.75 gives 1 - 0.0625 = 0.9375.
	return t < 0.5f ? Shape(family, 2 * t) / 2 : 1 - Shape(family, 2 - 2 * t) / 2;
}

Colour& TintOf(Renderer& renderer) {
	if (const auto sprite = dynamic_cast<Sprite*>(&renderer)) return sprite->colour;
	if (const auto text = dynamic_cast<TextMesh*>(&renderer)) return text->colour;
	return renderer.OwnMaterial().colour;
}

struct Tween::State {
	Ref<GameObject> object;
	Ref<Component> component; // if one started it
	// Tells a tween that never had a component from one whose component is gone; the reference is
	// empty in both cases, but only the second must stop.
	bool isComponents = false;
	// Reads where the value starts, and returns what writes it for each share of the way.
	std::function<std::function<void(float)>()> begin;
	std::function<void(float)> write;
	Fn then;
	float duration = 1, delay = 0;
	double elapsed = 0;
	enum Ease ease = Ease::OutExpo;
	enum Repeat repeat = Repeat::Once;
	bool isNew = true, stopped = false;

	void Advance(float seconds);
};

// The first frame shows the first value.
void Tween::State::Advance(float seconds) {
	if (!object || (isComponents && !component)) stopped = true;
	if (stopped || !object->IsActiveInTree()) return;
	// Time counts from the second call on, and not while the object is inactive, since the return
	// above comes first.
	if (!std::exchange(isNew, false)) elapsed += seconds;
	const double passed = elapsed - delay;
	// The small tolerance keeps rounding in the summed frame times from costing an extra frame at
	// the end of the delay.
	if (passed < -1e-6f) return;
	if (!write) write = begin();

	const double share = duration > 0 ? std::max(0.0, passed) / duration : 1;
	// The last value is written as exactly 1, past the easing. If that write itself stops the
	// tween, the exchange finds the flag already set and then isn't called.
	if (repeat == Repeat::Once && share > 1 - 1e-6f) {
		write(1);
		if (!std::exchange(stopped, true) && then) then();
		return;
	}
	const double pass = std::floor(share);
	const auto t = float(share - pass);
	// With a duration of 2 and 3.5 seconds passed, share is 1.75: pass 1 is odd, so t = 0.75 is
	// turned into 0.25 on the way back.
	const bool isBack = repeat == Repeat::BackAndForth && std::fmod(pass, 2) == 1;
	write(Eased(ease, isBack ? 1 - t : t));
}

Tween::Tween(Ref<GameObject> object) : state(std::make_unique<State>()) { state->object = std::move(object); }

Tween::Tween(Ref<Component> component) : Tween(component->Object()) {
	state->component = std::move(component);
	state->isComponents = true;
}

Tween::~Tween() {
	// Without a begin there is nothing to write, so such a tween is dropped along with its then.
	if (state->begin) Engine::Get().tweens.running.push_back(std::move(state));
}

Tween& Tween::Over(float seconds, std::function<std::function<void(float)>()> begin) {
	state->duration = seconds;
	state->begin = std::move(begin);
	return *this;
}

Tween& Tween::Value(float from, float to, float seconds, std::function<void(float)> tell) {
	// Replaces an easing chosen earlier in the chain, so Ease has to come after Value; the same
	// goes for Punch.
	state->ease = Ease::Linear;
	return Over(seconds, [=] { return [=](float share) { tell(glm::mix(from, to, share)); }; });
}

// Reads where a value is when the tween begins, and leads it to its goal.
template <class T, class Read, class Write>
static auto Lead(Ref<GameObject> object, T goal, Read read, Write write) {
	return [=] {
		return [=, from = std::invoke(read, *object)](
				   float share) { std::invoke(write, *object, glm::mix(from, goal, share)); };
	};
}

Tween& Tween::Move(Vec3 to, float seconds) {
	return Over(seconds, Lead(state->object, to, &GameObject::Position, &GameObject::SetPosition));
}

Tween& Tween::MoveLocal(Vec3 to, float seconds) {
	return Over(seconds, Lead(state->object, to, &GameObject::LocalPosition, &GameObject::SetLocalPosition));
}

static auto LeadAxis(Ref<GameObject> object, int axis, float goal) {
	return Lead(
		object, goal, [axis](GameObject& object) { return object.LocalPosition()[axis]; },
		[axis](GameObject& object, float value) {
			// The place is read anew for each write, so that MoveX and MoveY can run side by side
			// without undoing each other's axis.
			Vec3 place = object.LocalPosition();
			place[axis] = value;
			object.SetLocalPosition(place);
		});
}

Tween& Tween::MoveX(float to, float seconds) { return Over(seconds, LeadAxis(state->object, 0, to)); }

Tween& Tween::MoveY(float to, float seconds) { return Over(seconds, LeadAxis(state->object, 1, to)); }

Tween& Tween::Scale(Vec3 to, float seconds) {
	return Over(seconds, Lead(state->object, to, &GameObject::LocalScale, &GameObject::SetLocalScale));
}

Tween& Tween::Scale(float to, float seconds) { return Scale(Vec3(to), seconds); }

Tween& Tween::Punch(float scale, float seconds) {
	state->ease = Ease::Linear;
	return Over(seconds, [=, object = state->object] {
		return [=, from = object->LocalScale()](float share) {
			// Rises from 0 to 1 at the middle and falls again; up * (2 - up) rounds the peak. For
			// a scale of 1.2 and a share of 0.25, up is 0.5, rounded to 0.75, and the factor is
			// 1.15.
			const float up = 1 - std::abs(2 * share - 1);
			object->SetLocalScale(from * glm::mix(1.0f, scale, up * (2 - up)));
		};
	});
}

Tween& Tween::Fade(float alpha, float seconds) {
	return Over(seconds, [object = state->object, alpha] {
		const Ref renderer(object->Get<Renderer>());
		return [=, from = TintOf(*renderer).a](
				   float share) { TintOf(*renderer).a = glm::mix(from, alpha, share); };
	});
}

Tween& Tween::Delay(float seconds) {
	state->delay = seconds;
	return *this;
}

Tween& Tween::Ease(enum Ease ease) {
	state->ease = ease;
	return *this;
}

Tween& Tween::Repeat(enum Repeat repeat) {
	state->repeat = repeat;
	return *this;
}

Tween& Tween::Then(Fn next) {
	state->then = std::move(next);
	return *this;
}

Tweens::Tweens() = default;
Tweens::~Tweens() = default;

void Tweens::Advance(const Scheduler& clock) {
	// What they call may start others, whose first value belongs to this frame.
	for (std::size_t i = 0; i < running.size(); ++i) {
		Tween::State& tween = *running[i];
		// A tween whose object is gone has no clock to ask; it goes on to Advance, which marks it
		// stopped.
		if (tween.object && !tween.object->Time().IsWithin(clock)) continue;
		try {
			tween.Advance(tween.object ? tween.object->Time().Delta() : 0);
		} catch (...) {
			LogException("A tween failed");
			tween.stopped = true;
		}
	}
	// What they held may start others as it goes.
	std::vector<std::unique_ptr<Tween::State>> ended;
	std::erase_if(running, [&](auto& tween) {
		if (!tween->stopped) return false;
		// Moved out rather than destroyed here: a destructor that starts a tween would push into
		// running while erase_if still walks it. The ended ones go when the function returns.
		ended.push_back(std::move(tween));
		return true;
	});
}

void Tweens::Stop(const GameObject& object) {
	for (const auto& tween : running) {
		// Only marked, so this may be called from within a tween's own write or then while Advance
		// is looping.
		if (tween->object.Get() == &object) tween->stopped = true;
	}
}

void StopTweens(Ref<GameObject> object, bool children) {
	auto& tweens = Engine::Get().tweens;
	tweens.Stop(*object);
	if (!children) return;
	for (const GameObject* below : object->GetInTree<GameObject>()) tweens.Stop(*below);
}
