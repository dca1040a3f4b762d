/*
 * Keeps the ranking of the player and his friends in memory and in the preferences, and renews it
 * from the server when it is too old, from another day or outdated by a change of friends. An
 * answer replaces all records, while the player's own progress is merged in whenever the sorted
 * list is read. Sorting is put off until then: whatever may disturb the order clears isSorted.
 * Cheers and climbs are worked out on the same records, and the state is stored after each answer
 * and each cheer.
 */
#include "game/friends/ranking_manager.h"

#include "game/core/common.h"
#include "game/core/game_constants.h"
#include "game/core/prefs_store.h"
#include "game/core/server_clock.h"
#include "game/friends/inbox_manager.h"
#include "game/friends/local_data_store.h"
#include "game/net/gifts.h"

#include <algorithm>
#include <fmt/format.h>

namespace {

constexpr const char *key = "ranking", *aheadKey = "ranking_ahead";
constexpr float checkSeconds = 10;
constexpr int retrySeconds = 60;

// As it is kept.
struct RankingSaveRecord {
	GameJSON::LinesData lines;
	int asked = 0, owner = 0;
	bool pendingChange = false;
	static void Fields(auto& r, auto& field) {
		// These names are the stored format; a renamed one would no longer find what devices have
		// kept. The owner is stored as "player".
		field("lines", r.lines)("asked", r.asked)("player", r.owner)("pending_change", r.pendingChange);
	}
};

} // namespace

std::vector<KZRankingRecord> ReadRanking(const std::vector<std::string>& lines) {
	std::vector<KZRankingRecord> records;
	for (const std::string& line : lines) ReadLine(line, records.emplace_back()); // gaps keep their defaults
	return records;
}

std::string KZRankingRecord::DisplayName() const { return LocalDataStore::NameOf(userId, name); }

bool KZRankingRecord::IsSelf() const {
	const auto& profile = GameServer::Player().profile;
	// Before the login there is no profile, and then no record is the player's own.
	return profile && profile->userId == userId;
}

RankingManager::RankingManager() {
	connections.push_back(EventHub::loggedIn.Connect([this] {
		if (owner == GameServer::UserId()) return;
		SetLines({}); // another player of this device has other friends
		// Has to follow SetLines, which sets asked to the present time: the emptied list would
		// otherwise pass for one just loaded, and Tick would wait a whole interval.
		asked = 0;
	}));
	connections.push_back(EventHub::rankingLoaded.Connect([this] { pendingChange = false; }));
	connections.push_back(EventHub::friendsChanged.Connect([this] {
		pendingChange = true;
		// Stored at once, so that a restart does not forget that the list is outdated.
		Save();
	}));
	connections.push_back(EventHub::friendListStored.Connect([this](bool quiet) { pendingChange |= quiet; }));
	connections.push_back(EventHub::battleLoading.Connect([this] {
		if (!GameServer::TutorialActive() && !IsFresh()) Refresh({}, {}, true);
	}));
}

bool RankingManager::IsLoggedIn() {
	const auto& profile = GameServer::Player().profile;
	// A profile with user id 1 counts as not logged in.
	return profile && profile->userId != 1;
}

void RankingManager::Tick(float seconds) {
	elapsed += seconds;
	if (elapsed <= checkSeconds) return;
	elapsed = 0;
	const int now = Common::GetServerUnixTime();
	// A failed request leaves asked unchanged, so the age alone would send another every ten
	// seconds or so. nextTry holds them at least 60 seconds apart.
	if (nextTry > now || now - asked <= GameConstants::RankingRefreshMinutes() * 60) return;
	nextTry = now + retrySeconds;
	Refresh({}, {}, true);
}

void RankingManager::Load() {
	const auto json = ParseJson(PrefsStore::GetString(key, ""));
	// Missing or unreadable text leaves the present state untouched.
	if (!json || !json->is_object()) return;
	const auto kept = FromJson<RankingSaveRecord>(*json);
	records = ReadRanking(kept.lines.lines);
	cheerCount = kept.lines.a;
	asked = kept.asked;
	owner = kept.owner;
	pendingChange = kept.pendingChange;
	isSorted = false;
}

