/*
 * Starts two things side by side: it builds the main scene with its title picture, and it asks the
 * server for entry and then fetches new content. GoOn joins the two, as it runs once the patches
 * are done and waits there for isBuilt. The callbacks hold the object through Keep, and it
 * destroys itself as soon as the title is reached.
 */
#include "game/road/boot.h"

#include "engine/engine.h"
#include "game/bridge/page_view_tracker.h"
#include "game/core/game_text.h"
#include "game/core/manager_root.h"
#include "game/core/notification_manager.h"
#include "game/net/account.h"
#include "game/net/keyed_store.h"
#include "game/resources/trickle_loader.h"
#include "game/road/title_art.h"
#include "game/ui/dialogs/dialog_presets.h"
#include "game/ui/game_main.h"
#include "game/ui/sound/sound_manager.h"

void Boot::Start() {
	NotificationManager::Instance();
	ManagerRoot::Instance().LoadAll();
	SoundManager::Bgm().ChangeClip(2);
	Engine::Get().AddScene("main", [self = Keep(this)] {
		TitleArt::Show();
		TitleArt::SetStatus(GameText::Get("boot_connecting"));
		self->isBuilt = true;
	});
	AskServer(); // it answers while the pictures are unpacked
}

// There is no way round: without its server the game has no world.
void Boot::AskServer() {
	// Each refusal asks again after a pause, with no limit to the attempts.
	const auto again = [self = Keep(this)](int) { self->After(1, [self] { self->AskServer(); }); };
	GameServer::RequestEntry([self = Keep(this)] { self->FetchContent(); }, again);
}

void Boot::FetchContent() {
	ReportStart();
	GameServer::ReplayCachedAnswers();
	PatchManager& patches = PatchManager::Instance();
	Own(patches.progressChanged.Connect([](int count, int total, const std::string&) {
		TitleArt::SetStatus(GameText::Format("boot_fetching", {{"count", count}, {"total", total}}));
	}));
	Own(patches.diskSpaceLow.Connect([](int needed, int free, const Fn& again) {
		DialogBuilder::Show(DialogPresets::Notice("disk_low", again, {{"needed", needed}, {"free", free}}));
	}));
	// Both connections above must stand before this, or early progress and a full disk would go
	// unheard.
	patches.Start([self = Keep(this)] {
		BundleTrickleLoader::Instance().Begin();
		self->StartCoroutine(self->GoOn());
	});
}

Coroutine Boot::GoOn() {
	while (!isBuilt) co_await NextFrame();
	TitleArt::SetStatus({});
	GameMain::GoToTitle();
	Destroy(Object());
}
