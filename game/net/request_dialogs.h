#pragma once

#include "platform/signal.h"

#include <cstdint>
#include <string>
#include <vector>

// What the request layer has to show. The screens implement it. A question whose callbacks are dropped
// without being called, because another dialog took its place, counts as answered with its last button.
class RequestDialogs {
public:
	virtual ~RequestDialogs() = default;

	virtual void ShowWaiting() = 0;
	virtual void ShowModeTwoNotice() = 0;
	virtual void ShowProgress(std::int64_t done, std::int64_t total) = 0; // in one of them, if it is up
	virtual void HideWaiting() = 0;                                       // closes those two, nothing else

	enum class Trouble { NoNetwork, NoAnswer };
	virtual void AskRetry(Trouble trouble, Fn retry, Fn back) = 0;
	virtual void ShowError(int code, Fn closed) = 0;
	virtual void ShowBusy(int seconds, Fn closed) = 0; // the server asks for so much patience
	// Requests that the player had given up were carried out; a text's key for each.
	virtual void TellDone(const std::vector<std::string>& news, Fn closed) = 0;
};
