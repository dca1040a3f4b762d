#pragma once

#include "publisher/pay/client.h"
#include "publisher/pay/persistence.h"

namespace pay {

// At which request the network failed.
enum class Stage { Order = 1, Store = 2, Delivery = 3, Check = 4, Mp = 5 };

// Told how purchases go on, always on the main loop.
struct IAPPayDelegate {
	virtual ~IAPPayDelegate() = default;
	virtual void ParameterWrong(const std::string& /*message*/) {}
	virtual void LogLine(const std::string&) {}
	virtual void OnLoginExpiry(const Record&) {} // whatever was asked for
	virtual void OnNetWorkEorror(Stage, const Record&) {}

	virtual void OnOrderFinish(const std::string& /*billno*/, const Record&) {}
	virtual void OnOrderFailue(const Record&, const std::string& /*message*/, int /*code*/) {}
	virtual void OnGetProductInfoFailue(const Record&) {}
	virtual void OnIAPPayFailue(const Record&, const Error&) {}
	virtual void OnIAPPayFinish(const Record&) {} // paid for; the delivery is under way

	virtual void OnDistributeGoodsFinish(const Record&) {}
	// One that is kept is delivered again later; any other stays on record as refused.
	virtual void OnDistributeGoodsFailue(
		const Record&, const std::string& /*message*/, int /*code*/, bool /*isKept*/) {}
	virtual void DistributeGoodsWithCount(int) {} // so many are delivered again

	virtual void GetrestoreInfoFailue(const Error&) {}
	virtual void OnRestorNon_ConsumableFinish(const Record&) {}
	virtual void OnRestorNon_ConsumableFailue(const Record&, const std::string& /*message*/, int /*code*/) {}

	virtual void OnLaunMpFinish(const Record&, const MpInfo&) {}
	virtual void OnLaunMpFailue(const Record&, const std::string& /*message*/, int /*code*/) {}
};

// Drives purchases: keys, order, payment in the store, delivery by the payment server. What is paid for lies
// in the store or in a file of its own until it is delivered, so that it survives whatever ends in between.
class IAPPayHelper {
public:
	IAPPayHelper(Platform&, IAPPayDelegate&); // which outlives it
	IAPPayHelper(const IAPPayHelper&) = delete;

	bool JudgeIsCanPay() const { return platform.store.CanPay(); }
	bool HasServer() const { return !Url("http", {}, "").empty(); } // without one nothing is sent
	void SetOfferId(const Text&);

	// One at a time.
	void Pay(Record);
	// Before anything is paid, without a word. False when the store has it already: then that ends it.
	bool GiveUp();
	// What the player bought for good.
	void RestoreCompletedTransactions(const RequestInfo& player);
	// What he paid for and never got.
	void RestoreFailueDistributeGoods(const Text& openKey, const Text& openid);
	void LaunchMpInfo(Record);

	// Purchases that were paid for and that the server refused to deliver.
	std::vector<Refusal> GetRefused(const Text& openid) const { return persistence.GetRefused(openid); }
	void MarkAsTold(const std::string& number) const { persistence.MarkAsTold(number); }

private:
	std::string Url(std::string_view scheme, const Text& offerId, std::string_view operation) const;
	std::string OrderUrl(const Text& offerId) const { return Url("http", offerId, "iap_proc"); }
	bool CheckParameter(const RequestInfo&);
	void Start(const Record&, RequestKey, std::string url);
	void ChangeKey(const Record&);
	void ContinueWithKey(const Record&);
	void PayOrder(const Record&);
	void RestoreGoods(const Record&);
	void DistributeGoods(const Record&);

	bool IsGivenUp(const Record&) const;
	bool MayKeyBeLost(const Answer&);
	std::vector<Record> Undelivered(const Text& openid) const;
	bool ForgetTransaction(const RequestInfo&);
	bool Forget(const RequestInfo&);

	void OnFinish(const Answer&);
	void OnKey(const Answer&);
	void OnDelivery(const Answer&);
	void OnError(const Record&);

	void ReceiveProducts(const Record&, const Result<std::vector<StoreProduct>>&);
	void CompleteTransaction(const StoreTransaction&);
	void FailedTransaction(const StoreTransaction&);
	void RestoreTransaction(const StoreTransaction&);

	Platform& platform;
	IAPPayDelegate& delegate;
	APGlobalInfoManager settings;
	PayIAPInfoPersistence persistence;
	HttpClientHelper client;
	Record requestInfo;                    // the purchase under way
	std::string tag;                       // of its payment, until that is answered
	std::map<std::string, Record> unsaved; // paid for, but only the store could keep them: by transaction
	std::vector<Connection> connections;
	const std::shared_ptr<bool> alive = std::make_shared<bool>();
};

} // namespace pay
