#pragma once

#include "platform/plist.h"
#include "publisher/share/px_records.h"

#include <cstdint>

namespace share {

inline constexpr const char* pixtalApiVersion = "1.4";

// A media message as it lies on the wire, whatever its object.
struct PXMediaInternalMessage {
	Text title, description;
	Data thumbData;
	Text mediaTagName;
	std::uint32_t objectType = 0; // 2 to 8: image, music, video, page, file, something for an app, emoticon
	Text extInfo, fileExt;
	Data fileData;
	Text mediaUrl, mediaLowBandUrl, mediaDataUrl, mediaLowBandDataUrl;
};

struct PXAuthInternal {
	Text scope, state;
};

// One request or response between this application and the Pixtal app.
class AppCommunicateData {
public:
	AppCommunicateData() = default;
	explicit AppCommunicateData(const Plist& propertList); // command 0 when it is none

	// To be set before a conversion.
	Text conversationAccount;
	bool returnFromApp = false;
	int result = 1;

	// False when the content is incomplete or over a limit; the record is of no use then.
	bool ReqToData(const PXRequest&, const PXMediaInternalMessage* shown = nullptr);
	bool RespToData(const PXResponse&);

	// None when the record holds something else.
	std::optional<PXRequest> DataToReq() const;
	std::optional<PXResponse> DataToResp() const;
	std::optional<std::string> TextMessage() const;
	std::optional<PXMediaMessage> MediaMessage() const;
	std::optional<PXMediaInternalMessage> MediaInternalMessage() const; // within the limits
	std::optional<PXAuthInternal> AuthRequest() const;
	std::optional<SendAuthResp> AuthResp() const;

	enum Command : std::uint32_t {
		MediaMessageCommand = 1010,
		TextMessageCommand = 1020,
		AuthRequestCommand = 1030,
		ShowAnswer = 1070,
		GetMessage = 2000,
		ShareAnswer = 2010,
		ShareAnswerToApp = 2020,
		AuthAnswer = 2030,
		Launch = 2040,
	};
	std::uint32_t command = 0;
	int scene = 0;
	Text openID, sdkVer;
	Plist::Map propertList;
	Data fileData; // travels beside the list or in it, as the Pixtal app wants it

private:
	void InitCommonField(std::uint32_t command);
	bool MakeAuthRequest(const SendAuthReq&);
	bool MakeContent(bool isText, const Text&, const PXMediaMessage&);
	bool MakeMediaMessage(const PXMediaMessage&);
	void MakeMediaInternalMessage(const PXMediaInternalMessage&);
	Text Find(const char* key) const;
};

} // namespace share
