#pragma once

#include <string>

class Battle;

// What would have helped the fallen team most, and can still be done.
std::string AdviceAfter(const Battle&);
