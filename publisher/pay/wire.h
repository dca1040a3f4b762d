#pragma once

#include "publisher/pay/settings.h"

#include <vector>

namespace pay {

// What is on offer besides the goods themselves.
struct MpInfo {
	Text rate;
	std::vector<std::string> mplist;
	std::vector<std::string> mpValueList, mpPresentList; // from so much on there is this present
	Text firstPresentCount, beginTime, endTime;
};

struct Answer {
	Record info;
	bool isEorror = false;
	int eorrorCode = 0;
	std::string eorrorMessage;
	bool isRefusal = false; // the payment server's own word, unlike a lost answer or the page of a proxy

	Text key;    // of a key exchange
	Text billno; // of an order
	MpInfo mp;

	bool IsLoginExpired() const { return isRefusal && (eorrorCode == 1002 || eorrorCode == 1018); }
	// The server delivers these goods neither now nor later.
	bool IsFinal() const { return isRefusal && !IsLoginExpired() && eorrorCode != 10001; }
};

// The body of the request that the record has come to. Servers read values as they are, without escapes.
std::string WriteBody(RequestInfo&, const APGlobalInfoManager&, std::int64_t now);

Answer ReadAnswer(Record, int status, ByteView body, const APGlobalInfoManager&);

std::string_view NameOf(RequestKey);

// How both ends encipher a message: filled up with "a", in upper-case digits.
std::string EncipherMessage(std::string message, std::string_view key);
// None when it can't be deciphered.
Text DecipherMessage(std::string_view digits, std::size_t length, std::string_view key);

} // namespace pay
