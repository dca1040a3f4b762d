#pragma once

#include "game/core/event_hub.h"
#include "game/core/service.h"
#include "platform/signal.h"

#include <functional>
#include <memory>
#include <vector>

// A service that lives as long as the player's session and needs regular calls.
class IManager {
public:
	virtual ~IManager() = default;
	virtual void Tick(float /*seconds*/) {}
	virtual bool NeedsTick() const { return false; }
	virtual void Load() {} // once, when the game starts
	virtual void Save() {}
};

// Owns the managers, in the order in which they were first asked for: that is the order of every call.
class ManagerRoot : public Service<ManagerRoot> {
public:
	using Maker = std::unique_ptr<IManager> (*)();

	// Makes the managers that must be there from the start, and loads them.
	void Start(const std::vector<std::function<void()>>& accessors);
	void Tick(float seconds); // each frame
	void SaveAll();
	// Ends all managers and makes fresh ones of the same classes in the same order.
	void ResetAll();

	IManager& Find(Maker make);

private:
	struct Entry {
		Maker make;
		std::unique_ptr<IManager> manager;
	};
	std::vector<Entry> managers;
	std::vector<IManager*> ticked;
	bool started = false;
};

// class RankingManager : public Manager<RankingManager> {…}; RankingManager::Instance() makes it on first
// use.
template <class T> class Manager : public IManager {
public:
	static T& Instance() { return static_cast<T&>(ManagerRoot::Instance().Find(Make)); }

private:
	static std::unique_ptr<IManager> Make() { return std::make_unique<T>(); }
};
