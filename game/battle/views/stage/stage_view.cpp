#include "game/battle/views/stage/stage_view.h"

#include "engine/engine.h"
#include "game/battle/rules/battle.h"
#include "game/battle/views/battle_layout.h"
#include "game/battle/views/battle_sound.h"
#include "game/battle/views/board_touch.h"
#include "game/battle/views/member_place.h"
#include "game/battle/views/stage/backdrop.h"
#include "game/battle/views/stage/banners.h"
#include "game/battle/views/stage/drop_token.h"
#include "game/battle/views/stage/effects.h"
#include "game/battle/views/stage/enemy_body.h"
#include "game/battle/views/stage/enemy_view.h"
#include "game/battle/views/stage/flight_effect.h"
#include "game/battle/views/stage/parabola_mover.h"
#include "game/battle/views/stage/stage_header.h"
#include "game/battle/views/stage/unit_info_popup.h"
#include "game/core/game_text.h"
#include "game/net/game_server.h"
#include "game/ui/sound/sound_manager.h"
#include "game/ui/ui_parts.h"

#include <algorithm>
#include <cmath>
#include <fmt/format.h>

namespace {

using namespace BattleLayout;

constexpr float rowMargin = 6;
constexpr float dropDepth = BattleDepth::effects + 50, dropY = enemyGround - 8, dropDelay = 0.3f;
constexpr float chargeSeconds = 0.4f, fadeSeconds = 1.3f, changeSeconds = 1;
constexpr Vec2 teamPlace{teamGauge.x + teamGauge.width / 2, memberTop + memberSize / 2};
constexpr Vec2 gaugePlace{teamPlace.x, teamGauge.y + teamGauge.height / 2};

constexpr int calmMusic = 3, bossMusic = 7;
constexpr int openLandscape = 7;
constexpr float steps = 4, stepHeight = 0.07f; // of the team on its way
constexpr int darkness = 5;

// Effects by name that are one prefab where they belong.
constexpr struct ShownAs {
	std::string_view name;
	const char* prefab;
} shownAs[] = {{"show", "spark"}, {"gemBurst", "burst"}, {"sacrifice", "spark"}, {"heal", "recovery"},
	{"enemyAction", "spark"}, {"element", "spark"}, {"absorb", "gather"}, {"rise", "flash"},
	{"revive", "flash"}, {"shield", "guard"}, {"shieldBreak", "shatter"}, {"waitingStreak", "gather"}};

} // namespace

void StageView::Show(Battle& shown) {
	battle = &shown;
	rigHome = cameras->rig->LocalPosition();
	const auto& stage = GameServer::Player().stage;
	backdrop =
		Prefab(fmt::format("backdrop/{}", stage ? stage->scene : openLandscape)).Spawn<Backdrop>(Object());
	backdrop->Build(*cameras);
	header = AddPart(Object(), "header", 0, 0, BattleDepth::header).Add<StageHeader>();
	header->Build();
	info = AddPart(Object(), "info", 0, 0, BattleDepth::banners).Add<UnitInfoPopup>();
	banners = AddPart(Object(), "banners", 0, 0, BattleDepth::banners);
	PlayMusic();
}

// --- The row of enemies

// Side by side around the middle, closer together when they need more room than there is.
StageView::RowPlace StageView::PlaceInRow(int slot, const EnemyUnit& unit) const {
	float whole = 0, before = 0;
	const auto& wave = battle->setup.waves[battle->rules.waveIndex - 1];
	for (int i = 0; i < int(wave.size()); ++i) {
		if (i < slot) before += wave[i].width;
		whole += wave[i].width;
	}
	const float pixels = std::min(enemyUnit, (screenSize.x - 2 * rowMargin) / whole);
	const float centre = screenSize.x / 2 + (before + wave[slot].width / 2 - whole / 2) * pixels;
	const float width = std::min(unit.width * pixels, screenSize.x);
	return {std::clamp(centre, width / 2, screenSize.x - width / 2), width};
}

