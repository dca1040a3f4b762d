/*
 * Turns a text recipe into 16-bit samples of one channel. ReadEffect splits the text at semicolons
 * and has ReadLayer parse each part; MakeEffect lets Add mix the layers into one float buffer,
 * which grows to the end of the latest layer, and then squeezes the sums into integers. The random
 * numbers start from the same seed in each call, so equal layers give equal sound.
 */
#include "engine/effect.h"

#include "engine/maths.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <optional>
#include <sstream>
#include <string>

namespace {

// In the order of EffectLayer::Wave, because ReadLayer casts the index found here to that type.
constexpr std::array<std::string_view, 4> waves{"sine", "triangle", "square", "noise"};

std::optional<EffectLayer> ReadLayer(const std::string& text) {
	std::istringstream words(text);
	EffectLayer layer{};
	std::string name, pitch;
	char at = 0;
	if (!(words >> name >> pitch >> layer.seconds >> at >> layer.start >> layer.volume)) return {};
	const auto wave = std::ranges::find(waves, name);
	if (wave == waves.end()) return {};
	layer.wave = EffectLayer::Wave(wave - waves.begin());

	std::istringstream slide(pitch);
	char arrow = 0;
	if (!(slide >> layer.from)) return {};
	// A pitch such as "440" without a second number stays level.
	if (!(slide >> arrow >> layer.to)) layer.to = layer.from;
	// Add divides by one pitch and raises the ratio to a power, so both must be above 0. The limit
	// of 20 seconds keeps the buffer below 882000 samples.
	const bool isSound = at == '@' && layer.from > 0 && layer.to > 0 && layer.seconds > 0 &&
						 layer.start >= 0 && layer.seconds + layer.start < 20;
	return isSound ? std::optional(layer) : std::nullopt;
}

// Odd overtones up to the highest that the rate carries, so that high notes don't ring false.
float Overtones(float phase, float pitch, float falloff) {
	// Falloff 1 sums towards a square wave, falloff 2 with alternating signs towards a triangle.
	// At a pitch of 3000 the limit is 19845, so n stops at 5.
	float sum = 0;
	float sign = 1;
	for (int n = 1; n <= 15 && n * pitch < effectRate * 0.45f; n += 2) {
		sum += sign * std::sin(phase * n) / std::pow(float(n), falloff);
		if (falloff > 1) sign = -sign;
	}
	return sum;
}

void Add(const EffectLayer& layer, Random& random, std::vector<float>& samples) {
	const auto first = std::size_t(layer.start * effectRate);
	const auto count = std::size_t(layer.seconds * effectRate);
	if (samples.size() < first + count) samples.resize(first + count);

	constexpr float fullTurn = 2 * std::numbers::pi_v<float>;
	constexpr float attackSeconds = 0.003f;
	float phase = 0, low = 0, band = 0;
	for (std::size_t i = 0; i < count; ++i) {
		const float done = float(i) / count;
		// Equal times give equal ratios: a slide from 400 to 100 passes 200 half way.
		const float pitch = layer.from * std::pow(layer.to / layer.from, done);
		const float attack = std::min(float(i) / (attackSeconds * effectRate), 1.0f);
		// Adding up the phase step by step keeps the wave unbroken while the pitch moves.
		phase = std::fmod(phase + fullTurn * pitch / effectRate, fullTurn);
		float value = 0;
		if (layer.wave == EffectLayer::Sine) {
			value = std::sin(phase);
		} else if (layer.wave == EffectLayer::Triangle) {
			value = 0.81f * Overtones(phase, pitch, 2);
		} else if (layer.wave == EffectLayer::Square) {
			value = 0.8f * Overtones(phase, pitch, 1);
		} else {
			// Noise through a filter that follows the pitch.
			const float tuned = 2 * std::sin(std::min(fullTurn * pitch / effectRate / 2, 0.7f));
			const float high = random.Range(-1.0f, 1.0f) - low - 0.8f * band;
			band += tuned * high;
			low += tuned * band;
			value = 0.7f * low + 0.5f * band;
		}
		samples[first + i] += value * layer.volume * attack * (1 - done) * (1 - done);
	}
}

} // namespace

std::vector<EffectLayer> ReadEffect(std::string_view recipe) {
	std::vector<EffectLayer> layers;
	std::istringstream texts{std::string(recipe)};
	for (std::string text; std::getline(texts, text, ';');) {
		const auto layer = ReadLayer(text);
		// One unreadable layer voids the whole recipe.
		if (!layer) return {};
		layers.push_back(*layer);
	}
	return layers;
}

// Layers may add up beyond 1, but tanh keeps the result within 16 bits: a sum of 1 becomes about
// 24370, and none passes 32000.
std::vector<std::int16_t> MakeEffect(std::span<const EffectLayer> layers) {
	std::vector<float> samples;
	Random random(1);
	for (const EffectLayer& layer : layers) Add(layer, random, samples);

	std::vector<std::int16_t> sound(samples.size());
	// Bends loud peaks instead of cutting them.
	std::ranges::transform(
		samples, sound.begin(), [](float s) { return std::int16_t(std::tanh(s) * 32000); });
	return sound;
}
