#pragma once

#include "engine/prefab.h"

#include <cstddef>
#include <memory>
#include <span>
#include <string_view>

// T is Texture, Atlas, Font, Sound or std::string. Owners share what they load.
class Resources {
public:
	// A missing one is logged once and yields a stand-in, never null.
	template <class T> std::shared_ptr<T> Load(std::string_view path);
	// Null if it is missing.
	template <class T> std::shared_ptr<T> Find(std::string_view path);
	template <class T> std::shared_ptr<T> Decode(std::span<const std::byte>);
	// Drops what nobody holds.
	void Trim();
};
