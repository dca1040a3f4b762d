/*
 * Turns what happens in a battle into pictures and sound on the upper part of the screen. Show
 * builds the lasting parts once, and WaveBuilt replaces the enemies' views for each wave. An event
 * about one enemy finds its view by that enemy's address and hands the change on to it. The row is
 * measured from the wave as it was set up, so nobody moves when a neighbour falls.
 */
#include "game/battle/views/stage/stage_view.h"

#include "engine/engine.h"
#include "game/battle/rules/battle.h"
#include "game/battle/rules/enemy_attribute.h"
#include "game/battle/views/battle_layout.h"
#include "game/battle/views/battle_sound.h"
#include "game/battle/views/board_touch.h"
#include "game/battle/views/signs.h"
#include "game/battle/views/stage/backdrop.h"
#include "game/battle/views/stage/banners.h"
#include "game/battle/views/stage/bond_beams.h"
#include "game/battle/views/stage/camera_moves.h"
#include "game/battle/views/stage/drop_token.h"
#include "game/battle/views/stage/enemy_view.h"
#include "game/battle/views/stage/hit_numbers.h"
#include "game/battle/views/stage/stage_header.h"
#include "game/battle/views/stage/unit_info_popup.h"
#include "game/core/game_text.h"
#include "game/net/game_server.h"
#include "game/ui/framework/touch_router.h"
#include "game/ui/sound/sound_manager.h"
#include "game/ui/ui_parts.h"

#include <algorithm>
#include <fmt/format.h>

namespace {

constexpr float rowMargin = 6, mostPixels = 105; // to one of an enemy's width and height
constexpr float signSeconds = 0.4f, fadeSeconds = 1.3f, changeSeconds = 1;
constexpr int calmMusic = 3, bossMusic = 7, usualScene = 7, firstScene = 3; // of a battle on no floor

} // namespace

void StageView::Show(Battle& shown) {
	battle = &shown;
	const StagePtr stage = GameServer::Player().stage;
	// The stage's own scene comes first, even in the first lesson.
	const int scene = stage ? stage->scene : shown.setup.lesson == Lesson::First ? firstScene : usualScene;
	backdrop = Prefab(fmt::format("backdrop/{}", scene)).Spawn<Backdrop>(Object());
	// Must come before Follow: RouteView, for one, makes the cave here that Follow fills.
	backdrop->Build(*cameras);
	backdrop->Follow(shown);
	camera = Object().Add<CameraMoves>();
	camera->cameras = cameras;
	layer = AddPart(Object(), "enemies' layer").Add<EnemyLayer>();
	layer->cameras = cameras;
	numbers = std::make_shared<ObjectPool>(Prefab("battle/number"), layer->Object());
	bonds = AddPart(layer->Object(), "bonds", 0, 0, BattleDepth::enemies - 1).Add<BondBeams>();
	header = AddPart(Object(), "header", 0, 0, BattleDepth::header).Add<StageHeader>();
	header->Build(int(shown.setup.waves.size()));
	info = AddPart(Object(), "info", 0, 0, BattleDepth::banners).Add<UnitInfoPopup>();
	banners = AddPart(Object(), "banners", 0, 0, BattleDepth::banners);
	PlayMusic();
}

// --- The row of enemies

// Side by side around the middle, as large as the wave finds room.
StageView::RowPlace StageView::PlaceInRow(int slot, const EnemyUnit& unit) const {
	// waveIndex counts from 1, so a wave must have begun.
	const auto& wave = battle->setup.waves[battle->rules.waveIndex - 1];
	float whole = 0, before = 0, tallest = 0;
	for (int i = 0; i < int(wave.size()); ++i) {
		if (i < slot) before += wave[i].width;
		whole += wave[i].width;
		tallest = std::max(tallest, EnemyBody::SideOf(wave[i]));
	}
	const float scale =
		std::min({mostPixels, (screenSize.x - 2 * rowMargin) / whole, EnemyBody::mostHeight / tallest});
	// Take widths of 1, 2 and 1 at a scale of 100: the second has 1 of 4 before it and reaches
	// from 100 left of the middle to 100 right of it, the third from there to 200.
	const float left = screenSize.x / 2 + (before - whole / 2) * scale,
				right = left + wave[slot].width * scale;
	const float centre = (left + right) / 2;
	// The unit may differ from the wave's own after EnemyReplaced, hence its own width here. It is
	// held to the screen's, or the bounds of the clamp below would cross.
	const float half = std::min(unit.width * scale, screenSize.x) / 2;
	// The outermost have no neighbour on one side, so their column reaches the edge of the screen.
	const bool isFirst = slot == 0, isLast = slot + 1 == int(wave.size());
	return {std::clamp(centre, half, screenSize.x - half), scale,
		{isFirst ? 0 : left, isLast ? screenSize.x : right}};
}

