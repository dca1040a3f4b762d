#pragma once

#include "platform/basics.h"
#include "platform/log.h"

#include <functional>
#include <memory>
#include <utility>
#include <vector>

// One handler's place in a signal. The place is given up when this dies: the handler is not called again,
// not even in a raise that is under way.
class Connection {
public:
	struct Handler {
		bool alive = true;
		virtual ~Handler() = default;
	};
	using Handlers = std::vector<std::shared_ptr<Handler>>;
	// The handlers of one signal; the inner list is replaced, never changed, while a raise goes through it.
	struct List {
		std::shared_ptr<Handlers> handlers = std::make_shared<Handlers>();

		Handlers& Writable() {
			if (handlers.use_count() > 1) handlers = std::make_shared<Handlers>(*handlers);
			return *handlers;
		}
	};

	Connection() = default;
	Connection(std::weak_ptr<List> list, std::shared_ptr<Handler> handler)
		: list(std::move(list)), handler(std::move(handler)) {}
	Connection(Connection&& other) noexcept = default;
	Connection& operator=(Connection&& other) noexcept {
		Connection old(std::move(*this));
		list = std::move(other.list);
		handler = std::move(other.handler);
		return *this;
	}
	~Connection() {
		if (!handler) return;
		handler->alive = false;
		Disconnect();
	}

	// Counts from the next raise; one that is under way still reaches the handler.
	void Disconnect() {
		const auto owner = list.lock();
		list.reset();
		if (owner) std::erase(owner->Writable(), handler);
	}

private:
	std::weak_ptr<List> list;
	std::shared_ptr<Handler> handler;
};

// Calls its handlers in the order in which they were connected. Changes made by a handler count from the next
// raise. A handler that throws is logged, and the others still run.
template <class... Args> class Signal {
public:
	Signal() = default;
	Signal(const Signal&) = delete;
	Signal& operator=(const Signal&) = delete;

	[[nodiscard]] Connection Connect(std::function<void(Args...)> handler) {
		if (!handler) return {};
		if (!list) list = std::make_shared<Connection::List>();
		auto place = std::make_shared<Place>();
		place->call = std::move(handler);
		list->Writable().push_back(place);
		return {list, std::move(place)};
	}

	bool IsHeard() const { return list && !list->handlers->empty(); }

	// Returns false if nobody listens. The signal may die while it is raised.
	bool Raise(Args... args) {
		if (!IsHeard()) return false;
		const auto handlers = list->handlers;
		for (const auto& handler : *handlers) {
			if (!handler->alive) continue;
			try {
				static_cast<Place&>(*handler).call(args...);
			} catch (...) {
				LogException("A signal's handler failed");
			}
		}
		return true;
	}

	// Counts from the next raise.
	void Clear() { list.reset(); }

private:
	struct Place : Connection::Handler {
		std::function<void(Args...)> call;
	};
	std::shared_ptr<Connection::List> list;
};
