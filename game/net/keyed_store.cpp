#include "game/net/keyed_store.h"

#include "game/core/local_settings.h"
#include "game/core/watchdog.h"
#include "game/data/fields.h"
#include "platform/log.h"
#include "platform/platform.h"
#include "platform/text.h"

#include <fmt/format.h>

KeyedStore::KeyedStore(Platform& platform)
	: files{Preferences(platform.folders.documents / "store" / "log.json"),
		  Preferences(platform.folders.documents / "store" / "game.json"),
		  Preferences(platform.folders.documents / "store" / "route.json"),
		  Preferences(platform.folders.documents / "store" / "run.json")} {}

static constexpr std::size_t checkLength = 16;

static std::string MakeCheck(std::string_view value) {
	const std::string account = LocalSettings::Instance().loginAccount;
	return fmt::format("{:016x}", Hash64(value) ^ Hash64("account " + account));
}

void KeyedStore::Put(Name name, std::string_view value) {
	Of(name.group).SetText(name.text, MakeCheck(value).append(value));
}

void KeyedStore::Flush(Group group) { Of(group).Save(); }

std::optional<std::string> KeyedStore::Read(Name name) {
	const auto stored = Of(name.group).Text(name.text);
	if (!stored) return {};
	const std::string_view value = std::string_view(*stored).substr(std::min(checkLength, stored->size()));
	if (stored->starts_with(MakeCheck(value))) return std::string(value);
	Log(fmt::format("dropped \"{}\", which belongs to another login", name.text));
	Of(name.group).Remove(name.text);
	return {};
}

int KeyedStore::ReadInt(Name name, int fallback) {
	const auto text = Read(name);
	int value = fallback;
	if (text) ParseNumber(std::string_view(*text), value);
	return value;
}

void KeyedStore::Clear() {
	for (Preferences& file : Instance().files) {
		file.RemoveAll();
		file.Save();
	}
}
