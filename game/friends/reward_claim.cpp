#include "game/friends/reward_claim.h"

#include "game/core/common.h"
#include "game/core/game_text.h"
#include "game/net/gifts.h"
#include "game/ui/dialogs/dialog_presets.h"
#include "game/ui/dialogs/message_dialog_service.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/requests.h"

#include <algorithm>
#include <fmt/format.h>

using namespace GameJSON::Rewards;

namespace {

// The card that came with the claim is shown as a drawn one.
void ShowNewCard() {
	PlayerState& player = GameServer::Player();
	const auto& known = player.before.profile->cards.cards;
	GameJSON::LuckyDrawData drawn{.kind = 1};
	for (const auto& [uid, card] : player.profile->cards.cards) {
		if (!known.contains(uid)) drawn.cards.push_back({.uid = uid, .monster = card->id});
	}
	if (drawn.cards.empty()) return;
	player.drawn = std::move(drawn);
	ScreenManager::ChangeScreen(ScreenId::DrawMachine);
}

} // namespace

std::string RewardClaim::NameOf(int kind, int param) { return NameOfReward(kind, param); }

std::string RewardClaim::ReasonOf(const std::string& text) {
	const std::size_t end = text.find('|');
	if (end == std::string::npos) return GameText::Get(text);
	return GameText::Format(text.substr(0, end), {{"name", GameText::Get(text.substr(end + 1))}});
}

BonusDayRecord RewardClaim::ToPicture(const GameJSON::RewardRecord& reward) {
	const bool isCard = reward.kind == OneCard;
	return {.description = ReasonOf(reward.text),
		.kind = reward.kind,
		.state = BonusDayRecord::Open,
		.card = isCard ? reward.param : 0,
		.count = isCard ? 0 : reward.param};
}

void RewardClaim::Claim(const GameJSON::RewardRecord& reward, std::function<void(bool)> ended) {
	const PlayerState& player = GameServer::Player();
	const bool bringsCard = reward.kind == OneCard || reward.kind == Draw;
	if (bringsCard && player.IsCardBoxOverLimit()) {
		DialogBuilder::Show(DialogPresets::CardBoxFull({}));
		return ended(false);
	}
	if (reward.kind == Stamina && player.IsStaminaFull()) {
		DialogBuilder::Show(DialogPresets::Notice("reward_stamina_full"));
		return ended(false);
	}
	const Request send = [id = reward.id](
							 auto done, auto failed) { GameServer::RewardListPaid(id, done, failed); };
	const auto show = [reward, bringsCard, ended] {
		ended(true);
		if (bringsCard) return ShowNewCard();
		MessageDialogService::ShowReward(reward.kind, reward.param);
	};
	SendAwaited(send, show, [ended, id = reward.id](int code) {
		const bool isRefused =
			code == ResultCode::Refused || code == ResultCode::None || code == ResultCode::Gone;
		if (!isRefused) return ended(false); // without an answer he may try again
		std::erase_if(GameServer::Player().rewards, [id](const auto& one) { return one.id == id; });
		MessageDialogService::ShowError();
		ended(true);
	});
}
