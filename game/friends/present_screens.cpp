/*
 * Lets the player choose what his daily present shall be and fetch the daily presents that wait.
 * The choice is sent to the server, the reward list is loaded again, and only then is the option
 * stored on the device and the screen of presents opened. That screen lists the daily rewards
 * still valid and, from the stored option, the present to come. Both screens ask before they act.
 */
#include "game/friends/present_screens.h"

#include "game/core/common.h"
#include "game/core/game_text.h"
#include "game/core/prefs_store.h"
#include "game/friends/friend_rows.h"
#include "game/friends/reward_claim.h"
#include "game/net/gifts.h"
#include "game/ui/dialogs/dialog_presets.h"
#include "game/ui/requests.h"
#include "game/ui/scenery.h"
#include "game/ui/server_message.h"
#include "game/ui/sound/sound_manager.h"
#include "game/ui/widgets/offer_row.h"
#include "game/ui/widgets/popup_toast.h"

#include <algorithm>
#include <array>
#include <fmt/format.h>

using namespace GameJSON::Rewards;

namespace {

const char* PictureOf(int kind) {
	switch (kind) {
	case Diamonds: return "diamonds_1";
	case Coins: return "coins";
	case FriendPoints: return "points";
	case Stamina: return "stamina";
	case OneCard: return "card";
	case Draw: return "draw";
	case BoxPlaces: return "places";
	case Friends: return "friends";
	default: return "present";
	}
}

// The position decides the meaning: option 1 is Coins and option 3 Stamina. The number goes to the
// server and into the stored choice, so another order here would show a present that was not
// chosen.
constexpr std::array choices{Coins, FriendPoints, Stamina}; // the server counts them from 1

// The user id in the key keeps the choices of several players on one device apart.
std::string ChoiceKey() { return fmt::format("daily_present_{}", GameServer::UserId()); }

} // namespace

// The choice

bool ThreeOptionScreen::Prepare() {
	std::vector<RowPointer> entries;
	for (int option = 1; option <= int(choices.size()); ++option) {
		const auto offer = MakeOffer(fmt::format("present_option_{}", option), PictureOf(choices[option - 1]),
			[option] { Ask(option); });
		// Without a stored choice the default 0 matches no option, and no row is checked.
		if (option == PrefsStore::GetInt(ChoiceKey(), 0)) offer->priceIcon = "check_on";
		entries.push_back(offer);
	}
	for (const char* about : {"present_when", "present_how_long"}) {
		entries.push_back(
			MakeOffer(about, "help", [about] { DialogBuilder::Show(DialogPresets::Notice(about)); }));
	}
	constexpr float top = 190, header = 66, end = 830;
	const bool isAnyWaiting = GameServer::Player().profile->user.news1; // here he might look for today's
	SetHeader(isAnyWaiting, GameText::Get("present_waiting"), [] {
		SoundManager::Se().Play(SoundId::Confirm);
		ServerMessage::OpenRewards();
	});
	// The list always ends at 830: with the header it starts at 256 and is 574 high, without it
	// 190 and 640.
	const float listTop = isAnyWaiting ? top + header : top;
	SetListRect(15, listTop, 625, end - listTop);
	BuildListInPlace(std::move(entries));
	return MenuListScreen::Prepare();
}

void ThreeOptionScreen::Ask(int option) {
	const std::string key = fmt::format("present_option_{}", option);
	// Option 2 takes its name from "present_option_2" and its description from
	// "present_option_2_about".
	DialogBuilder::Show(DialogPresets::Confirm("present_choose", [option] { Choose(option); }, {},
		{{"present", GameText::Get(key)}, {"about", GameText::Get(key + "_about")}}));
}

