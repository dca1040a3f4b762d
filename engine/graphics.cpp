#include "engine/graphics.h"

#include "engine/camera.h"
#include "platform/log.h"

#include <GLES3/gl3.h>

#include <algorithm>
#include <cmath>
#include <cstddef>

namespace {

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
		result.rgb = mix(result.rgb, vec3(result.a), amount);
	} else if (shader == 5) {
		if (result.a < 0.5) discard;
		result = vec4(result.rgb / result.a, 1.0);
		float thick = fog.a * clamp((ahead - fogRange.x) / (fogRange.y - fogRange.x), 0.0, 1.0);
		result.rgb = mix(result.rgb, fog.rgb, thick);
	}
})";

constexpr int smallerPictures = 4; // each half as large as the one before

// Textures may outlive the context they were sent to; each context has a number of its own.
unsigned lastContext = 0, currentContext = 0;

GLuint Compile(GLenum kind, const char* code) {
	const GLuint shader = glCreateShader(kind);
	glShaderSource(shader, 1, &code, nullptr);
	glCompileShader(shader);
	GLint compiled = 0;
	glGetShaderiv(shader, GL_COMPILE_STATUS, &compiled);
	if (!compiled) {
		char why[1024] = "";
		glGetShaderInfoLog(shader, sizeof why, nullptr, why);
		Log(std::string("The graphics driver refuses a shader: ") + why);
	}
	return shader;
}

// Two channels at once.
std::uint32_t Mixed(std::uint32_t a, std::uint32_t b, std::uint32_t c, std::uint32_t d) {
	constexpr std::uint32_t half = 0x00ff00ff, rounding = 0x00020002;
	const std::uint32_t low = (a & half) + (b & half) + (c & half) + (d & half) + rounding;
	const std::uint32_t high =
		(a >> 8 & half) + (b >> 8 & half) + (c >> 8 & half) + (d >> 8 & half) + rounding;
	return (low >> 2 & half) | (high >> 2 & half) << 8;
}

// Half as wide and high.
std::vector<std::uint8_t> Halved(const std::vector<std::uint8_t>& pixels, int width, int height) {
	const int newWidth = std::max(width / 2, 1), newHeight = std::max(height / 2, 1);
	std::vector<std::uint8_t> half(std::size_t(newWidth) * newHeight * 4);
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
	glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, smallerOnes);
	std::vector<std::uint8_t> smaller;
	for (int level = 0;; ++level) {
		const auto& shown = level == 0 ? pixels : smaller;
		glTexImage2D(
			GL_TEXTURE_2D, level, GL_RGBA8, width, height, 0, GL_RGBA, GL_UNSIGNED_BYTE, shown.data());
		if (level == smallerOnes) return;
		smaller = Halved(shown, width, height);
		width = std::max(width / 2, 1);
		height = std::max(height / 2, 1);
	}
}

} // namespace

Graphics::Graphics() : white(std::make_shared<Texture>(1, 1)) {
	currentContext = ++lastContext;
	const std::uint8_t opaque = 255;
	white->WriteOpacity(0, 0, 1, 1, &opaque, 1);

	program = glCreateProgram();
	for (const GLuint shader :
		{Compile(GL_VERTEX_SHADER, vertexCode), Compile(GL_FRAGMENT_SHADER, pixelCode)}) {
		glAttachShader(program, shader);
		glDeleteShader(shader);
	}
	glLinkProgram(program);
	glUseProgram(program);
	const auto place = [&](const char* name) { return glGetUniformLocation(program, name); };
	places = {place("projection"), place("shader"), place("amount"), place("fog"), place("fogRange")};
	glUniform1i(place("first"), 0);
	glUniform1i(place("mask"), 1);

	glGenVertexArrays(1, &vertexArray);
	glBindVertexArray(vertexArray);
	glGenBuffers(1, &vertexBuffer);
	glGenBuffers(1, &indexBuffer);
	glBindBuffer(GL_ARRAY_BUFFER, vertexBuffer);
	glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indexBuffer);
	const auto attribute = [](GLuint index, GLint size, std::size_t offset) {
		glEnableVertexAttribArray(index);
		glVertexAttribPointer(
			index, size, GL_FLOAT, GL_FALSE, sizeof(Vertex), reinterpret_cast<const void*>(offset));
	};
	attribute(0, 3, offsetof(Vertex, position));
	attribute(1, 2, offsetof(Vertex, uv));
	attribute(2, 2, offsetof(Vertex, second));
	attribute(3, 4, offsetof(Vertex, colour));

	glEnable(GL_BLEND);
	glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
}

Graphics::~Graphics() {
	white.reset();
	glDeleteBuffers(1, &vertexBuffer);
	glDeleteBuffers(1, &indexBuffer);
	glDeleteVertexArrays(1, &vertexArray);
	glDeleteProgram(program);
	currentContext = 0;
}

void Graphics::Free(unsigned texture, unsigned context) {
	if (context == currentContext) glDeleteTextures(1, &texture);
}

