/*
 * Runs HTTP transfers on one network thread around a libcurl multi handle and posts their events
 * to the loop that each caller names. Send queues a transfer and wakes the thread; Run checks and
 * begins it, libcurl calls back with headers, body and progress, and End reports the outcome.
 * Sweep ends those that were cancelled or fell silent. The caller's callbacks live in a Receiver,
 * which leaves the transfer with its last event or on cancelling, so nothing is delivered
 * afterwards.
 */
#include "platform/curl_http.h"

#include "platform/files.h"
#include "platform/network.h"
#include "platform/text.h"

#include <algorithm>
#include <atomic>
#include <curl/curl.h>
#include <fmt/format.h>

namespace {

// Negative, to stay apart from libcurl's codes, which start at 0; End and ErrorOf take both in one
// int.
constexpr int stoppedResult = -1, silentResult = -2, badUrlResult = -3, badSchemeResult = -4,
			  notSavedResult = -5;

bool HasControls(std::string_view text) {
	// Unsigned, or the bytes of UTF-8 from 0x80 up would count as negative and thus as controls.
	return std::ranges::any_of(text, [](unsigned char c) { return c < 0x20 || c == 0x7f; });
}

// What the library would accept, and send somewhere else than meant.
int Check(const HttpRequest& request) {
	if (request.url.empty() || HasControls(request.url) || request.url.find(' ') != request.url.npos)
		return badUrlResult;
	// Without "://" the whole address is taken for the scheme and refused.
	const std::string scheme = Lower(std::string_view(request.url).substr(0, request.url.find("://")));
	if (scheme != "http" && scheme != "https") return badSchemeResult;
	if (HostOf(request.url).empty() || request.method.empty() || HasControls(request.method))
		return badUrlResult;
	for (const auto& [name, value] : request.headers) {
		// A line break would start another header, and a colon in the name would move the start of
		// the value.
		if (name.empty() || name.find(':') != name.npos || HasControls(name) || HasControls(value))
			return badUrlResult;
	}
	return CURLE_OK;
}

// The callbacks of one request. Posted events share ownership, so it lives until the last of them
// is done; the count covers it for that time.
struct Receiver {
	Receiver(HttpEvents events, std::shared_ptr<std::atomic<int>> count)
		: events(std::move(events)), count(std::move(count)) {
		++*this->count;
	}
	~Receiver() { --*count; }

	const HttpEvents events;
	const std::shared_ptr<std::atomic<int>> count; // of all receivers
	std::atomic<bool> cancelled = false;
};

} // namespace

// Shared by the caller's handle, which can cancel it, and the network thread, which does the work.
// The mutex guards only the receiver.
struct CurlHttp::Transfer {
	Transfer(HttpRequest request, std::shared_ptr<Receiver> to, Loop& loop)
		: request(std::move(request)), receiver(std::move(to)), loop(loop),
		  wantsData(receiver->events.onData), wantsSent(receiver->events.onSent) {}
	~Transfer() {
		// Goes before the header list, which libcurl uses without copying.
		curl_easy_cleanup(easy);
		curl_slist_free_all(headers);
	}

	// After this neither the receiver nor its loop is touched from here.
	void Cancel() {
		// Stops events that are already posted, even when DeliverEnd has moved the receiver away.
		if (const auto called = posted.lock()) called->cancelled = true;
		std::scoped_lock lock(mutex);
		receiver.reset();
	}
	bool IsCancelled() {
		std::scoped_lock lock(mutex);
		return !receiver;
	}

	template <class Call> void Deliver(Call call) {
		std::scoped_lock lock(mutex);
		if (receiver) Post(receiver, std::move(call));
	}
	// Moves the receiver out, so the end is posted at most once and no event can follow it.
	// IsCancelled is true from then on as well.
	void DeliverEnd(std::optional<Error> error) {
		std::scoped_lock lock(mutex);
		if (!receiver) return;
		// The receiver must die on its own loop.
		Post(std::move(receiver), [error = std::move(error)](const HttpEvents& events) {
			if (events.onEnd) events.onEnd(error);
		});
	}
	template <class Call> void Post(std::shared_ptr<Receiver> to, Call call) {
		loop.Post([to = std::move(to), call = std::move(call)] {
			// Looked at on the loop, right before the call, to drop what was posted before Cancel.
			if (!to->cancelled) call(to->events);
		});
	}

