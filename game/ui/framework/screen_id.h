#pragma once

// The numbers of the screens that others lead to.
namespace ScreenId {

enum : int {
	TitleLogin = 5001,
	AreaMap = 10001, // home
	FloorList,       // the stages of an area
	FloorSelect,     // the floors of a stage
	SupportSelect,
	TeamConfirm,
	FloorResult = 10007,
	AreaCarousel, // events
	OthersMenu = 30001,
	Books,
	MonsterBook,
	Guide = 30005,
	GiftCodes = 30007,
	GuideTopic,
	GuideTopics,
	Options = 30010,
	LoginChoice,
	Help,
	HelpPage,
	AccountLogin = 30014,
	About,
	Pictures,
	Shop = 50000,
	Diamonds = 50010,
	Offers, // lucky draws
	CardList = 100001,
	PowerUp = 100003,
	CardPick,
	CardChoice,  // whom to power up
	Evolution,   // what it takes
	FirstChoice, // the same, for one who is still learning
	PowerUpResult = 100009,
	EvolutionResult = 100011,
	CardSelect,          // to sell
	NewAccount = 110001, // how to log in, for one without a player
	StarterChoice,
	NameEntry,
	StarterConfirm,
	AccountForm,
	Team = 120001,
	MemberPick,
	TeamEdit = 120004,
	PlayerSearch = 130001,
	FriendList,
	FriendRequests = 130004,
	OtherMenu,
	PresentChoice,
	Presents = 130008,
	Waiting = 140001,
	Pause = 150010,
	TeamOverview,
	BackToBattle = 150014, // what covers it goes
	DrawMachine = 160001,
	CardBoxFull = 170001,
	Ranking = 180002,
	Inbox,
	News = 190001,
	Rewards = 200001,
	FriendsOf = 210001, // somebody else's
	FriendMenu
};

} // namespace ScreenId
