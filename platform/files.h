#pragma once

#include "platform/basics.h"

#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>

// None when the file is missing, unreadable or over the limit.
std::optional<Bytes> ReadFile(const std::filesystem::path&, std::size_t limit = 256 << 20);
std::optional<std::string> ReadTextFile(const std::filesystem::path&, std::size_t limit = 256 << 20);

enum class FileMode { Everyone = 0644, OwnerOnly = 0600 };
enum class Haste { None, Any }; // any: a power cut may cost the file, for it can be had again

// Both make missing folders. On failure they log one line and answer false. WriteFile replaces the file whole
// or leaves the old one as it was, whatever happens in between.
bool WriteFile(const std::filesystem::path&, ByteView, FileMode = FileMode::Everyone, Haste = Haste::None);
bool AppendFile(const std::filesystem::path&, ByteView);
// What was being written in a folder, or below it, when its program was killed. Nobody else may write there
// now.
void RemoveUnfinished(const std::filesystem::path& folder);
// Gives a file that can't be read another name, so that a new one may take its place.
bool SetAside(const std::filesystem::path&);

// A file that is written piece by piece and takes its place when it is complete; until then it is not there,
// and one of the same name stays as it was.
class NewFile {
public:
	explicit NewFile(std::filesystem::path path, FileMode mode = FileMode::Everyone);
	~NewFile(); // removes what was not kept
	bool Write(ByteView);
	bool Keep(Haste = Haste::None); // false when this or an earlier step failed

private:
	bool Check(bool succeeded);

	const std::filesystem::path path;
	std::string beside;
	int handle = -1;
	bool failed = false;
};

// Keeps other programs out of a folder until this object or the program ends.
class FolderLock {
public:
	// Makes the folder, for its owner only, and waits so long for whoever has it.
	explicit FolderLock(const std::filesystem::path& folder, double seconds = 0);
	~FolderLock();
	FolderLock(const FolderLock&) = delete;
	bool IsHeld() const { return isHeld; }
	bool IsTaken() const { return handle >= 0 && !isHeld; } // by another program

private:
	int handle = -1;
	bool isHeld = false;
};

struct Folders {
	std::filesystem::path resources; // what came with the game; read only
	std::filesystem::path documents; // the game's own files; emptied when the player starts over
	std::filesystem::path sdk;       // the publisher's files, among them paid purchases: never emptied
};