void RankingManager::Save() {
	RankingSaveRecord kept{.asked = asked, .owner = owner, .pendingChange = pendingChange};
	for (const KZRankingRecord& record : records) kept.lines.lines.push_back(ToLine(record));
	kept.lines.a = cheerCount;
	PrefsStore::SetString(key, WriteJson(ToJson(kept)));
}

void RankingManager::SetLines(const GameJSON::LinesData& answer) {
	records = ReadRanking(answer.lines);
	cheerCount = answer.a;
	owner = GameServer::UserId();
	isSorted = false;
	asked = Common::GetServerUnixTime();
}

bool RankingManager::IsFresh() const {
	const int age = Common::GetServerUnixTime() - asked;
	// Age alone is not enough: with an interval of 30 minutes, a list asked for at 23:50 is only
	// 15 minutes old at 0:05 but belongs to yesterday.
	return age <= GameConstants::RankingRefreshMinutes() * 60 && IsOfToday() && !pendingChange &&
		   !records.empty();
}

bool RankingManager::IsOfToday() const {
	const ServerClock& clock = ServerClock::Instance();
	return clock.DayOf(asked) == clock.Today();
}

void RankingManager::Refresh(GameServer::Done done, GameServer::Failed failed, bool quiet) {
	if (!IsLoggedIn()) return GameServer::InvokeCallback(failed, ResultCode::NotLoggedIn);
	const auto store = [done = std::move(done), before = Common::GetServerUnixTime()](
						   const GameJSON::LinesData& answer) {
		Instance().SetLines(answer);
		// SetLines has just stamped the time of arrival; min puts back the time of asking. A list
		// asked for at 23:59:58 and received at 0:00:01 thus counts as yesterday's and is renewed.
		Instance().asked = std::min(Instance().asked, before); // midnight may have passed on its way
		Instance().Save();
		GameServer::InvokeCallback(done);
	};
	GameServer::GetRankingList(store, std::move(failed), quiet);
}

void RankingManager::AddRecord(const KZRankingRecord& record) {
	if (FindByUser(record.userId)) return;
	records.push_back(record);
	isSorted = false;
}

bool RankingManager::UpdateRecord(const KZRankingRecord& news) {
	KZRankingRecord* record = FindByUser(news.userId);
	if (!record) return false;
	record->monster = news.monster;
	record->cardLevel = news.cardLevel;
	record->skill = news.skill;
	// The card above is always taken over, but progress never goes back: news from an earlier
	// stage ends here and still counts as handled.
	if (record->order > news.order) return true;
	// Has to come before the assignments, as it compares old with new. The order holds only if the
	// stage is the same and the score does not rise: 900 to 950 calls for sorting.
	isSorted &= record->order == news.order && record->score >= news.score;
	record->level = news.level;
	record->stage = news.stage;
	record->stageName = news.stageName;
	record->order = news.order;
	record->bestLow = std::min(record->bestLow, news.bestLow);
	record->score = std::max(record->score, news.score);
	return true;
}

// A victory counts at once.
void RankingManager::UpdateSelf() {
	const auto& profile = GameServer::Player().profile;
	// The player is not added to an empty list or to one that belongs to somebody else.
	if (!profile || records.empty() || owner != profile->userId) return;
	KZRankingRecord self{.userId = profile->userId, .name = profile->name, .level = profile->level};
	self.score = profile->user.counter5;
	if (const CardPtr leader = profile->FeaturedCard()) {
		self.monster = leader->id;
		self.cardLevel = leader->Level();
		self.skill = leader->skillLevel;
	}
	for (const auto& [id, stage] : GameServer::Catalogue().stages) {
		const bool isOnRoad = stage->kind == int(master::StageKind::Normal) && stage->area != 0 &&
							  stage->area != GameCatalogue::eventArea;
		// Area 3 with order 7 gives 307, so a later area outranks any stage of an earlier one as
		// long as orders stay below 100. The loop keeps the highest open stage.
		const int order = stage->area * 100 + stage->order;
		if (!isOnRoad || !stage->IsOpen() || order < self.order) continue;
		self.stage = id;
		self.order = order;
		self.stageName = stage->name;
	}
	if (!UpdateRecord(self)) AddRecord(self);
}

