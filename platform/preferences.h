#pragma once

#include <filesystem>
#include <map>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <variant>

// Values by key, kept in a file with a copy. They reach the disk with Save(), which replaces both whole. What
// can't be read is set aside, never overwritten. May be used from any thread.
class Preferences {
public:
	enum class Reader { Anyone, OwnerOnly };
	explicit Preferences(std::filesystem::path file, Reader reader = Reader::Anyone);

	bool Flag(std::string_view key) const;     // false when absent
	double Number(std::string_view key) const; // 0 when absent
	std::optional<std::string> Text(std::string_view key) const;
	bool Has(std::string_view key) const;

	void SetFlag(std::string_view key, bool);
	void SetNumber(std::string_view key, double);
	void SetText(std::string_view key, std::string_view);
	void Remove(std::string_view key);
	void RemoveAll();

	bool Save(); // false, and logged, when the disk refuses; the values stay in memory
	void Load(); // forgets what was not saved

private:
	using Value = std::variant<bool, double, std::string>;
	template <class T> std::optional<T> Find(std::string_view key) const;
	void Set(std::string_view key, Value);

	const std::filesystem::path file;
	const Reader reader;
	std::mutex saving; // taken first: one save at a time
	mutable std::mutex mutex;
	std::map<std::string, Value, std::less<>> values;
	bool changed = false;
};
