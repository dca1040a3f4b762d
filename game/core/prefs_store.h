#pragma once

#include "game/core/service.h"

#include <map>
#include <string>

struct Platform;

// Small values of the managers: in memory at once, on disk when the manager root saves. One key may hold a
// number, a text and a flag at the same time.
class PrefsStore : public Service<PrefsStore> {
public:
	explicit PrefsStore(Platform& platform);

	static void SetInt(const std::string& key, int value) { Instance().ints[key] = value; }
	static void SetFloat(const std::string& key, float value) { Instance().floats[key] = value; }
	static void SetString(const std::string& key, std::string value) {
		Instance().texts[key] = std::move(value);
	}
	static void SetBool(const std::string& key, bool value) { Instance().flags[key] = value; }
	static void RemoveString(const std::string& key) { Instance().texts.erase(key); }

	static int GetInt(const std::string& key, int fallback) { return Find(Instance().ints, key, fallback); }
	static float GetFloat(const std::string& key, float fallback) {
		return Find(Instance().floats, key, fallback);
	}
	static std::string GetString(const std::string& key, std::string fallback) {
		return Find(Instance().texts, key, std::move(fallback));
	}
	static bool GetBool(const std::string& key, bool fallback) {
		return Find(Instance().flags, key, fallback);
	}

	void Load(); // forgets what was not saved
	void Save();

private:
	template <class T>
	static T Find(const std::map<std::string, T>& values, const std::string& key, T fallback) {
		const auto found = values.find(key);
		return found == values.end() ? fallback : found->second;
	}

	Platform& platform;
	std::map<std::string, int> ints;
	std::map<std::string, float> floats;
	std::map<std::string, std::string> texts;
	std::map<std::string, bool> flags;
};
