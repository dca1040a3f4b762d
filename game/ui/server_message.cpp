/*
 * Asks the server for a message or the reward list and shows what comes. Show keeps the answer
 * until SendAwaited reports success, then Tell expands the time tag and builds a dialog whose
 * buttons and layout depend on the message's kind. OpenRewards loads the list between two screens
 * instead.
 */
#include "game/ui/server_message.h"

#include "game/core/common.h"
#include "game/core/game_text.h"
#include "game/core/server_clock.h"
#include "game/net/account.h"
#include "game/net/gifts.h"
#include "game/ui/dialogs/dialog_presets.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/requests.h"

#include <cmath>
#include <fmt/chrono.h>

static std::string ZoneText() {
	// The zone is in hours and may have a fraction: 5.5 becomes 330 minutes and UTC+5:30, while 9
	// becomes UTC+9. Rounding keeps a small float error from costing a minute.
	const int minutes = int(std::lround(ServerClock::Instance().zone * 60)), rest = std::abs(minutes) % 60;
	return fmt::format("UTC{:+}", minutes / 60) + (rest == 0 ? "" : fmt::format(":{:02}", rest));
}

// Where the text says {now}: what the server's clock shows, with its zone.
static std::string ExpandTimeTag(std::string text) {
	constexpr std::string_view tag = "{now}";
	const std::tm time = Common::GetServerLocalNow();
	// The day is passed separately to appear without a leading zero.
	const std::string now = fmt::format("{0:%A}, {1} {0:%B %Y, %H:%M} ({2})", time, time.tm_mday, ZoneText());
	// Searching goes on behind the inserted text, so that it isn't scanned again.
	for (std::size_t at = text.find(tag); at != std::string::npos; at = text.find(tag, at + now.size()))
		text.replace(at, tag.size(), now);
	return text;
}

static void Tell(const GameJSON::MessageData& message) {
	DialogBuilder box;
	box.title = message.title;
	std::string text = ExpandTimeTag(message.text);
	if (message.kind == 2)
		text += "\n" + GameText::Format("server_your_number", {{"number", GameServer::UserId()}});
	// Texts of several lines aren't centred, except for kind 2, which has just got a second line
	// itself. This must be settled before the text is moved away.
	box.centerMessage = message.kind == 2 || text.find('\n') == std::string::npos;
	box.SetMessage(std::move(text));
	if (message.kind == 1)
		box.AddButton(GameText::Get("server_more_news"), [] { ScreenManager::ChangeScreen(ScreenId::News); });
	box.AddButton(DialogBuilderButton{
		.text = GameText::Get("button_ok"), .highlighted = true}); // back presses the last
	DialogBuilder::Show(std::move(box));
}

void ServerMessage::Show(Mode mode) {
	// Done carries no values, so the message travels in this shared object, which also outlives
	// this call.
	const auto answer = std::make_shared<GameJSON::MessageData>();
	const Request ask = [mode, answer](GameServer::Done done, GameServer::Failed failed) {
		const auto keep = [answer, done](const GameJSON::MessageData& message) {
			*answer = message;
			GameServer::InvokeCallback(done);
		};
		GameServer::RequestServerMessage(mode, keep, failed);
	};
	SendAwaited(
		ask, [answer] { Tell(*answer); }, [](int code) { TellRefusal(code, "server_silent", {}); });
}

void ServerMessage::OpenRewards() {
	const Request ask = [](auto done, auto failed) { GameServer::GetRewardList(0, 0, 0, done, failed); };
	SendThenChangeScreen(ask, "friends_refused", [] { ScreenManager::ChangeScreen(ScreenId::Rewards); });
}