EnemyView& StageView::AddEnemy(const EnemyInstance& enemy) {
	const auto [centre, scale, column] = PlaceInRow(enemy.stats.slot, *enemy.stats.unit);
	GameObject& place =
		AddPart(layer->Object(), "enemy", centre, BattleLayout::enemyGround, BattleDepth::enemies);
	auto& view = place.Add<EnemyView>();
	view.Build(enemy, scale, *cameras);
	constexpr float nearby = 185;
	// The column as seen from the enemy's middle: 0 to 400 around 250 becomes -250 to 150, cut to
	// -185 to 150.
	view.numbers->Begin(numbers, glm::clamp(column - centre, -nearby, nearby), enemy.stats.slot);
	// The event's enemy is const, while PressEnemy gets the one from the slot. That slot must be
	// filled before the view is added.
	EnemyInstance& own = *battle->rules.enemySlots[enemy.slotIndex];
	// The exchange notes each tap, even one that is passed over, so in a quick series only the
	// first counts.
	view.button->tapped = [this, &own, last = -1.0]() mutable {
		// The second half of a double click doesn't let go of the enemy.
		if (Time().Now() < std::exchange(last, Time().Now()) + TouchRouter::doubleClick) return;
		// Also while the board is locked: whoever comes next may be chosen as the gems still burst.
		if (battle->state.phase == Phase::Running && own.IsActive()) battle->rules.PressEnemy(own);
	};
	view.button->held = [this, &own] {
		if (battle->stage.IsInputFree() && own.IsActive()) info->Open(own);
	};
	view.button->released = [this] { info->CloseSoon(); };
	enemies.push_back(view);
	return view;
}

EnemyView* StageView::Find(const EnemyInstance* enemy) const {
	// Null, or an enemy without a view, gives null, so callers may pass a twin or guard unchecked.
	const auto found = std::ranges::find(enemies, enemy, [](auto& view) { return &view->Enemy(); });
	return found == enemies.end() ? nullptr : found->Get();
}

void StageView::InputChanged(bool free) {
	if (free)
		for (const auto& view : enemies) view->MendShield();
}

void StageView::WaveBuilt() {
	backdrop->StandAt(battle->rules.waveIndex);
	for (const auto& view : enemies) Destroy(view->Object());
	enemies.clear();
	for (const auto* enemy : battle->rules.enemies) {
		EnemyView& view = AddEnemy(*enemy);
		// Hidden until EnemyAppearing; in a battle that is taken up again they stand there at
		// once.
		if (!battle->state.resumePending) view.Hide();
		if (enemy->isHidden) EnemyDefeated(*enemy, DefeatManner::HidesAtOnce);
	}
	// After the loop, as a bond needs the views at both its ends.
	SignsChanged();
	TargetChanged(battle->rules.targetEnemy);
	header->ShowWave(battle->rules.waveIndex, TellWave());
	CoinsChanged();
}

void StageView::EnemyAppearing(const EnemyInstance& enemy, float seconds) {
	if (const auto view = Find(&enemy)) view->Appear(seconds);
}

void StageView::CountdownChanged(const EnemyInstance& enemy, int turns) {
	if (const auto view = Find(&enemy)) view->RefreshCountdown(turns);
}

void StageView::EnemyChanged(const EnemyInstance& enemy) {
	if (const auto view = Find(&enemy)) view->Refresh(signSeconds);
}

