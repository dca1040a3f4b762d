/*
 * Runs battles to set moments and puts the screenshots together on sheets, for enemies, for ways
 * to fall and for skills. The trial scene is registered with a callback that opens whatever floor
 * holds at that time, so the tests fill floor first and then load the scene. Three calls of Add
 * follow for each id, which keeps its pictures side by side. Sheets writes a page when it is full
 * and the rest when it is destroyed.
 */
#include "platform/image.h"
#include "tests/battle/battle_play.h"
#include "tests/views/view_stage.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

// Pictures to look at: every kind of rule, a row of its moments each. The long ones are drawn with GALLERY=1
// only.

namespace {

// The variable has to exist, whatever its value, so GALLERY=0 asks for the long ones too.
const bool isWanted = std::getenv("GALLERY") != nullptr;
constexpr int momentsEach = 3;

class Sheets {
public:
	// Of the whole screen, or of its upper part: enemies and team.
	Sheets(std::string name, bool isWhole) : name(std::move(name)), isWhole(isWhole), sheet(Empty()) {}
	~Sheets() { Save(); }

	void Add() {
		const auto picture = Engine::Get().Screenshot();
		const auto screen = DecodeImage(std::as_bytes(std::span(picture)));
		if (!screen) return;
		const int seen = isWhole ? screen->height : screen->height * 427 / 960;
		const Image part = Scaled(Cropped(*screen, 0, 0, screen->width, seen), width, height);
		// With 3 columns and 5 rows of 420 by 280, a count of 7 gives x = 7 % 3 * 420 = 420 and y
		// = 7 / 3 % 5 * 280 = 560. The count runs on over the pages, and % rows brings it back to
		// the top.
		const int x = count % columns * width, y = count / columns % rows * height;
		for (int row = 0; row < height; ++row)
			std::copy_n(
				&part.pixels[row * width * 4], width * 4, &sheet.pixels[((y + row) * sheet.width + x) * 4]);
		if (++count % (columns * rows) == 0) Save();
	}

private:
	void Save() {
		// Nothing was added since the last page, as when the destructor runs right after a full
		// one.
		if (count == saved) return;
		const auto folder = ResourceFolder().parent_path() / "shots";
		std::filesystem::create_directories(folder);
		WriteFile(folder / fmt::format("gallery_{}_{}.png", name, ++pages), EncodePng(sheet));
		sheet = Empty();
		saved = count;
	}
	Image Empty() const {
		return {
			columns * width, rows * height, std::vector<std::uint8_t>(columns * width * rows * height * 4)};
	}

	const std::string name;
	const bool isWhole;
	const int width = isWhole ? 280 : 420, height = isWhole ? 420 : 280;
	// Six columns hold two subjects of three moments side by side, three columns hold one, so a
	// subject stays in one row.
	const int columns = isWhole ? 2 * momentsEach : momentsEach, rows = isWhole ? 3 : 5;
	// Has to stand after the sizes: members are set up in order of declaration, and Empty() reads
	// width, height, columns and rows.
	Image sheet;
	int count = 0, saved = 0, pages = 0;
};

BattleSetup GalleryFloor() {
	BattleSetup floor = TrialFloor();
	// A copy, as the next line replaces the waves it comes from.
	const EnemyUnit first = floor.waves[0][0];
	floor.waves = {{first, first, first}};
	constexpr int monsters[] = {18, 5, 24};
	for (int i = 0; i < 3; ++i) {
		EnemyUnit& enemy = floor.waves[0][i];
		enemy.monsterId = monsters[i];
		enemy.element = 1 + i;
		enemy.maxHp = 6000;
		enemy.attack = 60;
		enemy.attackInterval = 1;
		enemy.width = enemy.height = 1.8f;
	}
	return floor;
}

} // namespace

