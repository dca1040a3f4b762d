/*
 * Packs and unpacks bytes in memory with zlib. Gzip and Gunzip each set up a stream, let RunAll
 * drive it piece by piece into the output, and free it again; the last result tells Gunzip how the
 * stream ended.
 */
#include "platform/gzip.h"

#include <array>
#include <new>
#include <zlib.h>

namespace {

// zlib's largest window is 15; adding 16 selects the gzip format, and adding 32 recognises gzip or
// zlib by the header.
constexpr int gzipWindow = 31, eitherWindow = 47, usualMemory = 8;

// Runs the stream to its end in fixed steps; the last result.
int RunAll(
	z_stream& stream, ByteView data, Bytes& out, std::size_t limit, int (*step)(z_stream*, int), int flush) {
	stream.next_in = reinterpret_cast<Bytef*>(const_cast<std::byte*>(data.data()));
	stream.avail_in = uInt(data.size());
	std::array<std::byte, 16 << 10> piece;
	int result = Z_OK;
	// The limit is checked between pieces, so the output passes it by at most one piece of 16 KB.
	while (result == Z_OK && out.size() <= limit) {
		stream.next_out = reinterpret_cast<Bytef*>(piece.data());
		stream.avail_out = uInt(piece.size());
		result = step(&stream, flush);
		out.insert(out.end(), piece.begin(), piece.end() - stream.avail_out);
	}
	return result;
}

} // namespace

Bytes Gzip(ByteView data) {
	Bytes out;
	if (data.empty()) return out;
	z_stream stream{};
	if (deflateInit2(
			&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, gzipWindow, usualMemory, Z_DEFAULT_STRATEGY) != Z_OK)
		throw std::bad_alloc();
	RunAll(stream, data, out, out.max_size(), deflate, Z_FINISH);
	deflateEnd(&stream);
	return out;
}

std::optional<Bytes> Gunzip(ByteView data, std::size_t limit) {
	Bytes out;
	if (data.empty()) return out;
	z_stream stream{};
	if (inflateInit2(&stream, eitherWindow) != Z_OK) throw std::bad_alloc();
	const int result = RunAll(stream, data, out, limit, inflate, Z_NO_FLUSH);
	inflateEnd(&stream);
	// Z_BUF_ERROR means that the input ran out before the end of the stream, and what was unpacked
	// so far is kept. Other errors, such as a wrong header, give none.
	if (out.size() > limit || (result != Z_STREAM_END && result != Z_BUF_ERROR)) return {};
	return out;
}
