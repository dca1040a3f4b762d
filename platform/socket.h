#pragma once

#include "platform/basics.h"

#include <atomic>
#include <cstdint>
#include <string>

// A TCP connection over IPv4, for workers: everything waits, but never longer than told. Closes when it dies.
class Socket {
public:
	Socket() = default;
	Socket(Socket&& other) noexcept;
	Socket& operator=(Socket&& other) noexcept;
	~Socket() { Close(); }

	bool Connect(const std::string& address, std::uint16_t port, double seconds);
	bool Send(ByteView, double seconds);                 // all of it
	Bytes Receive(std::size_t atMost, double seconds);   // what comes first; nothing at the end or on failure
	Bytes ReceiveAll(std::size_t count, double seconds); // exactly so many, or fewer on failure
	void Close();

	int error = 0; // of the system, from the last step that failed; 0 when the peer closed
	const std::atomic<bool>* isCancelled = nullptr; // ends every wait early, with ECANCELED

private:
	bool Wait(short events, double until);

	int handle = -1;
};
