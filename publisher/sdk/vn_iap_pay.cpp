/*
 * Runs one purchase of diamonds at a time and keeps delivering what has been paid for. Purchase
 * turns an order into a record and gives it to the helper, whose callbacks finish it through
 * OnDistributeGoodsFinish, Fail or LoseDelivery. The record in purchase is compared by pointer: a
 * callback with another record belongs to an earlier purchase and gets the signals for late news.
 * Four timers share the work: silence limits the wait, again repeats deliveries, failure and
 * telling put signals off to the loop.
 */
#include "publisher/sdk/vn_iap_pay.h"

#include "platform/text.h"
#include <algorithm>

namespace {

constexpr double pauseBetweenDeliveries = 60;  // seconds
constexpr double longestSilence = 15;          // of the payment server, while the player waits
constexpr const char* pretendCurrency = "XTS"; // the code that is kept for tests

// Paid requests prove the login with the token made for them, if there is one.
pay::Text OpenKey(const LoginDataRecord& login) {
	return login.payToken.empty() ? login.accessToken : login.payToken;
}

} // namespace

VNIAPPay::VNIAPPay(Platform& platform, Payer payer, Signals signals)
	: platform(platform), payer(std::move(payer)), signals(signals), helper(platform, *this) {
	if (const std::string offer = platform.application.Info("TRNX_OfferId"); !offer.empty())
		helper.SetOfferId(offer);
}

bool VNIAPPay::CanPay() const { return helper.HasServer() && helper.JudgeIsCanPay(); }

std::vector<DiamondPack> VNIAPPay::DiamondPacks() const {
	std::vector<DiamondPack> packs;
	for (const Json& product : platform.application.ListSetting("store.products")) {
		// The currency is what follows the first equals sign: "de_DE@currency=EUR" gives "EUR".
		// Without the sign it stays empty.
		const auto locale = Split(JsonText(product, "locale"), '=');
		const int diamonds = int(JsonInteger(product, "diamonds"));
		const std::string currency = locale.size() > 1 ? locale[1] : "";
		// A product without a positive number of diamonds is left out, so Fill can't find it and
		// its purchase fails.
		if (diamonds > 0)
			packs.push_back({JsonText(product, "id"), diamonds, int(JsonInteger(product, "extra")),
				JsonText(product, "price"), currency, currency == pretendCurrency});
	}
	return packs;
}

pay::Record VNIAPPay::Buyer() const {
	const auto login = payer();
	if (!login || !CanPay()) return nullptr;
	const auto info = std::make_shared<pay::RequestInfo>();
	info->openid = login->openID;
	info->openKey = OpenKey(*login);
	info->sessionId = login->sessionID;
	info->sessionType = login->sessionType;
	info->pf = login->pf;
	info->pfkey = login->pfKey;
	return info;
}

pay::Record VNIAPPay::Fill(const PurchaseOrder& order) const {
	const pay::Record info = Buyer();
	const auto packs = DiamondPacks();
	const auto pack = std::ranges::find(packs, order.product, &DiamondPack::id);
	if (!info || pack == packs.end()) return nullptr;
	info->productid = order.product;
	// The item is the diamonds of one pack as text. Two packs of 60 give payitem "60" and quantity
	// 2.
	info->payitem = std::to_string(pack->diamonds);
	info->quantity = order.quantity;
	info->zoneid = order.player;
	info->varItem = "diamond";
	info->isDepositGameCoin = true;
	return info;
}

void VNIAPPay::Purchase(const PurchaseOrder& order) {
	// A failure that is set but not yet told also blocks, or its signal would seem to belong to
	// the new purchase. The order is then dropped without a signal.
	if (purchase || failure.IsSet()) return;
	purchase = Fill(order);
	if (!purchase) return Fail(PurchaseFailure::Failed);
	// The clock starts before Pay, so that a callback from within Pay that ends the purchase can
	// stop it too.
	WaitForServer();
	helper.Pay(purchase);
}

void VNIAPPay::RestorePurchases() {
	if (const pay::Record buyer = Buyer()) helper.RestoreCompletedTransactions(*buyer);
}

void VNIAPPay::LaunchMpInfo() {
	if (const pay::Record buyer = Buyer()) helper.LaunchMpInfo(buyer);
}

void VNIAPPay::WaitForServer() {
	// A new timer takes the place of the old one. OnIAPPayFinish calls this again, which gives the
	// delivery 15 seconds of its own.
	silence = platform.loop.After(longestSilence, [this] { LetGo(); });
}

// A server that says nothing doesn't hold the player. What he has paid for follows.
void VNIAPPay::LetGo() {
	if (!purchase) return;
	// A receipt means that the money is spent, so the player is told that delivery follows.
	// Without one the helper decides: if it won't give up, the purchase stays under way.
	if (purchase->receipt)
		LoseDelivery(purchase);
	else if (helper.GiveUp())
		Fail(PurchaseFailure::NoNetwork);
}

