#pragma once

#include "platform/log.h"

#include <functional>
#include <memory>
#include <utility>
#include <vector>

struct SignalLink {
	virtual ~SignalLink() = default;
	bool alive = true;
};
using SignalLinks = std::vector<std::shared_ptr<SignalLink>>;

// One subscription. Its death counts at once, even in a raise under way: the subscriber's memory may be gone.
class Connection {
public:
	Connection() = default;
	Connection(std::shared_ptr<SignalLink> link, const std::shared_ptr<SignalLinks>& links)
		: link(std::move(link)), links(links) {}
	Connection(Connection&&) noexcept = default;
	Connection& operator=(Connection&& other) noexcept {
		std::swap(link, other.link);
		std::swap(links, other.links);
		other.End();
		return *this;
	}
	~Connection() { End(); }

	// Counts from the next raise; one under way still calls the handler.
	void Disconnect() {
		if (const auto list = links.lock()) std::erase(*list, link);
	}

private:
	void End() {
		if (!link) return;
		link->alive = false;
		Disconnect();
		link.reset();
	}

	std::shared_ptr<SignalLink> link;
	std::weak_ptr<SignalLinks> links;
};

// Calls its handlers in subscription order. Arguments may be references that handlers change. A handler that
// throws is logged and the others still run. Handlers may connect, disconnect or destroy the signal.
template <class... Args> class Signal {
public:
	using Handler = std::function<void(Args...)>;

	[[nodiscard]] Connection Connect(Handler handler) {
		links->push_back(std::make_shared<Link>(std::move(handler)));
		return {links->back(), links};
	}

	// False when nobody listens.
	bool Raise(Args... args) {
		const SignalLinks called = *links;
		for (const auto& link : called) {
			if (!link->alive) continue;
			try {
				static_cast<Link&>(*link).handler(args...);
			} catch (...) {
				LogException("A signal's handler failed");
			}
		}
		return !called.empty();
	}

	// Counts from the next raise.
	void Clear() { links->clear(); }

private:
	struct Link : SignalLink {
		explicit Link(Handler handler) : handler(std::move(handler)) {}
		Handler handler;
	};

	std::shared_ptr<SignalLinks> links = std::make_shared<SignalLinks>();
};
