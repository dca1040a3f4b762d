/*
 * Lists a stage's floors beneath a large view of the next one, and takes a tapped floor through
 * its checks until helpers can be chosen. Choose stores the floor with SetFloor; the free
 * functions read it back from the player state, since the dialogs call them without arguments.
 * From there the way leads through an optional box dialog to AskForDiamonds, GoOn and the helpers
 * or a stamina offer. Progress gained in the last battle is held back in Prepare and counted up by
 * a coroutine once the screen is shown.
 */
#include "game/road/floor_select_screen.h"

#include "game/core/game_text.h"
#include "game/core/local_settings.h"
#include "game/data/floor_lock.h"
#include "game/data/floor_number.h"
#include "game/net/shop.h"
#include "game/road/place_view.h"
#include "game/road/road_rows.h"
#include "game/road/support_select_screen.h"
#include "game/ui/card_box.h"
#include "game/ui/dialogs/dialog_presets.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/framework/touch_router.h"
#include "game/ui/requests.h"
#include "game/ui/scenery.h"
#include "game/ui/sound/sound_manager.h"
#include "game/ui/touch_box.h"
#include "game/ui/ui_parts.h"

#include <algorithm>
#include <cmath>
#include <fmt/format.h>

namespace {

void Refuse(DialogBuilder notice) {
	SoundManager::Se().Play(SoundId::Refused);
	DialogBuilder::Show(std::move(notice));
}

void Back() { ScreenManager::ChangeScreen(ScreenId::FloorSelect); }

// Success leads straight to the helpers and doesn't pass GoOn's stamina test again.
void RestoreStamina() {
	SendAwaited(GameServer::RestoreStaminaWithDiamonds, SupportSelectScreen::Open,
		[](int code) { TellRefusal(code, "diamonds_too_few", Back); });
}

// Needs a floor set by SetFloor. Stamina equal to the cost is enough: 20 of 20 goes on, 19
// doesn't.
void GoOn() {
	const PlayerState& player = GameServer::Player();
	if (player.profile->StaminaNow() >= player.FloorCost(*player.floor)) return SupportSelectScreen::Open();
	if (GameServer::IsBelowLimit1(player.prices.stamina))
		return Refuse(DialogPresets::Notice("stamina_missing"));
	ScreenManager::ChangeScreenTo140001(
		[] { DialogBuilder::Show(DialogPresets::StaminaOffer(RestoreStamina, Back)); });
}

// A price of 0 skips the dialog; otherwise GoOn runs only as the dialog's callback.
void AskForDiamonds() {
	const int price = GameServer::Player().floor->itemsNeeded;
	if (price == 0) return GoOn();
	DialogBuilder::Show(DialogPresets::ItemDialog(price, GoOn));
}

} // namespace

// Without an open stage nothing is built: the screen changes and the rest, which reads the stage,
// is skipped.
bool FloorSelectScreen::Prepare() {
	const PlayerState& player = GameServer::Player();
	if (!player.stage || !player.stage->IsOpen()) {
		ScreenManager::ChangeScreen(ScreenId::FloorList);
		return true;
	}
	const Stage& stage = *player.stage;
	titleKey = stage.Name();
	const EventZonePtr zone = GameServer::Catalogue().GetEventZone(stage.eventZone);
	if (zone && zone->openStages.size() == 1) backScreen = ScreenId::AreaCarousel;
	AddBackground(Object(), stage.scene);
	ShowNext(stage);
	// If he comes from this stage, the bar starts where it stood before: progress 5 with 1 pending
	// shows 4, and CountUpProgress adds the rest. The max keeps it from falling below 0.
	const bool wasPlayed = player.lastPlayedStageId == stage.id;
	ShowProgress(float(std::max(stage.GetProgress() - (wasPlayed ? player.pendingProgressCount : 0), 0)));

	std::vector<RowPointer> rows;
	int place = 0;
	for (const auto& [slot, floor] : stage.floors) {
		auto row = std::make_shared<FloorRecord>();
		row->floor = floor;
		// Counts places, not slots, so gaps between slots do no harm: with progress 3 the places
		// 0, 1 and 2 are cleared.
		row->isCleared = place++ < stage.GetProgress();
		row->isNew = !std::ranges::count(player.seenFloors, floor->id);
		row->onTap = [this, floor] { Choose(floor); };
		rows.push_back(std::move(row));
	}
	BuildListInPlace(std::move(rows));
	return MenuListScreen::Prepare();
}

