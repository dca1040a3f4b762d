/*
 * Reads and writes whole files and locks folders, with plain system calls. New content goes to a
 * file beside its target, is forced to disk and is then renamed over the target, so readers find
 * either the old file or the new one. AppendFile writes in place instead and cuts off what it
 * could not finish. Failed writes pass through Refuse, which logs them and gives the false that
 * callers return.
 */
#include "platform/files.h"

#include "platform/log.h"

#include <cerrno>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <fcntl.h>
#include <fmt/format.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <thread>
#include <unistd.h>
#include <utility>

namespace fs = std::filesystem;

namespace {

// A write may take only part of the bytes, so the rest is offered again. A count of zero is a
// failure, or the loop might never end.
bool WriteAll(int handle, ByteView bytes) {
	while (!bytes.empty()) {
		const ssize_t count = ::write(handle, bytes.data(), bytes.size());
		if (count < 0 && errno == EINTR) continue;
		if (count <= 0) return false;
		bytes = bytes.subspan(std::size_t(count));
	}
	return true;
}

struct Handle {
	explicit Handle(int number) : number(number) {}
	Handle(const Handle&) = delete;
	~Handle() {
		if (number >= 0) ::close(number);
	}
	const int number;
};

bool Refuse(const fs::path& path) {
	// Copied first, because formatting the message may change errno.
	const int error = errno;
	LogOnce(fmt::format("Could not save {}: {}", path.string(),
		error == ENOSPC || error == EDQUOT ? "the disk is full" : std::strerror(error)));
	return false;
}

void MakeFolder(const fs::path& path) {
	std::error_code ignored; // writing the file will tell
	if (path.has_parent_path()) fs::create_directories(path.parent_path(), ignored);
}

// NewFile puts this into its temporary names and RemoveUnfinished searches for it, as in
// "a.json.unfinished-x1Y2z3".
constexpr std::string_view unfinished = ".unfinished-";

} // namespace

std::optional<Bytes> ReadFile(const fs::path& path, std::size_t limit) {
	const Handle file(::open(path.c_str(), O_RDONLY | O_CLOEXEC));
	struct stat facts;
	// Only regular files are read, because the size reported for them is what the buffer and the
	// limit go by.
	if (file.number < 0 || ::fstat(file.number, &facts) != 0 || !S_ISREG(facts.st_mode)) return {};
	if (std::size_t(facts.st_size) > limit) return {};

	Bytes bytes(std::size_t(facts.st_size));
	std::size_t read = 0;
	while (read < bytes.size()) {
		const ssize_t count = ::read(file.number, bytes.data() + read, bytes.size() - read);
		if (count < 0 && errno == EINTR) continue;
		if (count < 0) return {};
		// The file became shorter after it was measured; what was read is kept.
		if (count == 0) break;
		read += std::size_t(count);
	}
	bytes.resize(read);
	return bytes;
}

std::optional<std::string> ReadTextFile(const fs::path& path, std::size_t limit) {
	const auto bytes = ReadFile(path, limit);
	if (!bytes) return {};
	return std::string(AsText(*bytes));
}

NewFile::NewFile(fs::path path, FileMode mode) : path(std::move(path)) {
	MakeFolder(this->path);
	// In the same folder, so that the rename stays within one file system. mkostemp replaces the X
	// in this very string, which then names the file for the rename and the removal.
	beside = fmt::format("{}{}XXXXXX", this->path.string(), unfinished);
	handle = ::mkostemp(beside.data(), O_CLOEXEC);
	// mkostemp creates the file for its owner only; fchmod then sets the wanted mode, which the
	// umask doesn't reduce.
	Check(handle >= 0 && ::fchmod(handle, mode_t(mode)) == 0);
}

NewFile::~NewFile() {
	// Keep sets the handle to -1 once the file is in its place, and then there is nothing to
	// remove.
	if (handle < 0) return;
	::close(handle);
	::unlink(beside.c_str());
}

