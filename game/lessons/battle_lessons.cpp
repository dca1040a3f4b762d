#include "game/lessons/battle_lessons.h"

#include "engine/engine.h"
#include "engine/tween.h"
#include "game/battle/rules/battle.h"
#include "game/battle/rules/enemy_attribute.h"
#include "game/battle/views/battle_layout.h"
#include "game/battle/views/board_touch.h"
#include "game/core/arrays.h"
#include "game/core/game_text.h"
#include "game/core/prefs_store.h"
#include "game/data/fields.h"
#include "game/lessons/guided_move.h"
#include "game/lessons/tutorial_boards.h"
#include "game/ui/framework/tutorial.h"
#include "game/ui/ui_parts.h"

#include <algorithm>
#include <fmt/format.h>

namespace {

constexpr int rulesInOneBattle = 2, turnsBetweenRules = 3;
constexpr float narratorDepth = BattleDepth::banners + 20;

MemberCard Beast(int element) {
	return {.monsterId = 3 * element - 2,
		.level = 5,
		.element = element,
		.type = 1,
		.hp = 300,
		.attack = 150,
		.recovery = 30,
		.activeSkill = {.id = 19 + 2 * element, .baseTurns = 8, .minTurns = 4}};
}

EnemyUnit Enemy(int monster, int element, float hp, Vec2 size) {
	return {.monsterId = monster,
		.element = element,
		.maxHp = hp,
		.attack = 20,
		.attackInterval = 5,
		.actsAtOnce = true,
		.width = size.x,
		.height = size.y};
}

// One blow fells each of the first; the last one takes a skill and a move. They carry nothing: it is
// practice.
void PrepareFirstBattle(BattleSetup& setup) {
	constexpr int fire = 2, wood = 3;
	setup.lesson = Lesson::First;
	setup.team.clear();
	for (int element = 1; element <= 5; ++element) setup.team.push_back(Beast(element));
	setup.waves = {{Enemy(20, wood, 40, {1.6f, 1.4f})},
		{Enemy(20, wood, 40, {1.6f, 1.4f}), Enemy(18, fire, 40, {1.6f, 1.4f})},
		{Enemy(40, wood, 1500, {3.0f, 2.6f})}};
	setup.seed = 7;
}

// Rules that a newcomer meets sooner or later, the rarest first.
struct Rule {
	int number; // of its texts, which the guide shows again
	bool (*isMet)(const Battle&);
	bool isUrgent = false; // he needs it now and can't know it
	Narrator::Place place = Narrator::inBattle;
	const char* now = nullptr; // what is told in battle, if the guide can't be as exact
};

template <class Is> bool AnyEnemy(const Battle& battle, Is is) {
	return std::ranges::any_of(
		battle.rules.enemies, [&](auto* enemy) { return enemy->IsActive() && is(*enemy); });
}

template <class Is> bool AnyMember(const Battle& battle, Is is) {
	return std::ranges::any_of(battle.rules.members, [&](const auto& member) { return is(*member); });
}

bool IsAnyReady(const Battle& battle) {
	return AnyMember(battle, [](auto& member) { return member.CanUseSkill(); });
}

// Those that burst for nobody.
std::string LackingGems(const Battle& battle) {
	std::string gems;
	for (int element = 1; element <= 5; ++element) {
		if (battle.team.hasAttribute[element]) continue;
		const std::string name = GameText::Get(fmt::format("skill_element_{}", element));
		gems = gems.empty() ? name : GameText::Format("lesson_gems_or", {{"gems", gems}, {"more", name}});
	}
	return gems;
}

bool LacksAnElement(const Battle& battle) { return !LackingGems(battle).empty(); }

template <class Is> bool AnyAttribute(const Battle& battle, Is is) {
	return AnyEnemy(battle, [&](auto& enemy) { return enemy.stats.attribute && is(*enemy.stats.attribute); });
}

bool MovesInVain(const Battle& battle) { return battle.state.TurnsInVain() >= 2; }

bool IsHurt(const Battle& battle) { return battle.team.hp < 0.7f * battle.team.maxHp; }

// The board has a gem that gets an arrow at an enemy.
bool AnyArrow(const Battle& battle) {
	return AnyEnemy(battle, [&](auto& enemy) {
		return std::ranges::any_of(
			battle.board.gems, [&](auto* gem) { return gem->kind == enemy.GetWeakness(); });
	});
}

bool IsAboutToStrike(const Battle& battle) {
	return AnyEnemy(battle, [](auto& enemy) { return enemy.StrikesNext(); });
}

constexpr int combos = 2, skills = 4, countdown = 6, healing = 7, nothing = 15;

const Rule rules[] = {
	{countdown, IsAboutToStrike, true}, // afterwards it would come too late
	{nothing, MovesInVain, true},
	{9,
		[](const Battle& b) {
			return std::ranges::any_of(b.board.gems, [](auto* gem) { return gem->level > 1; });
		},
		true},
	{11, [](const Battle& b) { return AnyMember(b, [](auto& member) { return member.boundTurns > 0; }); }},
	{10,
		[](const Battle& b) {
			return AnyAttribute(b, [](auto& attribute) { return attribute.GetDemand() != EnemyDemand(); });
		},
		false, Narrator::overTeam},
	{14,
		[](const Battle& b) {
			return AnyAttribute(
				b, [](auto& attribute) { return attribute.GetBonds().food != Element::none; });
		},
		false, Narrator::overTeam},
	{13,
		[](const Battle& b) {
			return AnyAttribute(b, [](auto& attribute) {
				const EnemyBonds bonds = attribute.GetBonds();
				return !bonds.guards.empty() || bonds.twin;
			});
		},
		true, Narrator::overTeam},
	{12, [](const Battle& b) { return b.setup.turnLimit > 0; }, false, Narrator::overTeam},
	{16, LacksAnElement, false, Narrator::inBattle, "lesson_lacking"},
	{healing, IsHurt},
	{skills, IsAnyReady},
	{3, [](const Battle& b) { return std::ranges::count_if(b.rules.enemies, &EnemyInstance::IsActive) > 1; }},
	{5, [](const Battle& b) { return b.state.turnCount > 1 && AnyArrow(b); }},
	{8, [](const Battle& b) { return b.rules.waveIndex > 1; }},
};

constexpr const char *toldKey = "lessons_told", *laidKey = "lesson_board";

std::vector<int> KnownRules() { return SplitNumbers(PrefsStore::GetString(toldKey, "")); }

bool IsKnown(int rule) { return std::ranges::count(KnownRules(), rule) > 0; }

// He has read it, or done it.
void Learn(int rule) {
	if (IsKnown(rule)) return;
	PrefsStore::SetString(toldKey, JoinNumbers(Arrays::With(KnownRules(), rule)));
	PrefsStore::Instance().Save(); // nobody reads it twice
}

// The number of the battle in which he may get a board of its own; 0: none.
int BattleNumber() {
	constexpr int afterFirst = 9;
	const int step = ProgressStep::Get();
	if (step >= ProgressStep::battles) return afterFirst + 1 + step - ProgressStep::battles;
	return step < ProgressStep::growing ? afterFirst : 0;
}

const char* WordsFor(GuidedMove::Mistake mistake) {
	switch (mistake) {
	case GuidedMove::Mistake::Start: return "lesson_start";
	case GuidedMove::Mistake::Pace: return "lesson_late";
	default: return "lesson_again";
	}
}

bool IsNewcomer() { return ProgressStep::Get() < ProgressStep::finished; }

} // namespace

