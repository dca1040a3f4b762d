/*
 * Tells which monsters the player owns, has met or has yet to read about, and counts them by
 * element. Owned and met ones come from the player's lists, the read ones from a stored text of
 * numbers that is split anew at each question. Since a read monster is no longer new, SetRead
 * doesn't add it twice.
 */
#include "game/cards/monster_book.h"

#include "game/core/arrays.h"
#include "game/core/prefs_store.h"
#include "game/data/fields.h"
#include "game/net/game_server.h"

#include <algorithm>
#include <fmt/format.h>

namespace {

bool Contains(const std::vector<int>& ids, int id) { return std::ranges::find(ids, id) != ids.end(); }

// Every player of this device has his own.
std::string ReadKey() { return fmt::format("book_read_{}", GameServer::UserId()); }

std::vector<int> ReadMonsters() { return SplitNumbers(PrefsStore::GetString(ReadKey(), "")); }

} // namespace

bool MonsterBook::IsOwned(int monster) { return Contains(GameServer::Player().ownedKinds, monster); }

bool MonsterBook::IsSeen(int monster) {
	return IsOwned(monster) || Contains(GameServer::Player().seenKinds, monster);
}

MonsterBook::Count MonsterBook::CountOf(int element) {
	Count count;
	for (const auto& [id, monster] : GameServer::Catalogue().monsters) {
		// A monster with a bookOrder below 1 has no page and counts neither as owned nor in the
		// total.
		if (monster.bookOrder < 1 || (element != 0 && monster.element != element)) continue;
		++count.all;
		count.owned += IsOwned(id);
	}
	return count;
}

bool MonsterBook::IsNew(int monster) { return IsOwned(monster) && !Contains(ReadMonsters(), monster); }

void MonsterBook::SetRead(int monster) {
	if (IsNew(monster)) PrefsStore::SetString(ReadKey(), JoinNumbers(Arrays::With(ReadMonsters(), monster)));
}
