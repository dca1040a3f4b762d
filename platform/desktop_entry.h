#pragma once

#include <filesystem>
#include <string>
#include <vector>

class Application;

// What the desktop knows about applications and their URL schemes. Schemes are in lower case.
bool HasHandler(const std::string& scheme);
bool StartHandler(const std::string& scheme, const std::string& url);

// Has the desktop start this program on this folder for the schemes.
void RegisterSchemes(
	const Application&, const std::filesystem::path& data, const std::vector<std::string>& schemes);
