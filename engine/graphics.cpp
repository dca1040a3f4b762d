/*
 * Collects a frame as views, batches and pieces, then repaints only where it differs from the one
 * shown before. Begin empties the frame, Look opens a view, Draw adds triangles to the latest
 * view, SendPictures sends textures ahead, and Finish compares, draws the changed boxes into a
 * canvas and copies them to the window. The canvas keeps its pixels between frames, and all that
 * is left undrawn relies on that. Finish ends by swapping frame and shown, so the next comparison
 * has its counterpart.
 */
#include "engine/graphics.h"

#include "engine/camera.h"
#include "platform/log.h"

#include <GLES3/gl3.h>

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <cstring>

namespace {

// Colours come in plain and leave multiplied by their alpha, as the blending set up in Graphics()
// expects. The w that goes out as ahead is what the fog measures distance by.
constexpr auto vertexCode = R"(#version 300 es
uniform mat4 projection;
layout(location = 0) in vec3 position;
layout(location = 1) in vec2 uv;
layout(location = 2) in vec2 second;
layout(location = 3) in vec4 colour;
out vec2 uvHere, secondHere;
out vec4 colourHere;
out float ahead;
void main() {
	gl_Position = projection * vec4(position, 1.0);
	uvHere = uv;
	secondHere = second;
	vec4 seen = clamp(colour, 0.0, 1.0);
	colourHere = vec4(seen.rgb * seen.a, seen.a);
	ahead = gl_Position.w;
})";

// The numbers are those of Shader.
constexpr auto pixelCode = R"(#version 300 es
precision highp float;
uniform sampler2D first, mask;
uniform int shader;
uniform float amount;
uniform vec4 fog;
uniform vec2 fogRange;
in vec2 uvHere, secondHere;
in vec4 colourHere;
in float ahead;
out vec4 result;
void main() {
	if (shader == 4) {
		result = colourHere;
		return;
	}
	result = texture(first, uvHere) * texture(mask, secondHere) * colourHere;
	if (shader == 1) {
		result.a = 0.0;
	} else if (shader == 2) {
		result.rgb = vec3(dot(result.rgb, vec3(0.3, 0.59, 0.11)));
	} else if (shader == 3) {
		// Towards white, or below 0 towards one colour for all of its shape.
		vec3 plain = amount < 0.0 ? colourHere.rgb * texture(first, uvHere).a : vec3(result.a);
		result.rgb = mix(result.rgb, plain, abs(amount));
	} else if (shader == 5) {
		if (result.a < 0.5) discard;
		result = vec4(result.rgb / result.a, 1.0);
		float thick = fog.a * clamp((ahead - fogRange.x) / (fogRange.y - fogRange.x), 0.0, 1.0);
		result.rgb = mix(result.rgb, fog.rgb, thick);
	}
})";

// Most of what is seen are sprites without a mask. Reading one all the same takes a quarter of the time where
// there is no graphics card.
constexpr auto spriteCode = R"(#version 300 es
precision highp float;
uniform sampler2D first;
in vec2 uvHere;
in vec4 colourHere;
out vec4 result;
void main() { result = texture(first, uvHere) * colourHere; })";

constexpr GLuint secondAttribute = 2;                     // of the vertex code
constexpr Colour surroundings{0.098f, 0.090f, 0.188f, 1}; // of the game in a window of another shape
constexpr int smallerPictures = 4;                        // each half as large as the one before
// Without a graphics card more of them would hold up the game.
constexpr std::size_t mostPixelsAtOnce = 1 << 20;

// A digest of numbers, quick rather than safe.
struct Sum {
	std::uint64_t digest = 0xcbf29ce484222325;

	template <class Value> void Add(const Value& value) { Add(std::span(&value, 1)); }
	template <class Value, std::size_t size> void Add(std::span<Value, size> values) {
		// Values are read in words of four bytes, so a type of another size would leave a rest
		// undigested.
		static_assert(sizeof(Value) % sizeof(std::uint32_t) == 0);
		const auto bytes = std::as_bytes(values);
		for (std::size_t at = 0; at < bytes.size(); at += sizeof(std::uint32_t)) {
			std::uint32_t word;
			std::memcpy(&word, &bytes[at], sizeof word);
			digest = (digest ^ word) * 0x100000001b3;
			// Multiplying carries changes only towards higher bits; this brings them back down to
			// the lower ones.
			digest ^= digest >> 29;
		}
	}
};

