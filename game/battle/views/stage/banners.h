#pragma once

#include "engine/object.h"

#include <string>

class TextLabel;

// What is told in large letters across the battle. The parent lies over the whole screen.
namespace Banners {

// The one of all ribbons that is as long as the text wants it.
void AddRibbonBehind(TextLabel&);
// Passes by.
void ShowNotice(GameObject& parent, std::string text);
// Under red light, before an enemy that deserves it.
void ShowLastWave(GameObject& parent);
void ShowCleared(GameObject& parent, const char* text);
// Stays until it is destroyed.
GameObject& ShowPartyDown(GameObject& parent);

} // namespace Banners
