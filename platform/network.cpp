/*
 * Tells from the kernel's IPv4 routes and interfaces whether and how the machine is connected, and
 * looks up host names. Kind and Address both start from the interface of the default route.
 * Reachable sends nothing: apart from loopback hosts, it only asks whether Kind finds a
 * connection.
 */
#include "platform/network.h"

#include "platform/desktop.h"

#include <arpa/inet.h>
#include <chrono>
#include <fstream>
#include <future>
#include <ifaddrs.h>
#include <memory>
#include <net/if.h>
#include <netdb.h>
#include <sstream>
#include <thread>

namespace {

// The interface of the default route; empty without one.
std::string DefaultInterface() {
	std::ifstream routes("/proc/net/route");
	std::string line;
	// The first line holds the column titles.
	std::getline(routes, line);
	while (std::getline(routes, line)) {
		std::istringstream fields(line);
		std::string name, destination;
		fields >> name >> destination;
		if (destination == "00000000") return name;
	}
	return {};
}

// The address has to be IPv4, as the cast assumes; both callers make sure of that.
std::string AddressText(const sockaddr* address) {
	char text[INET_ADDRSTRLEN] = "";
	inet_ntop(AF_INET, &reinterpret_cast<const sockaddr_in*>(address)->sin_addr, text, sizeof text);
	return text;
}

std::optional<std::string> LookUp(const std::string& host) {
	addrinfo wanted{}, *found = nullptr;
	wanted.ai_family = AF_INET;
	// Without a socket type each address would be listed once per type.
	wanted.ai_socktype = SOCK_STREAM;
	if (getaddrinfo(host.c_str(), nullptr, &wanted, &found) != 0) return {};
	const std::unique_ptr<addrinfo, decltype(&freeaddrinfo)> owner(found, freeaddrinfo);
	return AddressText(found->ai_addr);
}

} // namespace

bool IsLoopback(std::string_view host) {
	// Keeps a name such as 127.example.com from passing as loopback, while all of 127.x.x.x does.
	const bool isAddress = host.find_first_not_of("0123456789.") == host.npos;
	return host == "localhost" || host == "::1" || host == "[::1]" || (isAddress && host.starts_with("127."));
}

bool Network::Reachable(std::string_view host) const {
	if (host.empty()) return false;
	return IsLoopback(host) || Kind() != NetworkKind::None;
}

NetworkKind DesktopNetwork::Kind() const {
	// These three texts settle the answer; with another one the default route decides.
	if (kind == "none") return NetworkKind::None;
	if (kind == "cellular") return NetworkKind::Cellular;
	if (kind == "wifi") return NetworkKind::WiFi;
	const std::string name = DefaultInterface();
	if (name.empty()) return NetworkKind::None;
	// Told by the start of the name alone, so a wired eth0 counts as WiFi too.
	return name.starts_with("ww") || name.starts_with("ppp") ? NetworkKind::Cellular : NetworkKind::WiFi;
}

std::optional<std::string> DesktopNetwork::Address() const {
	const std::string name = DefaultInterface();
	ifaddrs* list = nullptr;
	if (name.empty() || getifaddrs(&list) != 0) return {};
	const std::unique_ptr<ifaddrs, decltype(&freeifaddrs)> owner(list, freeifaddrs);
	for (const ifaddrs* entry = list; entry; entry = entry->ifa_next) {
		// An interface is listed once per address and may have none, in which case ifa_addr is
		// null.
		if (name == entry->ifa_name && entry->ifa_addr && entry->ifa_addr->sa_family == AF_INET)
			return AddressText(entry->ifa_addr);
	}
	return {};
}

// On a thread that nobody joins: a name server can hang for half a minute, and who quits won't wait for it.
std::optional<std::string> DesktopNetwork::Resolve(const std::string& host) {
	// The host is copied because the thread may outlive this call. The future of a packaged_task,
	// unlike that of std::async, doesn't wait when destroyed.
	std::packaged_task<std::optional<std::string>()> lookup([host] { return LookUp(host); });
	auto found = lookup.get_future();
	std::thread(std::move(lookup)).detach();
	// Wakes every 100 ms to notice isStopped; the lookup then goes on alone and its result is
	// dropped.
	while (found.wait_for(std::chrono::milliseconds(100)) != std::future_status::ready)
		if (isStopped) return {};
	return found.get();
}