// Textures may outlive the context they were sent to; each context has a number of its own.
unsigned lastContext = 0, currentContext = 0;

GLuint Compile(GLenum kind, const char* code) {
	const GLuint shader = glCreateShader(kind);
	glShaderSource(shader, 1, &code, nullptr);
	glCompileShader(shader);
	GLint compiled = 0;
	glGetShaderiv(shader, GL_COMPILE_STATUS, &compiled);
	// A refused shader is logged and still returned, so the game goes on without what it would
	// have drawn.
	if (!compiled) {
		char why[1024] = "";
		glGetShaderInfoLog(shader, sizeof why, nullptr, why);
		Log(std::string("The graphics driver refuses a shader: ") + why);
	}
	return shader;
}

// Two channels at once.
std::uint32_t Mixed(std::uint32_t a, std::uint32_t b, std::uint32_t c, std::uint32_t d) {
	// Every other channel is masked out, which leaves each of the two 16 bits for its sum. Four
	// times 255 plus the rounding 2 is 1022, so nothing spills into the neighbour. The rounding
	// makes 1, 1, 1, 0 average to 1 rather than 0.
	constexpr std::uint32_t half = 0x00ff00ff, rounding = 0x00020002;
	const std::uint32_t low = (a & half) + (b & half) + (c & half) + (d & half) + rounding;
	const std::uint32_t high =
		(a >> 8 & half) + (b >> 8 & half) + (c >> 8 & half) + (d >> 8 & half) + rounding;
	// Shifting moves the lowest bits of the upper sum into the lower one's space, and the mask
	// removes them.
	return (low >> 2 & half) | (high >> 2 & half) << 8;
}

// Half as wide and high.
std::vector<std::uint8_t> Halved(const std::vector<std::uint8_t>& pixels, int width, int height) {
	const int newWidth = std::max(width / 2, 1), newHeight = std::max(height / 2, 1);
	std::vector<std::uint8_t> half(std::size_t(newWidth) * newHeight * 4);
	// A side of one pixel has no neighbour, so the offset is 0 and the same pixel counts twice. An
	// odd last column or row is left out: a width of 5 becomes 2, made from pixels 0 to 3.
	const int right = width > 1, up = height > 1 ? width : 0;
	for (int y = 0; y < newHeight; ++y) {
		const auto from = reinterpret_cast<const std::uint32_t*>(pixels.data()) + std::size_t(y) * 2 * width;
		const auto to = reinterpret_cast<std::uint32_t*>(half.data()) + std::size_t(y) * newWidth;
		for (int x = 0; x < newWidth; ++x) {
			const std::uint32_t* corner = from + 2 * x;
			to[x] = Mixed(corner[0], corner[right], corner[up], corner[up + right]);
		}
	}
	return half;
}

// The texture that is bound, and smaller ones of it for when it is drawn small. Drivers can make these, but
// without a graphics card that takes longer than all else of a start.
void SendPicture(const std::vector<std::uint8_t>& pixels, int width, int height, int smallerOnes) {
	while (std::max(width, height) >> smallerOnes == 0) --smallerOnes;
	// The number of levels is fixed here, so the loop above has cut it to what the size allows. A
	// picture of 6 by 3 gets two smaller ones, 3 by 1 and 1 by 1.
	glTexStorage2D(GL_TEXTURE_2D, smallerOnes + 1, GL_RGBA8, width, height);
	std::vector<std::uint8_t> smaller;
	for (int level = 0;; ++level) {
		const auto& shown = level == 0 ? pixels : smaller;
		glTexSubImage2D(GL_TEXTURE_2D, level, 0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, shown.data());
		if (level == smallerOnes) return;
		// From the second round on, shown is smaller itself; Halved reads all of it into a new
		// vector before the assignment replaces it.
		smaller = Halved(shown, width, height);
		width = std::max(width / 2, 1);
		height = std::max(height / 2, 1);
	}
}

} // namespace

