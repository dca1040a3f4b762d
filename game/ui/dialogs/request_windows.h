#pragma once

#include "game/net/request_dialogs.h"

// Shows what the request layer has to say.
class RequestWindows : public RequestDialogs {
public:
	void ShowWaiting() override;
	void ShowModeTwoNotice() override;
	void ShowProgress(std::int64_t done, std::int64_t total) override;
	void HideWaiting() override;
	void AskRetry(Trouble, Fn retry, Fn back) override;
	void ShowError(int code, Fn closed) override;
	void ShowBusy(int seconds, Fn closed) override;
	void TellDone(const std::vector<std::string>& news, Fn closed) override;

	std::string serverTrouble; // why the game's own server doesn't run; empty when it does
};
