#pragma once

// Floors are numbered by area.
namespace FloorNumber {

constexpr int AreaOf(int floor) { return floor / 100; }

} // namespace FloorNumber
