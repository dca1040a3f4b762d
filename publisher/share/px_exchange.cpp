/*
 * Converts requests and answers to and from the property list exchanged with the Pixtal app, and
 * checks their sizes. Outgoing media goes from its object into the flat PXMediaInternalMessage and
 * from there into propertList, while the file's bytes stay apart in fileData; incoming media takes
 * the same way back. One list of fields and one set of pairings serve both directions.
 * InitCommonField replaces the whole list, so it has to run before any other key is added.
 */
#include "publisher/share/px_exchange.h"

#include "platform/text.h"

#include <charconv>

namespace share {

namespace {

constexpr std::size_t maxAuthText = 1024, maxText = 10240, maxData = 10'496'000;

// Absent content passes any limit; whether it is required is for the caller to check. Texts count
// in UTF-16 units, so an emoji of four UTF-8 bytes usually counts as 2, while data counts in
// bytes.
bool IsWithin(const Text& text, std::size_t limit) { return !text || Utf16Length(*text) <= limit; }
bool IsWithin(const Data& data, std::size_t limit) { return !data || data->size() <= limit; }

// Takes the number at the start: "12x" gives 12, and a text without one gives 0, as does one too
// large for an int.
int Integer(std::string_view text) {
	int number = 0;
	std::from_chars(text.data(), text.data() + text.size(), number);
	return number;
}

// The message's fields by their keys, with the limits that hold for them. What comes as a number is apart.
template <class Message, class Visitor> void Fields(Message& message, Visitor visit) {
	// IsWithinLimits, ReadMedia and MakeMediaInternalMessage all run through this list, so a field
	// added here is checked, read and written at once. A changed key or limit likewise applies to
	// both directions.
	visit("title", message.title, 512);
	visit("description", message.description, 1024);
	visit("thumbData", message.thumbData, 32768);
	visit("mediaTagName", message.mediaTagName, 64);
	visit("mediaUrl", message.mediaUrl, 10240);
	visit("mediaLowBandUrl", message.mediaLowBandUrl, 10240);
	visit("mediaDataUrl", message.mediaDataUrl, 10240);
	visit("mediaLowBandDataUrl", message.mediaLowBandDataUrl, 10240);
	visit("extInfo", message.extInfo, 2048);
	visit("fileExt", message.fileExt, 64);
}

// Besides the limits, one of mediaUrl, fileData and extInfo must be there. Music with nothing but
// a musicDataUrl is therefore refused.
bool IsWithinLimits(const PXMediaInternalMessage& message) {
	bool isWithin =
		IsWithin(message.fileData, maxData) && (message.mediaUrl || message.fileData || message.extInfo);
	Fields(message, [&](const char*, const auto& value, std::size_t limit) {
		isWithin = isWithin && IsWithin(value, limit);
	});
	return isWithin;
}

// Pairs an object's fields with those of the wire.
struct MediaFields {
	PXMediaInternalMessage& wire;
	bool isWriting;

	// The direction picks the target: writing copies own to onWire, reading copies onWire to own.
	// An absent value is copied as well and clears the target.
	template <class T> void Pair(T& own, T& onWire) { (isWriting ? onWire : own) = isWriting ? own : onWire; }

