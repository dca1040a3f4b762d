#pragma once

#include "engine/changes.h"
#include "engine/render.h"
#include "engine/texture.h"

#include <array>
#include <limits>
#include <memory>
#include <optional>
#include <span>
#include <vector>

// In design pixels from the lower left corner of the screen; without bounds until it is given some.
struct ScreenArea {
	Vec2 low{-std::numeric_limits<float>::infinity()}, high{std::numeric_limits<float>::infinity()};

	ScreenArea Within(const ScreenArea& other) const {
		return {glm::max(low, other.low), glm::min(high, other.high)};
	}
	bool operator==(const ScreenArea&) const = default;
};

struct Vertex {
	Vec3 position; // in the world
	Vec2 uv{};
	Colour colour{1};
};

// What triangles must share to be drawn in one go.
struct Ink {
	std::shared_ptr<Texture> texture, second;
	Shader shader = Shader::Sprite;
	float amount = 0;
	bool repeats = false;
	ScreenArea clip;

	bool operator==(const Ink&) const = default;
};

struct Noted {
	std::span<Vertex> vertices;
	std::span<Vec2> second; // their places on the ink's second texture, if it has one
};

struct View {
	Mat4 projection{1};
	ScreenArea area;
	bool hasDepth = false;
	std::optional<Colour> fog; // from 0.3 of the far plane to the far plane
	float farPlane = 1000;

	bool operator==(const View&) const = default;
};

// OpenGL ES 3. Needs a context that is current; draws into the largest area of the window that has the
// shape of the design.
class Graphics {
public:
	Graphics();
	~Graphics();
	Graphics(const Graphics&) = delete;
	Graphics& operator=(const Graphics&) = delete;

	// A new frame in a window of this size. What follows is only noted down until Finish.
	void Begin(int width, int height);
	void Look(const View&); // all that is drawn from now on
	// Whose pieces follow: so they are known again in the next frame.
	void Begin(const void* thing) { owner = thing; }
	// What was noted may still be changed until the next call.
	Noted Draw(const Ink&, std::span<const Vertex>, std::span<const int> triangles);
	// Hands the frame's pictures to the driver, a few at a time; true once it has all. Those that are still
	// being unpacked are waited for on request.
	bool SendPictures(bool waits);
	// Draws in the order of the calls what differs from the last frame; false if nothing does. Pictures that
	// were not sent are left out.
	bool Finish();
	void SetHidden(); // the window lost what it showed: all is drawn again

	// Pixels of the window to one of the design.
	float Scale() const { return scale; }
	Image Read() const; // what is drawn, without the bars at its sides

	static void Free(unsigned texture, unsigned context);

private:
	struct Batch {
		Ink ink;
		std::size_t view = 0, first = 0, end = 0; // the latter of the indices

		bool operator==(const Batch&) const = default;
	};
	// What one call of Draw has added.
	struct Piece {
		std::size_t vertex = 0, index = 0, batch = 0;
		const void* owner = nullptr;
	};
	struct Frame {
		int width = 0, height = 0;
		std::vector<Piece> pieces;
		std::vector<DrawnPiece> drawn; // the same, as they are seen
		std::vector<View> views;
		std::vector<Vertex> vertices;
		std::vector<Vec2> second; // of the vertices up to the last that needs one; few frames have any
		std::vector<std::uint32_t> indices;
		std::vector<Batch> batches;

		std::size_t VertexEnd(std::size_t piece) const {
			return piece + 1 < pieces.size() ? pieces[piece + 1].vertex : vertices.size();
		}
		std::size_t IndexEnd(std::size_t piece) const {
			return piece + 1 < pieces.size() ? pieces[piece + 1].index : indices.size();
		}
	};
	struct Program {
		unsigned id = 0;
		int projection = 0, shader = 0, amount = 0, fog = 0, fogRange = 0;
	};
	// What was drawn last, so that a frame needs to draw only what has changed.
	struct Canvas {
		unsigned id = 0, colour = 0, depth = 0;
		int width = 0, height = 0;
	};
	static Program Link(const char* pixelCode);
	void UseCanvas();
	PixelBox PlaceOf(const View&, const ScreenArea& clip, std::span<const Vertex>) const;
	void HoldSlowOnes();
	bool IsNear(
		const View&, std::span<const Vertex>, std::span<const Vertex>, float pixels, float light) const;
	void Measure();
	void DrawWithin(const PixelBox&);
	void Use(const View&);
	void Use(const View&, const Ink&);
	void Bind(int unit, Texture&, bool repeats);
	void Send(Texture&, bool isNew);
	PixelBox Pixels(ScreenArea) const;
	void Cut(const PixelBox&) const; // nothing is drawn outside of it

	Program sprites, others;
	const Program* used = nullptr;
	unsigned vertexArray = 0, vertexBuffer = 0, secondBuffer = 0, indexBuffer = 0;
	std::shared_ptr<Texture> white;
	Frame frame, shown;
	const void* owner = nullptr;
	std::vector<Vertex> asked, askedBefore; // of this frame and the last, before any was held
	bool isOdd = false;                     // the frame
	Canvas canvas;
	bool windowKeeps = false;        // what was drawn last, when the next frame begins
	PixelBox within;                 // what is being drawn again
	std::array<unsigned, 2> bound{}; // textures
	float scale = 1;
	Vec2 corner{0};
};
