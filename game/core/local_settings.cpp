/*
 * Reads and writes the device's settings through small Value members, each tied to a key in one of
 * two stores. A player's own values have a key made from the name and a hash of the login that
 * owns them, so they change with the remembered login. Set then decides by the value's kind
 * whether to save and whom to tell.
 */
#include "game/core/local_settings.h"

#include "game/core/event_hub.h"
#include "game/core/former_logins.h"
#include "game/data/login_type.h"
#include "platform/platform.h"
#include "platform/text.h"

#include <algorithm>
#include <fmt/format.h>

LocalSettings::LocalSettings(Platform& platform)
	: preferences(platform.preferences), credentials(platform.credentials) {}

// Stored values are found only by this exact form; another format or hash would leave them behind.
static std::string KeyOf(std::string_view name, std::string_view login) {
	return fmt::format("{} {:016x}", name, Hash64(login));
}

// Under which login a player's things lie: the first that he had here.
static std::string OwnerOf(const Preferences& credentials, std::string_view type, std::string_view account) {
	const std::string login = fmt::format("{} {}", type, account);
	// A login without an owner entry owns itself.
	return credentials.Text(KeyOf("owner", login)).value_or(login);
}

std::string LocalSettings::Login() const { return OwnerOf(credentials, loginType.Get(), loginAccount.Get()); }

void LocalSettings::AddOwnAddress(std::string_view address) {
	// Stores the owner that Login has already resolved, so one lookup in OwnerOf is enough.
	credentials.SetText(KeyOf("owner", fmt::format("{} {}", LoginType::mail, address)), Login());
}

std::string LocalSettings::KeyOfPlayer(std::string_view name) const { return KeyOf(name, Login()); }

bool HasPlayed(const Preferences& preferences, std::string_view type, std::string_view account) {
	return preferences.Has(KeyOf("login_value", fmt::format("{} {}", type, account)));
}

// Takes type and account, so it also answers for a login that is not the remembered one.
std::string PlayerOf(const Preferences& credentials, std::string_view type, std::string_view account) {
	return credentials.Text(KeyOf("player_name", OwnerOf(credentials, type, account))).value_or("");
}

std::string AddressOf(const Preferences& credentials, std::string_view type, std::string_view account) {
	return credentials.Text(KeyOf("bound_account", OwnerOf(credentials, type, account))).value_or("");
}

// Worked out at each access, because the login may have changed since the last one.
template <class T> Stored<T> LocalSettings::Value<T>::Place() const {
	return kind == Kind::Players ? Stored<T>{stored.store, owner.KeyOfPlayer(stored.key), stored.fallback}
								 : stored;
}

template <class T> void LocalSettings::Value<T>::Set(T value) {
	if constexpr (std::is_same_v<T, float>) value = std::clamp(value, 0.0f, 1.0f);
	// Compared before writing, as the old value is gone afterwards.
	const bool changed = value != Get();
	Place().Set(value);

	// Relies on the order of Kind: Announced and Dispatched come last. Announced numbers and
	// volumes stay unsaved until Save is called.
	const bool isSwitch = std::is_same_v<T, bool> && kind >= Kind::Announced; // sliders change too often
	if (kind == Kind::Saved || kind == Kind::Players || isSwitch) stored.store.Save();
	// Raised even when the value stays the same; only the event below needs a change.
	if (kind >= Kind::Announced) owner.settingsChanged.Raise();
	if (kind == Kind::Dispatched && changed) EventHub::notificationOption.Raise();
}

// Set and Place are defined in this file, so a Value of another type needs its own line here to
// link.
template class LocalSettings::Value<bool>;
template class LocalSettings::Value<int>;
template class LocalSettings::Value<float>;
template class LocalSettings::Value<std::string>;

void LocalSettings::Wipe() {
	// Copied out first, since each member reads from the store that is about to be emptied. The
	// data version survives too.
	const float music = musicVolume, effects = effectVolume;
	const int version = dataVersion;
	const bool skills = confirmSkillUse, share = shareCards, notify = notifications;
	preferences.RemoveAll();
	credentials.RemoveAll();
	musicVolume = music;
	effectVolume = effects;
	confirmSkillUse = skills;
	shareCards = share;
	notifications = notify;
	dataVersion = version;
	// Setting the volumes doesn't save them, and nothing has saved the emptied credentials yet.
	preferences.Save();
	credentials.Save();
}
