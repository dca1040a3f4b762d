#pragma once

// How far the player has come in the guided first steps.
namespace ProgressStep {

inline constexpr int finished = 90;

bool IsActive(); // once false it stays false until Reset
int Get();
void Set(int step);
void Advance();
void Reset();

} // namespace ProgressStep
