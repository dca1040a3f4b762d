/*
 * Turns quads and triangles into world-space vertices with their final uvs and colours, and hands
 * them to Graphics. Begin sets the matrix and clip that later calls use, so it must come before an
 * object's drawing and measuring. All drawing ends in Note, which drops what is clear and applies
 * the material. ToPixels leads from the world to the screen, and the measuring and snapping
 * methods build on it.
 */
#include "engine/painter.h"

#include <algorithm>
#include <array>

// Two triangles that share the diagonal from corner 0 to corner 2, so corners must be given in
// order around the quad.
constexpr std::array quad{0, 1, 2, 0, 2, 3};

void Quads::Add(const std::array<Vertex, 4>& corners) {
	const int first = int(vertices.size());
	vertices.insert(vertices.end(), corners.begin(), corners.end());
	// Indices count from the first vertex of this quad: the second one gets 4, 5, 6, 4, 6, 7.
	for (const int corner : quad) triangles.push_back(first + corner);
}

// `at` is asked for columns + 1 by rows + 1 points, inner ones four times, so it must give the
// same vertex each time or the cells come apart.
void Quads::AddGrid(int columns, int rows, const std::function<Vertex(int column, int row)>& at) {
	for (int column = 0; column < columns; ++column)
		for (int row = 0; row < rows; ++row)
			Add({at(column, row), at(column, row + 1), at(column + 1, row + 1), at(column + 1, row)});
}

std::shared_ptr<Mesh> Quads::ToMesh() const {
	std::vector<Vec3> places;
	std::vector<Vec2> uvs;
	std::vector<Colour> colours;
	for (const Vertex& vertex : vertices) {
		places.push_back(vertex.position);
		uvs.push_back(vertex.uv);
		colours.push_back(vertex.colour);
	}
	const auto mesh = std::make_shared<Mesh>();
	mesh->SetVertices(std::move(places));
	mesh->SetUvs(std::move(uvs));
	mesh->SetColours(std::move(colours));
	mesh->SetTriangles(triangles);
	return mesh;
}

Painter::Painter(Graphics& graphics, const Camera& camera)
	: graphics(graphics), area(camera.Area()), toCamera(camera.ToCamera()), projection(camera.Projection()) {}

void Painter::Begin(const GameObject& object, const ScreenArea& clip) {
	graphics.Begin(&object);
	toWorld = object.ToWorld();
	ink.clip = clip;
}

void Painter::Draw(const Material& material, const std::shared_ptr<Texture>& texture,
	std::span<const Vertex> vertices, std::span<const int> triangles) {
	const Vec3 x = toWorld[0], y = toWorld[1], z = toWorld[2], origin = toWorld[3];
	// Changes what Graphics keeps, not the caller's vertices; the span is empty if nothing is to
	// be seen.
	for (Vertex& vertex : Note(material, texture, vertices, triangles)) {
		const Vec3 place = vertex.position;
		vertex.position = (x * place.x + y * place.y) + (z * place.z + origin);
	}
}

void Painter::DrawInWorld(const Material& material, const std::shared_ptr<Texture>& texture,
	std::span<const Vertex> vertices, std::span<const int> triangles) {
	Note(material, texture, vertices, triangles);
}

// What Graphics keeps of it; nothing if it can't be seen.
std::span<Vertex> Painter::Note(const Material& material, const std::shared_ptr<Texture>& texture,
	std::span<const Vertex> vertices, std::span<const int> triangles) {
	const auto isClear = [&](const Vertex& vertex) { return vertex.colour.a * material.colour.a <= 0; };
	// Also true without any vertices, so an empty list never reaches Graphics.
	if (std::ranges::all_of(vertices, isClear)) return {};

	const bool scrolls = material.offset != Vec2(0) || material.tiling != Vec2(1);
	const bool turns = scrolls || material.uv != Mat4(1);
	// Mostly it is the last one's, and another owner costs more than the question.
	if (ink.texture != texture) ink.texture = texture;
	if (ink.second != material.second) ink.second = material.second;
	ink.shader = material.shader;
	ink.amount = material.amount;
	ink.repeats = scrolls;

	const auto [noted, second] = graphics.Draw(ink, vertices, triangles);
	// Must come before the next loop, since it needs the uvs as they were given.
	for (std::size_t i = 0; i < second.size(); ++i)
		second[i] = material.secondUv * glm::vec4(noted[i].uv, 0, 1);
	for (Vertex& vertex : noted) {
		// Tiling and offset come before the matrix: a uv of 1 with tiling 2 and offset 0.5 enters
		// it as 2.5.
		if (turns) vertex.uv = material.uv * glm::vec4(vertex.uv * material.tiling + material.offset, 0, 1);
		vertex.colour *= material.colour;
	}
	return noted;
}

