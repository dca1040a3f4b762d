/*
 * Shows a grid of cells, each with a name and a function that plays one effect on a stage it is
 * given. Start fills the grid from the effect table and then with the motions, and has to do so
 * before anything is chosen or played. Update replays the cells in turn, each on a fresh stage,
 * and plays the chosen one under the fingers on stages of their own. LateUpdate measures the time
 * since the frame signal and writes the readout.
 */
#include "game/ui/effects/effect_gallery.h"

#include "engine/engine.h"
#include "engine/geometry.h"
#include "engine/particles.h"
#include "game/ui/effects/courses.h"
#include "game/ui/effects/effect_table.h"
#include "game/ui/effects/fading_band.h"
#include "game/ui/effects/gauge_fill.h"
#include "game/ui/effects/leaf.h"
#include "game/ui/effects/letters.h"
#include "game/ui/effects/motions.h"
#include "game/ui/effects/outline.h"
#include "game/ui/effects/page_flipper.h"
#include "game/ui/effects/parabola_mover.h"
#include "game/ui/effects/ribbon.h"
#include "game/ui/effects/shake_effect.h"
#include "game/ui/effects/shards.h"
#include "game/ui/effects/sparks.h"
#include "game/ui/effects/texture_columns.h"
#include "game/ui/effects/three_sprite_fader.h"
#include "game/ui/monster_picture.h"
#include "game/ui/ui_parts.h"
#include "game/ui/widgets/markers.h"
#include "game/ui/widgets/orbit_ring.h"
#include "platform/platform.h"

#include <algorithm>
#include <cmath>
#include <fmt/format.h>

namespace {

// Nine rows of cells end at 8 + 9 * 90 = 818, above the readout at 862. A tenth would end at 908
// and run into the numbers, so the grid has room for 63 cells.
constexpr int columns = 7, mostAtOnce = 30, numbersInRow = 16;
constexpr float cellSize = 90, left = 5, top = 8, stageScale = 0.7f, numberTop = 876, numberSize = 39;
constexpr float roundSeconds = 2.4f; // seconds until a cell plays again
const Colour fire{1, 0.62f, 0.25f, 1}, water{0.45f, 0.8f, 1, 1};

// Counts y downwards. Cell 8 is the second in the second row, with its centre at 5 + 135 = 140 and
// 8 + 135 = 143.
Vec2 CentreOf(int cell) { return Vec2(left, top) + (Vec2(cell % columns, cell / columns) + 0.5f) * cellSize; }

Sprite& AddStar(GameObject& stage) {
	Sprite& star = AddSprite(stage, Look::common, "star", 0, 0);
	star.scale = Vec2(2);
	return star;
}

Sprite& AddMonster(GameObject& stage, int id) { return AddMonster(stage, 0, 0, 0, 80, id); }

} // namespace

EffectGallery& EffectGallery::Open() {
	GameObject& root = GameObject::Create("effects");
	// The camera stands at -4000, so a smaller depth is nearer: this ground at 100, the cells'
	// grounds at 90, their names at 80, the stages at 0 and those under a finger at -50.
	auto& eye = AddPart(root, "camera", 0, 0, -4000).Add<Camera>();
	eye.SetOrthographicFromCorner(screenSize);
	eye.nearPlane = -1000;
	eye.farPlane = 10000;
	AddWhite(root, {0, 0, screenSize.x, screenSize.y}, 100, Look::groundLow);
	return root.Add<EffectGallery>();
}

void EffectGallery::Start() {
	for (const std::string_view name : EffectNames()) {
		// The function keeps a view of the name and not a copy, which holds because the names are
		// literals in the effect table.
		Add(std::string(name), [name](GameObject& stage) {
			PlayEffect(name, stage, {0, 0, -1}, fire, 0.42f);
		});
	}
	AddMotions();
	AddNumbers();
	readout = AddLabel(Object(), "", screenSize.x / 2, 862, -1, {.size = 16, .colour = Look::quiet});
	// Needs the cells from above, as it colours the name of one at once.
	Choose(0);
	// Notes when the frame's work begins; LateUpdate takes the difference.
	Own(Engine::Get().frame.Connect([this] { frameBegan = Engine::Get().platform.clock.Steady(); }));
	Own(Engine::Get().input.wheel.Connect(
		[this](Vec2, float notches) { Choose(chosen + (notches < 0 ? 1 : -1)); }));
}

