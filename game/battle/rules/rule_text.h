#pragma once

#include <string>
#include <vector>

// What a skill does, as its table says: the kind, which has a text in texts/en/skill_kinds.txt, and the
// numbers that stand in it. Several sentences where it is made of several.
struct RuleText {
	std::string kind;
	std::vector<float> numbers;
};

// By id, every one of the table.
using RuleTexts = std::vector<std::pair<int, std::vector<RuleText>>>;
RuleTexts DescribeActiveSkills();
RuleTexts DescribeLeaderSkills();
RuleTexts DescribePartySkills();
