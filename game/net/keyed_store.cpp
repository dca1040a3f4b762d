/*
 * Stores texts in one file per group, under a key made for the present login and with a check in
 * front that binds the text to that login. Reading first moves an entry with a plain key to the
 * login's own key, then compares the check and removes what doesn't match. Changes made by Put
 * need a Flush of their group to reach the disk.
 */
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

static std::string Login() { return LocalSettings::Instance().Login(); }

static std::string KeyOf(KeyedStore::Name name) { return LocalSettings::Instance().KeyOfPlayer(name.text); }

// 16 hex digits from the hashes of value and owner, so the same value has another check under
// another owner.
static std::string MakeCheck(std::string_view value, const std::string& owner) {
	return fmt::format("{:016x}", Hash64(value) ^ Hash64("account " + owner));
}

// None if it was stored for somebody else, or changed since.
static std::optional<std::string> Unpack(const std::string& stored, const std::string& owner) {
	constexpr std::size_t checkLength = 16;
	// An entry shorter than a check gives an empty value here instead of an exception from substr,
	// and then fails the comparison.
	const std::string_view value = std::string_view(stored).substr(std::min(checkLength, stored.size()));
	if (!stored.starts_with(MakeCheck(value, owner))) return {};
	return std::string(value);
}

// Older entries know their account alone. They go to the kind of login that asks first, which is the
// remembered one.
void KeyedStore::TakeOver(Name name) {
	const LocalSettings& settings = LocalSettings::Instance();
	const auto stored = Of(name.group).Text(name.text);
	if (!stored || settings.loginType.Get().empty()) return;
	// The old check was made with the account, while Put makes a new one with the login.
	if (const auto value = Unpack(*stored, settings.loginAccount)) Put(name, *value);
}

void KeyedStore::Put(Name name, std::string_view value) {
	Of(name.group).SetText(KeyOf(name), MakeCheck(value, Login()).append(value));
	// If the plain entry stayed, the next Read would take it over again and replace the newer
	// value.
	Of(name.group).Remove(name.text);
}

void KeyedStore::Flush(Group group) { Of(group).Save(); }

std::optional<std::string> KeyedStore::Read(Name name) {
	TakeOver(name);
	const auto stored = Of(name.group).Text(KeyOf(name));
	if (!stored) return {};
	auto value = Unpack(*stored, Login());
	if (!value) {
		Log(fmt::format("dropped \"{}\", which somebody has changed", name.text));
		Of(name.group).Remove(KeyOf(name));
	}
	return value;
}

int KeyedStore::ReadInt(Name name, int fallback) {
	const auto text = Read(name);
	int value = fallback;
	// An absent or dropped entry leaves the fallback.
	if (text) ParseNumber(std::string_view(*text), value);
	return value;
}

void KeyedStore::Clear() {
	for (Preferences& file : Instance().files) {
		file.RemoveAll();
		file.Save();
	}
}
