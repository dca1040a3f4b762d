#include "game/net/sync_value_manager.h"

#include "game/data/login_value.h"
#include "game/net/account.h"
#include "game/net/progress_step.h"

#include <fmt/format.h>

// News that came since the login, or that was read on another device.
SyncValueManager::SyncValueManager()
	: playerChanged(GameServer::RefreshNotice().Connect([this] {
		  const auto& profile = GameServer::Player().profile;
		  if (!profile) return;
		  if (firstChanged || secondChanged || HasNewlyLearned())
			  return SendChanges(); // the server has yet to hear of them
		  if (profile->user.newsMenu == (First() > 0)) return;
		  first = profile->user.newsMenu;
		  pagesRead = 0;
	  })) {}

// His other devices are to know it.
bool SyncValueManager::HasNewlyLearned() const {
	const auto& profile = GameServer::Player().profile;
	return profile && player >= 2 && learner != player && ProgressStep::Get() > ProgressStep::lastGuided &&
		   profile->user.loginValue != LoginValue::learned;
}

void SyncValueManager::SetSecond(int value) { secondChanged |= std::exchange(second, value) != value; }

void SyncValueManager::NoteRead(int page, int pages) {
	const int before = First();
	pagesRead = std::max(pagesRead, page);
	if (page >= pages) first = 0;
	firstChanged |= First() != before;
	SendChanges();
}

void SyncValueManager::AddEntries(const std::vector<SyncEntry>& more) {
	entries.insert(entries.end(), more.begin(), more.end());
}

void SyncValueManager::Take(const GameJSON::News& news) {
	text = news.text;
	entries.clear();
	AddEntries(news.entries);
	if (std::exchange(player, GameServer::UserId()) != player) firstChanged = secondChanged = false;
	if (!firstChanged) {
		first = news.unread;
		pagesRead = 0;
	}
	if (!secondChanged) second = news.events;
	isSending = false; // whatever was under way at the last login
}

// The marks stay until the server has heard of them.
void SyncValueManager::SendChanges() {
	const bool hasLearned = HasNewlyLearned();
	if (isSending || (!firstChanged && !secondChanged && !hasLearned)) return;
	isSending = true;
	std::string seen = "seen";
	if (firstChanged) seen += fmt::format(" news {}", First());
	if (secondChanged) seen += " events";
	if (hasLearned) seen += " lessons";
	if (const auto& event = GameServer::Player().event) seen += fmt::format(" at {}", event->id);
	const auto heard = [=, news = First(), events = secondChanged, player = player](const std::string&) {
		SyncValueManager& manager = Instance();
		manager.isSending = false;
		if (news == manager.First()) manager.firstChanged = false; // he has read no further meanwhile
		if (events) manager.secondChanged = false;
		if (hasLearned) manager.learner = player;
	};
	GameServer::SendTextRequest(std::move(seen), heard, [](int) { Instance().isSending = false; });
}