	// Made at the first piece of a body or, when there was none, by End, so that an empty answer
	// is kept too.
	NewFile& File() {
		if (!file) file = std::make_unique<NewFile>(request.saveTo);
		return *file;
	}
	bool IsSuccess() const { return head.status >= 200 && head.status < 300; }

	HttpRequest request;
	std::mutex mutex;
	std::shared_ptr<Receiver> receiver; // until the end is on its way
	// Initialised from receiver, so it must be declared after it. Being weak, it doesn't prolong
	// the receiver's life.
	const std::weak_ptr<Receiver> posted = receiver;
	Loop& loop;
	// Copied from the events, because the receiver may be gone when the network thread asks.
	const bool wantsData, wantsSent;

	// The rest belongs to the network thread.
	CURL* easy = nullptr;
	curl_slist* headers = nullptr;
	HttpHead head;
	bool inHead = false;
	std::size_t received = 0;
	curl_off_t moved = 0, sent = 0;
	double lastSign = 0; // of life
	int refusal = 0;     // why a callback stopped the transfer
	std::unique_ptr<NewFile> file;
	const Clock* clock = nullptr;

	static std::size_t OnHeader(char* data, std::size_t, std::size_t size, void* self);
	static std::size_t OnBody(char* data, std::size_t, std::size_t size, void* self);
	static int OnProgress(void* self, curl_off_t, curl_off_t down, curl_off_t total, curl_off_t up);
};

// Gets one header line per call, with its line break; an empty line ends the head.
std::size_t CurlHttp::Transfer::OnHeader(char* data, std::size_t, std::size_t size, void* self) {
	auto& transfer = *static_cast<Transfer*>(self);
	transfer.lastSign = transfer.clock->Steady();
	std::string_view line(data, size);
	while (!line.empty() && (line.back() == '\r' || line.back() == '\n')) line.remove_suffix(1);

	// Redirects and interim answers each bring a status line of their own. Starting over keeps
	// their headers out of the next head.
	if (line.starts_with("HTTP/")) {
		transfer.head = {};
		transfer.inHead = true;
		return size;
	}
	if (!transfer.inHead) return size; // trailers
	if (const std::size_t colon = line.find(':'); colon != line.npos) {
		const std::size_t value = line.find_first_not_of(" \t", colon + 1);
		transfer.head.headers.emplace_back(
			line.substr(0, colon), value == line.npos ? std::string_view() : line.substr(value));
	}
	if (!line.empty()) return size;

	transfer.inHead = false;
	long status = 0;
	const char* url = nullptr;
	curl_easy_getinfo(transfer.easy, CURLINFO_RESPONSE_CODE, &status);
	curl_easy_getinfo(transfer.easy, CURLINFO_EFFECTIVE_URL, &url);
	transfer.head.status = int(status);
	transfer.head.url = url ? url : "";
	// An interim answer such as 100 is followed by the real one. The head of a redirect does pass,
	// so onHead may be called more than once.
	if (status < 200) return size;
	transfer.Deliver([head = transfer.head](const HttpEvents& events) {
		if (events.onHead) events.onHead(head);
	});
	return size;
}

// Returning 0 for a piece makes libcurl stop with a general write error; refusal keeps the real
// reason for End.
std::size_t CurlHttp::Transfer::OnBody(char* data, std::size_t, std::size_t size, void* self) {
	auto& transfer = *static_cast<Transfer*>(self);
	transfer.lastSign = transfer.clock->Steady();
	transfer.received += size;
	// Counted here as well, since a server need not announce a length. With a limit of 100, pieces
	// of 60 and 40 pass and one more byte stops the transfer.
	if (transfer.received > transfer.request.maxBytes) {
		transfer.refusal = CURLE_FILESIZE_EXCEEDED;
		return 0;
	}
	// The body of an error answer isn't saved, but onData still gets it.
	if (!transfer.request.saveTo.empty() && transfer.IsSuccess() &&
		!transfer.File().Write(AsBytes({data, size}))) {
		transfer.refusal = notSavedResult;
		return 0;
	}
	if (transfer.wantsData) {
		// Copied, as libcurl's buffer is valid only during this call.
		transfer.Deliver([piece = ToBytes({data, size})](const HttpEvents& events) { events.onData(piece); });
	}
	return size;
}