void VNIAPPay::Welcome() {
	DeliverAgain();
	// Put off to the loop, so that the caller of Welcome can finish its own work and signals
	// first.
	telling = platform.loop.After(0, [this] { TellRefusals(); });
}

void VNIAPPay::DeliverAgain() {
	// Welcome can come in while a repeat is waiting; dropping the timer keeps a single chain of
	// repeats.
	again = {};
	const auto login = payer();
	if (!login || !helper.HasServer()) return;
	if (purchase) // it may be on its way
		TryAgainLater();
	else
		helper.RestoreFailueDistributeGoods(OpenKey(*login), login->openID);
}

void VNIAPPay::TryAgainLater() {
	again = platform.loop.After(pauseBetweenDeliveries, [this] { DeliverAgain(); });
}

// Once in each run, until the player is known to have read it.
void VNIAPPay::TellRefusals() {
	const auto login = payer();
	if (!login) return;
	for (const pay::Refusal& refusal : helper.GetRefused(login->openID)) {
		// The insertion succeeds only for a number that is new in this run, so a second Welcome
		// doesn't repeat the news.
		if (!refusal.isTold && told.insert(refusal.number).second) signals.refusedLate.Raise(refusal.number);
	}
}

std::vector<std::string> VNIAPPay::Refused() const {
	std::vector<std::string> numbers;
	const auto login = payer();
	if (!login) return numbers;
	for (const pay::Refusal& refusal : helper.GetRefused(login->openID)) numbers.push_back(refusal.number);
	return numbers;
}

void VNIAPPay::Fail(PurchaseFailure reason) {
	// The purchase is let go at once, so later callbacks with this record count as late ones. Its
	// number is kept for the signal.
	const pay::Record failed = std::exchange(purchase, nullptr);
	silence = {};
	failure = platform.loop.After(0, [this, reason, number = failed ? failed->billno : pay::Text()] {
		// Cleared before the signal, because Purchase refuses while it is set: a listener may buy
		// again straight away.
		failure = {};
		signals.failed.Raise(reason, number.value_or(""));
	});
}

void VNIAPPay::LoseDelivery(const pay::Record& info) {
	// The repeat is planned for older records too; only the purchase under way has a player
	// waiting for an answer.
	TryAgainLater();
	if (info == purchase) Fail(PurchaseFailure::DeliveryFollows);
}

void VNIAPPay::OnLoginExpiry(const pay::Record& info) {
	if (info->receipt)
		LoseDelivery(info);
	else if (info == purchase)
		Fail(PurchaseFailure::Failed);
}

void VNIAPPay::OnNetWorkEorror(pay::Stage stage, const pay::Record& info) {
	if (stage == pay::Stage::Delivery)
		LoseDelivery(info);
	else if (info == purchase)
		Fail(PurchaseFailure::NoNetwork);
}

void VNIAPPay::OnOrderFailue(const pay::Record& info, const std::string&, int) {
	if (info->receipt)
		LoseDelivery(info);
	else if (info == purchase)
		Fail(PurchaseFailure::Failed);
}

void VNIAPPay::OnIAPPayFailue(const pay::Record&, const Error& error) {
	const bool isCancelled = error.domain == storeErrorDomain && error.code == StoreError::Cancelled;
	Fail(isCancelled ? PurchaseFailure::Cancelled : PurchaseFailure::Failed);
}

void VNIAPPay::OnDistributeGoodsFinish(const pay::Record& info) {
	// Something paid for earlier has arrived. The purchase under way, if there is one, goes on
	// untouched.
	if (info != purchase) {
		signals.deliveredLate.Raise();
		return;
	}
	purchase = nullptr;
	silence = {};
	signals.succeeded.Raise();
}

void VNIAPPay::OnRestorNon_ConsumableFinish(const pay::Record& info) {
	signals.restored.Raise(pay::OrNull(info->productid));
}

void VNIAPPay::OnLaunMpFinish(const pay::Record&, const pay::MpInfo& presents) {
	signals.presentsTold.Raise(presents);
}

void VNIAPPay::OnDistributeGoodsFailue(const pay::Record& info, const std::string&, int, bool isKept) {
	// The helper still has the record, so another attempt can follow. Below this line the refusal
	// is final.
	if (isKept) return LoseDelivery(info);
	if (info != purchase) return TellRefusals();
	// Noted as told before Fail reports it, or TellRefusals would announce the same number again
	// in this run.
	told.insert(pay::OrNull(info->billno));
	Fail(PurchaseFailure::Refused);
}
