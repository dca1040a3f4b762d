/*
 * Sets the whole game up in one constructor: the members get the engine or its platform, then
 * prefabs, screens and scene builders are registered, and the first scene is loaded by its name.
 */
#include "game/ui/flow/game.h"

#include "engine/engine.h"
#include "game/battle/views/battle_prefabs.h"
#include "game/ui/flow/battle_scene.h"
#include "game/ui/flow/boot.h"
#include "game/ui/flow/game_main.h"
#include "game/ui/screens/head_image_view.h"
#include "game/ui/screens/screens.h"
#include "game/ui/ui_parts.h"

namespace {

void BuildBoot() { GameObject::Create("boot").Add<Boot>(); }

void BuildMain() {
	Prefab("ui/interface").Spawn();
	GameObject::Create("game").Add<GameMain>();
}

// The battle hangs below its view and so ends before it.
void BuildBattle() {
	auto& view = Prefab("battle/view").Spawn<BattleView>();
	GameObject::Create("battle", view.Object()).Add<BattleScene>().view = view;
}

} // namespace

Game::Game(Engine& engine)
	: frames(engine), publisher(engine.platform), services(engine.platform, windows),
	  downloads(engine.platform, windows),
	  headImages(publisher.headImageScreen.Connect(HeadImageView::Show)) {
	RegisterUiPrefabs();
	RegisterScreens();
	RegisterBattlePrefabs();
	Scene::Register("boot", BuildBoot);
	Scene::Register("main", BuildMain);
	Scene::Register("battle", BuildBattle);
	// Last, since the builder for this name has to be registered first.
	engine.LoadScene("boot");
}
