/*
 * Makes sounds on threads of their own and plays them through OpenAL. A Sound keeps the function
 * that makes its samples, so they can be made afresh when another device opens; a SoundChannel
 * holds a voice for each sound and starts it once the samples are there. Update has to be called
 * again and again, as it starts the voices still waiting and drops those that have ended. Buffers
 * count only for the device whose number they carry, and while that number is 0 channels take no
 * new sounds.
 */
#include "engine/sound.h"

#include "engine/effect.h"
#include "engine/quiet.h"
#include "engine/sound_device.h"
#include "platform/log.h"

#define AL_ALEXT_PROTOTYPES
#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>
#include <vorbis/vorbisfile.h>

#include <algorithm>
#include <cstdlib>
#include <cstring>

namespace {

// Numbers only go up, so a buffer from an earlier device isn't taken for one of the present.
unsigned lastDevice = 0, currentDevice = 0;

struct Reader {
	std::shared_ptr<const Bytes> bytes;
	std::size_t at = 0;

	static std::size_t Read(void* target, std::size_t size, std::size_t count, void* self) {
		auto& reader = *static_cast<Reader*>(self);
		const std::size_t length = std::min(size * count, reader.bytes->size() - reader.at);
		std::memcpy(target, reader.bytes->data() + reader.at, length);
		reader.at += length;
		return length / size;
	}
};

// A recording of Ogg Vorbis, read from its beginning.
struct Recording {
	explicit Recording(std::shared_ptr<const Bytes> bytes) : reader{std::move(bytes)} {
		// With no seek function the recording is read straight through, and with no close function
		// ov_clear leaves the reader alone.
		isOpen =
			ov_open_callbacks(&reader, &file, nullptr, 0, {Reader::Read, nullptr, nullptr, nullptr}) == 0;
	}
	~Recording() {
		if (isOpen) ov_clear(&file);
	}
	Recording(const Recording&) = delete;

	Reader reader;
	OggVorbis_File file{};
	bool isOpen = false;
};

ALCdevice* OpenQuietly() {
	const Quiet quiet;
	return alcOpenDevice(nullptr);
}

} // namespace

SoundDevice::SoundDevice(bool silent) {
	// OpenAL Soft picks its driver when it is first used, so this has to come before the device is
	// opened.
	if (silent) setenv("ALSOFT_DRIVERS", "null", 1);
	const auto opened = OpenQuietly();
	device = opened;
	if (opened) context = alcCreateContext(opened, nullptr);
	if (!context || !alcMakeContextCurrent(static_cast<ALCcontext*>(context))) {
		Log("There is no sound device: the game stays silent.");
		return;
	}
	// Given only once the context is current, since sounds and channels take a number other than 0
	// as leave to call OpenAL.
	currentDevice = ++lastDevice;
	const std::string name = alcGetString(opened, ALC_DEVICE_SPECIFIER);
	if (!silent && name == "No Output") Log("There is no sound device: the game stays silent.");
}

SoundDevice::~SoundDevice() {
	// Sounds and channels may outlive the device; at 0 they no longer try to delete its buffers
	// and sources.
	currentDevice = 0;
	alcMakeContextCurrent(nullptr);
	if (context) alcDestroyContext(static_cast<ALCcontext*>(context));
	if (device) alcCloseDevice(static_cast<ALCdevice*>(device));
}

void SoundDevice::SetPaused(bool paused) {
	if (!context) return;
	const auto opened = static_cast<ALCdevice*>(device);
	paused ? alcDevicePauseSOFT(opened) : alcDeviceResumeSOFT(opened);
}

unsigned SoundDevice::Current() { return currentDevice; }

Sound::Sound(std::function<Samples()> make) : make(std::move(make)) { Unpacked(); }

Sound::~Sound() {
	if (buffer && device == SoundDevice::Current()) alDeleteBuffers(1, &buffer);
}

std::shared_ptr<Sound> Sound::Decode(Bytes packed) {
	const auto bytes = std::make_shared<const Bytes>(std::move(packed));
	if (!Recording(bytes).isOpen) return nullptr;
	return std::shared_ptr<Sound>(new Sound([bytes] {
		Recording recording(bytes);
		const vorbis_info* info = ov_info(&recording.file, -1);
		Samples unpacked{{}, std::min(info->channels, 2), int(info->rate)};
		if (info->channels > 2) return unpacked;
		char piece[8192];
		int section = 0;
		for (long length; (length = ov_read(&recording.file, piece, sizeof piece, 0, 2, 1, &section)) != 0;) {
			// A negative length is a gap or a damaged stretch, and reading goes on after it.
			// Otherwise it counts bytes: 4096 are 2048 values.
			if (length < 0) continue;
			const auto from = reinterpret_cast<const std::int16_t*>(piece);
			unpacked.values.insert(unpacked.values.end(), from, from + length / 2);
		}
		return unpacked;
	}));
}

std::shared_ptr<Sound> Sound::Make(std::string_view recipe) {
	const auto layers = ReadEffect(recipe);
	if (layers.empty()) return nullptr;
	return std::shared_ptr<Sound>(new Sound([layers] { return Samples{MakeEffect(layers), 1, effectRate}; }));
}

