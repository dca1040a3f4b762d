/*
 * Plays music and effects through two separate channels, made by a singleton on first use. The
 * music player keeps the piece asked for apart from the one playing, so that fades and muting can
 * come between them. Effects start at once or after a delay. Changes of the volume settings reach
 * both players through a signal connected in Awake.
 */
#include "game/ui/sound/sound_manager.h"

#include "engine/engine.h"
#include "engine/tween.h"
#include "game/core/local_settings.h"
#include "game/ui/game_util.h"
#include "game/ui/sound/sound_bank.h"

namespace {

constexpr float fadeSeconds = 1;

Ref<SoundManager> instance;

} // namespace

SoundPlayer::SoundPlayer(SoundManager& owner, SoundChannel& channel, float level)
	: owner(owner), channel(channel), level(level) {
	SetVolume(level);
}

// Unmuting calls the hook, which lets the music catch up with what was asked for while it was off.
void SoundPlayer::SetEnabled(bool on) {
	channel->SetMuted(!on);
	if (on) OnSwitchedOn();
}

void SoundPlayer::SetLevel(float value) {
	level = value;
	if (value == 0)
		SetEnabled(false);
	else if (!IsOn())
		SetEnabled(true);
}

void SoundPlayer::SetVolume(float value) { channel->SetVolume(value); }

void SoundPlayer::SetPitch(float value) { channel->SetPitch(value); }

void BgmPlayer::ChangeClip(int id) {
	if (id == askedId) return;
	askedId = id;
	// While off, only the wish is noted; OnSwitchedOn or a later FadeIn acts on it.
	if (!IsOn()) return;
	// Asking for 7 and then for 3 again while 3 is still fading out just brings 3 back, without a
	// restart.
	if (id == playingId)
		FadeIn();
	else
		FadeOut([this] { StartAsked(); });
}

void BgmPlayer::StartAsked() {
	Stop();
	playingId = askedId;
	// The fade has left the volume at 0 and Pause may have left the pitch at 0, so both are set
	// anew.
	SetVolume(level);
	SetPitch(1);
	if (askedId != 0) channel->Play(SoundBank::LoadTrack(askedId), true);
}

void BgmPlayer::OnSwitchedOn() {
	if (playingId == askedId) return;
	StopTweens(channel->Object()); // the fade would start it once more
	StartAsked();
}

void BgmPlayer::FadeIn(Fn done) {
	if (IsOn() && playingId != askedId) StartAsked(); // what was asked for had not come yet
	FadeVolume(level, std::move(done));
}

void BgmPlayer::FadeOut(Fn done) { FadeVolume(0, std::move(done)); }

void BgmPlayer::FadeVolume(float target, Fn done) {
	// One fade at a time: two would both set the volume.
	StopTweens(channel->Object());
	// Nothing can be heard, so the target holds at once, and done still runs for whoever waits for
	// it.
	if (!IsOn()) {
		SetVolume(target);
		if (done) done();
		return;
	}
	const auto fade = [this](float volume) { SetVolume(volume); };
	Tween(channel->Object()).Value(Volume(), target, fadeSeconds, fade).Then(std::move(done));
}

std::string BgmPlayer::CurrentName() const { return GameUtil::MusicPath(askedId, true); }

void SePlayer::Play(int id) { PlayClip(SoundBank::GetEffect(id)); }

void SePlayer::PlayWithPitch(int id, float pitch) {
	Play(id);
	// Must follow Play, because PlayClip sets the pitch back to 1.
	SetPitch(pitch);
}

void SePlayer::PlayClip(std::shared_ptr<Sound> clip) {
	const double now = owner.Time().Now();
	if (Engine::Get().IsSkipping()) return; // who hurries a show doesn't want all its sounds at once
	// A repeat of the last clip at the same time is dropped, so that many equal events don't add
	// up to one loud sound.
	if (!IsOn() || (clip == lastClip && now == lastStart)) return;
	lastClip = clip;
	lastStart = now;
	channel->PlayOnce(std::move(clip));
	SetPitch(1);
}

// The clip is looked up now, not when the delay ends.
void SePlayer::PlayDelayed(int id, float seconds) { PlayDelayed(SoundBank::GetEffect(id), seconds); }

void SePlayer::PlayDelayed(std::shared_ptr<Sound> clip, float seconds) {
	owner.After(seconds, [this, clip = std::move(clip)] { PlayClip(clip); });
}

SoundManager& SoundManager::Instance() {
	if (!instance) instance = GameUtil::CreateSingleton<SoundManager>("sound");
	return *instance;
}

void SoundManager::Awake() {
	LocalSettings& settings = LocalSettings::Instance();
	// Bgm() and Se() use these right after Instance(), so Awake must have run when CreateSingleton
	// returns.
	bgm = std::make_unique<BgmPlayer>(*this, CreateChannel("music"), settings.musicVolume);
	se = std::make_unique<SePlayer>(*this, CreateChannel("effects"), settings.effectVolume);
	Own(settings.settingsChanged.Connect([this, &settings] {
		const auto apply = [](SoundPlayer& player, float volume) {
			// The signal comes for other settings, too; without this check they would break into a
			// running fade.
			if (volume == player.Level()) return;
			player.SetLevel(volume);
			player.SetVolume(volume);
		};
		apply(*bgm, settings.musicVolume);
		apply(*se, settings.effectVolume);
	}));
}

BgmPlayer& SoundManager::Bgm() { return *Instance().bgm; }

// Each channel has an object of its own, so stopping the music's tweens leaves the effects alone.
SoundChannel& SoundManager::CreateChannel(const char* name) {
	return GameObject::Create(name, Object()).Add<SoundChannel>();
}

SePlayer& SoundManager::Se() { return *Instance().se; }
