/*
 * Install opens the record file and hooks the fatal signals and the terminate handler. When one of
 * the signals strikes, the first thread to arrive writes the facts as lines with hexadecimal
 * numbers, stops the other threads to get their stacks, puts the previous handlers back and raises
 * the signal again. All of this works on one static state, since a signal handler is handed no
 * object. The next run's Install reads the file before it empties it.
 */
#include "platform/crash.h"
#include "platform/kept_file.h"
#include "platform/log.h"
#include "platform/text.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <csignal>
#include <cstring>
#include <ctime>
#include <cxxabi.h>
#include <dirent.h>
#include <exception>
#include <execinfo.h>
#include <fcntl.h>
#include <fmt/format.h>
#include <memory>
#include <mutex>
#include <sys/syscall.h>
#include <sys/uio.h>
#include <ucontext.h>
#include <unistd.h>

// Everything up to the terminate handler may run inside a signal handler: system calls and memory that is
// already there, nothing else.

namespace {

constexpr std::array crashSignals = {SIGABRT, SIGBUS, SIGFPE, SIGILL, SIGSEGV, SIGTRAP};
// Sizes of static arrays, since a handler can't allocate; frames and threads beyond them are left
// out.
constexpr int maxFrames = 64, maxThreads = 128;
constexpr int secondsToWrite = 5, msToStopOthers = 200;

struct Stack {
	std::array<void*, maxFrames> frames{};
	int count = 0;
	void Take() { count = backtrace(frames.data(), maxFrames); }
};

// A slot through which two threads talk: the crashing one sets the id and sends the signal, the
// stopped one fills the stack and then sets isTaken. The stack may be read only after that.
struct OtherThread {
	std::atomic<int> id = 0;
	std::atomic<bool> isTaken = false;
	Stack stack;
};

struct {
	bool isInstalled = false;
	int file = -1;
	std::array<struct sigaction, crashSignals.size()> previous;
	struct sigaction previousStop;
	std::terminate_handler previousTerminate = nullptr;

