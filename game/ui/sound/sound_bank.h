#pragma once

#include <memory>
#include <vector>

class Sound;

// Where clips come from: effects are built in; a track is a downloaded one, else a built-in one.
namespace SoundBank {

struct Entry {
	std::shared_ptr<Sound> clip;
	int id = 0; // of the track that was found
};

std::shared_ptr<Sound> GetEffect(int id); // 0 stands in for what is missing
Entry LoadTrack(int id);
void PrepareTracks(const std::vector<int>& ids); // unpacks downloads before they are needed

} // namespace SoundBank
