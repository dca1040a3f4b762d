/*
 * Builds a scene that plays by itself: a board of gems in the lower part, three monsters standing
 * on its upper edge, a title and music. RegisterShowcase only hands Build to the scene registry.
 * Build places the still parts and adds a Board, whose Start fills the field and then leaves it to
 * an endless coroutine. Each turn of that coroutine bursts three neighbours in a row and drops
 * them in again, with the same Sprite objects used over and over.
 */
#include "app/showcase.h"

#include "engine/atlas.h"
#include "engine/engine.h"
#include "engine/particles.h"
#include "engine/sound.h"
#include "engine/tween.h"

#include <array>
#include <fmt/format.h>

namespace {

constexpr int columns = 6, rows = 5, kinds = 6;
constexpr float cell = screenSize.x / columns;
// Visible places have a negative y, with 0 at the upper edge of the screen; the board takes the
// lowest `rows * cell`.
constexpr float boardTop = -screenSize.y + rows * cell;

template <class T> std::shared_ptr<T> Load(std::string_view path) {
	return Engine::Get().resources.Load<T>(path);
}

void AddCamera() {
	auto& camera = GameObject::Create("camera").Add<Camera>();
	camera.Object().SetPosition({0, 0, -4000});
	camera.SetOrthographicFromCorner(screenSize);
	camera.nearPlane = -1000;
	camera.farPlane = 10000;
}

// The corners run from lower left over upper left and upper right to lower right. The colours have
// to keep that order, or the gradient would no longer run from bottom to top.
void AddShade(Rect area, Colour top, Colour bottom, float z) {
	const auto mesh = std::make_shared<Mesh>();
	const float right = area.x + area.width, high = area.y + area.height;
	mesh->SetVertices({{area.x, area.y, 0}, {area.x, high, 0}, {right, high, 0}, {right, area.y, 0}});
	mesh->SetColours({bottom, top, top, bottom});
	mesh->SetTriangles({0, 1, 2, 0, 2, 3});
	auto& shade = GameObject::Create("shade").Add<MeshRenderer>();
	shade.mesh = mesh;
	shade.OwnMaterial().shader = Shader::Colours;
	shade.Object().SetPosition({0, 0, z});
}

TextMesh& AddText(std::string text, Vec3 place, int size, Colour colour) {
	auto& label = GameObject::Create("text").Add<TextMesh>();
	label.text = std::move(text);
	label.fontSize = size;
	label.colour = colour;
	label.Object().SetPosition(place);
	return label;
}

// `name` serves twice: for the object and for the picture in the atlas.
void AddPanel(const char* name, Vec3 place, Vec2 size) {
	auto& panel = GameObject::Create(name).Add<SlicedSprite>();
	panel.Show(Load<Atlas>("ui/common"), name);
	panel.size = size;
	panel.Object().SetPosition(place);
}

class Board : public Component {
public:
	void Start() override {
		gems = Load<Atlas>("battle/gems");
		sounds = &Object().Add<SoundChannel>();
		// Gems wait above the board before they fall; the clip area hides them until they enter
		// it.
		Object().Add<ClipArea>().area = {0, -screenSize.y, screenSize.x, rows * cell};
		for (int i = 0; i < columns * rows; ++i) {
			auto& gem = GameObject::Create("gem", Object()).Add<Sprite>();
			gem.scale = Vec2(cell / 256);
			field[i] = &gem;
			// The delay grows by column and by row, so the gems come in as a wave. The last one,
			// 29, waits 0.25 + 0.16 = 0.41 s and lands at 0.91 s, before Play starts its turns at
			// 1.2 s.
			Drop(i, 0.05f * float(i % columns) + 0.04f * float(i / columns));
		}
		StartCoroutine(Play());
	}

private:
	// Row 0 is the lowest. Gem 7 is in column 1 of row 1, so its centre is 1.5 cells from the left
	// and 1.5 from the bottom.
	static Vec3 PlaceOf(int i) {
		return {(i % columns + 0.5f) * cell, -screenSize.y + (i / columns + 0.5f) * cell, 0};
	}

