#pragma once

#include "engine/behaviour_base.h"
#include "engine/sound.h"

class SoundManager;

// One channel and the player's volume for it.
class SoundPlayer {
public:
	virtual ~SoundPlayer() = default;
	void SetEnabled(bool), SetLevel(float), SetVolume(float), SetPitch(float);
	float Volume() const;
	bool IsOn() const, IsPlaying() const;
	void Pause(), Resume(), Stop();
};

class BgmPlayer : public SoundPlayer {
public:
	void ChangeClip(int id); // 0: silence
	void FadeIn(Fn done = {}), FadeOut(Fn done = {});
};

class SePlayer : public SoundPlayer {
public:
	void Play(int id), PlayWithPitch(int id, float pitch), PlayDelayed(int id, float seconds);
	void PlayClip(std::shared_ptr<Sound>); // once per frame and clip
};

class SoundManager : public BehaviourBase {
public:
	static BgmPlayer& Bgm();
	static SePlayer& Se();
};