void ThreeOptionScreen::Choose(int option) {
	const auto send = [option](GameServer::Done done, GameServer::Failed failed) {
		// The list is asked for only after the wish was accepted, so the presents screen starts
		// from the rewards as they are afterwards. Both requests report to the same failure
		// callback, and done runs only when both have succeeded.
		const auto list = [done, failed] { GameServer::GetRewardList(0, 0, 0, done, failed); };
		GameServer::WishForPresent(option, list, failed);
	};
	SendThenChangeScreen(send, "present_refused", [option] {
		// Stored only after success, so a refused wish leaves the former check mark in place.
		PrefsStore::SetInt(ChoiceKey(), option);
		const std::string present = GameText::Get(fmt::format("present_option_{}", option));
		PopupToast::Show(GameText::Format("present_chosen", {{"present", present}}));
		ScreenManager::Forget(ScreenId::PresentChoice); // he has chosen
		ScreenManager::ChangeScreen(ScreenId::Presents);
	});
}

void BuildThreeOptionScreen(GameObject& root) {
	auto& screen = root.Add<ThreeOptionScreen>();
	screen.titleKey = "screen_130006";
	screen.backScreen = ScreenId::OtherMenu;
	screen.rowPrefab = "row/offer";
	AddBackground(root, 11);
}

// The presents

bool EntryConfirmScreen::Prepare() {
	ShowEntries();
	return MenuListScreen::Prepare();
}

void EntryConfirmScreen::ShowEntries() {
	std::vector<RowPointer> entries;
	for (const GameJSON::RewardRecord& reward : GameServer::Player().rewards) {
		// Rewards for other reasons are left out here, as are daily ones whose time has passed.
		const bool isDaily = reward.text == "reward_for_day" || reward.text == "reward_for_choice";
		if (!isDaily || Common::HasTimePassed(reward.end)) continue;
		auto row = std::make_shared<OfferRecord>();
		row->text = RewardClaim::NameOf(reward.kind, reward.param);
		row->about = RewardClaim::ReasonOf(reward.text);
		row->icon = PictureOf(reward.kind);
		// The reward is copied into the tap, as the player's list may be replaced while the row
		// still stands.
		row->onTap = [this, reward] { Ask(reward); };
		entries.push_back(std::move(row));
	}
	// The chosen present follows the waiting ones as a row that leads back to the choice. A stored
	// option has to lie between 1 and 3, since at() throws for anything beyond.
	if (const int option = PrefsStore::GetInt(ChoiceKey(), 0); option > 0) {
		const auto next = MakeOffer(fmt::format("present_option_{}", option),
			PictureOf(choices.at(option - 1)), [] { ScreenManager::ChangeScreen(ScreenId::PresentChoice); });
		next->about = GameText::Get("present_tomorrow");
		next->priceIcon = "check_on";
		entries.push_back(next);
	}
	// ShowEntries runs again after a claim, so the old filling is removed first. The new one needs
	// the number of rows, which has to be read before the entries are moved away.
	if (rest) Destroy(rest);
	rest = FillRest(Object(), "daily_hints", listRect, entries.size());
	BuildListInPlace(std::move(entries));
}

void EntryConfirmScreen::Ask(const GameJSON::RewardRecord& reward) {
	SoundManager::Se().Play(SoundId::Confirm);
	DialogBuilder box =
		DialogPresets::Confirm("present_fetch", [self = Keep(this), reward] { self->Fetch(reward); }, {},
			{{"present", RewardClaim::NameOf(reward.kind, reward.param)}});
	box.restSeconds = 0; // it costs nothing
	DialogBuilder::Show(std::move(box));
}

void EntryConfirmScreen::Fetch(const GameJSON::RewardRecord& reward) {
	RewardClaim::Claim(reward, [self = Ref(this)](bool isGone) {
		// The list is drawn again only if the reward is gone and the screen still exists when the
		// answer comes.
		if (isGone && self) self->ShowEntries();
	});
}

void BuildEntryConfirmScreen(GameObject& root) {
	auto& screen = root.Add<EntryConfirmScreen>();
	screen.titleKey = "screen_130008";
	screen.backScreen = ScreenId::PresentChoice;
	screen.usesSideButton2 = true;
	screen.sideKey2 = "present_other";
	screen.rowPrefab = "row/offer";
	screen.SetListRect(15, 190, 625, 570);
	AddBackground(root, 11);
}
