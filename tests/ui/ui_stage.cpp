/*
 * Builds an interface for tests on a fake platform, with texts, monster data and a ready-made
 * player in place of a login. The services are made first, then the shared data is filled, and the
 * prefabs are registered before the interface is spawned. Tests elsewhere count on the player's
 * numbers, such as 45 of 62 stamina.
 */
#include "tests/ui/ui_stage.h"

#include "game/core/game_text.h"
#include "game/net/game_server.h"
#include "game/net/game_services.h"
#include "game/ui/dialogs/request_windows.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/framework/tutorial.h"
#include "game/ui/ui_parts.h"

struct UiStage::Services {
	// Members are built in the order they are declared, platform first. Its resource folder is set
	// while the engine's argument is worked out, so the engine is handed a platform that already
	// has it.
	explicit Services(Display display) : engine(WithResources(platform), display), game(platform, windows) {}

	static Platform& WithResources(Platform& platform) {
		platform.folders.resources = ResourceFolder();
		return platform;
	}

	FakePlatform platform;
	Engine engine;
	RequestWindows windows;
	GameServices game;
};

namespace {

std::shared_ptr<OwnPlayerRecord> SomePlayer() {
	GameJSON::UserRecord user;
	user.uid = 2;
	user.name = "Rowan";
	user.level = 12;
	user.coins = 12345678;
	user.diamonds = 30;
	user.staminaMax = 62;
	user.stamina = 45;
	auto player = std::make_shared<OwnPlayerRecord>();
	player->Apply(user);
	player->cards.cards[1] = std::make_shared<Card>(3, 12);
	player->leaderUid = 1;
	return player;
}

} // namespace

UiStage::UiStage(Display display) : services(std::make_unique<Services>(display)), engine(services->engine) {
	const auto assets = ResourceFolder();
	TextTable::Load(TextTable::ReadFolder(assets / "texts/en"));
	const auto monsters = *ReadTextFile(assets / "data/monsters.txt");
	GameServer::Catalogue().monsters = ReadTable<master::Monster>(master::ReadLines(monsters));
	GameServer::Player().profile = SomePlayer();
	LocalSettings::Instance().loginValue = 2;
	ProgressStep::Set(ProgressStep::finished);

	RegisterUiPrefabs();
	Prefab("ui/interface").Spawn();
	Run(0.1f);
}

UiStage::~UiStage() = default;

void UiStage::Tap(GameObject& object) {
	const Vec3 middle = object.Get<BoxCollider>()->WorldBounds().centre;
	// World y points up and touch y down, hence the minus.
	Tap({middle.x, -middle.y});
}

void UiStage::Show(int screen) {
	ScreenManager::ChangeScreen(screen);
	Run(1.2f);
}
