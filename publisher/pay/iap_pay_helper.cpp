/*
 * Takes a purchase through its steps as a chain of callbacks: Pay checks it, ChangeKey obtains the
 * keys, PayOrder places the order, ReceiveProducts hands the payment to the store,
 * CompleteTransaction saves what was paid and DistributeGoods has it delivered. Answers of the
 * payment server come in through OnFinish, which picks the next step by the record's requestKey;
 * after a key exchange ContinueWithKey picks it by purpose. Redeliveries and restored purchases
 * join the same chain at ChangeKey. The members requestInfo and tag tell the purchase under way
 * from older ones whose answers arrive late.
 */
#include "publisher/pay/iap_pay_helper.h"

#include "platform/log.h"
#include "platform/text.h"

#include <algorithm>
#include <cstdlib>
#include <fmt/format.h>

namespace pay {

IAPPayHelper::IAPPayHelper(Platform& platform, IAPPayDelegate& delegate)
	: platform(platform), delegate(delegate), settings(platform.application),
	  persistence(platform.folders.sdk, settings.fileKey), client(platform, settings) {
	constexpr std::size_t largestFile = 1 << 20;
	LoadConfigFile(
		settings, ReadTextFile(platform.folders.resources / "ap_user_config.xml", largestFile).value_or(""));
	// A secret key kept from an earlier run spares ChangeKey its first round.
	settings.appSecretKey = persistence.GetSecretKey();

	connections.push_back(client.finished.Connect([this](const Answer& answer) { OnFinish(answer); }));
	connections.push_back(client.failed.Connect([this](const Record& info) { OnError(info); }));
	// Here this-> is needed: the bare name would mean the constructor's parameter, which the
	// lambda does not capture.
	connections.push_back(
		client.logged.Connect([this](const std::string& line) { this->delegate.LogLine(line); }));
	connections.push_back(platform.store.restoreFailed.Connect(
		[this](const Error& error) { this->delegate.GetrestoreInfoFailue(error); }));
	connections.push_back(
		platform.store.updated.Connect([this](const std::vector<StoreTransaction>& transactions) {
			for (const StoreTransaction& transaction : transactions) {
				switch (transaction.state) {
				case StoreTransaction::Purchasing: break;
				case StoreTransaction::Purchased: CompleteTransaction(transaction); break;
				case StoreTransaction::Failed: FailedTransaction(transaction); break;
				case StoreTransaction::Restored: RestoreTransaction(transaction); break;
				}
			}
		}));
}

void IAPPayHelper::SetOfferId(const Text& offerId) { settings.offerID = offerId; }

std::string IAPPayHelper::Url(
	std::string_view scheme, const Text& offerId, std::string_view operation) const {
	const bool isReal = settings.currentSetting == Setting::Release;
	const std::string host = platform.application.Setting(isReal ? "pay.production" : "pay.sandbox");
	if (host.empty()) return {};
	// A host configured with a scheme of its own keeps it; the argument counts for bare hosts
	// alone.
	const std::string start = host.find("://") == host.npos ? fmt::format("{}://{}", scheme, host) : host;
	return fmt::format("{}/v1/r/{}/{}", start, OrNull(offerId), operation);
}

void IAPPayHelper::Start(const Record& info, RequestKey key, std::string url) {
	info->requestKey = key;
	info->url = std::move(url);
	client.StartRequest(info);
}

// Purchase

bool IAPPayHelper::CheckParameter(const RequestInfo& info) {
	const char* wrong = info.quantity < 1                              ? "Quantity 不能小于1"
						: info.productType < 0 || info.productType > 4 ? "product type 不合法"
						: info.productType == 2 && info.quantity != 1 ? "自动续费类型 Quantity 只能为1"
																	  : nullptr;
	if (wrong) delegate.ParameterWrong(wrong);
	return !wrong;
}

void IAPPayHelper::Pay(Record info) {
	// From here on this record is the purchase under way. With the tag cleared, a payment still
	// open for an earlier purchase no longer matches: it is saved when it completes, but not
	// delivered at once.
	requestInfo = info;
	tag.clear();
	info->appid = settings.offerID;
	if (!CheckParameter(*info)) return;
	info->isChangeKey = false;
	info->purpose = Purpose::Purchase;
	ChangeKey(info);
}

bool IAPPayHelper::GiveUp() {
	// A tag means that the store has the payment, a receipt that it is paid. In both cases the
	// purchase has to run its course.
	if (!tag.empty() || !requestInfo || requestInfo->receipt) return false;
	requestInfo = nullptr;
	return true;
}

// Whatever is answered now, nothing may be paid for it any more.
bool IAPPayHelper::IsGivenUp(const Record& info) const {
	const bool isOrder = info->requestKey == RequestKey::ChangeKey || info->requestKey == RequestKey::Order;
	// This compares pointers, not contents: after GiveUp or a Pay with another record, the old
	// record no longer equals requestInfo and its late answers are dropped.
	return isOrder && info->purpose == Purpose::Purchase && !info->receipt && info != requestInfo;
}

// Gets a pay key in one or two rounds with the same record. Without a secret key the first round
// asks for one (KeyType::Secret), OnKey stores it and sends the record again for the pay key
// (KeyType::Pay). With a secret key at hand only the second round is needed, and with a pay key
// for this player neither is.
void IAPPayHelper::ChangeKey(const Record& info) {
	if (settings.HasPayKeyFor(info->openid)) return ContinueWithKey(info);
	info->keyType = settings.appSecretKey ? KeyType::Pay : KeyType::Secret;
	// A redelivery goes by the offer it was bought under, which may differ from the one set now.
	const Text& offerId = info->purpose == Purpose::Redelivery ? info->appid : settings.offerID;
	Start(info, RequestKey::ChangeKey, Url("https", offerId, "mobile_get_key"));
}

void IAPPayHelper::OnKey(const Answer& answer) {
	const Record& info = answer.info;
	if (answer.isEorror) {
		// The secret round has nothing to fall back on, and isChangeKey allows one fallback per
		// exchange. So a failed pay round leads to a secret round and a second pay round, and if
		// that fails too, the error is reported.
		if (info->keyType == KeyType::Secret || info->isChangeKey)
			return delegate.OnOrderFailue(info, answer.eorrorMessage, answer.eorrorCode);
		info->isChangeKey = true; // the server may have forgotten the secret key
		info->keyType = KeyType::Secret;
		return client.StartRequest(info);
	}
	if (info->keyType == KeyType::Secret) {
		persistence.SaveSecretKey(*answer.key);
		settings.appSecretKey = answer.key;
		info->keyType = KeyType::Pay;
		return client.StartRequest(info);
	}
	settings.appPayKey = *answer.key;
	settings.payKeyOwner = info->openid;
	// The new key has to prove itself again; until it does, MayKeyBeLost takes a refusal at its
	// word.
	settings.hasPayKeyServed = false;
	ContinueWithKey(info);
}

void IAPPayHelper::ContinueWithKey(const Record& info) {
	switch (info->purpose) {
	// A receipt is there when a delivery was refused for its key: the goods are paid for, so a new
	// order would charge the player twice.
	case Purpose::Purchase: return info->receipt ? DistributeGoods(info) : PayOrder(info);
	// The new key serves all of the player's open purchases, so the list is gone through from the
	// start, not just this record.
	case Purpose::Redelivery: return RestoreFailueDistributeGoods(info->openKey, info->openid);
	case Purpose::Restore: return RestoreGoods(info);
	}
}

void IAPPayHelper::PayOrder(const Record& info) {
	// Set again, since SetOfferId may have been called while the keys were exchanged.
	info->appid = settings.offerID;
	Start(info, RequestKey::Order, OrderUrl(settings.offerID));
}

void IAPPayHelper::ReceiveProducts(const Record& info, const Result<std::vector<StoreProduct>>& answer) {
	if (IsGivenUp(info)) return;
	if (answer.error) {
		client.AppleLog("-----------产品失败信息--------------");
		return delegate.OnIAPPayFailue(info, *answer.error);
	}
	client.AppleLog("-----------收到产品反馈信息--------------");
	if (!answer.value || answer.value->empty()) return delegate.OnGetProductInfoFailue(info);

	const StoreProduct& product = answer.value->front();
	// For example, a price of "0.99" and a quantity of 3 give "2.97". A price that does not begin
	// with a number gives "0.00".
	info->amt = fmt::format("{:.2f}", std::strtof(product.price.c_str(), nullptr) * float(info->quantity));
	// The currency follows the '=': "en_US@currency=USD" gives "USD". Without one, currencyType
	// stays as it was.
	if (const auto parts = Split(product.locale, '='); parts.size() > 1) info->currencyType = parts[1];
	if (!JudgeIsCanPay())
		return delegate.OnIAPPayFailue(
			info, {storeErrorDomain, StoreError::Unknown, "Payments are switched off"});
	client.AppleLog("---------发送购买请求------------");
	// The tag holds the purchase's fields as they are now, so amount, currency and bill number
	// must be set before it is made. It must be set before AddPayment, because the store's answer
	// is matched against it.
	tag = persistence.ToTag(*info);
	platform.store.AddPayment(product.id, info->quantity, tag);
}

// The payment carries its purchase. Until that lies in the file or is delivered the store may not forget it.
void IAPPayHelper::CompleteTransaction(const StoreTransaction& transaction) {
	Record info = persistence.FromTag(transaction.tag);
	if (!info) return Log("A payment of unknown origin waits in the store");
	const bool isUnderWay = transaction.tag == tag;
	if (isUnderWay) {
		// The tag brings back just the saved fields; openKey, for one, is not among them. The
		// original record has them all, and it is the one GiveUp and IsGivenUp look at, so the
		// receipt must go there.
		info = requestInfo;
		tag.clear();
	}
	info->receipt = ToBase64(transaction.receipt);
	// Has keeps a purchase that is on file from being added twice. If it cannot be written, the
	// transaction stays open in the store, and unsaved remembers which one to finish after
	// delivery.
	if (persistence.Has(*info) || persistence.SaveResoreProvideInfo(*info))
		platform.store.Finish(transaction.id);
	else
		unsaved[transaction.id] = info;
	if (!isUnderWay) return; // delivered with all that waits for this player
	DistributeGoods(info);
	delegate.OnIAPPayFinish(info);
}

void IAPPayHelper::FailedTransaction(const StoreTransaction& transaction) {
	// Nothing was paid, so the store may forget it even if it belongs to an earlier purchase. Only
	// the payment under way is reported.
	platform.store.Finish(transaction.id);
	if (tag.empty() || transaction.tag != tag) return;
	tag.clear();
	// The store may give no error; the delegate still gets one to show.
	const Error error = transaction.error.value_or(Error{storeErrorDomain, StoreError::Unknown, {}});
	if (error.domain == httpErrorDomain) return delegate.OnNetWorkEorror(Stage::Store, requestInfo);
	delegate.OnIAPPayFailue(requestInfo, error);
}

// Delivery

void IAPPayHelper::DistributeGoods(const Record& info) {
	// This request bypasses the redelivery queue, so the same purchase may be on its way twice.
	// Forget sorts that out.
	Start(info, RequestKey::Provide, OrderUrl(settings.offerID));
}

void IAPPayHelper::OnDelivery(const Answer& answer) {
	const Record& info = answer.info;
	if (!answer.isEorror) {
		if (Forget(*info)) delegate.OnDistributeGoodsFinish(info);
		return;
	}
	// Refuse has to succeed before the store's copy is let go. If the refusal cannot be written,
	// the purchase counts as kept and is tried again later.
	const bool isRefused = answer.IsFinal() && persistence.Refuse(*info);
	if (isRefused) ForgetTransaction(*info);
	delegate.OnDistributeGoodsFailue(info, answer.eorrorMessage, answer.eorrorCode, !isRefused);
}

// Those that the store alone has kept.
bool IAPPayHelper::ForgetTransaction(const RequestInfo& info) {
	const auto kept =
		std::ranges::find_if(unsaved, [&](const auto& entry) { return entry.second->IsEqual(info); });
	if (kept == unsaved.end()) return false;
	platform.store.Finish(kept->first);
	unsaved.erase(kept);
	return true;
}

// False when it was delivered before: two requests may have been under way.
bool IAPPayHelper::Forget(const RequestInfo& info) {
	// Called on its own line so that both places are cleared: inside the || below, a hit in the
	// file would skip it.
	const bool wasUnsaved = ForgetTransaction(info);
	return persistence.DeleteFinishProvide(info) || wasUnsaved;
}

std::vector<Record> IAPPayHelper::Undelivered(const Text& openid) const {
	auto records = persistence.GetAllResoreProvideInfo(openid).value_or(std::vector<Record>());
	for (const auto& [transaction, info] : unsaved) {
		if (info->openid != openid) continue;
		// A copy, because the original may still be in a delivery of its own, and redelivery
		// changes purpose, openKey and url.
		records.push_back(std::make_shared<RequestInfo>(*info));
		records.back()->purpose = Purpose::Redelivery;
	}
	return records;
}

void IAPPayHelper::RestoreFailueDistributeGoods(const Text& openKey, const Text& openid) {
	const std::vector<Record> records = Undelivered(openid);
	delegate.DistributeGoodsWithCount(int(records.size()));
	for (const Record& info : records) {
		// Must come before ChangeKey, since ContinueWithKey calls back here with this record's
		// openKey.
		info->openKey = openKey;
		// The return leaves the other records to the second pass. With three purchases and no key,
		// the delegate is told 3, the key is fetched, the delegate is told 3 again, and then all
		// three are queued.
		if (!settings.HasPayKeyFor(openid)) return ChangeKey(info); // then all of them
		info->requestKey = RequestKey::Provide;
		info->url = OrderUrl(info->appid);
		client.StartFailureProvide(info);
	}
}

// What was bought for good

void IAPPayHelper::RestoreCompletedTransactions(const RequestInfo& player) {
	// RestoreTransaction reads the player from these settings when the store answers, so they must
	// be in place before Restore.
	settings.openKey = player.openKey;
	settings.openId = player.openid;
	settings.sessionID = player.sessionId;
	settings.sessionType = player.sessionType;
	settings.pfStr = player.pf;
	settings.pfKeyStr = player.pfkey;
	platform.store.Restore();
}

void IAPPayHelper::RestoreTransaction(const StoreTransaction& transaction) {
	// Finished at once, unlike a new purchase: nothing of it is kept on file.
	platform.store.Finish(transaction.id);
	const auto info = std::make_shared<RequestInfo>();
	info->openKey = settings.openKey;
	info->openid = settings.openId;
	info->sessionId = settings.sessionID;
	info->sessionType = settings.sessionType;
	info->pf = settings.pfStr;
	info->pfkey = settings.pfKeyStr;
	info->productType = info->quantity = 1;
	info->productid = transaction.product;
	info->receipt = ToBase64(transaction.receipt);
	// The purpose must be set before ChangeKey, which leads on to RestoreGoods because of it.
	info->purpose = Purpose::Restore;
	ChangeKey(info);
}

void IAPPayHelper::RestoreGoods(const Record& info) {
	info->appid = settings.offerID;
	Start(info, RequestKey::Check, Url("http", settings.offerID, "iap_reprovide"));
}

// On offer

void IAPPayHelper::LaunchMpInfo(Record info) {
	info->appid = settings.offerID;
	Start(info, RequestKey::Mp, Url("http", settings.offerID, "mobile_mp_info"));
}

// Answers

// The server may have lost the keys since they were exchanged. A refusal counts once a new key has brought
// it.
bool IAPPayHelper::MayKeyBeLost(const Answer& answer) {
	const RequestInfo& info = *answer.info;
	if (info.requestKey != RequestKey::Order && info.requestKey != RequestKey::Provide) return false;
	if (!answer.isEorror) settings.hasPayKeyServed = true;
	if (!answer.isRefusal) return false;
	// A key that was replaced meanwhile proves nothing, so the request is repeated with the
	// present one. A current key is given up only if it has served before. For example, the order
	// succeeds and the delivery is refused: a new key is fetched and the delivery repeated; if
	// that is refused too, the new key has not served yet, and the refusal goes on to OnDelivery.
	const bool isCurrent = settings.HasPayKeyFor(info.openid) && info.payKey == settings.appPayKey;
	if (isCurrent && !settings.hasPayKeyServed) return false;
	// Without an owner the key is not reused, so ChangeKey asks for a new one.
	if (isCurrent) settings.payKeyOwner.reset();
	return true;
}

void IAPPayHelper::OnFinish(const Answer& answer) {
	const Record& info = answer.info;
	// This comes before the key check, so that an abandoned order does not set off another key
	// exchange.
	if (IsGivenUp(info)) return;
	if (MayKeyBeLost(answer)) {
		// Gives the new exchange a fallback of its own.
		info->isChangeKey = false;
		return ChangeKey(info);
	}
	if (answer.IsLoginExpired()) return delegate.OnLoginExpiry(info);
	switch (info->requestKey) {
	case RequestKey::None: break;
	case RequestKey::ChangeKey: return OnKey(answer);
	case RequestKey::Provide: return OnDelivery(answer);
	case RequestKey::Order:
		if (answer.isEorror) return delegate.OnOrderFailue(info, answer.eorrorMessage, answer.eorrorCode);
		info->billno = answer.billno;
		// The store may answer after this helper is gone. The weak pointer tells, and it must be
		// asked before this is used.
		platform.store.RequestProducts({OrNull(info->productid)},
			[this, info, alive = std::weak_ptr(alive)](const Result<std::vector<StoreProduct>>& products) {
				if (!alive.expired()) ReceiveProducts(info, products);
			});
		return delegate.OnOrderFinish(*info->billno, info);
	case RequestKey::Check:
		if (answer.isEorror)
			return delegate.OnRestorNon_ConsumableFailue(info, answer.eorrorMessage, answer.eorrorCode);
		return delegate.OnRestorNon_ConsumableFinish(info);
	case RequestKey::Mp:
		if (answer.isEorror) return delegate.OnLaunMpFailue(info, answer.eorrorMessage, answer.eorrorCode);
		return delegate.OnLaunMpFinish(info, answer.mp);
	}
}

void IAPPayHelper::OnError(const Record& info) {
	if (IsGivenUp(info)) return;
	// Tells key exchanges apart: one for goods already paid for counts as Delivery, one before
	// payment as Order. A restored purchase carries a receipt as well but has no delivery, so its
	// key exchange counts as Order.
	const bool isPaid = info->receipt && info->purpose != Purpose::Restore;
	const auto stage = [&] {
		switch (info->requestKey) {
		case RequestKey::Provide: return Stage::Delivery;
		case RequestKey::Check: return Stage::Check;
		case RequestKey::Mp: return Stage::Mp;
		default: return isPaid ? Stage::Delivery : Stage::Order;
		}
	};
	delegate.OnNetWorkEorror(stage(), info);
}

} // namespace pay
