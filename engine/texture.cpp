/*
 * Holds the pixels of pictures for the graphics card, and can free and restore those that came
 * from a PNG. Such a picture is first unpacked on another thread; Pixels collects the result, Pack
 * frees it, and Pixels then unpacks again on the caller's thread. Before they are freed, a coarse
 * map of what is visible is taken, so that IsVisible can answer without them. Writes go straight
 * to the pixels and widen one range of dirty rows.
 */
#include "engine/texture.h"

#include "engine/graphics.h"
#include "platform/log.h"

#include <algorithm>

namespace {

// Colours multiplied by alpha and rounded, two channels at once.
std::uint32_t Multiplied(std::uint32_t pixel) {
	constexpr std::uint32_t channels = 0x00ff00ff, half = 0x00800080;
	const std::uint32_t alpha = pixel >> 24;
	// A product is at most 255 * 255 + 128 = 65153, which fits in 16 bits, so neither channel
	// spills into the other.
	std::uint32_t redBlue = (pixel & channels) * alpha + half;
	// The alpha channel is replaced by 255, so that it comes out as alpha itself and not its
	// square.
	std::uint32_t greenAlpha = ((pixel >> 8 & 255) | 255 << 16) * alpha + half;
	// Divides by 255 with rounding: 200 at alpha 128 gives 25728, then 25728 + 100 = 25828, and
	// 25828 >> 8 is 100.
	redBlue = (redBlue + (redBlue >> 8 & channels)) >> 8 & channels;
	greenAlpha = (greenAlpha + (greenAlpha >> 8 & channels)) >> 8 & channels;
	return redBlue | greenAlpha << 8;
}

// Rows from the bottom, colours multiplied by alpha.
std::vector<std::uint8_t> ForDrawing(Image image) {
	std::vector<std::uint8_t> pixels = std::move(image.pixels);
	const auto pitch = std::ptrdiff_t(image.width) * 4;
	for (int y = 0; y < image.height / 2; ++y) {
		const auto row = pixels.begin() + pitch * y;
		std::swap_ranges(row, row + pitch, pixels.end() - pitch * (y + 1));
	}
	const std::span all(reinterpret_cast<std::uint32_t*>(pixels.data()), pixels.size() / 4);
	std::ranges::transform(all, all.begin(), Multiplied);
	return pixels;
}

std::vector<std::uint8_t> Unpack(std::shared_ptr<const Bytes> png) {
	if (auto image = DecodeImage(*png)) return ForDrawing(std::move(*image));
	Log("A picture is damaged and can't be seen");
	return {};
}

} // namespace

Texture::Texture(int width, int height)
	: width(width), height(height), pixels(std::size_t(width) * height * 4), endDirty(height) {}

Texture::Texture(Image image)
	: width(image.width), height(image.height), pixels(ForDrawing(std::move(image))), smooth(true),
	  endDirty(height) {}

// The worker shares the packed bytes, and the member that holds them is declared before the
// future, so they are there when it starts.
Texture::Texture(ImageSize size, Bytes bytes)
	: width(size.width), height(size.height), png(std::make_shared<Bytes>(std::move(bytes))),
	  unpacking(std::async(std::launch::async, Unpack, png)), smooth(true), endDirty(height) {}

bool Texture::IsReady() {
	return !unpacking.valid() || unpacking.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
}

const std::vector<std::uint8_t>& Texture::Pixels() {
	const bool isPacked = png && pixels.empty();
	if (!isPacked) return pixels;
	// Taking the result leaves the future invalid, so after a Pack the picture is unpacked on the
	// spot.
	pixels = unpacking.valid() ? unpacking.get() : Unpack(png);
	pixels.resize(std::size_t(width) * height * 4); // clear if it was damaged
	return pixels;
}

void Texture::Pack() {
	if (!png || pixels.empty()) return;
	// Has to come before the pixels go, as it reads them.
	FindVisible();
	pixels = std::vector<std::uint8_t>();
}

// A few pixels of each part tell.
void Texture::FindVisible() {
	constexpr int probes = 4;
	for (int y = 0; y < parts * probes; ++y) {
		for (int x = 0; x < parts * probes; ++x) {
			// Probes the middle of each of 128 steps a side, 16 to a part: at a width of 256 the
			// columns are 1, 3, 5 and so on to 255.
			const int column = (2 * x + 1) * width / (2 * parts * probes),
					  row = (2 * y + 1) * height / (2 * parts * probes);
			if (pixels[(std::size_t(row) * width + column) * 4 + 3] > 0)
				visible.set(std::size_t(y / probes * parts + x / probes));
		}
	}
}

bool Texture::IsVisible(const Rect& area) {
	if (visible.none() && !pixels.empty()) FindVisible();
	// An empty map means that nothing is known yet or that no probe hit anything; both count as
	// doubt.
	if (visible.none()) return true;
	const auto part = [](float share) { return std::clamp(int(share * parts), 0, parts - 1); };
	for (int y = part(area.y); y <= part(area.y + area.height); ++y)
		for (int x = part(area.x); x <= part(area.x + area.width); ++x)
			if (visible[std::size_t(y * parts + x)]) return true;
	return false;
}

Texture::~Texture() {
	if (handle) Graphics::Free(handle, context);
}

void Texture::WriteOpacity(int x, int y, int columns, int rows, const std::uint8_t* opacity, int pitch) {
	for (int row = 0; row < rows; ++row) {
		// Rows are stored from the bottom: with y at 10 and 4 rows, the first goes to row 13 and
		// the last to 10.
		auto* target = &pixels[(std::size_t(y + rows - 1 - row) * width + x) * 4];
		for (int column = 0; column < columns; ++column) {
			std::fill_n(target + column * 4, 4, opacity[row * pitch + column]);
		}
	}
	SetDirty(y, y + rows);
}

void Texture::WriteRows(int top, int bottom, const std::uint32_t* picture) {
	for (int row = top; row < bottom; ++row) {
		const std::span from(picture + std::size_t(row) * width, std::size_t(width));
		auto* target = reinterpret_cast<std::uint32_t*>(&pixels[std::size_t(height - 1 - row) * width * 4]);
		std::ranges::transform(from, target, [](std::uint32_t pixel) {
			// Swaps red and blue and sets alpha to 255, so there is nothing to multiply.
			return 0xff000000 | (pixel & 0xff00) | (pixel >> 16 & 0xff) | (pixel & 0xff) << 16;
		});
	}
	SetDirty(height - bottom, height - top);
}

void Texture::SetDirty(int first, int end) {
	const bool clean = firstDirty == endDirty;
	// One range covers all writes, with the rows between: 2 to 4 and 10 to 12 become 2 to 12. A
	// clean one starts afresh, or its old bounds would be drawn in.
	firstDirty = clean ? first : std::min(firstDirty, first);
	endDirty = clean ? end : std::max(endDirty, end);
}
