#pragma once

#include "publisher/pay/iap_pay_helper.h"
#include "publisher/sdk/login_data.h"
#include "publisher/sdk/purchase.h"

#include <functional>
#include <set>

// The player's purchases: one at a time, each with one answer. What is paid for is delivered again until the
// server has taken it.
class VNIAPPay : pay::IAPPayDelegate {
public:
	using Payer = std::function<std::optional<LoginDataRecord>()>;
	struct Signals {
		Signal<>& succeeded;
		Signal<PurchaseFailure, std::string>& failed;
		Signal<>& deliveredLate;
		Signal<std::string>& refusedLate;
		Signal<std::string>& restored;
		Signal<pay::MpInfo>& presentsTold;
	};
	VNIAPPay(Platform&, Payer, Signals);

	bool CanPay() const;
	std::vector<DiamondPack> DiamondPacks() const;
	void Purchase(const PurchaseOrder&);
	// Each is told by its signal, if there is something to tell.
	void RestorePurchases(); // what the player bought for good
	void LaunchMpInfo();     // what comes on top of a purchase now
	void Welcome();          // whoever has logged in gets what he paid for, or hears that he won't

	std::vector<std::string> Refused() const; // numbers of the payer's purchases that stay undelivered
	void MarkAsTold(const std::string& number) { helper.MarkAsTold(number); }

private:
	pay::Record Buyer() const;                    // null without a login, or when nobody can pay
	pay::Record Fill(const PurchaseOrder&) const; // null when nobody can buy that
	void Fail(PurchaseFailure);
	void WaitForServer();
	void LetGo();
	void DeliverAgain();
	void TellRefusals();
	void LoseDelivery(const pay::Record&);
	void TryAgainLater();

	void ParameterWrong(const std::string&) override { Fail(PurchaseFailure::Failed); }
	void OnLoginExpiry(const pay::Record&) override;
	void OnNetWorkEorror(pay::Stage, const pay::Record&) override;
	void OnOrderFailue(const pay::Record&, const std::string&, int) override;
	void OnGetProductInfoFailue(const pay::Record&) override { Fail(PurchaseFailure::Failed); }
	void OnIAPPayFailue(const pay::Record&, const Error&) override;
	void OnIAPPayFinish(const pay::Record&) override { WaitForServer(); }
	void OnDistributeGoodsFinish(const pay::Record&) override;
	void OnRestorNon_ConsumableFinish(const pay::Record&) override;
	void OnLaunMpFinish(const pay::Record&, const pay::MpInfo&) override;
	void OnDistributeGoodsFailue(const pay::Record&, const std::string&, int, bool isKept) override;

	Platform& platform;
	const Payer payer;
	const Signals signals;
	pay::Record purchase; // under way
	std::set<std::string> told;
	Timer failure, again, silence, telling;
	pay::IAPPayHelper helper;
};