EnemyView& StageView::AddEnemy(const EnemyInstance& enemy) {
	const auto [centre, width] = PlaceInRow(enemy.stats.slot, *enemy.stats.unit);
	auto& view = AddPart(Object(), "enemy", centre, enemyGround, BattleDepth::enemies).Add<EnemyView>();
	view.Build(enemy, width, *cameras);
	EnemyInstance& own = *battle->rules.enemySlots[enemy.slotIndex];
	view.button->tapped = [this, &own] {
		if (inputFree) battle->rules.PressEnemy(own);
	};
	view.button->held = [this, &own] {
		if (inputFree && own.IsActive()) info->Open(own);
	};
	view.button->released = [this] { info->CloseSoon(); };
	enemies.push_back(view);
	return view;
}

EnemyView* StageView::Find(const EnemyInstance& enemy) const {
	const auto found = std::ranges::find(enemies, &enemy, [](auto& view) { return &view->Enemy(); });
	return found == enemies.end() ? nullptr : found->Get();
}

Vec2 StageView::PlaceOf(const EnemyView& view) const {
	const Vec3 place = view.Object().LocalPosition();
	return {place.x, -place.y - view.Middle().y};
}

void StageView::WaveBuilt() {
	for (const auto& view : enemies) Destroy(view->Object());
	enemies.clear();
	for (const auto* enemy : battle->rules.enemies) {
		EnemyView& view = AddEnemy(*enemy);
		if (enemy->isHidden)
			EnemyDefeated(*enemy, DefeatManner::HidesAtOnce);
		else if (!battle->state.resumePending)
			view.Hide();
		view.ShowPicked(enemy == battle->rules.targetEnemy);
	}
	header->ShowWave(battle->rules.waveIndex, battle->rules.waveCount);
	CoinsChanged();
}

void StageView::EnemyAppearing(const EnemyInstance& enemy, float seconds) {
	if (const auto view = Find(enemy)) view->Appear(seconds);
}

void StageView::EnemyChanged(const EnemyInstance& enemy) {
	const auto view = Find(enemy);
	if (!view) return;
	view->Body().still = enemy.frozen;
	view->RefreshGauge(0.4f);
	view->RefreshCountdown(enemy.stats.turnsToAttack);
}

void StageView::CountdownChanged(const EnemyInstance& enemy, int turns) {
	if (const auto view = Find(enemy)) view->RefreshCountdown(turns);
}

void StageView::EnemyStatusesChanged(const EnemyInstance& enemy) {
	const auto view = Find(enemy);
	if (!view) return;
	view->Body().still = enemy.frozen;
	view->RefreshStatuses();
}

void StageView::DangerChanged(const EnemyInstance& enemy) {
	if (const auto view = Find(enemy)) view->RefreshMarks();
}

void StageView::AttributeMarkChanged(const EnemyInstance& enemy) {
	if (const auto view = Find(enemy)) view->RefreshMarks();
}

void StageView::TargetChanged(const EnemyInstance* target) {
	for (const auto& view : enemies) view->ShowPicked(&view->Enemy() == target);
	if (target) SoundManager::Se().Play(4);
}

// While a gem is held, whoever is weak or strong against it is marked.
void StageView::GemPicked(const PuzzleGem& gem) {
	if (gem.hidden) return;
	for (const auto& view : enemies) view->ShowArrow(gem.kind);
}

void StageView::GemDropped(const PuzzleGem&) {
	for (const auto& view : enemies) view->HideArrow();
}

