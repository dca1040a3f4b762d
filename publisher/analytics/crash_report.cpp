/*
 * Turns the record of a crash and the context saved before it into a text report, along with the
 * values from which a stored crash is made. MakeCrashReport hands its arguments to a Writer that
 * lives for one call and keeps references to them. The Writer settles type, error, address and
 * thread, then appends the sections from top to bottom. Their order matters: the stack is
 * collected in the exception or thread section, and the image section picks the libraries by the
 * names gathered there.
 */
#include "publisher/analytics/crash_report.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <csignal>
#include <ctime>
#include <dlfcn.h>
#include <fmt/chrono.h>
#include <fmt/format.h>
#include <link.h>

namespace analytics {

namespace {

constexpr struct {
	int signal;
	const char* name;
} signalNames[] = {{SIGABRT, "SIGABRT"}, {SIGBUS, "SIGBUS"}, {SIGFPE, "SIGFPE"}, {SIGILL, "SIGILL"},
	{SIGSEGV, "SIGSEGV"}, {SIGTRAP, "SIGTRAP"}};

// Codes are numbered anew for each signal, so the lookup has to compare both: 1 is SEGV_MAPERR
// with SIGSEGV but ILL_ILLOPC with SIGILL.
constexpr struct {
	int signal, code;
	const char* name;
} codeNames[] = {{SIGILL, 0, "ILL_NOOP"}, {SIGFPE, 0, "FPE_NOOP"}, {SIGSEGV, 0, "SEGV_NOOP"},
	{SIGBUS, 0, "BUS_NOOP"}, {SIGILL, ILL_ILLOPC, "ILL_ILLOPC"}, {SIGILL, ILL_ILLTRP, "ILL_ILLTRP"},
	{SIGILL, ILL_PRVOPC, "ILL_PRVOPC"}, {SIGILL, ILL_ILLOPN, "ILL_ILLOPN"},
	{SIGILL, ILL_ILLADR, "ILL_ILLADR"}, {SIGILL, ILL_PRVREG, "ILL_PRVREG"},
	{SIGILL, ILL_COPROC, "ILL_COPROC"}, {SIGILL, ILL_BADSTK, "ILL_BADSTK"},
	{SIGFPE, FPE_FLTDIV, "FPE_FLTDIV"}, {SIGFPE, FPE_FLTOVF, "FPE_FLTOVF"},
	{SIGFPE, FPE_FLTUND, "FPE_FLTUND"}, {SIGFPE, FPE_FLTRES, "FPE_FLTRES"},
	{SIGFPE, FPE_FLTINV, "FPE_FLTINV"}, {SIGFPE, FPE_FLTSUB, "FPE_FLTSUB"},
	{SIGFPE, FPE_INTDIV, "FPE_INTDIV"}, {SIGFPE, FPE_INTOVF, "FPE_INTOVF"},
	{SIGSEGV, SEGV_MAPERR, "SEGV_MAPERR"}, {SIGSEGV, SEGV_ACCERR, "SEGV_ACCERR"},
	{SIGBUS, BUS_ADRALN, "BUS_ADRALN"}, {SIGBUS, BUS_ADRERR, "BUS_ADRERR"},
	{SIGBUS, BUS_OBJERR, "BUS_OBJERR"}, {SIGTRAP, TRAP_BRKPT, "TRAP_BRKPT"},
	{SIGTRAP, TRAP_TRACE, "TRAP_TRACE"}};

std::string SignalName(int signal) {
	for (const auto& known : signalNames)
		if (known.signal == signal) return known.name;
	return std::to_string(signal);
}

// A pair that the table lacks comes back as its number, as with SIGABRT, which has no rows here.
std::string CodeName(int signal, int code) {
	for (const auto& known : codeNames)
		if (known.signal == signal && known.code == code) return known.name;
	return std::to_string(code);
}

// Without a slash rfind returns npos, and npos + 1 wraps to 0, so the whole path is the name.
std::string NameOf(const CrashImage& image) { return image.path.substr(image.path.rfind('/') + 1); }

// Libraries lie elsewhere in every run, but their symbols lie at the same places in them.
std::string SymbolAt(const CrashImage& image, std::uint64_t address) {
	// RTLD_NOLOAD yields a handle only if this process has the library loaded already. Otherwise
	// there is no symbol, and FrameLine writes an offset.
	void* library = dlopen(image.path.c_str(), RTLD_LAZY | RTLD_NOLOAD);
	if (!library) return {};
	std::string name;
	link_map* map = nullptr;
	Dl_info symbol{};
	// The address is from the run that crashed, so its distance from image.start is added to where
	// the library lies now: 0x7010 in an image that began at 0x7000 is looked up at l_addr + 0x10.
	// dladdr can succeed without finding a symbol, hence the check of dli_sname.
	if (dlinfo(library, RTLD_DI_LINKMAP, &map) == 0 &&
		dladdr(reinterpret_cast<void*>(map->l_addr + address - image.start), &symbol) && symbol.dli_sname)
		name = symbol.dli_sname;
	dlclose(library);
	return name;
}

std::string TimeText(std::int64_t milliseconds) {
	return fmt::format("{:%Y-%m-%d %H:%M:%S}", fmt::localtime(std::time_t(milliseconds / 1000)));
}

class Writer {
public:
	Writer(const CrashRecord& record, const CrashContext& context, const Facts& facts, Symbols symbols)
		: record(record), context(context), facts(facts), symbols(symbols) {}