Graphics::Graphics() : white(std::make_shared<Texture>(1, 1)) {
	// A fresh number makes textures sent to an earlier context count as unsent, so Bind sends them
	// again.
	currentContext = ++lastContext;
	const std::uint8_t opaque = 255;
	white->WriteOpacity(0, 0, 1, 1, &opaque, 1);

	// Whoever draws without a graphics card copies to the window instead of exchanging pictures with it.
	const auto* renderer = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
	windowKeeps = renderer && std::string_view(renderer).find("llvmpipe") != std::string_view::npos;

	sprites = Link(spriteCode);
	others = Link(pixelCode);

	glGenVertexArrays(1, &vertexArray);
	glBindVertexArray(vertexArray);
	glGenBuffers(1, &vertexBuffer);
	glGenBuffers(1, &secondBuffer);
	glGenBuffers(1, &indexBuffer);
	// An attribute remembers the buffer that is bound when its pointer is set, so each buffer must
	// be bound before its attributes. The index buffer belongs to the vertex array and stays bound
	// for drawing.
	glBindBuffer(GL_ARRAY_BUFFER, vertexBuffer);
	glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indexBuffer);
	const auto attribute = [](GLuint index, GLint size, std::size_t offset) {
		glEnableVertexAttribArray(index);
		glVertexAttribPointer(
			index, size, GL_FLOAT, GL_FALSE, sizeof(Vertex), reinterpret_cast<const void*>(offset));
	};
	attribute(0, 3, offsetof(Vertex, position));
	attribute(1, 2, offsetof(Vertex, uv));
	attribute(3, 4, offsetof(Vertex, colour));
	glBindBuffer(GL_ARRAY_BUFFER, secondBuffer);
	// This only describes the attribute. Use enables it for inks with a second texture.
	glVertexAttribPointer(secondAttribute, 2, GL_FLOAT, GL_FALSE, 0, nullptr);

	glEnable(GL_BLEND);
	// For colours already multiplied by alpha. A pixel with alpha 0 but some colour adds its light
	// to what is there, which is how shader 1 works.
	glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
}

Graphics::Program Graphics::Link(const char* code) {
	Program program{.id = glCreateProgram()};
	for (const GLuint shader : {Compile(GL_VERTEX_SHADER, vertexCode), Compile(GL_FRAGMENT_SHADER, code)}) {
		glAttachShader(program.id, shader);
		// The shader lives on while it is attached and goes with the program.
		glDeleteShader(shader);
	}
	glLinkProgram(program.id);
	glUseProgram(program.id);
	// A name that the program doesn't use gives -1, which OpenGL ignores when it is set. The
	// sprite program has no mask, fog or amount.
	const auto place = [&](const char* name) { return glGetUniformLocation(program.id, name); };
	glUniform1i(place("first"), 0);
	glUniform1i(place("mask"), 1);
	program.projection = place("projection");
	program.shader = place("shader");
	program.amount = place("amount");
	program.fog = place("fog");
	program.fogRange = place("fogRange");
	return program;
}

Graphics::~Graphics() {
	// Before currentContext is cleared, since Free deletes nothing for another context.
	white.reset();
	glDeleteBuffers(1, &vertexBuffer);
	glDeleteBuffers(1, &secondBuffer);
	glDeleteBuffers(1, &indexBuffer);
	glDeleteVertexArrays(1, &vertexArray);
	glDeleteFramebuffers(1, &canvas.id);
	glDeleteRenderbuffers(1, &canvas.colour);
	glDeleteRenderbuffers(1, &canvas.depth);
	glDeleteProgram(sprites.id);
	glDeleteProgram(others.id);
	currentContext = 0;
}

void Graphics::Free(unsigned texture, unsigned context) {
	// Handles are numbered per context, so the same number may mean another texture in this one.
	if (context == currentContext) glDeleteTextures(1, &texture);
}

void Graphics::Begin(int width, int height) {
	frame.width = width;
	frame.height = height;
	frame.pieces.clear();
	frame.drawn.clear();
	frame.views.clear();
	frame.vertices.clear();
	frame.second.clear();
	frame.indices.clear();
	frame.batches.clear();
	// The smaller ratio fits the whole screen into the window, and the corner splits what is left
	// over evenly between both sides, on whole pixels.
	scale = std::min(width / screenSize.x, height / screenSize.y);
	corner = glm::floor((Vec2(width, height) - screenSize * scale) / 2.0f);
}

