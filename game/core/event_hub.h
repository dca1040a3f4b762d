#pragma once

#include "game/core/service.h"

#include <any>
#include <array>
#include <vector>

// What the game tells whoever listens, with the arguments that come along.
namespace GameEvent {
enum Id {
	BattleLoading = 0,
	RankingLoaded = 2,
	RankingFailed = 3,
	InboxLoaded = 4,
	InboxFailed = 5,
	FriendListStored = 6, // -, bool quiet
	FriendsChanged = 8,
	LoggedIn = 9,    // once per login, when it is fully applied
	HomeShown = 10,  // the screen
	HomeHidden = 11, // the screen
	NotificationOption = 12,
	ScreenShown = 13,       // the screen, int screen id
	PictureDownloaded = 14, // std::string marker, std::string full path
	BridgeText = 15,        // std::string marker, std::string text
	Count = 16,
};
}

class IEventListener {
public:
	IEventListener() = default;
	IEventListener(const IEventListener&) = delete;
	IEventListener& operator=(const IEventListener&) = delete;
	virtual ~IEventListener(); // stops listening

	virtual void OnEvent(int id, const std::any& arg1, const std::any& arg2) = 0;
};

// Calls the listeners of an event at once, in the order in which they were added. A listener added meanwhile
// still gets the event; whoever is removed or gone gets nothing more, and nobody misses it for that.
class EventHub : public Service<EventHub> {
public:
	// Twice added, a listener is called twice; ids outside 0-15 throw.
	void AddListener(IEventListener& listener, int id);
	void RemoveFromEvent(IEventListener& listener, int id); // one place
	void RemoveListener(IEventListener& listener);          // one place of every event
	void Dispatch(int id, const std::any& arg1 = {}, const std::any& arg2 = {});

private:
	friend IEventListener;
	void Forget(IEventListener& listener);
	void Compact();

	std::array<std::vector<IEventListener*>, GameEvent::Count> listeners; // null: removed during a dispatch
	int dispatching = 0;
};
