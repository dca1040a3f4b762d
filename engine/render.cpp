/*
 * Holds what renderers show and turns it into vertices and triangles for the Painter. Materials
 * sit in numbered slots, read through SharedMaterial, which falls back to plain white. A sprite's
 * Show sets texture, uv, natural size and slices together; Size, LocalBounds and Paint then work
 * from these, with CornerFor placing the result around the anchor.
 */
#include "engine/render.h"

#include "engine/atlas.h"
#include "engine/painter.h"
#include "engine/resources.h"
#include "engine/texture.h"
#include "platform/log.h"

#include <algorithm>
#include <array>

void Mesh::SetVertices(std::vector<Vec3> value) {
	vertices = std::move(value);
	extent = {};
	if (vertices.empty()) return;
	Vec3 low = vertices[0], high = vertices[0];
	for (const Vec3 vertex : vertices) {
		low = glm::min(low, vertex);
		high = glm::max(high, vertex);
	}
	extent = {(low + high) / 2.0f, high - low};
}

Bounds Renderer::WorldBounds() const { return Object().ToWorld() * LocalBounds(); }

Material& Renderer::OwnMaterial(int index) {
	if (materials.size() <= std::size_t(index) || !materials[index].isOwn) {
		// The copy starts from what is shown now, be it the white one. The mark comes after
		// SetMaterial, which clears it.
		SetMaterial(std::make_shared<Material>(*SharedMaterial(index)), index);
		materials[index].isOwn = true;
	}
	return *materials[index].material;
}

const std::shared_ptr<Material>& Renderer::SharedMaterial(int index) const {
	// One object serves all renderers that have no material, so it must not be changed through
	// this pointer.
	static const auto white = std::make_shared<Material>();
	const bool isSet = std::size_t(index) < materials.size() && materials[index].material;
	return isSet ? materials[index].material : white;
}

void Renderer::SetMaterial(std::shared_ptr<Material> material, int index) {
	if (materials.size() <= std::size_t(index)) materials.resize(index + 1);
	// This resets isOwn too, so the next OwnMaterial copies the new material instead of changing
	// it for its other holders.
	materials[index] = {std::move(material)};
}

Bounds MeshRenderer::LocalBounds() const { return mesh ? mesh->Extent() : Bounds(); }

void MeshRenderer::Paint(Painter& painter) const {
	if (!mesh) return;
	std::vector<Vertex> vertices(mesh->Vertices().size());
	for (std::size_t i = 0; i < vertices.size(); ++i) {
		vertices[i].position = mesh->Vertices()[i];
		if (i < mesh->Uvs().size()) vertices[i].uv = mesh->Uvs()[i];
		if (i < mesh->Colours().size()) vertices[i].colour = mesh->Colours()[i];
	}
	const int count = int(vertices.size());
	// One bad index leaves out the whole mesh, before the painter could read past the vertices.
	const bool isWhole = std::ranges::all_of(mesh->Triangles(), [&](int i) { return i >= 0 && i < count; });
	if (!isWhole) return LogOnce("A mesh has triangles without corners: " + Object().Name());

	// A mesh without materials is still drawn once, in white.
	for (int i = 0; i < std::max(MaterialCount(), 1); ++i) {
		const auto material = SharedMaterial(i);
		painter.Draw(*material, material->texture, vertices, mesh->Triangles());
	}
}

Vec2 CornerFor(Anchor anchor, Vec2 size) {
	// Relies on Anchor's order, three to a row from the upper left. Lower is 7, so column 1 and
	// row 2: the corner is half the width to the left, at height 0.
	const int column = int(anchor) % 3, row = int(anchor) / 3;
	return {-size.x * column / 2, -size.y * (2 - row) / 2};
}

void Sprite::FitTo(Vec2 size, Fit fit) {
	// Size includes the scale, so an earlier fit has to go first.
	scale = Vec2(1);
	Vec2 factor = size / Size();
	if (size.x == 0) factor.x = factor.y;
	if (size.y == 0) factor.y = factor.x;
	// A picture of 100 × 50 in 200 × 200 has the factors 2 and 4: Inside takes 2, Cover 4, and
	// Stretch keeps both.
	if (fit == Fit::Inside) factor = Vec2(std::min(factor.x, factor.y));
	if (fit == Fit::Cover) factor = Vec2(std::max(factor.x, factor.y));
	scale = factor;
}

