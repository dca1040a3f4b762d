/*
 * Reads the input as one of nine record types, chosen by the first byte, and checks that what was
 * read survives being written and read again. The kinds table also gives the mutator a default
 * record of each type to start from, so its order ties the first byte to a type in both places.
 */
#include "publisher/analytics/crash_report.h"
#include "publisher/analytics/event_module.h"
#include "publisher/analytics/speed.h"
#include "publisher/analytics/strategies.h"

#include <algorithm>

using namespace analytics;

extern "C" std::size_t LLVMFuzzerMutate(std::uint8_t* data, std::size_t size, std::size_t limit);

// Whatever can be read is written again, and must then read as the same.
template <class Record> static void Read(ByteView bytes) {
	Bytes written;
	try {
		written = ToTlv(FromTlv<Record>(bytes));
	} catch (const TlvDecodeException&) {
		return;
	}
	// Outside the try on purpose: refusing the input is fine, but an exception over our own output
	// must end the run.
	if (ToTlv(FromTlv<Record>(written)) != written) __builtin_trap();
}

template <class Record> static Bytes Write() { return ToTlv(Record()); }

struct Kind {
	void (*read)(ByteView);
	Bytes (*write)();
};
template <class... Records> static constexpr Kind kinds[] = {{Read<Records>, Write<Records>}...};
static constexpr auto& all = kinds<CommonStrategy, EventStrategy, SpeedTargets, MixedPackage, Event, IpResult,
	PageResult, Crash, CrashContext>;

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
	if (size > 0) all[data[0] % std::size(all)].read(std::as_bytes(std::span(data, size)).subspan(1));
	return 0;
}

// Now and then it begins anew with something that is right.
extern "C" std::size_t LLVMFuzzerCustomMutator(
	std::uint8_t* data, std::size_t size, std::size_t limit, unsigned seed) {
	if (seed % 1000 != 0) return LLVMFuzzerMutate(data, size, limit);
	// Seed 12000 gives 12 % 9 = 3, which is MixedPackage.
	const auto kind = std::uint8_t(seed / 1000 % std::size(all));
	const Bytes right = all[kind].write();
	if (right.size() >= limit) return size;
	data[0] = kind;
	std::ranges::transform(right, data + 1, [](std::byte byte) { return std::uint8_t(byte); });
	return right.size() + 1;
}
