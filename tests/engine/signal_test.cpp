/*
 * Tests a signal that calls its handlers in the order they connected, and what happens when
 * handlers change that list or end objects while it is being raised. Disconnecting, connecting and
 * clearing count from the next raise, whereas the death of a connection object counts at once.
 * Connections are kept in variables because a handler lives no longer than its connection.
 */
#include "engine/signal.h"

#include <gtest/gtest.h>
#include <optional>

TEST(Signal, CallsInOrderAndLetsHandlersChangeArguments) {
	Signal<int&> damage;
	// Without a handler Raise returns false.
	EXPECT_FALSE(damage.Raise(*std::make_unique<int>(1)));

	const auto twice = damage.Connect([](int& value) { value *= 2; });
	const auto broken = damage.Connect([](int&) { throw std::runtime_error("no target"); });
	const auto less = damage.Connect([](int& value) { value -= 3; });
	int value = 10;
	EXPECT_TRUE(damage.Raise(value));
	// 10 is doubled to 20, and 3 are taken away. The throwing handler between them stops neither.
	EXPECT_EQ(value, 17);
}

TEST(Signal, ChangesCountFromTheNextRaise) {
	Signal<> clicked;
	std::string calls;
	Connection last, added;
	const auto first = clicked.Connect([&] {
		calls += "first ";
		// The last handler is still called in this raise, though it is already disconnected.
		last.Disconnect();
		// Connects once only, as the text is longer the next time. The new handler then has its
		// turn for the first time.
		if (calls == "first ") added = clicked.Connect([&] { calls += "added "; });
	});
	last = clicked.Connect([&] { calls += "last "; });
	clicked.Raise();
	EXPECT_EQ(calls, "first last ");
	clicked.Raise();
	EXPECT_EQ(calls, "first last first added ");

	const auto closing = clicked.Connect([&] { clicked.Clear(); });
	const auto after = clicked.Connect([&] { calls = "still called"; });
	clicked.Raise();
	EXPECT_EQ(calls, "still called");
	// The handler that cleared the signal let the ones behind it finish; only now is nobody left.
	EXPECT_FALSE(clicked.Raise());
}

TEST(Signal, DeathOfAConnectionCountsAtOnce) {
	Signal<> frame;
	std::optional<Connection> victim;
	int calls = 0;
	const auto killer = frame.Connect([&] {
		if (victim) victim->Disconnect(); // doesn't spare it from dying in the same raise
		victim.reset();
	});
	victim = frame.Connect([&] { ++calls; });
	frame.Raise();
	EXPECT_EQ(calls, 0);

	// A handler may end itself and even the signal that calls it.
	auto signal = std::make_unique<Signal<>>();
	auto own = std::make_shared<Connection>();
	*own = signal->Connect([&, name = std::string("a text too long to be kept inside the object")] {
		*own = {};
		// The connection and the signal are both gone now, yet the captured name is read in the
		// next statement. The running handler has to be kept until it returns.
		signal.reset();
		calls = int(name.size());
	});
	signal->Raise();
	EXPECT_EQ(calls, 44);
}
