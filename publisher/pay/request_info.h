#pragma once

#include "platform/basics.h"

#include <memory>
#include <optional>
#include <string>

namespace pay {

using Text = std::optional<std::string>;

// What the payment server is asked for.
enum class RequestKey { None, ChangeKey, Order, Provide, Check, Mp };

// Keys are exchanged in two steps: the secret key lasts, the pay key serves one run.
enum class KeyType { Secret, Pay };

enum class Purpose { Purchase, Redelivery, Restore };

// A purchase, and at the same time the request that it has come to.
struct RequestInfo {
	std::string url;
	RequestKey requestKey = RequestKey::None;

	// Who buys
	Text openid, openKey, sessionId, sessionType, pf, pfkey;

	// What
	Text appid; // offer id of the application at the payment server
	Text productid;
	int productType = 0; // 0 to 4; 1 is bought for good, 2 renews itself
	Text payitem;
	int quantity = 0;
	Text from, zoneid, varItem;
	bool isDepositGameCoin = false;

	// How far it has come
	Text billno;  // of the order
	Text receipt; // of the store, in Base64
	Text amt, currencyType;
	KeyType keyType = KeyType::Secret;
	Purpose purpose = Purpose::Purchase;
	bool isChangeKey = false; // the secret key was renewed once
	std::string payKey;       // under which the request went out

	// By receipt; without one by what is asked for.
	bool IsEqual(const RequestInfo& other) const {
		if (receipt || other.receipt) return receipt == other.receipt;
		return requestKey == other.requestKey && requestKey != RequestKey::None;
	}
};

using Record = std::shared_ptr<RequestInfo>;

// Servers and files have this text where a value is missing.
inline std::string OrNull(const Text& text) { return text.value_or("(null)"); }

} // namespace pay
