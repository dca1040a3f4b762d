/*
 * Checks the game's data as a whole: that tables, floors, waves, news, texts and music refer to
 * things that exist, and that the source code names texts which are there. The checks of the data
 * share one world, which World() builds on first use and which is const from then on. Tests that
 * look up texts call LoadTexts first, since a test may be run alone. EXPECT lets a test go on and
 * gather faults, while ASSERT ends it where the next lookup would throw. The test of mistakes
 * builds worlds of its own from a spoilt copy in a temporary folder.
 */
#include "game/battle/rules/enemy_attribute.h"
#include "game/battle/rules/rule_text.h"
#include "game/core/game_text.h"
#include "game/data/floor_lock.h"
#include "platform/files.h"
#include "platform/json.h"
#include "platform/platform.h"
#include "server/world.h"
#include "tests/battle/battle_play.h"
#include "tests/temporary_folder.h"

#include <fstream>
#include <gmock/gmock.h>
#include <regex>

namespace {

const GameWorld& World() {
	static const GameWorld world(ResourceFolder() / "data");
	return world;
}

std::string Numbered(std::string_view key, int id) { return std::string(key) + std::to_string(id); }

// Kept apart from LoadTexts because EachStandsThereOnce has to see the raw lines, where a repeated
// key still shows.
std::string Texts() { return TextTable::ReadFolder(ResourceFolder() / "texts/en"); }

void LoadTexts() { TextTable::Load(Texts()); }

} // namespace

TEST(Data, EveryLineIsWhole) {
	const GameJSON::Tables& tables = World().tables;
	// The record passed in names the type to read and is also the buffer that each line is read
	// into. The ids start afresh with each call, so two tables may use the same id but one table
	// may not use it twice.
	const auto check = []<class Record>(const std::vector<std::string>& lines, Record record) {
		std::set<int> ids;
		for (const std::string& line : lines) {
			EXPECT_TRUE(ReadLine(line, record)) << line;
			EXPECT_TRUE(ids.insert(record.id).second) << "twice: " << line;
		}
	};
	check(*tables.monsters, master::Monster());
	check(*tables.skills, master::Skill());
	check(*tables.teamSkills, master::TeamSkill());
	check(*tables.combineSkills, master::CombineSkill());
	check(*tables.stages, master::Stage());
	check(*tables.lentCards, master::LentCard());
	check(World().eventZones, master::EventZone());
	const auto floors = ReadTextFile(ResourceFolder() / "data/floors.txt");
	check(master::ReadLines(*floors), master::Floor());
}

TEST(Data, MonstersFitTogether) {
	LoadTexts();
	const auto homes = ReadTable<master::Home>(*World().tables.homes);
	EXPECT_EQ(homes.at(56).floors.front(), 103) << "a short way comes before a tower";
	for (const auto& [id, monster] : World().monsters) {
		SCOPED_TRACE(id);
		EXPECT_TRUE(TextTable::Has(Numbered("monster_name_", id)));
		EXPECT_TRUE(TextTable::Has(monster.text));
		EXPECT_TRUE(TextTable::Has(Numbered("race_", monster.racialType)));
		EXPECT_TRUE(TextTable::Has(Numbered("leader_name_", monster.leaderSkillId)));
		EXPECT_TRUE(TextTable::Has(Numbered("leader_text_", monster.leaderSkillId)));
		EXPECT_TRUE(monster.element >= 1 && monster.element <= 5);
		EXPECT_TRUE(monster.activeSkillId == 0 || World().skills.contains(monster.activeSkillId));
		// Both or neither: a monster that evolves needs materials, and one that does not must list
		// none.
		EXPECT_EQ(monster.evolvesInto == 0, monster.materials.empty());
		if (monster.evolvesInto == 0) continue;
		ASSERT_TRUE(World().monsters.contains(monster.evolvesInto));
		const master::Monster& next = World().monsters.at(monster.evolvesInto);
		// Because the stars strictly rise, a chain of evolutions cannot lead back to where it
		// began.
		EXPECT_GT(next.rarity, monster.rarity);
		EXPECT_GE(next.MaxExp(), monster.MaxExp()) << "evolving never loses experience";
		for (const int material : monster.materials) {
			ASSERT_TRUE(World().monsters.contains(material));
			EXPECT_EQ(World().monsters.at(material).typeMark, 20) << "counted as a material";
			// Traveller::FindHome looks up missing materials with homes.at, which throws for a
			// material that has no entry here.
			EXPECT_TRUE(homes.contains(material)) << material << " lives nowhere";
		}
	}
	const auto named = [](const char* name, const char* text, const RuleTexts& skills) {
		for (const auto& [id, sentences] : skills)
			EXPECT_TRUE(TextTable::Has(Numbered(name, id)) && TextTable::Has(Numbered(text, id)))
				<< name << id;
	};
	named("skill_name_", "skill_text_", DescribeActiveSkills());
	named("leader_name_", "leader_text_", DescribeLeaderSkills());
	named("team_name_", "team_text_", DescribePartySkills());
	// The cooldown stands in the skills table, not in the description, so a skill described
	// without a row there would have nothing to count down.
	for (const auto& [id, sentences] : DescribeActiveSkills())
		EXPECT_TRUE(World().skills.contains(id)) << id << " never charges";
	for (const auto& [id, skill] : World().skills) {
		// Each level after the first takes one turn off. A skill with cooldown 10 and 6 levels
		// must end at 10 - 6 + 1 = 5.
		EXPECT_EQ(skill.baseCooldown - skill.maxLevel + 1, skill.minCooldown) << "every level counts: " << id;
	}
	// Here the ids come from the table and not from the descriptions, so a row that no description
	// covers still needs its texts.
	for (const auto& [id, skill] : ReadTable<master::TeamSkill>(*World().tables.teamSkills))
		EXPECT_TRUE(TextTable::Has(Numbered("team_name_", id)) && TextTable::Has(Numbered("team_text_", id)))
			<< id;
	for (const auto& [id, skill] : ReadTable<master::CombineSkill>(*World().tables.combineSkills)) {
		for (const int monster : skill.monsters) EXPECT_TRUE(World().monsters.contains(monster)) << id;
		for (const int part : skill.skills) EXPECT_TRUE(World().skills.contains(part)) << id;
	}
	for (const auto& [id, card] : World().lentCards)
		EXPECT_TRUE(World().monsters.contains(card.monster) && World().floors.contains(card.floor)) << id;
	for (const auto& [uid, neighbour] : World().neighbours)
		EXPECT_TRUE(World().monsters.contains(neighbour.monster)) << uid;
}

