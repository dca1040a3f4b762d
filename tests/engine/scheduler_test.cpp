/*
 * Tests the scheduler that resumes coroutines, delayed and repeated calls in game time. A host
 * writes into its log as its sequences go on, and the tests advance the clock frame by frame and
 * compare the log. Starting a sequence runs it up to its first wait at once; after that it moves
 * only when the clock does. The later tests end hosts, sequences and the scheduler itself in
 * awkward orders.
 */
#include "engine/scheduler.h"

#include <gtest/gtest.h>

namespace {

// So that one second is 35 frames.
constexpr float frame = 1 / 35.0f;

// Lives on the stack in most tests. Where a sequence has to keep it alive it is made as a shared
// pointer, which the base class makes possible.
struct Player : CoroutineHost, std::enable_shared_from_this<Player> {
	using CoroutineHost::CoroutineHost;
	std::string log;
	Routine running;

	Coroutine Say(std::string word, float pause) {
		log += word + "(";
		co_await Seconds(pause);
		log += word + ")";
	}
	Coroutine Nested() {
		co_await Say("in", 0);
		log += "out";
		co_await Fail();
		log += "never";
	}
	Coroutine Fail() {
		co_await NextFrame();
		throw std::runtime_error("no card");
	}
	Coroutine StopItself() {
		// The first wait is needed: running gets its value only when StartCoroutine has returned.
		co_await NextFrame();
		Stop(running);
		log += "goes on";
		// A local with memory of its own, in use when the stopped sequence is taken down at its
		// next wait.
		const std::string text = log;
		co_await NextFrame();
		log += "never";
	}
	Coroutine AtFrameEnd() {
		co_await EndOfFrame();
		log += "end";
		co_await EndOfFrame();
		log += "again";
	}
	Coroutine Deep(int depth) {
		if (depth > 0) co_await Deep(depth - 1);
	}
	// No round waits, so they all run within the first step. Finished inner sequences must return
	// without piling up on the stack, or 100,000 of them would overflow it.
	Coroutine Many(int times) {
		for (int i = 0; i < times; ++i) co_await Deep(0);
		log += "done";
	}
};

// Gives up after 1000 frames, so a wait that doesn't end fails its test and doesn't hang it.
int FramesUntil(Scheduler& time, const std::function<bool()>& done) {
	int frames = 0;
	for (; !done() && frames < 1000; ++frames) time.Advance(frame);
	return frames;
}

} // namespace