PixelBox Graphics::Pixels(ScreenArea clip) const {
	// Edges are rounded rather than sizes, so areas that share an edge also share it in pixels,
	// without a gap or overlap.
	const glm::ivec2 low = glm::round(corner + clip.low * scale);
	const glm::ivec2 high = glm::round(corner + clip.high * scale);
	return {low.x, low.y, std::max(high.x, low.x), std::max(high.y, low.y)};
}

void Graphics::Look(const View& view) { frame.views.push_back(view); }

// Needs a view from Look first, as it joins the last one. The spans that it returns point into the
// frame's vectors and hold only until the next Draw or Begin, which may move or empty them.
Noted Graphics::Draw(const Ink& ink, std::span<const Vertex> added, std::span<const int> triangles) {
	if (triangles.empty()) return {};
	auto& [width, height, pieces, drawn, views, vertices, second, indices, batches] = frame;
	const std::size_t view = views.size() - 1;
	// Only the latest batch can be joined, because drawing order decides what covers what. Equal
	// inks with another between them make three batches.
	if (batches.empty() || batches.back().view != view || !(batches.back().ink == ink))
		batches.push_back({ink, view, indices.size()});
	const auto first = std::uint32_t(vertices.size());
	pieces.push_back({first, indices.size(), batches.size() - 1, owner});
	vertices.insert(vertices.end(), added.begin(), added.end());
	const auto corners = indices.insert(indices.end(), triangles.begin(), triangles.end());
	// Callers count corners from 0 in their own vertices. With 8 vertices already there, 0, 1, 2
	// becomes 8, 9, 10.
	for (std::uint32_t& corner : std::span(corners, indices.end())) corner += first;
	batches.back().end = indices.size();
	if (!ink.second) return {std::span(vertices).subspan(first), {}};
	// One index serves both buffers, so this one is filled up to the same length, also for earlier
	// pieces that have no second texture.
	second.resize(vertices.size());
	return {std::span(vertices).subspan(first), std::span(second).subspan(first)};
}

void Graphics::SetHidden() {
	shown.drawn.clear();
	// No frame is 0 wide, so the next Finish finds another size and paints everything.
	shown.width = 0;
}

bool Graphics::SendPictures(bool waits) {
	std::size_t sent = 0;
	bool isWhole = true;
	for (const Batch& batch : frame.batches) {
		for (const auto& texture : {batch.ink.texture, batch.ink.second}) {
			if (!texture || texture->context == currentContext) continue;
			// The amount is checked before sending, so one large picture can still go beyond it.
			// What isn't sent waits for a later frame, DrawWithin leaves out its batches, and the
			// result tells the caller that something is missing.
			if (waits || (sent < mostPixelsAtOnce && texture->IsReady())) {
				Bind(0, *texture, false);
				sent += std::size_t(texture->width) * texture->height;
			} else {
				isWhole = false;
			}
		}
	}
	return isWhole;
}

// Where these may be seen, a little too large.
PixelBox Graphics::PlaceOf(const View& view, const ScreenArea& clip, std::span<const Vertex> vertices) const {
	const PixelBox area = Pixels(view.area);
	const PixelBox cut = Pixels(view.area.Within(clip)).Within({0, 0, frame.width, frame.height});
	const Vec2 corner(area.left, area.bottom), size(area.right - area.left, area.top - area.bottom);
	constexpr float farAway = 1e6f, margin = 2;
	Vec2 low(farAway), high(-farAway);
	for (const Vertex& vertex : vertices) {
		const glm::vec4 seen = view.projection * glm::vec4(vertex.position, 1);
		if (seen.w <= 1e-4f) return cut; // partly behind the camera
		// From -1 to 1 across the view to pixels: 0 in an area that starts at 100 and is 800 wide
		// lands at 500.
		const Vec2 place = corner + (Vec2(seen) / seen.w / 2.0f + 0.5f) * size;
		low = glm::min(low, place);
		high = glm::max(high, place);
	}
	// The limits keep the conversion to int within its range, however far off a vertex lies.
	low = glm::clamp(glm::floor(low - margin), -farAway, farAway);
	high = glm::clamp(glm::ceil(high + margin), -farAway, farAway);
	return cut.Within({int(low.x), int(low.y), int(high.x), int(high.y)});
}

