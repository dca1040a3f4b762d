/*
 * Finds the sound for an id, with a fallback for each sort: effects fall back to effect 0, tracks
 * from the download to a built-in one.
 */
#include "game/ui/sound/sound_bank.h"

#include "engine/engine.h"
#include "game/resources/bundle_manager.h"
#include "game/ui/game_util.h"

#include <map>

namespace {

// Tracks that come only by download, and what plays until then.
const std::map<int, int> substitutes{{1, 2}, {4, 3}, {5, 3}, {6, 3}, {8, 7}, {9, 7}, {10, 7}};

} // namespace

void SoundBank::PrepareTracks(const std::vector<int>& ids) {
	if (!BundleManager::Exists()) return;
	// The true in MusicPath asks for the downloaded file's name, false for the built-in one's.
	for (const int id : ids) BundleManager::Instance().Unpack(GameUtil::MusicPath(id, true));
}

std::shared_ptr<Sound> SoundBank::GetEffect(int id) {
	Resources& resources = Engine::Get().resources;
	if (auto clip = resources.Find<Sound>(GameUtil::SePath(id, false))) return clip;
	return resources.Load<Sound>(GameUtil::SePath(0, false));
}

std::shared_ptr<Sound> SoundBank::LoadTrack(int id) {
	if (BundleManager::Exists()) {
		const std::string name = GameUtil::MusicPath(id, true);
		if (auto downloaded = BundleManager::Instance().LoadAsset<Sound>(name)) return downloaded;
	}
	const auto substitute = substitutes.find(id);
	// Without its download, track 9 plays as 7; ids not in the table play their own built-in file.
	const int builtIn = substitute == substitutes.end() ? id : substitute->second;
	return Engine::Get().resources.Load<Sound>(GameUtil::MusicPath(builtIn, false));
}