// The next floor that is open, or the last one, is shown in what the list leaves. So the newest row always
// lies in the same place, whatever has been cleared since a hand was here.
void FloorSelectScreen::ShowNext(const Stage& stage) {
	if (stage.floors.empty()) return;
	constexpr float top = 184, end = 834, rowStep = 106, gap = 8, least = 108;
	// Three floors leave 834 - 184 - 8 - 318 = 324 for the view and 318 for the list. From six
	// floors on only 6 or less would remain, so the view keeps 108 and the list gets 534, about
	// five rows.
	const float height = std::max(end - top - gap - rowStep * float(stage.floors.size()), least);
	const int last = int(stage.floors.size()) - 1;
	// Progress is also the index of the first floor not cleared. With all 4 of 4 cleared the clamp
	// gives 3, the last; it needs the test for an empty stage above. From there the loop walks
	// back to an open floor, or to the first even if that is locked.
	auto next = std::next(stage.floors.begin(), std::clamp(stage.GetProgress(), 0, last));
	while (next != stage.floors.begin() && next->second->IsLocked()) --next;
	const Rect place{15, top, 610, height};
	AddFloorView(Object(), place, *next->second);
	GameObject& touch = AddPart(Object(), "next floor", 0, 0, -30);
	AddTouchBox(touch, place);
	auto& button = touch.Add<TapButton>();
	button.needsStillFinger = true; // somebody may look for more by wiping it aside
	button.onClick = [this, floor = next->second] { Choose(floor); };
	SetListRect(15, top + height + gap, 625, end - top - height - gap);
}

// Whether he has yet to clear it.
static bool IsAhead(int id) {
	const FloorPtr floor = GameServer::Catalogue().GetFloor(id);
	const StagePtr stage = floor ? floor->GetStage() : nullptr;
	if (!stage) return id != 0; // he hasn't even seen it
	const auto isBefore = [floor](const auto& entry) { return entry.first < floor->slot; };
	// With two floors before it, a floor is ahead at progress 2 and cleared at progress 3.
	return std::ranges::count_if(stage->floors, isBefore) >= stage->GetProgress();
}

// What the floor asks for, one after the other.
void FloorSelectScreen::Choose(FloorPtr floor) {
	PlayerState& player = GameServer::Player();
	const OwnPlayerRecord& profile = *player.profile;
	// Each refusal returns before SetFloor, so a refused floor doesn't replace the one chosen
	// earlier. Too few diamonds are told before a lock.
	if (profile.Diamonds() < floor->itemsNeeded) return Refuse(DialogPresets::ItemNotice(floor->itemsNeeded));
	if (floor->IsLocked()) {
		const bool waitsForGuard = floor->locks == FloorLock::waitsForGuard;
		// A lock that remains although its guard is cleared gets the general notice; naming the
		// guard would send him to a floor he has done.
		if (!waitsForGuard && !IsAhead(floor->guard)) return Refuse(DialogPresets::LockedFloor());
		const std::string guard = GameText::Get(fmt::format("floor_name_{}", floor->guard));
		const std::string area =
			GameText::Get(fmt::format("area_name_{}", FloorNumber::AreaOf(floor->guard)));
		const char* notice = waitsForGuard ? "guarded_floor" : "locked_guarded_floor";
		return Refuse(DialogPresets::Notice(notice, {}, {{"name", guard}, {"area", area}}));
	}
	// Compares with the maximum, while GoOn compares with what he has now. A cost of 30 with a
	// maximum of 25 ends here, before any offer.
	if (player.FloorCost(*floor) > profile.user.staminaMax) return Refuse(DialogPresets::StaminaTooLow());

	SoundManager::Se().Play(SoundId::Confirm);
	// Has to come before the dialogs, whose callbacks read player.floor.
	player.SetFloor(floor->id);
	if (CardBox::SendIfNeeded(screenId)) return; // he has come past the map
	// With a limit of 100, 97 cards and 5 places needed, room is 3 and the dialog comes first. An
	// overfull box gives a negative room and is caught too.
	const int room = profile.cards.limit - profile.cards.Count();
	if (room < floor->boxesNeeded) {
		return DialogBuilder::Show(DialogPresets::BoxDialog(floor->boxesNeeded, AskForDiamonds));
	}
	AskForDiamonds();
}

