/*
 * Lets the player choose a helper for the chosen floor. Open changes to the screen and asks the
 * server for helpers; Prepare reads the stored sort order and lets ShowList build the rows, while
 * ShowFloor uses the room left below them. A tapped row leads to a dialog, or straight on if that
 * player has no featured card. Both ways end in TakeAlong, which stores the helper in the shared
 * PlayerState and goes on to TeamConfirm.
 */
#include "game/road/support_select_screen.h"

#include "game/core/common.h"
#include "game/core/game_text.h"
#include "game/core/local_settings.h"
#include "game/net/floors.h"
#include "game/net/friends.h"
#include "game/road/place_view.h"
#include "game/road/road_rows.h"
#include "game/ui/dialogs/dialog_builder.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/framework/ui_camera.h"
#include "game/ui/requests.h"
#include "game/ui/scenery.h"
#include "game/ui/sound/sound_manager.h"
#include "game/ui/ui_parts.h"
#include "game/ui/widgets/choice_menu.h"
#include "game/ui/widgets/item_revealer.h"

#include <array>

namespace {

// The order here is the order of the entries in the sort menu.
constexpr std::array orders{SortKey::Rarity, SortKey::Number, SortKey::HitPoints, SortKey::Attack,
	SortKey::Recovery, SortKey::SkillLevel};

std::string NameOf(SortKey order) { // helpers have no number
	return order == SortKey::Number ? GameText::Get("helper_level") : Common::GetKindText(order);
}

} // namespace

// Needs Player().floor to be set, since its id goes into the request. A refusal leads back to
// FloorSelect; success ends the waiting.
void SupportSelectScreen::Open() {
	const auto ask = [] {
		const Request request = [floor = GameServer::Player().floor->id](auto done, auto failed) {
			GameServer::GetFloorHelpers(floor, done, failed);
		};
		const auto back = [] { ScreenManager::ChangeScreen(ScreenId::FloorSelect); };
		SendAwaited(
			request, [] { ScreenManager::SetWaiting(false); },
			[back](int code) { TellRefusal(code, "helpers_refused", back); });
	};
	ScreenManager::ChangeScreen(ScreenId::SupportSelect, ask);
}

bool SupportSelectScreen::Prepare() {
	if (const StagePtr stage = GameServer::Player().stage) AddBackground(Object(), stage->scene);
	ShowList(SortKey(LocalSettings::Instance().supportSort.Get()));
	return MenuListScreen::Prepare();
}

void SupportSelectScreen::ShowList(SortKey order) {
	SetHeader(true, GameText::Format("sorted_by", {{"order", NameOf(order)}}), [this] { ChooseOrder(); });

	std::vector<RowPointer> rows;
	for (const RemotePlayerPtr& player : GameServer::SortPlayers(GameServer::Player().helpers, order)) {
		// Filtered here and not in the helpers themselves, so ShowFloor still counts a marked
		// friend among those the server sent.
		if (player->record.mark != 0) continue; // the server wants him left out
		auto row = std::make_shared<HelperRecord>();
		row->player = player;
		rows.push_back(std::move(row));
	}
	BuildList(std::move(rows));
	ShowFloor();
	// this->rows is the list's own member; the local vector of the same name has been moved away
	// by now and says nothing about how many helpers are shown.
	if (!this->rows.empty()) return;

	// Nobody is free: that must not keep the player from going.
	DialogBuilder box;
	box.title = GameText::Get("no_helper_title");
	box.SetMessage(GameText::Get("no_helper_text"));
	// An empty pointer stands for no helper, and TeamConfirm shows it as such.
	box.AddButton(GameText::Get("button_ok"), [] { TakeAlong({}); });
	DialogBuilder::Show(std::move(box));
}

