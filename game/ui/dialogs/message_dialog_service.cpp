/*
 * Shows one pop-up message at a time, above the root of the interface. ShowReward and ShowError
 * choose text, look and picture and pass them to Open, which replaces a message still on screen.
 * The callbacks of replaced messages gather in a shared list and run together when the last one is
 * closed.
 */
#include "game/ui/dialogs/message_dialog_service.h"

#include "game/core/common.h"
#include "game/core/game_text.h"
#include "game/net/game_server.h"
#include "game/ui/framework/ui_camera.h"
#include "game/ui/widgets/reward_icon.h"

namespace {

Ref<PopEffect> current;
std::vector<Fn> waiting; // for the message to be closed, also for one that gave way to it

// What he has of it now.
int Owned(int reward) {
	// Read when the message is made, so the number shown includes the reward only if the record
	// already holds it.
	const OwnPlayerRecord& player = *GameServer::Player().profile;
	switch (reward) {
	case MessageDialogService::Diamonds: return player.Diamonds();
	case MessageDialogService::Coins: return player.user.coins;
	case MessageDialogService::FriendPoints: return player.user.friendPoints;
	case MessageDialogService::Stamina: return player.StaminaNow();
	case MessageDialogService::BoxPlaces: return player.cards.limit;
	case MessageDialogService::Friends: return player.friendLimit;
	// Reached for Boost, whose text names no amount, and for unknown numbers, as ShowReward asks
	// before it sorts them out.
	default: return 0;
	}
}

// What lasts is celebrated more than what is spent soon.
PopEffect::Kind LookOf(int reward) {
	switch (reward) {
	case MessageDialogService::Stamina: return PopEffect::Maximum;
	case MessageDialogService::BoxPlaces:
	case MessageDialogService::Friends: return PopEffect::Area;
	case MessageDialogService::Boost: return PopEffect::LevelUp;
	default: return PopEffect::Reward;
	}
}

} // namespace

void MessageDialogService::Open(
	PopEffect::Kind kind, std::string title, std::string message, Fn onClose, const char* picture) {
	GameObject* root = UiCamera::RootTransform();
	if (!root) return;
	// A message that gives way leaves its callbacks in the list for its successor. With none on
	// screen, leftovers are dropped. Without a root nothing is shown and onClose isn't kept.
	if (current)
		Destroy(current->Object());
	else
		waiting.clear();
	if (onClose) waiting.push_back(std::move(onClose));
	const auto end = [] {
		// The list is emptied before the calls, so a callback that opens another message adds to a
		// fresh one and isn't run in this round.
		for (const Fn& tell : std::exchange(waiting, {})) tell();
	};
	current = PopEffect::Show(*root, kind, std::move(title), std::move(message), {}, end);
	if (picture) current->picture->Show(picture);
	// Negative depth is nearer to the viewer.
	current->Object().Move({0, 0, -3050});
}

void MessageDialogService::ShowReward(int reward, int amount, Fn onClose, std::string title) {
	std::string text;
	const GameText::Values values{{"count", Common::FormatNumber(amount)},
		{"diamonds", GameText::FormatCount(amount, "unit_diamond")},
		{"owned", Common::FormatNumber(Owned(reward))}};
	switch (reward) {
	case Diamonds: text = GameText::Format("reward_diamonds", values); break;
	case Coins: text = GameText::Format("reward_coins", values); break;
	case FriendPoints: text = GameText::Format("reward_points", values); break;
	case Stamina: text = GameText::Format("reward_stamina", values); break;
	case BoxPlaces: text = GameText::Format("reward_places", values); break;
	case Friends: text = GameText::Format("reward_friends", values); break;
	case Boost: text = GameText::Get("reward_boost"); break;
	default:
		// Nothing to show for this kind: the caller is told at once, as if the message had been
		// closed, so that whatever follows can go on.
		if (onClose) onClose();
		return;
	}
	if (title.empty()) title = GameText::Get("reward_title");
	Open(LookOf(reward), std::move(title), std::move(text), std::move(onClose), PictureOfReward(reward));
}

void MessageDialogService::ShowError(Fn onClose) {
	Open(PopEffect::Notice, GameText::Get("reward_gone_title"), GameText::Get("reward_gone_text"),
		std::move(onClose));
}
