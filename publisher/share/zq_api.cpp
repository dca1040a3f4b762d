/*
 * Sends messages to the ZQ app by opening URLs and turns the URLs that come back into messages.
 * SendMessage first looks at what is installed: chats skip the other checks, links may go through
 * the browser, and the rest passes to SendToApp, which validates, converts and opens. A link whose
 * preview image must first be fetched leaves this path and enters SendMessage again later.
 * ZQApiInterface translates requests and responses to and from these messages.
 */
#include "publisher/share/zq_api.h"

#include "platform/text.h"

#include <fmt/format.h>

namespace share {

// The callback keeps this, and web and converter work on store, so the object has to stay in place
// while they are in use. The result of a delayed send is dropped here; the caller has only seen
// PendingPreviewImage.
ZQApi::ZQApi(Platform& platform)
	: store(platform), platform(platform), log(platform), web(platform, store),
	  previews(platform, [this](ZQApiMessage message) { SendMessage(std::move(message)); }) {}

bool ZQApi::IsZQInstalled() const { return platform.urls.CanOpen("mzq://"); }
bool ZQApi::IsZQSupportApi() const { return platform.urls.CanOpen("mzqapi://"); }
bool ZQApi::IsZQSupportApiForWallet() const { return platform.urls.CanOpen("mzqapiwallet://"); }
bool ZQApi::IsZQSupportApiForWPA() const { return platform.urls.CanOpen("mzqwpa://"); }

std::string ZQApi::GetZQInstallURL() const { return platform.application.Setting("zq.storePage"); }

bool ZQApi::OpenZQApp() { return Open("mzq://sourceScheme=" + store.scheme.value_or("")); }

bool ZQApi::Open(const std::string& url) {
	if (url.empty()) return false;
	if (platform.urls.CanOpen(url)) return platform.urls.Open(url);
	log.Write("unable to open url:" + url.substr(0, url.find('?'))); // the rest names the player
	return false;
}

std::optional<ZQApiMessage> ZQApi::HandleOpenURL(std::string_view url) const {
	// The web side is asked first and its claim is final: if it then finds no message, the
	// converter isn't tried.
	return web.CanHandleOpenUrlFromSafari(url) ? web.MessageWithSafariUrl(url)
											   : converter.MessageWithUrl(url);
}

ZQApiSendResult ZQApi::SendMessage(ZQApiMessage message) {
	using enum ZQApiSendResult;
	if (ContentAs<ZQApiWPAObject>(message.object)) {
		const auto url = converter.UrlWithMessage(message);
		// A chat that can't be opened leads to the install page instead, so Sent can also mean
		// that only this page was opened.
		return (url && Open(*url)) || Open(GetZQInstallURL()) ? Sent : OpenFailed;
	}

	const bool isPayment = ContentAs<ZQApiPayObject>(message.object);
	// The first obstacle wins: a payment without the app gives AppNotInstalled, not
	// ApiNotSupported. Payments depend on the wallet scheme alone and other content on the general
	// one.
	const ZQApiSendResult obstacle = !IsZQInstalled()                          ? AppNotInstalled
									 : isPayment && !IsZQSupportApiForWallet() ? ApiNotSupported
									 : !isPayment && !IsZQSupportApi()         ? ApiNotSupported
																			   : Sent;
	if (obstacle == Sent) return SendToApp(std::move(message));
	const bool isLink = ContentAs<ZQApiURLObject>(message.object);
	// If the browser can't take the link either, the caller learns the original obstacle.
	return isLink && web.ShareToFriend(message.object) ? Sent : obstacle;
}

ZQApiSendResult ZQApi::SendToApp(ZQApiMessage message) {
	using enum ZQApiSendResult;
	// This comes before the checks of the message, so an unregistered application gets this answer
	// even for a message that is wrong as well.
	if (!store.scheme) return AppNotRegistered;
	if (message.type != ZQApiMessageType::ShowResponseToZQ &&
		message.type != ZQApiMessageType::GetResponseToZQ && message.type != ZQApiMessageType::SendToZQ) {
		log.Write("parame error: illegal message type");
		return BadMessageType;
	}
	if (!ContentAs<ZQApiObject>(message.object)) {
		log.Write("param error: nil object");
		return NoContent;
	}
	const bool canBeSent =
		ContentAs<ZQApiTextObject>(message.object) || ContentAs<ZQApiExtendObject>(message.object) ||
		ContentAs<ZQApiURLObject>(message.object) || ContentAs<ZQApiPayObject>(message.object) ||
		ContentAs<ZQApiCommonContentObject>(message.object);
	if (!canBeSent) {
		log.Write("param error: illegal object type");
		return BadContent;
	}
	if (const auto* link = ContentAs<ZQApiURLObject>(message.object)) {
		if (!CheckZQApiURLMessage(*link)) return BadContent;
		// The link is checked before anything is downloaded. A message that already belongs to a
		// task goes on even without image data; otherwise a failed download would start the next
		// one. The move ends the use of link, hence the immediate return.
		if (!message.isAssociatedWithTask && link->previewImageURL && !link->previewImageData) {
			previews.Download(std::move(message));
			return PendingPreviewImage;
		}
	}
	const auto url = converter.UrlWithMessage(message);
	if (!url) {
		log.Write("param error: illegal object param");
		return BadContent;
	}
	return Open(*url) ? Sent : OpenFailed;
}

// Missing texts count as length 0, and the limits themselves are allowed: 128 for the title, 512
// for description and url, 1048576 bytes for the image. Lengths are in UTF-16 units, so 65 emoji
// of two units each make 130 and are too long for a title. Only the first fault in this order is
// logged.
bool ZQApi::CheckZQApiURLMessage(const ZQApiURLObject& link) {
	const std::size_t title = Utf16Length(link.title.value_or("")), url = Utf16Length(link.url.value_or(""));
	const char* fault = title > 128                                        ? "title is too long"
						: Utf16Length(link.description.value_or("")) > 512 ? "description is too long"
						: link.previewImageData.value_or(Bytes()).size() > 1 << 20
							? "preview image data is too big"
						: title == 0 ? "title is nil"
						: url == 0   ? "url is nil"
						: url > 512  ? "url is too long"
									 : nullptr;
	if (fault) log.Write(fmt::format("param error: {}", fault));
	return !fault;
}

ZQApiSendResult ZQApiInterface::SendReq(const ZQRequest& request) {
	const auto* message = std::get_if<SendMessageToZQReq>(&request);
	// The other two kinds of request can't be sent from here and give OpenFailed without an
	// attempt to open anything.
	return message ? api.SendMessage({message->message}) : ZQApiSendResult::OpenFailed;
}

ZQApiSendResult ZQApiInterface::SendResp(const ZQResponse& response) {
	if (const auto* shown = std::get_if<ShowMessageFromZQResp>(&response)) {
		ZQApiResultObject result;
		result.error = shown->result;
		result.errorDescription = shown->errorDescription;
		return api.SendMessage({std::move(result), ZQApiMessageType::ShowResponseToZQ});
	}
	if (const auto* picked = std::get_if<GetMessageFromZQResp>(&response))
		return api.SendMessage({picked->message, ZQApiMessageType::GetResponseToZQ});
	return ZQApiSendResult::OpenFailed;
}

bool ZQApiInterface::HandleOpenURL(std::string_view url, ZQApiInterfaceDelegate& delegate) {
	const auto message = api.HandleOpenURL(url);
	if (!message) return false;
	if (message->type == ZQApiMessageType::ShowFromZQ) {
		delegate.OnReq(ShowMessageFromZQReq{message->object});
	} else if (message->type == ZQApiMessageType::GetFromZQ) {
		delegate.OnReq(GetMessageFromZQReq());
	} else {
		// Any other type counts as an answer to something sent, but only if it carries a result.
		// Without one the delegate isn't called and the URL counts as not handled. The delegate
		// gets temporaries and must copy what it wants to keep.
		const auto* result = ContentAs<ZQApiResultObject>(message->object);
		if (!result) return false;
		delegate.OnResp(SendMessageToZQResp{result->error, result->errorDescription, result->extendInfo});
	}
	return true;
}

} // namespace share
