/*
 * Takes the first two bytes as cipher and compression, packs the rest as the body of a
 * ResponsePackage, and passes the encoded packet to Unpack; a body that comes out is read as a
 * CommonStrategy, where a TlvDecodeException is an accepted result.
 */
#include "publisher/analytics/packet.h"
#include "publisher/analytics/strategies.h"

using namespace analytics;

// The body of an answer, compressed, enciphered or neither.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
	if (size < 2) return 0;
	ResponsePackage package{.cipher = std::int8_t(data[0]), .compression = std::int8_t(data[1])};
	const ByteView body = std::as_bytes(std::span(data, size)).subspan(2);
	package.body.assign(body.begin(), body.end());
	UniPacket packet;
	packet.servant = packet.function = "x";
	packet.Put("detail", package);
	const auto answer = Unpack(packet.Encode(), "anaRsp01");
	if (!answer.value) return 0;
	try {
		FromTlv<CommonStrategy>(answer.value->body);
	} catch (const TlvDecodeException&) {}
	return 0;
}
