/*
 * Lets a second process hand a URL to the game that already runs on the same data folder, through
 * a Unix socket in that folder. The sender writes the text, closes its writing side and waits for
 * one byte; the listener thread reads to the end, answers and posts the URL to the main loop,
 * where opened is raised. Both ends check that the other belongs to the same user. The schemes are
 * complete before the thread starts, so it reads them without a lock.
 */
#include "platform/desktop_url_opens.h"

#include "platform/application.h"
#include "platform/desktop_entry.h"
#include "platform/log.h"
#include "platform/loop.h"
#include "platform/text.h"

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <fcntl.h>
#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

namespace fs = std::filesystem;

namespace {

constexpr const char* socketName = "urls.socket";
constexpr std::string_view toFront = "front"; // in the place of a URL

// A handle that closes itself.
struct Handle {
	explicit Handle(int number) : number(number) {}
	Handle(const Handle&) = delete;
	~Handle() {
		if (number >= 0) close(number);
	}
	int Release() { return std::exchange(number, -1); }
	int number;
};

// By way of the open folder, as an address holds only 107 characters.
sockaddr_un AddressIn(const Handle& folder) {
	sockaddr_un address{.sun_family = AF_UNIX};
	const std::string path = "/proc/self/fd/" + std::to_string(folder.number) + "/" + socketName;
	// The address starts as zeros and its last byte is never written, so the path ends in a zero.
	path.copy(address.sun_path, sizeof address.sun_path - 1);
	return address;
}

int NewSocket() { return ::socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0); }

void WaitAtMost(int socket, int seconds) {
	const timeval limit{.tv_sec = seconds};
	setsockopt(socket, SOL_SOCKET, SO_RCVTIMEO, &limit, sizeof limit);
	setsockopt(socket, SOL_SOCKET, SO_SNDTIMEO, &limit, sizeof limit);
}

// Connected to the game that runs on the folder; below 0 when there is none.
int Call(const Handle& folder) {
	Handle socket(NewSocket());
	const sockaddr_un address = AddressIn(folder);
	// Set before connecting, as a full queue at the other end could otherwise hold connect for
	// good.
	WaitAtMost(socket.number, 3);
	if (connect(socket.number, reinterpret_cast<const sockaddr*>(&address), sizeof address) != 0) return -1;
	return socket.Release();
}

bool IsSameUser(int peer) {
	ucred who{};
	socklen_t size = sizeof who;
	return getsockopt(peer, SOL_SOCKET, SO_PEERCRED, &who, &size) == 0 && who.uid == getuid();
}

// True when the game that runs on the folder has taken it.
bool Tell(const fs::path& data, std::string_view text) {
	const Handle folder(open(data.c_str(), O_PATH | O_DIRECTORY | O_CLOEXEC));
	const Handle game(folder.number < 0 ? -1 : Call(folder));
	if (game.number < 0 || !IsSameUser(game.number)) return false;
	for (std::string_view left = text; !left.empty();) {
		const ssize_t sent = send(game.number, left.data(), left.size(), MSG_NOSIGNAL);
		if (sent <= 0) return false;
		left.remove_prefix(std::size_t(sent));
	}
	// The other end reads until the text ends; without this it would wait and send no answer.
	shutdown(game.number, SHUT_WR);
	char taken = 0;
	return recv(game.number, &taken, 1, 0) == 1;
}

} // namespace

bool HandOverUrl(const fs::path& data, const std::string& url) { return IsFitToOpen(url) && Tell(data, url); }

bool CallToFront(const fs::path& data) { return Tell(data, toFront); }

DesktopUrlOpens::DesktopUrlOpens(Loop& loop, const Application& application, fs::path data)
	: loop(loop), data(std::move(data)) {
	for (const std::string& scheme : application.UrlSchemes()) schemes.push_back(Lower(scheme));
	if (!schemes.empty()) RegisterSchemes(application, this->data, schemes);
	Listen();
}

DesktopUrlOpens::~DesktopUrlOpens() {
	if (socket < 0) return;
	// Wakes the thread out of accept4, which then fails and ends the loop. Closing waits for the
	// join, or the number could be given to another file while the thread still uses it.
	shutdown(socket, SHUT_RDWR);
	listener.Join();
	close(socket);
	std::error_code ignored;
	fs::remove(data / socketName, ignored);
}

void DesktopUrlOpens::Listen() {
	const Handle folder(open(data.c_str(), O_PATH | O_DIRECTORY | O_CLOEXEC));
	if (folder.number < 0 || Handle(Call(folder)).number >= 0) return; // another game has it
	std::error_code ignored;
	// Nobody answered, so a socket file here is left over, and bind would fail on it.
	fs::remove(data / socketName, ignored);
	Handle made(NewSocket());
	const sockaddr_un address = AddressIn(folder);
	if (bind(made.number, reinterpret_cast<const sockaddr*>(&address), sizeof address) != 0 ||
		listen(made.number, 8) != 0)
		return Log(std::string("No other application can answer the game: ") + std::strerror(errno));
	// The thread reads this member, so it is set before the thread starts.
	socket = made.Release();
	listener = Thread("urls", [this] {
		while (true) {
			const Handle peer(accept4(socket, nullptr, nullptr, SOCK_CLOEXEC));
			if (peer.number >= 0)
				TakeFrom(peer.number);
			else if (errno != EINTR && errno != ECONNABORTED)
				return;
		}
	});
}

void DesktopUrlOpens::TakeFrom(int peer) {
	if (!IsSameUser(peer)) return;
	WaitAtMost(peer, 1);
	std::string url;
	char piece[4096];
	while (true) {
		const ssize_t count = recv(peer, piece, sizeof piece, 0);
		if (count == 0) break;
		// The size is tested before the piece is added: a text of 65536 bytes may still grow by
		// 4096, and the next piece ends it without an answer.
		if (count < 0 || url.size() > 64 << 10) return;
		url.append(piece, std::size_t(count));
	}
	if (url.empty()) return; // somebody only looked whether the game runs
	// The sender learns that the text was taken, not that it is a URL of the game; Deliver decides
	// that afterwards.
	send(peer, "+", 1, MSG_NOSIGNAL);
	if (url == toFront) return Raise("");
	Deliver(std::move(url));
}

void DesktopUrlOpens::Deliver(std::string url) {
	if (!IsFitToOpen(url) || std::ranges::find(schemes, SchemeOf(url)) == schemes.end())
		return Log("A URL from outside was none of the game's");
	Raise(std::move(url));
}

void DesktopUrlOpens::Raise(std::string url) {
	loop.Post([this, url = std::move(url), alive = std::weak_ptr(alive)] {
		// The object may go between posting and running; the weak pointer expires with it.
		if (!alive.expired()) opened.Raise(url);
	});
}

bool DesktopUrlOpens::CanOpen(std::string_view url) const { return HasHandler(SchemeOf(url)); }

bool DesktopUrlOpens::Open(const std::string& url) {
	return IsFitToOpen(url) && StartHandler(SchemeOf(url), url);
}
