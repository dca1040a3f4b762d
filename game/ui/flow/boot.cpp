/*
 * Brings the game from its start to the title. Start clears outdated data, loads the managers and
 * adds the main scene; then AskServer and FetchContent follow one another through callbacks. The
 * steps hold the component by Keep, and its object is destroyed only when the patches are done and
 * the title has been asked for.
 */
#include "game/ui/flow/boot.h"

#include "engine/engine.h"
#include "game/core/game_text.h"
#include "game/core/local_settings.h"
#include "game/core/manager_root.h"
#include "game/core/notification_manager.h"
#include "game/net/account.h"
#include "game/net/keyed_store.h"
#include "game/resources/trickle_loader.h"
#include "game/ui/dialogs/dialog_presets.h"
#include "game/ui/flow/game_main.h"
#include "game/ui/screens/title_art.h"
#include "game/ui/sound/sound_manager.h"
#include "platform/platform.h"

void Boot::Start() {
	DropOldData();
	NotificationManager::Instance();
	ManagerRoot::Instance().LoadAll();
	SoundManager::Bgm().ChangeClip(2);
	Engine::Get().AddScene("main", [self = Keep(this)] {
		TitleArt::Show();
		self->After(0.1f, [self] { self->AskServer(); }); // once the picture is seen
	});
}

void Boot::DropOldData() {
	LocalSettings& settings = LocalSettings::Instance();
	// A stored version equal to or above the wanted one keeps its data; 3 against a wanted 4 is
	// wiped.
	if (settings.dataVersion >= dataVersion) return;
	Engine::Get().platform.preferences.RemoveAll();
	KeyedStore::Clear();
	ManagerRoot::Instance().ResetAll();
	// Set after the wipe, so that the check above passes over it from then on.
	settings.dataVersion = dataVersion;
}

// There is no way round: without its server the game has no world.
void Boot::AskServer() {
	TitleArt::SetStatus(GameText::Get("boot_connecting"));
	// Whatever the number passed in, it asks again after a second, with no limit to the attempts.
	const auto again = [self = Keep(this)](int) { self->After(1, [self] { self->AskServer(); }); };
	GameServer::RequestEntry([self = Keep(this)] { self->FetchContent(); }, again);
}

void Boot::FetchContent() {
	GameServer::ReplayCachedAnswers();
	PatchManager& patches = PatchManager::Instance();
	Own(patches.progressChanged.Connect([](int count, int total, const std::string&) {
		TitleArt::SetStatus(GameText::Format("boot_fetching", {{"count", count}, {"total", total}}));
	}));
	Own(patches.diskSpaceLow.Connect([](int needed, int free, const Fn& again) {
		DialogBuilder::Show(DialogPresets::Notice("disk_low", again, {{"needed", needed}, {"free", free}}));
	}));
	patches.Start([self = Keep(this)] {
		BundleTrickleLoader::Instance().Begin();
		TitleArt::SetStatus({});
		GameMain::GoToTitle();
		Destroy(self->Object());
	});
}