	// Nothing to pair, but std::visit needs an overload for each alternative.
	void operator()(std::monostate) {}
	// Several kinds share mediaUrl and fileData, so only objectType tells what they belong to.
	void operator()(PXImageObject& image) {
		Pair(image.imageUrl, wire.mediaUrl);
		Pair(image.imageData, wire.fileData);
	}
	void operator()(PXMusicObject& music) {
		Pair(music.musicUrl, wire.mediaUrl);
		Pair(music.musicLowBandUrl, wire.mediaLowBandUrl);
		Pair(music.musicDataUrl, wire.mediaDataUrl);
		Pair(music.musicLowBandDataUrl, wire.mediaLowBandDataUrl);
	}
	void operator()(PXVideoObject& video) {
		Pair(video.videoUrl, wire.mediaUrl);
		Pair(video.videoLowBandUrl, wire.mediaLowBandUrl);
	}
	void operator()(PXWebpageObject& page) { Pair(page.webpageUrl, wire.mediaUrl); }
	void operator()(PXFileObject& file) {
		Pair(file.fileExtension, wire.fileExt);
		Pair(file.fileData, wire.fileData);
	}
	void operator()(PXAppExtendObject& extend) {
		Pair(extend.url, wire.mediaUrl);
		Pair(extend.extInfo, wire.extInfo);
		Pair(extend.fileData, wire.fileData);
	}
	void operator()(PXEmoticonObject& emoticon) { Pair(emoticon.emoticonData, wire.fileData); }
};

// The order is part of the format. MakeMediaMessage derives the type from the variant's index and
// MediaMessage uses the type to index this table, so both must list the kinds alike: type 3 is
// slot 1, a PXMusicObject.
const PXMediaObject mediaObjects[] = {PXImageObject(), PXMusicObject(), PXVideoObject(), PXWebpageObject(),
	PXFileObject(), PXAppExtendObject(), PXEmoticonObject()};
constexpr std::uint32_t firstObjectType = 2;

std::optional<PXMediaInternalMessage> ReadMedia(const AppCommunicateData& record) {
	const auto type = record.propertList.find("objectType");
	if (record.command != AppCommunicateData::MediaMessageCommand || type == record.propertList.end())
		return {};
	PXMediaInternalMessage message;
	Fields(message, [&]<class T>(const char* key, std::optional<T>& value, std::size_t) {
		const auto found = record.propertList.find(key);
		// An entry that holds another type counts as missing.
		const T* content = found == record.propertList.end() ? nullptr : found->second.template As<T>();
		if (content) value = *content;
	});
	// An unreadable number becomes 0, which MediaMessage then turns down.
	if (const auto* text = type->second.As<std::string>()) message.objectType = std::uint32_t(Integer(*text));
	message.fileData = record.fileData;
	return message;
}

} // namespace

AppCommunicateData::AppCommunicateData(const Plist& list) {
	// Without a command the record keeps its defaults and an empty list. Finding one also shows
	// that the list is a map, which the next line relies on.
	if (!list.Find("command")) return;
	propertList = *list.As<Plist::Map>();
	command = std::uint32_t(Integer(Find("command").value_or("")));
	conversationAccount = Find("account");
	// A missing entry counts as "1"; only a different text makes this false.
	returnFromApp = Find("returnFromApp").value_or("1") == "1";
	openID = Find("openID");
	sdkVer = Find("sdkver");
	if (const Text text = Find("result")) result = Integer(*text);
	if (const Text text = Find("scene")) scene = Integer(*text);
}

Text AppCommunicateData::Find(const char* key) const {
	const auto found = propertList.find(key);
	const auto* text = found == propertList.end() ? nullptr : found->second.As<std::string>();
	return text ? Text(*text) : Text();
}

// Reads returnFromApp, result and conversationAccount, so these have to be set beforehand.
void AppCommunicateData::InitCommonField(std::uint32_t next) {
	command = next;
	propertList = {
		{"command", {std::to_string(command)}},
		{"returnFromApp", {std::string(returnFromApp ? "1" : "0")}},
		{"result", {std::to_string(result)}},
		{"sdkver", {std::string(pixtalApiVersion)}},
	};
	if (conversationAccount) propertList["account"] = {*conversationAccount};
}

bool AppCommunicateData::ReqToData(const PXRequest& request, const PXMediaInternalMessage* shown) {
	if (const auto* auth = std::get_if<SendAuthReq>(&request)) return MakeAuthRequest(*auth);
	bool isMade = true;
	if (const auto* sent = std::get_if<SendMessageToPXReq>(&request)) {
		isMade = MakeContent(sent->bText, sent->text, sent->message);
		// Has to follow MakeContent, which starts the list afresh. It is written even for refused
		// content, but the caller then gets false.
		propertList["scene"] = {std::to_string(sent->scene)};
	} else if (std::holds_alternative<GetMessageFromPXReq>(request)) {
		InitCommonField(GetMessage);
	} else if (std::holds_alternative<ShowMessageFromPXReq>(request)) {
		InitCommonField(MediaMessageCommand);
		if (shown) MakeMediaInternalMessage(*shown);
	} else if (std::holds_alternative<LaunchFromPXReq>(request)) {
		InitCommonField(Launch);
	} else {
		// A PayReq ends here: PXApi sends it in a URL, without a record.
		return false;
	}
	// The openID belongs to the common base, so one visit adds it for every kind that got this
	// far.
	std::visit(
		[&](const BaseReq& any) {
			if (any.openID) propertList["openID"] = {*any.openID};
		},
		request);
	return isMade;
}

bool AppCommunicateData::RespToData(const PXResponse& response) {
	if (const auto* auth = std::get_if<SendAuthResp>(&response)) {
		InitCommonField(AuthAnswer);
		if (auth->state) propertList["state"] = {*auth->state};
		// The state is already in the list by now; false keeps PXApi from storing the record.
		return IsWithin(auth->state, maxAuthText);
	}
	if (const auto* picked = std::get_if<GetMessageFromPXResp>(&response))
		return MakeContent(picked->bText, picked->text, picked->message);
	if (std::holds_alternative<PayResp>(response)) return false;
	InitCommonField(std::holds_alternative<ShowMessageFromPXResp>(response) ? ShowAnswer : ShareAnswerToApp);
	return true;
}

bool AppCommunicateData::MakeAuthRequest(const SendAuthReq& auth) {
	InitCommonField(AuthRequestCommand);
	if (!auth.scope || !IsWithin(auth.scope, maxAuthText) || !IsWithin(auth.state, maxAuthText)) return false;
	propertList["scope"] = {*auth.scope};
	if (auth.state) propertList["state"] = {*auth.state};
	return true;
}

bool AppCommunicateData::MakeContent(bool isText, const Text& text, const PXMediaMessage& message) {
	InitCommonField(isText ? TextMessageCommand : MediaMessageCommand);
	if (!isText) return MakeMediaMessage(message);
	if (!text || text->empty() || !IsWithin(text, maxText)) return false;
	// A plain text shares the key of a media title, but with the limit of 10240 instead of 512.
	// The command tells the two apart, which is why TextMessage checks it.
	propertList["title"] = {*text};
	return true;
}

bool AppCommunicateData::MakeMediaMessage(const PXMediaMessage& message) {
	// Index 0 is the empty alternative, a message without an object.
	if (message.mediaObject.index() == 0) return false;
	PXMediaInternalMessage wire;
	wire.title = message.title;
	wire.description = message.description;
	wire.thumbData = message.thumbData;
	wire.mediaTagName = message.mediaTagName;
	// The first real alternative has index 1 and becomes type 2, the second becomes 3.
	wire.objectType = std::uint32_t(message.mediaObject.index() - 1) + firstObjectType;
	// A copy, because MediaFields takes its objects by non-const reference even when it only reads
	// them.
	PXMediaObject object = message.mediaObject;
	std::visit(MediaFields{wire, true}, object);
	// The limits come first, so an oversized thumbnail is never decoded.
	if (!IsWithinLimits(wire) || (wire.thumbData && !DecodeImage(*wire.thumbData))) return false;
	MakeMediaInternalMessage(wire);
	return true;
}

// Checks nothing itself; MakeMediaMessage does so before the call. An absent field gets no key and
// is therefore absent again when read.
void AppCommunicateData::MakeMediaInternalMessage(const PXMediaInternalMessage& message) {
	Fields(message, [&](const char* key, const auto& value, std::size_t) {
		if (value) propertList[key] = {*value};
	});
	propertList["objectType"] = {std::to_string(message.objectType)};
	fileData = message.fileData;
}

std::optional<PXRequest> AppCommunicateData::DataToReq() const {
	const auto from = [&](auto request) {
		request.openID = openID;
		return std::optional<PXRequest>(std::move(request));
	};
	if (command == Launch) return from(LaunchFromPXReq());
	if (command == GetMessage) return from(GetMessageFromPXReq());
	auto message = MediaMessage();
	// Media counts as a request only with an app-extend object. For other kinds nothing comes
	// back, and HandleOpenURL returns false.
	if (!message || !std::holds_alternative<PXAppExtendObject>(message->mediaObject)) return {};
	return from(ShowMessageFromPXReq{{}, *std::move(message)});
}

std::optional<PXResponse> AppCommunicateData::DataToResp() const {
	// Only the result code is passed on; the other fields of the answer keep their defaults.
	const BaseResp answer{.errCode = result};
	if (command == ShareAnswer || command == ShareAnswerToApp) return SendMessageToPXResp{answer};
	if (command == AuthAnswer) return SendAuthResp{answer};
	return {};
}

std::optional<std::string> AppCommunicateData::TextMessage() const {
	const Text text = Find("title");
	return command == TextMessageCommand && IsWithin(text, maxText) ? text : std::nullopt;
}

std::optional<PXMediaMessage> AppCommunicateData::MediaMessage() const {
	auto wire = ReadMedia(*this);
	// The subtraction is unsigned, so types 0 and 1 wrap to huge numbers and one comparison covers
	// both ends: 2 to 8 are valid.
	if (!wire || wire->objectType - firstObjectType >= std::size(mediaObjects)) return {};
	PXMediaMessage message{wire->title, wire->description, wire->thumbData, wire->mediaTagName,
		mediaObjects[wire->objectType - firstObjectType]};
	// The table supplied an empty object of the right kind, which is filled here from the wire
	// fields.
	std::visit(MediaFields{*wire, false}, message.mediaObject);
	return message;
}

std::optional<PXMediaInternalMessage> AppCommunicateData::MediaInternalMessage() const {
	auto message = ReadMedia(*this);
	// Unlike MediaMessage, this holds the received content to the same limits as outgoing content.
	return message && IsWithinLimits(*message) ? message : std::nullopt;
}

std::optional<PXAuthInternal> AppCommunicateData::AuthRequest() const {
	PXAuthInternal auth{Find("scope"), Find("state")};
	// The scope is required, the state may be missing; either one beyond its limit voids the whole
	// request.
	if (command != AuthRequestCommand || !auth.scope) return {};
	if (!IsWithin(auth.scope, maxAuthText) || !IsWithin(auth.state, maxAuthText)) return {};
	return auth;
}

// By the request's command: the Pixtal app reads it so.
std::optional<SendAuthResp> AppCommunicateData::AuthResp() const {
	SendAuthResp answer;
	answer.state = Find("state");
	return command == AuthRequestCommand && IsWithin(answer.state, maxAuthText) ? std::optional(answer)
																				: std::nullopt;
}

} // namespace share
