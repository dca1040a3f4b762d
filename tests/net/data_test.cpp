#include "game/core/game_text.h"
#include "platform/files.h"
#include "platform/platform.h"
#include "server/world.h"

#include <gmock/gmock.h>
#include <regex>

namespace {

const GameWorld& World() {
	static const GameWorld world(ResourceFolder() / "data");
	return world;
}

std::string Numbered(std::string_view key, int id) { return std::string(key) + std::to_string(id); }

std::string Texts() { return TextTable::ReadFolder(ResourceFolder() / "texts/en"); }

void LoadTexts() { TextTable::Load(Texts()); }

} // namespace

TEST(Data, EveryLineIsWhole) {
	const GameJSON::Tables& tables = World().tables;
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
	check(World().eventZones, master::EventZone());
}

TEST(Data, MonstersFitTogether) {
	LoadTexts();
	for (const auto& [id, monster] : World().monsters) {
		SCOPED_TRACE(id);
		EXPECT_TRUE(TextTable::Has(Numbered("monster_name_", id)));
		EXPECT_TRUE(TextTable::Has(monster.text));
		EXPECT_TRUE(TextTable::Has(Numbered("race_", monster.racialType)));
		EXPECT_TRUE(TextTable::Has(Numbered("leader_name_", monster.leaderSkillId)));
		EXPECT_TRUE(TextTable::Has(Numbered("leader_text_", monster.leaderSkillId)));
		EXPECT_TRUE(monster.element >= 1 && monster.element <= 5);
		EXPECT_TRUE(monster.activeSkillId == 0 || World().skills.contains(monster.activeSkillId));
		EXPECT_EQ(monster.evolvesInto == 0, monster.materials.empty());
		if (monster.evolvesInto == 0) continue;
		ASSERT_TRUE(World().monsters.contains(monster.evolvesInto));
		const master::Monster& next = World().monsters.at(monster.evolvesInto);
		EXPECT_GT(next.rarity, monster.rarity);
		EXPECT_GE(next.MaxExp(), monster.MaxExp()) << "evolving never loses experience";
		for (const int material : monster.materials) {
			ASSERT_TRUE(World().monsters.contains(material));
			EXPECT_EQ(World().monsters.at(material).typeMark, 20) << "counted as a material";
		}
	}
	for (const auto& [id, skill] : World().skills) {
		EXPECT_TRUE(
			TextTable::Has(Numbered("skill_name_", id)) && TextTable::Has(Numbered("skill_text_", id)))
			<< id;
		EXPECT_EQ(skill.baseCooldown - skill.maxLevel + 1, skill.minCooldown) << "every level counts: " << id;
	}
	for (const auto& [id, skill] : ReadTable<master::TeamSkill>(*World().tables.teamSkills))
		EXPECT_TRUE(TextTable::Has(Numbered("team_name_", id)) && TextTable::Has(Numbered("team_text_", id)))
			<< id;
	for (const auto& [id, skill] : ReadTable<master::CombineSkill>(*World().tables.combineSkills)) {
		for (const int monster : skill.monsters) EXPECT_TRUE(World().monsters.contains(monster)) << id;
		for (const int part : skill.skills) EXPECT_TRUE(World().skills.contains(part)) << id;
	}
	for (const auto& [uid, neighbour] : World().neighbours)
		EXPECT_TRUE(World().monsters.contains(neighbour.monster)) << uid;
}

TEST(Data, EveryFloorCanBePlayed) {
	LoadTexts();
	constexpr float roomForEnemies = 1 / 0.1171875f;
	for (const auto& [id, floor] : World().floors) {
		SCOPED_TRACE(id);
		EXPECT_TRUE(World().stages.contains(floor.stage));
		EXPECT_TRUE(TextTable::Has(floor.name));
		EXPECT_TRUE(floor.rule.empty() || TextTable::Has(floor.rule));
		ASSERT_TRUE(World().waves.contains(id));
		for (const WavePlan& wave : World().waves.at(id)) {
			float width = 0;
			for (const EnemyPlan& enemy : wave) {
				ASSERT_TRUE(World().monsters.contains(enemy.unit.monster));
				width += World().monsters.at(enemy.unit.monster).pictureWidth;
				EXPECT_TRUE(enemy.unit.attribute >= 0 && enemy.unit.attribute < 183);
				for (const DropPlan& drop : enemy.drops)
					EXPECT_TRUE(
						drop.kind != GameJSON::DropKind::Card || World().monsters.contains(drop.what));
			}
			EXPECT_LE(width, roomForEnemies) << "they would stand outside the picture";
		}
	}
	for (const auto& [id, stage] : World().stages) EXPECT_TRUE(TextTable::Has(stage.name)) << id;
	EXPECT_EQ(World().floors.size(), World().waves.size());
}

TEST(Texts, EachStandsThereOnce) {
	std::set<std::string> keys;
	for (const std::string& line : master::ReadLines(Texts()))
		EXPECT_TRUE(keys.insert(line.substr(0, line.find('\t'))).second) << line;
}

// Keys that the code names in full.
TEST(Texts, NoKeyIsWithoutOne) {
	LoadTexts();
	const std::regex key(R"re(GameText::(?:Get|Format|FormatCount)\(\s*"([a-z0-9_]*[a-z0-9])")re");
	const std::regex box(R"re(\b(?:Notice|Confirm(?:Loss)?|Retry|WaitingBox)\(\s*"([a-z0-9_]+)")re");
	for (const auto& file : std::filesystem::recursive_directory_iterator(GAME_SOURCES)) {
		if (file.path().extension() != ".cpp" && file.path().extension() != ".h") continue;
		const std::string code = ReadTextFile(file.path()).value_or("");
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
