#pragma once

#include "engine/render.h"
#include "engine/texture.h"

#include <array>
#include <memory>
#include <optional>
#include <span>
#include <vector>

// In design pixels from the lower left corner of the screen.
struct ScreenArea {
	Vec2 low, high;

	bool operator==(const ScreenArea&) const = default;
};

struct Vertex {
	Vec3 position; // in the world
	Vec2 uv{}, second{};
	Colour colour{1};
};

// What triangles must share to be drawn in one go.
struct Ink {
	std::shared_ptr<Texture> texture, second;
	Shader shader = Shader::Sprite;
	float amount = 0;
	bool repeats = false;
	std::optional<ScreenArea> clip;

	bool operator==(const Ink&) const = default;
};

struct View {
	Mat4 projection{1};
	ScreenArea area;
	bool hasDepth = false;
	std::optional<Colour> fog; // from 0.3 of the far plane to the far plane
	float farPlane = 1000;
};

// OpenGL ES 3. Needs a context that is current; draws into the largest area of the window that has the
// shape of the design.
class Graphics {
public:
	Graphics();
	~Graphics();
	Graphics(const Graphics&) = delete;
	Graphics& operator=(const Graphics&) = delete;

	// A new frame in a window of this size. Pictures that are still being unpacked are waited for or left
	// out.
	void Begin(int width, int height, bool waits);
	void Look(const View&);
	// Appears with the next Finish, in the order of the calls.
	void Draw(const Ink&, std::span<const Vertex>, std::span<const int> triangles);
	void Finish();
	bool IsWhole() const { return isWhole; } // nothing was left out

	// Pixels of the window to one of the design.
	float Scale() const { return scale; }
	Image Read() const; // what is drawn, without the bars at its sides

	static void Free(unsigned texture, unsigned context);

private:
	struct Batch {
		Ink ink;
		std::size_t first = 0, end = 0; // of the indices
	};
	void Use(const Ink&);
	void Bind(int unit, Texture&, bool repeats);
	void Send(Texture&, bool isNew);
	std::array<int, 4> Pixels(ScreenArea) const; // left, bottom, width, height in the window

	unsigned program = 0, vertexArray = 0, vertexBuffer = 0, indexBuffer = 0;
	struct {
		int projection, shader, amount, fog, fogRange;
	} places{};
	std::shared_ptr<Texture> white;
	std::vector<Vertex> vertices;
	std::vector<std::uint32_t> indices;
	std::vector<Batch> batches;
	std::array<unsigned, 2> bound{}; // textures
	View view;
	float scale = 1;
	Vec2 corner{0};
	int width = 0, height = 0;
	bool waits = false, isWhole = true;
};
