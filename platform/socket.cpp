/*
 * Wraps a non-blocking IPv4 stream socket so that each step waits with a deadline. Connecting,
 * sending and receiving try the system call first and turn to one shared poll loop when it would
 * block. Time limits become a fixed moment on the steady clock, so retries and partial transfers
 * don't extend them. The handle is -1 when there is no connection.
 */
#include "platform/socket.h"

#include "platform/clock.h"

#include <algorithm>
#include <arpa/inet.h>
#include <cerrno>
#include <cmath>
#include <netinet/in.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>
#include <utility>

namespace {

double Now() { return Clock().Steady(); }

} // namespace

Socket::Socket(Socket&& other) noexcept : error(other.error), handle(std::exchange(other.handle, -1)) {}

Socket& Socket::operator=(Socket&& other) noexcept {
	Close();
	error = other.error;
	handle = std::exchange(other.handle, -1);
	return *this;
}

void Socket::Close() {
	if (handle >= 0) ::close(std::exchange(handle, -1));
}

bool Socket::Wait(short events, double until) {
	pollfd wanted{handle, events, 0};
	while (true) {
		// Rounded up, so that 0.2 ms left polls for 1 ms instead of spinning with 0. A deadline
		// already past polls once without waiting.
		const int left = int(std::ceil(std::max(until - Now(), 0.0) * 1000));
		// With a cancel flag, poll sleeps at most 100 ms at a time so that the flag is noticed; a
		// slice that ends early goes round again.
		const int ready = ::poll(&wanted, 1, isCancelled ? std::min(left, 100) : left);
		if (ready > 0) return true;
		if (isCancelled && *isCancelled) {
			error = ECANCELED;
			return false;
		}
		if ((ready < 0 && errno == EINTR) || (ready == 0 && Now() < until)) continue;
		error = ready == 0 ? ETIMEDOUT : errno;
		return false;
	}
}

bool Socket::Connect(const std::string& address, std::uint16_t port, double seconds) {
	Close();
	error = 0;
	sockaddr_in peer{};
	peer.sin_family = AF_INET;
	peer.sin_port = htons(port);
	if (inet_pton(AF_INET, address.c_str(), &peer.sin_addr) != 1) {
		error = EINVAL;
		return false;
	}
	handle = ::socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
	if (handle >= 0 && ::connect(handle, reinterpret_cast<sockaddr*>(&peer), sizeof peer) == 0) return true;
	if (handle < 0 || errno != EINPROGRESS) {
		// Kept before Close, whose own system call may change errno.
		error = errno;
		Close();
		return false;
	}
	socklen_t size = sizeof error;
	// Writable only means that the attempt has ended; SO_ERROR tells how, and is 0 on success.
	if (Wait(POLLOUT, Now() + seconds) && ::getsockopt(handle, SOL_SOCKET, SO_ERROR, &error, &size) == 0 &&
		error == 0)
		return true;
	Close();
	return false;
}

bool Socket::Send(ByteView bytes, double seconds) {
	const double until = Now() + seconds;
	while (!bytes.empty()) {
		// MSG_NOSIGNAL turns a connection closed by the peer into an EPIPE error instead of a
		// signal that would end the process.
		const ssize_t count = ::send(handle, bytes.data(), bytes.size(), MSG_NOSIGNAL);
		if (count >= 0) {
			bytes = bytes.subspan(std::size_t(count));
		} else if (errno == EAGAIN) {
			if (!Wait(POLLOUT, until)) return false;
		} else if (errno != EINTR) {
			error = errno;
			return false;
		}
	}
	return true;
}

Bytes Socket::Receive(std::size_t atMost, double seconds) {
	const double until = Now() + seconds;
	Bytes bytes(atMost);
	while (true) {
		const ssize_t count = ::recv(handle, bytes.data(), bytes.size(), 0);
		if (count >= 0) {
			// A count of 0 is the peer's orderly end. Both that and a failure return no bytes, so
			// error is what tells them apart.
			error = 0;
			bytes.resize(std::size_t(count));
			return bytes;
		}
		if (errno == EINTR) continue;
		if (errno != EAGAIN) error = errno;
		if (errno != EAGAIN || !Wait(POLLIN, until)) return {};
	}
}

Bytes Socket::ReceiveAll(std::size_t count, double seconds) {
	const double until = Now() + seconds;
	Bytes all;
	while (all.size() < count) {
		// The time left may be negative here; bytes that have already arrived are still taken,
		// since Receive reads before it waits.
		const Bytes piece = Receive(count - all.size(), until - Now());
		if (piece.empty()) break;
		all.insert(all.end(), piece.begin(), piece.end());
	}
	return all;
}