void StageView::EnemyDefeated(const EnemyInstance& enemy, DefeatManner manner) {
	const auto view = Find(enemy);
	if (!view) return;
	const bool isQuiet = manner == DefeatManner::HidesAtOnce;
	view->HideSigns(isQuiet ? 0 : 0.4f);
	if (manner == DefeatManner::Hides || isQuiet) {
		view->Body().FadeTo(enemy.fadeValue, isQuiet ? 0 : fadeSeconds);
		return;
	}
	PlayBattleSound("defeat");
	if (manner == DefeatManner::ChangesForm) {
		view->Body().Dissolve(changeSeconds);
		return;
	}
	view->Body().Fall(fadeSeconds);
	ThrowCoins(*view, enemy.stats.coins);
	After(0.4f, [this, place = PlaceOf(*view)] {
		PlayBattleSound("burst");
		Spawn("burst", Element::none, place);
	});
}

void StageView::EnemyRemoved(const EnemyInstance& enemy) {
	const auto view = Find(enemy);
	if (!view) return;
	std::erase(enemies, Ref(view));
	Destroy(view->Object());
}

void StageView::EnemyReplaced(const EnemyInstance& enemy, float seconds) {
	EnemyRemoved(enemy);
	EnemyView& view = AddEnemy(enemy);
	view.Hide();
	view.Appear(seconds / 2);
	Spawn("flash", enemy.stats.element, PlaceOf(view));
	PlayBattleSound("intro");
	ShakeView(0.04f);
}

void StageView::EnemyRevived(const EnemyInstance& enemy, float seconds) {
	const auto view = Find(enemy);
	if (!view) return;
	view->RefreshGauge(0);
	view->Appear(seconds);
}

// --- Shots and hits

GameObject& StageView::Spawn(const char* effect, int element, Vec2 place) {
	return Prefab(fmt::format("battle/{}_{}", effect, element))
		.Spawn(Object(), At(place, BattleDepth::effects));
}

void StageView::Fly(int element, Vec2 from, Vec2 to, float seconds) {
	Spawn("shot", element, from).Get<FlightEffect>()->Fly({to.x, -to.y}, seconds);
}

void StageView::MemberCharged(const PlayerMonsterInstance& member, int element, Vec2 centre) {
	Fly(element, CellCentre(centre.x, centre.y, battle->board.rowCount), MemberPlace(*battle, member),
		chargeSeconds);
}

void StageView::RecoveryCharged(float, int element, Vec2 centre) {
	Fly(element, CellCentre(centre.x, centre.y, battle->board.rowCount), gaugePlace, chargeSeconds);
}

void StageView::TeamShot(const ShotAtEnemy& shot) {
	const auto view = Find(shot.enemy);
	if (!view) return;
	const auto shooter = shot.from ? Find(*shot.from) : nullptr;
	const Vec2 from = shooter             ? PlaceOf(*shooter)
					  : shot.hit.attacker ? MemberPlace(*battle, *shot.hit.attacker)
										  : gaugePlace;
	PlayBattleSound("shot");
	Fly(shot.hit.element, from, PlaceOf(*view), shot.seconds);
}

void StageView::EnemyHit(const HitOnEnemy& hit) {
	const auto view = Find(hit.enemy);
	if (!view) return;
	view->ShowHit(hit);
	if (!hit.hit.showEffect || !view->MayBurst(hit.hit.element)) return;
	PlayBattleSound(fmt::format("clip_{}", hit.hit.element));
	Spawn(hit.first ? "spark" : "burst", hit.hit.element, PlaceOf(*view));
	if (hit.first) ShakeView(0.02f);
}

void StageView::EnemyHealed(const EnemyInstance& enemy, float amount) {
	const auto view = Find(enemy);
	if (!view) return;
	view->ShowHealing(amount);
	Spawn("burst", Element::heal, PlaceOf(*view));
}

void StageView::EnemyActing(const EnemyInstance& enemy) {
	if (const auto view = Find(enemy)) view->Body().Lunge();
}

void StageView::EnemyShot(const ShotAtTeam& shot) {
	const auto view = Find(shot.enemy);
	if (!view) return;
	PlayBattleSound("shot");
	auto& flight = Spawn("shot", shot.element, PlaceOf(*view));
	flight.SetLocalScale(Vec3(1.5f));
	flight.Get<FlightEffect>()->FlyAside({teamPlace.x, -teamPlace.y}, shot.seconds);
}