bool NewFile::Check(bool succeeded) {
	// The first failure is logged and remembered; later steps fail quietly.
	if (!succeeded && !failed) failed = !Refuse(path);
	return !failed;
}

bool NewFile::Write(ByteView bytes) { return Check(!failed && WriteAll(handle, bytes)); }

bool NewFile::Keep(Haste haste) {
	const bool waits = haste == Haste::None;
	// The content must be on disk before the rename, or a power cut could leave the name on an
	// incomplete file. Haste::Any skips this and the sync of the folder.
	const bool isWritten = !failed && (!waits || ::fsync(handle) == 0);
	if (!Check(isWritten && ::rename(beside.c_str(), path.c_str()) == 0)) return false;
	::close(std::exchange(handle, -1));
	if (!waits) return true;
	const fs::path folder = path.has_parent_path() ? path.parent_path() : fs::path(".");
	// The new name is an entry in the folder, which has to reach the disk as well. A failure here
	// changes nothing in the answer, for the file is already in place.
	const Handle entry(::open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC));
	if (entry.number >= 0) ::fsync(entry.number);
	return true;
}

bool WriteFile(const fs::path& path, ByteView bytes, FileMode mode, Haste haste) {
	NewFile file(path, mode);
	return file.Write(bytes) && file.Keep(haste);
}

void RemoveUnfinished(const fs::path& folder) {
	// Collected first and removed afterwards, so that the folders don't change under the iterator.
	std::vector<fs::path> found;
	std::error_code error;
	for (fs::recursive_directory_iterator entry(folder, error), end; !error && entry != end;
		 entry.increment(error))
		if (entry->path().filename().string().find(unfinished) != std::string::npos)
			found.push_back(entry->path());
	for (const fs::path& file : found) fs::remove(file, error);
}

bool SetAside(const fs::path& file) {
	fs::path aside = file;
	// Counts up to the first free name: "a.json.damaged-1", or "a.json.damaged-2" when that is
	// taken.
	for (int number = 1; fs::exists(aside); ++number)
		aside = fmt::format("{}.damaged-{}", file.string(), number);
	std::error_code error;
	fs::rename(file, aside, error);
	Log(fmt::format("{} can't be read; {}", file.string(),
		error ? "nothing will be saved there" : "it was kept as " + aside.filename().string()));
	return !error;
}

bool AppendFile(const fs::path& path, ByteView bytes) {
	MakeFolder(path);
	const Handle file(::open(path.c_str(), O_WRONLY | O_APPEND | O_CREAT | O_CLOEXEC, 0644));
	struct stat before;
	if (file.number < 0 || ::fstat(file.number, &before) != 0) return Refuse(path);
	if (WriteAll(file.number, bytes)) return true;
	// Comes before the cut, which could overwrite the errno that Refuse reports.
	Refuse(path);
	// Goes back to the length from before: if 30 of 50 bytes were added to a file of 100, it has
	// 100 again.
	if (::ftruncate(file.number, before.st_size) != 0) Log("A cut record remains in " + path.string());
	return false;
}

FolderLock::FolderLock(const fs::path& folder, double seconds) {
	std::error_code ignored;
	fs::create_directories(folder.parent_path(), ignored);
	::mkdir(folder.c_str(), 0700);
	handle = ::open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
	while (handle >= 0) {
		// Tries without blocking, so that the wait can end. Zero seconds mean one attempt; 0.01
		// means three, with pauses of 5 ms.
		isHeld = ::flock(handle, LOCK_EX | LOCK_NB) == 0;
		if (isHeld || seconds <= 0) return;
		constexpr double pause = 0.005;
		std::this_thread::sleep_for(std::chrono::duration<double>(pause));
		seconds -= pause;
	}
}

FolderLock::~FolderLock() {
	// Closing the folder also gives up the lock.
	if (handle >= 0) ::close(handle);
}
