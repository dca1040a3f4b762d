/*
 * Checks the way from raw presses, drags and keys to touches, gestures, typed text and picked
 * colliders. Raw input is queued at once and becomes touches when the engine steps, which is also
 * when gestures are told. The fixture writes each gesture as a word into one string, so a test can
 * compare what happened and in which order.
 */
#include "tests/engine/engine_test.h"

namespace {

class Inputs : public EngineTest {
protected:
	Inputs() {
		Own(engine.input.gestures.down.Connect(
			[this](int finger, Vec2) { told += "down" + std::to_string(finger) + " "; }));
		Own(engine.input.gestures.move.Connect([this](int, Vec2) { told += "move "; }));
		Own(engine.input.gestures.up.Connect(
			[this](int, Vec2 place) { told += place.x < 0 ? "away " : "up "; }));
		Own(engine.input.gestures.longPress.Connect([this](Vec2) { told += "long "; }));
		Own(engine.input.gestures.swipe.Connect([this](Vec2, Gestures::Way way, float speed) {
			told += "swipe" + std::to_string(way) + " ";
			lastSpeed = speed;
		}));
	}
	void Own(Connection connection) { connections.push_back(std::move(connection)); }
	// Reading empties the string, so each check sees just what came since the last one.
	std::string Told() { return std::exchange(told, {}); }
	std::vector<Touch::Phase> Phases() const {
		std::vector<Touch::Phase> phases;
		for (const Touch& touch : engine.input.Touches()) phases.push_back(touch.phase);
		return phases;
	}

	// As members of the derived class these go before the engine whose signals they belong to.
	std::vector<Connection> connections;
	std::string told;
	float lastSpeed = 0;
};

} // namespace

TEST_F(Inputs, APressAndAReleaseInOneFrameTakeTwo) {
	// A finger shows one phase a frame, so what arrives together is spread out: the press, then
	// the drags and the release as one step of (13, 24) - (10, 20) = (3, 4), then the second
	// press. No move is told, since the way is part of the release.
	engine.input.Press(0, {10, 20});
	engine.input.Drag(0, {12, 20});
	engine.input.Drag(0, {13, 24});
	engine.input.Release(0, {13, 24});
	engine.input.Press(0, {50, 50});
	Steps(1);
	EXPECT_EQ(Phases(), std::vector{Touch::Began});
	EXPECT_EQ(engine.input.Touches()[0].position, Vec2(10, 20));
	Steps(1);
	EXPECT_EQ(Phases(), std::vector{Touch::Ended});
	EXPECT_EQ(engine.input.Touches()[0].step, Vec2(3, 4));
	Steps(1);
	EXPECT_EQ(Phases(), std::vector{Touch::Began});
	Steps(1);
	EXPECT_EQ(Phases(), std::vector{Touch::Stationary});
	// A cancelled touch is seen for one frame more and then disappears.
	engine.input.CancelTouches();
	Steps(1);
	EXPECT_EQ(Phases(), std::vector{Touch::Cancelled});
	Steps(1);
	EXPECT_EQ(Phases(), std::vector<Touch::Phase>{});
	EXPECT_EQ(Told(), "down0 up down0 away ");
}

TEST_F(Inputs, RecognisesGestures) {
	engine.input.Press(0, {100, 100});
	Steps(1);
	// A shift of 5 pixels is told as a move but doesn't spoil the long press, which comes after 18
	// to 20 frames, a little over half a second at 35 frames a second.
	engine.input.Drag(0, {105, 100});
	Steps(17);
	EXPECT_EQ(Told(), "down0 move ");
	Steps(2);
	EXPECT_EQ(Told(), "long ");
	Steps(40);
	engine.input.Release(0, {300, 100});
	Steps(1);
	EXPECT_EQ(Told(), "up "); // too slow for a swipe

	// The longer side of the way decides: (70, 10) goes right and (-10, -80) goes down.
	for (const auto& [to, way] :
		{std::pair(Vec2(170, 110), Gestures::Right), {Vec2(90, 20), Gestures::Down}}) {
		engine.input.Press(1, {100, 100});
		Steps(1);
		engine.input.Drag(1, {101, 100});
		Steps(7);
		engine.input.Release(1, to);
		Steps(1);
		EXPECT_EQ(Told(), "down1 move up swipe" + std::to_string(way) + " ");
	}
	// The speed is that of the whole way from the press: 80.6 pixels in 8 frames at 35 a second
	// make about 353 pixels a second.
	EXPECT_NEAR(lastSpeed, std::hypot(10, 80) / 8 * 35, 1);

	// Without gestures the touches themselves still arrive.
	engine.input.gestures.enabled = false;
	engine.input.Press(0, {100, 100});
	Steps(1);
	EXPECT_EQ(Told(), "");
	EXPECT_EQ(engine.input.Touches().size(), 1u);
}

