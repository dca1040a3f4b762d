#pragma once

#include "platform/signal.h"

#include <memory>
#include <string>

class RemotePlayerRecord;
class ScreenBase;

// What the game tells whoever listens: `Own(EventHub::loggedIn.Connect(...))`. Handlers are called at once,
// in the order in which they were connected. Whoever leaves makes nobody else miss the event; a handler that
// is connected meanwhile hears of the next one.
struct EventHub {
	static inline Signal<> battleLoading;
	static inline Signal<> loggedIn; // once per login, when it is fully applied
	static inline Signal<> notificationOption;

	static inline Signal<> rankingLoaded, rankingFailed;
	static inline Signal<> inboxLoaded, inboxFailed;
	static inline Signal<bool> friendListStored; // whether quietly
	static inline Signal<> friendsChanged;       // a friend or a request came or went
	static inline Signal<std::shared_ptr<RemotePlayerRecord>> friendWanted; // he is to be asked
	static inline Signal<int> friendAsked;                                  // his user id: the request is out

	static inline Signal<ScreenBase&> homeShown, homeHidden;
	static inline Signal<ScreenBase&, int> screenShown; // with its id

	static inline Signal<std::string, std::string> pictureDownloaded; // marker, full path
	static inline Signal<std::string, std::string> bridgeText;        // marker, text
};
