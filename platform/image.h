#pragma once

#include "platform/basics.h"

#include <cstdint>
#include <optional>
#include <vector>

// Rows from the top, four bytes a pixel: red, green, blue, alpha (not premultiplied).
struct Image {
	int width = 0, height = 0;
	std::vector<std::uint8_t> pixels;
	int orientation = 1; // as cameras write it, 1 to 8; 1 is upright
};

struct ImageSize {
	int width = 0, height = 0;
};

// Of a PNG that is whole, without unpacking it; none when it is anything else.
std::optional<ImageSize> PngSize(ByteView);

// PNG or JPEG; none when it is neither, can't be read, or is larger than 64 megapixels.
std::optional<Image> DecodeImage(ByteView);
Bytes EncodePng(const Image&);
Bytes EncodeJpeg(const Image&, double quality); // quality 0 to 1

Image Scaled(const Image&, int width, int height);
Image Cropped(const Image&, int x, int y, int width, int height);
Image Upright(Image);
