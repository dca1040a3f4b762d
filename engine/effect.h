#pragma once

#include <cstdint>
#include <optional>
#include <string_view>
#include <vector>

inline constexpr int effectRate = 44100;

// Makes a sound from layers "wave from>to seconds @start volume" with ";" between them. The waves are sine,
// triangle, square and noise; a layer slides between two pitches and fades out over its length. None if the
// recipe can't be read.
std::optional<std::vector<std::int16_t>> MakeEffect(std::string_view recipe);
