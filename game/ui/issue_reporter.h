#pragma once

#include "game/bridge/report_poster.h"
#include "game/net/game_server.h"

// What somebody needs who looks into a problem: the newest notes of the log, where the player is and on what
// device, the last crash, and a picture of the screen as it was when he asked.
class IssueReporter {
public:
	explicit IssueReporter(bool withPicture); // looks now

	// To the address of the setting "report.server", else to the game's own server. Lives until then.
	void Send(GameServer::Done, GameServer::Failed);

private:
	std::string log, picture, place, device;
	ReportPoster poster;
};

// Tells the player what will be sent, and sends it if he agrees.
void OfferReport();
