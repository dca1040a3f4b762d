/*
 * Opens the players' small values in one JSON file; Clear empties it on disk too.
 */
#include "game/core/prefs_store.h"

#include "platform/platform.h"

PrefsStore::PrefsStore(Platform& platform) : file(platform.folders.documents / "store" / "managers.json") {}

void PrefsStore::Clear() {
	file.RemoveAll();
	file.Save();
}
