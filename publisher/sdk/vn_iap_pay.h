#pragma once

#include "publisher/pay/iap_pay_helper.h"
#include "publisher/sdk/purchase.h"

class VNPlatform;

// The player's purchases: one at a time, each with one answer. What is paid for is delivered again until the
// server has taken it.
class VNIAPPay : pay::IAPPayDelegate {
public:
	VNIAPPay(Platform&, VNPlatform&);

	bool CanPay() const;
	std::vector<DiamondPack> DiamondPacks() const;
	void Purchase(const PurchaseOrder&);
	void DeliverAgain(); // for the player who is logged in

private:
	pay::Record Fill(const PurchaseOrder&) const; // null when nobody can buy that
	void Fail(PurchaseFailure);
	void LoseDelivery(const pay::Record&);
	void TryAgainLater();

	void ParameterWrong(const std::string&) override { Fail(PurchaseFailure::Failed); }
	void OnLoginExpiry(const pay::Record&) override;
	void OnNetWorkEorror(pay::Stage, const pay::Record&) override;
	void OnOrderFailue(const pay::Record&, const std::string&, int) override;
	void OnGetProductInfoFailue(const pay::Record&) override { Fail(PurchaseFailure::Failed); }
	void OnIAPPayFailue(const pay::Record&, const Error&) override;
	void OnDistributeGoodsFinish(const pay::Record&) override;
	void OnDistributeGoodsFailue(const pay::Record&, const std::string&, int, bool isKept) override;

	Platform& platform;
	VNPlatform& sdk;
	pay::Record purchase; // under way
	Timer failure, again;
	pay::IAPPayHelper helper;
};
