#pragma once

#include "platform/platform.h"
#include "publisher/analytics/analytics_interface.h"
#include "publisher/sdk/login_data.h"
#include "publisher/sdk/messenger_login.h"
#include "publisher/sdk/sharing.h"
#include "publisher/sdk/vn_iap_pay.h"
#include "publisher/stats/kpq.h"

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// The publisher's account services. A game that isn't set up for a messenger logs the player in locally, with
// an account that this installation keeps for good. All answers come in a later turn of the main loop.
class VNPlatform {
public:
	explicit VNPlatform(Platform& platform);

	// Leads to exactly one of the two signals. A second login cancels the first, and so does waiting too
	// long: whoever leaves the messenger's page says nothing.
	void Login(LoginKind);
	void CancelLogin();
	Signal<LoginDataRecord> loginSucceeded;
	Signal<LoginFailure> loginFailed;
	void Logout(LoginKind);
	Signal<std::string, std::string, std::string>
		notice; // title, text and button of what the player has to know

	// Both lead to one of these two signals.
	void RequestLoginData();
	void RefreshToken(LoginKind);
	Signal<LoginDataRecord> loginDataReceived;
	Signal<LoginFailure> loginDataFailed;

	std::optional<LoginDataRecord> LoginData() const; // none without a login, like the next two
	std::optional<PaymentInfo> GetPaymentInfo() const;
	std::optional<std::string> Token() const;

	// Who pays, when the player came in by another login than the publisher's; without one it is that again.
	void SetPayer(std::optional<LoginDataRecord>);
	std::optional<LoginDataRecord> Payer() const { return payer ? payer : LoginData(); }

	std::string loginType; // as reports name it
	// Tells the publisher what happened, as one event with a text.
	bool ReportEvent(const std::string& name, const std::string& text, analytics::Delivery);

	// Whether the player lets this game measure how it is used. It can only where it has a server for that.
	bool CanMeasure() const;
	bool IsMeasuring() const;
	void SetMeasuring(bool on);

	// How the last run ended that didn't end by itself: when and where. Empty when none did.
	std::string LastCrash() const;
	bool IsAppInstalled(LoginKind) const;

	void RequestFriendProfiles(std::function<void(std::vector<PublisherProfile>)> done);
	void RequestOwnProfile(std::function<void(PublisherProfile)> done);

	// Lets the player cut his head image out of a picture and sends it to the messenger. False without a
	// login there, or when nobody draws the screen.
	bool CanSetHeadImage() { return messengers->CanSetHeadImage(); }
	bool SetHeadImage(Image picture) { return messengers->SetHeadImage(std::move(picture)); }
	Signal<account::SetHeadImageViewController*> headImageScreen; // to be drawn until null comes

	// Stores each picture under the path at the same place of the second list.
	void DownloadImages(std::vector<std::string> urls, std::vector<std::string> paths);
	Signal<std::string, std::string> imageDownloaded; // folder, file

	// Without a payment server nobody can pay. A purchase leads to exactly one of the two signals; until then
	// further ones are ignored.
	bool CanPay() const { return payment.CanPay(); }
	std::vector<DiamondPack> DiamondPacks() const { return payment.DiamondPacks(); }
	void Purchase(const PurchaseOrder& order) { payment.Purchase(order); }
	Signal<> purchaseSucceeded;                          // the server has the diamonds
	Signal<PurchaseFailure, std::string> purchaseFailed; // and its number, if it has one yet
	// How an earlier one ended that was to follow. A refusal is told again in each run until he has read it.
	Signal<> purchaseDeliveredLate;
	Signal<std::string> purchaseRefusedLate;                                        // its number
	std::vector<std::string> RefusedPurchases() const { return payment.Refused(); } // those of this player
	void MarkRefusalAsTold(const std::string& number) { payment.MarkAsTold(number); }
	void RestorePurchases() { payment.RestorePurchases(); }
	Signal<std::string> purchaseRestored; // a product that was bought for good
	void RequestPresents() { payment.LaunchMpInfo(); }
	Signal<pay::MpInfo> presentsTold; // that come on top of a purchase now

	// Each leads to one of the two signals, as soon as the player comes back from the other app. A second one
	// cancels the first. The picture is a PNG or JPEG; a link can do without.
	void ShareLink(ShareTarget, const SharedTexts&, const std::string& url, ByteView picture);
	void ShareImage(ShareTarget, const SharedTexts&, ByteView picture);
	Signal<> shareSucceeded;
	Signal<ShareFailure> shareFailed;

	// Takes what other applications open the game with. False when it is nothing for the publisher.
	bool HandleOpenURL(const std::string& url);
	Signal<ShareTarget> wokenUp; // that app brought the player here, without having been asked

private:
	struct LocalAccount {
		std::string id, token;
		std::string Digest() const;
	};
	LocalAccount FindLocalAccount() const;
	LoginDataRecord LogInLocally(LoginKind);
	void Remember(const LoginDataRecord&, LoginKind);
	void BeginLogin(LoginKind);
	void EndLogin(const LoginDataRecord&, LoginKind);
	void CancelRefresh();
	void StartStatistics();
	void ReportLogin(const std::string& openId, LoginKind);
	void Later(Fn);

	Platform& platform;
	Sharing sharing{platform, {shareSucceeded, shareFailed, wokenUp}};
	Connection opened;
	analytics::AnalyticsInterface reports;
	std::optional<stats::KPQ> statistics;
	std::optional<LoginDataRecord> payer;
	VNIAPPay payment;
	std::optional<MessengerLogin> messengers;
	Timer login; // the longest that it may take
	bool isRefreshing = false;
	std::vector<HttpTransfer> downloads;
	const std::shared_ptr<bool> alive = std::make_shared<bool>();
};
