#pragma once

#include "platform/json.h"

#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

// application.json among the resources. The file named by VANTREL_SETTINGS overrides it key by key.
class Application {
public:
	explicit Application(const std::filesystem::path& file);
	explicit Application(Json content) : content(std::move(content)) {}

	// What the publisher was told about this application, such as "CFBundleVersion"; empty when unset.
	std::string Info(std::string_view key) const;
	std::vector<std::string> InfoList(std::string_view key) const; // a single text is a list of one
	std::vector<std::string> UrlSchemes() const;

	// Settings by their dotted name, such as "game.server"; the fallback when unset.
	std::string Setting(std::string_view key, std::string_view fallback = {}) const;
	// An address on the host that this setting names; empty without one, and then nothing may be sent. The
	// setting may name a scheme, too.
	std::string Address(std::string_view hostKey, std::string_view path) const;
	double NumberSetting(std::string_view key, double fallback = 0) const;
	Json ListSetting(std::string_view key) const; // empty when unset

	Json content; // {"info": {...}, "settings": {...}}
};
