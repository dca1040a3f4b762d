#pragma once

#include "game/core/service.h"
#include "platform/json.h"

#include <string>

struct Platform;

// Small values of the managers: in memory at once, on disk when the manager root saves. One key may hold a
// number, a text and a flag at the same time.
class PrefsStore : public Service<PrefsStore> {
public:
	explicit PrefsStore(Platform& platform);

	static void SetInt(const std::string& key, int value) { Instance().ints[key] = value; }
	static void SetFloat(const std::string& key, float value) { Instance().floats[key] = value; }
	static void SetString(const std::string& key, const std::string& value) { Instance().texts[key] = value; }
	static void SetBool(const std::string& key, bool value) { Instance().flags[key] = value; }
	static void RemoveString(const std::string& key) { Instance().texts.erase(key); }

	static int GetInt(const std::string& key, int fallback);
	static float GetFloat(const std::string& key, float fallback);
	static std::string GetString(const std::string& key, const std::string& fallback);
	static bool GetBool(const std::string& key, bool fallback);

	void Load(); // forgets what was not saved
	void Save();

private:
	Platform& platform;
	Json ints, floats, texts, flags; // objects
};
