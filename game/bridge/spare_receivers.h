#pragma once

#include "engine/engine.h"

// Hears what a device may send to the game unasked: the messages of the scene objects LogReceiver,
// PushReceiver and CallbackReceiver. Notes go to the log, and where the device can be reached while the game
// is closed to the server; whoever waits for an answer sets its call, which runs once.
class SpareReceivers {
public:
	explicit SpareReceivers(Engine&);

	int lastCode = 0;
	std::function<void(int, int)> onPair; // 0 and 0 for anything but two numbers
	std::function<void(std::string)> onText;
	std::function<void(std::string, std::string)> onTwoTexts;
	Fn onDone, onFinish;

private:
	// Takes the call and, as one answer ends the wait for all, drops the others but onFinish.
	template <class Call> Call Take(Call&);

	std::vector<Connection> connections;
};
