#include "game/friends/ranking_manager.h"

#include "game/core/common.h"
#include "game/core/game_constants.h"
#include "game/core/prefs_store.h"
#include "game/friends/local_data_store.h"
#include "game/net/gifts.h"

#include <algorithm>
#include <fmt/format.h>

namespace {

constexpr const char *key = "ranking", *aheadKey = "ranking_ahead";
constexpr float checkSeconds = 10;

// As it is kept.
struct RankingSaveRecord {
	GameJSON::LinesData lines;
	int nextRefresh = 0, owner = 0;
	bool pendingChange = false;
	static void Fields(auto& r, auto& field) {
		field("lines", r.lines)("next_refresh", r.nextRefresh)("player", r.owner)(
			"pending_change", r.pendingChange);
	}
};

std::vector<KZRankingRecord> Read(const std::vector<std::string>& lines) {
	std::vector<KZRankingRecord> records;
	for (const std::string& line : lines) ReadLine(line, records.emplace_back()); // gaps keep their defaults
	return records;
}

} // namespace

std::string KZRankingRecord::DisplayName() const { return LocalDataStore::NameOf(userId, name); }

bool KZRankingRecord::IsSelf() const {
	const auto& profile = GameServer::Player().profile;
	return profile && profile->userId == userId;
}

RankingManager::RankingManager() {
	connections.push_back(EventHub::loggedIn.Connect([this] {
		if (owner != GameServer::UserId()) SetLines({}); // another player of this device has other friends
	}));
	connections.push_back(EventHub::rankingLoaded.Connect([this] { pendingChange = false; }));
	connections.push_back(EventHub::friendsChanged.Connect([this] { pendingChange = true; }));
	connections.push_back(EventHub::friendListStored.Connect([this](bool quiet) { pendingChange |= quiet; }));
	connections.push_back(EventHub::battleLoading.Connect([this] {
		if (!GameServer::TutorialActive() && !IsFresh()) Refresh({}, {}, true);
	}));
}

bool RankingManager::IsLoggedIn() {
	const auto& profile = GameServer::Player().profile;
	return profile && profile->userId != 1;
}

void RankingManager::Tick(float seconds) {
	elapsed += seconds;
	if (elapsed <= checkSeconds) return;
	elapsed = 0;
	const int now = Common::GetServerUnixTime();
	if (nextRefresh >= now) return;
	nextRefresh = now + GameConstants::RankingRefreshMinutes() * 60; // also when it fails
	Refresh({}, {}, true);
}

void RankingManager::Load() {
	const auto json = ParseJson(PrefsStore::GetString(key, ""));
	if (!json || !json->is_object()) return;
	const auto kept = FromJson<RankingSaveRecord>(*json);
	records = Read(kept.lines.lines);
	cheerCount = kept.lines.a;
	nextRefresh = kept.nextRefresh;
	owner = kept.owner;
	pendingChange = kept.pendingChange;
	isSorted = false;
}

void RankingManager::Save() {
	RankingSaveRecord kept{.nextRefresh = nextRefresh, .owner = owner, .pendingChange = pendingChange};
	for (const KZRankingRecord& record : records) kept.lines.lines.push_back(ToLine(record));
	kept.lines.a = cheerCount;
	PrefsStore::SetString(key, WriteJson(ToJson(kept)));
}

void RankingManager::SetLines(const GameJSON::LinesData& answer) {
	records = Read(answer.lines);
	cheerCount = answer.a;
	owner = GameServer::UserId();
	isSorted = false;
	nextRefresh = Common::GetServerUnixTime() + GameConstants::RankingRefreshMinutes() * 60;
}

// Every day has its own gifts.
bool RankingManager::IsFresh() const {
	constexpr int day = 24 * 3600;
	const int now = Common::GetServerUnixTime(),
			  asked = nextRefresh - GameConstants::RankingRefreshMinutes() * 60;
	return nextRefresh >= now && asked / day == now / day && !pendingChange && !records.empty();
}

void RankingManager::Refresh(GameServer::Done done, GameServer::Failed failed, bool quiet) {
	if (!IsLoggedIn()) return GameServer::InvokeCallback(failed, ResultCode::NotLoggedIn);
	const auto store = [done = std::move(done)](const GameJSON::LinesData& answer) {
		Instance().SetLines(answer);
		GameServer::InvokeCallback(done);
	};
	GameServer::GetRankingList(store, std::move(failed), quiet);
}

const std::vector<KZRankingRecord>& RankingManager::SortedRecords() {
	if (!std::exchange(isSorted, true)) {
		std::ranges::stable_sort(records, std::greater(),
			[](const KZRankingRecord& record) { return std::pair(record.order, record.score); });
	}
	return records;
}

KZRankingRecord* RankingManager::FindByUser(int userId) {
	const auto found = std::ranges::find(records, userId, &KZRankingRecord::userId);
	return found == records.end() ? nullptr : &*found;
}

int RankingManager::IndexOfUser(int userId) {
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
	PrefsStore::SetString(aheadKey, ahead);

	const auto next = self + 1;
	if (!before.starts_with(own) || next == all.end()) return {};
	const int oldRank = int(std::ranges::count(before, ';')) - 1, newRank = int(next - all.begin());
	const bool wasAhead = before.find(fmt::format(";{};", next->userId)) != std::string::npos;
	if (!wasAhead || oldRank <= newRank) return {};
	return Climb{oldRank, newRank, *self, *next};
}

bool RankingManager::CanCheer(int userId) {
	const KZRankingRecord* record = FindByUser(userId);
	return cheerCount > 0 && record && !record->cheered && !record->IsSelf();
}

// Counts at once; what fails is given back.
void RankingManager::Cheer(int userId, GameServer::Done done, GameServer::Failed failed) {
	const auto count = [userId](bool cheered) {
		RankingManager& ranking = Instance();
		ranking.cheerCount += cheered ? -1 : 1;
		if (KZRankingRecord* record = ranking.FindByUser(userId)) record->cheered = cheered;
	};
	count(true);
	GameServer::SendStamina(
		userId, [done = std::move(done)](const auto&) { GameServer::InvokeCallback(done); },
		[count, failed = std::move(failed)](int code) {
			count(false);
			GameServer::InvokeCallback(failed, code);
		});
}