void StageView::TeamHit(float damage, const EnemyInstance*, int element) {
	Spawn("spark", element, teamPlace);
	if (damage < 0) ShakeView(0.05f);
}

void StageView::ShakeView(float reach) {
	constexpr float seconds = 0.6f;
	const auto shake = [=, this](float left) {
		Random& random = Engine::Get().random;
		const Vec3 off{random.Range(-1.0f, 1.0f), random.Range(-1.0f, 1.0f), 0};
		cameras->rig->SetLocalPosition(rigHome + off * reach * left);
	};
	StopTweens(cameras->rig);
	Tween(cameras->rig).Value(1, 0, seconds, shake);
}

// --- What the enemies leave

void StageView::ThrowCoins(const EnemyView& view, int coins) {
	constexpr float coinSize = 26, hopSeconds = 0.45f, gravity = 1800, step = 0.05f;
	const int count = std::clamp(coins / 10, coins > 0 ? 1 : 0, 6);
	for (int i = 0; i < count; ++i) {
		const Vec2 from = PlaceOf(view);
		auto& coin = AddSprite(Object(), Look::common, "coin", from.x, from.y, BattleDepth::effects - 10);
		coin.scale = Vec2(coinSize / coin.Size().x);
		Random& random = Engine::Get().random;
		const Vec3 ground = At({from.x + random.Range(-70.0f, 70.0f), dropY - random.Range(0.0f, 24.0f)},
			BattleDepth::effects - 10);
		auto& mover = coin.Object().Add<ParabolaMover>();
		mover.Launch(ground, hopSeconds, gravity);
		After(0.7f + step * float(i), [coin = Ref(coin), &mover] {
			mover.Launch(At({coinCounter.x - 30, coinCounter.y}, BattleDepth::effects - 10), hopSeconds,
				-gravity / 2, [coin] { Destroy(coin->Object()); });
		});
	}
}

void StageView::CoinsChanged() {
	header->ShowCoins(battle->rules.coinTotal);
	header->ShowDrops(battle->rules.dropCount);
}

void StageView::DropSpawned(const FieldDrop& drop) {
	const auto& wave = battle->setup.waves[battle->rules.waveIndex - 1];
	const float x = PlaceInRow(drop.enemySlot, wave[drop.enemySlot]).centre;
	After(dropDelay, [this, drop, x] {
		auto& token = AddPart(Object(), "drop", x, dropY, dropDepth).Add<DropToken>();
		token.Build(drop);
		drops.push_back(token);
		PlayBattleSound("drop");
	});
}

void StageView::DropCollected(const FieldDrop& drop) {
	const auto token =
		std::ranges::find(drops, drop.enemySlot, [](auto& token) { return token->EnemySlot(); });
	if (token == drops.end()) return;
	const Vec2 counter = drop.drop.kind == Drop::Amount ? coinCounter : dropCounter;
	(*token)->Collect({counter.x - 30, -counter.y});
	drops.erase(token);
}

// --- Waves

void StageView::PlayMusic() {
	const FloorPtr floor = GameServer::Player().floor;
	const bool isLast = battle->rules.waveIndex > 0 && battle->rules.waveIndex == battle->rules.waveCount;
	const int own = !floor ? 0 : isLast ? floor->BossMusic() : floor->Music();
	SoundManager::Bgm().ChangeClip(own ? own : isLast ? bossMusic : calmMusic);
}

void StageView::WaveAdvancing(bool boss, float seconds) {
	backdrop->Walk(seconds, boss);
	const auto step = [this](float share) {
		const float sway = std::abs(std::sin(share * steps * 3.1415927f)) * 4 * share * (1 - share);
		cameras->view->Object().SetLocalPosition({0, stepHeight * sway, 0});
	};
	Tween(cameras->view->Object()).Value(0, 1, seconds, step);
	PlayBattleSound(boss ? "boss" : "wave");
	if (boss) {
		SoundManager::Bgm().ChangeClip(0);
		Banners::ShowLastWave(*banners);
	} else {
		Banners::ShowWave(*banners, battle->rules.waveIndex, battle->rules.waveCount);
	}
}