void StageView::EnemyStatusesChanged(const EnemyInstance& enemy) {
	if (const auto view = Find(&enemy)) view->RefreshStatuses();
}

void StageView::DangerChanged(const EnemyInstance& enemy) {
	if (const auto view = Find(&enemy)) view->RefreshMarks();
}

void StageView::AttributeMarkChanged(const EnemyInstance& enemy) { DangerChanged(enemy); }

// By one whose shield covers all, as long as the team is well.
bool StageView::AreAllWarded() const {
	constexpr int ward = 45; // its sign
	const auto& team = battle->team;
	// At exactly half it ends: of 100, 51 still protects and 50 doesn't.
	return team.hp > team.maxHp / 2 && std::ranges::any_of(enemies, [](const auto& view) {
		return view->Enemy().IsActive() && view->Enemy().attributeMark == ward;
	});
}

void StageView::SignsChanged() {
	// Ends half a step past the last sign: three of them give firstSign plus 2.5 steps.
	const float signsEnd =
		BattleLayout::firstSign + BattleLayout::signStep * (float(Signs::OfBattle(*battle).size()) - 0.5f);
	const bool areWarded = AreAllWarded();
	for (const auto& view : enemies) {
		view->isWarded = areWarded;
		view->RefreshWish();
		view->PlaceWish(signsEnd);
		view->RefreshMarks();
		view->RefreshStatuses();
	}
	// Tied anew each time, so a bond that is gone leaves no beam. Enemies that are no longer
	// active start none.
	bonds->Clear();
	for (const auto& view : enemies) {
		const auto& attribute = view->Enemy().stats.attribute;
		if (!attribute || !view->Enemy().IsActive()) continue;
		const EnemyBonds own = attribute->GetBonds();
		if (const auto twin = Find(own.twin)) bonds->Tie(SpotOf(*view).place, SpotOf(*twin).place);
		for (const auto* guard : own.guards)
			if (const auto other = Find(guard)) bonds->Guard(SpotOf(*other).place, SpotOf(*view).place);
	}
}

void StageView::TargetChanged(const EnemyInstance* target) {
	for (const auto& view : enemies) view->ShowPicked(&view->Enemy() == target);
	if (target) PlayBattleSound("pick");
}

// While a gem is held, whoever is weak or strong against it is marked.
void StageView::GemPicked(const PuzzleGem& gem) {
	// Arrows would give away the kind of a hidden gem.
	if (gem.hidden) return;
	for (const auto& view : enemies) view->ShowArrow(gem.kind);
}

void StageView::GemDropped(const PuzzleGem&) {
	for (const auto& view : enemies) view->HideArrow();
}

void StageView::EnemyDefeated(const EnemyInstance& enemy, DefeatManner manner) {
	const auto view = Find(&enemy);
	if (!view) return;
	const bool atOnce = manner == DefeatManner::HidesAtOnce;
	view->HideSigns(atOnce ? 0 : signSeconds);
	if (atOnce || manner == DefeatManner::Hides) {
		if (!atOnce) Spawn("gather", enemy.stats.element, SpotOf(*view));
		view->Body().FadeTo(enemy.fadeValue, atOnce ? 0 : fadeSeconds);
		return;
	}
	PlayBattleSound("defeat");
	// The view stays in the list until EnemyReplaced or EnemyRemoved takes it out.
	if (manner == DefeatManner::ChangesForm) {
		view->Body().Dissolve(changeSeconds);
		return;
	}
	const Spot spot = SpotOf(*view);
	view->Body().Fall(enemy.stats.element);
	// Coins fly outside the enemies' layer, so Seen turns the spot into where it shows now.
	ThrowCoins(Object(), BattleLayout::At(Seen(spot), BattleDepth::effects), enemy.stats.unit->coins);
	if (view->Body().IsBroken()) return;
	// Holds copies, as EnemyRemoved may destroy the view before the delay ends.
	After(EnemyBody::breakDelay, [this, spot, element = enemy.stats.element] {
		PlayBattleSound("burst");
		Spawn("burst", element, spot).SetLocalScale(Vec3(0.7f));
	});
}

