#pragma once

#include "platform/image.h"
#include "publisher/share/values.h"

#include <cstdint>
#include <variant>

namespace share {

// What a message to or from the Pixtal app can carry.
struct PXImageObject {
	Data imageData;
	Text imageUrl;
};
struct PXMusicObject {
	Text musicUrl, musicLowBandUrl, musicDataUrl, musicLowBandDataUrl;
};
struct PXVideoObject {
	Text videoUrl, videoLowBandUrl;
};
struct PXWebpageObject {
	Text webpageUrl;
};
struct PXFileObject {
	Text fileExtension;
	Data fileData;
};
struct PXAppExtendObject { // something that this application understands when it comes back
	Text extInfo;
	Data fileData;
	Text url;
};
struct PXEmoticonObject {
	Data emoticonData;
};
using PXMediaObject = std::variant<std::monostate, PXImageObject, PXMusicObject, PXVideoObject,
	PXWebpageObject, PXFileObject, PXAppExtendObject, PXEmoticonObject>;

struct PXMediaMessage {
	Text title, description;
	Data thumbData; // an image of 32 KiB at most
	Text mediaTagName;
	PXMediaObject mediaObject;

	void SetThumbImage(const Image& image) { thumbData = EncodeJpeg(image, 0.6); }
};

struct BaseReq {
	Text openID; // the player's at the Pixtal app
};
struct SendAuthReq : BaseReq {
	Text scope, state; // the state comes back with the answer
};
struct SendMessageToPXReq : BaseReq {
	Text text;
	PXMediaMessage message;
	bool bText = false; // sends the text instead of the message
	int scene = 0;      // where in the Pixtal app it goes
};
struct PayReq : BaseReq {
	Text nonceStr, package, partnerId, prepayId;
	std::uint32_t timeStamp = 0;
	Text sign;
};
struct GetMessageFromPXReq : BaseReq {}; // the Pixtal app asks for content
struct ShowMessageFromPXReq : BaseReq {
	PXMediaMessage message;
};
struct LaunchFromPXReq : BaseReq {};
using PXRequest = std::variant<SendAuthReq, SendMessageToPXReq, PayReq, GetMessageFromPXReq,
	ShowMessageFromPXReq, LaunchFromPXReq>;

struct BaseResp {
	int errCode = 0; // 0 success, -2 and -4 cancelled by the player
	Text errStr;
};
struct SendAuthResp : BaseResp {
	Text code, state;
};
struct SendMessageToPXResp : BaseResp {};
struct PayResp : BaseResp {
	Text returnKey;
};
struct GetMessageFromPXResp : BaseResp {
	Text text;
	PXMediaMessage message;
	bool bText = false;
};
struct ShowMessageFromPXResp : BaseResp {};
using PXResponse =
	std::variant<SendAuthResp, SendMessageToPXResp, PayResp, GetMessageFromPXResp, ShowMessageFromPXResp>;

} // namespace share
