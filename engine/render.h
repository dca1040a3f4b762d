#pragma once

#include "engine/object.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

class Texture;
class Atlas;
class Font;
class Painter;

enum class Shader { Sprite, Additive, Greyed, Flash, Colours, Solid };

struct Material {
	std::shared_ptr<Texture> texture, second; // the second one is multiplied in
	Shader shader = Shader::Sprite;
	Colour colour{1};
	float amount = 0;
	Vec2 offset{0}, tiling{1};
	Mat4 uv{1}, secondUv{1};
};

// Arrays go in and out as whole values; bounds follow at once. A quad's corners are lower left, upper left,
// upper right, lower right.
class Mesh {
public:
	const std::vector<Vec3>& Vertices() const { return vertices; }
	const std::vector<Vec2>& Uvs() const { return uvs; }
	const std::vector<Colour>& Colours() const { return colours; }
	const std::vector<int>& Triangles() const { return triangles; }
	void SetVertices(std::vector<Vec3>);
	void SetUvs(std::vector<Vec2> value) { uvs = std::move(value); }
	void SetColours(std::vector<Colour> value) { colours = std::move(value); }
	void SetTriangles(std::vector<int> value) { triangles = std::move(value); }
	const Bounds& Extent() const { return extent; }

private:
	std::vector<Vec3> vertices;
	std::vector<Vec2> uvs;
	std::vector<Colour> colours;
	std::vector<int> triangles;
	Bounds extent;
};

// SetEnabled shows and hides it.
class Renderer : public Component {
public:
	// In the object's own units; right whether shown or not.
	virtual Bounds LocalBounds() const { return {}; }
	Bounds WorldBounds() const;
	// A private copy, made at the first call; from then on the shared one is that copy.
	Material& OwnMaterial(int index = 0);
	// Never null: without one it is white.
	const std::shared_ptr<Material>& SharedMaterial(int index = 0) const;
	void SetMaterial(std::shared_ptr<Material>, int index = 0);

	virtual void Paint(Painter&) const {}

protected:
	int MaterialCount() const { return int(materials.size()); }

private:
	struct Slot {
		std::shared_ptr<Material> material;
		bool isOwn = false;
	};
	std::vector<Slot> materials;
};

// Draws the mesh once with each of its materials.
class MeshRenderer : public Renderer {
public:
	std::shared_ptr<Mesh> mesh;

	Bounds LocalBounds() const override;
	void Paint(Painter&) const override;
};

enum class Anchor { UpperLeft, Upper, UpperRight, Left, Centre, Right, LowerLeft, Lower, LowerRight };

// The lower left corner of a thing of this size whose anchor lies at the origin.
Vec2 CornerFor(Anchor, Vec2 size);

// How a picture takes up its place: whole and as large as there is room, over all of it, or out of shape.
enum class Fit { Inside, Cover, Stretch };

class Sprite : public Renderer {
public:
	Colour colour{1};
	Vec2 scale{1};
	Anchor anchor = Anchor::Centre;

	// Another sprite of the same atlas.
	void Show(std::string_view name);
	void Show(std::shared_ptr<Atlas>, std::string_view name);
	void Show(std::shared_ptr<Texture> whole);
	// Design pixels × scale.
	virtual Vec2 Size() const { return natural * scale; }
	// Sets the scale. A side of 0 follows the other one.
	void FitTo(Vec2 size, Fit = Fit::Inside);
	const std::shared_ptr<Texture>& Picture() const { return texture; }
	Rect PictureUv() const { return uv; } // where on it

	Bounds LocalBounds() const override;
	void Paint(Painter&) const override;

protected:
	std::shared_ptr<Atlas> atlas;
	std::shared_ptr<Texture> texture;
	Rect uv;
	Vec2 natural{0};
	glm::vec4 slices{0};
};

// Keeps its borders at any size.
class SlicedSprite : public Sprite {
public:
	Vec2 size{0}; // before scaling; 0 is that of the drawing

	Vec2 Size() const override;
	void Paint(Painter&) const override;
};

// Colours within the text: <color=#rrggbbaa> to </color>. Nothing between "<" and ">" is drawn.
class TextMesh : public Renderer {
public:
	std::string text;
	std::shared_ptr<Font> font; // the game's own if there is none
	int fontSize = 32;
	float characterSize = 10, lineSpacing = 1; // a line is fontSize × characterSize / 10 high
	Anchor anchor = Anchor::Centre;
	Colour colour{1};

	Bounds LocalBounds() const override;
	void Paint(Painter&) const override;

private:
	struct Letter {
		char32_t character;
		float x;
		int line;
		Colour colour;
	};
	struct Layout {
		std::vector<Letter> letters;
		std::vector<float> widths; // of each line
		Vec2 size{0};
	};
	std::shared_ptr<Font> UsedFont() const;
	Layout LayOut(const Font&) const;
};