void Graphics::Begin(int newWidth, int newHeight, bool willWait) {
	width = newWidth;
	height = newHeight;
	waits = willWait;
	isWhole = true;
	scale = std::min(width / screenSize.x, height / screenSize.y);
	corner = glm::floor((Vec2(width, height) - screenSize * scale) / 2.0f);

	glDisable(GL_SCISSOR_TEST);
	glClearColor(0, 0, 0, 1);
	glClear(GL_COLOR_BUFFER_BIT);
	glEnable(GL_SCISSOR_TEST);
}

std::array<int, 4> Graphics::Pixels(ScreenArea clip) const {
	const glm::ivec2 low = glm::round(corner + clip.low * scale);
	const glm::ivec2 high = glm::round(corner + clip.high * scale);
	return {low.x, low.y, std::max(high.x - low.x, 0), std::max(high.y - low.y, 0)};
}

void Graphics::Look(const View& next) {
	view = next;
	const auto [x, y, w, h] = Pixels(view.area);
	glViewport(x, y, w, h);
	glUniformMatrix4fv(places.projection, 1, GL_FALSE, &view.projection[0][0]);
	const Colour fog = view.fog.value_or(Colour(0));
	glUniform4f(places.fog, fog.r, fog.g, fog.b, view.fog ? 1.0f : 0.0f);
	glUniform2f(places.fogRange, 0.3f * view.farPlane, view.farPlane);
	if (!view.hasDepth) return glDisable(GL_DEPTH_TEST);
	glEnable(GL_DEPTH_TEST);
	glDepthMask(GL_TRUE);
	glScissor(x, y, w, h);
	glClear(GL_DEPTH_BUFFER_BIT);
}

void Graphics::Draw(const Ink& ink, std::span<const Vertex> added, std::span<const int> triangles) {
	if (triangles.empty()) return;
	if (batches.empty() || !(batches.back().ink == ink)) batches.push_back({ink, indices.size()});
	const auto first = std::uint32_t(vertices.size());
	vertices.insert(vertices.end(), added.begin(), added.end());
	for (const int corner : triangles) indices.push_back(first + std::uint32_t(corner));
	batches.back().end = indices.size();
}

void Graphics::Finish() {
	glBufferData(
		GL_ARRAY_BUFFER, GLsizeiptr(vertices.size() * sizeof(Vertex)), vertices.data(), GL_STREAM_DRAW);
	glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(indices.size() * sizeof(std::uint32_t)), indices.data(),
		GL_STREAM_DRAW);
	bound = {};
	for (const Batch& batch : batches) {
		if (!waits && batch.ink.texture && !batch.ink.texture->IsReady()) {
			isWhole = false;
			continue;
		}
		Use(batch.ink);
		glDrawElements(GL_TRIANGLES, GLsizei(batch.end - batch.first), GL_UNSIGNED_INT,
			reinterpret_cast<const void*>(batch.first * sizeof(std::uint32_t)));
	}
	vertices.clear();
	indices.clear();
	batches.clear();
}

void Graphics::Use(const Ink& next) {
	ScreenArea area = view.area;
	if (next.clip) area = {glm::max(area.low, next.clip->low), glm::min(area.high, next.clip->high)};
	const auto [x, y, w, h] = Pixels(area);
	glScissor(x, y, w, h);
	glUniform1i(places.shader, int(next.shader));
	glUniform1f(places.amount, next.amount);
	glDepthMask(next.shader == Shader::Solid);
	Bind(1, next.second ? *next.second : *white, false);
	Bind(0, next.texture ? *next.texture : *white, next.repeats);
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
		const GLint shrinking = texture.smooth ? GL_LINEAR_MIPMAP_LINEAR : GL_LINEAR;
		glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, shrinking);
		glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
	} else {
		glTexSubImage2D(GL_TEXTURE_2D, 0, 0, texture.firstDirty, texture.width,
			texture.endDirty - texture.firstDirty, GL_RGBA, GL_UNSIGNED_BYTE,
			&texture.pixels[std::size_t(texture.firstDirty) * texture.width * 4]);
	}
	texture.firstDirty = texture.endDirty = 0;
}

Image Graphics::Read() const {
	const auto [x, y, w, h] = Pixels({Vec2(0), screenSize});
	Image image{w, h, std::vector<std::uint8_t>(std::size_t(w) * h * 4)};
	std::vector<std::uint8_t> rows(image.pixels.size());
	glReadPixels(x, y, w, h, GL_RGBA, GL_UNSIGNED_BYTE, rows.data());
	const std::size_t pitch = std::size_t(w) * 4;
	for (int row = 0; row < h; ++row) {
		std::copy_n(&rows[pitch * (h - 1 - row)], pitch, &image.pixels[pitch * row]);
	}
	for (std::size_t i = 3; i < image.pixels.size(); i += 4) image.pixels[i] = 255;
	return image;
}
