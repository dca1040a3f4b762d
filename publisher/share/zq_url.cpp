/*
 * Translates between messages and URLs. UrlWithMessage checks the common fields, fills the shared
 * query items and lets Builder add those of the content's kind; large parts go to the store before
 * the URL is returned. In the other direction ZQApiURLDecoder splits a URL, and MessageWithUrl
 * rebuilds the message from its host, path and items, fetching large parts from the store. Free
 * text travels in Base64, while ids and flags stand plain.
 */
#include "publisher/share/zq_url.h"

#include "platform/plist.h"
#include "platform/text.h"

#include <algorithm>
#include <fmt/format.h>

namespace share {

namespace {

// maxText counts UTF-16 units, the other two count bytes: 5 MiB and 1 MiB.
constexpr std::size_t maxText = 1536, maxData = 5 << 20, maxPreview = 1 << 20;
constexpr const char* previewTooBig = "param error: preview image data is too big";

void Set(QueryItems& items, const char* key, const Text& text) {
	// No text leaves the key out, but an empty text still puts it in with an empty value.
	if (text) items[key] = ToBase64(AsBytes(*text));
}
void SetPlain(QueryItems& items, const char* key, const Text& text) {
	if (text) items[key] = *text;
}

bool IsEmpty(const Text& text) { return !text || text->empty(); }
bool IsEmpty(const Data& data) { return !data || data->empty(); }
bool IsTooBig(const Data& data, std::size_t limit) { return data && data->size() > limit; }

// Values stand as they are; what could hold other characters comes in Base64. None when the parts make no
// URL.
std::optional<std::string> EncodeUrl(
	std::string_view scheme, std::string_view host, std::string_view path, const QueryItems& items) {
	std::string url = fmt::format("{}://{}{}", scheme, host, path);
	char separator = '?';
	for (const auto& [key, value] : items) {
		// The check is needed because nothing is percent-encoded here. An equals sign may stay, as
		// the decoder splits at the first one and Base64 can end in it.
		if (value.find_first_of("&#") != value.npos) return {}; // it would end here and begin something else
		url += fmt::format("{}{}={}", separator, key, value);
		separator = '&';
	}
	// Refuses spaces, control characters, everything outside ASCII and the listed signs, so a raw
	// value with such a character yields no URL.
	const bool isUrl = std::ranges::all_of(url, [](char c) {
		return c > ' ' && c < 0x7f && std::string_view("\"<>\\^`{|}").find(c) == std::string_view::npos;
	});
	return isUrl ? std::optional(url) : std::nullopt;
}

// Turns one message into its URL: an overload for every kind of content that can be sent.
struct Builder {
	using Url = std::optional<std::string>;

	Url operator()(const ZQApiTextObject& object) {
		if (IsEmpty(object.text)) return Refuse("param error: text is nil");
		if (Utf16Length(*object.text) > maxText) return Refuse("param error: text is too long");
		items["file_type"] = "text";
		// Text travels in the URL itself and needs no pasteboard.
		Set(items, "file_data", object.text);
		return ShareUrl(object);
	}
	Url operator()(const ZQApiExtendObject& object) { return FileUrl(object, "file", "data"); }
	Url operator()(const ZQApiImageObject& object) { return FileUrl(object, "img", "image data"); }

	// Also serves ZQApiNewsObject, which has no overload of its own; this base is nearer to it
	// than ZQApiObject.
	Url operator()(const ZQApiURLObject& object) {
		if (IsTooBig(object.previewImageData, maxPreview)) return Refuse(previewTooBig);
		if (IsEmpty(object.title)) return Refuse("param error: title is nil");
		if (IsEmpty(object.url)) return Refuse("param error: url is nil");
		if (Utf16Length(*object.url) > 512) return Refuse("param error: url is too long");
		constexpr const char* types[] = {"url", "audio", "video", "news"};
		// A negative type turns into a huge number here, so the one comparison below covers both
		// ends of the range.
		const auto type = std::size_t(object.targetContentType);
		items["file_type"] = type < std::size(types) ? types[type] : "unknown";
		Set(items, "url", object.url);
		Set(items, "previewimageUrl", object.previewImageURL);
		return UrlWithLargeData(object, {.previewImageData = object.previewImageData});
	}
	Url operator()(const ZQApiAudioObject& object) { return MediaUrl(object); }
	Url operator()(const ZQApiVideoObject& object) { return MediaUrl(object); }

