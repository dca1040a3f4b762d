/*
 * Keeps the player's gifts as the server last listed them and takes them on his behalf. An answer
 * passes through Storing, which replaces the records and counters and notes whose they are, before
 * the caller hears of it. Receive changes the local state first and asks the server afterwards;
 * Settle then undoes what wasn't granted.
 */
#include "game/friends/inbox_manager.h"

#include "game/core/common.h"
#include "game/core/game_text.h"
#include "game/friends/local_data_store.h"
#include "game/net/server_call.h"
#include "game/ui/game_main.h"
#include "game/ui/requests.h"

#include <algorithm>

std::string KZInboxRecord::DisplayName() const { return LocalDataStore::NameOf(senderId, senderName); }

int KZInboxRecord::SecondsLeft() const { return expireTime - Common::GetServerUnixTime(); }

std::string KZInboxRecord::TimeText() const {
	constexpr int minute = 60, hour = 60 * minute, day = 24 * hour;
	const int seconds = SecondsLeft();
	if (seconds <= 0) return GameText::Get("gift_expired");
	// The largest unit that fits is used, and the division rounds up: 3601 seconds give (3601 +
	// 3599) / 3600 = 2 hours, 3599 seconds give 60 minutes.
	const auto [length, unit] = seconds < hour  ? std::pair(minute, "unit_minute")
								: seconds < day ? std::pair(hour, "unit_hour")
												: std::pair(day, "unit_day");
	return GameText::Format(
		"gift_time", {{"time", GameText::FormatCount((seconds + length - 1) / length, unit)}});
}

InboxManager::InboxManager()
	: loggedIn(EventHub::loggedIn.Connect([this] {
		  if (IsKnown()) return;
		  SetLines({}); // another player of this device has his own
		  owner = 0;
	  })) {}

GameServer::Lines InboxManager::Storing(GameServer::Done done) {
	return [done = std::move(done)](const GameJSON::LinesData& answer) {
		Instance().SetLines(answer);
		Instance().owner = GameServer::UserId();
		GameServer::InvokeCallback(done);
	};
}

void InboxManager::RequestList(GameServer::Done done, GameServer::Failed failed) {
	GameServer::GetInboxList(Storing(std::move(done)), std::move(failed));
}

void InboxManager::RequestQuietly(GameServer::Done done) {
	GameServer::GetInboxList(Storing(std::move(done)), {}, true);
}

// Replaces the whole list, so pointers from FindById don't outlive it; keep ids instead. A line
// that can't be read is logged and left out.
void InboxManager::SetLines(const GameJSON::LinesData& answer) {
	records.clear();
	for (const std::string& line : answer.lines) {
		KZInboxRecord record;
		if (ReadLine(line, record))
			records.push_back(std::move(record));
		else
			LogBadLine(line);
	}
	newCount = answer.a;
	unreadCount = answer.b;
	cheerCount = answer.c;
}

KZInboxRecord* InboxManager::FindById(int id) {
	const auto found = std::ranges::find(records, id, &KZInboxRecord::id);
	return found == records.end() ? nullptr : &*found;
}

int InboxManager::CountWaiting() const {
	return int(std::ranges::count_if(
		records, [](const KZInboxRecord& record) { return !record.isReceived && !record.IsExpired(); }));
}

std::vector<int> InboxManager::ChooseAll() const {
	const OwnPlayerRecord& player = *GameServer::Player().profile;
	// Needs a loaded profile. With 44 of 50 stamina and gifts of 5, room goes 6, 1, -4: two gifts
	// are chosen. Taken and expired ones use up neither room nor the day's count.
	int room = player.user.staminaMax - player.StaminaNow(), left = unreadCount;
	std::vector<int> ids;
	for (const KZInboxRecord& record : records) {
		if (room <= 0 || left <= 0) break;
		if (record.isReceived || record.IsExpired()) continue;
		ids.push_back(record.id);
		room -= record.giftAmount;
		--left;
	}
	return ids;
}

void InboxManager::Receive(const std::vector<int>& ids, Fn changed) {
	std::vector<std::string> texts;
	for (const int id : ids) {
		if (KZInboxRecord* record = FindById(id)) record->isReceived = true;
		texts.push_back(std::to_string(id));
	}
	// Counts ids, not records found, just as Settle does when it gives them back, so the two
	// cancel out.
	unreadCount -= int(ids.size());
	newCount = 0; // whoever takes one has seen them
	const auto end = [ids, changed](const std::vector<std::string>& received) {
		Instance().Settle(ids, received);
		GameServer::InvokeCallback(changed);
	};
	const auto answered = [=](const std::vector<std::string>& received) {
		end(received);
		// What the server doesn't give has gone another way: show what there is.
		if (received.size() < ids.size()) RequestQuietly(changed);
	};
	// A refusal gives everything back first. If it came for asking again too soon, the same ids
	// are tried once more after the server's waiting time, otherwise the player is told.
	GameServer::ClaimStamina(texts, answered, [=](int code) {
		end({});
		if (code != ResultCode::Repeated) return TellRefusal(code, "reward_failed", {});
		GameMain::Delay(float(ServerCall::Instance().limits.repetition),
			[=] { Instance().Receive(ids, changed); }); // a quick finger
	});
	// Shows the gifts as taken without waiting for the server; the same callback runs again once
	// the answer is settled.
	if (changed) changed();
}

void InboxManager::Settle(const std::vector<int>& asked, const std::vector<std::string>& received) {
	for (const int id : asked) {
		if (std::ranges::count(received, std::to_string(id))) continue;
		++unreadCount;
		if (KZInboxRecord* record = FindById(id)) record->isReceived = false;
	}
}
