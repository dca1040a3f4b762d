#pragma once

#include "platform/signal.h"

#include <optional>
#include <string>
#include <string_view>

// This machine itself, which needs no network.
bool IsLoopback(std::string_view host);

// A cable counts as Wi-Fi.
enum class NetworkKind { None, Cellular, WiFi };

class Network {
public:
	virtual ~Network() = default;
	virtual NetworkKind Kind() const = 0;
	virtual std::optional<std::string> Address() const = 0;                  // of the interface in use
	virtual std::optional<std::string> Resolve(const std::string& host) = 0; // IPv4; blocks: for workers only

	// Never blocks: true for this machine, false for an empty host, else whether there is a network.
	bool Reachable(std::string_view host) const;
};
