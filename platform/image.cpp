/*
 * Turns PNG and JPEG bytes into RGBA pixels and back, and resizes, crops and turns such pixels in
 * memory. DecodeImage chooses the decoder by the first bytes. The orientation in a JPEG's Exif
 * notes is only recorded: the pixels stay as stored until Upright moves them. Scaled and Cropped
 * pass the orientation on, while EncodePng and EncodeJpeg write the pixels without it, so Upright
 * has to come before them. Decoding that fails returns nothing; encoding that fails throws.
 */
#include "platform/image.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <csetjmp>
#include <cstdio>
#include <jpeglib.h>
#include <png.h>
#include <stdexcept>

namespace {

constexpr std::size_t maxPixels = 64'000'000;
constexpr int exifMarker = JPEG_APP0 + 1, orientationTag = 0x112;

// The library's own error_exit ends the process; this one jumps to escape, so setjmp must have
// filled that before the first libjpeg call. The cast holds because info.err points to a
// JpegErrors wherever this is used.
struct JpegErrors : jpeg_error_mgr {
	JpegErrors() {
		jpeg_std_error(this);
		error_exit = [](j_common_ptr info) { std::longjmp(static_cast<JpegErrors*>(info->err)->escape, 1); };
		// Warnings would otherwise be printed to stderr.
		output_message = [](j_common_ptr) {};
	}
	std::jmp_buf escape;
};

// The orientation in a camera's notes: a small TIFF file after "Exif\0\0".
int OrientationIn(ByteView notes) {
	// The prefix takes 6 bytes and the TIFF header 8: byte order, a fixed number and the place of
	// the first list.
	if (notes.size() < 14 || AsText(notes.first(6)) != std::string_view("Exif\0\0", 6)) return 1;
	notes = notes.subspan(6);
	const bool isLittle = notes[0] == std::byte('I');
	// Puts a number together in the byte order of the notes: 01 12 read big-endian is 0x112, as is
	// 12 01 read little-endian. Reading beyond the end gives 0, so a broken offset finds no entry
	// instead of leaving the buffer.
	const auto number = [&](std::size_t place, int size) {
		std::size_t value = 0;
		for (int i = 0; i < size; ++i) {
			if (place + i >= notes.size()) return std::size_t(0);
			value |= std::size_t(notes[place + i]) << 8 * (isLittle ? i : size - 1 - i);
		}
		return value;
	};
	const std::size_t list = number(4, 4);
	// A list is a two-byte count, then entries of 12 bytes: tag at 0, type at 2, count at 4, value
	// at 8. A two-byte value fills the front of its field in either byte order.
	for (std::size_t i = 0; i < number(list, 2); ++i) {
		const std::size_t entry = list + 2 + 12 * i;
		if (number(entry, 2) != orientationTag) continue;
		const int orientation = int(number(entry + 8, 2));
		return orientation >= 1 && orientation <= 8 ? orientation : 1;
	}
	return 1;
}

// Errors leave by a long jump, which no object made in here would survive.
bool ReadJpeg(ByteView bytes, Image& image) {
	JpegErrors errors;
	jpeg_decompress_struct info;
	info.err = &errors;
	if (setjmp(errors.escape)) {
		jpeg_destroy_decompress(&info);
		return false;
	}
	jpeg_create_decompress(&info);
	jpeg_mem_src(&info, reinterpret_cast<const unsigned char*>(bytes.data()), bytes.size());
	// Has to come before the header is read, since libjpeg drops markers nobody asked for. The
	// limit is the greatest length a marker can have.
	jpeg_save_markers(&info, exifMarker, 0xffff);
	jpeg_read_header(&info, TRUE);
	// Judged by the header alone, before memory for the pixels is taken: 64 million of them need
	// 256 MB.
	if (std::size_t(info.image_width) * info.image_height > maxPixels) {
		jpeg_destroy_decompress(&info);
		return false;
	}
	// An extension of libjpeg-turbo, which fills alpha with 255. It must be chosen between reading
	// the header and starting.
	info.out_color_space = JCS_EXT_RGBA;
	jpeg_start_decompress(&info);
	image.width = int(info.output_width);
	image.height = int(info.output_height);
	// The vector belongs to the caller, so it outlives a jump out of the lines below.
	image.pixels.resize(std::size_t(4) * info.output_width * info.output_height);
	while (info.output_scanline < info.output_height) {
		JSAMPROW row = &image.pixels[std::size_t(4) * info.output_width * info.output_scanline];
		jpeg_read_scanlines(&info, &row, 1);
	}
	// Other data, such as XMP, may use the same marker and reads as 1, so the search goes on to
	// the next. This comes before jpeg_finish_decompress, which lets go of the saved markers.
	for (auto marker = info.marker_list; marker; marker = marker->next) {
		image.orientation = OrientationIn(std::as_bytes(std::span(marker->data, marker->data_length)));
		if (image.orientation != 1) break;
	}
	jpeg_finish_decompress(&info);
	jpeg_destroy_decompress(&info);
	return true;
}

std::optional<Image> DecodePng(ByteView bytes) {
	png_image png{};
	png.version = PNG_IMAGE_VERSION;
	if (!png_image_begin_read_from_memory(&png, bytes.data(), bytes.size())) return {};
	// Grey, palette and 16-bit pictures are all converted to this by libpng.
	png.format = PNG_FORMAT_RGBA;
	Image image{int(png.width), int(png.height)};
	if (std::size_t(png.width) * png.height <= maxPixels) {
		image.pixels.resize(PNG_IMAGE_SIZE(png));
		if (png_image_finish_read(&png, nullptr, image.pixels.data(), 0, nullptr)) return image;
	}
	// A successful finish releases libpng's state itself. This is for a picture that is too large,
	// and does nothing after a failed finish.
	png_image_free(&png);
	return {};
}

using Colour = std::array<float, 4>; // premultiplied

// What each new pixel takes from which old ones.
struct Share {
	// Index of the first old pixel; the weights are for it and its direct successors, and add up
	// to 1.
	int first;
	std::vector<float> weights;
};

// Weights fall off in a straight line from the centre. From 4 to 2 pixels, ratio and reach are 2
// and the first centre is 0.5, so pixels 0 to 2 weigh 0.75, 0.75 and 0.25, divided by their sum
// 1.75. When enlarging, reach stays 1, which blends the two nearest pixels.
std::vector<Share> SharesOf(int from, int to) {
	const float ratio = float(from) / float(to), reach = std::max(ratio, 1.0f);
	std::vector<Share> shares;
	for (int i = 0; i < to; ++i) {
		const float centre = (float(i) + 0.5f) * ratio - 0.5f;
		const int first = std::max(int(std::ceil(centre - reach)), 0);
		const int last = std::min(int(std::floor(centre + reach)), from - 1);
		Share share{first, {}};
		float sum = 0;
		for (int j = first; j <= last; ++j) {
			share.weights.push_back(std::max(1 - std::abs(float(j) - centre) / reach, 0.0f));
			sum += share.weights.back();
		}
		// At the borders part of the reach falls outside; without this division the edges would
		// get darker and more transparent.
		for (float& weight : share.weights) weight /= sum;
		shares.push_back(std::move(share));
	}
	return shares;
}

} // namespace

