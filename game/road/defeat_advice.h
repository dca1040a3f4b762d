#pragma once

#include <string>

class Battle;

// What would have helped the fallen team most, and can still be done.
struct DefeatAdvice {
	std::string text;
	bool isAboutTeam = false; // who fights in it, not how
};
DefeatAdvice AdviceAfter(const Battle&);
