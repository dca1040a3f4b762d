#pragma once

#include "game/core/manager_root.h"
#include "game/data/requests/account.h"
#include "platform/signal.h"

#include <algorithm>

using SyncEntry = GameJSON::NewsEntry; // a notice, and from when until when it is shown

// What the server announced at login, and how much of it the player has not looked at yet. What he then looks
// at is told to the server.
class SyncValueManager : public Manager<SyncValueManager> {
public:
	SyncValueManager();

	std::string text; // a greeting: "title|text"
	std::vector<SyncEntry> entries;

	int First() const { return std::max(first - pagesRead, 0); } // pages of news
	int Second() const { return second; }                        // events
	void SetSecond(int);
	void NoteRead(int page, int pages); // of news, the newest first; the server hears of it
	void AddEntries(const std::vector<SyncEntry>&);
	void SendChanges();               // if it fails, again as soon as the server answers anything
	void Take(const GameJSON::News&); // in place of all that was

private:
	bool HasNewlyLearned() const;

	int first = 0, second = 0;
	int pagesRead = 0; // of the new ones
	bool firstChanged = false, secondChanged = false;
	bool isSending = false;
	int player = 0;  // whose values these are
	int learner = 0; // of whom the server has heard that he needs no more lessons
	const Connection playerChanged;
};
