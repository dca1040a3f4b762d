#include "platform/crash.h"
#include "platform/fake.h"

#include <csignal>
#include <cstdlib>
#include <gtest/gtest.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {

// Lets a child process crash under capture; its exit signal and what the next start finds.
std::pair<int, std::optional<CrashRecord>> Crash(const std::function<void()>& crash) {
	FakePlatform platform;
	const pid_t child = fork();
	if (child == 0) {
		const rlimit noCore{0, 0};
		setrlimit(RLIMIT_CORE, &noCore);
		for (const int signal : {SIGSEGV, SIGABRT}) std::signal(signal, SIG_DFL); // not a sanitizer's
		const SignalStack stack;
		CrashCapture capture(platform.folders.sdk);
		Thread("installer",
			[&] { // whoever does it, all threads are watched
				if (!capture.Install()) _exit(1);
			})
			.Join();
		capture.SetContext("user 7");
		crash();
		_exit(2);
	}
	int status = 0;
	waitpid(child, &status, 0);
	CrashCapture next(platform.folders.sdk);
	for (int i = 0; i < 2; ++i) { // also for who comes second
		EXPECT_TRUE(next.Install());
		EXPECT_TRUE(next.Uninstall());
	}
	return {WIFSIGNALED(status) ? WTERMSIG(status) : 0, *next.last.Get()};
}

[[gnu::noinline]] void WriteToNowhere() {
	int* volatile nowhere = reinterpret_cast<int*>(16);
	*nowhere = 1;
}

[[gnu::noinline]] int Overflow(volatile char* above) {
	volatile char room[4096];
	room[0] = *above;
	return room[0] == 1 ? 0 : Overflow(room) + room[0];
}

[[gnu::noinline]] void ThrowUncaught() { throw std::runtime_error("no such card: 100 %"); }

bool Contains(const std::vector<std::uint64_t>& frames, void (*function)()) {
	const auto start = reinterpret_cast<std::uint64_t>(function);
	return std::ranges::any_of(
		frames, [&](std::uint64_t frame) { return frame >= start && frame < start + 200; });
}

} // namespace

TEST(CrashCapture, RecordsAFaultAndEveryThread) {
	const auto [signal, record] = Crash([] {
		std::atomic<bool> runs = false;
		const Thread waiting("patient one", [&] {
			runs = true;
			pause();
		});
		while (!runs) {}
		WriteToNowhere();
	});
	EXPECT_EQ(signal, SIGSEGV);
	ASSERT_TRUE(record);
	EXPECT_EQ(record->context, "user 7");
	EXPECT_EQ(record->entries, 1);
	EXPECT_EQ(record->signal, SIGSEGV);
	EXPECT_EQ(record->code, SEGV_MAPERR);
	EXPECT_EQ(record->address, 16u);
	EXPECT_NEAR(record->time, Clock().Now(), 10);
	ASSERT_EQ(record->threads.size(), 2u);
	EXPECT_EQ(record->threads[0].id, record->thread);
	EXPECT_TRUE(Contains({record->threads[0].frames.at(0)}, WriteToNowhere));
	EXPECT_EQ(record->threads[1].name, "patient one");
	EXPECT_GT(record->threads[1].frames.size(), 2u);

	const std::string program = std::filesystem::read_symlink("/proc/self/exe");
	const auto image = std::ranges::find(record->images, program, &CrashImage::path);
	ASSERT_NE(image, record->images.end());
	EXPECT_NE(image->buildId, std::string(32, '0'));
	const std::uint64_t frame = record->threads[0].frames[0];
	EXPECT_TRUE(frame >= image->start && frame < image->start + image->size);
	EXPECT_NE(record->ImageAt(record->threads[1].frames[0])->path, program); // it was in pause()
}

TEST(CrashCapture, RecordsExceptionsThatNobodyCaught) {
	// On a thread: around a test's own thread the test library catches everything.
	const auto [signal, record] = Crash([] { Thread("thrower", ThrowUncaught).Join(); });
	EXPECT_EQ(signal, SIGABRT);
	ASSERT_TRUE(record);
	EXPECT_EQ(record->signal, SIGABRT);
	EXPECT_EQ(record->exceptionType, "std::runtime_error");
	EXPECT_EQ(record->exceptionText, "no such card: 100 %");
	EXPECT_TRUE(Contains(record->exceptionFrames, ThrowUncaught));
}

TEST(CrashCapture, SurvivesWhatBreaksOrdinaryHandlers) {
	const struct {
		const char* what;
		int signal;
		std::function<void()> crash;
	} cases[] = {
		{"stack overflow", SIGSEGV,
			[] {
				char bottom = 0;
				Overflow(&bottom);
			}},
		{"stack overflow on a thread", SIGSEGV,
			[] {
				Thread("deep", [] {
					char bottom = 0;
					Overflow(&bottom);
				}).Join();
			}},
		{"call to nowhere", SIGSEGV,
			[] {
				void (*volatile nowhere)() = nullptr;
				nowhere();
			}},
#ifndef __SANITIZE_ADDRESS__
		{"bad free", SIGABRT,
			[] {
				char text[64] = "";
				std::free(std::launder(text + 16));
			}},
#endif
	};
	for (const auto& [what, expected, crash] : cases) {
		const auto [signal, record] = Crash(crash);
		EXPECT_EQ(signal, expected) << what;
		ASSERT_TRUE(record) << what;
		EXPECT_EQ(record->signal, expected) << what;
		EXPECT_GE(record->threads.at(0).frames.size(), 2u) << what;
	}
}

TEST(CrashCapture, IsQuietWithoutACrash) {
	FakePlatform platform;
	for (int run = 0; run < 2; ++run) {
		CrashCapture capture(platform.folders.sdk);
		EXPECT_TRUE(capture.Install());
		EXPECT_FALSE(CrashCapture(platform.folders.sdk).Install());
		EXPECT_FALSE(*capture.last.Get());
	}
}