TEST(Gallery, OfEnemies) {
	if (!isWanted) GTEST_SKIP();
	BattleSetup floor;
	Sheets sheets("enemies", false);
	ViewStage stage(TrialFloor());
	// Takes floor by reference, so that the next load opens the floor of that pass. floor is
	// declared before stage and so outlives it.
	Scene::Register("trial", [&] { stage.trial = TrialBattle::Open(floor); });
	Random random(5);
	constexpr int wantGems[] = {1, 6, 19, 66, 70, 75, 77, 128, 182};
	constexpr int twins = 5;
	for (const int id : {1, 2, 3, 4, twins, 6, 8, 10, 12, 13, 15, 17, 19, 25, 30, 35, 38, 39, 45, 46, 48, 49,
			 50, 51, 52, 56, 115, 173, 59, 61, 66, 69, 70, 71, 75, 77, 78, 81, 84, 87, 88, 90, 91, 93, 96, 97,
			 100, 112, 113, 128, 131, 135, 140, 146, 147, 177, 182}) {
		floor = GalleryFloor();
		floor.waves[0][1].attributeId = id;
		if (id == twins) floor.waves[0][0].attributeId = id;
		// Any move clears shining gems of every element.
		if (std::ranges::count(wantGems, id))
			for (int cell = 0; cell < PuzzleBoard::normalCells; ++cell)
				floor.board.push_back({1 + cell / 6, 2});
		stage.engine.LoadScene("trial");
		stage.Run(0.1f);
		Battle& battle = stage.Rules();
		bool appeared = false, acting = false;
		const auto onAppeared = battle.events.enemiesAppeared.Connect([&] { appeared = true; });
		const auto onActing = battle.events.enemyPhaseStarted.Connect([&] { acting = true; });
		stage.RunUntil([&] { return appeared; });
		stage.Run(0.5f);
		sheets.Add();
		stage.WaitForTurn();
		stage.Run(1);
		stage.Move(GoodWalk(battle.board, random, 3000));
		// The enemies' phase ends the wait as well, for a turn in which the team fires no shot.
		stage.RunUntil([&] { return battle.rules.teamShots > 0 || acting; });
		stage.Run(0.4f);
		sheets.Add();
		stage.RunUntil([&] { return acting; });
		stage.Run(0.5f);
		sheets.Add();
	}
}

// Who doesn't fall as others do.
TEST(Gallery, OfFalls) {
	BattleSetup floor;
	Sheets sheets("falls", false);
	ViewStage stage(TrialFloor());
	Scene::Register("trial", [&] { stage.trial = TrialBattle::Open(floor); });
	constexpr int guarded = 4, twins = 5;
	for (const int id : {guarded, twins, 78, 93, 112}) {
		floor = GalleryFloor();
		floor.waves[0][1].attributeId = id;
		if (id == twins) floor.waves[0][0].attributeId = id;
		stage.engine.LoadScene("trial");
		stage.WaitForTurn();
		stage.Run(1);
		auto& enemies = stage.Rules().rules.enemies;
		const auto fell = [&](std::size_t slot) {
			enemies[slot]->TakeHit({.amount = 100'000, .subtractDefence = false, .ignoreAttribute = true});
			if (enemies[slot]->defeatPending) enemies[slot]->Defeat();
		};
		// The guarded one stays in the middle while its neighbours fall. In the other cases slot
		// 1, which wears the attribute, falls itself.
		if (id == guarded) {
			fell(0);
			fell(2);
		} else {
			fell(1);
		}
		stage.Run(0.45f);
		sheets.Add();
		stage.Run(0.7f);
		sheets.Add();
		stage.WaitForTurn();
		stage.Move({0, 1});
		stage.RunUntil([&] { return stage.Rules().stage.IsInputFree(); });
		sheets.Add();
	}
}

TEST(Gallery, OfSkills) {
	if (!isWanted) GTEST_SKIP();
	BattleSetup floor;
	Sheets sheets("skills", true);
	ViewStage stage(TrialFloor());
	Scene::Register("trial", [&] { stage.trial = TrialBattle::Open(floor); });
	for (const int id : {1, 21, 24, 31, 247, 296, 258, 113, 48, 165, 152, 245, 272, 268, 333, 187, 159, 266,
			 269, 335, 264, 164, 110, 303, 235, 215, 229, 142, 322, 33, 121, 167, 70, 44, 45, 265, 46, 47,
			 112, 163, 109, 111, 162, 34, 39, 87, 320, 43, 49, 50, 65, 75, 80, 98, 104, 88, 119, 137, 192,
			 138, 140, 271, 297, 223, 248, 286, 312, 181, 182, 210, 430, 431, 432}) {
		floor = GalleryFloor();
		floor.team[0]->activeSkill = {.id = id, .baseTurns = 5, .minTurns = 5};
		floor.team[0]->specialModel = id == 210 || id == 24;
		stage.engine.LoadScene("trial");
		stage.WaitForTurn();
		stage.Run(2.2f);
		Battle& battle = stage.Rules();
		battle.rules.ChangeTeamHp(-400, true);
		battle.rules.members[0]->FillCharge();
		bool used = false;
		// Connected before UseSkill, so that the event can't pass unheard.
		const auto onUsed = battle.events.activeSkillUsed.Connect([&](ActiveSkill&) { used = true; });
		EXPECT_TRUE(battle.rules.members[0]->UseSkill()) << id;
		// Those with a special model are taken at 0.5, 0.8 and 1.2 seconds after use. The continue
		// leaves out the three pictures below, so the row still gets three.
		if (floor.team[0]->specialModel) {
			for (const float seconds : {0.5f, 0.3f, 0.4f}) {
				stage.Run(seconds);
				sheets.Add();
			}
			continue;
		}
		stage.RunUntil([&] { return used; });
		stage.Run(0.3f);
		sheets.Add();
		stage.Run(0.5f);
		sheets.Add();
		stage.WaitForTurn();
		stage.Run(0.8f);
		sheets.Add();
	}
}