void BattleLessons::Prepare(BattleSetup& setup) {
	if (!IsNewcomer()) return;
	isFirst = setup.waves.empty(); // he has entered no floor yet
	if (isFirst)
		PrepareFirstBattle(setup);
	else if (ProgressStep::IsActive())
		setup.lesson = Lesson::Later;
	if (setup.lesson != Lesson::None) setup.refillKinds.assign(slotTable.begin(), slotTable.end());
	const TutorialBoard* board = isFirst ? &TutorialBoards().front() : BoardForNumber(BattleNumber());
	if (!board || !setup.battleRecord.empty()) return;
	if (!isFirst && PrefsStore::GetInt(laidKey, 0) == BattleNumber()) return; // he knows it, and lost
	for (const int kind : board->gems) setup.board.push_back({kind, 1});
	isSuggesting = !isFirst;
}

void BattleLessons::Show(Battle& shown) {
	if (!IsNewcomer()) return;
	battle = &shown;
	move = AddPart(Object(), "guided move").Add<GuidedMove>();
	move->Serve(shown);
	constexpr float lostAfter = 20;
	if (isSuggesting) move->Suggest(*BoardForNumber(BattleNumber()), IsKnown(combos) ? lostAfter : 0);
}

void BattleLessons::WaveBuilt() {
	hasLooked = false; // a skill may have felled the last one, and these may strike at once
	if (battle && isFirst && !battle->board.actionPending)
		Teach(); // else a move has yet to bring what it does
}