std::shared_ptr<Sound> Sound::Cut(std::shared_ptr<Sound> whole, float start, float seconds) {
	if (!whole) return nullptr;
	// Holds the future and not the sound, so the wait for the whole falls to the piece's own
	// thread, and the samples stay even when the whole lets go of them.
	return std::shared_ptr<Sound>(new Sound([all = whole->Unpacked(), start, seconds] {
		const Samples& from = all.get();
		Samples piece{{}, from.channels, from.rate};
		const auto frames = from.values.size() / from.channels;
		// At a rate of 44100, a cut from 0.5 for 1 second out of 30000 frames begins at 22050 and
		// ends at 30000 instead of 66150. A negative length gives an empty piece.
		const auto frameAt = [&](double time) {
			return std::size_t(std::clamp(time * from.rate, 0.0, double(frames)));
		};
		const std::size_t first = frameAt(start), end = std::max(first, frameAt(double(start) + seconds));
		piece.values.assign(from.values.begin() + std::ptrdiff_t(first * from.channels),
			from.values.begin() + std::ptrdiff_t(end * from.channels));
		return piece;
	}));
}

std::shared_future<Sound::Samples> Sound::Unpacked() {
	if (!samples.valid()) samples = std::async(std::launch::async, make);
	return samples;
}

bool Sound::IsReady() {
	return (buffer && device == SoundDevice::Current()) ||
		   Unpacked().wait_for(std::chrono::seconds(0)) == std::future_status::ready;
}

float Sound::Seconds() {
	// Once the device has the samples there is no future to ask, and the length noted by Buffer
	// stands.
	if (samples.valid() && IsReady()) length = samples.get().Seconds();
	return length;
}

// The device keeps a copy of its own, so ours goes.
unsigned Sound::Buffer() {
	if (device == SoundDevice::Current()) return buffer;
	// Waits if the samples aren't made yet, which is why Begin asks IsReady first. What this
	// refers to dies with the future, so that is let go last.
	const Samples& all = Unpacked().get();
	alGenBuffers(1, &buffer);
	alBufferData(buffer, all.channels == 2 ? AL_FORMAT_STEREO16 : AL_FORMAT_MONO16, all.values.data(),
		ALsizei(all.values.size() * sizeof(std::int16_t)), all.rate);
	device = SoundDevice::Current();
	length = all.Seconds();
	samples = {};
	return buffer;
}

void SoundChannel::Play(std::shared_ptr<Sound> sound, bool looping) {
	Stop();
	if (!sound || !SoundDevice::Current()) return;
	voices.push_back({std::move(sound), true, looping});
	Begin(voices.back());
}

void SoundChannel::PlayOnce(std::shared_ptr<Sound> sound) {
	if (!sound || !SoundDevice::Current()) return;
	Update();
	voices.push_back({std::move(sound)});
	Begin(voices.back());
}

void SoundChannel::Stop() {
	for (Voice& voice : voices) End(voice);
	voices.clear();
}

void SoundChannel::Begin(Voice& voice) {
	if (!voice.sound->IsReady()) return;
	// Clears an older error, so that the check below speaks of this source alone.
	alGetError();
	alGenSources(1, &voice.source);
	if (alGetError() != AL_NO_ERROR) {
		voice.source = 0;
		return LogOnce("Too many sounds at once: some stay unheard");
	}
	alSourcei(voice.source, AL_BUFFER, ALint(voice.sound->Buffer()));
	alSourcei(voice.source, AL_LOOPING, voice.loops);
	alSourcei(voice.source, AL_SOURCE_RELATIVE, AL_TRUE);
	alSourcePlay(voice.source);
	// Comes after the start, since Apply pauses only a source that is already playing when the
	// pitch is 0.
	Apply(voice);
}

void SoundChannel::End(Voice& voice) {
	if (voice.source && SoundDevice::Current()) alDeleteSources(1, &voice.source);
	voice.source = 0;
}

void SoundChannel::Apply(const Voice& voice) const {
	if (!voice.source || !SoundDevice::Current()) return;
	alSourcef(voice.source, AL_GAIN, muted ? 0 : volume);
	ALint state = 0;
	alGetSourcei(voice.source, AL_SOURCE_STATE, &state);
	if (pitch <= 0) {
		if (state == AL_PLAYING) alSourcePause(voice.source);
		return;
	}
	alSourcef(voice.source, AL_PITCH, pitch);
	// Only a paused one: a source that has ended would start over.
	if (state == AL_PAUSED) alSourcePlay(voice.source);
}

void SoundChannel::Update() {
	for (Voice& voice : voices) {
		if (!voice.source) {
			Begin(voice);
			// The sound is ready and yet got no source: a one-shot is given up, while a clip tries
			// again at the next update.
			if (!voice.source && !voice.isClip && voice.sound->IsReady()) voice.sound = nullptr;
			continue;
		}
		ALint state = 0;
		alGetSourcei(voice.source, AL_SOURCE_STATE, &state);
		if (state == AL_STOPPED) {
			End(voice);
			voice.sound = nullptr;
		}
	}
	std::erase_if(voices, [](const Voice& voice) { return !voice.sound; });
}

void SoundChannel::OnDestroy() { Stop(); }

void SoundChannel::SetVolume(float value) {
	volume = std::clamp(value, 0.0f, 1.0f);
	for (const Voice& voice : voices) Apply(voice);
}

void SoundChannel::SetPitch(float value) {
	pitch = value;
	for (const Voice& voice : voices) Apply(voice);
}

void SoundChannel::SetMuted(bool value) {
	muted = value;
	for (const Voice& voice : voices) Apply(voice);
}

bool SoundChannel::IsPlaying() const {
	return std::ranges::any_of(voices, [](const Voice& voice) {
		// One that still waits for its samples or a source counts as playing; one paused by its
		// pitch doesn't.
		if (!voice.source) return true;
		ALint state = 0;
		alGetSourcei(voice.source, AL_SOURCE_STATE, &state);
		return state == AL_PLAYING;
	});
}
