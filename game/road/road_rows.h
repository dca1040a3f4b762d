#pragma once

#include "game/net/game_catalogue.h"
#include "game/net/player_records.h"
#include "game/ui/widgets/card_icon.h"
#include "game/ui/widgets/menu_row.h"

// The rows of the lists between the map and a battle.

struct StageRecord : RowRecord {
	StagePtr stage;
};

class StageRow : public MenuRow {
public:
	Ref<GameObject> view, stars; // the stage's landscape; a star for each floor
	Ref<TextLabel> progress;
	Ref<Sprite> newMark, clearedMark, lock;

protected:
	void OnShow() override;
};

struct FloorRecord : RowRecord {
	FloorPtr floor;
	bool isCleared = false, isNew = false;
};

class FloorRow : public MenuRow {
public:
	Ref<TextLabel> number, about, cost, usualCost;
	Ref<Sprite> boss, newMark, clearedMark, lock;

protected:
	void OnShow() override;
};

struct HelperRecord : RowRecord {
	RemotePlayerPtr player;
};

class HelperRow : public MenuRow {
public:
	Ref<CardIcon> card;
	Ref<TextLabel> about, skill, kind;

protected:
	void OnShow() override;
};

// " · 25 turns · no revivals"
std::string LimitsOfBattle(const Floor&);

// "row/stage", "row/floor" and "row/helper".
void RegisterRoadRows();
