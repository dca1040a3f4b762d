#include "engine/texture.h"

#include "engine/graphics.h"

#include <algorithm>

Texture::Texture(int width, int height)
	: width(width), height(height), pixels(std::size_t(width) * height * 4), endDirty(height) {}

Texture::Texture(Image image)
	: width(image.width), height(image.height), pixels(std::move(image.pixels)), smooth(true),
	  endDirty(height) {
	const std::size_t pitch = std::size_t(width) * 4;
	for (int y = 0; y < height / 2; ++y) {
		const auto row = pixels.begin() + std::ptrdiff_t(pitch * y);
		std::swap_ranges(row, row + std::ptrdiff_t(pitch), pixels.end() - std::ptrdiff_t(pitch * (y + 1)));
	}
	for (std::size_t i = 0; i < pixels.size(); i += 4) {
		const unsigned alpha = pixels[i + 3];
		for (int channel = 0; channel < 3; ++channel)
			pixels[i + channel] = std::uint8_t((pixels[i + channel] * alpha + 127) / 255);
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