	CrashReport Write() {
		report.type = SignalName(record.signal);
		report.error = CodeName(record.signal, record.code);
		report.address = fmt::format("{:#x}", record.address);
		// An exception's type comes first and the signal follows in parentheses: type E with
		// SIGABRT becomes "E(SIGABRT)". The reason replaces the signal's code unless it is empty.
		if (IsException()) {
			report.type = fmt::format("{}({})", record.exceptionType, report.type);
			if (!record.exceptionText.empty()) report.error = record.exceptionText;
		}
		// The place counts from 0 in the order of record.threads, so any sorting has to happen
		// before. If no thread has the id, report.thread stays -1 and no thread is marked as
		// crashed.
		const auto crashed = std::ranges::find(record.threads, record.thread, &CrashThread::id);
		if (crashed != record.threads.end()) report.thread = int(crashed - record.threads.begin());

		WriteProcess();
		WriteTimes();
		WriteUser();
		WriteException();
		WriteThreads();
		WriteRegisters();
		WriteImages();
		// report is a member, which a plain return would copy. The Writer can't be used again
		// after this.
		return std::move(report);
	}

private:
	bool IsException() const { return !record.exceptionType.empty(); }

	template <class... Args> void Line(fmt::format_string<Args...> format, Args&&... args) {
		fmt::format_to(std::back_inserter(report.text), format, std::forward<Args>(args)...);
		report.text += '\n';
	}

	void WriteProcess() {
		Line("Handler:Sig Handler");
		if (IsException()) {
			Line("Objective-C exception:\nobjc_exception_name:{}", record.exceptionType);
			Line("objc_exception_reason:{}", record.exceptionText);
		}
		Line("Hardware Model: {}", facts.model);
		Line("Hardware Localized Model: {}", facts.model);
		Line("Process: {} [{}]", context.processName, context.processId);
		Line("Path: {}", context.programPath);
		Line("Identifier: {}", facts.bundleId);
		Line("Version: {}", context.appVersion);
		Line("Code Type: {} (Native)", facts.model);
		Line("Parent Process: {} [{}]\n", context.parentName, context.parentId);
	}

	void WriteTimes() {
		const std::tm local = fmt::localtime(std::time_t(record.time));
		// tm_gmtoff is in seconds and becomes hours and minutes in one number: 19800 s is 330 min,
		// and 5 * 100 + 30 = 530 prints as +0530. Division and remainder both keep the sign, so
		// -12600 s prints as -0330.
		const long minutes = local.tm_gmtoff / 60;
		Line("Date/Time: {:%Y-%m-%d %H:%M:%S}.{:03} {:+05}", local, std::int64_t(record.time * 1000) % 1000,
			minutes / 60 * 100 + minutes % 60);
		Line("OS Version: iPhone OS {}", context.osVersion);
		Line("Device Name: {}", facts.deviceName);
		const UseTimes& times = context.times;
		if (times.started > 0) Line("\nSDK start time: {}", TimeText(times.started));
		if (times.minimised > 0) Line("SDK enter background time: {}", TimeText(times.minimised));
		if (times.resumed > 0) Line("SDK resume time: {}", TimeText(times.resumed));
		if (context.serverTimeDelta > 0) Line("SDK server time delta: {} s", context.serverTimeDelta);
		if (times.inBackground > 0) Line("App background time : {} ms", times.inBackground);
		if (times.inForeground > 0) Line("App forground time : {} ms", times.inForeground);
		const std::int64_t last = times.lastRecorded > 0 ? times.lastRecorded : times.started;
		Line("last record time delta : {} ms", std::int64_t(record.time * 1000) - last);
	}

