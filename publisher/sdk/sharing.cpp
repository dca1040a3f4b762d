/*
 * Builds a link or an image message for one of two messenger apps, sends it and turns the app's
 * reply into a success or failure signal. ShareLink and ShareImage first call Begin, which notes
 * the target in pending. A send that fails at once and an answer that arrives later both go
 * through End, which lets only the pending target pass. Answers come in by HandleOpenURL, whose
 * two parsers call back into OnResp.
 */
#include "publisher/sdk/sharing.h"

#include "publisher/account/app_id.h"

using namespace share;

namespace {

// What the apps show before the content is there.
Data Preview(ByteView picture) {
	// A picture that can't be decoded gives an empty preview; the message still goes out without
	// one.
	auto image = DecodeImage(picture);
	if (!image) return {};
	return EncodeJpeg(ZQApiFitImage(*std::move(image), 140, 140), 0.8);
}

// The apps take no more than 5 MiB, which a PNG of a large screen exceeds.
Bytes Fitting(ByteView picture) {
	// The limit is 5 << 20 = 5242880 bytes. A picture of just that size goes unchanged, and so
	// does a larger one that can't be decoded.
	const auto image = picture.size() > 5 << 20 ? DecodeImage(picture) : std::nullopt;
	return image ? EncodeJpeg(*image, 0.8) : Bytes(picture.begin(), picture.end());
}

} // namespace

Sharing::Sharing(Platform& platform, Signals signals)
	: zq(platform), pixtal(platform), platform(platform), signals(signals) {
	pixtal.RegisterApp(platform.application.Info("PXAppID"));
	const std::string id = platform.application.Info("ZQAppID");
	const auto ids = id.empty() ? std::nullopt : account::ConvertAppId(id);
	// Pixtal is registered by now, so a missing or unconvertible ZQ id leaves only ZQ without
	// registration.
	if (!ids) return;
	zq.RegisterZQConnectAppId(ids->connection);
	zq.RegisterPluginWithId(ids->zq);
}

bool Sharing::IsInstalled(ShareTarget target) const {
	return target == ShareTarget::ZQ ? zq.IsZQInstalled() : pixtal.IsPXAppInstalled();
}

void Sharing::ShareLink(
	ShareTarget target, const SharedTexts& texts, const std::string& url, ByteView picture) {
	Begin(target);
	if (target == ShareTarget::Pixtal) return SendToPixtal(texts, PXAppExtendObject{.url = url}, picture);
	ZQApiNewsObject news;
	news.title = texts.title;
	news.description = texts.description;
	news.url = url;
	news.previewImageData = Preview(picture);
	SendToZQ(std::move(news));
}

void Sharing::ShareImage(ShareTarget target, const SharedTexts& texts, ByteView picture) {
	Begin(target);
	const Bytes data = Fitting(picture);
	if (target == ShareTarget::Pixtal) return SendToPixtal(texts, PXImageObject{.imageData = data}, picture);
	ZQApiImageObject image;
	image.title = texts.title;
	image.description = texts.description;
	image.data = data;
	image.previewImageData = Preview(picture);
	SendToZQ(std::move(image));
}

void Sharing::SendToZQ(ZQContent content) {
	zq.RegisterZQConnectOpenId(openId);
	const ZQApiSendResult result = ZQApiInterface(zq).SendReq(SendMessageToZQReq{std::move(content)});
	// A preview that is still pending counts as sent: the share stays open until OnResp ends it.
	if (result == ZQApiSendResult::Sent || result == ZQApiSendResult::PendingPreviewImage) return;
	End(ShareTarget::ZQ,
		result == ZQApiSendResult::AppNotInstalled ? ShareFailure::AppMissing : ShareFailure::Failed);
}

void Sharing::SendToPixtal(const SharedTexts& texts, PXMediaObject object, ByteView picture) {
	SendMessageToPXReq request;
	request.openID = openId;
	request.message = {.title = texts.title,
		.description = texts.description,
		.thumbData = Preview(picture),
		.mediaObject = std::move(object)};
	if (!pixtal.IsPXAppInstalled())
		End(ShareTarget::Pixtal, ShareFailure::AppMissing);
	else if (!pixtal.SendReq(request))
		End(ShareTarget::Pixtal, ShareFailure::Failed);
}

void Sharing::Begin(ShareTarget target) {
	// A share that is still open ends as cancelled before the new one takes its place, so its
	// caller gets an answer too.
	if (pending) End(*pending, ShareFailure::Cancelled);
	pending = target;
}

// Any program can send an answer; without a question it counts for nothing.
void Sharing::End(ShareTarget target, std::optional<ShareFailure> failure) {
	// An empty pending differs from both targets, so a second answer to the same share stops here
	// as well.
	if (pending != target) return;
	pending.reset();
	if (target == ShareTarget::ZQ) zq.store.ClearApiLargeData();
	// Listeners hear of it from the loop, not from within ShareLink or ShareImage. The weak
	// pointer is checked before any member is touched, since this object may be gone by then.
	platform.loop.Post([this, failure, alive = std::weak_ptr(alive)] {
		if (alive.expired()) return;
		if (failure)
			signals.failed.Raise(*failure);
		else
			signals.succeeded.Raise();
	});
}

bool Sharing::HandleOpenURL(const std::string& url) {
	return pixtal.HandleOpenURL(url, *this) || ZQApiInterface(zq).HandleOpenURL(url, *this);
}

void Sharing::OnResp(const ZQResponse& response) {
	const auto* sent = std::get_if<SendMessageToZQResp>(&response);
	if (!sent) return;
	if (sent->result == "0")
		End(ShareTarget::ZQ, {});
	else
		End(ShareTarget::ZQ, sent->result == "-4" ? ShareFailure::Cancelled : ShareFailure::Failed);
}

void Sharing::OnResp(const PXResponse& response) {
	// An answer to a login has nothing to do with pending; it is passed on to whoever listens to
	// loginAnswered.
	if (const auto* login = std::get_if<SendAuthResp>(&response)) {
		loginAnswered.Raise(*login);
	} else if (const auto* sent = std::get_if<SendMessageToPXResp>(&response)) {
		const bool isCancelled = sent->errCode == -2 || sent->errCode == -4;
		if (sent->errCode == 0)
			End(ShareTarget::Pixtal, {});
		else
			End(ShareTarget::Pixtal, isCancelled ? ShareFailure::Cancelled : ShareFailure::Failed);
	}
}
