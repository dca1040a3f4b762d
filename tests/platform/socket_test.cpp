/*
 * Talks to a thread on this machine that echoes four bytes in two halves, then waits for one more
 * byte and closes. An empty Receive has two meanings, told apart by the error: ETIMEDOUT for
 * silence, 0 for a proper end.
 */
#include "platform/socket.h"
#include "tests/loopback_listener.h"

#include <gtest/gtest.h>
#include <optional>
#include <thread>

TEST(Socket, TalksToAPeerWithinItsTime) {
	std::optional<LoopbackListener> listener(std::in_place);
	const std::uint16_t port = listener->port;
	std::thread peer([&] {
		const int client = listener->Accept();
		char request[4];
		EXPECT_EQ(recv(client, request, 4, MSG_WAITALL), 4);
		send(client, request, 2, 0);
		std::this_thread::sleep_for(std::chrono::milliseconds(20));
		send(client, request + 2, 2, 0);
		recv(client, request, 1, 0);
		close(client);
	});

	Socket socket;
	ASSERT_TRUE(socket.Connect("127.0.0.1", port, 1));
	EXPECT_TRUE(socket.Send(AsBytes("ping"), 1));
	EXPECT_EQ(socket.ReceiveAll(4, 1), ToBytes("ping"));
	EXPECT_TRUE(socket.Receive(4, 0.01).empty());
	EXPECT_EQ(socket.error, ETIMEDOUT);
	EXPECT_TRUE(socket.Send(AsBytes("x"), 1));
	peer.join();
	listener.reset();
	EXPECT_TRUE(socket.Receive(4, 1).empty());
	EXPECT_EQ(socket.error, 0);
	// The peer has closed, so this byte may still be accepted; its rejection makes the large send
	// after it fail.
	socket.Send(AsBytes("x"), 1);
	EXPECT_FALSE(socket.Send(AsBytes(std::string(1 << 20, 'x')), 1)); // and no signal ends the program

	EXPECT_FALSE(socket.Connect("127.0.0.1", port, 1));
	EXPECT_EQ(socket.error, ECONNREFUSED);
	EXPECT_FALSE(socket.Connect("host", port, 1));
}
