#pragma once

#include "platform/json.h"

#include <optional>

// What game and page program tell each other: packets of JSON, which may bring an open file along. Neither
// end ever waits for the other.
class PageChannel {
public:
	struct Packet {
		Json content;
		int file = -1; // the receiver closes it
	};

	explicit PageChannel(int handle = -1) : handle(handle) {}
	PageChannel(PageChannel&& other) noexcept : handle(std::exchange(other.handle, -1)) {}
	PageChannel& operator=(PageChannel&& other) noexcept {
		std::swap(handle, other.handle);
		return *this;
	}
	~PageChannel();

	// False when the other end is gone, or no longer reads.
	bool Send(const Json&, int file = -1) const;
	// The next packet; none when there is none, or the other end is gone.
	std::optional<Packet> Receive();
	bool IsOpen() const { return handle >= 0; }
	int Handle() const { return handle; }

private:
	void Close();

	int handle;
};
