#pragma once

#include "platform/basics.h"

#include <cstdint>
#include <filesystem>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

class Loop;

// What HttpAnswer and HttpEvents report, in this domain. A status such as 404 is an answer, never an error.
inline constexpr const char* httpErrorDomain = "NSURLErrorDomain";
namespace HttpError {
enum Code {
	Other = -1,
	BadUrl = -1000,
	TimedOut = -1001,
	UnsupportedUrl = -1002,
	HostNotFound = -1003,
	NotConnected = -1004,
	ConnectionLost = -1005,
	TooManyRedirects = -1007,
	NoNetwork = -1009,
	TooLarge = -1103,
	NotSecure = -1200,
	BadCertificate = -1202,
};
}

// Without user and port; empty when the URL names none.
std::string_view HostOf(std::string_view url);

struct HttpHeaders : std::vector<std::pair<std::string, std::string>> {
	using vector::vector;
	// Names compare without case; none when absent.
	std::optional<std::string> Get(std::string_view name) const;
};

struct HttpRequest {
	std::string url, method = "GET";
	HttpHeaders headers;
	Bytes body;          // a POST without "Content-Type" is sent as a form
	double silence = 60; // seconds without a byte in either direction until it times out
	int timeoutRetries = 0;
	bool postOnRedirect = false; // else 301 to 303 turn POST into GET
	std::size_t maxBytes = 64 << 20;
	std::filesystem::path saveTo; // a successful answer's body goes to this file, once it is complete
};

struct HttpHead {
	int status = 0;
	std::string url; // after redirects
	HttpHeaders headers;
};

using SendingProgress = std::function<void(std::int64_t sent, std::int64_t total)>;

struct HttpEvents {
	std::function<void(const HttpHead&)> onHead; // again after a redirect or retry: drop what came before
	std::function<void(ByteView)> onData;
	SendingProgress onSent;
	std::function<void(std::optional<Error>)> onEnd; // exactly once, unless cancelled
};

struct HttpAnswer {
	std::optional<Error> error;
	HttpHead head;
	Bytes body;
	std::string_view Text() const { return AsText(body); }
};

// A request under way; it is cancelled when this dies, and then no event comes any more.
class HttpTransfer {
public:
	HttpTransfer() = default;
	explicit HttpTransfer(Fn cancel) : cancel(std::move(cancel)) {}
	HttpTransfer(HttpTransfer&& other) noexcept : cancel(std::exchange(other.cancel, {})) {}
	HttpTransfer& operator=(HttpTransfer&& other) noexcept;
	~HttpTransfer() { Cancel(); }
	void Cancel();

private:
	Fn cancel;
};

class Http {
public:
	explicit Http(Loop& main) : main(main) {}
	virtual ~Http() = default;

	// Events arrive on the main loop, or on the given one.
	[[nodiscard]] HttpTransfer Send(HttpRequest request, HttpEvents events) {
		return Send(std::move(request), std::move(events), main);
	}
	[[nodiscard]] virtual HttpTransfer Send(HttpRequest, HttpEvents, Loop&) = 0;

	// The whole answer at once, on the main loop or the given one.
	[[nodiscard]] HttpTransfer Fetch(HttpRequest request, std::function<void(HttpAnswer)> done) {
		return Fetch(std::move(request), std::move(done), main);
	}
	[[nodiscard]] HttpTransfer Fetch(HttpRequest, std::function<void(HttpAnswer)> done, Loop&);
	[[nodiscard]] HttpTransfer Fetch(HttpRequest, std::function<void(HttpAnswer)> done, SendingProgress);

	// Blocks: for workers only.
	virtual HttpAnswer SendAndWait(HttpRequest) = 0;

	// While an end is still to come, on whatever loop.
	virtual bool IsBusy() const = 0;

protected:
	static HttpEvents Collect(std::function<void(HttpAnswer)> done);

	Loop& main;
};