TEST(Data, ALockedFloorTellsWhatItWaitsFor) {
	std::set<int> cleared;
	for (int id = 101; id <= 110; ++id) cleared.insert(id);
	// The set is captured by reference, so the second call below sees the floor cleared in
	// between. The list needs a name, because find on a temporary would give no usable iterator.
	const auto lockOf = [&](int id) {
		const auto seen = World().SeenFloors(cleared);
		return std::ranges::find(seen, id, &master::Floor::id)->locks;
	};
	// With 101 to 110 beaten but not floor 1, the lock on floor 2 has the value 1. Once floor 1 is
	// beaten too, the guard is what it still waits for.
	EXPECT_EQ(lockOf(2), 1);
	cleared.insert(1);
	EXPECT_EQ(lockOf(2), FloorLock::waitsForGuard);
}

TEST(Data, NewsCallNobodyToAClosedStall) {
	LoadTexts();
	const auto news = ParseJson(*ReadTextFile(ResourceFolder() / "data/news.json"));
	int calls = 0;
	for (const char* list : {"greetings", "urgent", "line", "pages"}) {
		for (const Json& item : news->at(list)) {
			for (const auto& [id, floor] : World().floors) {
				const std::string stall = GameText::Get(Numbered("stage_name_", floor.stage));
				// Only the first floor of a stage in area 8 counts, so that a stage named in the
				// news is compared once and not once for each of its floors.
				const bool isFirst = World().stages.at(floor.stage).area == 8 && floor.slot == 1;
				if (!isFirst || item.dump().find(stall) == std::string::npos) continue;
				// Whoever reads of a stall must be sent to the floor that has to be beaten before
				// it. An item without a floor counts as 0, which fits a stall without a guard.
				EXPECT_EQ(item.value("floor", 0), floor.guard) << item;
				++calls;
			}
		}
	}
	// If the stage names or the area changed so that nothing matched, the loop above would pass
	// without comparing anything.
	EXPECT_GT(calls, 0);
}

