/*
 * Runs a battle from a fixed setup with made-up player data in place of a server's answers. Open
 * loads the monster and skill tables, fills the shared player state, builds interface and view,
 * and hands the setup to the scene, which gives it out through Prepare. Paying to go on only
 * changes the local record, and leaving loads the trial scene anew.
 */
#include "game/road/trial_battle.h"

#include "engine/engine.h"
#include "game/net/game_server.h"
#include "game/ui/framework/ui_camera.h"
#include "platform/files.h"
#include "platform/platform.h"

namespace {

constexpr float leaveSeconds = 2;

// Monster, element and skill.
MemberCard Member(int monster, int element, int skill) {
	return {.monsterId = monster,
		.element = element,
		.type = 1,
		.hp = 200,
		.attack = 100,
		.recovery = 20,
		.activeSkill = {.id = skill, .baseTurns = 5, .minTurns = 5}};
}

EnemyUnit Enemy(int monster, int element, float hp, float attack, float defence, int interval, Vec2 size) {
	return {.monsterId = monster,
		.element = element,
		.maxHp = hp,
		.attack = attack,
		.defence = defence,
		.attackInterval = interval,
		.coins = 10,
		.width = size.x,
		.height = size.y};
}

// Puts the team into slots of the same index; a member missing from the setup leaves its slot as
// it was. The 30 diamonds are what PayForContinue draws on.
std::shared_ptr<OwnPlayerRecord> Somebody(const BattleSetup& setup) {
	GameJSON::UserRecord user;
	user.uid = 1;
	user.diamonds = 30;
	user.exp = 1; // no newcomer
	auto player = std::make_shared<OwnPlayerRecord>();
	player->Apply(user);
	for (std::size_t i = 0; i < setup.team.size(); ++i) {
		if (const auto& member = setup.team[i])
			player->teams[0].slots[i] = std::make_shared<Card>(member->monsterId, member->level);
	}
	return player;
}

} // namespace

BattleSetup TrialFloor() {
	BattleSetup setup;
	setup.team = {Member(2, 1, 50), Member(5, 2, 6), Member(8, 3, 35), Member(11, 4, 41), Member(14, 5, 31)};
	setup.waves = {
		{Enemy(16, 1, 300, 60, 0, 3, {1.4f, 1.2f}), Enemy(28, 2, 300, 60, 0, 2, {1.5f, 1.6f})},
		{Enemy(30, 3, 450, 80, 10, 2, {1.9f, 1.9f}), Enemy(32, 4, 450, 80, 10, 2, {1.6f, 1.9f}),
			Enemy(34, 5, 450, 80, 10, 3, {1.8f, 2.0f})},
		{Enemy(38, 2, 2500, 180, 40, 2, {3.0f, 2.6f})},
	};
	// The second enemy of the first wave leaves its own card, monster 28.
	setup.waves[0][1].drop = {Drop::Card, 28, 1};
	setup.seed = 1;
	return setup;
}

TrialBattle& TrialBattle::Open(BattleSetup setup) {
	const auto linesOf = [](const char* table) {
		const auto file = Engine::Get().platform.folders.resources / "data" / table;
		// A file that can't be read counts as empty text, so the table gets no lines from it.
		return master::ReadLines(ReadTextFile(file).value_or(""));
	};
	// Both tables are filled before Somebody makes cards from monster ids.
	GameServer::Catalogue().monsters = ReadTable<master::Monster>(linesOf("monsters.txt"));
	GameServer::Catalogue().skills = ReadTable<master::Skill>(linesOf("skills.txt"));
	GameServer::Player().profile = Somebody(setup);
	GameServer::Player().inBattle = true;

	Prefab("ui/interface").Spawn();
	UiCamera::SetEnabled(false);

	GameObject& all = GameObject::Create("battle");
	all.OwnTime();
	auto& view = Prefab("battle/view").Spawn<BattleView>(all);
	auto& trial = GameObject::Create("battle", view.Object()).Add<TrialBattle>();
	// Moved only now, since Somebody has read the team from it above. It has to be in place before
	// the scene asks Prepare for it.
	trial.setup = std::move(setup);
	trial.view = view;
	return trial;
}

void TrialBattle::PayForContinue() {
	// No request goes out: the price is taken from the local record, and the rules hear at once
	// that it is paid.
	GameServer::Player().profile->user.diamonds -= GameServer::Player().prices.retry;
	battle->rules.OnContinuePaid();
}

void TrialBattle::LeaveBattle(const BattleResult&) {
	// Won or lost makes no difference; the result is ignored.
	After(leaveSeconds, [] { Engine::Get().LoadScene("trial"); });
}