void BattleLessons::Teach() {
	const int wave = battle->rules.waveIndex;
	if (wave < battle->rules.waveCount) return move->Teach(TutorialBoards()[wave - 1], wave);
	move->End(); // a skill may have felled the last wave
	if (!battle->state.resumePending) battle->board.SetFixedBoard(fixedBoard);
	PlayerMonsterInstance& fire = *battle->rules.members[1];
	if (battle->state.tallies.members[fire.listIndex].skillUses == 0) fire.FillCharge();
}

// Its banner runs where the narrator speaks.
void BattleLessons::LastWaveStarted(bool) {
	if (!battle) return;
	readUntil = 0;
	Say({});
}

void BattleLessons::FloorCleared() {
	Narrator::Hide();
	if (battle && !isFirst && ProgressStep::Get() >= ProgressStep::battles) ProgressStep::Advance();
}

// Nobody is blamed for the first one: night falls, and he is at home.
void BattleLessons::TeamDefeated() {
	if (!battle || !isFirst) return;
	constexpr float delay = 1.5f, seconds = 2;
	Say({});
	Sprite& night =
		AddWhite(Object(), {0, 0, screenSize.x, screenSize.y}, BattleDepth::banners - 80, {0, 0, 0, 0});
	Tween(night.Object()).Fade(1, seconds).Delay(delay);
}

void BattleLessons::Update() {
	if (!battle || battle->state.ended) return;
	if (isWatching) return;
	const bool drags = battle->board.IsDragging();
	const bool mayAct = battle->stage.IsInputFree() && battle->state.phase == Phase::Running &&
						!BoardTouchDispatcher::IsCovered();
	if (!mayAct && !drags) {
		if (BoardTouchDispatcher::IsCovered() &&
			battle->time.Time().Now() < readUntil) { // he reads that first
			readUntil += Time().Delta();
			makesWayFrom += Time().Delta();
			return;
		}
		if (std::exchange(pointsAtSkill, false)) GuidePointer::Hide();
		Sweep(false);
		if (battle->time.Time().Now() >= makesWayFrom) readUntil = 0;
		return Say({});
	}
	if (drags) return Sweep(false);
	LetRead();
	if (!isFirst) {
		Say(!move->IsOn() ? "" : move->IsLate() ? "lesson_path_late" : "lesson_path");
		if (!move->IsOn()) TellRule();
		return;
	}
	const int wave = battle->rules.waveIndex;
	if (wave == battle->rules.waveCount) {
		if (!IsAnyReady(*battle)) TellRule(); // one thing at a time
		return PointAtSkill();
	}
	if (!move->IsOn()) Teach(); // an enemy still stands
	if (move->WasTakenBack()) return Say(WordsFor(move->LastMistake()));
	Say(fmt::format("lesson_first_{}", wave));
}

// Nobody misses a rule who thinks for long, or looks away: it goes when he does something.
void BattleLessons::LetRead() {
	constexpr float moment = 0.5f;
	const double now = battle->time.Time().Now();
	if (staysWhileIdle && now < readUntil && Engine::Get().input.Touches().empty())
		readUntil = std::max(readUntil, now + moment);
}

void BattleLessons::PointAtSkill() {
	if (battle->rules.skillBlockCount > 0) return Say({}); // the enemies are still coming
	const auto& members = battle->rules.members;
	const auto ready =
		std::ranges::find_if(members, [](const auto& member) { return member->CanUseSkill(); });
	const bool isReady = ready != members.end();
	const auto wasUsed = [&] { return battle->state.tallies.members[(*ready)->listIndex].skillUses > 0; };
	if (battle->time.Time().Now() >= readUntil) {
		Say(isReady             ? wasUsed() ? "lesson_first_5" : "lesson_first_3"
			: move->WasInVain() ? "lesson_15_text"
								: "lesson_first_4");
	}
	Sweep(!isReady);
	if (isReady == pointsAtSkill) return;
	pointsAtSkill = isReady;
	if (!isReady) return GuidePointer::Hide();
	const Rect place = BattleLayout::MemberColumns((*ready)->slotIndex);
	const Vec2 middle{place.x + place.width / 2, place.y + place.height / 2};
	GuidePointer::Touch(Object(), {middle}, BattleDepth::team - 90);
}

// Light runs over the rows: with all of them he may do what he likes.
void BattleLessons::Sweep(bool on) {
	if (on == (sweep.id != 0)) return;
	Stop(sweep);
	sweep = on ? StartCoroutine(SweepRows()) : Routine();
}

