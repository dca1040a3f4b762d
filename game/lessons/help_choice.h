#pragma once

// Which page of help and guide is open: GameServer::Player().Of<HelpChoice>().
struct HelpChoice {
	int helpPage = 0, guidePage = 0;
};
