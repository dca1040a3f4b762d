#pragma once

#include "engine/object.h"

#include <memory>

class Sound;

// One clip and any number of overlapping one-shots. Volume and pitch act on all that sounds here; muted, it
// runs on; pitch 0 pauses.
class SoundChannel : public Component {
public:
	void Play(std::shared_ptr<Sound>, bool looping);
	void PlayOnce(std::shared_ptr<Sound>);
	void Stop();
	void SetVolume(float);
	void SetPitch(float);
	void SetMuted(bool);
	float Volume() const { return volume; }
	bool IsPlaying() const;
	bool IsMuted() const { return muted; }

private:
	float volume = 1;
	bool muted = false;
};
