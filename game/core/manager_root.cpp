/*
 * Makes managers on demand, keeps them in one list and passes loading, ticks and saving on in that
 * order.
 */
#include "game/core/manager_root.h"

#include "game/core/local_settings.h"
#include "game/core/prefs_store.h"

#include <algorithm>

ManagerRoot::~ManagerRoot() { EndAll(); }

void ManagerRoot::EndAll() {
	while (!managers.empty()) managers.pop_back();
}

void ManagerRoot::Unregister(const IManager& manager) {
	std::erase_if(managers, [&](const Entry& entry) { return entry.manager.get() == &manager; });
}

IManager& ManagerRoot::Find(Maker make) {
	// The maker function stands for the class.
	const auto found = std::ranges::find(managers, make, &Entry::make);
	if (found != managers.end()) return *found->manager;

	auto manager = make();
	IManager& result = *manager;
	// Added after its constructor has run, so managers asked for in there come before it.
	// NeedsTick is asked only this once.
	managers.push_back({make, std::move(manager), result.NeedsTick()});
	return result;
}

void ManagerRoot::LoadAll() {
	for (const Entry& entry : managers) entry.manager->Load();
}

void ManagerRoot::Tick(float seconds) {
	elapsed += seconds;
	for (const Entry& entry : managers) {
		if (entry.ticks) entry.manager->Tick(seconds);
	}
}

void ManagerRoot::SaveAll() {
	for (const Entry& entry : managers) entry.manager->Save();
	LocalSettings::Instance().Save();
	PrefsStore::Instance().Save();
}

void ManagerRoot::ResetAll() {
	std::vector<Maker> makers;
	for (const Entry& entry : managers) makers.push_back(entry.make);
	EndAll();
	// After the old ones have ended and before new ones read: unsaved values are dropped.
	PrefsStore::Instance().Load();
	for (const Maker make : makers) Find(make);
}