TEST(Data, EveryFloorCanBePlayed) {
	LoadTexts();
	// About 8.53, the most that the picture widths of one wave may add up to.
	constexpr float roomForEnemies = 1 / 0.1171875f;
	for (const auto& [id, floor] : World().floors) {
		SCOPED_TRACE(id);
		EXPECT_TRUE(World().stages.contains(floor.stage));
		if (floor.guard > 0) {
			const int stage = World().floors.at(floor.guard).stage;
			// A guard's number has to agree with its area by whole division: floor 103 gives 103 /
			// 100 = 1, so its stage must lie in area 1.
			EXPECT_EQ(World().stages.at(stage).area, floor.guard / 100) << "whoever waits for it is told so";
		}
		EXPECT_TRUE(TextTable::Has(floor.name));
		EXPECT_TRUE(TextTable::Has(fmt::format("floor_text_{}", floor.id)));
		EXPECT_TRUE(floor.rule.empty() || TextTable::Has(floor.rule));
		ASSERT_TRUE(World().waves.contains(id));
		for (const WavePlan& wave : World().waves.at(id)) {
			float width = 0;
			for (const EnemyPlan& enemy : wave) {
				ASSERT_TRUE(World().monsters.contains(enemy.unit.monster));
				width += World().monsters.at(enemy.unit.monster).pictureWidth;
				// Attribute 0 stands for none and needs no class behind it.
				EXPECT_TRUE(enemy.unit.attribute == 0 || EnemyAttribute::Exists(enemy.unit.attribute))
					<< enemy.unit.attribute;
				for (const DropPlan& drop : enemy.drops)
					EXPECT_TRUE(
						drop.kind != GameJSON::DropKind::Card || World().monsters.contains(drop.what));
			}
			EXPECT_LE(width, roomForEnemies) << "they would stand outside the picture";
		}
	}
	const auto zones = ReadTable<master::EventZone>(World().eventZones);
	for (const auto& [id, stage] : World().stages) {
		SCOPED_TRACE(id);
		EXPECT_TRUE(TextTable::Has(stage.name) && TextTable::Has(Numbered("area_name_", stage.area)));
		// The id is copied into a variable of the lambda, as some compilers refuse to capture a
		// structured binding directly.
		const auto isOfStage = [id = id](const auto& entry) { return entry.second.stage == id; };
		EXPECT_EQ(stage.progressTotal, std::ranges::count_if(World().floors, isOfStage));
		const auto zone = zones.find(stage.eventZone);
		// Both sides must agree: a stage of area 8 is listed exactly once in the zone it names,
		// and a stage of another area is not. The comparison with end comes first, since the
		// iterator may not be followed otherwise.
		EXPECT_EQ(stage.area == 8, zone != zones.end() && std::ranges::count(zone->second.stages, id) == 1);
		EXPECT_TRUE(std::filesystem::exists(ResourceFolder() / fmt::format("music/{}.ogg", stage.music)));
	}
	// The text that tells the way to a stage must quote, in double quotes, the name of the floor
	// that guards its first floor. The search result is used unchecked, so a stage handed in here
	// needs a floor with slot 1.
	const auto expectWay = [](const std::string& name, int stage) {
		const auto isFirst = [stage](const auto& entry) {
			return entry.second.stage == stage && entry.second.slot == 1;
		};
		const int guard = std::ranges::find_if(World().floors, isFirst)->second.guard;
		EXPECT_THAT(GameText::Get(name + "_way"),
			testing::HasSubstr('"' + GameText::Get(Numbered("floor_name_", guard)) + '"'));
	};
	for (const auto& [id, zone] : zones) {
		EXPECT_TRUE(TextTable::Has(zone.name)) << id;
		expectWay(zone.name, zone.stages.at(0));
	}
	for (const auto& [id, stage] : World().stages)
		if (stage.area == 0) expectWay(stage.name, id);
	// Each floor was found to have waves above, so equal sizes mean that there are no waves
	// without a floor.
	EXPECT_EQ(World().floors.size(), World().waves.size());
}

