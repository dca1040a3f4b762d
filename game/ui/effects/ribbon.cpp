/*
 * Draws soft bands that face the viewer through a row of knots in world places. Trail and Bolt
 * fill `knots` anew in their updates, and the shared Paint turns them into triangles. A Trail
 * remembers where a thing has been as steps that age, and Tie lays a smooth curve through them. A
 * Bolt bends a straight line with moving noise and fades before its object is destroyed.
 */
#include "game/ui/effects/ribbon.h"

#include "engine/atlas.h"
#include "engine/engine.h"
#include "engine/painter.h"
#include "game/ui/ui_parts.h"

#include <glm/gtc/noise.hpp>

#include <algorithm>
#include <cmath>

namespace {

// The values lie evenly along the way.
template <class T> T Along(const std::vector<T>& values, float share, T none) {
	if (values.empty()) return none;
	// Of three values, a share of 0.75 gives 1.5, halfway between the second and the third.
	const float at = std::clamp(share, 0.0f, 1.0f) * float(values.size() - 1);
	const auto before = std::size_t(at), after = std::min(before + 1, values.size() - 1);
	return glm::mix(values[before], values[after], at - float(before));
}

// The curve through b and c.
Vec3 Between(Vec3 a, Vec3 b, Vec3 c, Vec3 d, float t) {
	// A Catmull-Rom curve: t = 0 gives b and t = 1 gives c, while a and d just shape the slopes,
	// so neighbouring sections join without a kink.
	return 0.5f * (2.0f * b + (c - a) * t + (2.0f * a - 5.0f * b + 4.0f * c - d) * t * t +
					  (3.0f * b - a - 3.0f * c + d) * t * t * t);
}

} // namespace

Ribbon::Ribbon() {
	SetMaterial(Engine::Get().resources.Load<Atlas>(Look::shapes)->Cut("dot", Shader::Additive));
}

// Across, it is a cut through a soft dot.
void Ribbon::Paint(Painter& painter) const {
	if (knots.size() < 2) return;
	const Vec3 ahead = glm::cross(painter.Right(), painter.Up());
	std::vector<Vertex> vertices;
	std::vector<int> triangles;
	Vec3 aside = painter.Up();
	for (std::size_t i = 0; i < knots.size(); ++i) {
		const Knot& knot = knots[i];
		const Vec3 way = knots[std::min(i + 1, knots.size() - 1)].place - knots[i == 0 ? 0 : i - 1].place;
		const Vec3 across = glm::cross(way, ahead);
		// Where neighbouring places coincide, or the band runs straight along the view, there is
		// no direction across; the last one is kept rather than dividing by zero.
		if (const float length = glm::length(across); length > 0) aside = across / length;
		const Vec3 half = aside * knot.width / 2.0f;
		vertices.push_back({knot.place - half, {0.5f, 0}, knot.colour});
		vertices.push_back({knot.place + half, {0.5f, 1}, knot.colour});
		if (i == 0) continue;
		// Each knot adds two vertices, so the piece between knots 1 and 2 uses the vertices 2 to
		// 5.
		const int first = 2 * int(i - 1);
		for (const int corner : {0, 1, 2, 2, 1, 3}) triangles.push_back(first + corner);
	}
	const auto material = SharedMaterial();
	painter.DrawInWorld(*material, material->texture, vertices, triangles);
}

// Trails

Trail& Trail::Follow(GameObject& thing, Style style) {
	// The trail hangs beside the thing, not below it, so it can fade out after the thing is gone.
	GameObject& object = GameObject::Create("trail", thing.Parent());
	auto& trail = object.Add<Trail>();
	trail.followed = thing;
	trail.style = std::move(style);
	if (trail.style.emitsFor > 0) trail.After(trail.style.emitsFor, [&trail] { trail.Stop(); });
	return trail;
}

void Trail::LateUpdate() {
	// Ageing comes before Remember, so the new head enters the curve with age 0.
	for (Step& step : steps) step.age += Time().Delta();
	std::erase_if(steps, [this](const Step& step) { return step.age >= style.seconds; });
	if (followed) {
		if (followed->IsActiveInTree()) Remember(followed->Position());
	} else if (steps.empty()) {
		return Destroy(Object());
	}
	Tie();
}