std::optional<ImageSize> PngSize(ByteView bytes) {
	// A file cut short lacks this last chunk. libpng wouldn't notice here, as it reads only what
	// precedes the pixels. Bytes after the chunk also make the size none.
	constexpr std::string_view end("IEND\xae\x42\x60\x82", 8); // with its checksum
	if (!AsText(bytes).ends_with(end)) return {};
	png_image png{};
	png.version = PNG_IMAGE_VERSION;
	if (!png_image_begin_read_from_memory(&png, bytes.data(), bytes.size())) return {};
	const ImageSize size{int(png.width), int(png.height)};
	png_image_free(&png);
	if (std::size_t(size.width) * size.height > maxPixels) return {};
	return size;
}

std::optional<Image> DecodeImage(ByteView bytes) {
	if (bytes.size() < 8) return {};
	if (AsText(bytes).starts_with("\x89PNG")) return DecodePng(bytes);
	// What a failed read left in the image is dropped with it.
	if (AsText(bytes).starts_with("\xff\xd8")) {
		Image image;
		if (ReadJpeg(bytes, image)) return image;
	}
	return {};
}

Bytes EncodePng(const Image& image) {
	png_image png{};
	png.version = PNG_IMAGE_VERSION;
	png.width = png_uint_32(image.width);
	png.height = png_uint_32(image.height);
	png.format = PNG_FORMAT_RGBA;
	// An upper bound for the packed size, so one write is enough; it sets size to what was really
	// used, and the buffer is cut to that.
	png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(png);
	Bytes bytes(size);
	if (!png_image_write_to_memory(&png, bytes.data(), &size, 0, image.pixels.data(), 0, nullptr))
		throw std::runtime_error(png.message);
	bytes.resize(size);
	return bytes;
}

Bytes EncodeJpeg(const Image& image, double quality) {
	JpegErrors errors;
	jpeg_compress_struct info;
	info.err = &errors;
	unsigned char* data = nullptr;
	unsigned long size = 0;
	if (setjmp(errors.escape)) {
		jpeg_destroy_compress(&info);
		std::free(data);
		throw std::runtime_error("A picture could not be written as JPEG");
	}
	jpeg_create_compress(&info);
	jpeg_mem_dest(&info, &data, &size);
	info.image_width = JDIMENSION(image.width);
	info.image_height = JDIMENSION(image.height);
	// Four bytes are read per pixel but alpha is ignored: JPEG has no transparency, so clear
	// pixels show the colour stored in them.
	info.input_components = 4;
	info.in_color_space = JCS_EXT_RGBA;
	// Needs in_color_space to be set already, and resets the quality, which therefore follows.
	jpeg_set_defaults(&info);
	// Rounded, because 0.29 * 100 is slightly below 29 and would be cut to 28. TRUE keeps the
	// tables within baseline JPEG.
	jpeg_set_quality(&info, int(std::lround(quality * 100)), TRUE);
	jpeg_start_compress(&info, TRUE);
	while (info.next_scanline < info.image_height) {
		// libjpeg asks for a mutable row but only reads it.
		auto row =
			const_cast<JSAMPROW>(&image.pixels[std::size_t(4) * info.image_width * info.next_scanline]);
		jpeg_write_scanlines(&info, &row, 1);
	}
	jpeg_finish_compress(&info);
	jpeg_destroy_compress(&info);
	// The library made the buffer with malloc and leaves it to the caller, hence the copy and the
	// free.
	const ByteView written = std::as_bytes(std::span(data, size));
	Bytes bytes(written.begin(), written.end());
	std::free(data);
	return bytes;
}