// Whether nobody can tell one from the other.
bool Graphics::IsNear(
	const View& view, std::span<const Vertex> a, std::span<const Vertex> b, float pixels, float light) const {
	const PixelBox area = Pixels(view.area);
	// A view is 2 units across after projection, so 1.2 pixels in an area 800 wide are 0.003.
	const Vec2 tolerance = 2 * pixels / Vec2(area.right - area.left, area.top - area.bottom);
	for (std::size_t i = 0; i < a.size(); ++i) {
		if (a[i].uv != b[i].uv) return false;
		if (glm::any(glm::greaterThan(glm::abs(a[i].colour - b[i].colour), Colour(light)))) return false;
		const glm::vec4 one = view.projection * glm::vec4(a[i].position, 1),
						other = view.projection * glm::vec4(b[i].position, 1);
		if (one.w <= 0 || other.w <= 0) return false;
		const Vec2 way = glm::abs(Vec2(one) / one.w - Vec2(other) / other.w);
		if (way.x > tolerance.x || way.y > tolerance.y) return false;
	}
	return true;
}

// What goes on so slowly that it can't be seen yet stays as it was drawn: breath, clouds, soft lights. They
// move on together, in every other frame. Once at rest a thing is drawn where it belongs.
void Graphics::HoldSlowOnes() {
	isOdd = !isOdd;
	// In odd frames more is held back than in even ones, so what has drifted more than half a
	// pixel, but not much more, catches up in the same frame as the rest.
	const float pixels = isOdd ? 1.2f : 0.5f, light = isOdd ? 0.08f : 0.012f;
	std::swap(asked, askedBefore);
	// What the game asked for is kept before old vertices are copied over it below, and before the
	// early return, so that the next frame can tell a resting thing from a slow one.
	asked = frame.vertices;
	if (frame.width != shown.width || frame.height != shown.height || frame.views != shown.views) return;
	const auto isSame = [](std::span<const Vertex> a, std::span<const Vertex> b) {
		return std::memcmp(a.data(), b.data(), a.size_bytes()) == 0;
	};
	auto next = shown.pieces.begin();
	for (std::size_t i = 0; i < frame.pieces.size(); ++i) {
		const Piece& piece = frame.pieces[i];
		// Both lists are walked in drawing order, and the search goes on behind the last match, so
		// several pieces of one owner pair up in turn. A piece without a partner leaves the place
		// as it was.
		const auto found = std::find_if(
			next, shown.pieces.end(), [&](const Piece& old) { return old.owner == piece.owner; });
		if (found == shown.pieces.end()) continue;
		next = found + 1;
		const Piece& old = *found;
		const std::size_t count = frame.VertexEnd(i) - piece.vertex;
		if (count != shown.VertexEnd(found - shown.pieces.begin()) - old.vertex) continue;
		const auto now = std::span(frame.vertices).subspan(piece.vertex, count),
				   drawn = std::span(shown.vertices).subspan(old.vertex, count),
				   last = std::span(askedBefore).subspan(old.vertex, count);
		// Either it is drawn there already, or it was asked for at the same place twice running.
		// Then it has come to rest and takes its exact place.
		if (isSame(now, drawn) || isSame(now, last)) continue;
		const Batch &batch = frame.batches[piece.batch], &oldBatch = shown.batches[old.batch];
		if (batch.view != oldBatch.view || !(batch.ink == oldBatch.ink)) continue;
		// With the old vertices the piece gets the same digest in Measure, and nothing is
		// repainted for it.
		if (IsNear(frame.views[batch.view], now, drawn, pixels, light)) std::ranges::copy(drawn, now.begin());
	}
}

