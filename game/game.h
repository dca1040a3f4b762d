#pragma once

#include "game/bridge/publisher_service.h"
#include "game/bridge/spare_receivers.h"
#include "game/core/frame_dispatcher.h"
#include "game/net/game_services.h"
#include "game/resources/downloads.h"
#include "game/ui/dialogs/request_windows.h"

// The whole game on an engine that runs: its services first, then the first scene.
class Game {
public:
	explicit Game(Engine&);

	FrameDispatcher frames;
	PublisherService publisher;
	SpareReceivers receivers;
	RequestWindows windows;
	GameServices services;
	Downloads downloads;
	Connection headImages, webPages, lateDiamonds, refusedDiamonds, reports, arrivedReports;
};