void StageView::LastWaveStarted(bool resumed) {
	if (resumed)
		PlayMusic();
	else
		StartCoroutine(PlayLastWaveIntro());
}

// The camera looks up at the enemy and draws back from it.
Coroutine StageView::PlayLastWaveIntro() {
	constexpr float rideSeconds = 1.35f, landSeconds = 0.3f;
	co_await NextFrame();
	PlayBattleSound("intro");
	GameObject& camera = cameras->view->Object();
	camera.SetLocalPosition({0, -0.35f, 2.4f});
	Tween(camera).MoveLocal({0, 0, 0}, rideSeconds).Ease(Ease::OutCubic);
	co_await Seconds(landSeconds);
	for (const auto& view : enemies) Spawn("flash", view->Enemy().stats.element, PlaceOf(*view));
	ShakeView(0.06f);
	co_await Seconds(rideSeconds - landSeconds);
	PlayMusic();
}

void StageView::FloorCleared() {
	SoundManager::Bgm().ChangeClip(0);
	PlayBattleSound("cleared");
	After(0.6f, [this] { Banners::ShowCleared(*banners); });
}

void StageView::TeamDefeated() {
	SoundManager::Bgm().ChangeClip(0);
	PlayBattleSound("partyDown");
	falling = After(1.5f, [this] { partyDown = Banners::ShowPartyDown(*banners); });
}

void StageView::TeamRevived() {
	PlayBattleSound("continue");
	PlayMusic();
	Stop(falling);
	if (partyDown) Destroy(partyDown);
	partyDown = {};
}

// --- Skills, statuses and attributes

void StageView::PlaySound(std::string_view name) { PlayBattleSound(name); }

void StageView::ShowEffect(const BattleEffect& effect) {
	const Vec2 place = PlaceOf(effect);
	const int element = effect.element;
	if (effect.name == "strikeAll") {
		PlayBattleSound(fmt::format("clip_{}", element));
		ShakeView(0.05f);
		for (const auto& view : enemies) {
			if (view->Enemy().IsActive()) Spawn("flash", element, PlaceOf(*view));
		}
	} else if (effect.name == "deathStrike") {
		Spawn("flash", element, place);
		Fly(element, place, teamPlace, chargeSeconds);
	} else if ((effect.name == "drain" || effect.name == "bind") && effect.enemy && effect.member) {
		const Vec2 member = MemberPlace(*battle, *effect.member);
		const bool isDrain = effect.name == "drain";
		const Vec2 enemy = Find(*effect.enemy) ? PlaceOf(*Find(*effect.enemy)) : place;
		Fly(darkness, isDrain ? member : enemy, isDrain ? enemy : member, chargeSeconds);
	} else if (effect.name == "limit") {
		Banners::ShowNotice(*banners, GameText::Get("battle_limit"));
	} else if (effect.name == "turnsLeft") {
		header->ShowTurnsLeft(int(effect.amount));
	} else {
		const auto known = std::ranges::find(shownAs, effect.name, &ShownAs::name);
		const bool isKnown = known != std::end(shownAs);
		Spawn(isKnown ? known->prefab : "burst", isKnown ? element : Element::none, place);
	}
}

Vec2 StageView::PlaceOf(const BattleEffect& effect) const {
	if (effect.enemy) {
		if (const auto view = Find(*effect.enemy)) return PlaceOf(*view);
	}
	if (effect.member) return MemberPlace(*battle, *effect.member);
	if (effect.cell < 0) return effect.name == "heal" ? gaugePlace : Vec2(screenSize.x / 2, enemyGround / 2);
	return CellCentre(float(PuzzleGem::ColumnOf(effect.cell)), float(PuzzleGem::RowOf(effect.cell)),
		battle->board.rowCount);
}
