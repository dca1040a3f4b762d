#pragma once

#include "platform/signal.h"

#include <memory>
#include <string>

class RemotePlayerRecord;
class ScreenBase;

// A signal that also reaches whoever is connected while it is raised.
template <class... Args> class Event : Signal<Args...> {
public:
	[[nodiscard]] Connection Connect(std::function<void(Args...)> handler) {
		return Signal<Args...>::Connect([this, number = count++, handler = std::move(handler)](Args... args) {
			if (number >= first) handler(args...);
		});
	}
	void Raise(Args... args) {
		const int outer = first;
		for (int known = 0; known < count;) {
			first = std::exchange(known, count);
			Signal<Args...>::Raise(args...);
		}
		first = outer;
	}

private:
	int count = 0; // of all handlers that ever were
	int first = 0; // that has yet to hear of it
};

// What the game tells whoever listens: `Own(EventHub::loggedIn.Connect(...))`. Handlers are called at once,
// in the order in which they were connected. Whoever leaves makes nobody else miss the event.
struct EventHub {
	static inline Event<> battleLoading;
	static inline Event<> loggedIn; // once per login, when it is fully applied
	static inline Event<> notificationOption;

	static inline Event<> rankingLoaded, rankingFailed;
	static inline Event<> inboxLoaded, inboxFailed;
	static inline Event<bool> friendListStored; // whether quietly
	static inline Event<> friendsChanged;       // a friend or a request came or went
	static inline Event<std::shared_ptr<RemotePlayerRecord>> friendWanted; // he is to be asked
	static inline Event<int> friendAsked;                                  // his user id: the request is out

	static inline Event<ScreenBase&> homeShown, homeHidden;
	static inline Event<ScreenBase&, int> screenShown; // with its id

	static inline Event<std::string, std::string> pictureDownloaded; // marker, full path
	static inline Event<std::string, std::string> bridgeText;        // marker, text
};
