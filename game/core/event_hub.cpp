/*
 * Keeps a list of listeners for each event id and calls them in the order in which they were
 * added. Whoever leaves only becomes a null entry, and Compact removes those once no dispatch is
 * running, so the places in a list hold still meanwhile.
 */
#include "game/core/event_hub.h"

#include "platform/signal.h"

#include <algorithm>

IEventListener::~IEventListener() {
	if (EventHub::Exists()) EventHub::Instance().Forget(*this);
}

void EventHub::Forget(IEventListener& listener) {
	for (auto& list : listeners) std::ranges::replace(list, &listener, nullptr);
	Compact();
}

void EventHub::AddListener(IEventListener& listener, int id) { listeners.at(id).push_back(&listener); }

void EventHub::RemoveFromEvent(IEventListener& listener, int id) {
	auto& list = listeners.at(id);
	const auto place = std::ranges::find(list, &listener);
	if (place != list.end()) *place = nullptr;
	Compact();
}

void EventHub::RemoveListener(IEventListener& listener) {
	for (int id = 0; id < GameEvent::Count; ++id) RemoveFromEvent(listener, id);
}

void EventHub::Dispatch(int id, const std::any& arg1, const std::any& arg2) {
	const auto& list = listeners.at(id);
	// A count and not a flag, since a listener may dispatch again from within its call.
	++dispatching;
	// The size is read anew each round, so a listener added meanwhile is called too.
	for (std::size_t i = 0; i < list.size(); ++i) {
		if (!list[i]) continue;
		try {
			list[i]->OnEvent(id, arg1, arg2);
		} catch (...) {
			LogException("A listener of event " + std::to_string(id) + " failed");
		}
	}
	--dispatching;
	Compact();
}

void EventHub::Compact() {
	if (dispatching > 0) return;
	for (auto& list : listeners) std::erase(list, nullptr);
}