// What needs a thing to happen to.
void EffectGallery::AddMotions() {
	Add("sparks", [](GameObject& stage) { ThrowSparks(stage, {0, 0, -1}, 16, 130, Look::accent); });
	Add("shards", [](GameObject& stage) {
		Sprite& star = AddStar(stage);
		// The star has to be there to be broken, and is hidden afterwards so that its pieces are
		// seen in its stead.
		AddPart(stage, "shards").Add<Shards>().Break(star);
		star.SetEnabled(false);
	});
	Add("shake", [](GameObject& stage) { ShakeEffect::Begin(AddStar(stage).Object(), 8, 12, 0.6f); });
	Add("hop", [](GameObject& stage) { AddStar(stage).Object().Add<ParabolaMover>().Hop(3, 0.5f, 900); });
	Add("trail", [](GameObject& stage) {
		GameObject& star = AddStar(stage).Object();
		Trail::Follow(star, {.width = 22, .seconds = 0.5f, .colours = {fire, {1, 0.2f, 0.1f, 0}}});
		// Twice round a circle of radius 38, as 720 degrees pass in 1.8 seconds. The trail draws
		// what the star leaves behind.
		const auto fly = [&star](float degrees) {
			star.SetLocalPosition({Geometry::DirectionOf(degrees) * 38.0f, 0});
		};
		Tween(star).Value(0, 720, 1.8f, fly);
	});
	Add("spring", [](GameObject& stage) { Motion::Spring(AddStar(stage).Object()); });
	Add("spring up", [](GameObject& stage) { Motion::SpringUp(AddStar(stage).Object(), 40); });
	Add("hover", [](GameObject& stage) { Motion::Hover(AddStar(stage).Object(), 30, 90); });
	Add("flare", [](GameObject& stage) { Motion::Flash(AddMonster(stage, 2), {1, 0.3f, 0.3f, 1}); });
	Add("frames", [](GameObject& stage) {
		Sprite& purse = AddSprite(stage, "battle/drops", "purse", 0, 0);
		Motion::PlayFrames(purse, {"purse", "purse_half", "purse_open"}, 0.4f, 1, Motion::FramesEnd::Rewind);
	});
	Add("take turns", [](GameObject& stage) {
		Sprite& mark = AddSprite(stage, Look::common, "badge_1", 0, 0);
		Motion::Alternate(mark, "badge_1", "badge_4");
	});
	Add("letters", [](GameObject& stage) { SpellOut(AddLabel(stage, "game_motto", 0, 0, 0, {.size = 11})); });
	Add("page", [](GameObject& stage) {
		auto& pages = AddPart(stage, "pages").Add<PageFlipper>();
		for (const int monster : {2, 5, 8}) pages.Add(AddMonster(pages.Object(), monster).Object());
		// Three pages at 0.8 seconds fill the 2.4 seconds until the cell plays again.
		pages.TurnEvery(0.8f);
	});
	Add("orbit ring", [](GameObject& stage) {
		constexpr int stars = 5;
		OrbitRing& ring = OrbitRing::Create(stage, {0, 0, 0}, {34, 12});
		// All five join before the ring is hit at 0.8 seconds and finished at 1.6, which leaves
		// another 0.8 until the next round.
		for (int i = 0; i < stars; ++i) ring.Join(AddStar(ring.Object()).Object(), i, stars);
		ring.After(0.8f, [&ring] { ring.Hit(0); });
		ring.After(1.6f, [&ring] { ring.Finish(); });
	});
	Add("leaf", [](GameObject& stage) { Leaf::TurnAround(AddMonster(stage, 11), 0.9f); });
	Add("fill", [](GameObject& stage) {
		auto& glass = AddPart(stage, "glass").Add<Sprite>();
		glass.Show(Engine::Get().resources.Load<Texture>("pictures/ground_6"));
		// Makes the glass 84 by 84 whatever the picture measures, so the picture must be shown
		// before its size is asked.
		glass.scale = Vec2(84) / glass.Size();
		Tween(glass).Value(0, 1, 1.8f, [&glass](float share) { FillGauge(glass, share); });
	});
	Add("three in turn", [](GameObject& stage) {
		auto& fader = AddPart(stage, "three").Add<ThreeSpriteFader>();
		for (int i = 0; i < 3; ++i) {
			auto& strip = AddPart(fader.Object(), "strip", 34.0f * (i - 1)).Add<Sprite>();
			// Takes the half textures 1, 3 and 5, at -34, 0 and 34.
			SetHalfTexture(2 * i + 1, strip);
			strip.scale = Vec2(30, 84) / strip.Size();
			// Each strip begins unseen and leaves it to the fader to bring it up.
			strip.colour.a = 0;
			fader.sprites[i] = strip;
		}
	});
	Add("marker", [](GameObject& stage) {
		auto& marker = AddPart(stage, "marker").Add<MaterialMarker>();
		auto& picture = AddPart(marker.Object(), "picture").Add<Sprite>();
		picture.Show(Engine::Get().resources.Load<Texture>("pictures/ground_2"));
		picture.scale = Vec2(42, 84) / picture.Size();
		// The marker gets its strip before Show, Press or Release is called on it.
		marker.strip = picture;
		marker.Show(0);
		marker.Every(0.6f, 0.6f, [&marker] {
			marker.Press();
			marker.Release();
		});
	});
	// Cells take their places in the order they are added, so moving this call moves the cells
	// after it.
	AddCourses();
	Add("tilt", [](GameObject& stage) { Motion::Tilt(AddStar(stage).Object(), 40); });
}