	void WriteUser() {
		const std::pair<const char*, std::string_view> known[] = {{"KLX Unique Identifier", facts.build},
			{"KLX SDK Identifier", sdkId}, {"KLX SDK Version", sdkVersion},
			{"KLX Registed Uin ", context.userId}, {"KLX GUID", context.guid},
			{"KLX OPEN UUID", facts.openUdid}, {"Network Type", context.networkName}};
		for (const auto& [label, value] : known)
			if (!value.empty()) Line("{}: {}", label, value);
		Line("KLX APP KEY: {}", facts.appId);
	}

	void WriteException() {
		if (IsException()) {
			int number = 0;
			// The stack of an exception is that of the throw, so it is noted here, and
			// WriteThreads then leaves report.stack alone.
			for (const std::uint64_t frame : record.exceptionFrames) Note(number++, frame);
			if (!report.stack.empty()) Line("\nLast Exception Backtrace :\n{}", report.stack);
		}
		Line("\nException Type: {}", report.type);
		Line("Exception Codes: {} at {}", report.error, report.address);
	}

	void WriteThreads() {
		Line("\nThread Counts: {}", record.threads.size());
		Line("Crash Thread mach port {} index {}", record.thread, report.thread);
		for (int i = 0; i <= report.thread; ++i)
			Line("Thread {} mach port {} index {}", i, record.threads[std::size_t(i)].id, i);
		Line("Crashed Thread: {}", report.thread);
		int number = 0;
		for (const CrashThread& thread : record.threads) {
			const bool isCrashed = number == report.thread;
			if (thread.name.empty())
				Line("");
			else
				Line("\nThread {} Name : {}", number, thread.name);
			Line("Thread {}{}:", number++, isCrashed ? " Crashed" : "");
			int frameNumber = 0;
			for (const std::uint64_t frame : thread.frames) {
				if (isCrashed && !IsException()) Note(frameNumber, frame);
				if (const CrashImage* image = record.ImageAt(frame))
					report.text += FrameLine(frameNumber, frame, *image);
				// A frame in no known image gets no line but still uses up its number, so the
				// numbers can have gaps.
				++frameNumber;
			}
		}
	}

	void WriteRegisters() {
		Line("\nThread {} crashed with {} Thread State:", report.thread, facts.model);
		int column = 0;
		for (const auto& [name, value] : record.registers)
			report.text += fmt::format("{:>6}: {:#018x}{}", name, value, ++column % 4 == 0 ? "\n" : "");
		Line("\n");
	}

	void WriteImages() {
		Line("Binary Images:");
		for (const CrashImage& image : record.images) {
			const ImageInfo info{NameOf(image), facts.model, image.buildId};
			const bool isProgram = image.path == context.programPath;
			// The program is told by its full path and recorded even if the stack doesn't touch
			// it. A library counts only if Note has gathered its short name.
			if (isProgram)
				report.program = info;
			else if (std::ranges::find(report.images, info.name) != report.images.end())
				report.libraries.push_back(info);
			// The end is the last byte inside the image: a start of 0x1000 and a size of 0x200 end
			// at 0x11ff.
			Line("{:#10x} - {:#10x} {}{} {} <{}> {}", image.start, image.start + image.size - 1,
				isProgram ? "+" : " ", info.name, info.architecture, info.uuid, image.path);
		}
	}

	std::string FrameLine(int number, std::uint64_t frame, const CrashImage& image) const {
		const std::string name = NameOf(image);
		const bool isOwn = image.path == context.programPath;
		// The program's own frames stay offsets even when symbols are wanted: 0x1010 in an image
		// at 0x1000 reads "0x00001000 + 16", the distance in decimal.
		const std::string symbol = symbols == Symbols::None || isOwn ? "" : SymbolAt(image, frame);
		const auto start = fmt::format("{:<2} {:<30} {:#010x} ", number, name, frame);
		if (!symbol.empty()) return start + symbol + "\n";
		return start + fmt::format("{:#010x} + {}\n", image.start, frame - image.start);
	}

	// Remembers a frame of the stack that crashed.
	void Note(int number, std::uint64_t frame) {
		const CrashImage* image = record.ImageAt(frame);
		if (!image) return;
		report.stack += FrameLine(number, frame, *image);
		// Distances from the image's start don't depend on where it was loaded, so the digest made
		// from them recognises a crash across runs. They are joined without a separator: 16 and
		// 256 give "16256".
		report.offsets += std::to_string(frame - image->start);
		if (std::ranges::find(report.images, NameOf(*image)) == report.images.end())
			report.images.push_back(NameOf(*image));
	}

	const CrashRecord& record;
	const CrashContext& context;
	const Facts& facts;
	const Symbols symbols;
	CrashReport report;
};

} // namespace

CrashReport MakeCrashReport(
	const CrashRecord& record, const CrashContext& context, const Facts& facts, Symbols symbols) {
	return Writer(record, context, facts, symbols).Write();
}

} // namespace analytics