TEST(Scheduler, WaitsInGameTime) {
	Scheduler time;
	Player player(time);
	player.StartCoroutine(player.Say("a", 1));
	EXPECT_EQ(player.log, "a("); // the first step runs at once
	EXPECT_EQ(FramesUntil(time, [&] { return player.log == "a(a)"; }), 35);

	// A wait begun late in the game's life is as long as the first.
	for (int i = 0; i < 200'000; ++i) time.Advance(frame);
	player.log.clear();
	// About 95 minutes of game time have gone by. Single precision would be coarse enough here to
	// shift a wait by a frame.
	player.StartCoroutine(player.Say("a", 1));
	EXPECT_EQ(FramesUntil(time, [&] { return player.log == "a(a)"; }), 35);

	time.scale = 0;
	player.log.clear();
	player.StartCoroutine(player.Say("none", 0));
	player.StartCoroutine(player.Say("b", 0.01f));
	time.Advance(frame);
	time.Advance(frame);
	// With time standing still, a wait of 0 ends with the next frame, but one of 0.01 seconds does
	// not.
	EXPECT_EQ(player.log, "none(b(none)");
	time.scale = 3;
	time.Advance(frame);
	EXPECT_EQ(player.log, "none(b(none)b)");
	EXPECT_FLOAT_EQ(time.Delta(), 3 * frame);
}

TEST(Scheduler, AWaitBegunBeforeTheCoroutinesRunLastsToTheNextFrame) {
	Scheduler time;
	Player player(time);
	// Begin, Run and End are the parts of a frame that Advance does in one. What starts between
	// Begin and Run isn't resumed by that Run, even without a delay.
	time.Begin(frame);
	player.StartCoroutine(player.Say("a", 0));
	player.After(0, [&] { player.log += "call"; });
	player.StartCoroutine(player.AtFrameEnd());
	time.Run();
	EXPECT_EQ(player.log, "a(");
	time.End();
	EXPECT_EQ(player.log, "a(end");
	time.Advance(frame);
	// The second EndOfFrame was begun at the end of the last frame and so waits for the end of
	// this one, after the other two.
	EXPECT_EQ(player.log, "a(enda)callagain");
}

TEST(Scheduler, DueSequencesResumeInStartOrder) {
	Scheduler time;
	Player one(time), two(time);
	std::string order;
	for (const float delay : {0.1f, 0.05f, 0.0f}) {
		one.After(delay, [&, delay] { order += std::to_string(int(delay * 100)) + " "; });
	}
	// Far enough for all three to be due together. They run as they were started and not by their
	// due times.
	time.Advance(0.2f);
	EXPECT_EQ(order, "10 5 0 ");
}

TEST(Scheduler, AwaitedSequencesAreOneWithTheirCaller) {
	Scheduler time;
	Player player(time);
	auto routine = player.StartCoroutine(player.Nested());
	time.Advance(frame);
	// The wait of 0 ends in this frame, and Nested goes on at once, up to the wait inside Fail.
	EXPECT_EQ(player.log, "in(in)out");
	time.Advance(frame); // the inner one fails, and the outer with it
	time.Advance(frame);
	EXPECT_EQ(player.log, "in(in)out");

	player.log.clear();
	routine = player.StartCoroutine(player.Nested());
	// Stops the inner sequence it is waiting for as well, so "in)" doesn't come.
	player.Stop(routine);
	time.Advance(frame);
	EXPECT_EQ(player.log, "in(");

	player.log.clear();
	player.StartCoroutine(player.Many(100'000));
	EXPECT_EQ(player.log, "done");
	// A thousand sequences awaiting one another, none of which has to wait.
	player.StartCoroutine(player.Deep(1000));
}

TEST(Scheduler, StopsWhatRunsAtItsNextWait) {
	Scheduler time;
	Player player(time);
	player.running = player.StartCoroutine(player.StopItself());
	for (int i = 0; i < 3; ++i) time.Advance(frame);
	EXPECT_EQ(player.log, "goes on");

	// All of a host's sequences, but not its delayed calls.
	player.log.clear();
	player.StartCoroutine(player.Say("a", 0));
	player.After(0, [&] { player.log += "call"; });
	player.StopCoroutines();
	time.Advance(frame);
	EXPECT_EQ(player.log, "a(call");
}

TEST(Scheduler, RepeatsAtMostOncePerFrame) {
	Scheduler time;
	Player player(time);
	int fast = 0, slow = 0;
	// The interval fits into a frame many times over, but the call comes once a frame.
	auto repeated = player.Every(0, 0.001f, [&] { ++fast; });
	player.Every(1, 0.5f, [&] {
		++slow;
		if (slow == 2) throw std::runtime_error("a failing call is repeated all the same");
	});
	for (int i = 0; i < 70; ++i) time.Advance(frame);
	EXPECT_EQ(fast, 70);
	// Due at 1, 1.5 and 2 seconds, and 70 frames are 2 seconds. The second one throws, and the
	// third comes nonetheless.
	EXPECT_EQ(slow, 3);
	player.Stop(repeated);
	time.Advance(frame);
	EXPECT_EQ(fast, 70);
}

TEST(Scheduler, HostsMayDieInTheirOwnSequence) {
	Scheduler time;
	auto host = std::make_unique<Player>(time);
	std::string log;
	// Reads its captured text after its host has gone, so the scheduler must keep the function
	// until it returns. The text is long so that it has memory of its own, which would be freed
	// with the function.
	host->After(0, [&, text = std::string("a text too long to be kept inside the object")] {
		host.reset();
		log = text;
	});
	host->StartCoroutine(host->Say("a", 0));
	time.Advance(frame);
	time.Advance(frame);
	EXPECT_EQ(log.size(), 44u);
}

TEST(Scheduler, KeepsTheObjectOfASequenceThatAnotherHostRuns) {
	Scheduler time;
	Player keeper(time);
	auto skill = std::make_shared<Player>(time);
	const std::weak_ptr<Player> watched = skill;
	keeper.StartCoroutine(skill->Say("a", 1));
	skill.reset();
	time.Advance(0.5f);
	// Only the waiting sequence holds the object now. It lets go as it ends, at one full second.
	EXPECT_FALSE(watched.expired());
	time.Advance(0.5f);
	EXPECT_TRUE(watched.expired());

	// On its own host it doesn't, or neither would ever end.
	auto alone = std::make_shared<Player>(time);
	const std::weak_ptr<Player> own = alone;
	alone->StartCoroutine(alone->Nested());
	alone.reset();
	EXPECT_TRUE(own.expired());
}

TEST(Scheduler, MayEndBeforeItsHosts) {
	auto time = std::make_unique<Scheduler>();
	Player player(*time);
	player.StartCoroutine(player.Say("a", 1));
	time.reset();
	// The host outlives its scheduler: neither this call nor its destructor may reach for the
	// clock.
	player.StopCoroutines();
	EXPECT_EQ(player.log, "a(");
}

TEST(Scheduler, AClockWithinAnotherFollowsItAtItsOwnPace) {
	Scheduler time;
	const auto outer = time.MakeInner(), inner = outer->MakeInner();
	std::string calls;
	Player host(*inner);
	outer->scale = 2;
	inner->scale = 0.5f;
	host.After(1, [&] { calls += "a"; });
	// Twice as fast within half as fast is the outermost pace again, so a second takes the usual
	// 35 frames.
	EXPECT_EQ(FramesUntil(time, [&] { return calls == "a"; }), 35);
	outer->paused = true;
	time.Advance(5);
	// Pausing the outer clock holds the inner one too, which stays at the moment of the call.
	EXPECT_FLOAT_EQ(inner->Now(), 1);
	EXPECT_TRUE(inner->IsWithin(time));
	EXPECT_FALSE(outer->IsWithin(*inner));
}
