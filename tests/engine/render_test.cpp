/*
 * Tests what renderers and resources work out without a display: sizes and bounds, visible parts
 * of a texture, shared and own materials, text measures and decoded data. The fixture gives each
 * test a plain texture and a small atlas whose drawings are described in text, so the expected
 * sizes follow from a few numbers. Renderers take their drawing from the atlas and share its
 * material until one asks for its own.
 */
#include "engine/atlas.h"
#include "engine/font.h"
#include "engine/texture.h"
#include "tests/engine/engine_test.h"

namespace {

class Renderers : public EngineTest {
protected:
	template <class T> T& Add() { return GameObject::Create("thing").Add<T>(); }
	std::shared_ptr<Texture> picture = std::make_shared<Texture>(64, 32);
	// A drawing has its name, then place and size in pixels from above, then the pixels for one
	// unit: box is 40 by 60 at 2, so 20 by 30 units. The line with too few numbers is left out,
	// and the others are still read.
	std::shared_ptr<Atlas> atlas = std::make_shared<Atlas>(std::make_shared<Texture>(100, 200),
		"# names\nbox 10 20 40 60 2 4 5 6 7\ndot 60 20 20 20 2 0 0 0 0\nbroken 1 2\n");
};

} // namespace

TEST_F(Renderers, SpritesMeasureTheirDrawing) {
	auto& sprite = Add<Sprite>();
	sprite.Show(atlas, "box");
	EXPECT_EQ(sprite.Size(), Vec2(20, 30));
	// The box ends 80 pixels from above in a height of 200, which leaves 120 below it: 120 / 200 =
	// 0.6.
	EXPECT_FLOAT_EQ(atlas->Find("box")->uv.y, 0.6f); // counted from below
	EXPECT_EQ(atlas->Find("broken"), nullptr);

	sprite.scale = {2, 1};
	sprite.anchor = Anchor::UpperLeft;
	sprite.Object().SetLocalScale({0.5f, 0.5f, 1});
	sprite.Object().SetPosition({100, 0, 3});
	// 20 by 30 becomes 40 by 30 by the sprite's scale and 20 by 15 by the object's. Anchored at
	// its upper left corner, it has its centre 10 to the right and 7.5 below.
	ExpectNear(sprite.WorldBounds().centre, {110, -7.5f, 3});
	ExpectNear(sprite.WorldBounds().size, {20, 15, 0});

	sprite.Show(picture);
	// At two pixels a unit the picture is 32 by 16, and the scale set before still doubles its
	// width.
	EXPECT_EQ(sprite.Size(), Vec2(64, 16));

	auto& sliced = Add<SlicedSprite>();
	sliced.Show(atlas, "box");
	EXPECT_EQ(sliced.Size(), Vec2(20, 30));
	sliced.size = {300, 40};
	EXPECT_EQ(sliced.Size(), Vec2(300, 40));
}

TEST_F(Renderers, SpritesFitIntoAPlace) {
	auto& sprite = Add<Sprite>();
	sprite.Show(atlas, "box"); // 20 wide, 30 high
	// Inside takes the smaller of the two ratios, here 40 / 30, and Cover the larger, 40 / 20. A
	// side of 0 sets no limit: the other side alone gives the scale, even for Stretch.
	const struct {
		Vec2 place;
		Fit fit;
		Vec2 size;
	} cases[] = {{{40, 40}, Fit::Inside, {80 / 3.0f, 40}}, {{40, 40}, Fit::Cover, {40, 60}},
		{{40, 40}, Fit::Stretch, {40, 40}}, {{10, 0}, Fit::Inside, {10, 15}},
		{{0, 60}, Fit::Stretch, {40, 60}}};
	for (const auto& [place, fit, size] : cases) {
		sprite.FitTo(place, fit);
		EXPECT_LT(glm::distance(sprite.Size(), size), 1e-3f);
	}
}

TEST_F(Renderers, TexturesKnowWhereNothingIsSeen) {
	Image image{64, 64, std::vector<std::uint8_t>(64 * 64 * 4)};
	// Makes the first 32 pixels of the first 32 rows opaque. Rows count from above but texture
	// places from below, so the visible quarter lies at y from 0.5 up.
	for (int row = 0; row < 32; ++row) std::fill_n(&image.pixels[row * 64 * 4], 32 * 4, 255);
	Texture texture(image);
	EXPECT_TRUE(texture.IsVisible({0.1f, 0.6f, 0.2f, 0.2f})) << "the upper left quarter";
	EXPECT_FALSE(texture.IsVisible({0.6f, 0.6f, 0.2f, 0.2f}));
	// Reaches across nearly the whole width but only from 0.1 to 0.4 in height, so it stays in the
	// empty half.
	EXPECT_FALSE(texture.IsVisible({0.1f, 0.1f, 0.8f, 0.3f}));
}