// Where it goes, below a short list.
void SupportSelectScreen::ShowFloor() {
	constexpr float rowStep = 128, least = 180, line = 36;
	const PlayerState& player = GameServer::Player();
	const auto isFriend = [](const RemotePlayerPtr& one) {
		return one->record.kind == RemotePlayerRecord::Friend;
	};
	// In a list 566 high, two rows take 256 and leave 310, enough for the floor and the extra
	// line. Three rows leave 182: the floor still fits, but the line would need 180 + 36 = 216.
	// Four leave 54, and nothing is added.
	float top = listRect.y + rowStep * float(rows.size()), room = listRect.y + listRect.height - top;
	// The line appears when the profile counts more friends than the server sent as helpers, so
	// that the player learns why some are absent.
	const bool restSome =
		player.profile->friendCount > std::ranges::count_if(player.helpers, isFriend) && room >= least + line;
	if (restSome) top += line, room -= line;
	// ShowList runs again after each change of order; a floorView that exists is kept, or a second
	// one would be laid over it.
	if (!player.floor || room < least || floorView) return;
	floorView = AddPart(Object(), "way");
	AddFloorView(*floorView, {15, top, 610, room}, *player.floor);
	if (!restSome) return;
	const TextLabel& told = AddLabel(*floorView, "helper_turns", screenSize.x / 2, top - 22, 0,
		{.size = Look::small, .width = 570, .shadow = true});
	// Adds 15 on each side of the measured text. The frame reaches from top - 37 to top - 7, and
	// its depth of 1 keeps it behind the words at 0.
	const float width = told.MeasureWidth(told.Text()) + 30;
	AddFrame(*floorView, "soft", {(screenSize.x - width) / 2, top - 37, width, 30}, 1).colour =
		shadeBelowText;
}

void SupportSelectScreen::ChooseOrder() {
	std::vector<TimedAction> entries;
	const SortKey chosen{LocalSettings::Instance().supportSort.Get()};
	for (const SortKey order : orders) {
		const auto choose = [this, order] {
			// Stored before the list is rebuilt, so Prepare finds the same order when the screen
			// is next opened.
			LocalSettings::Instance().supportSort = static_cast<int>(order);
			ShowList(order);
		};
		entries.push_back({NameOf(order), choose, order == chosen});
	}
	SoundManager::Se().Play(SoundId::Confirm);
	ChoiceMenu::Show(std::move(entries));
}

void SupportSelectScreen::OnListItemSelected(MenuRow& row) {
	const RemotePlayerPtr player = static_cast<const HelperRecord&>(*row.Record()).player;
	const CardPtr card = player->FeaturedCard();
	SoundManager::Se().Play(SoundId::Confirm);
	// Without a card there is nothing to show or explain, so the dialog is left out and the player
	// is taken at once.
	if (!card) return TakeAlong(player);

	// Being a friend matters only once the helper leads. A stranger, or a card without a leader
	// skill, gets "helper_fights"; a leading friend gets "helper_leads", and any other leading
	// helper "helper_veteran".
	const bool leads = !player->IsStranger() && card->leaderSkillId != 0;
	const bool isFriend = player->record.kind == RemotePlayerRecord::Friend;
	DialogBuilder box;
	box.title = player->name;
	box.centerMessage = true;
	box.SetMessage(GameText::Format(!leads     ? "helper_fights"
									: isFriend ? "helper_leads"
											   : "helper_veteran",
		{{"card", card->Name()}, {"skill", card->LeaderSkill().Name()},
			{"text", card->LeaderSkill().Description()}}));
	CardIcon& icon = CardIcon::Spawn(card, *UiCamera::RootTransform());
	icon.Object().SetLocalPosition({0, 5000, 0}); // until the dialog takes it in
	// Tapping the icon does nothing here, because the details button below opens the card instead.
	icon.onClick = nullptr;
	box.AddIcon(icon.Object());
	box.AddButton(GameText::Get("helper_take"), [player] { TakeAlong(player); });
	box.AddButton({.text = GameText::Get("helper_details"),
		.onClick = [card] { ItemRevealer::ShowAt(card, {}); },
		.closesDialog = false});
	box.AddButton(GameText::Get("button_back"));
	DialogBuilder::Show(std::move(box));
}

void SupportSelectScreen::TakeAlong(RemotePlayerPtr player) {
	// Must come before the change of screen: TeamConfirm reads the helper from PlayerState.
	GameServer::Player().SetSupport(std::move(player));
	ScreenManager::ChangeScreen(ScreenId::TeamConfirm);
}

void BuildSupportSelectScreen(GameObject& root) {
	auto& screen = root.Add<SupportSelectScreen>();
	screen.titleKey = "screen_10004";
	screen.backScreen = ScreenId::FloorSelect;
	// Has to be the helper prefab, as ShowList fills the list with HelperRecords and
	// OnListItemSelected casts back to them.
	screen.rowPrefab = "row/helper";
	screen.SetListRect(15, 264, 625, 566);
}
