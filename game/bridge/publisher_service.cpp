/*
 * Passes the game's calls on to the publisher's sdk and raises the sdk's events again as signals
 * of its own, so that callers deal with texts, rows and callbacks instead of VNPlatform. Login
 * types come in as texts and become a LoginKind on the way. A token refresh is what keeps state
 * here: its callback waits in afterRefresh until the sdk reports login data or the lack of it. The
 * constructor has to run before Instance() is asked for, and the destructor ends that again.
 */
#include "game/bridge/publisher_service.h"

#include "game/core/game_text.h"
#include "publisher/sdk/vn_platform.h"

#include <cassert>

namespace {

// Set by the constructor and emptied by the destructor. It doesn't own the service, and a second
// service would take the place of the first.
PublisherService* running = nullptr;

// The match is exact, with upper and lower case: "guest" or an empty text gives None, which goes
// on to the sdk like the other kinds.
LoginKind KindOf(std::string_view loginType) {
	if (loginType == "ZQ") return LoginKind::ZQ;
	if (loginType == "Pixtal") return LoginKind::Pixtal;
	if (loginType == "Guest") return LoginKind::Guest;
	return LoginKind::None;
}

} // namespace

// The handlers below keep this, so the service must stay where it was made. Its connections are
// declared after sdk and are therefore destroyed before it.
PublisherService::PublisherService(Platform& platform) : sdk(std::make_unique<VNPlatform>(platform)) {
	running = this;
	connections.push_back(
		sdk->loginSucceeded.Connect([this](const LoginDataRecord& record) { loginSucceeded.Raise(record); }));
	connections.push_back(
		sdk->loginFailed.Connect([this](LoginFailure failure) { loginFailed.Raise(failure); }));
	connections.push_back(
		sdk->notice.Connect([this](const std::string& title, const std::string& text,
								const std::string& button) { notice.Raise(title, text, button); }));
	connections.push_back(
		sdk->headImageScreen.Connect([this](HeadImageScreen* screen) { headImageScreen.Raise(screen); }));
	connections.push_back(sdk->imageDownloaded.Connect(
		[this](const std::string& folder, const std::string& file) { imageDownloaded.Raise(folder, file); }));
	connections.push_back(sdk->shareSucceeded.Connect([this] { shareSucceeded.Raise(); }));
	connections.push_back(
		sdk->shareFailed.Connect([this](ShareFailure failure) { shareFailed.Raise(failure); }));
	// The two loginData events are not passed on as signals. They end a waiting RefreshToken, and
	// do nothing when none waits.
	connections.push_back(
		sdk->loginDataReceived.Connect([this](const LoginDataRecord&) { EndRefresh(true); }));
	connections.push_back(sdk->purchaseSucceeded.Connect([this] { purchaseSucceeded.Raise(); }));
	connections.push_back(
		sdk->purchaseFailed.Connect([this](PurchaseFailure failure, const std::string& number) {
			// The number goes along because a purchase can fail after it was given one, and the
			// listener may have to name it to the player.
			purchaseFailed.Raise(failure, number);
		}));
	connections.push_back(sdk->purchaseDeliveredLate.Connect([this] { purchaseDeliveredLate.Raise(); }));
	connections.push_back(sdk->purchaseRefusedLate.Connect(
		[this](const std::string& number) { purchaseRefusedLate.Raise(number); }));
	connections.push_back(sdk->loginDataFailed.Connect([this](LoginFailure) { EndRefresh(false); }));
}

PublisherService::~PublisherService() { running = nullptr; }

PublisherService& PublisherService::Instance() {
	assert(running);
	return *running;
}

void PublisherService::Login(std::string_view loginType) { sdk->Login(KindOf(loginType)); }

void PublisherService::CancelLogin() { sdk->CancelLogin(); }

bool PublisherService::CanSetHeadImage() { return sdk->CanSetHeadImage(); }

bool PublisherService::SetHeadImage(Image picture) { return sdk->SetHeadImage(std::move(picture)); }

void PublisherService::Logout(std::string_view loginType) { sdk->Logout(KindOf(loginType)); }

// Kept as a text, without KindOf, so an unknown type is not turned into None here as it would be
// by Login.
void PublisherService::SetLoginType(std::string_view text) { sdk->loginType = text; }

// The number is cast without a check, so what callers pass depends on the order of the values in
// LoginKind.
bool PublisherService::IsAppInstalled(int kind) const { return sdk->IsAppInstalled(LoginKind(kind)); }