// libcurl passes the totals and amounts of the download first, then those of the upload, so total
// belongs to up.
int CurlHttp::Transfer::OnProgress(void* self, curl_off_t, curl_off_t down, curl_off_t total, curl_off_t up) {
	auto& transfer = *static_cast<Transfer*>(self);
	// Called even when nothing moves, so only a changed sum is a sign of life. Uploaded bytes
	// count, which keeps a long upload from seeming silent.
	if (std::exchange(transfer.moved, down + up) != down + up) transfer.lastSign = transfer.clock->Steady();
	if (std::exchange(transfer.sent, up) != up && up > 0 && transfer.wantsSent)
		transfer.Deliver([up, total](const HttpEvents& events) { events.onSent(up, total); });
	return 0;
}

// The comma makes sure that libcurl is initialised before the multi handle is created.
CurlHttp::CurlHttp(Loop& main, const Clock& clock, const Network& network)
	: Http(main), clock(clock), network(network),
	  multi((curl_global_init(CURL_GLOBAL_ALL), curl_multi_init())), thread("http", [this] { Run(); }) {}

CurlHttp::~CurlHttp() {
	// Joins the thread, which must be done with the multi handle before it is freed.
	Stop();
	curl_multi_cleanup(multi);
}

void CurlHttp::Stop() {
	{
		std::scoped_lock lock(mutex);
		stopped = true;
	}
	// The multi call that other threads may make; it ends the poll in Run, so that the flag is
	// seen at once.
	curl_multi_wakeup(multi);
	thread.Join();
}

HttpTransfer CurlHttp::Send(HttpRequest request, HttpEvents events, Loop& loop) {
	const auto transfer = std::make_shared<Transfer>(
		std::move(request), std::make_shared<Receiver>(std::move(events), receivers), loop);
	{
		// Run takes the queue and reads the flag under the same lock. A transfer is therefore
		// either in the last batch it takes or gets its error here; none is left without an end.
		std::scoped_lock lock(mutex);
		if (!stopped)
			added.push_back(transfer);
		else
			transfer->DeliverEnd(ErrorOf(*transfer, stoppedResult));
	}
	curl_multi_wakeup(multi);
	return HttpTransfer([transfer] { transfer->Cancel(); });
}

// Blocks the calling thread in a loop of its own until the end arrives, so it doesn't depend on
// another loop running.
HttpAnswer CurlHttp::SendAndWait(HttpRequest request) {
	Loop loop(clock);
	HttpAnswer answer;
	const HttpTransfer transfer = Send(std::move(request), Collect([&](HttpAnswer whole) {
		answer = std::move(whole);
		loop.Stop();
	}),
		loop);
	loop.Run();
	return answer;
}

