/*
 * Draws small scenes offscreen and compares the pixels with expected colours. Most tests place
 * coloured squares, call Look to step the engine and decode a screenshot, then check single pixels
 * with ExpectColour. Those about redrawing call StepDraws or read the framebuffer themselves,
 * because a screenshot changes what the next frame draws. The fixture's camera makes one world
 * unit one pixel, so pixel (x, y), counted from the upper left, shows world point (x, -y).
 */
#include "engine/atlas.h"
#include "engine/display.h"
#include "engine/filled_area.h"
#include "engine/texture.h"
#include "tests/engine/engine_test.h"

#include <GLES3/gl3.h>
#include <SDL.h>

namespace {

// Pictures of the screen, without a display server.
constexpr std::array nothing{25, 23, 48}; // what is seen where nothing is drawn

class Screen : public testing::Test {
protected:
	Screen() {
		camera.Object().SetPosition({0, 0, -100});
		camera.SetOrthographicFromCorner(screenSize);
	}

	// A rectangle of one colour, of 100 × 100 pixels at its upper left corner.
	MeshRenderer& AddSquare(Vec3 place, Colour colour, Shader shader = Shader::Colours) {
		// The origin of the mesh is its upper left corner, so the place given is the corner with
		// the smallest x and y in picture pixels. Texture coordinates have v = 1 at the top.
		const auto mesh = std::make_shared<Mesh>();
		mesh->SetVertices({{0, -100, 0}, {0, 0, 0}, {100, 0, 0}, {100, -100, 0}});
		mesh->SetUvs({{0, 0}, {0, 1}, {1, 1}, {1, 0}});
		mesh->SetTriangles({0, 1, 2, 0, 2, 3});
		auto& square = GameObject::Create("square").Add<MeshRenderer>();
		square.mesh = mesh;
		square.OwnMaterial().shader = shader;
		square.OwnMaterial().colour = colour;
		square.Object().SetPosition(place);
		return square;
	}