TEST_F(Inputs, TextGoesToTheEntryThatIsOpen) {
	auto name = engine.input.Open({.text = "Li"});
	engine.input.Type("né!");
	// The text is "Liné!" by now. The second stroke has to remove the é as a whole, though it
	// takes two bytes in UTF-8.
	engine.input.Press(Input::Key::Backspace);
	engine.input.Press(Input::Key::Backspace);
	EXPECT_EQ(name->text, "Lin");
	engine.input.Press(Input::Key::Enter);
	EXPECT_TRUE(name->done);
	EXPECT_FALSE(engine.input.IsTyping());
	engine.input.Type("more");
	EXPECT_EQ(name->text, "Lin");

	auto number = engine.input.Open({.kind = TextEntry::Digits});
	engine.input.Type("1a2");
	EXPECT_EQ(number->text, "12");
	// A touch elsewhere finishes the entry just as Enter does.
	engine.input.Press(0, {0, 0});
	Steps(1);
	EXPECT_TRUE(number->done);

	auto taken = engine.input.Open({.text = "old"});
	const KeyStroke selectAll{.key = "a", .control = true};
	engine.input.Press(selectAll);
	engine.input.Type("new");
	EXPECT_EQ(taken->text, "new");
	// With all selected, typing replaces the text and Backspace clears it.
	engine.input.Press(selectAll);
	engine.input.Press(Input::Key::Backspace);
	EXPECT_EQ(taken->text, "");

	auto dropped = engine.input.Open({});
	EXPECT_TRUE(engine.input.IsTyping());
	// The caller's pointer keeps the entry open. Once it is dropped, typing ends and doesn't fall
	// back to the entry opened before, which is still held here.
	dropped.reset();
	EXPECT_FALSE(engine.input.IsTyping());
}

TEST_F(Inputs, PicksWhatTheRayMeetsNearestFirst) {
	const auto make = [](std::string name, Vec3 place, Layer layer) -> BoxCollider& {
		auto& object = GameObject::Create(std::move(name));
		object.SetPosition(place);
		object.SetLayer(layer);
		auto& collider = object.Add<BoxCollider>();
		collider.SetSize({10, 10, 0});
		return collider;
	};
	// The gem is the oldest but lies 0.0001 farther, so it must come last. The two boxes at 20
	// count as equally near and keep the order of their creation, even if scaling rounds their
	// distances differently.
	auto& gem = make("gem", {0, 0, 20.0001f}, Layer::Board);
	make("older", {2, 2, 20}, Layer::Board);
	auto& newer = make("newer", {0.3f, 0.7f, 20}, Layer::Board);
	newer.Object().SetLocalScale({3.3f, 0.77f, 1}); // rounds otherwise, lies as near
	make("other layer", {0, 0, 10}, Layer::Interface);
	make("aside", {20, 0, 10}, Layer::Board);
	make("behind", {0, 0, -200}, Layer::Board);
	make("off", {0, 0, 5}, Layer::Board).SetEnabled(false);
	make("inactive", {0, 0, 5}, Layer::Board).Object().SetActive(false);

	const auto names = [](const Ray& ray, std::vector<Layer> layers) {
		std::string names;
		for (const Picked& hit : Pick(ray, std::move(layers))) names += hit.collider->Object().Name() + " ";
		return names;
	};
	const Ray ray{{0, 0, -125}, {0, 0, 1}};
	EXPECT_EQ(names(ray, {Layer::Board}), "older newer gem ");
	// An empty list of layers means all of them.
	EXPECT_EQ(names(ray, {}), "other layer older newer gem ");

	// A turned box is hit where it is, not where its bounds are.
	gem.SetSize({10, 1, 0});
	gem.Object().SetAngles({0, 0, 45});
	// The box is now 10 long and 1 thick and points up to the right. (3, 3) lies on its long axis,
	// 4.24 from the centre and within 5. (3, -3) is as far off across it, where it reaches just
	// 0.5, though its bounds reach 3.89 each way. That point is also on the very edge of "older",
	// which counts as a hit.
	EXPECT_EQ(names({{3, 3, -125}, {0, 0, 1}}, {Layer::Board}), "older newer gem ");
	EXPECT_EQ(names({{3, -3, -125}, {0, 0, 1}}, {Layer::Board}), "older newer ");
	EXPECT_NEAR(gem.WorldBounds().size.x, 11 * std::sqrt(0.5f), 1e-4f);
}

TEST_F(Inputs, ClippedRowsTakeNoTouches) {
	auto& list = GameObject::Create("list");
	// The list shows y from -350 to -50, while the row is centred on the list's origin and reaches
	// from -100 to 0. Its upper half is therefore cut off for touches as it is for the eye.
	list.SetPosition({100, -50, 0});
	list.Add<ClipArea>().area = {0, -300, 200, 300};
	auto& row = GameObject::Create("row", list).Add<BoxCollider>();
	row.SetSize({200, 100, 0});
	const auto hits = [&](float y) { return Pick({{150, y, -10}, {0, 0, 1}}).size(); };
	EXPECT_EQ(hits(-60), 1u);
	EXPECT_EQ(hits(-40), 0u); // above the window, though on the row
}

TEST_F(Inputs, CollidersFollowTheirPictureUntilSized) {
	auto& quad = GameObject::Create("quad");
	auto& renderer = quad.Add<MeshRenderer>();
	auto& collider = quad.Add<BoxCollider>();
	renderer.mesh = std::make_shared<Mesh>();
	renderer.mesh->SetVertices({{0, 0, 0}, {0, 2, 0}, {4, 2, 0}, {4, 0, 0}});
	// Without a size of its own the collider takes the bounds of the mesh, even while the renderer
	// is off.
	EXPECT_EQ(collider.WorldBounds().size, Vec3(4, 2, 0));
	renderer.SetEnabled(false);
	EXPECT_EQ(Pick({{1, 1, -1}, {0, 0, 1}}).size(), 1u);
	collider.SetSize({1, 1, 1}, {2, 0, 0});
	EXPECT_EQ(collider.WorldBounds().centre, Vec3(2, 0, 0));
	// This drops the size set by hand and follows the picture again.
	collider.Fit();

	// The next line still uses the renderer, so Destroy has to leave it alive until the step.
	// Afterwards the collider keeps the last bounds it could take from the mesh.
	Destroy(renderer);
	renderer.mesh->SetVertices({{0, 0, 0}, {6, 6, 0}});
	Steps(1);
	EXPECT_EQ(collider.WorldBounds().size, Vec3(6, 6, 0));
}
