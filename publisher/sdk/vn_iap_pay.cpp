#include "publisher/sdk/vn_iap_pay.h"

#include "platform/text.h"
#include "publisher/sdk/vn_platform.h"

#include <algorithm>

namespace {

constexpr double pauseBetweenDeliveries = 60;  // seconds
constexpr const char* pretendCurrency = "XTS"; // the code that is kept for tests

// Paid requests prove the login with the token made for them, if there is one.
pay::Text OpenKey(const LoginDataRecord& login) {
	return login.payToken.empty() ? login.accessToken : login.payToken;
}

} // namespace

VNIAPPay::VNIAPPay(Platform& platform, VNPlatform& sdk)
	: platform(platform), sdk(sdk), helper(platform, *this) {
	if (const std::string offer = platform.application.Info("TRNX_OfferId"); !offer.empty())
		helper.SetOfferId(offer);
}

bool VNIAPPay::CanPay() const { return helper.HasServer() && helper.JudgeIsCanPay(); }

std::vector<DiamondPack> VNIAPPay::DiamondPacks() const {
	std::vector<DiamondPack> packs;
	for (const Json& product : platform.application.ListSetting("store.products")) {
		const auto locale = Split(JsonText(product, "locale"), '=');
		const int diamonds = int(JsonInteger(product, "diamonds"));
		const std::string currency = locale.size() > 1 ? locale[1] : "";
		if (diamonds > 0)
			packs.push_back({JsonText(product, "id"), diamonds, int(JsonInteger(product, "extra")),
				JsonText(product, "price"), currency, currency == pretendCurrency});
	}
	return packs;
}

pay::Record VNIAPPay::Fill(const PurchaseOrder& order) const {
	const auto login = sdk.Payer();
	const auto packs = DiamondPacks();
	const auto pack = std::ranges::find(packs, order.product, &DiamondPack::id);
	if (!login || !CanPay() || pack == packs.end()) return nullptr;

	const auto info = std::make_shared<pay::RequestInfo>();
	info->openid = login->openID;
	info->openKey = OpenKey(*login);
	info->sessionId = login->sessionID;
	info->sessionType = login->sessionType;
	info->pf = login->pf;
	info->pfkey = login->pfKey;
	info->productid = order.product;
	info->payitem = std::to_string(pack->diamonds);
	info->quantity = order.quantity;
	info->zoneid = order.player;
	info->varItem = "diamond";
	info->isDepositGameCoin = true;
	return info;
}

void VNIAPPay::Purchase(const PurchaseOrder& order) {
	if (purchase || failure.IsSet()) return;
	purchase = Fill(order);
	if (purchase)
		helper.Pay(purchase);
	else
		Fail(PurchaseFailure::Failed);
}

void VNIAPPay::DeliverAgain() {
	again = {};
	const auto login = sdk.Payer();
	if (!login || !helper.HasServer()) return;
	if (purchase) // it may be on its way
		TryAgainLater();
	else
		helper.RestoreFailueDistributeGoods(OpenKey(*login), login->openID);
}

void VNIAPPay::TryAgainLater() {
	again = platform.loop.After(pauseBetweenDeliveries, [this] { DeliverAgain(); });
}

void VNIAPPay::Fail(PurchaseFailure reason) {
	failure = platform.loop.After(0, [this, reason] {
		purchase = nullptr;
		failure = {};
		sdk.purchaseFailed.Raise(reason);
	});
}

void VNIAPPay::LoseDelivery(const pay::Record& info) {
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
	if (info == purchase)
		Fail(PurchaseFailure::Failed);
	else
		TryAgainLater();
}

void VNIAPPay::OnIAPPayFailue(const pay::Record&, const Error& error) {
	const bool isCancelled = error.domain == storeErrorDomain && error.code == StoreError::Cancelled;
	Fail(isCancelled ? PurchaseFailure::Cancelled : PurchaseFailure::Failed);
}

void VNIAPPay::OnDistributeGoodsFinish(const pay::Record& info) {
	if (info != purchase) {
		sdk.purchaseDeliveredLate.Raise();
		return;
	}
	purchase = nullptr;
	sdk.purchaseSucceeded.Raise();
}

void VNIAPPay::OnDistributeGoodsFailue(const pay::Record& info, const std::string&, int, bool isKept) {
	if (isKept)
		LoseDelivery(info);
	else if (info == purchase)
		Fail(PurchaseFailure::Failed);
}