	// 0 until a thread crashes; whoever swaps in its id first writes the record.
	std::atomic<int> crashedThread = 0;
	std::atomic<int> entries = 0;
	// Releases the threads that wait in OnStop and OnCrash.
	std::atomic<bool> isOver = false;
	Stack own;
	std::array<OtherThread, maxThreads> others;
	int otherCount = 0;
} state;

// A function because SIGRTMAX is no constant; the C library works it out at run time.
int StopSignal() { return SIGRTMAX - 3; }

void Pause() {
	const timespec millisecond{0, 1'000'000};
	nanosleep(&millisecond, nullptr);
}

// Collects output in a buffer inside the object, so it needs no heap. The destructor flushes, so a
// temporary Writer has written everything by the end of its statement.
class Writer {
public:
	~Writer() { Flush(); }
	Writer& operator<<(const char* text) {
		while (*text) Put(*text++);
		return *this;
	}
	// Hexadecimal without leading zeros: for 0x1f0 digits grows to 3, as 0x1f0 >> 12 is 0, and
	// "1f0" comes out. 0 still gives one digit.
	Writer& operator<<(std::uint64_t number) {
		int digits = 1;
		while (digits < 16 && number >> 4 * digits) ++digits;
		while (digits-- > 0) Put("0123456789abcdef"[number >> 4 * digits & 15]);
		return *this;
	}
	Writer& operator<<(const Stack& stack) {
		for (int i = 0; i < stack.count; ++i)
			*this << " " << reinterpret_cast<std::uint64_t>(stack.frames[i]);
		return *this;
	}
	void CopyFile(const char* path) {
		// The file's bytes pass through the same buffer, so what waits there must go out first.
		Flush();
		const int source = open(path, O_RDONLY | O_CLOEXEC);
		while (source >= 0 && (size = read(source, buffer, sizeof buffer)) > 0) Flush();
		// A failed read leaves -1 here, which the next Put would use as an index.
		size = 0;
		if (source >= 0) close(source);
	}

private:
	void Put(char c) {
		buffer[size++] = c;
		if (size == sizeof buffer) Flush();
	}
	void Flush() {
		if (size > 0 && write(state.file, buffer, std::size_t(size)) < 0) {} // there is nobody to tell
		size = 0;
	}
	char buffer[1024];
	ssize_t size = 0;
};

#if defined(__x86_64__)
constexpr struct {
	const char* name;
	int place;
} registers[] = {{"rax", REG_RAX}, {"rbx", REG_RBX}, {"rcx", REG_RCX}, {"rdx", REG_RDX}, {"rdi", REG_RDI},
	{"rsi", REG_RSI}, {"rbp", REG_RBP}, {"rsp", REG_RSP}, {"r8", REG_R8}, {"r9", REG_R9}, {"r10", REG_R10},
	{"r11", REG_R11}, {"r12", REG_R12}, {"r13", REG_R13}, {"r14", REG_R14}, {"r15", REG_R15},
	{"rip", REG_RIP}, {"efl", REG_EFL}};

void WriteRegisters(Writer& out, const ucontext_t& context) {
	out << "registers";
	for (const auto& [name, place] : registers)
		out << " " << name << " " << std::uint64_t(context.uc_mcontext.gregs[place]);
	out << "\n";
}

// Drops the handler's own frames. A call to nowhere leaves no frame to start from, only its return address.
void StartAt(const ucontext_t& context, Stack& stack) {
	const auto at = reinterpret_cast<void*>(context.uc_mcontext.gregs[REG_RIP]);
	const auto end = stack.frames.begin() + stack.count;
	const auto start = std::find(stack.frames.begin(), end, at);
	if (start != end) {
		// Frames {handler, trampoline, at, caller} become {at, caller} with a count of 2.
		std::copy(start, end, stack.frames.begin());
		stack.count = int(end - start);
		return;
	}
	stack.frames[0] = at;
	// Asks the kernel to read the top of the stack: a bad stack pointer then gives an error, where
	// reading it directly would fault again.
	const iovec to{&stack.frames[1], sizeof(void*)};
	const iovec from{reinterpret_cast<void*>(context.uc_mcontext.gregs[REG_RSP]), sizeof(void*)};
	stack.count = process_vm_readv(getpid(), &to, 1, &from, 1, 0) == sizeof(void*) ? 2 : 1;
}
#else
void WriteRegisters(Writer&, const ucontext_t&) {}
void StartAt(const ucontext_t&, Stack&) {}
#endif

// Runs in each thread that StopOthers signals. It finds its slot by thread id, leaves its stack
// there and stands still until the record is written. A thread without a slot returns at once.
void OnStop(int, siginfo_t*, void* context) {
	// The interrupted code may be about to look at errno, so it is put back at the end.
	const int error = errno, self = gettid();
	for (OtherThread& other : state.others) {
		if (other.id != self) continue;
		other.stack.Take();
		StartAt(*static_cast<const ucontext_t*>(context), other.stack);
		other.isTaken = true;
		while (!state.isOver) Pause();
	}
	errno = error;
}

// Lists the threads by the raw system call, because opendir would allocate. If the folder can't be
// opened, the first call fails and nobody is visited.
template <class Visit> void ForEachThread(Visit visit) {
	const int folder = open("/proc/self/task", O_RDONLY | O_DIRECTORY | O_CLOEXEC);
	alignas(dirent64) char buffer[4096];
	ssize_t size;
	while ((size = syscall(SYS_getdents64, folder, buffer, sizeof buffer)) > 0) {
		for (ssize_t place = 0; place < size;) {
			const auto* entry = reinterpret_cast<const dirent64*>(buffer + place);
			// Entries differ in length, so each tells where the next one starts.
			place += entry->d_reclen;
			int id = 0;
			for (const char* c = entry->d_name; *c >= '0' && *c <= '9'; ++c) id = id * 10 + *c - '0';
			// "." and ".." have no leading digits and stay 0.
			if (id != 0) visit(id);
		}
	}
	close(folder);
}

void StopOthers(int self) {
	ForEachThread([&](int id) {
		if (id == self || state.otherCount == maxThreads) return;
		// Must be set before the signal goes out, since OnStop looks for its own id.
		state.others[state.otherCount++].id = id;
		syscall(SYS_tgkill, getpid(), id, StopSignal());
	});
	const auto isStopped = [](const OtherThread& other) { return other.id == 0 || other.isTaken; };
	// Gives up after 200 pauses of a millisecond: a thread that blocks the signal would never
	// answer. It is then written without frames.
	for (int i = 0; i < msToStopOthers && !std::ranges::all_of(state.others, isStopped); ++i) Pause();
}

void WriteThread(Writer& out, int id, const Stack& stack) {
	char path[64] = "/proc/self/task/";
	char* end = path + std::strlen(path);
	char digits[12];
	int count = 0;
	// Digits come out last first: 407 is collected as 7, 0, 4 and then copied backwards.
	for (int rest = id; rest > 0; rest /= 10) digits[count++] = char('0' + rest % 10);
	while (count > 0) *end++ = digits[--count];
	std::strcpy(end, "/comm");

	out << "thread " << std::uint64_t(id) << stack << "\nname ";
	out.CopyFile(path); // ends its line
}

void WriteFacts(int self, const siginfo_t& info, const ucontext_t& context) {
	Writer out;
	timespec now;
	clock_gettime(CLOCK_REALTIME, &now);
	// Only a code above 0 comes from the kernel with a fault address; for a signal sent by a
	// process the same memory holds other fields, so 0 is written. A negative code such as -6 is
	// written as fffffffa, which the reader turns back.
	out << "signal " << std::uint64_t(info.si_signo) << " " << std::uint64_t(std::uint32_t(info.si_code))
		<< " " << (info.si_code > 0 ? reinterpret_cast<std::uint64_t>(info.si_addr) : 0) << "\n";
	out << "time " << std::uint64_t(now.tv_sec) << " " << std::uint64_t(now.tv_nsec) << "\n";
	out << "crashed " << std::uint64_t(self) << "\n";
	WriteRegisters(out, context);

	state.own.Take();
	StartAt(context, state.own);
	WriteThread(out, self, state.own);
	// If the handler crashed after stopping the others, they have their slots and still wait.
	if (state.otherCount == 0) StopOthers(self);
	for (int i = 0; i < state.otherCount; ++i) {
		static constexpr Stack none{};
		const OtherThread& other = state.others[std::size_t(i)];
		WriteThread(out, other.id, other.isTaken ? other.stack : none);
	}
	out << "maps\n";
	out.CopyFile("/proc/self/maps");
}

void RestoreSignals() {
	for (std::size_t i = 0; i < crashSignals.size(); ++i)
		sigaction(crashSignals[i], &state.previous[i], nullptr);
}

// The handler of all fatal signals. It may be entered again by its own thread when writing the
// record faults, and by other threads that crash meanwhile.
void OnCrash(int signal, siginfo_t* info, void* context) {
	const int self = gettid();
	int nobody = 0;
	// Passes for the first thread and for that same thread coming back, when nobody holds its own
	// id.
	if (!state.crashedThread.compare_exchange_strong(nobody, self) && nobody != self) {
		while (!state.isOver) Pause(); // another thread was first; returning repeats the fault
		return;
	}
	// With the default action the alarm ends the process, whatever handler was set before.
	std::signal(SIGALRM, SIG_DFL);
	alarm(secondsToWrite); // whatever hangs below

	const int entry = ++state.entries;
	// Begins with a line break because a try that crashed may have stopped in the middle of a
	// line.
	Writer() << "\nentry " << std::uint64_t(entry) << "\n";
	// The second entry tries once more after a fault in the first; from the third on only the
	// entry line is written, so a handler that keeps crashing comes to an end.
	if (entry <= 2) WriteFacts(self, *info, *static_cast<const ucontext_t*>(context));
	// Must come before isOver: the threads released by it repeat their fault and have to meet the
	// previous handlers.
	RestoreSignals();
	state.isOver = true;
	alarm(0);
	// SA_NODEFER left the signal unblocked, so the previous action takes effect right here.
	raise(signal);
}

// Runs where the exception was thrown, so its frames are still there.
void OnTerminate() {
	Stack stack;
	stack.Take();
	std::string type, text;
	// Null when terminate was called without an exception; both texts then stay empty.
	if (const std::type_info* thrown = abi::__cxa_current_exception_type()) {
		int status = 0;
		const std::unique_ptr<char, decltype(&std::free)> name(
			abi::__cxa_demangle(thrown->name(), nullptr, nullptr, &status), std::free);
		type = name ? name.get() : thrown->name();
		try {
			// Throws the current exception again, as only a catch clause can tell whether it has a
			// text.
			throw;
		} catch (const std::exception& exception) {
			text = exception.what();
		} catch (...) {}
	}
	// Escaped, so that spaces and line breaks in the text can't split the line that the reader
	// takes apart by words.
	Writer() << "exception " << PercentEscapeAll(type).c_str() << " " << PercentEscapeAll(text).c_str()
			 << "\nthrown" << stack << "\n";
	// Whichever of the two aborts raises SIGABRT, and OnCrash then adds its facts after these
	// lines.
	if (state.previousTerminate) state.previousTerminate();
	std::abort();
}

} // namespace

