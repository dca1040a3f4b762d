#pragma once

#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

inline constexpr int effectRate = 44100;

// A wave that slides between two pitches and fades out over its length.
struct EffectLayer {
	enum Wave { Sine, Triangle, Square, Noise } wave;
	float from, to; // pitches
	float seconds, start, volume;
};

// Reads layers "wave from>to seconds @start volume" with ";" between them; empty if it can't be read.
std::vector<EffectLayer> ReadEffect(std::string_view recipe);
std::vector<std::int16_t> MakeEffect(std::span<const EffectLayer>);
