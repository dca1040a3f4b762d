#pragma once

// How well the server knows who logs in.
namespace LoginValue {
inline constexpr int nobody = 1; // he has no player yet
inline constexpr int player = 2;
inline constexpr int learned = 3; // and has ended the lessons, on whatever device
} // namespace LoginValue