const std::vector<KZRankingRecord>& RankingManager::SortedRecords() {
	// Comes before the test of isSorted, because it may clear it.
	UpdateSelf();
	if (!std::exchange(isSorted, true)) {
		// The furthest stage comes first and the score decides among equals: (307, 10) stands
		// before (305, 900). Full ties keep their former order.
		std::ranges::stable_sort(records, std::greater(),
			[](const KZRankingRecord& record) { return std::pair(record.order, record.score); });
	}
	return records;
}

// The pointer leads into the vector and is good only until records are added, sorted or replaced.
KZRankingRecord* RankingManager::FindByUser(int userId) {
	const auto found = std::ranges::find(records, userId, &KZRankingRecord::userId);
	return found == records.end() ? nullptr : &*found;
}

int RankingManager::IndexOfUser(int userId) {
	// Sorting moves the records, so it has to be done before the search. The index counts from 0,
	// and -1 means that the user is not listed.
	SortedRecords();
	const KZRankingRecord* record = FindByUser(userId);
	return record ? int(record - records.data()) : -1;
}

// Kept are the player and all who were ahead of him, as ";1;2;3;".
std::optional<RankingManager::Climb> RankingManager::TakeClimb() {
	const std::vector<KZRankingRecord>& all = SortedRecords();
	const auto self = std::ranges::find_if(all, &KZRankingRecord::IsSelf);
	if (self == all.end()) return {};
	const std::string own = fmt::format(";{};", self->userId);
	std::string ahead = own;
	for (auto record = all.begin(); record != self; ++record) ahead += fmt::format("{};", record->userId);
	const std::string before = PrefsStore::GetString(aheadKey, "");
	// Stored on each call in which the player is listed, so the same climb is reported only once.
	PrefsStore::SetString(aheadKey, ahead);

	const auto next = self + 1;
	if (!before.starts_with(own) || next == all.end()) return {};
	// Player 7 behind 3 and 5 was kept as ";7;3;5;": four semicolons less one give the old rank 3.
	// If the order is now 3, 7, 5, the next record has index 2, which is the player's new rank
	// counted from 1. As 5 was ahead before, the result is a climb from 3 to 2.
	const int oldRank = int(std::ranges::count(before, ';')) - 1, newRank = int(next - all.begin());
	// The semicolons on both sides keep 5 from being found in 15. A rank gained only because
	// somebody left the list is no climb, as the next one was not ahead before.
	const bool wasAhead = before.find(fmt::format(";{};", next->userId)) != std::string::npos;
	if (!wasAhead || oldRank <= newRank) return {};
	return Climb{oldRank, newRank, *self, *next};
}

bool RankingManager::CanCheer(int userId) {
	const KZRankingRecord* record = FindByUser(userId);
	// The number of cheers left belongs to the day of the list, so an older list allows none.
	return IsOfToday() && cheerCount > 0 && record && !record->cheered && !record->IsSelf();
}

// Counts at once; what fails is given back.
void RankingManager::Cheer(int userId, GameServer::Done done, GameServer::Failed failed) {
	// Serves both directions: five cheers become four when sent and five again after a failure.
	// The record is looked up by user id each time, because the list may have been replaced before
	// the answer comes.
	const auto count = [userId](bool cheered) {
		RankingManager& ranking = Instance();
		ranking.cheerCount += cheered ? -1 : 1;
		// The inbox holds its own copy of the number, which has to follow in both directions.
		InboxManager::Instance().cheerCount = ranking.cheerCount;
		if (KZRankingRecord* record = ranking.FindByUser(userId)) record->cheered = cheered;
		ranking.Save();
	};
	count(true);
	GameServer::SendStamina(
		userId, [done = std::move(done)](const auto&) { GameServer::InvokeCallback(done); },
		[count, failed = std::move(failed)](int code) {
			count(false);
			GameServer::InvokeCallback(failed, code);
		});
}
