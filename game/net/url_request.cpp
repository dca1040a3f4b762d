/*
 * Sends HTTP requests one after another and tells them how they ended. Send fixes the address and
 * puts the request into one of three waiting lists; Pump starts the next whenever none is current,
 * and End passes the answer, or null after a time-out, to Finish. Background requests run beside
 * the current one and never reach Finish. A URLRequest must belong to a shared_ptr, because the
 * queue takes it through shared_from_this.
 */
#include "game/net/url_request.h"

#include "game/core/watchdog.h"
#include "game/data/signing.h"
#include "platform/log.h"
#include "platform/platform.h"

#include <fmt/format.h>

URLRequest::URLRequest(std::string baseUrl, Callback onSuccess, Callback onFailure, Fn onWaiting)
	: baseUrl(std::move(baseUrl)), onSuccess(std::move(onSuccess)), onFailure(std::move(onFailure)),
	  onWaiting(std::move(onWaiting)) {}

URLRequest& URLRequest::SetPostData(Params newQuery, Params newForm) {
	query = std::move(newQuery);
	form = std::move(newForm);
	return *this;
}

void URLRequest::Send(int newWaitMode, int newTimeoutMs) {
	waitMode = newWaitMode;
	timeoutMs = newTimeoutMs;
	++attempts;
	url = query.empty() ? baseUrl : baseUrl + "?" + signing::BuildQuery(query);
	Watchdog::Log("send " + url);

	Platform& platform = RequestQueue::Instance().platform;
	// Taken before queueing, so the recorded times include the wait for earlier requests.
	started = platform.clock.Steady();
	// waitMode is in milliseconds here: 1000 calls onWaiting after one second, unless Finish or
	// Remove cancels it first.
	if (onWaiting && !IsQuiet() && !IsBackground()) {
		waiting = platform.loop.After(waitMode / 1000.0, onWaiting);
	}
	RequestQueue::Instance().Enqueue(shared_from_this());
}

void RequestTimes::Record(double ms) {
	++count;
	total += ms;
	last = ms;
	max = std::max(max, ms);
	// A negative min means that nothing was recorded yet; a plain minimum would stay negative
	// forever.
	min = min < 0 ? ms : std::min(min, ms);
}

void URLRequest::Finish(const HttpAnswer* answer) {
	waiting.Cancel();
	times.Record((RequestQueue::Instance().platform.clock.Steady() - started) * 1000);

	// Any status but 200 is a failure, other 2xx codes included.
	if (answer && !answer->error && answer->head.status == 200) {
		status = 200;
		text = answer->Text();
		responseHeaders = answer->head.headers;
		Watchdog::Log(fmt::format("answered after {:.0f} ms", times.last));
		if (onSuccess) onSuccess(*this);
		return;
	}

	status = -1;
	error = !answer         ? ""
			: answer->error ? answer->error->text
							: fmt::format("status {}", answer->head.status);
	Watchdog::Log(fmt::format("failed after {:.0f} ms: {}", times.last, error.empty() ? "time-out" : error));
	// In this mode the first failure is not told but answered with a second try. Send raises
	// attempts, so the next one reaches onFailure.
	if (waitMode == -1 && attempts < 2)
		Send();
	else if (onFailure)
		onFailure(*this);
}

void RequestQueue::Enqueue(RequestPtr request) {
	// Pump searches the lists in this order: ordinary requests go before quiet ones, and those
	// before background ones.
	auto& list = waiting[request->IsBackground() ? 2 : request->IsQuiet() ? 1 : 0];
	// Compares with the newest waiting one, by baseUrl alone: a different query doesn't save it.
	// The dropped request gets no callback.
	if (request->IsBackground() && !list.empty() && list.back()->baseUrl == request->baseUrl) {
		Log("dropped a second " + request->baseUrl);
		return;
	}
	list.push_back(std::move(request));
	Pump();
}

// Ends a request without Finish, so neither onSuccess nor onFailure hears of it.
void RequestQueue::Remove(const RequestPtr& request) {
	request->waiting.Cancel();
	for (auto& list : waiting) std::erase(list, request);
	if (current != request) return;
	timeout.Cancel();
	transfer = {};
	current = nullptr;
	Pump();
}

void RequestQueue::Reset() {
	// The waiting ones go first, or removing the current one would start the next. Remove gets
	// copies, since it erases the very pointers it would otherwise refer to.
	for (auto& list : waiting)
		while (!list.empty()) Remove(RequestPtr(list.front()));
	if (current) Remove(RequestPtr(current));
}

void RequestQueue::Pump() {
	// A background request leaves current empty, so the loop goes on to the one after it.
	while (!current) {
		const auto list = std::ranges::find_if(waiting, [](const auto& list) { return !list.empty(); });
		if (list == waiting.end()) return;
		auto next = std::move(list->front());
		list->pop_front();
		Begin(std::move(next));
	}
}

void RequestQueue::Begin(RequestPtr request) {
	HttpRequest http;
	http.url = request->url;
	http.maxBytes = maxAnswer;
	http.silence = request->timeoutMs / 1000.0;
	if (!request->form.empty()) {
		http.method = "POST";
		http.body = ToBytes(signing::BuildQuery(request->form));
	}

	if (request->IsBackground()) {
		// The entry in unattended owns the transfer until the callback erases it; the callback
		// just holds a bare pointer to find it by.
		auto kept = std::make_shared<HttpTransfer>();
		unattended.push_back(kept);
		*kept = platform.http.Fetch(std::move(http), [this, kept = kept.get()](const HttpAnswer&) {
			std::erase_if(unattended, [kept](const auto& transfer) { return transfer.get() == kept; });
		});
		return;
	}

	current = std::move(request);
	// Of the whole transfer, on real time: a server that trickles must not hold up the others.
	timeout = platform.loop.After(current->timeoutMs / 1000.0, [this] { End(nullptr); });
	constexpr std::size_t much = 50'000;
	// Measured before http is moved away. Progress is reported from 50,000 bytes on, not at
	// 49,999.
	const bool isMuch = http.body.size() >= much;
	transfer = platform.http.Fetch(
		std::move(http), [this](const HttpAnswer& answer) { End(&answer); },
		isMuch ? current->onSent : SendingProgress());
}

// The next transfer starts before the outcome of this one is told.
void RequestQueue::End(const HttpAnswer* answer) {
	// Pump may fill current and transfer again, so both are moved out first. The old transfer
	// lives on in finished until Finish has read the answer.
	const RequestPtr request = std::move(current);
	const HttpTransfer finished = std::move(transfer);
	timeout.Cancel();
	current = nullptr;
	Pump();
	request->Finish(answer);
}
