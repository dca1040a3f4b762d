/*
 * Loads a JSON object with an "info" and a "settings" part and answers look-ups in it. A second
 * file, named by an environment variable, is laid over the first while the object is built; the
 * look-ups after that only read. They all reach their part through Part, so one that is absent or
 * of another type acts like an empty one.
 */
#include "platform/application.h"

#include "platform/files.h"
#include "platform/log.h"

#include <cstdlib>

namespace {

// Falls back to an empty object, with a line in the log, when the text can't be read, isn't JSON
// or has something other than an object at its top.
Json Read(const std::filesystem::path& file) {
	const auto text = ReadTextFile(file);
	const auto json = text ? ParseJson(*text) : std::nullopt;
	if (json && json->is_object()) return *json;
	Log("The settings in " + file.string() + (text ? " are no valid JSON" : " can't be read"));
	return Json::object();
}

// Returns a reference, so the empty object has to be static to outlive the call.
const Json& Part(const Json& content, const char* name) {
	static const Json empty = Json::object();
	const auto part = content.find(name);
	return part != content.end() && part->is_object() ? *part : empty;
}

} // namespace

Application::Application(const std::filesystem::path& file) : content(Read(file)) {
	const char* overrides = std::getenv("VANTREL_SETTINGS");
	if (!overrides || !*overrides) return;
	const Json own = Read(overrides);
	for (const char* part : {"info", "settings"}) {
		// Indexing by name adds a null for an absent part, which becomes an object here so that
		// update has something to fill.
		if (!content[part].is_object()) content[part] = Json::object();
		// Merges one level deep: {"a": 1, "b": 2} with {"b": 3} gives {"a": 1, "b": 3}, but a
		// nested object is replaced as a whole.
		content[part].update(Part(own, part));
	}
}

std::string Application::Info(std::string_view key) const {
	return JsonText(Part(content, "info"), std::string(key).c_str());
}

std::vector<std::string> Application::InfoList(std::string_view key) const {
	const auto found = Part(content, "info").find(key);
	if (found == Part(content, "info").end()) return {};
	std::vector<std::string> texts;
	// Wraps a lone value so that both forms take the same loop.
	for (const Json& text : found->is_array() ? *found : Json::array({*found})) {
		if (text.is_string() && text != "") texts.push_back(text);
	}
	return texts;
}

std::vector<std::string> Application::UrlSchemes() const {
	std::vector<std::string> schemes;
	for (const Json& type : Part(content, "info").value("CFBundleURLTypes", Json::array())) {
		for (const Json& scheme : type.value("CFBundleURLSchemes", Json::array())) {
			if (scheme.is_string()) schemes.push_back(scheme);
		}
	}
	return schemes;
}

std::string Application::Setting(std::string_view key, std::string_view fallback) const {
	return JsonText(Part(content, "settings"), std::string(key).c_str(), fallback);
}

std::string Application::Address(std::string_view hostKey, std::string_view path) const {
	const std::string host = Setting(hostKey);
	if (host.empty()) return {};
	// A host without "://" gets plain http. The path is appended as it is, so the caller brings
	// its leading slash.
	return (host.find("://") == host.npos ? "http://" : "") + host + std::string(path);
}

double Application::NumberSetting(std::string_view key, double fallback) const {
	return JsonNumber(Part(content, "settings"), std::string(key).c_str(), fallback);
}

Json Application::ListSetting(std::string_view key) const {
	const Json& settings = Part(content, "settings");
	const auto list = settings.find(key);
	return list != settings.end() && list->is_array() ? *list : Json::array();
}
