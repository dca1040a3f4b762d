/*
 * Looks a function up by its name in a fixed table and passes the arguments on, or answers an
 * empty text if the name isn't there.
 */
#include "game/bridge/native_entry_points.h"

#include "game/bridge/system_information.h"

#include <fmt/format.h>
#include <functional>
#include <map>

std::string NativeEntryPoints::Call(std::string_view name, const std::vector<std::string>& arguments) {
	using Function = std::function<std::string(const std::vector<std::string>&)>;
	// std::less<> lets find compare the string_view directly, without a std::string made for each
	// call.
	static const std::map<std::string, Function, std::less<>> table = {
		{"_diskFreeSpaces",
			[](const auto&) { return fmt::format("{}", Native::SystemInformation::DiskFreeSpaces()); }},
		{"_GetLocale", [](const auto&) { return Native::SystemInformation::GetLocale(); }},
	};
	const auto function = table.find(name);
	return function == table.end() ? std::string() : function->second(arguments);
}
