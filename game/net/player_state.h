#pragma once

#include "game/data/requests/account.h"
#include "game/data/requests/gifts.h"
#include "game/data/requests/shop.h"
#include "game/net/game_catalogue.h"
#include "game/net/player_records.h"
#include "platform/signal.h"

#include <deque>
#include <optional>
#include <typeindex>

// What the client knows of the player between two answers. Written by GameServer; screens and battle read it
// and store their own choices in it.
class PlayerState {
public:
	PlayerState() = default;
	PlayerState(const PlayerState&) = delete;

	std::shared_ptr<OwnPlayerRecord> profile; // null before the first login

	// As it was before the last clear, draw or claim: screens count from here, and tell what is new.
	struct Before {
		std::shared_ptr<const OwnPlayerRecord> profile;
		StagePtr stage;
		FloorPtr floor;
		std::vector<int> ownedKinds;
	} before;
	void RememberBefore() { before = {profile, stage, floor, ownedKinds}; }

	// Where the player is, kept over a restart. 0 or an unknown id chooses nothing.
	std::optional<int> area; // 0-8
	EventZonePtr eventZone;
	StagePtr stage;
	FloorPtr floor;
	void SetArea(int number);
	void SetEventZone(int id);
	void SetStage(int id);
	void SetFloor(int id);
	void FollowTables(); // takes the same places from tables that were loaded anew

	// The battle: what the server sent on entry, and how far it has come.
	std::vector<Wave> waves;
	int waveIndex = -1;       // the running wave from 1; -1 before the first
	std::vector<int> preload; // monsters whose pictures it needs
	std::string runToken;     // names this run to the server
	void SetWaves(const std::vector<GameJSON::WaveRecord>& records);
	void SetRunToken(std::string token);
	void SetWaveIndex(int index);
	const Wave* GetWaveAt(int index) const; // never the last one
	void ResetWaves();

	// A battle that finds a record goes on from there.
	std::string battleRecord, progressText;
	void KeepBattleRecord(std::string text);
	void KeepProgressText(std::string text);

	// The walk that the battle's backdrop shows.
	struct Route {
		struct Cell {
			int x = 0, y = 0, z = 0;
		};
		std::vector<Cell> cells;
		std::vector<std::string> tags;
	};
	void StoreRoute(Route walk);
	const Route& KeptRoute() const { return route; }

	RemotePlayerPtr support; // the chosen helper
	void SetSupport(RemotePlayerPtr helper);
	// Team skills that the active team meets together with the support card.
	std::vector<TeamSkill> FindPartySkills() const;

	// Teams 0 to 4, or 5: the special team, which wins while it has cards.
	TeamCards specialTeam;
	int TeamIndex() const;
	void SetTeamIndex(int index);
	const TeamCards& ActiveTeam() const;

	// Flow between screens and battle.
	bool inBattle = false;
	int nextScreenId = 0; // where a battle that was left leads; 0: home
	int bonusA = 0, bonusB = 0;
	Fn returnAction; // empty: home

	// The last cleared floor.
	std::optional<GameJSON::FloorClearData> floorResult;
	std::deque<CardPtr> newCards;
	int pendingProgressCount = 0; // floors newly cleared
	int lastPlayedStageId = 0;

	CardPtr focusCard;  // being worked on: others are measured by it
	CardPtr detailCard; // shown in detail
	std::optional<GameJSON::LuckyDrawData> drawn;
	int drawnElement = 0; // asked for with the last draw; 0: any

	std::vector<RemotePlayerPtr> friends, friendRequests, helpers;
	std::vector<GameJSON::RewardRecord> rewards;

	std::vector<int> clearedStages, seenFloors, ownedKinds, seenKinds;
	const std::vector<int>& Favourites() const { return favourites.Read(); } // card uids
	const std::vector<int>& Marked() const { return marked.Read(); }
	void SetMark(int uid, bool on, bool favourite);
	std::map<int, int> materialCounts; // evolution materials in hand, by kind
	void CountMaterials();

	int secondsPerPoint = 300; // of stamina
	bool campaign = false;     // floors cost half their stamina
	GameJSON::Prices prices;
	std::array<std::string, 5> loginTexts;
	GameJSON::News news;
	std::optional<GameJSON::TimedEvent> event;
	std::optional<GameJSON::SevenDaysListData> calendar; // until it was shown
	int loginDay = 0;                                    // of the last login, as ServerClock::DayOf; 0: none

	int CostLimit() const;                   // of a team: his own, or the one of the floor if that is lower
	bool HasRoomInTeam() const;              // for a fighter whom he owns
	int FloorCost(const Floor& floor) const; // stamina, now
	int BoxPrice(int places) const { return places / master::placesAtOnce * prices.box; } // diamonds
	int CoinBonus(int stage) const;                                                       // percent more, now
	bool IsCardBoxOverLimit() const;
	bool IsStaminaFull() const;
	bool IsMarked(const Card& card) const { return card.IsMarked1(); }
	bool IsLinked(const Card& card) const; // of one group with the card that is being worked on
	int TeamOf(const Card& card) const;    // the first that it is in, from 1; 0: none

	// Tips of the stage list, shown once each and in this order.
	bool IsTip1Seen() const;
	bool IsTip2Seen() const;
	bool IsTip3Seen() const;
	// Whether to remind of open event zones: at most three times, and not within a day after a refusal.
	bool TryCountPrompt();
	void SetPromptAccepted(bool accepted);

	// What the screens of one subject hand each other: a struct of that subject, there until the session
	// ends.
	template <class T> T& Of() {
		std::shared_ptr<void>& kept = ofSubjects[typeid(T)];
		if (!kept) kept = std::make_shared<T>();
		return *static_cast<T*>(kept.get());
	}

	void Replay(); // what the last run kept, after the tables

private:
	int teamIndex = -1; // -1: not read yet
	Route route;
	struct Marks {
		const char* list;
		int owner = 0;
		std::vector<int> uids;
		const std::vector<int>& Read();
	};
	mutable Marks favourites{"favourites"}, marked{"marked"};
	std::map<std::type_index, std::shared_ptr<void>> ofSubjects;
};