void PublisherService::ReportEvent(const std::string& name, const std::string& text) {
	sdk->ReportEvent(name, text, analytics::Delivery::RealTime);
}

bool PublisherService::CanMeasure() const { return sdk->CanMeasure(); }

bool PublisherService::IsMeasuring() const { return sdk->IsMeasuring(); }

void PublisherService::SetMeasuring(bool on) { sdk->SetMeasuring(on); }

std::string PublisherService::LastCrash() const { return sdk->LastCrash(); }

std::optional<LoginDataRecord> PublisherService::GetLoginData() const { return sdk->LoginData(); }

std::optional<PaymentInfo> PublisherService::GetToken() const { return sdk->GetPaymentInfo(); }

void PublisherService::RefreshToken(std::string_view loginType, std::function<void(bool)> pending) {
	// A refresh that still waits is told of its failure before its place is taken; otherwise its
	// caller would never hear an answer.
	EndRefresh(false);
	// Stored before the sdk is asked, so that an answer finds the callback in its place.
	afterRefresh = std::move(pending);
	sdk->RefreshToken(KindOf(loginType));
}

void PublisherService::EndRefresh(bool succeeded) {
	// The member is emptied before the callback runs, so a further event from the sdk can't run it
	// a second time. With nothing waiting the exchange yields an empty function, and nothing is
	// called.
	if (const auto pending = std::exchange(afterRefresh, {})) pending(succeeded);
}

void PublisherService::RequestFriendProfiles(std::function<void(std::vector<PublisherProfile>)> done) {
	sdk->RequestFriendProfiles(std::move(done));
}

void PublisherService::RequestOwnProfile(std::function<void(PublisherProfile)> done) {
	sdk->RequestOwnProfile(std::move(done));
}

void PublisherService::RequestSuggestedName(std::function<void(std::string)> done) {
	// A player without a profile gets an empty name, as the empty entry is handed on like a real
	// one. The callback is called without a check and must hold a function.
	RequestOwnProfile([done = std::move(done)](const PublisherProfile& profile) { done(profile.name); });
}

void PublisherService::DownloadImages(std::vector<std::string> urls, std::vector<std::string> paths) {
	sdk->DownloadImages(std::move(urls), std::move(paths));
}

bool PublisherService::CanPay() const { return sdk->CanPay(); }

// Makes the rows anew from the sdk's packs at each call, in their order. The pack's id becomes the
// product, which is what a PurchaseOrder has to name.
std::vector<ShopOffer> PublisherService::Offers() const {
	std::vector<ShopOffer> offers;
	for (const DiamondPack& pack : sdk->DiamondPacks()) {
		// A real pack with price "0.99" and currency "EUR" reads "0.99 EUR". Pretend money takes
		// its wording from the game's texts and leaves the currency out.
		std::string price = pack.isPretend ? GameText::Format("pretend_price", {{"price", pack.price}})
										   : pack.price + ' ' + pack.currency;
		offers.push_back({pack.id, std::move(price), pack.diamonds, pack.extra, pack.isPretend});
	}
	return offers;
}

void PublisherService::Purchase(const PurchaseOrder& order) { sdk->Purchase(order); }

std::vector<std::string> PublisherService::RefusedPurchases() const { return sdk->RefusedPurchases(); }

void PublisherService::MarkRefusalAsTold(const std::string& number) { sdk->MarkRefusalAsTold(number); }

void PublisherService::SetPayer(std::optional<LoginDataRecord> login) { sdk->SetPayer(std::move(login)); }

void PublisherService::ShareLink(
	ShareTarget target, const SharedTexts& texts, const std::string& url, ByteView picture) {
	sdk->ShareLink(target, texts, url, picture);
}

void PublisherService::ShareImage(ShareTarget target, const SharedTexts& texts, ByteView picture) {
	sdk->ShareImage(target, texts, picture);
}

// Drops the listeners of the game, not the connections to the sdk: later events still reach these
// signals, and whoever connects afterwards hears them. A waiting token refresh is not touched and
// still gets its answer.
void PublisherService::ClearHandlers() {
	shareSucceeded.Clear();
	shareFailed.Clear();
	loginSucceeded.Clear();
	loginFailed.Clear();
	notice.Clear();
	imageDownloaded.Clear();
	purchaseSucceeded.Clear();
	purchaseFailed.Clear();
	purchaseDeliveredLate.Clear();
	purchaseRefusedLate.Clear();
}
