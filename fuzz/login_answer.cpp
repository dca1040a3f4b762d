#include "publisher/account/open_api.h"
#include "publisher/account/request.h"

using namespace account;

// What the ZQ app may leave on the board for the game, and what a server may answer.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
	const ByteView bytes = std::as_bytes(std::span(data, size));
	for (const int command : {0, 1}) ReadAppAnswer(command, bytes, 0);
	APIResponse response;
	response.jsonResponse = ParseJsonResponse(bytes).value.value_or(nullptr);
	Explain(response);
	return 0;
}
