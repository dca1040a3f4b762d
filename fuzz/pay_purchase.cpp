#include "platform/text.h"
#include "publisher/pay/persistence.h"

using namespace pay;

// A stored purchase: its text, and the entry around it. What can be read is written again as it was.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
	static const PayIAPInfoPersistence store("/nowhere", "vn4k8t2m6q1x9c3z");
	const ByteView bytes = std::as_bytes(std::span(data, size));
	store.FromTag(ToBase64(bytes));
	if (const Record record = ResolveByString(AsText(bytes))) {
		const Record again = store.FromTag(store.ToTag(*record));
		if (!again || PurchaseText(*again) != PurchaseText(*record)) __builtin_trap();
	}
	return 0;
}
