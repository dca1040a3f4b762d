/*
 * Draws a line with one knob per wave and moves a paw along it. Build comes first; StandAt then
 * sets the paw at once, while Advance walks it there and lights the knobs on arrival.
 */
#include "game/battle/views/stage/floor_progress_marker.h"

#include "engine/tween.h"
#include "game/ui/ui_parts.h"

#include <algorithm>

static Sprite& AddRound(GameObject& parent, const char* sprite, float x, float z, float size) {
	Sprite& round = AddSprite(parent, Look::common, sprite, x, 0, z);
	round.FitTo({size, 0});
	return round;
}

void FloorProgressMarker::Build(int waveCount) {
	constexpr float line = 3, pawSize = 24;
	// Before the loop, because PlaceOf divides by the number of halts.
	halts.resize(waveCount);
	AddWhite(Object(), {-width / 2, -line / 2, width, line}, 0, Look::quiet);
	for (int wave = 1; wave <= waveCount; ++wave)
		halts[wave - 1] = AddRound(Object(), "knob", PlaceOf(wave), -1, wave == waveCount ? 16 : 11);
	paw = AddRound(Object(), "race_1", PlaceOf(1), -2, pawSize).Object();
}

float FloorProgressMarker::PlaceOf(int wave) const {
	// Three waves lie at -65, 0 and 65. A single one counts as two, which avoids dividing by zero
	// and puts it at the left end.
	return width * (float(wave - 1) / float(std::max<std::size_t>(halts.size(), 2) - 1) - 0.5f);
}

// The halts behind him shine.
void FloorProgressMarker::Mark(int wave) {
	for (int i = 0; i < int(halts.size()); ++i)
		halts[i]->colour = i < wave ? Colour(1) : Colour(0.45f, 0.43f, 0.6f, 1);
}

void FloorProgressMarker::StandAt(int wave) {
	Mark(wave);
	// An unfinished walk or hop would otherwise move the paw on.
	StopTweens(paw);
	paw->SetLocalScale(Vec3(1));
	paw->SetLocalPosition({PlaceOf(wave), 0, -2});
}

void FloorProgressMarker::Advance(int wave, float seconds) {
	const bool isLast = wave == int(halts.size());
	Tween(paw).MoveX(PlaceOf(wave), seconds).Ease(Ease::InSine).Then([this, wave, isLast] {
		Mark(wave);
		if (isLast) Tween(paw).Punch(1.7f, 0.5f);
	});
}
