#pragma once

#include "game/core/service.h"
#include "game/core/stored.h"
#include "platform/signal.h"

#include <string>

struct Platform;

// All that the player chose on this device, and what the game remembers for him. Each member reads and writes
// one value: `if (settings.notifications)`, `settings.musicVolume = 0.5f`.
class LocalSettings : public Service<LocalSettings> {
public:
	explicit LocalSettings(Platform& platform);

	Signal<> settingsChanged; // after each change of the members down to `notifications`

	template <class T> class Value {
	public:
		Value(const Value&) = delete;
		operator T() const { return Get(); }
		T Get() const { return Place().Get(); }
		Value& operator=(const T& value) {
			Set(value);
			return *this;
		}

	private:
		friend LocalSettings;
		// The player's own changes with the login. Dispatched: announced also as an event.
		enum class Kind { Plain, Saved, Players, Announced, Dispatched };
		Value(LocalSettings& owner, Preferences& store, const char* key, T fallback, Kind kind)
			: owner(owner), stored{store, key, std::move(fallback)}, kind(kind) {}
		void Set(T value);
		Stored<T> Place() const;

		LocalSettings& owner;
		const Stored<T> stored;
		const Kind kind;
	};

private:
	using Flag = Value<bool>;
	using Number = Value<int>;
	using Volume = Value<float>; // kept within 0 to 1
	using Text = Value<std::string>;

	Preferences &preferences, &credentials;

public:
	Volume musicVolume{*this, preferences, "music_volume", 0.8f, Volume::Kind::Announced};
	Volume effectVolume{*this, preferences, "effect_volume", 1.0f, Volume::Kind::Announced};
	Flag skipConfirmOne{*this, preferences, "skip_confirm_one", true, Flag::Kind::Announced};
	Flag skipConfirmTen{*this, preferences, "skip_confirm_ten", true, Flag::Kind::Announced};
	Number animationSpeed{*this, preferences, "animation_speed", 0, Number::Kind::Announced}; // 0-2
	Flag confirmSkillUse{*this, preferences, "confirm_skill_use", true, Flag::Kind::Announced};
	Flag shareCards{*this, preferences, "share_cards", true, Flag::Kind::Announced};
	Flag notifications{*this, preferences, "notifications", true, Flag::Kind::Dispatched};

	// The login that is remembered; all but its type lie with the credentials.
	Text loginType{*this, preferences, "login_type", "", Text::Kind::Saved}; // "ZQ", "Pixtal", "Guest"
	Text loginAccount{*this, credentials, "login_account", "", Text::Kind::Saved};
	Text loginSecret{*this, credentials, "login_secret", "", Text::Kind::Saved};
	Text loginExtra1{*this, credentials, "login_extra1", "", Text::Kind::Saved};
	Text loginExtra2{*this, credentials, "login_extra2", "", Text::Kind::Saved};
	Text formerLogin{*this, credentials, "former_login", "", Text::Kind::Saved}; // see FormerPlayer
	Text boundAccount{*this, credentials, "bound_account", "", Text::Kind::Players};
	Text playerName{*this, credentials, "player_name", "", Text::Kind::Players};
	Number loginValue{*this, preferences, "login_value", 0, Number::Kind::Players}; // above 1: a known player

	// Sort orders of the lists, 1 to 20.
	Number cardSortNormal{*this, preferences, "card_sort_normal", 1, Number::Kind::Plain};
	Number cardSort{*this, preferences, "card_sort", 1, Number::Kind::Plain};
	Number teamSort{*this, preferences, "team_sort", 1, Number::Kind::Plain};
	Number sellSort{*this, preferences, "sell_sort", 1, Number::Kind::Plain};
	Number materialSort{*this, preferences, "material_sort", 1, Number::Kind::Plain};
	Number supportSort{*this, preferences, "support_sort", 2, Number::Kind::Plain};
	Number rankingKind{*this, preferences, "ranking_kind", 1, Number::Kind::Plain};

	Number carouselPosition{*this, preferences, "carousel_position", 1, Number::Kind::Players};
	Number tutorialStep{*this, preferences, "tutorial_step", 0, Number::Kind::Players};
	Flag tip1Seen{*this, preferences, "tip1_seen", false, Flag::Kind::Players};
	Flag tip2Seen{*this, preferences, "tip2_seen", false, Flag::Kind::Players};
	Flag tip3Seen{*this, preferences, "tip3_seen", false, Flag::Kind::Players};
	Number promptTime{*this, preferences, "prompt_time", 0, Number::Kind::Players};
	Number promptCount{*this, preferences, "prompt_count", 0, Number::Kind::Players};

	Number dataVersion{*this, preferences, "data_version", 0, Number::Kind::Saved}; // of what is stored here

	// Whoever logs in finds his own things: what is stored for the player of the remembered login lies under
	// this key.
	std::string KeyOfPlayer(std::string_view name) const;
	std::string Login() const;
	void AddOwnAddress(std::string_view address); // who logs in with it finds the same things

	bool IsFirstRun() const { return !preferences.Has("first_run_done"); }
	void SetFirstRunDone() { preferences.SetFlag("first_run_done", true); }

	void Save() { preferences.Save(); }

	// Forgets all but volumes, skill question, card messages and notifications.
	void Wipe();
};
