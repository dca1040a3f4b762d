/*
 * Connects the messages of three scene objects to their handlers when it is made. Log lines and
 * codes go to the watchdog, push tokens to the server, and answers to the callback that waits for
 * them. Fields inside a message are parted by '|'.
 */
#include "game/bridge/spare_receivers.h"

#include "game/core/watchdog.h"
#include "game/net/account.h"
#include "game/net/client_report.h"
#include "platform/text.h"

#include <fmt/format.h>

// The call is moved out before the four members are emptied, since it is one of them. The caller
// runs it afterwards, so it can set a new wait that stays.
template <class Call> Call SpareReceivers::Take(Call& call) {
	Call taken = std::exchange(call, nullptr);
	onPair = nullptr;
	onText = nullptr;
	onTwoTexts = nullptr;
	onDone = nullptr;
	return taken;
}

SpareReceivers::SpareReceivers(Engine& engine) {
	const auto on = [&](const char* object, const char* method, std::function<void(std::string)> handler) {
		connections.push_back(engine.OnMessage(object, method, std::move(handler)));
	};
	on("LogReceiver", "Code", [this](const std::string& text) {
		ParseNumber(text, lastCode);
		const std::string pending = GameServer::PendingRequest();
		Watchdog::Log(fmt::format(
			"The device says {}, while {} waits", lastCode, pending.empty() ? "nobody" : pending));
	});
	on("LogReceiver", "Log", [](const std::string& text) { Watchdog::Log(text); });
	on("PushReceiver", "Token", [](const std::string& text) {
		std::vector<std::string> parts = Split(text, '|');
		// Missing fields become empty texts: "abc|1" registers the token "abc" with the flags
		// true, false and false.
		parts.resize(4);
		GameServer::RegisterPushToken(parts[0], parts[1] == "1", parts[2] == "1", parts[3] == "1");
	});

	on("CallbackReceiver", "Done", [this](const std::string&) {
		if (const auto call = Take(onDone)) call();
		GameServer::DoneCallback().Raise();
	});
	on("CallbackReceiver", "Pair", [this](const std::string& text) {
		const auto parts = Split(text, '|');
		int first = 0, second = 0;
		// "3|7" gives 3 and 7. With "3|x" the first number is already read, so both are set back.
		if (parts.size() != 2 || !ParseNumber(parts[0], first) || !ParseNumber(parts[1], second))
			first = second = 0;
		if (const auto call = Take(onPair)) call(first, second);
	});
	on("CallbackReceiver", "Text", [this](const std::string& text) {
		if (const auto call = Take(onText)) call(text);
	});
	on("CallbackReceiver", "TwoTexts", [this](const std::string& text) {
		// Splits at the first '|' alone: "a|b|c" gives "a" and "b|c". Without one, the whole text
		// comes first and the second is empty.
		const auto end = std::min(text.find('|'), text.size());
		if (onTwoTexts) onTwoTexts(text.substr(0, end), text.substr(std::min(end + 1, text.size())));
	});
	on("CallbackReceiver", "Finish", [this](const std::string&) {
		if (const Fn call = std::exchange(onFinish, nullptr)) call();
	});
}