	void Drop(int i, float delay) {
		Sprite& gem = *field[i];
		const int kind = Engine::Get().random.Range(1, kinds + 1);
		const bool isEnhanced = Engine::Get().random.Value() < 0.1f;
		gem.Show(gems, fmt::format("{}_{}", isEnhanced ? "enhanced" : "gem", kind));
		// A whole board height above its place, even a gem of the lowest row starts just outside
		// the clip area.
		gem.Object().SetLocalPosition(PlaceOf(i) + Vec3(0, rows * cell, 0));
		Tween(gem).MoveLocal(PlaceOf(i), 0.5f).Delay(delay).Ease(Ease::InOutBounce);
	}

	void Burst(int i) {
		auto& burst = GameObject::Create("burst", Object()).Add<Particles>();
		burst.Object().SetLocalPosition(PlaceOf(i) + Vec3(0, 0, -10));
		burst.SetMaterial(Load<Atlas>("fx")->Cut("spark", Shader::Additive));
		burst.colour = {1, 0.85f, 0.4f, 1};
		burst.lifetime = {0.4f, 0.9f};
		burst.speed = {80, 260};
		burst.size = {10, 34};
		burst.spin = {-180, 180};
		burst.rate = 0;
		burst.burst = 14;
		burst.looping = false;
		// The longest spark lives 0.9 s, so nothing visible is cut off, and finished bursts don't
		// pile up.
		Destroy(burst.Object(), 1);
	}

	Coroutine Play() {
		co_await Seconds(1.2f);
		for (int turn = 0;; ++turn) {
			const int row = turn % rows;
			for (int column = 0; column < 3; ++column) {
				// The first column runs from 0 to 3, so three gems always fit into the row of six.
				// Turn 7 takes row 2 from column 3: gems 15, 16 and 17. A row comes round again
				// after five turns, long after its gems have landed.
				const int i = row * columns + column + turn % 4;
				Burst(i);
				sounds->PlayOnce(Load<Sound>(fmt::format("battle/match_{}", column + 1)));
				Drop(i, 0.15f);
				co_await Seconds(0.12f);
			}
			co_await Seconds(0.7f);
		}
	}

	std::shared_ptr<Atlas> gems;
	SoundChannel* sounds = nullptr;
	std::array<Sprite*, columns * rows> field{};
};

void Build() {
	AddCamera();
	AddShade({0, boardTop, screenSize.x, -boardTop}, {0.13f, 0.12f, 0.25f, 1}, {0.32f, 0.27f, 0.52f, 1}, 100);
	AddShade(
		{0, -screenSize.y, screenSize.x, rows * cell}, {0.12f, 0.11f, 0.2f, 1}, {0.09f, 0.08f, 0.15f, 1}, 99);
	for (int i = 0; i < columns * rows; i += 1) {
		// The row is added because a row has an even number of cells: `i % 2` alone would give
		// stripes. Cell 6 makes 7 and is skipped, cell 7 makes 8 and is tinted.
		if ((i + i / columns) % 2) continue;
		const float x = i % columns * cell, y = -screenSize.y + i / columns * cell;
		AddShade({x, y, cell, cell}, {1, 1, 1, 0.05f}, {1, 1, 1, 0.03f}, 98);
	}
	GameObject::Create("board").Add<Board>();

	int x = 0;
	for (const int id : {41, 3, 19}) {
		auto& monster = GameObject::Create("monster").Add<Sprite>();
		monster.Show(Load<Texture>(fmt::format("pictures/monster_{}", id)));
		monster.anchor = Anchor::Lower;
		monster.scale = Vec2(x == 1 ? 0.95f : 0.75f);
		monster.Object().SetPosition({130 + 190 * x, boardTop + 16, 50});
		// Each monster takes 0.1 s longer than the one before, so they don't sway in step.
		Tween(monster)
			.Scale({1.03f, 0.95f, 1}, 0.7f + 0.1f * float(x))
			.Ease(Ease::InSine)
			.Repeat(Repeat::BackAndForth);
		++x;
	}
	AddPanel("panel", {320, -50, 10}, {600, 76});
	AddText("Match <color=#ffca2aff>and</color> battle", {320, -50, 5}, 44, Colour(1));
	auto& music = GameObject::Create("music").Add<SoundChannel>();
	music.Play(Load<Sound>("music/3"), true);
	music.SetVolume(0.6f);
}

} // namespace

void RegisterShowcase() { Scene::Register("showcase", Build); }