void Painter::DrawQuad(const Material& material, const std::shared_ptr<Texture>& texture, Vec2 low, Vec2 high,
	Rect uv, Colour colour) {
	// Places the corners itself from four shared products, so it goes on to DrawInWorld; Draw
	// would apply the matrix twice.
	const Vec3 x = toWorld[0], y = toWorld[1], origin = toWorld[3];
	const Vec3 left = x * low.x, right = x * high.x, bottom = y * low.y, top = y * high.y;
	const Vec2 end{uv.x + uv.width, uv.y + uv.height};
	const std::array<Vertex, 4> corners{
		{{left + bottom + origin, {uv.x, uv.y}, colour}, {left + top + origin, {uv.x, end.y}, colour},
			{right + top + origin, end, colour}, {right + bottom + origin, {end.x, uv.y}, colour}}};
	DrawInWorld(material, texture, corners, quad);
}

Vec2 Painter::ToPixels(Vec3 world) const {
	const glm::vec4 seen = projection * (toCamera * glm::vec4(world, 1));
	// Dividing by w gives -1 to 1 across the view, which becomes a share from 0 to 1: the centre,
	// 0, gives 0.5, or 400 in an area 800 wide that starts at 0, before scaling.
	const Vec2 share = Vec2(seen) / (seen.w == 0 ? 1.0f : seen.w) / 2.0f + 0.5f;
	return (Vec2(area.x, area.y) + share * Vec2(area.width, area.height)) * graphics.Scale();
}

float Painter::PixelsPerUnit() const {
	const Vec3 origin = toWorld[3];
	const Vec2 here = ToPixels(origin);
	// The larger of the two axes counts where the object is stretched unevenly.
	return glm::max(glm::distance(here, ToPixels(origin + Vec3(toWorld[0]))),
		glm::distance(here, ToPixels(origin + Vec3(toWorld[1]))));
}

Vec2 Painter::ToWholePixels(Vec2 point) const {
	const Vec2 here = ToPixels(toWorld * glm::vec4(point, 0, 1));
	const Vec2 right = ToPixels(toWorld * glm::vec4(point.x + 1, point.y, 0, 1)) - here;
	const Vec2 up = ToPixels(toWorld * glm::vec4(point.x, point.y + 1, 0, 1)) - here;
	constexpr float straight = 1e-3f;
	// Snapping makes sense only if the axes run along the screen's, unflipped. This also keeps the
	// division below from meeting zero.
	if (glm::abs(right.y) > straight || glm::abs(up.x) > straight || right.x <= 0 || up.y <= 0)
		return Vec2(0);
	// The shift in the object's units: at pixel 10.3 with 2 pixels per unit it is -0.3 / 2 =
	// -0.15.
	return (glm::round(here) - here) / Vec2(right.x, up.y);
}

ScreenArea Painter::OnScreen(const GameObject& object, Rect rect) const {
	const auto corner = [&](float x, float y) {
		// ToPixels has multiplied by the scale, which is taken out again here.
		return ToPixels(object.ToWorld() * glm::vec4(x, y, 0, 1)) / graphics.Scale();
	};
	const Vec2 a = corner(rect.x, rect.y), b = corner(rect.x + rect.width, rect.y + rect.height);
	// A flipped object swaps its corners, so they are sorted.
	return {glm::min(a, b), glm::max(a, b)};
}
