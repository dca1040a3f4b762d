#pragma once

#include "engine/sound.h"
#include "game/core/behaviour.h"
#include "game/ui/sound/sound_id.h"

class SoundManager;

// One channel with the player's volume for it. A level of 0 switches it off.
class SoundPlayer {
public:
	SoundPlayer(SoundManager& owner, SoundChannel& channel, float level);
	virtual ~SoundPlayer() = default;

	void SetEnabled(bool);
	void SetLevel(float); // what the player chose; leaves the volume as it is
	void SetVolume(float), SetPitch(float);
	float Level() const { return level; }
	float Volume() const { return channel->Volume(); }
	bool IsOn() const { return !channel->IsMuted(); }
	bool IsPlaying() const { return channel->IsPlaying(); }
	void Pause() { SetPitch(0); }
	void Resume() { SetPitch(1); }
	void Stop() { channel->Stop(); }

protected:
	virtual void OnSwitchedOn() {}

	SoundManager& owner;
	Ref<SoundChannel> channel;
	float level;
};

// The music. Another piece starts when the one before has faded out.
class BgmPlayer : public SoundPlayer {
public:
	using SoundPlayer::SoundPlayer;
	void ChangeClip(int id); // 0: silence
	void FadeIn(Fn done = {}), FadeOut(Fn done = {});
	// Quieter beneath something else, until FadeIn.
	void FadeVolume(float target, Fn done = {});
	int CurrentId() const { return askedId; }
	std::string CurrentName() const; // its file's

private:
	void OnSwitchedOn() override;
	void StartAsked();

	int askedId = 0, playingId = 0;
};

class SePlayer : public SoundPlayer {
public:
	using SoundPlayer::SoundPlayer;
	void Play(int id), PlayWithPitch(int id, float pitch);
	void PlayClip(std::shared_ptr<Sound>); // a clip starts once a frame at most
	void PlayDelayed(int id, float seconds), PlayDelayed(std::shared_ptr<Sound>, float seconds);

private:
	std::shared_ptr<Sound> lastClip;
	double lastStart = -1;
};

// All sound of the game, made when it is first asked for.
class SoundManager : public BehaviourBase {
public:
	static BgmPlayer& Bgm();
	static SePlayer& Se();

	void Awake() override;

private:
	static SoundManager& Instance();
	SoundChannel& CreateChannel(const char* name);

	std::unique_ptr<BgmPlayer> bgm;
	std::unique_ptr<SePlayer> se;
};
