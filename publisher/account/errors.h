#pragma once

#include "platform/basics.h"
#include "platform/json.h"

#include <string>
#include <string_view>

namespace account {

// What an open API call or another application answered.
struct APIResponse {
	int retCode = 0; // 0: an answer came
	int detailRetCode = 0;
	int seq = 0; // of the call
	std::string errorMsg;
	Json jsonResponse;    // an object, or null
	std::string message;  // the answer as it came
	std::string userData; // the caller's
};

// What went wrong, in the words that players read.
struct OpenError {
	int ret = 0;
	std::string_view msg;
	std::string extraInfo = {}; // whatever else is known of it
};

enum ErrorCode {
	Done = 0,
	Unknown = 1,
	CancelledByUser = 2,
	LogInAgain = 3,
	NotPermitted = 4,
	NoConnection = 5,
	BadAddress = 6,
	Unreadable = 7,
	BadParameters = 8,
	TimedOut = 9,
	NotSecure = 10,
	FileFailed = 11,
	ServerFailed = 12,
	PageFailed = 13,
	PictureTooLarge = 65536,
	NotSupported = -2,
};

inline constexpr int missingPermission = 100030; // a server's code

OpenError ErrorFor(int code, std::string extraInfo = {}); // an unknown code is Unknown
OpenError ErrorForServer(int ret, std::string extraInfo = {});
OpenError ErrorForPlatform(const Error&); // its text is the further information

APIResponse ResponseFor(int code, int retCode = 0);
void Explain(APIResponse&); // the server's "ret" in our codes and words, if it has one

} // namespace account
