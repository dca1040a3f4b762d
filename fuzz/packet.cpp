/*
 * Decodes the input as a UniPacket and reads its "detail" entry, taking a std::runtime_error as an
 * ordinary refusal.
 */
#include "publisher/analytics/packet.h"

using namespace analytics;

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
	try {
		UniPacket packet;
		packet.Decode(std::as_bytes(std::span(data, size)));
		packet.Get<ResponsePackage>("detail");
	} catch (const std::runtime_error&) {}
	return 0;
}
