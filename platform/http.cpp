/*
 * Holds what the kinds of Http share: taking the host from a URL, finding headers, cancelling, and
 * gathering events into one answer. Fetch is Send with the handlers from Collect, which calls done
 * once the end arrives.
 */
#include "platform/http.h"

#include "platform/text.h"

std::string_view HostOf(std::string_view url) {
	const std::size_t scheme = url.find("://");
	if (scheme == url.npos) return {};
	std::string_view host = url.substr(scheme + 3);
	host = host.substr(0, host.find_first_of("/?#"));
	if (const std::size_t user = host.rfind('@'); user != host.npos) host.remove_prefix(user + 1);
	// An IPv6 address has colons of its own, so it is cut at the bracket, which stays: "[::1]:80"
	// gives "[::1]". Without a closing bracket, npos + 1 is 0 and the host is empty.
	if (host.starts_with('[')) return host.substr(0, host.find(']') + 1);
	return host.substr(0, host.find(':'));
}

std::optional<std::string> HttpHeaders::Get(std::string_view name) const {
	const std::string wanted = Lower(name);
	for (const auto& [key, value] : *this) {
		if (Lower(key) == wanted) return value;
	}
	return {};
}

HttpTransfer& HttpTransfer::operator=(HttpTransfer&& other) noexcept {
	if (this == &other) return *this;
	// The request held so far ends before the other one is taken over.
	Cancel();
	cancel = std::exchange(other.cancel, {});
	return *this;
}

void HttpTransfer::Cancel() {
	// Emptied before the call, so a second Cancel, even from within it, does nothing.
	if (const Fn call = std::exchange(cancel, {})) call();
}

HttpEvents Http::Collect(std::function<void(HttpAnswer)> done) {
	// Shared by the three handlers, and alive as long as one of them is.
	const auto answer = std::make_shared<HttpAnswer>();
	HttpEvents events;
	events.onHead = [answer](const HttpHead& head) {
		answer->head = head;
		// A further head follows a redirect or retry, and the body gathered before it doesn't
		// belong to the answer.
		answer->body.clear();
	};
	events.onData = [answer](
						ByteView data) { answer->body.insert(answer->body.end(), data.begin(), data.end()); };
	events.onEnd = [answer, done = std::move(done)](std::optional<Error> error) {
		answer->error = std::move(error);
		done(std::move(*answer));
	};
	return events;
}

HttpTransfer Http::Fetch(HttpRequest request, std::function<void(HttpAnswer)> done, Loop& loop) {
	return Send(std::move(request), Collect(std::move(done)), loop);
}

HttpTransfer Http::Fetch(HttpRequest request, std::function<void(HttpAnswer)> done, SendingProgress onSent) {
	HttpEvents events = Collect(std::move(done));
	events.onSent = std::move(onSent);
	return Send(std::move(request), std::move(events));
}