void EffectGallery::AddCourses() {
	using namespace Motion;
	// The functions below keep a copy of this helper, because they play long after this method has
	// returned.
	const auto starAt = [](GameObject& stage, float x, float y) -> GameObject& {
		GameObject& star = AddStar(stage).Object();
		star.SetLocalPosition({x, y, 0});
		return star;
	};
	Add("pace", [starAt](GameObject& stage) { // from rest, evenly, to rest
		// The number of the star is also its start speed, 0, 1 and 2 from top to bottom. All three
		// cover the 80 units in the same 1.2 seconds, so their different paces can be compared.
		for (int i = 0; i < 3; ++i)
			Lead(starAt(stage, -40, 30.0f * float(1 - i)), Channel::Place, {40, 30.0f * float(1 - i), 0},
				1.2f, float(i));
	});
	Add("curve", [starAt](GameObject& stage) {
		// Both curves end at 1.6, and z has no keys, so Follow leaves the depth alone.
		Follow(starAt(stage, 0, 0), Channel::Place,
			{.x = {{{0, -40}, {1.6f, 40}}}, .y = {{{0, -20}, {0.5f, 30}, {1, -30}, {1.6f, 20}}}});
	});
	Add("tumble", [](GameObject& stage) { Tumble(AddMonster(stage, 5).Object(), {60, 200, 40}); });
	Add("outline", [](GameObject& stage) { Outline::Around(AddMonster(stage, 18), Look::accent, 4); });
	Add("tint", [](GameObject& stage) { Tint(AddMonster(stage, 8), {1, 0.2f, 0.2f, 0.3f}, 1.6f, 0); });
	Add("keys", [](GameObject& stage) { // blended, in steps, in pulses
		const std::vector<Colour> colours{Colour(1), fire, water};
		for (int mode = 0; mode < 3; ++mode) {
			Sprite& star = AddStar(stage);
			star.Object().SetLocalPosition({32.0f * float(mode - 1), 0, 0});
			// The cast relies on the order Blend, Step, Pulse in KeyMode. Without a time these run
			// on until the stage is destroyed.
			CycleColours(star, colours, 0.4f, KeyMode(mode));
			CycleSizes(star.Object(), {1, 0.6f, 0.8f}, 0.4f, KeyMode(mode));
		}
	});
	Add("dashes", [](GameObject& stage) {
		// In pulses the first place is the start of each dash: 1.6 seconds at 0.4 make four, left,
		// right, left, right, and then the star is put back.
		CyclePlaces(
			AddStar(stage).Object(), {{0, 0, 0}, {-40, 20, 0}, {40, 20, 0}}, 0.4f, KeyMode::Pulse, 1.6f);
	});
	Add("drift off", [](GameObject& stage) { DriftOff(AddStar(stage).Object(), {30, 30}, 0.8f); });
	Add("send off", [](GameObject& stage) {
		std::vector<Ref<GameObject>> group;
		for (int i = 0; i < 9; ++i) {
			Sprite& shard = AddSprite(stage, Look::shapes, "shard", 0, 0);
			shard.scale = Vec2(0.25f);
			shard.colour = water;
			group.push_back(shard.Object());
		}
		// Two calls, as SendOff changes one channel at a time. The shards fly 60 * 0.8 = 48 units
		// and turn by up to 500 * 0.8 = 400 degrees meanwhile.
		SendOff(group, Channel::Place, SpeedsAround(9, 60), 0.8f);
		SendOff(group, Channel::Angles, SpeedsUpTo(9, {0, 0, 500}), 0.8f);
	});
	Add("flicker", [](GameObject& stage) {
		Sprite& light = AddSprite(stage, Look::shapes, "dot", 0, 0);
		light.colour = fire;
		light.scale = Vec2(2);
		Flicker(light);
	});
	Add("look round", [](GameObject& stage) { LookAround(AddMonster(stage, 2).Object(), 0.8f); });
	Add("tap", [](GameObject& stage) { TapPop(AddStar(stage).Object()); });
	Add("pop up", [](GameObject& stage) { PopUp(AddStar(stage).Object()); });
	Add("number", [](GameObject& stage) { PopNumber(stage, 7, {}, {.size = 50, .colour = Look::accent}); });
	Add("typed",
		[](GameObject& stage) { SpellOut(AddLabel(stage, "game_motto", 0, 0, 0, {.size = 11}), 1, false); });
	Add("countdown", [](GameObject& stage) {
		TextLabel& label = AddLabel(stage, "", 0, 0, 0, {.size = 40});
		// The tween runs from 2 down to 0 in 2 seconds, so its value is the time that remains. The
		// parameter hides the `left` of the grid here.
		const auto count = [&label](float left) { label.SetText(fmt::format("{:.1f}", left)); };
		Tween(label).Value(2, 0, 2, count);
	});
	Add("shadow", [](GameObject& stage) {
		auto& shadow = AddPart(stage, "shadow").Add<ShadowStrip>();
		shadow.shape = {{-18, -18}, {-18, 18}, {18, 18}, {18, -18}};
		// The light goes once round the square at a fixed distance of 30.
		const auto shine = [&shadow](float angle) { shadow.light = Geometry::DirectionOf(angle) * 30.0f; };
		Tween(shadow).Value(0, 360, 2, shine);
	});
	// Kind 9 gets the green of KindTint's table.
	Add("kind", [](GameObject& stage) { PlayEffect("fountain", stage, {0, 30, -1}, KindTint(9), 0.4f); });
}

