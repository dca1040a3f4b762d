/*
 * Gathers the signs that enemy attributes, statuses and skills show, and checks that each has a
 * sentence, an icon and a drawing unlike the others. SignsInUse pairs a sign with the rule behind
 * it, RuleOf folds related classes into one rule, and DrawingOf reduces an icon to a text that can
 * be compared. Two further tests check the numbers that go with a sign and that the stage accepts
 * the effects in effectNames.
 */
#include "engine/atlas.h"
#include "engine/texture.h"
#include "game/battle/attributes/element_changers.h"
#include "game/battle/rules/active_skill_lasting.h"
#include "game/battle/skills/enemy_effects.h"
#include "game/battle/skills/team_effects.h"
#include "game/battle/views/signs.h"
#include "game/battle/views/stage/stage_view.h"
#include "game/core/game_text.h"
#include "game/ui/look.h"
#include "platform/files.h"
#include "platform/image.h"
#include "tests/battle/battle_play.h"
#include "tests/views/view_stage.h"

#include <gtest/gtest.h>
#include <typeindex>

namespace {

// One above the highest id tried, as the loops stop below them: attributes 1 to 185, skills 1 to
// 435.
constexpr int attributeCount = 186, skillCount = 436;

// Some classes are one rule with other numbers.
std::type_index RuleOf(const Status& status) {
	if (dynamic_cast<const DelayStatus*>(&status)) return typeid(DelayStatus);
	if (dynamic_cast<const TeamStatBoostStatus*>(&status)) return typeid(TeamStatBoostStatus);
	return typeid(status);
}
std::type_index RuleOf(const EnemyAttribute& attribute) {
	return dynamic_cast<const GemAbsorber*>(&attribute) ? typeid(GemAbsorber) : typeid(attribute);
}

// Every sign that a rule shows, with the rule.
std::multimap<std::string, std::type_index> SignsInUse() {
	std::multimap<std::string, std::type_index> signs;
	for (int id = 1; id < attributeCount; ++id) {
		if (!EnemyAttribute::Exists(id)) continue;
		BattleSetup floor = TestFloor();
		floor.waves[0][0].attributeId = id;
		// The mark is read off an enemy in a running battle, so each attribute needs a floor of
		// its own; the skills further down share one battle.
		Play play(floor);
		play.WaitForPlayer();
		const EnemyInstance& enemy = *play.battle->rules.enemies[0];
		signs.emplace(std::to_string(enemy.attributeMark), RuleOf(*enemy.stats.attribute));
	}
	Play play(TestFloor());
	play.WaitForPlayer();
	for (int id = 1; id < skillCount; ++id) {
		const auto skill = ActiveSkill::Exists(id) ? ActiveSkill::Create(*play.battle, id) : nullptr;
		if (!skill) continue;
		if (const auto status = skill->MakeStatus(*play.battle->rules.members[0]))
			signs.emplace(std::to_string(status->iconId), RuleOf(*status));
		if (const auto* lasting = dynamic_cast<const ActiveSkillLasting*>(skill.get()))
			signs.emplace("lasting_" + std::to_string(lasting->group), typeid(*lasting));
	}
	// These have no class behind them here, so they share the type of a plain string pointer. The
	// check for one rule per sign still holds, as the names differ.
	for (const char* name : {"armed_time", "armed_free", "armed_worth", "waiting"})
		signs.emplace(name, typeid(name));
	return signs;
}

// What is drawn in white, without the colours around it.
std::string DrawingOf(const Image& page, const Rect& uv) {
	constexpr int side = 24;
	const Vec2 size(page.width, page.height);
	// The page counts rows from the top and uv from the bottom: at y = 0.75 and height = 0.25 the
	// sign starts in row 0.
	const Image sign = Scaled(Cropped(page, int(uv.x * size.x), int((1 - uv.y - uv.height) * size.y),
								  int(uv.width * size.x), int(uv.height * size.y)),
		side, side);
	std::string drawing;
	// A mark stands where the smallest of red, green and blue is above 200, leaving alpha out:
	// (255, 255, 255) gives '#', (255, 220, 90) a blank.
	for (int i = 0; i < side * side; ++i)
		drawing += *std::min_element(&sign.pixels[i * 4], &sign.pixels[i * 4 + 3]) > 200 ? '#' : ' ';
	return drawing;
}

} // namespace

TEST(Signs, AreAPictureAndASentenceOfItsOwnForEveryRule) {
	ViewStage stage(TrialFloor(), Display::None);
	const auto gems = stage.engine.resources.Load<Atlas>(Look::common);
	for (int kind = 1; kind <= Element::heal; ++kind)
		EXPECT_TRUE(gems->Find(fmt::format("element_{}", kind))) << "what a sentence leaves open";
	const auto atlas = stage.engine.resources.Load<Atlas>("battle/icons");
	const auto page = DecodeImage(ReadFile(ResourceFolder() / "atlases/battle/icons.png").value());
	ASSERT_TRUE(page);
	std::map<std::string, std::type_index> rules;
	std::map<std::string, std::string> drawings;
	for (const auto& [sign, rule] : SignsInUse()) {
		// emplace keeps the first rule found for a sign and hands it back, so a second, different
		// rule shows up as a mismatch; the same rule again is passed over below.
		const auto [known, isNew] = rules.emplace(sign, rule);
		EXPECT_EQ(known->second, rule)
			<< "both wear " << sign << ": " << known->second.name() << " and " << rule.name();
		if (!isNew) continue;
		EXPECT_TRUE(TextTable::Has("sign_" + sign)) << sign;
		const auto* cell = atlas->Find("icon_" + sign);
		ASSERT_TRUE(cell) << sign;
		// Keyed by the drawing, so a second sign with the same one isn't entered, and other names
		// the first.
		const auto [other, isOwn] = drawings.emplace(DrawingOf(*page, cell->uv), sign);
		EXPECT_TRUE(isOwn) << sign << " looks like " << other->second;
	}
}

TEST(Signs, TellWhatTheirSentenceLeavesOpen) {
	// An entry names the terms expected to be set for that attribute; 30 expects none.
	const struct {
		int attribute;
		EnemyTerms terms;
	} cases[] = {{13, {.amount = 0.075f}}, {43, {.amount = 0.5f}}, {78, {.amount = 5000}},
		{93, {.amount = 0.2f}}, {100, {.from = 1, .to = 2, .turns = 1}},
		{106, {.from = 1, .to = 3, .turns = 1}}, {85, {.amount = 3000, .turns = 2}}, {15, {.factor = 10}},
		{16, {.factor = 20}}, {60, {.factor = 3}}, {30, {}}};
	for (const auto& [id, terms] : cases) {
		BattleSetup floor = TestFloor();
		floor.waves[0][0].element = 2;
		floor.waves[0][0].attributeId = id;
		Play play(floor);
		play.WaitForPlayer();
		EXPECT_EQ(Signs::OfEnemy(*play.battle->rules.enemies[0])[0].terms, terms) << id;
	}
}

TEST(Effects, AreAllKnownToTheStage) {
	ViewStage stage(TrialFloor(), Display::None);
	stage.WaitForTurn();
	const auto& rules = stage.Rules().rules;
	for (const auto name : effectNames) {
		EXPECT_NO_THROW(stage.Find<StageView>().ShowEffect({.name = name,
			.element = 1,
			.enemy = rules.enemies[0],
			.member = rules.members[0].get(),
			.cell = 3,
			.seconds = 0.5f,
			.amount = 2}))
			<< name;
		stage.Run(0.2f);
	}
}
