#pragma once

#include "publisher/account/errors.h"
#include "publisher/account/request.h"

#include <memory>

namespace account {

// Who asks: an access token with its open id, or the older pair of account number and key.
struct Caller {
	std::string appId, token, openId, uin, skey;
};

// One call of the open API. Whatever happens, it ends in one answer, unless it is cancelled.
class APIBase {
public:
	using Done = std::function<void(APIResponse)>;

	APIBase(Platform& platform, std::string httpMethod, Done done)
		: seq(GetApiBaseSeq()), platform(platform), httpMethod(std::move(httpMethod)), done(std::move(done)) {
	}
	static int GetApiBaseSeq() { return ++lastSeq; } // also numbers web logins

	// A parameter "userData" isn't sent; it comes back in the answer. A new call replaces the last one.
	void OpenUrl(const std::string& url, const Caller&, Params);
	void Cancel() { request.reset(); }

	const int seq;
	std::string userData;
	std::function<void(int sent, int total, int expected)> onSent;
	// Asked when the server wants another permission: false keeps the answer back.
	std::function<bool(const std::string& permission)> needPermission;

private:
	static inline int lastSeq = 0;

	void OnLoad(const Json&, ByteView);
	void Answer(APIResponse);

	Platform& platform;
	const std::string httpMethod;
	const Done done;
	std::unique_ptr<VantrelRequest> request;
};

std::string ParsePermissionFromURL(std::string_view url); // its last word; empty when there is none

} // namespace account