	// Whether the next frame is drawn at all.
	bool StepDraws() {
		// The frame is first painted blue by hand; if the engine then draws nothing, the pixels
		// read are all still equal. Clearing obeys the scissor, so one left over from the last
		// frame would keep part of the old picture. The area read is 600 × 900 because a test
		// shrinks the window to that size. A frame drawn in one single colour would count as not
		// drawn.
		glDisable(GL_SCISSOR_TEST);
		glClearColor(0, 0, 1, 1);
		glClear(GL_COLOR_BUFFER_BIT);
		engine.Step(frameLength);
		std::vector<std::uint32_t> pixels(600 * 900);
		glReadPixels(0, 0, 600, 900, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
		return std::ranges::count(pixels, pixels.front()) != std::ssize(pixels);
	}

	// Returns nothing because ASSERT needs a void function; a failure leaves this method, not the
	// test that called it.
	void Look() {
		engine.Step(frameLength);
		const auto image = DecodeImage(engine.Screenshot());
		ASSERT_TRUE(image);
		ASSERT_EQ(image->width, 640);
		ASSERT_EQ(image->height, 960);
		picture = *image;
	}

	// Rows run from the top, 640 pixels of four bytes each: (75, 50) starts at byte (50 × 640 +
	// 75) × 4 = 128300. Alpha is not compared, and each channel may be off by 2 for rounding.
	void ExpectColour(int x, int y, std::array<int, 3> colour) const {
		for (int i = 0; i < 3; ++i) {
			EXPECT_NEAR(picture.pixels[(std::size_t(y) * 640 + x) * 4 + i], colour[i], 2)
				<< "channel " << i << " at " << x << ", " << y;
		}
	}

	// The order of these members matters: the engine is built on the platform, and the camera's
	// object is created once the engine exists.
	FakePlatform platform;
	Engine engine{platform, Display::Offscreen};
	Camera& camera = GameObject::Create("camera").Add<Camera>();
	Image picture;
};

const Colour red{1, 0, 0, 1}, green{0, 1, 0, 1}, blue{0, 0, 1, 1}, grey{0.5f, 0.5f, 0.5f, 1};

} // namespace

// The green square is 0.0001 farther than its neighbours and loses to the older red one as well as
// to the newer blue one. At x = 175 blue and red are equally far, and there the one added later
// wins.
TEST_F(Screen, NearerThingsCoverFartherOnesWhateverTheirAge) {
	AddSquare({0, 0, 10}, red);
	AddSquare({50, 0, 10.0001f}, green);
	AddSquare({100, 0, 10}, blue);
	AddSquare({150, 0, 10}, red);
	AddSquare({300, 0, 2000}, red); // beyond what the camera sees
	AddSquare({400, 0, 10}, red).SetEnabled(false);
	AddSquare({500, 0, 10}, red).Object().SetActive(false);
	Look();
	ExpectColour(75, 50, {255, 0, 0});
	ExpectColour(125, 50, {0, 0, 255});
	ExpectColour(175, 50, {255, 0, 0});
	for (const int x : {350, 450, 550}) ExpectColour(x, 50, nothing);
}

TEST_F(Screen, ShadersMixColours) {
	const auto white = std::make_shared<Texture>(Image{1, 1, {255, 255, 255, 255}});
	// The squares lie over a grey of about 128. Half-transparent red gives 0.5 × 255 + 0.5 × 128 =
	// 191 in red and 64 elsewhere; additive red gives 128 + 64 = 191 and leaves the rest alone.
	// The flash ends halfway between white and red. In the last case channels beyond 0 to 1 are
	// cut off at 0 and 255.
	const struct {
		Shader shader;
		Colour colour;
		float amount;
		std::array<int, 3> seen;
	} cases[] = {
		{Shader::Sprite, {1, 0, 0, 0.5f}, 0, {191, 64, 64}},
		{Shader::Additive, {0.25f, 0, 0, 1}, 0, {191, 128, 128}},
		{Shader::Greyed, {0, 1, 0, 1}, 0, {150, 150, 150}},
		{Shader::Flash, {1, 0, 0, 1}, 0.5f, {255, 128, 128}},
		{Shader::Sprite, {3, 0.5f, -2, 1}, 0, {255, 128, 0}},
	};
	int x = 0;
	for (const auto& [shader, colour, amount, seen] : cases) {
		AddSquare({x, 0, 20}, grey);
		auto& square = AddSquare({x, 0, 10}, colour, shader);
		square.OwnMaterial().texture = white;
		square.OwnMaterial().amount = amount;
		x += 100;
	}
	Look();
	x = 50;
	for (const auto& one : cases) {
		ExpectColour(x, 50, one.seen);
		x += 100;
	}
}

TEST_F(Screen, ASecondTextureMasksTheFirst) {
	const auto white = std::make_shared<Texture>(Image{1, 1, {255, 255, 255, 255}});
	// The left pixel is transparent and the right one opaque, so as a mask it hides the left half
	// of a square.
	const auto rightHalf = std::make_shared<Texture>(Image{2, 1, {255, 255, 255, 0, 255, 255, 255, 255}});
	for (const int x : {0, 100, 200, 300}) {
		// The unmasked square at 200 stands between two masked ones in place and depth, so a mask
		// carried over from a neighbour would show there.
		Material& material = AddSquare({x, 0, 10 - x / 100}, red, Shader::Sprite).OwnMaterial();
		material.texture = white;
		if (x == 100 || x == 300) material.second = rightHalf;
		// This maps u to 1 - u: u = 0.1 reads the mask at 0.9, its opaque half, so here the right
		// half is hidden instead.
		if (x == 300) material.secondUv = glm::scale(glm::translate(Mat4(1), {1, 0, 0}), {-1, 1, 1});
	}
	Look();
	for (const int x : {10, 90, 190, 210, 290, 310}) ExpectColour(x, 50, {255, 0, 0});
	for (const int x : {110, 390}) ExpectColour(x, 50, nothing);
}

TEST_F(Screen, ClipAreasCutAllBelowThem) {
	auto& window = GameObject::Create("window").Add<ClipArea>();
	// The window lets through x from 100 to 160 and y from 100 to 150 in picture pixels. The inner
	// area starts at x = 130 and is otherwise far larger, so what remains is their intersection,
	// 130 to 160 across. The three points that must be empty fail at the inner left edge, the
	// window's right edge and its bottom.
	window.Object().SetPosition({100, -100, 0});
	window.area = {0, -50, 60, 50};
	auto& inner = GameObject::Create("inner", window.Object()).Add<ClipArea>();
	inner.area = {30, -500, 500, 500};
	AddSquare({100, -100, 10}, red).Object().SetParent(inner.Object());
	// This one has no clip area above it and must be drawn in full.
	AddSquare({300, -100, 10}, red);
	Look();
	ExpectColour(140, 120, {255, 0, 0});
	for (const auto& [x, y] : {std::pair(115, 120), {170, 120}, {140, 160}}) ExpectColour(x, y, nothing);
	ExpectColour(350, 190, {255, 0, 0});
}

TEST_F(Screen, NothingIsDrawnBehindWhatFillsTheView) {
	AddSquare({0, 0, 30}, red);
	AddSquare({100, 0, 20}, green);
	// The area paints nothing itself; it just lets the engine leave out what lies behind it. The
	// red square at 30 goes, while the green one at the same depth of 20 stays.
	auto& wall = GameObject::Create("wall").Add<FilledArea>();
	wall.Object().SetPosition({0, 0, 20});
	wall.area = {0, -960, 640, 960};
	Look();
	ExpectColour(50, 50, nothing);
	ExpectColour(150, 50, {0, 255, 0});

	// Moved by one unit it leaves a column of one pixel open on the left, so it no longer fills
	// the view and the whole red square has to come back.
	wall.Object().SetPosition({1, 0, 20}); // it slides away
	Look();
	ExpectColour(50, 50, {255, 0, 0});
}

TEST_F(Screen, CamerasShowTheirLayersInOrderAndDepth) {
	// The order of cameras counts before depth: the red square is 110 ahead of its camera and
	// still covers walls that are 20 and 90 ahead of theirs.
	camera.order = 1;
	camera.layers = {Layer::Interface};
	AddSquare({0, 0, 10}, red).Object().SetLayer(Layer::Interface);

	auto& view = GameObject::Create("view").Add<Camera>();
	view.SetPerspective(90);
	view.layers = {Layer::View};
	view.farPlane = 100;
	// Both fill the view; the near one is older.
	for (const auto& [ahead, colour] : {std::pair(20.0f, green), {90.0f, blue}}) {
		// With an angle of 90 the view reaches as far up as it looks ahead. A wall is 100 × ahead
		// / 10 units wide, for example 200 at a distance of 20, from -100 to 100, and so more than
		// fills it.
		auto& wall = AddSquare({-5 * ahead, 5 * ahead, ahead}, colour, Shader::Solid);
		wall.Object().SetLocalScale(Vec3(ahead / 10));
	}
	Look();
	ExpectColour(50, 50, {255, 0, 0});
	ExpectColour(320, 480, {0, 255, 0});

	engine.fog = {true, {1, 1, 1, 1}};
	// A camera that is switched off must not change the picture, even as the newest one.
	GameObject::Create("far").Add<Camera>().SetEnabled(false);
	view.Object().SetPosition({0, 0, 21}); // past the near wall, 69 before the far one
	Look();
	// The share of white fog is 39 / 70, about 0.557, which turns blue into (142, 142, 255). The
	// red square of the other camera stays as it was.
	const int fog = int(255 * (69 - 30) / 70.0f);
	ExpectColour(320, 480, {fog, fog, 255});
	ExpectColour(50, 50, {255, 0, 0});
}

TEST_F(Screen, TextAndSpritesAppear) {
	auto& text = GameObject::Create("text").Add<TextMesh>();
	// Colours may have six or eight digits in either case, a closing tag returns to the text's own
	// white, and a tag left open lasts to the end.
	text.text = "<color=#00ff00>\u2588</color>\u2588<color=#0000FFFF>\u2588"; // full blocks
	text.fontSize = 100;
	text.anchor = Anchor::UpperLeft;
	// The three blocks are equally wide, so their centres lie at 1/6, 1/2 and 5/6 of the width.
	const float width = text.WorldBounds().size.x;
	auto& gem = GameObject::Create("gem").Add<Sprite>();
	gem.Show(engine.resources.Load<Atlas>("battle/gems"), "gem_2");
	gem.Object().SetPosition({320, -480, 0});
	Look();
	ExpectColour(int(width / 6), 50, {0, 255, 0});
	ExpectColour(int(width / 2), 50, {255, 255, 255});
	ExpectColour(int(width * 5 / 6), 50, {0, 0, 255});
	const auto* middle = &picture.pixels[(480 * 640 + 320) * 4];
	EXPECT_GT(middle[0], 2 * middle[2]); // a flame is red
}

TEST_F(Screen, AWindowOfAnotherShapeHasBarsAndItsPointerIsScaled) {
	// The picture keeps its 2 : 3 shape, so at a height of 480 it is 320 wide, with bars of (1000
	// - 320) / 2 = 340 on both sides. A click at x = 340, y = 0 is thus its upper left corner,
	// which is (0, 960) for the engine, whose y runs upwards.
	SDL_SetWindowSize(SDL_GL_GetCurrentWindow(), 1000, 480);
	const auto report = [](SDL_Event event) { SDL_PushEvent(&event); };
	engine.Step(frameLength);
	report({.button = {.type = SDL_MOUSEBUTTONDOWN, .button = SDL_BUTTON_LEFT, .x = 340, .y = 0}});
	engine.Step(frameLength);
	ASSERT_EQ(engine.input.Touches().size(), 1u);
	EXPECT_EQ(engine.input.Touches()[0].position, Vec2(0, 960));
	EXPECT_EQ(DecodeImage(engine.Screenshot())->width, 320);

	// A key held down sends repeats, and these must not count as further steps back.
	int backs = 0;
	const auto back = engine.input.back.Connect([&] { ++backs; });
	for (const bool isRepeat : {false, true, true})
		report({.key = {.type = SDL_KEYDOWN, .repeat = isRepeat, .keysym = {.sym = SDLK_ESCAPE}}});
	engine.Step(frameLength);
	EXPECT_EQ(backs, 1);
}

TEST_F(Screen, OnlyWhatChangesIsDrawnAgain) {
	auto& square = AddSquare({0, 0, 10}, red);
	const auto picture = std::make_shared<Texture>(1, 1);
	AddSquare({0, -100, 10}, Colour(1), Shader::Sprite).OwnMaterial().texture = picture;
	const auto isDrawn = [&] { return StepDraws(); };
	EXPECT_TRUE(isDrawn());

	SDL_Event uncovered{.window = {.type = SDL_WINDOWEVENT, .event = SDL_WINDOWEVENT_EXPOSED}};
	const std::uint8_t opaque = 255;
	// The changes run in this order on one scene and are not undone. Before each of them a frame
	// must pass undrawn, which also shows that the last change was drawn once and not again.
	const std::pair<const char*, Fn> changes[] = {
		{"hidden", [&] { square.SetEnabled(false); }},
		{"repainted", [&] { picture->WriteOpacity(0, 0, 1, 1, &opaque, 1); }},
		{"uncovered", [&] { SDL_PushEvent(&uncovered); }},
		{"resized", [] { SDL_SetWindowSize(SDL_GL_GetCurrentWindow(), 600, 900); }},
		{"photographed", [&] { engine.Screenshot(); }},
	};
	for (const auto& [name, change] : changes) {
		EXPECT_FALSE(isDrawn()) << "before it was " << name;
		change();
		EXPECT_TRUE(isDrawn()) << name;
	}
}

TEST_F(Screen, WhatMovesSlowlyIsDrawnOnceThatCanBeSeen) {
	auto& square = AddSquare({100, -100, 10}, red);
	StepDraws();
	const auto countDrawn = [&](int frames, Vec3 way) {
		int drawn = 0;
		for (int i = 0; i < frames; ++i) {
			square.Object().Move(way);
			drawn += StepDraws();
		}
		return drawn;
	};
	// 20 frames of 0.1 make 2 pixels in all, drawn about 4 times, so roughly at each half pixel.
	// At 2 pixels a frame no frame may be left out.
	EXPECT_NEAR(countDrawn(20, {0.1f, 0, 0}), 4, 1);
	EXPECT_EQ(countDrawn(20, {0, 2, 0}), 20);
	// The result is ignored, since so short a step may or may not be drawn. What counts is that
	// the square, once still, is drawn one last time in its final place.
	countDrawn(1, {0.3f, 0, 0});
	EXPECT_EQ(countDrawn(10, {}), 1) << "at rest it is drawn just where it is";
}

// What is drawn again of a frame makes the same picture as all of it.
TEST_F(Screen, ChangesLeaveNoTrace) {
	// A second camera with its own layer and distance, so that the repainted parts have to be
	// right across cameras too.
	auto& world = GameObject::Create("world").Add<Camera>();
	world.layers = {Layer::Interface};
	world.Object().SetPosition({0, 0, -400});
	std::vector<Ref<MeshRenderer>> squares;
	const Colour colours[] = {red, green, {0, 0, 1, 0.5f}, {1, 1, 1, 0.3f}};
	// The factors 4, 3 and 5 mix opaque and translucent colours, two shaders and two layers in
	// many combinations. Blending shows mistakes that opaque squares would hide: a square drawn
	// twice over itself comes out different.
	for (int i = 0; i < 40; ++i) {
		auto& square = AddSquare({}, colours[i % 4], i % 3 ? Shader::Colours : Shader::Additive);
		if (i % 5 == 0) square.Object().SetLayer(Layer::Interface);
		squares.push_back(square);
	}
	// A fixed seed makes a failing frame come back on the next run.
	Random random(3);
	for (int frame = 0; frame < 60; ++frame) {
		for (int moves = random.Range(0, 4); moves-- > 0;) {
			MeshRenderer& square = *squares[random.Range(0, 40)];
			// Squares may stick out of the picture or leave it altogether, and some frames move
			// nothing.
			square.Object().SetPosition(
				{random.Range(0, 700) - 60, -random.Range(0, 1000), 10 + random.Range(0, 50)});
			square.SetEnabled(random.Range(0, 8) > 0);
		}
		engine.Step(frameLength);
		std::vector<std::uint32_t> changed(640 * 960), whole(changed.size());
		const auto read = [](auto& pixels) {
			glReadPixels(0, 0, 640, 960, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
		};
		read(changed);
		// Taking a screenshot makes the next frame be drawn anew. The pixels to compare must
		// therefore be read before it, and no object may move between the two steps.
		engine.Screenshot();
		engine.Step(frameLength);
		read(whole);
		ASSERT_TRUE(changed == whole) << "frame " << frame;
	}
}

TEST_F(Screen, TexturesOutliveTheirContext) {
	const auto kept = std::make_shared<Texture>(Image{1, 1, {255, 0, 0, 255}});
	for (int time = 0; time < 2; ++time) {
		auto& square = AddSquare({0, 0, 10}, Colour(1), Shader::Sprite);
		square.OwnMaterial().texture = kept;
		Look();
		ExpectColour(50, 50, {255, 0, 0});
	}
}
