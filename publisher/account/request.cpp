#include "publisher/account/request.h"

#include "platform/text.h"

#include <algorithm>
#include <fmt/format.h>

namespace account {

namespace {

constexpr const char* boundary = "od2ER5ioefd682HE14eh2n82n9M7rEu2nH85XQY1";
constexpr int genericError = 10000;

std::string Pairs(const Params& params) {
	std::string pairs;
	for (const auto& [name, value] : params) {
		const auto* text = std::get_if<std::string>(&value);
		if (!text) continue;
		if (!pairs.empty()) pairs += '&';
		pairs += name + "=" + PercentEscape(*text, "!*'();:@&=+$,/?%#[]");
	}
	return pairs;
}

const std::string* TextOf(const Params& params, const char* name) {
	const auto found = params.find(name);
	return found == params.end() ? nullptr : std::get_if<std::string>(&found->second);
}

Bytes MultipartBody(const Params& params) {
	Bytes body;
	const auto add = [&](std::string_view text) {
		const ByteView bytes = AsBytes(text);
		body.insert(body.end(), bytes.begin(), bytes.end());
	};
	const std::string first = fmt::format("--{}\r\n", boundary), next = "\r\n" + first;
	std::string separator = first;
	for (const auto& [name, value] : params) {
		const auto* text = std::get_if<std::string>(&value);
		if (!text || name == "filename") continue;
		add(separator + fmt::format("Content-Disposition: form-data; name=\"{}\"\r\n\r\n", name) + *text);
		separator = next;
	}
	const std::string* given = TextOf(params, "filename");
	const std::string fileName = given && !given->empty() ? *given : "picture";
	for (const auto& [name, value] : params) {
		if (std::holds_alternative<std::string>(value)) continue;
		add(separator);
		add(fmt::format("Content-Disposition: form-data; name=\"{}\"; filename=\"{}\"\r\n", name, fileName));
		add("Content-Type: image/jpeg\r\n\r\n");
		const auto* image = std::get_if<Image>(&value);
		const Bytes bytes = image ? EncodeJpeg(*image, 0.4) : std::get<Bytes>(value);
		body.insert(body.end(), bytes.begin(), bytes.end());
		separator = next;
	}
	if (separator == first) add(first);
	add(fmt::format("\r\n--{}--\r\n", boundary));
	return body;
}

// In the server's own words, if it has any.
Error AnswerError(std::int64_t code, const Json& answer = {}) {
	std::string words = JsonText(answer, "error_msg", JsonText(answer, "error_reason"));
	if (words.empty())
		words = fmt::format("The operation couldn’t be completed. ({} error {}.)", answerErrorDomain, code);
	return {answerErrorDomain, int(code), std::move(words)};
}

} // namespace

std::string SerializeURL(const std::string& url, const Params& params) {
	return url + (url.find('?') == url.npos ? '?' : '&') + Pairs(params);
}

std::string AnswerText(ByteView bytes) {
	const std::string_view text = AsText(bytes);
	return IsUtf8(text) ? std::string(text) : FromGb18030(bytes).value_or("");
}

Result<Json> ParseJsonResponse(ByteView bytes) {
	const std::string text = AnswerText(bytes);
	if (text == "true") return {Json{{"result", "true"}}, {}};
	if (text == "false") return {{}, AnswerError(genericError)};
	auto json = ParseJson(text);
	if (!json || !json->is_structured()) return {};
	if (json->is_array()) return {std::move(json), {}};
	if (json->contains("error")) return {{}, AnswerError(genericError, *json)};
	if (json->contains("error_code")) return {{}, AnswerError(JsonInteger(*json, "error_code"), *json)};
	if (json->contains("error_msg") || json->contains("error_reason"))
		return {{}, AnswerError(genericError, *json)};
	return {std::move(json), {}};
}

VantrelRequest::VantrelRequest(
	Platform& platform, std::string url, std::string httpMethod, Params params, RequestEvents events)
	: url(std::move(url)), platform(platform), httpMethod(std::move(httpMethod)), params(std::move(params)),
	  events(std::move(events)) {}

HttpRequest VantrelRequest::Make() const {
	HttpRequest request{.url = url, .method = httpMethod, .headers = {{"User-Agent", "VantrelConnect"}}};
	request.maxBytes = 8 << 20;
	if (httpMethod == "GET") request.url = SerializeURL(url, params);
	const std::string *skey = TextOf(params, "skey"), *uin = TextOf(params, "uin");
	if (skey && uin && !skey->empty() && !uin->empty())
		request.headers.emplace_back(
			"Cookie", fmt::format("_uin={0};_oskey={1};uin={0};skey={1};", *uin, *skey));
	if (httpMethod != "POST") return request;

	const bool hasFiles = std::ranges::any_of(
		params, [](const auto& param) { return !std::holds_alternative<std::string>(param.second); });
	if (hasFiles)
		request.headers.emplace_back(
			"Content-Type", fmt::format("multipart/form-data; boundary={}", boundary));
	request.body = hasFiles ? MultipartBody(params) : ToBytes(Pairs(params));
	return request;
}

void VantrelRequest::Connect() {
	responseText.clear();
	written = lastWritten = expected = 0;
	isLoading = true;
	if (events.onLoading) events.onLoading();
	if (httpMethod == "POST") statusTimer = platform.loop.Every(0.25, [this] { UpdateStatus(); });
	HttpEvents http;
	http.onHead = [this](const HttpHead& head) {
		responseText.clear();
		if (events.onHead) events.onHead(head);
	};
	http.onData = [this](
					  ByteView data) { responseText.insert(responseText.end(), data.begin(), data.end()); };
	http.onSent = [this](std::int64_t sent, std::int64_t total) {
		written = sent;
		expected = total;
	};
	http.onEnd = [this](std::optional<Error> error) { HandleEnd(std::move(error)); };
	connection = platform.http.Send(Make(), std::move(http));
}

void VantrelRequest::Cancel() {
	isLoading = false;
	statusTimer = {};
	connection.Cancel();
}

void VantrelRequest::UpdateStatus() {
	if (written == 0 || expected == 0) return;
	const std::int64_t before = std::exchange(lastWritten, written);
	const auto told = events.onSent; // which may end this request
	if (told) told(int(written - before), int(written), int(expected));
}

// The events may end this request: nothing of it is used after the last one.
void VantrelRequest::HandleEnd(std::optional<Error> error) {
	isLoading = false;
	statusTimer = {};
	const Bytes bytes = std::move(responseText);
	const RequestEvents told = events;
	if (!error) {
		if (told.onRaw) told.onRaw(bytes);
		Result<Json> answer = ParseJsonResponse(bytes);
		error = std::move(answer.error);
		if (!error && told.onLoad) told.onLoad(answer.value.value_or(nullptr), bytes);
	}
	if (error && told.onError) told.onError(*error);
}

} // namespace account
