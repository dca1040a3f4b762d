#pragma once

#include "publisher/sdk/share_data.h"
#include "publisher/share/px_api.h"
#include "publisher/share/zq_api.h"

#include <memory>
#include <optional>
#include <string>

// Hands what the player shares to a messenger app and understands what comes back from it.
class Sharing : share::ZQApiInterfaceDelegate, share::PXApiDelegate {
public:
	struct Signals {
		Signal<>& succeeded;
		Signal<ShareFailure>& failed;
		Signal<ShareTarget>& wokenUp;
	};
	Sharing(Platform& platform, Signals signals);

	void ShareLink(ShareTarget, const SharedTexts&, const std::string& url, ByteView picture);
	void ShareImage(ShareTarget, const SharedTexts&, ByteView picture);
	share::Text openId; // by which the target knows the player, if it does

	bool IsInstalled(ShareTarget) const;
	bool HandleOpenURL(const std::string& url); // false when it is of neither app
	Signal<share::SendAuthResp> loginAnswered;  // by the Pixtal app

	share::ZQApi zq;
	share::PXApi pixtal;

private:
	void SendToZQ(share::ZQContent);
	void SendToPixtal(const SharedTexts&, share::PXMediaObject, ByteView picture);
	void Begin(ShareTarget);
	void End(ShareTarget, std::optional<ShareFailure>);

	void OnReq(const share::ZQRequest&) override { signals.wokenUp.Raise(ShareTarget::ZQ); }
	void OnResp(const share::ZQResponse&) override;
	void OnReq(const share::PXRequest&) override { signals.wokenUp.Raise(ShareTarget::Pixtal); }
	void OnResp(const share::PXResponse&) override;

	Platform& platform;
	const Signals signals;
	std::optional<ShareTarget> pending;
	const std::shared_ptr<bool> alive = std::make_shared<bool>();
};