// Works in two passes, first across, then down, so a pixel costs the sum of both weight counts
// instead of their product. Colours are weighted by alpha so that clear pixels don't stain their
// neighbours: half opaque red and half clear green gives red 32512.5 / 127.5 = 255, green 0 and
// alpha 128.
Image Scaled(const Image& image, int width, int height) {
	const std::vector<Share> columns = SharesOf(image.width, width), rows = SharesOf(image.height, height);

	// New width but old height. The elements start at zero, so the first pass adds right into
	// them.
	std::vector<Colour> narrow(std::size_t(width) * image.height);
	for (int y = 0; y < image.height; ++y) {
		for (int x = 0; x < width; ++x) {
			Colour& sum = narrow[std::size_t(width) * y + x];
			const std::uint8_t* pixel = &image.pixels[4 * (std::size_t(image.width) * y + columns[x].first)];
			for (const float weight : columns[x].weights) {
				const float alpha = weight * pixel[3];
				for (int i = 0; i < 3; ++i) sum[i] += alpha * pixel[i];
				sum[3] += alpha;
				pixel += 4;
			}
		}
	}

	Image result{width, height, {}, image.orientation};
	result.pixels.reserve(std::size_t(4) * width * height);
	for (int y = 0; y < height; ++y) {
		for (int x = 0; x < width; ++x) {
			Colour sum{};
			const Colour* pixel = &narrow[std::size_t(width) * rows[y].first + x];
			for (const float weight : rows[y].weights) {
				for (int i = 0; i < 4; ++i) sum[i] += weight * (*pixel)[i];
				// One row down in the same column.
				pixel += width;
			}
			// Fully clear pixels would divide 0 by 0; this way they become clear black.
			const float alpha = std::max(sum[3], 1e-6f);
			for (int i = 0; i < 3; ++i) result.pixels.push_back(std::uint8_t(std::lround(sum[i] / alpha)));
			result.pixels.push_back(std::uint8_t(std::lround(sum[3])));
		}
	}
	return result;
}

// What lies outside the picture is cut off, not filled: x = -10 with width 30 gives columns 0 to
// 19. A rectangle wholly outside gives an empty image. The coordinates count stored pixels, before
// Upright.
Image Cropped(const Image& image, int x, int y, int width, int height) {
	const int left = std::clamp(x, 0, image.width), right = std::clamp(x + width, left, image.width);
	const int top = std::clamp(y, 0, image.height), bottom = std::clamp(y + height, top, image.height);
	Image result{right - left, bottom - top, {}, image.orientation};
	for (int row = top; row < bottom; ++row) {
		const auto start = image.pixels.begin() + 4 * (std::ptrdiff_t(image.width) * row + left);
		result.pixels.insert(result.pixels.end(), start, start + 4 * std::ptrdiff_t(result.width));
	}
	return result;
}

// Goes through the new pixels and fetches each from its old place. With orientation 6, the new top
// left comes from the old bottom left, and going right means going up the old column: a quarter
// turn clockwise.
Image Upright(Image image) {
	const int kind = image.orientation;
	if (kind == 1) return image;
	// From 5 on the picture lies on its side, so width and height change places.
	const bool isTurned = kind >= 5;
	const bool fromRight = kind == 2 || kind == 3 || kind == 7 || kind == 8;
	const bool fromBottom = kind == 3 || kind == 4 || kind == 6 || kind == 7;
	// The orientation is left at 1, so another call changes nothing.
	Image result{isTurned ? image.height : image.width, isTurned ? image.width : image.height};
	result.pixels.reserve(image.pixels.size());
	for (int y = 0; y < result.height; ++y) {
		for (int x = 0; x < result.width; ++x) {
			const int column = isTurned ? y : x, row = isTurned ? x : y;
			const auto pixel =
				image.pixels.begin() +
				4 * (std::ptrdiff_t(image.width) * (fromBottom ? image.height - 1 - row : row) +
						(fromRight ? image.width - 1 - column : column));
			result.pixels.insert(result.pixels.end(), pixel, pixel + 4);
		}
	}
	return result;
}
