#pragma once

// The effects of the interface, as assets/sounds/effects.txt describes them.
namespace SoundId {

enum : int {
	Click, // stands in for those that are missing
	Confirm,
	Back,
	Refused,
	AreaChosen,
	OptionOn,
	OptionOff,
	Experience,
	Drop,
	LevelUp,
	Reveal,
	CardTurns = 14,
	CardLands,
	CardShines,
	CardLeaves,
	Maximum,
	NewCard,
	PanelOpens,
	VolumeSample = 23,
	Coins = 25,
	ResultOpens = 28,
	GaugeFills,
	RewardShows,
	LightGathers,
	LightBreaks,
	CardJoins,
	CardsMerge,
	StarAppears,
	ListEnds,
	Evolution
};

} // namespace SoundId
