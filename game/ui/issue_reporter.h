#pragma once

#include "game/net/game_server.h"

// What somebody needs who looks into a problem: the newest notes of the log, where the player is and on what
// device, and a picture of the screen as it was when he asked.
class IssueReporter {
public:
	explicit IssueReporter(bool withPicture); // looks now
	void Send(GameServer::Done, GameServer::Failed) const;

private:
	std::string log, picture, place, device;
};

// Tells the player what will be sent, and sends it if he agrees.
void OfferReport();