void EffectGallery::Add(std::string name, std::function<void(GameObject&)> play) {
	// The number of cells so far is the index of the new one, so this has to be read before the
	// cell is put in the list.
	const Vec2 centre = CentreOf(int(cells.size()));
	// Two units less on each side leave a gap of 4 between neighbours.
	AddWhite(Object(), {centre.x - cellSize / 2 + 2, centre.y - cellSize / 2 + 2, cellSize - 4, cellSize - 4},
		90, Look::ground);
	TextLabel& label = AddLabel(
		Object(), "", centre.x, centre.y + cellSize / 2 - 14, 80, {.size = 14, .colour = Look::quiet});
	// The label needs the name before the next line moves it into the cell.
	label.SetText(name);
	cells.push_back({std::move(name), std::move(play), {}, label});
}

void EffectGallery::AddNumbers() {
	for (int i = 0; i <= mostAtOnce; ++i) {
		// Number 17 is the second in the second row: (1.8, 1.5) * 39 is about 70 across and 58
		// down. The labels stand at the index they show, which ChooseCount and FollowFinger rely
		// on.
		const Vec2 place = Vec2(i % numbersInRow + 0.8f, i / numbersInRow + 0.5f) * numberSize;
		TextLabel& label = AddLabel(Object(), "", place.x, numberTop + place.y, -1, {.size = 18});
		label.SetText(std::to_string(i));
		numbers.push_back(label);
	}
	ChooseCount(count);
}

void EffectGallery::Choose(int cell) {
	const int size = int(cells.size());
	cells[chosen].label->ResetColor();
	// Adding the size lets the wheel step back from the first cell to the last, -1 becoming size -
	// 1. The old name loses its colour first, so choosing the same cell again still leaves it
	// marked.
	chosen = (cell + size) % size;
	cells[chosen].label->SetColor(Look::accent);
}

