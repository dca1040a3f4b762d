#pragma once

#include "game/core/service.h"

#include <memory>
#include <vector>

// A service that lives as long as the player's session.
class IManager {
public:
	virtual ~IManager() = default;
	virtual bool NeedsTick() const { return false; }
	virtual void Tick(float /*seconds*/) {} // each frame
	virtual void Load() {}                  // once, when the game starts
	virtual void Save() {}
};

// Owns the managers. The order in which they were first asked for is the order of every call. A manager must
// not ask for a new one inside Load, Save or Tick.
class ManagerRoot : public Service<ManagerRoot> {
public:
	using Maker = std::unique_ptr<IManager> (*)();

	~ManagerRoot();
	void LoadAll();
	void Tick(float seconds);
	void SaveAll(); // the preference store last
	// Ends all managers and makes fresh ones of the same classes in the same order.
	void ResetAll();

	IManager& Find(Maker make);
	void Unregister(const IManager&);          // and ends it; the next who asks for it gets a fresh one
	double Elapsed() const { return elapsed; } // seconds since the first tick

private:
	struct Entry {
		Maker make;
		std::unique_ptr<IManager> manager;
		bool ticks;
	};
	void EndAll(); // the newest first

	std::vector<Entry> managers;
	double elapsed = 0;
};

// class RankingManager : public Manager<RankingManager> {…}; RankingManager::Instance() makes it on first
// use.
template <class T> class Manager : public IManager {
public:
	static T& Instance() { return static_cast<T&>(ManagerRoot::Instance().Find(Make)); }

private:
	static std::unique_ptr<IManager> Make() { return std::make_unique<T>(); }
};