TEST_F(Renderers, AMissingPictureIsSeenAndLogged) {
	auto& sprite = Add<Sprite>();
	sprite.Show(atlas, "no such picture");
	EXPECT_TRUE(Logged("no such picture"));
	EXPECT_GT(sprite.Size().x, 0);
	// A name alone looks in the atlas shown last, which the failed attempt didn't take away.
	sprite.Show("box");
	EXPECT_EQ(sprite.Size(), Vec2(20, 30));
	EXPECT_EQ(sprite.SharedMaterial(), atlas->SharedMaterial());
}

TEST_F(Renderers, MaterialsAreSharedUntilOneIsWanted) {
	auto &first = Add<Sprite>(), &second = Add<Sprite>();
	first.Show(atlas, "box");
	second.Show(atlas, "dot");
	first.SharedMaterial()->colour.a = 0.5f;
	EXPECT_EQ(second.SharedMaterial()->colour.a, 0.5f);

	// The first call copies the shared material, with the colour set above, and later ones return
	// that same copy. The second sprite stays with the shared one.
	first.OwnMaterial().amount = 1;
	EXPECT_EQ(&first.OwnMaterial(), first.SharedMaterial().get());
	EXPECT_EQ(first.SharedMaterial()->colour.a, 0.5f);
	EXPECT_EQ(second.SharedMaterial()->amount, 0);
	// Another drawing of the same atlas doesn't bring back the shared material.
	first.Show("dot");
	EXPECT_EQ(first.SharedMaterial()->amount, 1);

	// Given a shared one again, it must not write to that.
	first.SetMaterial(atlas->SharedMaterial());
	first.OwnMaterial().amount = 2;
	EXPECT_EQ(atlas->SharedMaterial()->amount, 0);
}

TEST_F(Renderers, TextIsMeasuredWithoutADisplay) {
	const auto font = Resources::MainFont();
	const float wide = Advance(*font, 40, U'W'), narrow = Advance(*font, 40, U'i');
	EXPECT_GT(wide, narrow);
	EXPECT_GT(narrow, 0);

	auto& text = Add<TextMesh>();
	EXPECT_EQ(text.WorldBounds().size, Vec3(0));
	text.text = "Wi";
	text.fontSize = 40;
	// As wide as the advances of its letters together, and as high as one line of the font size.
	ExpectNear(text.WorldBounds().size, {wide + narrow, 40, 0});
	text.text = "<color=#ff0000ff>W</color>i\nW<unclosed";
	text.lineSpacing = 1.5f;
	text.characterSize = 5;
	text.anchor = Anchor::LowerRight;
	// At this character size everything is halved. Tags take no width, nor does the one left open,
	// so the first line is the widest. The height is 40 for one line and 1.5 times 40 for the
	// next, 100 in all.
	ExpectNear(text.WorldBounds().size, {(wide + narrow) / 2, 50, 0});
	ExpectNear(text.WorldBounds().centre, {-(wide + narrow) / 4, 25, 0});

	// A character that only the second face has, one that none has.
	EXPECT_GT(Advance(*font, 40, U'\u2603'), 0);
	EXPECT_GT(Advance(*font, 40, U'\U0010fffd'), 0);

	// Letters grow on beyond the largest that is drawn.
	EXPECT_FLOAT_EQ(font->Draw(U'W', 600).size.y, 2 * font->Draw(U'W', 300).size.y);
}

TEST_F(Renderers, ResourcesAreFoundSharedAndReplaced) {
	auto& resources = engine.resources;
	EXPECT_EQ(resources.Find<Texture>("pictures/none"), nullptr);
	EXPECT_TRUE(log.empty());
	EXPECT_NE(resources.Load<Texture>("pictures/none"), nullptr);
	EXPECT_TRUE(Logged("pictures/none"));
	EXPECT_EQ(resources.Find<Texture>("pictures/none"), nullptr);

	std::weak_ptr<Atlas> gems = resources.Load<Atlas>("battle/gems");
	EXPECT_EQ(resources.Load<Atlas>("battle/gems"), gems.lock());
	auto held = gems.lock();
	// Trim lets go only of what nobody else holds: the atlas outlives the first call and not the
	// second.
	resources.Trim();
	EXPECT_FALSE(gems.expired());
	held.reset();
	resources.Trim();
	EXPECT_TRUE(gems.expired());

	EXPECT_EQ(resources.Decode<Texture>(AsBytes("no picture")), nullptr);
	EXPECT_EQ(resources.Decode<Font>(AsBytes("no font")), nullptr);
	const Bytes png = EncodePng({1, 2, {255, 255, 255, 128, 0, 0, 0, 255}});
	// Cut off halfway, the data still begins as a picture but must be refused.
	EXPECT_EQ(resources.Decode<Texture>(ByteView(png).first(png.size() / 2)), nullptr);
	const auto small = resources.Decode<Texture>(png);
	ASSERT_NE(small, nullptr);
	// The lower row comes first, and colours are multiplied by their alpha: white at 128 becomes
	// 128 in every part.
	EXPECT_EQ(small->Pixels(), (std::vector<std::uint8_t>{0, 0, 0, 255, 128, 128, 128, 128}));
}
