/*
 * Wraps SQLite's default VFS so that the pages of a database carry a checksum in their last bytes.
 * WithPageSums copies that VFS and puts in Open, which gives main database files a method table
 * whose Read checks the sums and whose Write fills them in. Whether a file takes part is a flag
 * kept per open file, and set anew whenever its header passes through. Open, Read and Write rely
 * on the default VFS that WithPageSums looks up before it registers the copy.
 */
#include "platform/page_sums.h"

#include "platform/text.h"

#include <array>
#include <cstring>
#include <fstream>
#include <sqlite3.h>

namespace {

constexpr int pageSize = 4096, headerSize = 100;
using Page = std::array<char, pageSize>;

// The usual way with files, and ours: the same but for reading and writing.
sqlite3_vfs* plain;
sqlite3_vfs summed;
const sqlite3_io_methods* plainMethods;
sqlite3_io_methods summedMethods;

// Lies behind what the system knows of a file.
bool& HasSums(sqlite3_file* file) {
	// WithPageSums enlarges szOsFile, so SQLite allocates room for this flag past the default
	// VFS's own part.
	return *reinterpret_cast<bool*>(reinterpret_cast<char*>(file) + plain->szOsFile);
}

// Pages that were never written are empty, and so is their sum.
std::uint64_t SumOf(const char* page) {
	constexpr std::size_t size = pageSize - pageSumSize;
	static const std::uint64_t ofNothing = Hash64(std::string(size, '\0'));
	// For a page of zeros the two hashes cancel out: its sum is 0, which equals its eight zero
	// bytes at the end.
	return Hash64({page, size}) ^ ofNothing;
}

// Other accesses go through without a sum, such as a read of just the 100 header bytes.
bool IsPage(int size, sqlite3_int64 place) { return size == pageSize && place % pageSize == 0; }

// The file's header tells the size of its pages, and how much of each is reserved.
bool TellsOfSums(const void* data) {
	const auto* header = static_cast<const unsigned char*>(data);
	// The page size is big-endian: 0x10 0x00 gives 4096.
	return (header[16] << 8 | header[17]) == pageSize && header[20] == pageSumSize;
}

void NoteHeader(sqlite3_file* file, const void* data, int size, sqlite3_int64 place) {
	if (place == 0 && size >= headerSize) HasSums(file) = TellsOfSums(data);
}

int Read(sqlite3_file* file, void* data, int size, sqlite3_int64 place) {
	const int result = plainMethods->xRead(file, data, size, place);
	// A short read ends here too, as SQLite reports it with a code of its own.
	if (result != SQLITE_OK) return result;
	NoteHeader(file, data, size, place);
	if (!HasSums(file) || !IsPage(size, place)) return SQLITE_OK;
	const char* page = static_cast<const char*>(data);
	const std::uint64_t sum = SumOf(page);
	return std::memcmp(page + pageSize - pageSumSize, &sum, pageSumSize) == 0 ? SQLITE_OK : SQLITE_CORRUPT;
}

int Write(sqlite3_file* file, const void* data, int size, sqlite3_int64 place) {
	// Comes before the check, so that the first page of a new file already decides about its own
	// sum.
	NoteHeader(file, data, size, place);
	if (!HasSums(file) || !IsPage(size, place)) return plainMethods->xWrite(file, data, size, place);
	// The data is SQLite's and const, so the sum goes into a copy.
	Page page;
	std::memcpy(page.data(), data, pageSize);
	const std::uint64_t sum = SumOf(page.data());
	std::memcpy(page.data() + pageSize - pageSumSize, &sum, pageSumSize);
	return plainMethods->xWrite(file, page.data(), size, place);
}

int Open(sqlite3_vfs*, const char* name, sqlite3_file* file, int flags, int* flagsOut) {
	const int result = plain->xOpen(plain, name, file, flags, flagsOut);
	// Journals and temporary files keep the default methods, and their flag is never looked at.
	if (result != SQLITE_OK || !(flags & SQLITE_OPEN_MAIN_DB)) return result;
	static const bool known = [&] {
		plainMethods = file->pMethods;
		summedMethods = *plainMethods;
		// Version 3 adds the calls for mapped pages, which would bypass Read; version 2 still has
		// the shared memory that write-ahead logging needs.
		summedMethods.iVersion = std::min(summedMethods.iVersion, 2); // reads all pages, maps none
		summedMethods.xRead = Read;
		summedMethods.xWrite = Write;
		return true;
	}();
	if (known && file->pMethods == plainMethods) file->pMethods = &summedMethods;
	HasSums(file) = true; // until a header says otherwise
	return SQLITE_OK;
}

} // namespace

const char* WithPageSums() {
	static const bool known = [] {
		plain = sqlite3_vfs_find(nullptr);
		summed = *plain;
		summed.zName = "with page sums";
		summed.szOsFile += int(sizeof(std::uint64_t));
		summed.xOpen = Open;
		// The 0 keeps it from becoming the default: a database gets sums only when opened with
		// this name.
		return sqlite3_vfs_register(&summed, 0) == SQLITE_OK;
	}();
	return known ? summed.zName : nullptr;
}

bool HasPageSums(const std::filesystem::path& file) {
	std::array<char, headerSize> header{};
	// A file shorter than the header fails the read and counts as one without sums.
	return std::ifstream(file, std::ios::binary).read(header.data(), header.size()) &&
		   TellsOfSums(header.data());
}
