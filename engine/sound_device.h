#pragma once

// What sounds come out of. Silent, or without a real device, sounds run their time unheard.
class SoundDevice {
public:
	explicit SoundDevice(bool silent);
	~SoundDevice();
	SoundDevice(const SoundDevice&) = delete;
	SoundDevice& operator=(const SoundDevice&) = delete;

	void SetPaused(bool); // all that sounds

	// The number of the device that is open; 0 is none.
	static unsigned Current();

private:
	void* device = nullptr;
	void* context = nullptr;
};
