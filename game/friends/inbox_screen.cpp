/*
 * Shows two lists in person rows: stamina gifts, held by InboxManager, and earned rewards, held in
 * the player's own data. Both screens work the same way: ShowRows rebuilds rows, button numbers
 * and hints from that data, a button starts a claim, and the claim's callback runs ShowRows again.
 * The rows keep no state of their own, so a change must reach the data before the redraw.
 */
#include "game/friends/inbox_screen.h"

#include "game/core/event_hub.h"
#include "game/core/game_text.h"
#include "game/friends/friend_flow.h"
#include "game/friends/inbox_manager.h"
#include "game/friends/local_data_store.h"
#include "game/friends/reward_claim.h"
#include "game/ui/dialogs/dialog_presets.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/pending_purchase.h"
#include "game/ui/scenery.h"
#include "game/ui/sound/sound_manager.h"
#include "game/ui/ui_parts.h"

#include <algorithm>

bool InboxScreen::Prepare() {
	MenuListScreen::Prepare(); // places the buttons that ShowRows switches
	ShowRows();
	return true;
}

void InboxScreen::OnEnter() {
	Own(EventHub::pictureDownloaded.Connect([this](const std::string&, const std::string& path) {
		const PictureRecord* sender = LocalDataStore::Instance().FindByFileName(path);
		const auto& gifts = InboxManager::Instance().records;
		// Pictures of other people arrive here too; a redraw is worth it just for somebody who has
		// sent one of these gifts.
		if (sender && std::ranges::count(gifts, sender->userId, &KZInboxRecord::senderId)) ShowRows();
	}));
	// What comes while he looks joins the others.
	Own(GameServer::RefreshNotice().Connect([this] {
		if (GameServer::Player().profile->user.news2) InboxManager::RequestQuietly(Redrawing());
	}));
	// Comes after the connections above, so that a picture which arrives quickly still causes a
	// redraw.
	LocalDataStore::Instance().DownloadStalePictures();
}

// The answer may come when the screen is gone, so the callback holds a Ref and checks it rather
// than keeping a bare pointer.
Fn InboxScreen::Redrawing() {
	return [self = Ref(this)] {
		if (self) self->ShowRows();
	};
}

void InboxScreen::ShowRows() {
	const InboxManager& inbox = InboxManager::Instance();
	std::vector<RowPointer> rows;
	bool isAnyLeft = false;
	for (const KZInboxRecord& record : inbox.records) {
		auto row = std::make_shared<PersonRecord>();
		const bool isExpired = record.IsExpired();
		row->userId = record.senderId;
		row->isNew = !record.isOld && !record.isReceived;
		row->leader = std::make_shared<Card>(record.number1);
		row->text = record.DisplayName();
		row->about = GameText::Format("gift_amount", {{"count", record.giftAmount}});
		if (!record.isReceived) row->note = record.TimeText();
		row->noteColour = isExpired ? Look::warning : Look::quiet;
		row->button = GameText::Get(record.isReceived ? "gift_received" : "gift_receive");
		row->isButtonOff = record.isReceived || isExpired;
		// Holds the id and not the record, since a new list from the server clears the records
		// while this row is still there.
		row->onButton = [this, id = record.id] {
			SoundManager::Se().Play(SoundId::Confirm);
			if (CanReceive()) Receive({id});
		};
		// True as soon as one gift can still be taken, that is, neither received nor expired. It
		// decides below on the text and on the number at the button.
		isAnyLeft |= !row->isButtonOff;
		rows.push_back(std::move(row));
	}
	BuildListInPlace(std::move(rows));
	const char* told = inbox.newCount > 0 ? "inbox_new" : "inbox_left";
	// Overrides both texts above: with full stamina nothing can be taken now, however many gifts
	// are left.
	if (isAnyLeft && GameServer::Player().IsStaminaFull()) told = "inbox_wait";
	left->SetText(GameText::Format(told,
		{{"new", inbox.newCount}, {"count", std::max(inbox.unreadCount, 0)}, {"send", inbox.cheerCount}}));
	SetSideButton1Value(inbox.cheerCount);
	// The day's count alone would mislead: with 5 still allowed but each gift taken or expired,
	// the button gets 0.
	SetSideButton2Value(isAnyLeft ? inbox.unreadCount : 0);
	// Each redraw makes new hints, whose size depends on the number of rows, so the old ones must
	// go or they would lie on top of each other.
	if (hints) Destroy(hints);
	const std::size_t count = inbox.records.size();
	hints = FillRest(Object(), count == 0 ? "inbox_empty" : "inbox_hints", listRect, count);
}