void Sprite::Show(std::string_view name) { Show(atlas, name); }

void Sprite::Show(std::shared_ptr<Atlas> from, std::string_view name) {
	if (!from) LogOnce("A sprite without an atlas should show " + std::string(name));
	const auto cell = from ? from->Find(name) : nullptr;
	if (!cell) {
		Show(Resources::Missing());
		atlas = std::move(from);
		return;
	}
	// Within the same atlas and page the material stays, and with it what OwnMaterial changed.
	if (from != atlas || texture != from->Page()) SetMaterial(from->SharedMaterial());
	atlas = std::move(from);
	texture = atlas->Page();
	uv = cell->uv;
	natural = cell->size;
	slices = cell->slices;
}

void Sprite::Show(std::shared_ptr<Texture> whole) {
	if (atlas) SetMaterial(nullptr);
	atlas = nullptr;
	texture = std::move(whole);
	uv = {};
	natural = texture ? Vec2(texture->Width(), texture->Height()) / drawnZoom : Vec2(0);
	slices = {};
}

Bounds Sprite::LocalBounds() const {
	const Vec2 size = Size();
	// A negative scale mirrors the sprite; the centre still comes out right, but the extent must
	// be positive.
	return {{CornerFor(anchor, size) + size / 2.0f, 0}, {glm::abs(size), 0}};
}

void Sprite::Paint(Painter& painter) const {
	if (!texture) return;
	const Vec2 size = Size(), corner = CornerFor(anchor, size);
	painter.DrawQuad(*SharedMaterial(), texture, corner, corner + size, uv, colour);
}

Vec2 SlicedSprite::Size() const { return (size == Vec2(0) ? natural : size) * scale; }

void SlicedSprite::Paint(Painter& painter) const {
	if (!texture) return;
	const Vec2 whole = Size(), corner = CornerFor(anchor, whole);
	// A middle that would be squeezed hard, and blur, is left out: both sides go on towards it instead.
	const Vec2 low{slices.x, slices.w}, high{slices.z, slices.y};
	const Vec2 room = (size == Vec2(0) ? natural : size) - low - high;
	Vec2 more{0};
	// Drawn 100 wide with borders of 20, the middle is 60. At a size of 60 it has room for 20,
	// less than half, so each side takes 10 more and the middle vanishes.
	for (int i = 0; i < 2; ++i)
		if (room[i] > 0 && 2 * room[i] < natural[i] - low[i] - high[i]) more[i] = room[i] / 2;
	const Vec2 lowPart = low + more, highPart = high + more;
	// Borders share what there is if they don't fit.
	const Vec2 first = lowPart * scale, last = highPart * scale;
	// Two borders of 20 in a width of 30 shrink by 0.75 to 15 each. The tiny lower limit avoids
	// dividing by 0 when there are no borders.
	const Vec2 fit = glm::min(Vec2(1), glm::abs(whole) / glm::max(glm::abs(first + last), Vec2(1e-6f)));
	const std::array<Vec2, 4> places{
		corner, corner + first * fit, corner + whole - last * fit, corner + whole};
	const Vec2 uvLow{uv.x, uv.y}, uvSize{uv.width, uv.height};
	const std::array<Vec2, 4> uvs{uvLow, uvLow + uvSize * lowPart / natural,
		uvLow + uvSize - uvSize * highPart / natural, uvLow + uvSize};

	// The nine cells share 4 × 4 crossings; two triangles each make 54 corners.
	std::array<Vertex, 16> vertices;
	std::array<int, 54> triangles;
	for (int row = 0; row < 4; ++row) {
		for (int column = 0; column < 4; ++column) {
			vertices[row * 4 + column] = {
				{places[column].x, places[row].y, 0}, {uvs[column].x, uvs[row].y}, colour};
		}
	}
	int next = 0;
	for (int row = 0; row < 3; ++row) {
		for (int column = 0; column < 3; ++column) {
			const int from = row * 4 + column;
			for (const int i : {from, from + 4, from + 5, from, from + 5, from + 1}) triangles[next++] = i;
		}
	}
	painter.Draw(*SharedMaterial(), texture, vertices, triangles);
}
