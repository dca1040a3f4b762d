#pragma once

#include "engine/object.h"
#include "platform/basics.h"

#include <cstdint>
#include <functional>
#include <future>
#include <memory>
#include <string_view>
#include <vector>

// Something to hear. It is made beside the game and may begin a moment late.
class Sound {
public:
	~Sound();
	Sound(const Sound&) = delete;
	Sound& operator=(const Sound&) = delete;

	// Ogg Vorbis; none if it is something else.
	static std::shared_ptr<Sound> Decode(Bytes);
	// From the recipe of an effect; none if it can't be read.
	static std::shared_ptr<Sound> Make(std::string_view recipe);

	// A piece of another one, which ends with it at the latest.
	static std::shared_ptr<Sound> Cut(std::shared_ptr<Sound>, float start, float seconds);

	bool IsReady();
	float Seconds(); // 0 until it is ready

private:
	friend class SoundChannel;
	struct Samples {
		std::vector<std::int16_t> values;
		int channels = 1, rate = 0;

		float Seconds() const { return rate ? float(values.size()) / channels / rate : 0; }
	};
	explicit Sound(std::function<Samples()> make);
	unsigned Buffer();

	std::shared_future<Samples> Unpacked();

	std::function<Samples()> make;
	std::shared_future<Samples> samples; // none while the device has them
	float length = 0;
	unsigned buffer = 0, device = 0;
};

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

	void Update() override;
	void OnDestroy() override;

private:
	struct Voice {
		std::shared_ptr<Sound> sound;
		bool isClip = false, loops = false;
		unsigned source = 0; // none until the sound is ready
	};
	void Begin(Voice&);
	void End(Voice&);
	void Apply(const Voice&) const;

	std::vector<Voice> voices;
	float volume = 1, pitch = 1;
	bool muted = false;
};
