#pragma once

#include "game/core/local_settings.h"

#include <string>

struct Platform;

// Small values that belong to the player, such as the managers' own: in memory at once, on disk when the
// manager root saves. Each login has values of its own. One key may hold a number, a text and a flag at the
// same time.
class PrefsStore : public Service<PrefsStore> {
public:
	explicit PrefsStore(Platform& platform);

	static void SetInt(const std::string& key, int value) { Of<int>("int ", key).Set(value); }
	static void SetFloat(const std::string& key, float value) { Of<float>("float ", key).Set(value); }
	static void SetString(const std::string& key, const std::string& value) {
		Of<std::string>("text ", key).Set(value);
	}
	static void SetBool(const std::string& key, bool value) { Of<bool>("flag ", key).Set(value); }
	static void RemoveString(const std::string& key) {
		Instance().file.Remove(LocalSettings::Instance().KeyOfPlayer("text " + key));
	}

	static int GetInt(const std::string& key, int fallback) { return Of("int ", key, fallback).Get(); }
	static float GetFloat(const std::string& key, float fallback) {
		return Of("float ", key, fallback).Get();
	}
	static std::string GetString(const std::string& key, const std::string& fallback) {
		return Of("text ", key, fallback).Get();
	}
	static bool GetBool(const std::string& key, bool fallback) { return Of("flag ", key, fallback).Get(); }

	void Load() { file.Load(); } // forgets what was not saved
	void Save() { file.Save(); }
	void Clear();

private:
	template <class T> static Stored<T> Of(const char* kind, const std::string& key, T fallback = {}) {
		return {Instance().file, LocalSettings::Instance().KeyOfPlayer(kind + key), std::move(fallback)};
	}

	Preferences file;
};
