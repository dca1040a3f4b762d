#include "engine/sound.h"

void SoundChannel::Play(std::shared_ptr<Sound>, bool) {}
void SoundChannel::PlayOnce(std::shared_ptr<Sound>) {}
void SoundChannel::Stop() {}
void SoundChannel::SetVolume(float value) { volume = value; }
void SoundChannel::SetPitch(float) {}
void SoundChannel::SetMuted(bool value) { muted = value; }
bool SoundChannel::IsPlaying() const { return false; }
