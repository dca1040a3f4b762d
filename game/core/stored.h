#pragma once

#include "platform/preferences.h"

#include <algorithm>
#include <limits>
#include <string>
#include <type_traits>

// One value that outlives the game: where it lies, its key, and what it is until it is set. T is a flag, a
// number or a text.
template <class T> struct Stored {
	Preferences& store;
	std::string key;
	T fallback{};

	T Get() const {
		if constexpr (std::is_same_v<T, std::string>) {
			return store.Text(key).value_or(fallback);
		} else {
			if (!store.Has(key)) return fallback;
			if constexpr (std::is_same_v<T, bool>) return store.Flag(key);
			using Limits = std::numeric_limits<T>;
			return static_cast<T>(std::clamp<double>(store.Number(key), Limits::lowest(), Limits::max()));
		}
	}

	void Set(const T& value) const { // on disk when the store is saved
		if constexpr (std::is_same_v<T, std::string>)
			store.SetText(key, value);
		else if constexpr (std::is_same_v<T, bool>)
			store.SetFlag(key, value);
		else
			store.SetNumber(key, value);
	}
};