// How each piece looks, and where.
void Graphics::Measure() {
	std::vector<std::uint64_t> looksOfViews;
	for (const View& view : frame.views) {
		Sum look;
		look.Add(view.projection);
		look.Add(view.area);
		look.Add(view.fog.value_or(Colour(-1)));
		look.Add(view.farPlane);
		looksOfViews.push_back(look.digest);
	}
	const auto isRepainted = [](const std::shared_ptr<Texture>& texture) {
		// New pixels in the same texture change neither its address nor the vertices, so they are
		// noted separately. This must be asked before drawing, as Send clears the marks.
		return texture && texture->firstDirty != texture->endDirty;
	};
	frame.drawn.resize(frame.pieces.size());
	for (std::size_t i = 0; i < frame.pieces.size(); ++i) {
		const Piece& piece = frame.pieces[i];
		const auto& [ink, view, first, last] = frame.batches[piece.batch];
		const auto vertices =
			std::span(frame.vertices).subspan(piece.vertex, frame.VertexEnd(i) - piece.vertex);

		Sum look{looksOfViews[view]};
		for (const Texture* texture : {ink.texture.get(), ink.second.get()}) {
			look.Add(texture);
			// Once a missing texture has been sent, the digest changes, and the piece that was
			// left out gets painted.
			look.Add(std::uint64_t(texture && texture->context == currentContext));
		}
		look.Add(ink.amount);
		look.Add(ink.clip);
		look.Add(int(ink.shader) * 2 + ink.repeats);
		look.Add(vertices);
		if (ink.second) look.Add(std::span(frame.second).subspan(piece.vertex, vertices.size()));
		// Counted from the piece's own first vertex, so that something added in front of it
		// doesn't change its look.
		for (std::size_t k = piece.index; k < frame.IndexEnd(i); ++k)
			look.Add(std::uint32_t(frame.indices[k] - piece.vertex));
		frame.drawn[i] = {look.digest, PlaceOf(frame.views[view], ink.clip, vertices),
			isRepainted(ink.texture) || isRepainted(ink.second)};
	}
}

void Graphics::UseCanvas() {
	if (!canvas.id) {
		glGenFramebuffers(1, &canvas.id);
		glGenRenderbuffers(1, &canvas.colour);
		glGenRenderbuffers(1, &canvas.depth);
	}
	glBindFramebuffer(GL_FRAMEBUFFER, canvas.id);
	// At the same size the storage and its pixels must stay. New storage starts undefined, which
	// is fine because Finish paints everything after a change of size.
	if (canvas.width == frame.width && canvas.height == frame.height) return;
	canvas.width = frame.width;
	canvas.height = frame.height;
	const auto attach = [this](unsigned buffer, GLenum format, GLenum place) {
		glBindRenderbuffer(GL_RENDERBUFFER, buffer);
		glRenderbufferStorage(GL_RENDERBUFFER, format, canvas.width, canvas.height);
		glFramebufferRenderbuffer(GL_FRAMEBUFFER, place, GL_RENDERBUFFER, buffer);
	};
	attach(canvas.colour, GL_RGBA8, GL_COLOR_ATTACHMENT0);
	attach(canvas.depth, GL_DEPTH_COMPONENT24, GL_DEPTH_ATTACHMENT);
}

bool Graphics::Finish() {
	// Must come before Measure, which digests the vertices that this may replace.
	HoldSlowOnes();
	Measure();
	const bool isAnew = frame.width != shown.width || frame.height != shown.height;
	const auto changed =
		isAnew ? std::vector{PixelBox{0, 0, frame.width, frame.height}} : Changes(shown.drawn, frame.drawn);
	if (!changed.empty()) {
		const auto send = [](GLenum target, const auto& list) {
			glBufferData(target, GLsizeiptr(list.size() * sizeof(list[0])), list.data(), GL_STREAM_DRAW);
		};
		// Bound here only to be filled; the attributes keep the buffers that they were set up
		// with.
		glBindBuffer(GL_ARRAY_BUFFER, secondBuffer);
		send(GL_ARRAY_BUFFER, frame.second);
		glBindBuffer(GL_ARRAY_BUFFER, vertexBuffer);
		send(GL_ARRAY_BUFFER, frame.vertices);
		send(GL_ELEMENT_ARRAY_BUFFER, frame.indices);

		UseCanvas();
		for (const PixelBox& box : changed) DrawWithin(box);
		glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
		// The scissor would cut the copy to the window as well.
		glDisable(GL_SCISSOR_TEST);
		const auto show = [](const PixelBox& box) {
			glBlitFramebuffer(box.left, box.bottom, box.right, box.top, box.left, box.bottom, box.right,
				box.top, GL_COLOR_BUFFER_BIT, GL_NEAREST);
		};
		// A window that keeps its last picture needs only the changed boxes. Where pictures are
		// exchanged, the back one may be older, so all of it is copied.
		if (windowKeeps)
			std::ranges::for_each(changed, show);
		else
			show({0, 0, frame.width, frame.height});
		glBindFramebuffer(GL_FRAMEBUFFER, 0);
	}
	std::swap(frame, shown); // which holds its pictures: another one at the same place would look the same
	return !changed.empty();
}