	Url operator()(const ZQApiCommonContentObject& object) {
		const auto texts = object.textArray.value_or(std::vector<std::string>());
		const auto pictures = object.pictureDataArray.value_or(std::vector<Bytes>());
		if (IsEmpty(object.previewImageData) || (texts.empty() && pictures.empty()))
			return Refuse("param error: image data is nil");
		if (IsTooBig(object.previewImageData, maxPreview)) return Refuse(previewTooBig);
		// The layout may carry one text and one picture at most, and at least one of them, as
		// checked above.
		if (texts.size() > 1 || pictures.size() > 1) return {};
		if (!texts.empty() && Utf16Length(texts[0]) > maxText) return {};
		if (!pictures.empty() && pictures[0].size() > maxData) return {};
		items["file_type"] = "common";
		// The dictionary is archived here and again as part of the large data; ReadLargeData
		// undoes both steps.
		return UrlWithLargeData(object, {.fileData = WriteArchive(object.ToDictionary())});
	}
	Url operator()(const ZQApiPayObject& object) {
		if (IsEmpty(object.OrderNo)) return Refuse("param error: PayID is nil");
		items["order_no"] = *object.OrderNo;
		// Payment and chat use schemes of their own and bypass ShareUrl, so they carry neither
		// cflag nor the ids of the store.
		return EncodeUrl("mzqapiwallet", "wallet", "/pay", items);
	}
	Url operator()(const ZQApiWPAObject& object) {
		if (IsEmpty(object.uin)) return Refuse("param error: uin is nil");
		items["chat_type"] = "wpa";
		items["uin"] = *object.uin;
		return EncodeUrl("mzqwpa", "im", "/chat", items);
	}
	// Catches plain objects and ZQApiResultObject, which can't be sent.
	Url operator()(const ZQApiObject&) { return {}; }
	Url operator()(std::monostate) { return {}; }

	Url FileUrl(const ZQApiExtendObject& object, const char* type, std::string_view name) {
		if (IsEmpty(object.data)) return Refuse(fmt::format("param error: {} is nil", name));
		if (IsTooBig(object.data, maxData)) return Refuse(fmt::format("param error: {} is too big", name));
		if (IsTooBig(object.previewImageData, maxPreview)) return Refuse(previewTooBig);
		items["file_type"] = type;
		return UrlWithLargeData(object, {object.data, object.previewImageData});
	}
	template <class Media> Url MediaUrl(const Media& object) {
		Set(items, "flashurl", object.flashURL);
		// The cast selects the ZQApiURLObject overload; without it the call would come back to
		// MediaUrl without end.
		return (*this)(static_cast<const ZQApiURLObject&>(object));
	}
	Url UrlWithLargeData(const ZQApiObject& object, const ZQApiDatastore::LargeData& data) {
		items["objectlocation"] = "pasteboard";
		// The data must lie on the board before the caller gets a URL to open. A later refusal by
		// EncodeUrl leaves it there.
		if (!store.SetApiLargeData(data)) return Refuse("the pasteboard can't be written");
		return ShareUrl(object);
	}
	Url ShareUrl(const ZQApiObject& object) {
		SetPlain(items, "openId", store.openId);
		SetPlain(items, "uin", store.uin);
		// Tells the app which board SetApiLargeData has written to, by the same test.
		if (store.IsZQSupportApiGeneralPastboard()) items["generalpastboard"] = "1";
		items["cflag"] = std::to_string(object.cflag);
		return EncodeUrl("mzqapi", "share", "/to_fri", items);
	}
	// The defaults are evaluated where Refuse is called, so the log names the failed check and not
	// this function.
	Url Refuse(std::string_view text, const char* file = __builtin_FILE(), int line = __builtin_LINE()) {
		log.Write(text, file, line);
		return {};
	}