// The floor waits in a static member, as the screen that will ask for it is yet to be shown.
void FloorSelectScreen::Open(FloorPtr floor) {
	chosen = std::move(floor);
	ScreenManager::ChangeScreen(ScreenId::FloorSelect);
}

void FloorSelectScreen::OnShown() {
	StartCoroutine(CountUpProgress());
	// The exchange empties the static, so a later visit doesn't choose the same floor again.
	if (const FloorPtr floor = std::exchange(chosen, nullptr)) Choose(floor);
}

// What the tip speaks of is seen only here.
void FloorSelectScreen::OnLeave() {
	constexpr double glance = 1;
	if (!tip) return;
	Destroy(tip->Object());
	// A tip that stood for less than a second counts as unread: tellAgain sets its flag back, and
	// a later visit can show it.
	if (Time().Now() - toldAt < glance) tellAgain();
}

// Progress

void FloorSelectScreen::ShowProgress(float cleared) {
	// Takes a float because the tween passes values in between: 3.6 of 12 reads as 4, while the
	// bar stands at 30 percent. A total of 0 gives an empty bar instead of a division by zero.
	const int total = GameServer::Player().stage->progressTotal;
	progressLabel->SetText(
		GameText::Format("stage_progress", {{"cleared", int(std::lround(cleared))}, {"total", total}}));
	progressBar->SetPercent(total > 0 ? 100 * cleared / total : 0, false);
}

Coroutine FloorSelectScreen::CountUpProgress() {
	PlayerState& player = GameServer::Player();
	co_await NextFrame();
	// Taken and cleared in one step, so the gain is celebrated once. It is also dropped if the
	// last battle was in another stage. Prepare has to read it before this.
	const int gained = std::exchange(player.pendingProgressCount, 0);
	if (gained > 0 && player.lastPlayedStageId == player.stage->id) {
		Sprite& star = AddSprite(Object(), Look::common, "star", 376, 217, -40);
		star.Object().SetLocalScale(Vec3(0));
		Tween(star.Object()).Scale(1.6f, 0.4f).Ease(Ease::OutBack);
		SoundManager::Se().Play(SoundId::Reveal);
		co_await Seconds(0.6f);
		const int cleared = player.stage->GetProgress();
		const auto show = [this](float value) { ShowProgress(value); };
		// The number runs for 0.4 seconds; the star waits 0.6 and shrinks for 0.3, which makes up
		// the 0.9 seconds before the tip.
		Tween(Object()).Value(float(cleared - gained), float(cleared), 0.4f, show);
		Tween(star.Object()).Scale(0, 0.3f).Delay(0.6f);
		co_await Seconds(0.9f);
	}
	ShowTip();
}

// It passes: nobody has to answer, and whoever has touched a floor meanwhile reads it another time.
void FloorSelectScreen::ShowTip() {
	const bool isLeaving = ScreenManager::IsChanging() || DialogBuilder::IsOpen();
	if (isLeaving) return;
	const PlayerState& player = GameServer::Player();
	LocalSettings& settings = LocalSettings::Instance();
	// Marks the tip as seen at once. The callback keeps a reference to the setting itself, which
	// belongs to the LocalSettings instance and not to this call.
	const auto show = [this](const char* text, auto& seen) {
		seen = true;
		tellAgain = [&seen] { seen = false; };
		tip = PopupToast::Show(GameText::Get(text));
		toldAt = Time().Now();
	};
	// One tip a visit at most: the first unseen one returns.
	if (!player.IsTip1Seen()) return show("tip_stage_progress", settings.tip1Seen);
	if (!player.IsTip2Seen()) return show("tip_stage_prompt", settings.tip2Seen);
	if (!player.IsTip3Seen()) return show("tip_stage_cleared", settings.tip3Seen);
}

// Prepare relies on the label and gauge made here, and may replace this backScreen.
void BuildFloorSelectScreen(GameObject& root) {
	auto& screen = root.Add<FloorSelectScreen>();
	screen.rowPrefab = "row/floor";
	screen.backScreen = ScreenId::FloorList;
	// Beside whoever waits there.
	AddFrame(root, "soft", {26, 195, 376, 46}, -25).colour = shadeBelowText;
	screen.progressLabel = AddLabel(root, "", 40, 217, -30,
		{.size = Look::small + 2, .anchor = Anchor::Left, .width = 236, .shadow = true});
	screen.progressBar = AddGauge(AddPart(root, "progress", 268, 197, -30), {24, 10, 82, 22}, {130, 42});
}
