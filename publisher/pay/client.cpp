/*
 * Posts records to the payment server and signals how each request ended. Send files each exchange
 * in running under a new number; Finish and PauseRequest both take it out through End. Queued
 * redeliveries go one at a time: End drops the head of the queue and sends the next one before the
 * ended one is reported.
 */
#include "publisher/pay/client.h"

#include "platform/text.h"

#include <algorithm>
#include <cstdio>
#include <fmt/format.h>

namespace pay {

HttpClientHelper::HttpClientHelper(Platform& platform, const APGlobalInfoManager& settings)
	: platform(platform), settings(settings) {}

// To the console alone: other lines of the log are uploaded.
void HttpClientHelper::AppleLog(const std::string& text) {
	if (settings.isPrintLog) fmt::print(stderr, "ApplePay Log : {}\n", text);
	logged.Raise(text);
}

void HttpClientHelper::StartRequest(Record info) { Send(std::move(info), false); }

void HttpClientHelper::StartFailureProvide(Record info) {
	// The head stays in the queue while its request runs, so a purchase under way is recognised as
	// a duplicate too.
	if (std::ranges::any_of(queue, [&](const Record& each) { return each->IsEqual(*info); })) return;
	queue.push_back(info);
	// With more than one in the queue, End sends this one when its turn comes.
	if (queue.size() == 1) Send(std::move(info), true);
}

void HttpClientHelper::Send(Record info, bool isQueued) {
	// The record remembers the key it was sent with, so that a refusal can later be matched with
	// the key then in force.
	info->payKey = settings.appPayKey;
	HttpRequest request{.url = info->url, .method = "POST"};
	request.headers = {{"Content-Type", "application/x-www-form-urlencoded"}, {"Connection", "close"}};
	request.body = ToBytes(WriteBody(*info, settings, std::int64_t(platform.clock.Now())));
	request.silence = 30;
	request.timeoutRetries = 3;

	const int number = ++lastNumber;
	Running& place = running[number] = {info, isQueued, {}};
	place.transfer = platform.http.Fetch(
		std::move(request), [this, number](const HttpAnswer& answer) { Finish(number, answer); });
	ready.Raise(std::move(info));
}

HttpClientHelper::Running HttpClientHelper::End(int number) {
	// The number must still be in running, as an empty node has no mapped value.
	Running ended = std::move(running.extract(number).mapped());
	if (ended.isQueued) {
		queue.pop_front();
		if (!queue.empty()) Send(queue.front(), true);
	}
	return ended;
}

void HttpClientHelper::PauseRequest(RequestKey key) {
	// Numbers only rise, so searching the map from its end meets the newest request first.
	const auto newest = std::find_if(running.rbegin(), running.rend(),
		[&](const auto& entry) { return entry.second.info->requestKey == key; });
	if (newest != running.rend()) paused.Raise(End(newest->first).info);
}

// Keys and cookies stay out of the log.
static std::string Describe(const RequestInfo& info, const HttpAnswer& answer) {
	std::string headers;
	for (const auto& [name, value] : answer.head.headers) {
		if (Lower(name) != "set-cookie") headers += fmt::format("{}: {}; ", name, value);
	}
	return fmt::format("url={} cmd={} body={} header={} resultcode={}", info.url, NameOf(info.requestKey),
		info.requestKey == RequestKey::ChangeKey ? "***" : answer.Text(), headers, answer.head.status);
}

void HttpClientHelper::Finish(int number, const HttpAnswer& answer) {
	const Running ended = End(number);
	if (answer.error) {
		failed.Raise(ended.info);
		return;
	}
	started.Raise(ended.info);
	AppleLog(Describe(*ended.info, answer));
	finished.Raise(ReadAnswer(ended.info, answer.head.status, answer.body, settings));
}

} // namespace pay