void EffectGallery::ChooseCount(int wanted) {
	numbers[count]->ResetColor();
	count = wanted;
	numbers[count]->SetColor(Look::accent);
}

void EffectGallery::Play(int index) {
	Cell& cell = cells[index];
	// Some effects never end by themselves, such as the tumbling one; they go with their old
	// stage.
	if (cell.stage) Destroy(cell.stage);
	const Vec2 place = CentreOf(index);
	// The stage sits 8 above the centre to leave room for the name, and is then scaled down to fit
	// the cell.
	cell.stage = AddPart(Object(), cell.name, place.x, place.y - 8, 0);
	cell.stage->SetLocalScale({stageScale, stageScale, 1});
	cell.play(*cell.stage);
}

void EffectGallery::PlayAll() {
	for (int i = 0; i < int(cells.size()); ++i) Play(i);
	// Gives the whole set a full round before Update goes on one by one.
	untilNext = roundSeconds;
}

void EffectGallery::Update() {
	FollowFinger();
	// One after the other, so that never all begin at once.
	untilNext -= Time().Delta();
	while (untilNext <= 0) {
		// Adding rather than setting keeps the rest of a long frame. With 48 cells one is due
		// every 0.05 seconds, so a frame of 0.1 plays about two, and each cell comes round in 2.4.
		untilNext += roundSeconds / float(cells.size());
		Play(next);
		next = (next + 1) % int(cells.size());
	}
}

void EffectGallery::FollowFinger() {
	constexpr float pause = 0.1f;
	fingerRests -= Time().Delta();
	for (const Touch& touch : Engine::Get().input.Touches()) {
		// Touches count y from the bottom and the grid from the top.
		const Vec2 place{touch.position.x, screenSize.y - touch.position.y};
		if (touch.phase == Touch::Began) {
			for (int i = 0; i < int(numbers.size()); ++i) {
				const Vec3 middle = numbers[i]->Object().LocalPosition();
				const Rect box{middle.x - numberSize / 2, -middle.y - numberSize / 2, numberSize, numberSize};
				if (Geometry::Contains(box, place)) ChooseCount(i);
			}
			// Rounds down before the cast, which would cut towards zero: a touch at x = 2 gives
			// -0.03 and must become column -1, not 0.
			const Vec2 cell = glm::floor((place - Vec2(left, top)) / cellSize);
			const int index = int(cell.y) * columns + int(cell.x);
			// The column is checked by itself, since column 7 of the first row would otherwise
			// pass as the first cell of the second.
			if (cell.x >= 0 && cell.x < columns && index >= 0 && index < int(cells.size())) Choose(index);
		}
		// Choosing above needs no rest, but playing does. All fingers share the one pause, so
		// while one has just played the others wait.
		if (touch.phase == Touch::Ended || place.y > numberTop || fingerRests > 0) continue;
		fingerRests = pause;
		// With a count of 0 a finger plays nothing. With 30 and a start every 0.1 seconds about 24
		// * 30 = 720 stages are alive at once, as each lasts 2.4 seconds.
		for (int i = 0; i < count; ++i) {
			GameObject& stage = AddPart(Object(), "finger", place.x, place.y, -50);
			cells[chosen].play(stage);
			Destroy(stage, roundSeconds);
		}
	}
}

void EffectGallery::LateUpdate() {
	constexpr double smoothing = 0.05;
	const double now = 1000 * (Engine::Get().platform.clock.Steady() - frameBegan);
	// Takes over a twentieth of the difference in each frame, so a jump of 10 ms shows as 0.5 at
	// first and about half after 14 frames. It starts from 0 and so reads too low in the
	// beginning.
	cost += (now - cost) * smoothing;
	const World& world = World::Get();
	std::size_t particles = 0;
	for (const Particles* each : world.particles) particles += each->Count();
	// The objects are those in the gallery's own tree, while the other figures are for the whole
	// world.
	readout->SetText(fmt::format("{} objects, {} drawn, {} clips, {} emitters with {} particles, {:.2f} ms",
		Object().GetInTree<GameObject>().size(), world.renderers.size(), world.animations.size(),
		world.particles.size(), particles, cost));
}
