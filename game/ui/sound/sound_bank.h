#pragma once

#include <memory>
#include <vector>

class Sound;

// Where clips come from: effects are built in; a track is a downloaded one, else a built-in one.
namespace SoundBank {

std::shared_ptr<Sound> GetEffect(int id); // 0 stands in for what is missing
std::shared_ptr<Sound> LoadTrack(int id);
void PrepareTracks(const std::vector<int>& ids); // unpacks downloads before they are needed

} // namespace SoundBank
