#include "engine/texture.h"

#include "engine/graphics.h"
#include "platform/log.h"

#include <algorithm>

namespace {

std::vector<std::uint8_t> ForDrawing(const Image& image) {
	const std::size_t pitch = std::size_t(image.width) * 4;
	std::vector<std::uint8_t> pixels(pitch * image.height);
	for (int y = 0; y < image.height; ++y) {
		const auto* source = &image.pixels[pitch * y];
		auto* target = &pixels[pitch * (image.height - 1 - y)];
		for (std::size_t i = 0; i < pitch; i += 4) {
			const unsigned alpha = source[i + 3];
			for (int channel = 0; channel < 3; ++channel) {
				target[i + channel] = std::uint8_t((source[i + channel] * alpha + 127) / 255);
			}
			target[i + 3] = std::uint8_t(alpha);
		}
	}
	return pixels;
}

std::vector<std::uint8_t> Unpack(Bytes png) {
	if (const auto image = DecodeImage(png)) return ForDrawing(*image);
	Log("A picture is damaged and can't be seen");
	return {};
}

} // namespace

Texture::Texture(int width, int height)
	: width(width), height(height), pixels(std::size_t(width) * height * 4), endDirty(height) {}

Texture::Texture(const Image& image)
	: width(image.width), height(image.height), pixels(ForDrawing(image)), smooth(true), endDirty(height) {}

Texture::Texture(ImageSize size, Bytes png)
	: width(size.width), height(size.height),
	  unpacking(std::async(std::launch::async, Unpack, std::move(png))), smooth(true), endDirty(height) {}

bool Texture::IsReady() {
	return !unpacking.valid() || unpacking.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
}

const std::vector<std::uint8_t>& Texture::Pixels() {
	if (unpacking.valid()) {
		pixels = unpacking.get();
		pixels.resize(std::size_t(width) * height * 4); // clear if it was damaged
	}
	return pixels;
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
