#pragma once

#include "game/net/card.h"

#include <array>
#include <map>

class CardCollection {
public:
	std::map<int, CardPtr> cards; // by uid
	int limit = 0;

	int Count() const { return static_cast<int>(cards.size()); }
	bool IsOverLimit() const { return Count() > limit; }

	// Null, or an empty list, when there is none.
	CardPtr GetCard(int uid) const;
	std::vector<CardPtr> GetCardsWithIds(const std::vector<int>& uids) const;
	CardPtr GetFirstCardOfKind(int monster) const;
	std::vector<CardPtr> GetCardsOfKind(int monster) const;
	int CountCardsOfKind(int monster) const;
	// Those that may be used up: marked ones last, or left out.
	std::vector<CardPtr> GetOfferCardsOfKind(int monster, bool showMarked) const;

	// Replaces the whole collection; bad lines and cards without uid are left out.
	void SetCards(const std::vector<std::string>& lines);
	void SetCards(const std::vector<GameJSON::CardRecord>& records);
};

// Five places; the first card leads. A place may be empty.
class TeamCards {
public:
	std::array<CardPtr, 5> slots;

	CardPtr Leader() const { return slots[0]; }
	bool IsEmpty() const;
	int TotalCost() const;
	int TotalStat1() const;
	int TotalStat3() const;
	int ElementStat2(int element) const;
	bool ContainsCard(int uid) const;
	std::vector<CardPtr> Cards() const; // without the empty places
	std::vector<int> Uids() const;      // five, 0 for an empty place
};

class PlayerProfile {
public:
	// Of a leader card that no one has.
	static constexpr int noCard = 10000000;

	int userId = 0; // 1: no player yet
	std::string name, label;
	int timeStamp = 0;
	int level = 1;
	int friendCount = 0, friendLimit = 0;
	int leaderUid = 0;
	CardCollection cards;

	CardPtr FeaturedCard() const { return cards.GetCard(leaderUid); }
	bool IsFriendListFull() const { return friendCount >= friendLimit; }
	std::string LevelLabel() const;
};

// The player himself.
class OwnPlayerRecord : public PlayerProfile {
public:
	GameJSON::UserRecord user; // coins, stamina, limits, news: as the server sent them last
	std::array<TeamCards, 5> teams;
	GameJSON::Teams savedTeams; // as the server knows them
	std::vector<int> SavedUids() const;

	void Apply(const GameJSON::UserRecord& record);
	void RestoreTeams(); // drops what was changed and not saved

	int ExperienceIntoLevel() const;
	int ExperienceForLevel() const; // span of the level; 0 at the last
	int Diamonds() const { return user.diamonds + (user.diamondsExact ? 0 : 30); }
	int DrawPoints() const { return user.friendPoints / master::pointsForDraw; } // draws that they pay for
	// With what has grown back since the server counted.
	int StaminaNow() const;
};

// A friend, a helper or someone found.
class RemotePlayerRecord : public PlayerProfile {
public:
	using enum GameJSON::FriendRecord::Kind;
	GameJSON::FriendRecord record; // kind, mark, boost and texts: as the server sent them

	explicit RemotePlayerRecord(GameJSON::FriendRecord record);
	// From the columns of a line; without a good leader card it gets one that nobody has.
	explicit RemotePlayerRecord(const std::vector<std::string>& row);

	bool IsStranger() const { return record.kind == Stranger; }
};
using RemotePlayerPtr = std::shared_ptr<RemotePlayerRecord>;
std::vector<RemotePlayerPtr> ToPlayers(const std::vector<GameJSON::FriendRecord>& records);
