/*
 * Carries JSON over a socket, one value per message, with at most one open file beside it in the
 * control data. Send and Receive both pass MSG_DONTWAIT, so a full or an empty socket returns at
 * once. Once Close has run, the handle is -1 and both calls give up before touching the socket.
 */
#include "platform/page_channel.h"

#include <cerrno>
#include <cstring>
#include <sys/socket.h>
#include <unistd.h>

namespace {

// 160 KiB: Send refuses a longer text, and Receive makes a buffer of this size on each call.
constexpr std::size_t longest = 160 << 10;

// Room for one open file beside a packet.
union FileNote {
	// Gives the bytes the alignment of a control header.
	cmsghdr head;
	char room[CMSG_SPACE(sizeof(int))];
};

} // namespace

PageChannel::~PageChannel() { Close(); }

void PageChannel::Close() {
	if (handle >= 0) close(std::exchange(handle, -1));
}

bool PageChannel::Send(const Json& content, int file) const {
	std::string text = WriteJson(content);
	if (handle < 0 || text.size() > longest) return false;
	iovec piece{text.data(), text.size()};
	msghdr packet{.msg_iov = &piece, .msg_iovlen = 1};
	FileNote note{};
	if (file >= 0) {
		packet.msg_control = &note;
		packet.msg_controllen = sizeof note;
		note.head = {.cmsg_len = CMSG_LEN(sizeof file), .cmsg_level = SOL_SOCKET, .cmsg_type = SCM_RIGHTS};
		std::memcpy(CMSG_DATA(&note.head), &file, sizeof file);
	}
	return sendmsg(handle, &packet, MSG_DONTWAIT | MSG_NOSIGNAL) == ssize_t(text.size());
}

std::optional<PageChannel::Packet> PageChannel::Receive() {
	if (handle < 0) return {};
	std::string text(longest, '\0');
	iovec piece{text.data(), text.size()};
	FileNote note{};
	msghdr packet{.msg_iov = &piece, .msg_iovlen = 1, .msg_control = &note, .msg_controllen = sizeof note};
	const ssize_t count = recvmsg(handle, &packet, MSG_DONTWAIT | MSG_CMSG_CLOEXEC);
	if (count <= 0) {
		// Nothing to read yet, or an interrupted call, leaves the channel open for a later try.
		if (count == 0 || (errno != EAGAIN && errno != EINTR)) Close();
		return {};
	}
	Packet received;
	if (const cmsghdr* head = CMSG_FIRSTHDR(&packet); head && head->cmsg_type == SCM_RIGHTS)
		std::memcpy(&received.file, CMSG_DATA(head), sizeof received.file);
	text.resize(std::size_t(count));
	// Text that isn't JSON becomes an empty object, so that a file that came along still reaches
	// the receiver.
	received.content = ParseJson(text).value_or(Json::object());
	return received;
}