// Whoever goes on meets every kind of skill, with monsters that can be had, and every kind of enemy.
TEST(Data, NoRuleIsNeverMet) {
	std::set<int> monsters;
	for (const master::Monster* monster : World().BaseMonsters())
		if (monster->rarity <= 5) monsters.insert(monster->id); // can be drawn
	std::set<int> attributes;
	for (const auto& [floor, waves] : World().waves)
		for (const WavePlan& wave : waves)
			for (const EnemyPlan& enemy : wave) {
				for (const DropPlan& drop : enemy.drops) monsters.insert(drop.what);
				// A unit may turn into another when beaten, so the whole chain of forms is walked.
				// An attribute found only on a later form counts as met.
				for (const GameJSON::UnitRecord* unit = &enemy.unit; unit; unit = unit->next.get())
					attributes.insert(unit->attribute);
			}
	// One pass can miss the last form of a chain if that form's predecessor joins the set after it
	// was passed by. The second pass makes up for it, whatever the order of the ids.
	for (const auto& [id, monster] : World().monsters)
		if (monsters.contains(id)) monsters.insert(monster.evolvesInto);
	for (const auto& [id, monster] : World().monsters)
		if (monsters.contains(id)) monsters.insert(monster.evolvesInto); // and once more

	std::set<int> active, leading, together;
	for (const auto& [id, monster] : World().monsters) {
		if (!monsters.contains(id)) continue;
		active.insert(monster.activeSkillId);
		leading.insert(monster.leaderSkillId);
	}
	// Every row counts as met, because a team skill belongs to no single monster. What remains to
	// be checked is that each described kind has a row at all.
	for (const auto& [id, skill] : ReadTable<master::TeamSkill>(*World().tables.teamSkills))
		together.insert(id);
	// One met id is enough for its whole kind. If ids 1 and 2 share a kind and only 2 is met, the
	// kind is struck off.
	const auto expectAll = [](const RuleTexts& skills, const std::set<int>& met) {
		std::set<std::string> missing;
		for (const auto& [id, sentences] : skills) missing.insert(sentences[0].kind);
		for (const auto& [id, sentences] : skills)
			if (met.contains(id)) missing.erase(sentences[0].kind);
		EXPECT_THAT(missing, testing::IsEmpty());
	};
	expectAll(DescribeActiveSkills(), active);
	expectAll(DescribeLeaderSkills(), leading);
	expectAll(DescribePartySkills(), together);

	Play play(TestFloor());
	std::map<std::string, std::vector<int>> kinds;
	for (int id = 1; id < 999; ++id) {
		if (!EnemyAttribute::Exists(id)) continue;
		const auto attribute = EnemyAttribute::Create(*play.battle, id);
		// Ids are grouped by the class that Create gives them, so the loop below asks for one met
		// id of each class and not for all of them.
		kinds[typeid(*attribute).name()].push_back(id);
	}
	for (const auto& [kind, ids] : kinds)
		EXPECT_TRUE(std::ranges::any_of(ids, [&](int id) { return attributes.contains(id); })) << kind;
}

TEST(Data, MistakesNameTheirLine) {
	TemporaryFolder folder;
	const auto copy = folder.path / "data";
	std::filesystem::copy(ResourceFolder() / "data", copy);
	for (const auto& [line, complaint] : {std::pair("101: 9999", "there is no monster 9999"),
			 std::pair("101: 1 rul 5", "unknown word 'rul'"), std::pair("101 level x", "'x' is no number"),
			 std::pair("hello", "no floor"), std::pair("101: 1 card 1", "a chance")}) {
		std::ofstream(copy / "waves.txt") << "# One\n\n" << line << '\n';
		try {
			const GameWorld world(copy);
			ADD_FAILURE() << line;
		} catch (const std::exception& error) {
			EXPECT_THAT(error.what(),
				testing::AllOf(testing::HasSubstr("waves.txt:3: "), testing::HasSubstr(complaint)));
		}
	}
}

TEST(Texts, EachStandsThereOnce) {
	std::set<std::string> keys;
	for (const std::string& line : master::ReadLines(Texts())) {
		// A line without a tab is the rest of a text that was broken in the file itself.
		EXPECT_NE(line.find('\t'), line.npos) << "a text breaks its lines with \\n: " << line;
		EXPECT_TRUE(keys.insert(line.substr(0, line.find('\t'))).second) << line;
	}
}

// Keys that the code names in full.
TEST(Texts, NoKeyIsWithoutOne) {
	LoadTexts();
	// The literal must end in a letter or digit right before its closing quote. A beginning such
	// as "stage_name_", completed at run time, is therefore passed over.
	const std::regex key(R"re(GameText::(?:Get|Format|FormatCount)\(\s*"([a-z0-9_]*[a-z0-9])")re");
	// These calls are given a stem, from which both the title and the text are looked up.
	const std::regex box(R"re(\b(?:Notice|Confirm|Warning|Retry|WaitingBox)\(\s*"([a-z0-9_]+)")re");
	for (const auto& file : std::filesystem::recursive_directory_iterator(GAME_SOURCES)) {
		if (file.path().extension() != ".cpp" && file.path().extension() != ".h") continue;
		const std::string code = ReadTextFile(file.path()).value_or("");
		// Hands on the first group of each match, which is the bare key. The matches point into
		// the code string, so that string has to outlive the walk.
		const auto each = [&](const std::regex& pattern, const std::function<void(std::string)>& check) {
			for (std::sregex_iterator found(code.begin(), code.end(), pattern), end; found != end; ++found)
				check((*found)[1]);
		};
		each(key, [&](const std::string& name) {
			EXPECT_TRUE(TextTable::Has(name)) << name << " in " << file.path();
		});
		each(box, [&](const std::string& name) {
			EXPECT_TRUE(TextTable::Has(name + "_title") && TextTable::Has(name + "_text"))
				<< name << " in " << file.path();
		});
	}
}