void Graphics::DrawWithin(const PixelBox& box) {
	within = box;
	glEnable(GL_SCISSOR_TEST);
	Cut(box);
	glClearColor(surroundings.r, surroundings.g, surroundings.b, surroundings.a);
	// The scissor limits clearing, too, so the canvas outside the box stays.
	glClear(GL_COLOR_BUFFER_BIT);
	// Texture bindings may have changed since the last box, so Bind must not rely on what it
	// remembers.
	bound = {};
	const View* view = nullptr;
	// Pieces lie in the order of their batches, so this runs on through the whole loop without
	// starting over.
	std::size_t piece = 0;
	for (std::size_t i = 0; i < frame.batches.size(); ++i) {
		const Batch& batch = frame.batches[i];
		// Starts as an empty range and grows from the first piece that touches the box to the
		// last. Those between are drawn along with them, and the scissor hides what falls outside.
		std::size_t first = batch.end, end = batch.first; // of what lies within
		for (; piece < frame.pieces.size() && frame.pieces[piece].batch == i; ++piece) {
			if (frame.drawn[piece].box.Within(box).IsEmpty()) continue;
			first = std::min(first, frame.pieces[piece].index);
			end = frame.IndexEnd(piece);
		}
		const auto isMissing = [](const std::shared_ptr<Texture>& texture) {
			return texture && texture->context != currentContext;
		};
		if (first >= end || isMissing(batch.ink.texture) || isMissing(batch.ink.second)) continue;
		// A view is set up once for each box, at its first visible batch; doing it again would
		// clear the depth of what it has drawn so far.
		if (view != &frame.views[batch.view]) Use(*(view = &frame.views[batch.view]));
		Use(*view, batch.ink);
		glDrawElements(GL_TRIANGLES, GLsizei(end - first), GL_UNSIGNED_INT,
			reinterpret_cast<const void*>(first * sizeof(std::uint32_t)));
	}
}

void Graphics::Cut(const PixelBox& area) const {
	const PixelBox cut = area.Within(within);
	// OpenGL refuses a negative size, which areas without overlap would give.
	glScissor(cut.left, cut.bottom, std::max(cut.right - cut.left, 0), std::max(cut.top - cut.bottom, 0));
}

void Graphics::Use(const View& view) {
	const PixelBox area = Pixels(view.area);
	glViewport(area.left, area.bottom, area.right - area.left, area.top - area.bottom);
	// Uniforms belong to a program, so both need the new projection. The loop ends with others in
	// use, and the fog set below goes there.
	for (const Program* program : {&sprites, &others}) {
		glUseProgram(program->id);
		glUniformMatrix4fv(program->projection, 1, GL_FALSE, &view.projection[0][0]);
	}
	used = &others;
	const Colour fog = view.fog.value_or(Colour(0));
	// Without fog the last number is 0, which makes the fog in the shader 0 thick at any distance.
	glUniform4f(others.fog, fog.r, fog.g, fog.b, view.fog ? 1.0f : 0.0f);
	glUniform2f(others.fogRange, 0.3f * view.farPlane, view.farPlane);
	if (!view.hasDepth) return glDisable(GL_DEPTH_TEST);
	glEnable(GL_DEPTH_TEST);
	// Clearing depth obeys this mask, which an earlier ink may have switched off. The cut keeps
	// the clearing within this view.
	glDepthMask(GL_TRUE);
	Cut(area);
	glClear(GL_DEPTH_BUFFER_BIT);
}

