#pragma once

// The orders of lists that the player can choose. Settings keep the numbers.
enum class SortKey {
	Level = 1,
	Number = 2,
	Attack = 3,
	HitPoints = 4,
	Recovery = 5,
	Acquired = 6, // as the server sent them
	Favourites = 7,
	Rarity = 8,
	LastLogin = 10,
	CanLevelUp = 14,
	CanEvolve = 15,
	SalePrice = 16,
	MergeExperience = 17,
	SkillLevel = 18,
	Type = 19,
	SameSkill = 20,
	Element = 21,
};
