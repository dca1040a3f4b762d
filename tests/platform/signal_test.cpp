/*
 * Checks what a raise does when its handlers connect, disconnect, destroy or throw while it runs.
 * Raise works on the handlers that were there at its start, in order of connection, and an
 * exception in one neither stops the others nor reaches the caller.
 */
#include "platform/signal.h"

#include <gtest/gtest.h>
#include <stdexcept>
#include <string>

TEST(Signal, RaisesOverASnapshotInOrder) {
	Signal<std::string&> signal;
	std::string text;
	EXPECT_FALSE(signal.Raise(text));

	Connection late, disconnected, destroyed;
	const Connection first = signal.Connect([&](std::string& out) {
		out += "a";
		if (text.size() == 1) late = signal.Connect([](std::string& out) { out += "z"; });
		disconnected.Disconnect(); // still called in this raise
		destroyed = {};            // not called any more
	});
	const Connection failing = signal.Connect([](std::string&) { throw std::runtime_error("expected"); });
	disconnected = signal.Connect([](std::string& out) { out += "b"; });
	destroyed = signal.Connect([](std::string& out) { out += "c"; });

	EXPECT_TRUE(signal.Raise(text));
	EXPECT_EQ(text, "ab");
	// The late handler missed the first raise and joins this one, after "a". The text has three
	// letters by then, so no second one is connected.
	signal.Raise(text);
	EXPECT_EQ(text, "abaz");
}

TEST(Signal, DiesInsideItsOwnRaise) {
	auto signal = std::make_unique<Signal<>>();
	int calls = 0;
	// The raise must finish its snapshot without touching the signal, which is gone after this
	// handler.
	const Connection first = signal->Connect([&] { signal.reset(); });
	const Connection second = signal->Connect([&] { ++calls; });
	signal->Raise();
	EXPECT_EQ(calls, 1);
}

TEST(Signal, ADisconnectedHandlerThatDiesInTheSameRaiseIsNotCalled) {
	Signal<> signal;
	int calls = 0;
	Connection second;
	const Connection first = signal.Connect([&] {
		second.Disconnect();
		second = {};
	});
	second = signal.Connect([&] { ++calls; });
	signal.Raise();
	EXPECT_EQ(calls, 0);
}
