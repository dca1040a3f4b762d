#include "game/core/prefs_store.h"

#include "platform/log.h"
#include "platform/platform.h"

PrefsStore::PrefsStore(Platform& platform) : platform(platform) { Load(); }

int PrefsStore::GetInt(const std::string& key, int fallback) {
	return static_cast<int>(JsonInteger(Instance().ints, key.c_str(), fallback));
}
float PrefsStore::GetFloat(const std::string& key, float fallback) {
	return static_cast<float>(JsonNumber(Instance().floats, key.c_str(), fallback));
}
std::string PrefsStore::GetString(const std::string& key, const std::string& fallback) {
	return JsonText(Instance().texts, key.c_str(), fallback);
}
bool PrefsStore::GetBool(const std::string& key, bool fallback) {
	return JsonFlag(Instance().flags, key.c_str(), fallback);
}

// A text that can't be read is kept aside: the game starts all the same, and nothing is lost for good.
static Json ReadObject(Preferences& preferences, const char* key) {
	const std::string text = preferences.Text(key).value_or("{}");
	const auto json = ParseJson(text);
	if (json && json->is_object()) return *json;
	Log(std::string("unreadable settings of the managers, set aside: ") + key);
	preferences.SetText(std::string(key) + "_unreadable", text);
	return Json::object();
}

void PrefsStore::Load() {
	ints = ReadObject(platform.preferences, "prefs_ints");
	floats = ReadObject(platform.preferences, "prefs_floats");
	texts = ReadObject(platform.preferences, "prefs_texts");
	flags = ReadObject(platform.preferences, "prefs_flags");
}

void PrefsStore::Save() {
	platform.preferences.SetText("prefs_ints", WriteJson(ints));
	platform.preferences.SetText("prefs_floats", WriteJson(floats));
	platform.preferences.SetText("prefs_texts", WriteJson(texts));
	platform.preferences.SetText("prefs_flags", WriteJson(flags));
	platform.preferences.Save();
}