// The head goes along; only now and then it leaves a step.
void Trail::Remember(Vec3 place) {
	constexpr std::size_t most = 60;
	const float stride = style.width / 4;
	// Step 0 is the moving head, so the distance counts from step 1, the last one left behind. At
	// a width of 30 a new step comes after more than 7.5 units; with 60 steps just the head moves
	// until an old one expires.
	if (steps.size() < 2 || (glm::distance(place, steps[1].place) > stride && steps.size() < most))
		steps.insert(steps.begin(), {place, 0});
	else
		steps.front() = {place, 0};
	Object().SetPosition(place + Vec3(0, 0, 1)); // drawn just behind the thing
}

void Trail::Tie() {
	constexpr int pieces = 4; // between two steps
	knots.clear();
	const int last = int(steps.size()) - 1;
	// The first and last step stand in for the neighbours the curve lacks at its ends.
	const auto place = [&](int i) { return steps[std::clamp(i, 0, last)].place; };
	for (int i = 0; i < last; ++i) {
		// Only the last section adds its end point, as the others would repeat the next one's
		// start: three steps give 4 + 5 = 9 knots.
		for (int piece = 0; piece < pieces || (i == last - 1 && piece == pieces); ++piece) {
			const float t = float(piece) / pieces;
			const float age = glm::mix(steps[i].age, steps[i + 1].age, t) / style.seconds;
			const float share = std::max(age, (float(i) + t) / float(last)); // a young one has an end, too
			knots.push_back({Between(place(i - 1), place(i), place(i + 1), place(i + 2), t),
				style.width * Along(style.widths, share, 1.0f), Along(style.colours, share, Colour(1))});
		}
	}
}

// Bolts

Bolt& Bolt::Strike(GameObject& parent, Vec3 from, Vec3 to, Colour colour, float seconds, float width) {
	GameObject& object = AddPart(parent, "bolt", from.x, from.y, from.z);
	auto& bolt = object.Add<Bolt>();
	// The arguments count y downwards, the object's own space upwards, hence the turned sign of y.
	bolt.way = Vec3(to.x - from.x, from.y - to.y, to.z - from.z);
	bolt.colour = colour;
	bolt.width = width;
	bolt.length = seconds;
	Random& random = Engine::Get().random;
	bolt.seed = {random.Range(0.0f, 99.0f), random.Range(0.0f, 99.0f), 0};
	bolt.endLight = AddSprite(object, Look::shapes, "dot", 0, 0);
	bolt.endLight->OwnMaterial().shader = Shader::Additive;
	Destroy(object, seconds);
	return bolt;
}

void Bolt::Update() {
	constexpr int count = 24;
	constexpr float wildness = 0.35f, fineness = 5, flicker = 9;
	age += Time().Delta();
	// Full for three quarters of its life, then down to 0: at 0.875 of it the light is 0.5.
	const float light = std::clamp(4 * (1 - age / length), 0.0f, 1.0f);
	const Colour shade = colour * Colour(1, 1, 1, light);

	const Mat4& toWorld = Object().ToWorld();
	// Knots lie in the world, so the width must take on the object's scale as well.
	const float reach = glm::length(way) * wildness, scale = glm::length(Vec3(toWorld[0]));
	// The tiny y keeps the vector from being zero, which can't be normalised, when the bolt runs
	// along z alone.
	const Vec3 aside = glm::normalize(Vec3(-way.y, way.x, 0) + Vec3(0, 1e-6f, 0));
	knots.clear();
	Vec3 place{0};
	for (int i = 0; i < count; ++i) {
		const float share = float(i) / (count - 1);
		const float shift = glm::perlin(seed + Vec3(share * fineness, 0, age * flicker));
		// The shift grows with the share, so the start stays fixed and the far end swings most;
		// the end light follows the last place.
		place = way * share + aside * (shift * reach * share);
		knots.push_back({toWorld * glm::vec4(place, 1), width * scale * (1 - share / 2), shade});
	}
	endLight->Object().SetLocalPosition(place);
	endLight->colour = shade;
}
