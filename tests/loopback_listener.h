/*
 * Opens a TCP socket on the loopback address for as long as the object lives, so a test can accept
 * connections without agreeing on a port beforehand.
 */
#pragma once

#include <arpa/inet.h>
#include <cstdint>
#include <sys/socket.h>
#include <unistd.h>

// Takes connections on a free port of this machine.
struct LoopbackListener {
	LoopbackListener() {
		sockaddr_in address{};
		address.sin_family = AF_INET;
		address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
		socklen_t size = sizeof address;
		bind(socket, reinterpret_cast<sockaddr*>(&address), size);
		// The bind asked for port 0, so the system chose one; this call reads back which.
		getsockname(socket, reinterpret_cast<sockaddr*>(&address), &size);
		listen(socket, 16);
		port = ntohs(address.sin_port);
	}
	~LoopbackListener() { close(socket); }
	LoopbackListener(const LoopbackListener&) = delete;

	int Accept() const { return accept(socket, nullptr, nullptr); } // below 0 after Stop
	void Stop() const { shutdown(socket, SHUT_RDWR); }

	// Initialised before the constructor body runs, which already binds it.
	const int socket = ::socket(AF_INET, SOCK_STREAM, 0);
	std::uint16_t port = 0;
};
