#include "platform/text.h"
#include "publisher/pay/wire.h"

using namespace pay;

// What a payment server answers to each kind of request, and the messages that it enciphers.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
	static const APGlobalInfoManager settings{Application(Json::object())};
	if (size < 2) return 0;
	const auto info = std::make_shared<RequestInfo>();
	info->requestKey = RequestKey(data[0] % 6);
	const ByteView body = std::as_bytes(std::span(data, size)).subspan(2);
	ReadAnswer(info, data[1] * 4, body, settings);

	info->requestKey = RequestKey::ChangeKey;
	const std::string message = EncipherMessage(std::string(AsText(body)), settings.appBaseKey);
	ReadAnswer(info, 200, AsBytes(WriteJson({{"key_info", message}, {"key_info_len", data[1]}})), settings);
	return 0;
}