	ZQApiDatastore& store;
	ZQApiLog& log;
	QueryItems items;
};

} // namespace

ZQApiURLDecoder::ZQApiURLDecoder(std::string_view url) {
	url = url.substr(0, url.find('#'));
	const std::size_t start = url.find("://");
	if (start == url.npos) return;
	scheme = url.substr(0, start);
	url.remove_prefix(start + 3);
	const std::size_t query = std::min(url.find('?'), url.size());
	// Limited by the query, so that a slash inside a value isn't taken for the start of the path.
	const std::size_t slash = std::min(url.find('/'), query);
	host = url.substr(0, slash);
	path = url.substr(slash, query - slash);
	if (query == url.size()) return;
	for (const std::string& item : Split(url.substr(query + 1), '&')) {
		const std::size_t equals = item.find('=');
		if (equals != item.npos) queryItem[item.substr(0, equals)] = item.substr(equals + 1);
	}
}

const std::string* ZQApiURLDecoder::Item(std::string_view key) const {
	const auto item = queryItem.find(key);
	// The pointer leads into queryItem and is valid as long as the decoder is.
	return item == queryItem.end() ? nullptr : &item->second;
}

Text ZQApiURLDecoder::TextItem(std::string_view key) const {
	const std::string* item = Item(key);
	const auto bytes = item ? FromBase64(*item) : std::nullopt;
	// A missing key, bad Base64 and bytes that are not UTF-8 all end as none.
	if (!bytes || !IsUtf8(AsText(*bytes))) return {};
	return std::string(AsText(*bytes));
}

std::optional<std::string> ZQApiMessageAndUrlConverter::UrlWithMessage(const ZQApiMessage& message) {
	const auto refuse = [&](const char* text) {
		log.Write(text);
		return std::nullopt;
	};
	const auto* object = ContentAs<ZQApiObject>(message.object);
	if (!object) return refuse("param error: object is nil");
	// A missing title counts as empty and passes; kinds that need one check it in Builder.
	if (Utf16Length(object->title.value_or("")) > 128) return refuse("param error: title is too long");
	if (Utf16Length(object->description.value_or("")) > 512)
		return refuse("param error: description is too long");

	QueryItems items{{"src_type", "app"}, {"version", "1"}};
	const bool isChat = ContentAs<ZQApiWPAObject>(message.object);
	// A chat can do without a callback, so it names one only if a scheme is set.
	if (!isChat || store.scheme) items["callback_type"] = "scheme";
	SetPlain(items, "callback_name", store.scheme);
	Set(items, "title", object->title);
	Set(items, "description", object->description);
	// A chat asks for the application's name now and has a fallback, while other kinds use the
	// name kept in the store, which is left out when unset.
	Set(items, "thirdAppDisplayName", isChat ? store.DisplayName().value_or("返回") : store.appName);
	if (message.type == ZQApiMessageType::GetResponseToZQ && !isChat)
		items["messagetype"] = "responsefromapp";
	// The visitor picks the overload by the content's actual type, and Builder takes over the
	// items gathered so far.
	return std::visit(Builder{store, log, std::move(items)}, message.object);
}

std::optional<ZQApiMessage> ZQApiMessageAndUrlConverter::MessageWithUrl(std::string_view text) const {
	const ZQApiURLDecoder url(text);
	if (url.queryItem.empty()) return {};
	if (url.host == "request_from_zq") {
		// A pick request brings no content: the application is to supply some.
		if (url.path == "/pick") return ZQApiMessage{.type = ZQApiMessageType::GetFromZQ};
		if (url.path == "/view") return ZQApiMessage{GetObjectByUrl(url), ZQApiMessageType::ShowFromZQ};
	}
	if (url.host == "response_from_zq") {
		ZQApiResultObject result;
		// The error code comes as it is, the two texts after it in Base64.
		if (const std::string* error = url.Item("error")) result.error = *error;
		result.errorDescription = url.TextItem("error_description");
		result.extendInfo = url.TextItem("error_extend_info");
		return ZQApiMessage{std::move(result), ZQApiMessageType::ResponseFromZQ};
	}
	return {};
}

std::optional<ZQApiMessage> ZQApiMessageAndUrlConverter::MessageWithUrlUsedClipboard(
	std::string_view url) const {
	const ZQApiURLDecoder decoder(url);
	const std::string* isWaiting = decoder.Item("NeedToGetData");
	// The value must be exactly "true"; otherwise the store isn't read, and a message left there
	// is not mistaken for a new one.
	return isWaiting && *isWaiting == "true" ? store.GetApiMessage() : std::nullopt;
}

ZQContent ZQApiMessageAndUrlConverter::GetObjectByUrl(const ZQApiURLDecoder& url) const {
	const std::string* type = url.Item("file_type");
	if (!type) return {};
	const auto withTexts = [&](auto object) -> ZQContent {
		object.title = url.TextItem("title");
		object.description = url.TextItem("description");
		return object;
	};
	// Handled before the store is read, as a text has no large parts.
	if (*type == "text") {
		ZQApiTextObject object;
		object.text = url.TextItem("file_data");
		return withTexts(std::move(object));
	}

	const std::string* isGeneral = url.Item("generalpastboard");
	// The general board is read if the URL says so. If it holds nothing of the kind, or the URL
	// doesn't mention it, the named board is used.
	auto filled = isGeneral && *isGeneral == "1" ? store.GetApiLargeDataByGeneralPastboard() : std::nullopt;
	auto large = filled ? *std::move(filled) : store.GetApiLargeData();
	// Moves the bytes out of large, so just one of these helpers may run per call.
	const auto file = [&](auto object) {
		object.data = std::move(large.fileData);
		object.previewImageData = std::move(large.previewImageData);
		return withTexts(std::move(object));
	};
	const auto link = [&](auto object) {
		object.url = url.TextItem("url");
		object.previewImageData = std::move(large.previewImageData);
		return withTexts(std::move(object));
	};
	if (*type == "img" || *type == "image") return file(ZQApiImageObject());
	if (*type == "file") return file(ZQApiExtendObject());
	if (*type == "url") return link(ZQApiURLObject());
	if (*type == "audio") return link(ZQApiAudioObject());
	if (*type == "video") return link(ZQApiVideoObject());
	if (*type == "news") return link(ZQApiNewsObject());
	// Without readable structured content a "common" message ends below as empty content, like an
	// unknown type.
	if (*type == "common" && large.content) return withTexts(*std::move(large.content));
	return {};
}

} // namespace share
