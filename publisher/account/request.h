#pragma once

#include "publisher/account/tools.h"

#include <functional>

namespace account {

// Adds the texts among the parameters as a query, with escaped values.
std::string SerializeURL(const std::string& url, const Params&);

inline constexpr const char* answerErrorDomain = "vantrelErrDomain";

struct RequestEvents {
	Fn onLoading;                                                  // first of all
	std::function<void(const HttpHead&)> onHead;                   // again after each redirect
	std::function<void(int sent, int total, int expected)> onSent; // every quarter of a second of a POST
	std::function<void(ByteView)> onRaw;                           // the whole answer, before it is read
	// Then one of these. An answer may itself be an error, in answerErrorDomain. What isn't JSON is null.
	std::function<void(const Error&)> onError;
	std::function<void(const Json&, ByteView)> onLoad;
};

// One request to a server of the open SDK. It is cancelled when this dies.
class VantrelRequest {
public:
	VantrelRequest(Platform&, std::string url, std::string httpMethod, Params, RequestEvents);
	VantrelRequest(const VantrelRequest&) = delete;

	void Connect();
	void Cancel(); // no event comes any more
	bool Loading() const { return isLoading; }

	const std::string url; // without what a GET adds

private:
	HttpRequest Make() const;
	void HandleEnd(std::optional<Error>);
	void UpdateStatus();

	Platform& platform;
	const std::string httpMethod;
	const Params params;
	const RequestEvents events;
	Bytes responseText;
	std::int64_t written = 0, lastWritten = 0, expected = 0;
	bool isLoading = false;
	Timer statusTimer;
	HttpTransfer connection;
};

// An answer's value, none when it isn't JSON, or the error that it tells.
Result<Json> ParseJsonResponse(ByteView);
std::string AnswerText(ByteView); // from UTF-8 or GB 18030

} // namespace account
