#pragma once

#include "game/core/manager_root.h"
#include "platform/http.h"
#include "platform/signal.h"

#include <deque>
#include <optional>
#include <string_view>

// Tells a web statistics server which screens are looked at, without a word about who looks. Only where the
// setting "track.server" names one.
class PageViewTracker : public Manager<PageViewTracker> {
public:
	PageViewTracker();

	// What happened there, if anything did.
	struct Event {
		std::string category, action, label;
		std::optional<int> value;
	};
	// Without an account for the setting's.
	void TrackPage(const std::string& name, const std::string& account = {}, const Event& = {});
	void TrackScene(const std::string& name) { TrackPage("/scene/" + name); }
	void SendQueued();
	static unsigned DomainHash(std::string_view domain); // as such servers want it

	bool NeedsTick() const override { return true; }
	void Tick(float seconds) override;

private:
	const std::string server, account;
	std::deque<std::string> queue;
	std::vector<HttpTransfer> transfers;
	float waited = 0;
	const Connection shown, battle, achieved;
};

// Tells the advertising networks, as far as the server names any, that the game was started.
void ReportStart();