// Several parts of the game may want crashes captured, each on a thread of its own.
static std::mutex installing;

bool CrashCapture::Install() {
	const std::lock_guard lock(installing);
	if (state.isInstalled) {
		Log("Crashes are captured already");
		return false;
	}
	// Has to happen before the file is opened, which empties it.
	if (auto record = TakeLast()) last.Set(std::move(record));
	const std::filesystem::path file = folder / "crash";
	// Opened now, so that a crash needs only to write.
	state.file = open(file.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_APPEND | O_CLOEXEC, 0600);
	if (state.file < 0) {
		Log(fmt::format("Crashes can't be captured: {}: {}", file.string(), std::strerror(errno)));
		return false;
	}
	Stack().Take(); // loads the library that a handler must not load

	struct sigaction action {};
	// SA_ONSTACK lets a thread that has used up its stack still run the handler, on its signal
	// stack.
	action.sa_flags = SA_ONSTACK | SA_SIGINFO | SA_RESTART;
	action.sa_sigaction = OnStop;
	sigaction(StopSignal(), &action, &state.previousStop);
	action.sa_flags = SA_ONSTACK | SA_SIGINFO | SA_NODEFER; // a crash of the handler must reach it again
	action.sa_sigaction = OnCrash;
	for (std::size_t i = 0; i < crashSignals.size(); ++i)
		sigaction(crashSignals[i], &action, &state.previous[i]);
	state.previousTerminate = std::set_terminate(OnTerminate);
	return isWatching = state.isInstalled = true;
}

bool CrashCapture::Uninstall() {
	const std::lock_guard lock(installing);
	// Only the instance whose Install succeeded may undo it; the destructor of another one changes
	// nothing.
	if (!std::exchange(isWatching, false)) return false;
	std::set_terminate(state.previousTerminate);
	RestoreSignals();
	sigaction(StopSignal(), &state.previousStop, nullptr);
	// Closed after the handlers are gone, so that a crash in between still finds its file.
	close(std::exchange(state.file, -1));
	state.isInstalled = false;
	return true;
}

// Call it after Install: TakeLast joins the previous run's record with whatever context lies in
// the folder at that time.
void CrashCapture::SetContext(std::string_view text) {
	WriteKeptFile(folder / "crash-context", AsBytes(text));
}

std::optional<CrashRecord> CrashCapture::TakeLast() const {
	const auto text = ReadTextFile(folder / "crash");
	// A run that didn't crash leaves the empty file that Install created.
	if (!text || text->empty()) return {};
	CrashRecord record = ReadCrashRecord(*text);
	record.context = AsText(ReadKeptFile(folder / "crash-context").value_or(Bytes()));
	return record;
}
