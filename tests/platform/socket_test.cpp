#include "platform/socket.h"

#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <sys/socket.h>
#include <thread>
#include <unistd.h>

TEST(Socket, TalksToAPeerWithinItsTime) {
	const int listener = ::socket(AF_INET, SOCK_STREAM, 0);
	sockaddr_in address{};
	address.sin_family = AF_INET;
	address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
	socklen_t size = sizeof address;
	bind(listener, reinterpret_cast<sockaddr*>(&address), size);
	getsockname(listener, reinterpret_cast<sockaddr*>(&address), &size);
	listen(listener, 1);
	const std::uint16_t port = ntohs(address.sin_port);
	std::thread peer([&] {
		const int client = accept(listener, nullptr, nullptr);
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
	close(listener);
	EXPECT_TRUE(socket.Receive(4, 1).empty());
	EXPECT_EQ(socket.error, 0);
	socket.Send(AsBytes("x"), 1);
	EXPECT_FALSE(socket.Send(AsBytes(std::string(1 << 20, 'x')), 1)); // and no signal ends the program

	EXPECT_FALSE(socket.Connect("127.0.0.1", port, 1));
	EXPECT_EQ(socket.error, ECONNREFUSED);
	EXPECT_FALSE(socket.Connect("host", port, 1));
}