void CurlHttp::Run() {
	bool goesOn = true;
	while (goesOn) {
		std::vector<std::shared_ptr<Transfer>> fresh;
		{
			std::scoped_lock lock(mutex);
			fresh.swap(added);
			goesOn = !stopped;
		}
		// Outside the lock, so that Send isn't held up meanwhile.
		for (const auto& transfer : fresh) {
			if (const int refusal = Check(transfer->request))
				transfer->DeliverEnd(ErrorOf(*transfer, refusal));
			else
				Begin(transfer);
		}
		int count = 0;
		curl_multi_perform(multi, &count);
		while (const CURLMsg* message = curl_multi_info_read(multi, &count)) {
			// The result is passed by value because the message is no longer valid once End
			// removes the handle.
			if (message->msg == CURLMSG_DONE) End(active.at(message->easy_handle), message->data.result);
		}
		Sweep();
		// With transfers under way, Sweep gets its turn at least about every 100 ms and notices
		// cancelling and silence. An idle thread can sleep longer, as Send and Stop wake it.
		if (goesOn) curl_multi_poll(multi, nullptr, 0, active.empty() ? 60'000 : 100, nullptr);
	}
	while (!active.empty()) End(active.begin()->second, stoppedResult);
}

void CurlHttp::Begin(const std::shared_ptr<Transfer>& transfer) {
	const HttpRequest& request = transfer->request;
	CURL* easy = transfer->easy = curl_easy_init();
	curl_slist*& headers = transfer->headers;
	// A name without a value removes the header, so libcurl doesn't hold a large body back to wait
	// for a 100 answer.
	headers = curl_slist_append(headers, "Expect:");
	// libcurl sends an empty header when it is written as "name;", while "name:" would remove it.
	for (const auto& [name, value] : request.headers)
		headers = curl_slist_append(headers, (value.empty() ? name + ";" : name + ": " + value).c_str());

	curl_easy_setopt(easy, CURLOPT_URL, request.url.c_str());
	curl_easy_setopt(easy, CURLOPT_HTTPHEADER, headers);
	curl_easy_setopt(easy, CURLOPT_PROTOCOLS_STR, "http,https");
	curl_easy_setopt(easy, CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
	curl_easy_setopt(easy, CURLOPT_FOLLOWLOCATION, 1L);
	curl_easy_setopt(easy, CURLOPT_MAXREDIRS, 20L);
	// Unless told otherwise, libcurl turns a POST into a GET on a 301, 302 or 303.
	curl_easy_setopt(easy, CURLOPT_POSTREDIR, request.postOnRedirect ? CURL_REDIR_POST_ALL : 0L);
	curl_easy_setopt(easy, CURLOPT_SUPPRESS_CONNECT_HEADERS, 1L);
	// Signals for timeouts would disturb a program with several threads.
	curl_easy_setopt(easy, CURLOPT_NOSIGNAL, 1L);
	curl_easy_setopt(easy, CURLOPT_QUICK_EXIT, 1L); // don't wait for name servers when cancelled
	curl_easy_setopt(easy, CURLOPT_MAXFILESIZE_LARGE, curl_off_t(request.maxBytes));
	// An empty text switches off proxies that the environment names, which couldn't reach this
	// machine's own servers.
	if (IsLoopback(HostOf(request.url))) curl_easy_setopt(easy, CURLOPT_PROXY, "");

	if (request.method == "HEAD") {
		curl_easy_setopt(easy, CURLOPT_NOBODY, 1L);
	} else if (request.method == "POST" || !request.body.empty()) {
		// The size is given because the body may contain zero bytes.
		curl_easy_setopt(easy, CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(request.body.size()));
		// Not copied by libcurl: the body stays in the request, which lives as long as the
		// transfer. An empty body needs "", since null would make libcurl ask a read callback for
		// data.
		curl_easy_setopt(easy, CURLOPT_POSTFIELDS, request.body.empty() ? "" : AsText(request.body).data());
		curl_easy_setopt(easy, CURLOPT_POST, 1L);
	}
	// Replaces just the method's name: a PUT with a body is set up as a POST above and sent as
	// PUT.
	if (request.method != "GET" && request.method != "HEAD" && request.method != "POST")
		curl_easy_setopt(easy, CURLOPT_CUSTOMREQUEST, request.method.c_str());

	curl_easy_setopt(easy, CURLOPT_HEADERFUNCTION, Transfer::OnHeader);
	curl_easy_setopt(easy, CURLOPT_HEADERDATA, transfer.get());
	curl_easy_setopt(easy, CURLOPT_WRITEFUNCTION, Transfer::OnBody);
	curl_easy_setopt(easy, CURLOPT_WRITEDATA, transfer.get());
	curl_easy_setopt(easy, CURLOPT_XFERINFOFUNCTION, Transfer::OnProgress);
	curl_easy_setopt(easy, CURLOPT_XFERINFODATA, transfer.get());
	curl_easy_setopt(easy, CURLOPT_NOPROGRESS, 0L);

	transfer->clock = &clock;
	// The silence counts from here, so a server that never answers is noticed too.
	transfer->lastSign = clock.Steady();
	// Keeps the transfer alive while libcurl holds plain pointers to it.
	active.emplace(easy, transfer);
	curl_multi_add_handle(multi, easy);
}

void CurlHttp::End(const std::shared_ptr<Transfer>& ended, int result) {
	// A copy, because the argument may refer to the very entry of active that is erased below.
	const std::shared_ptr<Transfer> transfer = ended;
	curl_multi_remove_handle(multi, transfer->easy);
	// Only silence is tried again: with timeoutRetries at 2 there are up to three attempts. What
	// the last one received is dropped, and adding the handle again starts the request anew.
	if (result == silentResult && transfer->request.timeoutRetries-- > 0) {
		transfer->file.reset();
		transfer->received = 0;
		transfer->moved = transfer->sent = 0;
		transfer->lastSign = clock.Steady();
		curl_multi_add_handle(multi, transfer->easy);
		return;
	}
	active.erase(transfer->easy);
	// Replaces the write error that libcurl reports when a callback stopped it.
	if (transfer->refusal != 0) result = transfer->refusal;
	const bool toKeep = result == CURLE_OK && !transfer->request.saveTo.empty() && transfer->IsSuccess();
	// Kept before the end is delivered, so that the receiver finds the file in place. A cancelled
	// transfer leaves none.
	if (toKeep && !transfer->IsCancelled() && !transfer->File().Keep()) result = notSavedResult;
	if (result == CURLE_OK)
		transfer->DeliverEnd({});
	else
		transfer->DeliverEnd(ErrorOf(*transfer, result));
}

void CurlHttp::Sweep() {
	const double now = clock.Steady();
	// Collected first, since End erases from active and would upset the loop over it.
	std::vector<std::shared_ptr<Transfer>> cancelled, silent;
	for (const auto& [easy, transfer] : active) {
		// Asked before the silence, so that a cancelled transfer isn't tried again.
		if (transfer->IsCancelled())
			cancelled.push_back(transfer);
		else if (now - transfer->lastSign > transfer->request.silence)
			silent.push_back(transfer);
	}
	for (const auto& transfer : cancelled) End(transfer, stoppedResult);
	for (const auto& transfer : silent) End(transfer, silentResult);
}

Error CurlHttp::ErrorOf(const Transfer& transfer, int result) const {
	// This machine's own servers answer without a network, so for them a failure is never put down
	// to being offline.
	const bool isOffline = network.Kind() == NetworkKind::None && !IsLoopback(HostOf(transfer.request.url));
	const auto error = [](HttpError::Code code, std::string text) {
		return Error{httpErrorDomain, code, text};
	};
	// The codes of our own come first, as libcurl has no text for them.
	switch (result) {
	case stoppedResult: return error(HttpError::Other, "The game is closing");
	case silentResult: return error(HttpError::TimedOut, "The server did not answer in time");
	case badSchemeResult: return error(HttpError::UnsupportedUrl, "The address is neither http nor https");
	case badUrlResult: return error(HttpError::BadUrl, "The address or a header is not valid");
	case notSavedResult:
		return error(
			HttpError::Other, fmt::format("{} could not be saved", transfer.request.saveTo.string()));
	}
	const std::string text = curl_easy_strerror(CURLcode(result));
	switch (result) {
	case CURLE_URL_MALFORMAT: return error(HttpError::BadUrl, text);
	case CURLE_UNSUPPORTED_PROTOCOL: return error(HttpError::UnsupportedUrl, text);
	case CURLE_OPERATION_TIMEDOUT: return error(HttpError::TimedOut, text);
	case CURLE_COULDNT_RESOLVE_HOST:
		return error(isOffline ? HttpError::NoNetwork : HttpError::HostNotFound, text);
	case CURLE_COULDNT_CONNECT:
		return error(isOffline ? HttpError::NoNetwork : HttpError::NotConnected, text);
	case CURLE_GOT_NOTHING:
	case CURLE_PARTIAL_FILE:
	case CURLE_SEND_ERROR:
	case CURLE_RECV_ERROR: return error(HttpError::ConnectionLost, text);
	case CURLE_TOO_MANY_REDIRECTS: return error(HttpError::TooManyRedirects, text);
	// Reached by OnBody's own count and by a length that the server announced.
	case CURLE_FILESIZE_EXCEEDED: return error(HttpError::TooLarge, text);
	case CURLE_SSL_CONNECT_ERROR: return error(HttpError::NotSecure, text);
	case CURLE_PEER_FAILED_VERIFICATION: return error(HttpError::BadCertificate, text);
	}
	return error(HttpError::Other, text);
}
