#include "platform/fake.h"
#include "platform/thread_pool.h"
#include "platform/work_thread.h"

#include <atomic>
#include <future>
#include <gtest/gtest.h>
#include <stdexcept>

TEST(Loop, PostsRunInOrderInTheNextTurn) {
	FakePlatform platform;
	std::string calls;
	platform.loop.Post([&] {
		calls += "a";
		platform.loop.Post([&] { calls += "c"; });
	});
	platform.loop.Post([] { throw std::runtime_error("expected"); });
	platform.loop.Post([&] { calls += "b"; });
	EXPECT_EQ(calls, "");
	platform.loop.Turn();
	EXPECT_EQ(calls, "ab");
	platform.loop.Turn();
	EXPECT_EQ(calls, "abc");
}

TEST(Loop, TimersFireWhenDueAndNeverAfterTheirEnd) {
	FakePlatform platform;
	std::string calls;
	const Timer second = platform.loop.After(2, [&] { calls += "b"; });
	const Timer first = platform.loop.After(1, [&] { calls += "a"; });
	Timer victim;
	const Timer killer = platform.loop.After(3, [&] { victim = {}; });
	victim = platform.loop.After(3, [&] { calls += "x"; });
	{
		const Timer forgotten = platform.loop.After(0.5, [&] { calls += "y"; });
	}
	Timer repeated = platform.loop.Every(1.5, [&] {
		calls += "r";
		if (calls.size() > 5) repeated = {}; // ends itself
	});
	platform.Advance(3);
	EXPECT_EQ(calls, "arbr");

	platform.clock.steady += 100; // a long sleep: late repetitions fire once
	platform.loop.Turn();
	EXPECT_EQ(calls, "arbrr");
	platform.Advance(10);
	EXPECT_EQ(calls, "arbrrr");
}

TEST(WorkThread, RunsWhatItIsToldToTheEnd) {
	const Clock clock;
	WorkThread thread(clock, nullptr);
	std::string calls;
	thread.Post([&] { calls += thread.loop.IsCurrent() ? "own " : "other "; });
	thread.Start("test");
	std::promise<void> timed;
	const Timer timer = thread.loop.After(0.01, [&] { timed.set_value(); });
	timed.get_future().wait();
	thread.Post([&] { calls += "late "; });
	thread.Stop([&] { calls += "last"; });
	thread.Post([&] { calls += "never"; });
	EXPECT_EQ(calls, "own late last");
	EXPECT_FALSE(thread.loop.IsCurrent());
}

TEST(WorkThread, LeavesUndoneWhatWouldHoldUpTheEnd) {
	const Clock clock;
	WorkThread thread(clock, nullptr);
	thread.Start("test");
	int done = 0;
	bool isOver = false;
	for (int i = 0; i < 100; ++i) {
		thread.Post([&] {
			std::this_thread::sleep_for(std::chrono::milliseconds(100));
			++done;
		});
	}
	thread.Stop([&] { isOver = true; });
	EXPECT_LT(done, 50);
	EXPECT_TRUE(isOver);
}

TEST(Clock, FollowsTheLocalCalendar) {
	FakePlatform platform;
	const char* before = getenv("TZ");
	const std::string zone = before ? before : "";
	setenv("TZ", "Europe/Berlin", 1);
	tzset();
	platform.clock.now = 1382824800; // 27 October 2013, 00:00, a day of 25 hours
	EXPECT_EQ(platform.clock.LocalDay(), "2013-10-27");
	EXPECT_EQ(platform.clock.NextMidnight() - platform.clock.now, 25 * 3600);
	EXPECT_EQ(platform.clock.UtcOffset(), 2 * 3600);
	before ? setenv("TZ", zone.c_str(), 1) : unsetenv("TZ");
	tzset();
}

struct Slow : Operation {
	explicit Slow(std::string& calls) : calls(calls) {}
	void Start() override { calls += "s"; }
	void OnCancel() override {
		calls += "c";
		Finish();
	}
	std::string& calls;
};

TEST(Queue, KeepsItsWidthAndItsOrder) {
	FakePlatform platform;
	std::string calls;
	Queue queue(platform.workers, 1);
	const auto slow = std::make_shared<Slow>(calls), never = std::make_shared<Slow>(calls);
	queue.Add(slow);
	queue.Add([&] { calls += "l"; }, Priority::Low);
	queue.Add([&] { calls += "n"; });
	queue.Add(
		[&] {
			calls += "h";
			throw 42; // frees its slot
		},
		Priority::High);
	queue.Add(never, Priority::High);
	platform.workers.RunAll();
	EXPECT_EQ(calls, "s");
	EXPECT_EQ(queue.Count(), 5);

	never->Cancel();
	slow->Finish();
	platform.workers.RunAll();
	EXPECT_EQ(calls, "shnl");
	EXPECT_EQ(queue.Count(), 0);

	calls.clear();
	queue.Add(std::make_shared<Slow>(calls));
	platform.workers.RunAll();
	queue.Add([&] { calls += "x"; });
	queue.CancelAll();
	platform.workers.RunAll();
	EXPECT_EQ(calls, "sc");
	EXPECT_EQ(queue.Count(), 0);
}

TEST(ThreadPool, RunsBlockingJobsSideBySide) {
	const Clock clock;
	ThreadPool pool(clock);
	std::promise<void> first, second, both, late;
	pool.Run([&] { late.set_value(); }, 0.02);
	pool.Run([&] {
		first.set_value();
		second.get_future().wait();
		both.set_value();
	});
	first.get_future().wait();
	pool.Run([&] { second.set_value(); });
	both.get_future().wait();
	late.get_future().wait();
	pool.Run([] { ADD_FAILURE() << "starts after the end"; }, 60);
}