void Graphics::Use(const View& view, const Ink& ink) {
	Cut(Pixels(view.area.Within(ink.clip)));
	// Only solid things write depth. The others are hidden by them but not by each other.
	glDepthMask(ink.shader == Shader::Solid);

	ink.second ? glEnableVertexAttribArray(secondAttribute) : glDisableVertexAttribArray(secondAttribute);
	// The short program knows neither masks nor the other shaders, so it serves plain sprites
	// alone.
	const Program& program = ink.shader == Shader::Sprite && !ink.second ? sprites : others;
	if (used != &program) glUseProgram(program.id);
	used = &program;
	if (used == &others) {
		glUniform1i(others.shader, int(ink.shader));
		glUniform1f(others.amount, ink.amount);
		// White leaves the colour as it is, so a missing mask needs no shader of its own.
		Bind(1, ink.second ? *ink.second : *white, false);
	}
	Bind(0, ink.texture ? *ink.texture : *white, ink.repeats);
}

void Graphics::Bind(int unit, Texture& texture, bool repeats) {
	const bool isNew = texture.context != currentContext, isDirty = texture.firstDirty < texture.endDirty;
	if (!isNew && !isDirty && bound[unit] == texture.handle && texture.repeats == repeats) return;

	if (isNew) glGenTextures(1, &texture.handle);
	texture.context = currentContext;
	bound[unit] = texture.handle;
	glActiveTexture(GLenum(GL_TEXTURE0 + unit));
	glBindTexture(GL_TEXTURE_2D, texture.handle);
	if (isNew || isDirty) Send(texture, isNew);
	// A new texture has no wrapping set yet, so it goes on even if its flag already agrees.
	if (!isNew && texture.repeats == repeats) return;

	texture.repeats = repeats;
	const GLint wrap = repeats ? GL_REPEAT : GL_CLAMP_TO_EDGE;
	glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, wrap);
	glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, wrap);
}

// To the texture that is bound.
void Graphics::Send(Texture& texture, bool isNew) {
	if (isNew) {
		SendPicture(texture.Pixels(), texture.width, texture.height, texture.smooth ? smallerPictures : 0);
		// Only smooth textures have smaller pictures to blend between; the others have a single
		// level.
		const GLint shrinking = texture.smooth ? GL_LINEAR_MIPMAP_LINEAR : GL_LINEAR;
		glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, shrinking);
		glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
		texture.Pack();
	} else {
		// Sends whole rows, from firstDirty up to but not including endDirty.
		glTexSubImage2D(GL_TEXTURE_2D, 0, 0, texture.firstDirty, texture.width,
			texture.endDirty - texture.firstDirty, GL_RGBA, GL_UNSIGNED_BYTE,
			&texture.pixels[std::size_t(texture.firstDirty) * texture.width * 4]);
	}
	texture.firstDirty = texture.endDirty = 0;
}

// Reads the canvas that Finish painted, without the bars around the game. It changes the binding
// for reading, which Finish sets again before it copies.
Image Graphics::Read() const {
	const PixelBox area = Pixels({Vec2(0), screenSize});
	const int w = area.right - area.left, h = area.top - area.bottom;
	Image image{w, h, std::vector<std::uint8_t>(std::size_t(w) * h * 4)};
	std::vector<std::uint8_t> rows(image.pixels.size());
	glBindFramebuffer(GL_READ_FRAMEBUFFER, canvas.id);
	glReadPixels(area.left, area.bottom, w, h, GL_RGBA, GL_UNSIGNED_BYTE, rows.data());
	const std::size_t pitch = std::size_t(w) * 4;
	for (int row = 0; row < h; ++row) {
		// OpenGL hands out the lowest row first, an Image starts at the top: with three rows, row
		// 0 comes from row 2.
		std::copy_n(&rows[pitch * (h - 1 - row)], pitch, &image.pixels[pitch * row]);
	}
	// Blending leaves odd alpha values in the canvas, which would make the picture partly
	// transparent.
	for (std::size_t i = 3; i < image.pixels.size(); i += 4) image.pixels[i] = 255;
	return image;
}
