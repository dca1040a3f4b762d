#pragma once

#include "platform/image.h"
#include "platform/signal.h"
#include "publisher/sdk/login_data.h"
#include "publisher/sdk/purchase.h"
#include "publisher/sdk/share_data.h"

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

struct Platform;
class VNPlatform;
namespace account {
class SetHeadImageViewController;
}
using HeadImageScreen = account::SetHeadImageViewController; // see head_image.h

struct ShopOffer {
	std::string product, price;  // "0.99 EUR"; pretend money says so
	int diamonds = 0, extra = 0; // of which so many are a present
	bool isPretend = false;
};

// The game's side of the publisher's account services. Made once, before the first scene.
// Login types are the texts "ZQ", "Pixtal" and "Guest".
class PublisherService {
public:
	explicit PublisherService(Platform& platform);
	~PublisherService();
	static PublisherService& Instance(); // the one that runs

	// Leads to exactly one of the two signals, in a later frame.
	void Login(std::string_view loginType);
	Signal<LoginDataRecord> loginSucceeded;
	Signal<LoginFailure> loginFailed;

	void CancelLogin();
	Signal<std::string, std::string, std::string>
		notice; // title, text and button of what the player has to know
	void Logout(std::string_view loginType);
	void SetLoginType(std::string_view text);
	bool IsAppInstalled(int kind) const; // 0 to 2

	void ReportEvent(const std::string& name, const std::string& text);
	// Whether the player lets the game tell its makers how it is used; not every game can.
	bool CanMeasure() const;
	bool IsMeasuring() const;
	void SetMeasuring(bool on);
	std::string LastCrash() const; // when (seconds since 1970) and where; empty without one

	std::optional<LoginDataRecord> GetLoginData() const; // none without a login
	std::optional<PaymentInfo> GetToken() const;

	// Gets a fresh token, then runs pending once, also on failure. A second call replaces the first, whose
	// pending runs at once as failed.
	void RefreshToken(std::string_view loginType, std::function<void(bool succeeded)> pending);

	// Both always answer, in a later frame; without friends or profile with an empty list or entry.
	void RequestFriendProfiles(std::function<void(std::vector<PublisherProfile>)> done);
	void RequestOwnProfile(std::function<void(PublisherProfile)> done);
	void RequestSuggestedName(std::function<void(std::string)> done);

	bool CanSetHeadImage(); // who plays with ZQ has one there
	// Opens the screen on which the player cuts it; the signal is told it, and null when it has gone.
	bool SetHeadImage(Image);
	Signal<HeadImageScreen*> headImageScreen;

	// Stores each picture under the path at the same place of the second list.
	void DownloadImages(std::vector<std::string> urls, std::vector<std::string> paths);
	Signal<std::string, std::string> imageDownloaded; // folder, file

	// The shop: rows of Offers(), if CanPay(). For the chosen one
	//	service.Purchase({.product = offer.product, .player = uid});
	// and block the screen until exactly one of the first two signals answers, in a later frame; further
	// calls are ignored until then. After a success the server has the diamonds: ask it for the player's
	// values, also after the third signal, which comes at any time.
	bool CanPay() const;
	std::vector<ShopOffer> Offers() const;
	void Purchase(const PurchaseOrder&);
	void SetPayer(std::optional<LoginDataRecord>); // one who came in without the publisher
	Signal<> purchaseSucceeded;
	Signal<PurchaseFailure, std::string> purchaseFailed; // and its number, if it has one yet
	Signal<> purchaseDeliveredLate;
	Signal<std::string> purchaseRefusedLate; // its number; paid for earlier, and never to be delivered
	// Those that were refused, by number, for as long as this player has his account.
	std::vector<std::string> RefusedPurchases() const;
	void MarkRefusalAsTold(const std::string& number); // he has read it: no need to tell it again

	// Each leads to one of the two signals, as soon as the player is back from there.
	void ShareLink(ShareTarget, const SharedTexts&, const std::string& url, ByteView picture = {});
	void ShareImage(ShareTarget, const SharedTexts&, ByteView picture);
	Signal<> shareSucceeded;
	Signal<ShareFailure> shareFailed;

	void SetOnline(bool online) { isOnline = online; }
	bool IsOnline() const { return isOnline; }

	void ClearHandlers(); // of all signals above

private:
	void EndRefresh(bool succeeded);

	std::unique_ptr<VNPlatform> sdk;
	std::vector<Connection> connections;
	std::function<void(bool)> afterRefresh;
	bool isOnline = false;
};
