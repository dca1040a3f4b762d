/*
 * Turns the crash handler's text back into a record, line by line; the first word of a line tells
 * what its hexadecimal numbers mean. When the handler crashed and began again, the later facts
 * replace the earlier ones. The memory mappings at the end become images, of which those with
 * executable code stay. Their build ids are read from the files as they are now, so a library
 * replaced since the crash gives its new id.
 */
#include "platform/crash.h"
#include "platform/text.h"

#include <algorithm>
#include <elf.h>
#include <fstream>
#include <sstream>

namespace {

constexpr std::size_t buildIdSize = 16, maxNotes = 64 << 10;

// A read beyond the end leaves the stream failed, and later reads fail too; callers must check the
// stream before they use the value.
template <class T> T ReadAt(std::ifstream& file, std::uint64_t place) {
	T value{};
	file.seekg(std::streamoff(place));
	file.read(reinterpret_cast<char*>(&value), sizeof value);
	return value;
}

std::string BuildIdIn(const std::string& notes) {
	for (std::size_t place = 0; place + sizeof(Elf64_Nhdr) <= notes.size();) {
		Elf64_Nhdr head;
		// Copied out, since the place in the text need not be aligned for the struct.
		notes.copy(reinterpret_cast<char*>(&head), sizeof head, place);
		// Name and content are each padded to a multiple of 4: a name of 5 bytes takes (5 + 3) / 4
		// * 4 = 8.
		const std::size_t name = place + sizeof head,
						  content = name + (std::size_t(head.n_namesz) + 3) / 4 * 4;
		const std::size_t next = content + (std::size_t(head.n_descsz) + 3) / 4 * 4;
		// A note that claims more bytes than there are ends the search.
		if (next > notes.size()) break;
		// The name includes its zero byte, hence the explicit length of 4.
		if (head.n_type == NT_GNU_BUILD_ID && notes.compare(name, 4, std::string("GNU\0", 4)) == 0)
			return notes.substr(content, std::min<std::size_t>(head.n_descsz, buildIdSize));
		place = next;
	}
	return {};
}

std::string BuildIdOf(const std::string& path) {
	std::string id;
	std::ifstream file(path, std::ios::binary);
	const auto head = ReadAt<Elf64_Ehdr>(file, 0);
	if (file && std::equal(head.e_ident, head.e_ident + SELFMAG, ELFMAG) &&
		head.e_ident[EI_CLASS] == ELFCLASS64) {
		for (int i = 0; i < head.e_phnum && id.empty(); ++i) {
			const auto part = ReadAt<Elf64_Phdr>(file, head.e_phoff + std::uint64_t(i) * head.e_phentsize);
			// The limit keeps a damaged header from asking for a huge buffer.
			if (!file || part.p_type != PT_NOTE || part.p_filesz > maxNotes) continue;
			std::string notes(part.p_filesz, '\0');
			file.seekg(std::streamoff(part.p_offset));
			if (file.read(notes.data(), std::streamsize(notes.size()))) id = BuildIdIn(notes);
		}
	}
	// Pads a missing or short id with zero bytes, so that there are always 32 digits.
	id.resize(buildIdSize);
	return ToHex(AsBytes(id));
}

// Stops at the first word that is no number. The base is the one set on the stream, which is
// hexadecimal here.
std::vector<std::uint64_t> Numbers(std::istringstream& line) {
	std::vector<std::uint64_t> numbers;
	for (std::uint64_t number; line >> number;) numbers.push_back(number);
	return numbers;
}

// "7f12-7f34 r-xp 00000000 08:01 1234   /usr/lib/library.so"
void AddMapping(std::vector<CrashImage>& images, std::istringstream& line) {
	std::uint64_t start = 0, end = 0;
	char dash;
	std::string mode, offset, device, node, path;
	line >> std::hex >> start >> dash >> end >> mode >> offset >> device >> node >> std::ws;
	std::getline(line, path);
	// Leaves out anonymous memory and names such as [stack].
	if (!path.starts_with('/')) return;
	// Mappings of one file that follow each other become one image: 1000-3000 and 3000-5000 give
	// the start 1000 and the size 4000.
	if (images.empty() || images.back().path != path) images.push_back({path, start, 0, mode});
	images.back().size = end - images.back().start;
	// Only a mark for ReadCrashRecord, which drops the images without it and then puts the real id
	// in its place. The mode stored before has several letters and never equals it.
	if (mode.find('x') != mode.npos) images.back().buildId = "x";
}

} // namespace

const CrashImage* CrashRecord::ImageAt(std::uint64_t address) const {
	const auto image = std::ranges::find_if(images,
		[&](const CrashImage& one) { return address >= one.start && address <= one.start + one.size; });
	return image == images.end() ? nullptr : &*image;
}

CrashRecord ReadCrashRecord(std::string_view text) {
	CrashRecord record;
	std::istringstream lines{std::string(text)};
	bool inMaps = false;
	for (std::string content; std::getline(lines, content);) {
		std::istringstream line(content);
		line >> std::hex;
		// Lines of the mappings have no keyword, so only a new entry of the handler ends them.
		if (content.starts_with("entry ")) inMaps = false;
		if (inMaps) {
			AddMapping(record.images, line);
			continue;
		}
		std::string kind;
		line >> kind;
		if (kind == "entry") line >> record.entries;
		if (kind == "signal") {
			const auto numbers = Numbers(line);
			// A line cut short by a crash is skipped and keeps the earlier values.
			if (numbers.size() != 3) continue;
			record.signal = int(numbers[0]);
			record.code = int(std::uint32_t(numbers[1]));
			record.address = numbers[2];
		}
		if (kind == "time") {
			const auto numbers = Numbers(line);
			if (numbers.size() == 2) record.time = double(numbers[0]) + double(numbers[1]) * 1e-9;
		}
		if (kind == "crashed") {
			line >> record.thread;
			// This line comes before the threads, so a second try starts their list anew.
			record.threads.clear();
		}
		if (kind == "registers") {
			record.registers.clear();
			std::string name;
			for (std::uint64_t value; line >> name >> value;) record.registers.emplace_back(name, value);
		}
		if (kind == "thread") {
			CrashThread thread;
			line >> thread.id;
			thread.frames = Numbers(line);
			record.threads.push_back(std::move(thread));
		}
		// Takes the rest of the line after "name ", as thread names may contain spaces.
		if (kind == "name" && !record.threads.empty()) record.threads.back().name = content.substr(5);
		if (kind == "exception") {
			std::string what;
			line >> record.exceptionType >> what;
			record.exceptionType = PercentUnescape(record.exceptionType);
			record.exceptionText = PercentUnescape(what);
		}
		if (kind == "thrown") record.exceptionFrames = Numbers(line);
		if (kind == "maps") {
			inMaps = true;
			record.images.clear();
		}
	}
	// Done first, so that files without code aren't opened for their id.
	std::erase_if(record.images, [](const CrashImage& image) { return image.buildId != "x"; });
	for (CrashImage& image : record.images) image.buildId = BuildIdOf(image.path);
	return record;
}
