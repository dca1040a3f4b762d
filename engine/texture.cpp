#include "engine/texture.h"

#include "engine/graphics.h"

#include <algorithm>

Texture::Texture(int width, int height)
	: width(width), height(height), pixels(std::size_t(width) * height * 4), endDirty(height) {}

Texture::Texture(const Image& image) : Texture(image.width, image.height) {
	smooth = true;
	const std::size_t pitch = std::size_t(width) * 4;
	for (int y = 0; y < height; ++y) {
		const auto* source = &image.pixels[pitch * y];
		auto* target = &pixels[pitch * (height - 1 - y)];
		for (std::size_t i = 0; i < pitch; i += 4) {
			const unsigned alpha = source[i + 3];
			for (int channel = 0; channel < 3; ++channel) {
				target[i + channel] = std::uint8_t((source[i + channel] * alpha + 127) / 255);
			}
			target[i + 3] = std::uint8_t(alpha);
		}
	}
}

Texture::~Texture() {
	if (handle) Graphics::Free(handle, context);
}

void Texture::WriteOpacity(int x, int y, int columns, int rows, const std::uint8_t* opacity, int pitch) {
	for (int row = 0; row < rows; ++row) {
		auto* target = &pixels[(std::size_t(y + rows - 1 - row) * width + x) * 4];
		for (int column = 0; column < columns; ++column) {
			std::fill_n(target + column * 4, 4, opacity[row * pitch + column]);
		}
	}
	const bool clean = firstDirty == endDirty;
	firstDirty = clean ? y : std::min(firstDirty, y);
	endDirty = clean ? y + rows : std::max(endDirty, y + rows);
}
