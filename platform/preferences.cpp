/*
 * Keeps flags, numbers and texts by key in memory and exchanges them whole with a JSON file.
 * Lookups and changes work on the map under one mutex; a change that alters something sets a mark,
 * without which saving writes nothing. A second mutex, held for a whole load or save, keeps these
 * from overlapping.
 */
#include "platform/preferences.h"

#include "platform/kept_json.h"

Preferences::Preferences(std::filesystem::path file, Reader reader) : file(std::move(file)), reader(reader) {
	Load();
}

void Preferences::Load() {
	std::scoped_lock lock(saving, mutex);
	values.clear();
	changed = false;
	const Json json = ReadKept(file);
	// Null, arrays and objects match no case, so they are dropped here and missing from the next
	// file written. Integers become doubles too.
	for (const auto& [key, value] : json.items()) {
		if (value.is_boolean()) values[key] = value.get<bool>();
		if (value.is_number()) values[key] = value.get<double>();
		if (value.is_string()) values[key] = value.get<std::string>();
	}
}

bool Preferences::Save() {
	std::scoped_lock order(saving);
	Json json = Json::object();
	{
		std::scoped_lock lock(mutex);
		if (!changed) return true;
		for (const auto& entry : values)
			std::visit([&](const auto& value) { json[entry.first] = value; }, entry.second);
		// Cleared before the write, which runs without the mutex: a change made meanwhile sets it
		// again for the next Save. A failed write sets it back below.
		changed = false;
	}
	const FileMode mode = reader == Reader::OwnerOnly ? FileMode::OwnerOnly : FileMode::Everyone;
	if (WriteKept(file, std::move(json), mode)) return true;
	std::scoped_lock lock(mutex);
	changed = true;
	return false;
}

template <class T> std::optional<T> Preferences::Find(std::string_view key) const {
	std::scoped_lock lock(mutex);
	const auto place = values.find(key);
	// A value of another type counts as absent: Number on a text gives 0.
	const T* value = place == values.end() ? nullptr : std::get_if<T>(&place->second);
	return value ? std::optional(*value) : std::nullopt;
}

void Preferences::Set(std::string_view key, Value value) {
	std::scoped_lock lock(mutex);
	const auto [place, isNew] = values.try_emplace(std::string(key), value);
	// Must come before the move below. A new key needs isNew, since its stored value already
	// equals the given one. Writing 1 over 1 marks nothing; a flag over a number does.
	changed = changed || isNew || place->second != value;
	place->second = std::move(value);
}

bool Preferences::Flag(std::string_view key) const { return Find<bool>(key).value_or(false); }

double Preferences::Number(std::string_view key) const { return Find<double>(key).value_or(0); }

std::optional<std::string> Preferences::Text(std::string_view key) const { return Find<std::string>(key); }

bool Preferences::Has(std::string_view key) const {
	std::scoped_lock lock(mutex);
	return values.contains(key);
}

void Preferences::SetFlag(std::string_view key, bool flag) { Set(key, flag); }

void Preferences::SetNumber(std::string_view key, double number) { Set(key, number); }

void Preferences::SetText(std::string_view key, std::string_view text) { Set(key, std::string(text)); }

void Preferences::Remove(std::string_view key) {
	std::scoped_lock lock(mutex);
	const auto place = values.find(key);
	if (place == values.end()) return;
	values.erase(place);
	changed = true;
}

void Preferences::RemoveAll() {
	std::scoped_lock lock(mutex);
	changed = changed || !values.empty();
	values.clear();
}
