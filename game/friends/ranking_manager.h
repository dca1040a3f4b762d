#pragma once

#include "game/core/event_hub.h"
#include "game/core/manager_root.h"
#include "game/core/sort_key.h"
#include "game/net/friends.h"

#include <optional>

// One line of the friends' ranking.
struct KZRankingRecord {
	int userId = 0;
	std::string name;
	int monster = 1, cardLevel = 1, skill = 1; // his leader
	int stage = 0, level = 0, bestLow = 0;
	int score = 0, order = 0; // floors cleared; where his furthest stage lies on the road
	std::string stageName, text11;
	bool cheered = false; // got a gift from the player today
	std::string text13, text14;
	bool flag = false;

	static constexpr int leastColumns = 1;
	static void Columns(auto& r, auto& column) {
		column(r.userId)(r.name)(r.monster)(r.cardLevel)(r.skill)(r.stage)(r.level)(r.bestLow)(r.score);
		column(r.order)(r.stageName)(r.text11)(r.cheered)(r.text13)(r.text14)(r.flag);
	}

	std::string DisplayName() const;
	bool IsSelf() const;
};
std::vector<KZRankingRecord> ReadRanking(const std::vector<std::string>& lines);

// The player's friends by how far they have come, kept over a restart and asked for anew every few minutes. A
// friend can be cheered, that is, sent a gift, once a day.
class RankingManager : public Manager<RankingManager> {
public:
	RankingManager();
	bool NeedsTick() const override { return true; }
	void Tick(float seconds) override;
	void Load() override, Save() override;

	void SetLines(const GameJSON::LinesData&);
	bool IsFresh() const;
	bool IsOfToday() const; // only then it tells who has got a gift, and how many are left
	void Refresh(GameServer::Done, GameServer::Failed, bool quiet = false);

	const std::vector<KZRankingRecord>& SortedRecords(); // who has come furthest first; he himself as of now
	void AddRecord(const KZRankingRecord&);              // unless there is one
	bool UpdateRecord(const KZRankingRecord&);           // false: there is none; nobody falls back
	KZRankingRecord* FindByUser(int userId);
	int IndexOfUser(int userId);
	bool CanCheer(int userId);
	void Cheer(int userId, GameServer::Done, GameServer::Failed);

	// Whether the player has overtaken somebody since this was last asked.
	struct Climb {
		int oldRank, newRank;
		KZRankingRecord self, overtaken;
	};
	std::optional<Climb> TakeClimb();

	int cheerCount = 0; // left today

private:
	static bool IsLoggedIn();
	void UpdateSelf();

	std::vector<KZRankingRecord> records;
	bool isSorted = false;
	bool pendingChange = false; // a friend came or went
	float elapsed = 0;
	int asked = 0;   // for the list, and when
	int nextTry = 0; // of asking for it unseen
	int owner = 0;   // whose friends these are
	std::vector<Connection> connections;
};
