#pragma once

#include "engine/object.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

class Texture;
class Atlas;
class Font;

enum class Shader { Sprite, Additive, Greyed, Flash, Colours, Solid };

struct Material {
	std::shared_ptr<Texture> texture, second;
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
	std::vector<Vec3> Vertices() const { return vertices; }
	std::vector<Vec2> Uvs() const { return uvs; }
	std::vector<Colour> Colours() const { return colours; }
	std::vector<int> Triangles() const { return triangles; }
	void SetVertices(std::vector<Vec3> value) { vertices = std::move(value); }
	void SetUvs(std::vector<Vec2> value) { uvs = std::move(value); }
	void SetColours(std::vector<Colour> value) { colours = std::move(value); }
	void SetTriangles(std::vector<int> value) { triangles = std::move(value); }

private:
	std::vector<Vec3> vertices;
	std::vector<Vec2> uvs;
	std::vector<Colour> colours;
	std::vector<int> triangles;
};

// SetEnabled shows and hides it.
class Renderer : public Component {
public:
	// In the object's own units; right whether shown or not.
	virtual Bounds LocalBounds() const { return {}; }
	Bounds WorldBounds() const;
	// A private copy, made at the first call; from then on the shared one is that copy.
	Material& OwnMaterial(int index = 0);
	std::shared_ptr<Material> SharedMaterial(int index = 0) const;
	void SetMaterial(std::shared_ptr<Material>, int index = 0);

private:
	std::vector<std::shared_ptr<Material>> materials;
};

class MeshRenderer : public Renderer {
public:
	std::shared_ptr<Mesh> mesh;
};

enum class Anchor { UpperLeft, Upper, UpperRight, Left, Centre, Right, LowerLeft, Lower, LowerRight };

class Sprite : public Renderer {
public:
	Colour colour{1};
	Vec2 scale{1};
	Anchor anchor = Anchor::Centre;

	// Another sprite of the same atlas.
	void Show(std::string_view name);
	void Show(std::shared_ptr<Atlas>, std::string_view name);
	void Show(std::shared_ptr<Texture> whole);
	Vec2 Size() const;
};

// Keeps its borders at any size.
class SlicedSprite : public Sprite {
public:
	Vec2 size{};
};

// Colours within the text: <color=#rrggbbaa> to </color>. Nothing between "<" and ">" is drawn.
class TextMesh : public Renderer {
public:
	std::string text;
	std::shared_ptr<Font> font;
	int fontSize = 32;
	float characterSize = 10, lineSpacing = 1; // a line is fontSize × characterSize / 10 high
	Anchor anchor = Anchor::Centre;
	Colour colour{1};
};

float Advance(const Font&, int fontSize, char32_t);
std::u32string ToUtf32(std::string_view);
std::string ToUtf8(std::u32string_view);
