/*
 * Shows drops, coins and progress in a bar over the stage. Build comes first, since the other
 * calls use the labels it makes. The wave and the turns left share one place, which the turns take
 * over once they are shown. With a single wave there is no progress marker, and ShowWave and
 * WalkTo do without it.
 */
#include "game/battle/views/stage/stage_header.h"

#include "engine/engine.h"
#include "game/core/game_text.h"
#include "game/ui/ui_parts.h"

#include <algorithm>
#include <array>

namespace {

constexpr float digitSize = 22, iconSize = 34, countSeconds = 1;
constexpr float waveX = 440, waveY = 18, progressY = 42;
constexpr int fewTurns = 3;

} // namespace

void StageHeader::Build(int waveCount) {
	using namespace BattleLayout;
	constexpr float middle = headerHeight / 2;
	const auto addIcon = [&](const char* name, Vec2 place) {
		auto& icon = AddSprite(Object(), Look::common, name, place.x, place.y, -1);
		icon.FitTo({iconSize, 0});
	};
	AddWhite(Object(), {0, 0, screenSize.x, headerHeight}, 0, {0.10f, 0.09f, 0.19f, 0.72f});
	addIcon("badge_drops", dropPlace);
	addIcon("coin", coinPlace);
	drops = AddDigits(Object(), dropCounter.x, middle, -1, digitSize);
	coins = AddCountLabel<CountingLabel>(Object(), coinCounter.x, middle, -1, digitSize);
	drops->anchor = coins->digits->anchor = Anchor::Left;
	coins->hasCommas = true;
	// Lets a first count of 0 pass in ShowDrops without a punch.
	drops->Write(0);
	coins->SetValue(0);
	const TextStyle small{.size = Look::small, .colour = Look::quiet};
	const float textY = waveCount > 1 ? waveY : middle;
	wave = AddLabel(Object(), "", waveX, textY, -1, small);
	turns = AddLabel(Object(), "", waveX, textY, -1, small);
	if (waveCount < 2) return;
	progress = AddPart(Object(), "progress", waveX, progressY, -1).Add<FloorProgressMarker>();
	progress->Build(waveCount);
}

void StageHeader::ShowCoins(int total) {
	// Compared with the target, not with the number on show, so the same total told twice doesn't
	// start the count anew.
	if (float(total) != coins->Target()) coins->CountTo(float(total), countSeconds);
}

void StageHeader::ShowDrops(int count) {
	if (drops->Text() == std::to_string(count)) return;
	drops->Write(count);
	Tween(drops->Object()).Punch(1.6f, 0.3f);
}

void StageHeader::ShowWave(int number, const std::string& told) {
	wave->SetText(told);
	if (progress) progress->StandAt(number);
}

void StageHeader::WalkTo(int number, float seconds) {
	if (progress) progress->Advance(number, seconds);
}

void StageHeader::ShowTurnsLeft(int count) {
	wave->SetVisible(false); // they matter more
	turns->SetText(
		GameText::FormatCount(count, "battle_turn_left"), count > fewTurns ? Look::quiet : Look::warning);
	if (count > fewTurns) return;
	// 3 turns beat in 0.5 seconds, 2 in 0.25, 1 and 0 in 0.12. A count that gets here is at most
	// 3, the last index, and one below 0 is taken as 0.
	constexpr std::array beats{0.12f, 0.12f, 0.25f, 0.5f}; // the fewer, the faster
	// The previous pulse repeats without end and may have stopped at a scale between the two.
	StopTweens(turns->Object());
	turns->Object().SetLocalScale(Vec3(1));
	Tween(turns->Object()).Scale(1.25f, beats[std::max(count, 0)]).Repeat(Repeat::BackAndForth);
}
