/*
 * Draws what surrounds the game's own rectangle: a repeated picture, a shade that fades outwards
 * and a thin line. All of it lies on a layer of its own, seen by a camera whose viewport reaches
 * past the screen on every side. AddRing makes the geometry and AddMesh puts it under the border
 * object.
 */
#include "game/ui/window_border.h"

#include "engine/engine.h"
#include "engine/painter.h"
#include "game/ui/ui_parts.h"

namespace {

constexpr Vec2 beyond{1600, 480}; // enough for the widest and for the highest window
constexpr Vec2 whole = screenSize + 2.0f * beyond;

// Between two rectangles around the game, so much larger than it.
void AddRing(Quads& ring, Vec2 outer, Vec2 inner, Colour atOuter, Colour atInner) {
	const auto corner = [](Vec2 margin, bool isRight, bool isLow) {
		return Vec2(
			isRight ? screenSize.x + margin.x : -margin.x, isLow ? screenSize.y + margin.y : -margin.y);
	};
	// Once round the corners, with the first repeated to close the ring: five entries make four
	// quads.
	constexpr std::array<std::array<bool, 2>, 5> around{
		{{false, false}, {true, false}, {true, true}, {false, true}, {false, false}}};
	// The place serves as texture coordinate too, so the picture runs on evenly across the quads;
	// the tiling of 1 / 300 below repeats it every 300 units.
	const auto vertex = [](Vec2 place, Colour colour) {
		return Vertex{{place.x, -place.y, 0}, {place.x, -place.y}, colour};
	};
	for (std::size_t i = 0; i + 1 < around.size(); ++i) {
		const auto [right, low] = around[i];
		const auto [nextRight, nextLow] = around[i + 1];
		ring.Add({vertex(corner(inner, right, low), atInner), vertex(corner(outer, right, low), atOuter),
			vertex(corner(outer, nextRight, nextLow), atOuter),
			vertex(corner(inner, nextRight, nextLow), atInner)});
	}
}

MeshRenderer& AddMesh(GameObject& parent, const Quads& quads, float z) {
	auto& renderer = AddPart(parent, "ring", 0, 0, z).Add<MeshRenderer>();
	renderer.mesh = quads.ToMesh();
	return renderer;
}

} // namespace

void AddWindowBorder(GameObject& parent) {
	constexpr float pictureSize = 300, line = 2, shade = 60;
	GameObject& border = AddPart(parent, "window border");
	border.SetLayer(Layer::Border);

	auto& camera = AddPart(border, "camera", -beyond.x, -beyond.y, -100).Add<Camera>();
	camera.SetOrthographicFromCorner(whole);
	// In parts of the screen: were that 640 wide, the viewport would start at -2.5 and be 6 wide.
	camera.viewport = {
		-beyond.x / screenSize.x, -beyond.y / screenSize.y, whole.x / screenSize.x, whole.y / screenSize.y};
	camera.layers = {Layer::Border};
	camera.order = -1;

	Quads ground, edge;
	AddRing(ground, beyond, Vec2(0), Colour(1), Colour(1));
	Material& shapes = AddMesh(border, ground, 2).OwnMaterial();
	shapes.texture = Engine::Get().resources.Load<Texture>("pictures/border");
	shapes.tiling = Vec2(1 / pictureSize);

	// The shade is clear 60 units out and darkest at 2, where the line takes over down to the
	// game's edge.
	AddRing(edge, Vec2(shade), Vec2(line), {0, 0, 0, 0}, {0, 0, 0, 0.35f});
	AddRing(edge, Vec2(line), Vec2(0), Look::Rgb(0x5a4fa0), Look::Rgb(0x5a4fa0));
	AddMesh(border, edge, 1).OwnMaterial().shader = Shader::Colours;
}