Coroutine BattleLessons::SweepRows() {
	constexpr float lit = 0.35f, step = 0.15f, rest = 1.2f, depth = BattleDepth::gems - 40;
	for (int row = 0;; row = (row + 1) % PuzzleBoard::normalRows) {
		const float top = BattleLayout::boardTop + float(row) * BattleLayout::cell;
		Sprite& light =
			AddWhite(Object(), {0, top, screenSize.x, BattleLayout::cell}, depth, {1, 0.95f, 0.7f, 0.4f});
		Tween(light.Object()).Fade(0, lit).Then([&light] { Destroy(light.Object()); });
		const float pause = row == PuzzleBoard::normalRows - 1 ? rest : step;
		co_await Seconds(pause);
	}
}

void BattleLessons::GemPicked(const PuzzleGem& gem) {
	if (!move) return;
	hasLooked = true; // what it was about may fall by this move
	if (!isFirst && move->IsOn()) Learn(combos);
	move->Take(gem.cell);
	Narrator::MoveTo(Narrator::overTeam.top); // off the arrows above the enemies
}

void BattleLessons::GemDropped(const PuzzleGem&) {
	if (move) Narrator::MoveTo(saidAt);
}

// The first gems that ever burst: he is to see what comes of it. The first hearts explain themselves, too.
void BattleLessons::GroupCleared(const GroupClear& group) {
	if (!battle) return;
	const bool isFirstBurst = isFirst && battle->rules.waveIndex == 1 && !isWatching;
	const bool isReading = battle->time.Time().Now() < readUntil;
	const bool isNew = group.kind == Element::heal && !isReading && !IsKnown(healing);
	if (isFirstBurst || isNew)
		Say(fmt::format("lesson_burst_{}", group.kind), isFirst ? Narrator::overGems : Narrator::inBattle);
	if (isNew) Learn(healing);
	if (!isFirstBurst) return;
	isWatching = true;
	StartCoroutine(SlowMotion(0.1f, 0.4f, 0.6f));
}

// What the board was to show. Until then it comes again when he has lost.
void BattleLessons::ComboFinished(int comboCount) {
	if (isSuggesting && comboCount > 1) PrefsStore::SetInt(laidKey, BattleNumber());
}

void BattleLessons::SkillStarted(const PlayerMonsterInstance&, const ActiveSkill&, float) { Learn(skills); }

Coroutine BattleLessons::SlowMotion(float delay, float scale, float duration) {
	co_await Seconds(delay);
	Time().scale = scale;
	battle->time.StartCoroutine(battle->time.SetTimeScaleAfter(duration, 1));
}

void BattleLessons::Say(std::string key, Narrator::Place place) {
	const double now = battle->time.Time().Now();
	if (key == said || (key.empty() && now < readUntil)) return;
	said = std::move(key);
	staysWhileIdle = false;
	if (said.empty()) return Narrator::Hide();
	saidAt = place.top;
	std::string text = GameText::Format(said, {{"gems", LackingGems(*battle)}});
	makesWayFrom = readUntil = now + std::max(Narrator::ReadCountPrefix(text), 0);
	Narrator::Show(Object(), place, narratorDepth, std::move(text));
}

// It passes while he plays on. There is time to try one before the next, and nobody is told anything who has
// begun to do something.
void BattleLessons::TellRule() {
	if (hasLooked || battle->rules.skillBlockCount > 0) return;
	if (!Engine::Get().input.Touches().empty()) return;
	hasLooked = true;
	const int turn = battle->state.turnCount;
	const bool isEarly = toldRules > 0 && turn < toldTurn + turnsBetweenRules;
	const bool isEnough = isFirst || isEarly || toldRules >= rulesInOneBattle;
	const auto rule = std::ranges::find_if(rules, [&](const Rule& rule) {
		return (rule.isUrgent || !isEnough) && !IsKnown(rule.number) && rule.isMet(*battle);
	});
	if (rule == std::end(rules)) return;
	++toldRules;
	toldTurn = turn;
	Learn(rule->number);
	// He sees who waits for him, and how the team is.
	const bool looksAtTeam = IsHurt(*battle) || IsAnyReady(*battle);
	const Narrator::Place place = looksAtTeam ? Narrator::inBattle : rule->place;
	Say(rule->now ? rule->now : fmt::format("lesson_{}_text", rule->number), place);
	constexpr double moment = 2, lettersInSecond = 16;
	const double now = battle->time.Time().Now();
	const double seconds = moment + double(GameText::Get(said).size()) / lettersInSecond;
	readUntil = now + seconds;
	makesWayFrom = now + seconds / 2;
	staysWhileIdle = place.top != Narrator::overTeam.top;
	const double meantForIt = now + 1;
	Narrator::WhenTouchedInBattle([this, meantForIt] {
		if (battle->time.Time().Now() >= meantForIt) readUntil = 0;
	});
}