// Full stamina is checked first, so it is the reason given when the day's count is used up as
// well.
bool InboxScreen::CanReceive() const {
	if (GameServer::Player().IsStaminaFull())
		DialogBuilder::Show(DialogPresets::Notice("gift_stamina_full"));
	else if (InboxManager::Instance().unreadCount <= 0)
		DialogBuilder::Show(DialogPresets::Notice("inbox_none_left"));
	else
		return true;
	return false;
}

void InboxScreen::Receive(const std::vector<int>& ids) { InboxManager::Instance().Receive(ids, Redrawing()); }

void InboxScreen::OnSideButton1() { FriendFlow::OpenRanking(); }

void InboxScreen::OnSideButton2() {
	if (!CanReceive()) return;
	// Empty when the gifts are all taken or expired, although CanReceive has agreed; then nothing
	// is sent.
	if (const std::vector<int> ids = InboxManager::Instance().ChooseAll(); !ids.empty()) Receive(ids);
}

// Rewards

bool RewardScreen::Prepare() {
	MenuListScreen::Prepare(); // places the button that ShowRows switches
	ShowRows(0);
	return true;
}

void RewardScreen::OnShown() { PendingPurchase::Run(); }

// Position is where the list stands afterwards: 0 on opening and after claiming everything, the
// present place after a single claim, so that the player isn't thrown back to the top.
void RewardScreen::ShowRows(float position) {
	const auto& rewards = GameServer::Player().rewards;
	std::vector<RowPointer> rows;
	for (const GameJSON::RewardRecord& reward : rewards) {
		auto row = std::make_shared<PersonRecord>();
		row->reward = RewardClaim::ToPicture(reward);
		row->text = RewardClaim::NameOf(reward.kind, reward.param);
		row->about = RewardClaim::ReasonOf(reward.text);
		row->note = GameText::Format("gift_time", {{"time", GameText::FormatTimeUntil(reward.end)}});
		row->noteColour = Look::quiet;
		row->button = GameText::Get("reward_claim");
		// Keeps a copy of the reward, because the player's list may change before the button is
		// touched.
		row->onButton = [this, reward] {
			SoundManager::Se().Play(SoundId::Confirm);
			Claim(reward);
		};
		rows.push_back(std::move(row));
	}
	BuildList(std::move(rows), position);
	SetSideButton2Value(int(rewards.size()));
	if (hints) Destroy(hints);
	hints = FillRest(Object(), rewards.empty() ? "reward_empty" : "reward_hints", listRect, rewards.size());
}

void RewardScreen::Claim(const GameJSON::RewardRecord& reward) {
	// Redraws if the reward is gone and the screen still exists; otherwise the row stays as it
	// was.
	RewardClaim::Claim(reward, [self = Ref<RewardScreen>(this)](bool isGone) {
		if (isGone && self) self->ShowRows(self->ScrollPosition());
	});
}

void RewardScreen::OnSideButton2() {
	RewardClaim::ClaimAll([self = Ref<RewardScreen>(this)] {
		if (self) self->ShowRows(0);
	});
}

void BuildInboxScreen(GameObject& root) {
	auto& screen = root.Add<InboxScreen>();
	screen.titleKey = "screen_180003";
	screen.backScreen = ScreenId::OtherMenu;
	screen.rowPrefab = "row/person";
	screen.sideKey1 = "inbox_send";
	screen.sideKey2 = "inbox_receive_all";
	screen.usesSideButton1 = screen.usesSideButton2 = true;
	screen.mainSideButton = 2;
	screen.SetListRect(15, 236, 625, 530);
	AddBackground(root, 7);
	AddFrame(root, "panel", {20, 180, 600, 46});
	// ShowRows writes to this label, so it must be set before Prepare runs. It lies in the strip
	// from 180 to 226, above the list that begins at 236.
	screen.left = AddLabel(
		root, "", screenSize.x / 2, 202, -2, {.size = Look::small, .colour = Look::quiet, .width = 580});
}

void BuildRewardScreen(GameObject& root) {
	auto& screen = root.Add<RewardScreen>();
	screen.titleKey = "screen_200001";
	screen.backScreen = ScreenId::OtherMenu;
	screen.rowPrefab = "row/person";
	screen.usesSideButton2 = true;
	screen.sideKey2 = "reward_claim_all";
	screen.mainSideButton = 2;
	// With no line of counts above it the list begins 50 higher than the inbox, yet both end at
	// 766: 186 + 580 and 236 + 530.
	screen.SetListRect(15, 186, 625, 580);
	AddBackground(root, 11);
}
