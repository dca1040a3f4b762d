#include "game/battle/skills/enemy_effects.h"
#include "game/net/game_server.h"
#include "tests/views/view_stage.h"

#include <gtest/gtest.h>

namespace {

void SetScene(int scene) {
	const auto stage = std::make_shared<Stage>();
	stage->scene = scene;
	GameServer::Player().stage = stage;
}

EnemyUnit Enemy(int monster, int element, Vec2 size, float hp = 500, float attack = 60) {
	return {.monsterId = monster, .element = element, .maxHp = hp, .attack = attack, .attackInterval = 3, .actsAtOnce = true, .coins = 60, .width = size.x, .height = size.y};
}

} // namespace

TEST(Stage, Elements) {
	ViewStage stage;
	stage.Run(3);
	auto& rules = stage.Rules().rules;
	for (int element = 1; element <= 5; ++element) {
		auto& enemy = *rules.enemies[element % 2];
		enemy.ArmFirstHit();
		enemy.stats.hp = 300;
		rules.ShootEnemyWith(enemy, {.amount = 40.f + 10 * element, .element = element, .attacker = rules.members[element - 1].get()});
		stage.Run(0.1f);
		for (int i = 0; i < 7; ++i) {
			stage.Run(0.06f);
			stage.Shoot("e_" + std::to_string(element) + std::to_string(i));
		}
		stage.Run(1.5f);
	}
}
TEST(Stage, Boss) {
	BattleSetup setup = TrialFloor();
	setup.waves.erase(setup.waves.begin() + 1);
	setup.waves[0] = {Enemy(16, 1, {1.2f, 1.2f})};
	auto second = std::make_shared<EnemyUnit>(Enemy(39, 2, {3.2f, 3.0f}, 3000, 2000));
	setup.waves[1][0].secondForm = second;
	ViewStage stage(setup);
	stage.Run(3);
	auto& rules = stage.Rules().rules;
	const auto shoot = [&](const char* name, int count, float step) {
		for (int i = 0; i < count; ++i) {
			stage.Run(step);
			stage.Shoot(name + std::to_string(10 + i));
		}
	};
	const auto defeat = [&] {
		rules.enemies[0]->TakeHit({.amount = 40000, .element = 3, .attacker = rules.members[2].get()});
		rules.enemies[0]->Defeat();
	};
	defeat();
	stage.Run(1.4f);
	stage.Run(1.3f);
	shoot("h_", 16, 0.06f);
}
TEST(Stage, Seven) {
	BattleSetup setup = TrialFloor();
	setup.waves = {{}};
	for (int i = 0; i < 7; ++i) setup.waves[0].push_back(Enemy(16 + 2 * (i % 5), 1 + i % 5, {1.2f, 1.2f}, 500, i == 2 ? 5000 : 50));
	setup.waves[0][3].monsterId = 32;
	setup.waves[0][5].monsterId = 60;
	ViewStage stage(setup);
	stage.Run(3);
	auto& rules = stage.Rules().rules;
	for (int i = 0; i < 7; ++i) {
		rules.enemies[i]->stats.turnsToAttack = 1 + i % 5;
		rules.enemies[i]->RefreshCountdown();
		if (i % 2) rules.enemies[i]->ShowAttributeMark(64 + i);
		for (int k = 0; k < i; ++k) {
			auto status = std::make_shared<StoredDamageStatus>(stage.Rules(), Numbers{5, 0.5});
			status->kind = 100 + k;
			rules.enemies[i]->AddStatus(status);
		}
		rules.enemies[i]->TakeHit({.amount = 70.f * i, .element = 1 + i % 5, .attacker = rules.members[2].get()});
		rules.enemies[i]->TakeHit({.amount = 10.f * i, .element = 1 + (i + 2) % 5, .attacker = rules.members[2].get()});
	}
	for (int i = 0; i < 6; ++i) {
		stage.Run(0.2f);
		stage.Shoot("m_" + std::to_string(i));
	}
	stage.Run(2);
	stage.Tap({460, 220});
	stage.Run(0.3f);
	stage.Shoot("m_7");
	stage.PressCell(11);
	stage.DragTo(10);
	stage.Run(0.2f);
	stage.Shoot("m_8");
	stage.Release({300, 800});
	stage.WaitForTurn();
	stage.Press({200, 220});
	stage.Run(0.8f);
	stage.Shoot("m_9");
}
