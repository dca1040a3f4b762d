#pragma once

#include "game/net/sync_value_manager.h"
#include "platform/http.h"

#include <filesystem>

// The notices of the line over the map, one after another, each only while its own time runs.
class TickerFeed {
public:
	static constexpr int endless = -1;

	explicit TickerFeed(std::vector<SyncEntry> messages = {}, bool reverse = false, int repeats = endless);

	void SetMessages(std::vector<SyncEntry>);
	void AddMessage(SyncEntry);
	void InsertMessage(SyncEntry, int index); // never at the end
	void TellNext(SyncEntry);                 // in a feed that runs in reverse, wherever it is

	// Null when it is too early or too late for it. One that is over is dropped.
	const SyncEntry* CurrentMessage();
	const SyncEntry* NextMessage(bool keepRepeats = false);
	const SyncEntry* NextValid(); // passes over those whose time has not come; null: none is on
	bool IsLast() const;
	bool IsOpen() const; // a notice is on now

	const std::vector<SyncEntry>& Messages() const { return messages; }
	int Cursor() const { return cursor; }
	int Repeats() const { return repeats; }
	void SetRepeats(int passes) { repeats = passes; }

	// Fetches the lines that the server tells now into the file; each holds for some minutes. After a failure
	// nothing changes.
	void Download(std::string url, std::filesystem::path file, Fn done);

private:
	void Step(bool keepRepeats);

	std::vector<SyncEntry> messages;
	const bool reverse;
	int repeats; // passes over the list that are left
	int cursor = 0;
	bool hasBegun = false; // else the one at the cursor is still to come
	HttpTransfer transfer;
};