void StageView::EnemyRemoved(const EnemyInstance& enemy) {
	const auto view = Find(&enemy);
	if (!view) return;
	// Out of the list first, so that no loop meets a destroyed view.
	std::erase(enemies, Ref(view));
	Destroy(view->Object());
}

void StageView::EnemyReplaced(const EnemyInstance& enemy, float seconds) {
	// Goes by address, so the same instance with new stats gets a new view in its slot.
	EnemyRemoved(enemy);
	EnemyView& view = AddEnemy(enemy);
	view.Appear(seconds / 2);
	Spawn("flash", enemy.stats.element, SpotOf(view));
	PlayBattleSound("intro");
	camera->Shake(0.04f);
}

void StageView::EnemyRevived(const EnemyInstance& enemy, float seconds) {
	const auto view = Find(&enemy);
	if (!view) return;
	view->Refresh();
	view->Appear(seconds);
}

// --- Waves

void StageView::PlayMusic() {
	const FloorPtr floor = GameServer::Player().floor;
	// An index of 0 is never the last wave, even if the count is 0 too.
	const bool isLast = battle->rules.waveIndex > 0 && battle->rules.waveIndex == battle->rules.waveCount;
	// 0 means no clip of its own, and bossMusic or calmMusic plays instead.
	const int own = !floor ? 0 : isLast ? floor->BossMusic() : floor->Music();
	SoundManager::Bgm().ChangeClip(own ? own : isLast ? bossMusic : calmMusic);
}

std::string StageView::TellWave() const {
	const int before = battle->setup.wavesBefore;
	// With 2 waves before, wave 1 of 3 is told as 3 of 5.
	return GameText::Format("battle_wave",
		{{"wave", before + battle->rules.waveIndex}, {"count", before + battle->rules.waveCount}});
}

void StageView::WaveAdvancing(bool boss, float seconds) {
	// All three get the same time, but before a boss RouteView uses three quarters of it: 1.5 of 2
	// seconds.
	backdrop->Walk(seconds, boss);
	camera->Walk(seconds, boss);
	header->WalkTo(battle->rules.waveIndex, seconds);
	PlayBattleSound(boss ? "boss" : "wave");
	if (boss) {
		// Holds until LastWaveStarted leads to PlayMusic.
		SoundManager::Bgm().ChangeClip(0);
		Banners::ShowLastWave(*banners);
	} else {
		Banners::ShowNotice(*banners, TellWave());
	}
}

void StageView::LastWaveStarted(bool resumed) {
	// The cast gives both branches the type void, as the operator demands.
	resumed ? PlayMusic() : void(StartCoroutine(PlayLastWaveIntro()));
}

Coroutine StageView::PlayLastWaveIntro() {
	constexpr float rideSeconds = 1.35f, landSeconds = 0.3f;
	co_await NextFrame();
	PlayBattleSound("intro");
	camera->Ride(rideSeconds);
	co_await Seconds(landSeconds);
	camera->Shake(0.06f);
	for (const auto& view : enemies) Spawn("flash", view->Enemy().stats.element, SpotOf(*view));
	// The rest of the ride, 1.05 seconds, so that the music sets in as it ends.
	co_await Seconds(rideSeconds - landSeconds);
	PlayMusic();
}

void StageView::FloorCleared() {
	SoundManager::Bgm().ChangeClip(0);
	PlayBattleSound("cleared");
	const char* text = battle->setup.lesson == Lesson::First ? "lesson_cleared" : "battle_cleared";
	After(0.6f, [this, text] { Banners::ShowCleared(*banners, text); });
}

void StageView::TeamDefeated() {
	SoundManager::Bgm().ChangeClip(0);
	PlayBattleSound("partyDown");
	falling = After(1.5f, [this] { partyDown = Banners::ShowPartyDown(*banners); });
}

void StageView::TeamRevived() {
	PlayBattleSound("continue");
	PlayMusic();
	// Within the first 1.5 seconds the banner is still to come and is stopped here; later it is
	// there and gets destroyed. The reference is then emptied, so that another revival doesn't
	// destroy it again.
	Stop(falling);
	if (partyDown) Destroy(partyDown);
	partyDown = {};
}
