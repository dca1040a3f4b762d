/*
 * Connects the program with the Linux desktop through GIO: it finds and starts the handler of a
 * URL scheme, and makes the program itself such a handler. For the latter it writes a desktop
 * entry into the user's data folder, loads it back and sets it as default for each scheme that has
 * another handler or none. It also finds the folder for pictures.
 */
#include "platform/desktop_entry.h"

#include "platform/platform.h"

#include "platform/application.h"
#include "platform/files.h"
#include "platform/log.h"

#include <gio/gdesktopappinfo.h>
#include <memory>

namespace fs = std::filesystem;

namespace {

// Makes a C release function part of the deleter's type, so the unique_ptr needs no stored
// function pointer.
template <auto release> struct Release {
	template <class T> void operator()(T* object) const { release(object); }
};
using AppInfo = std::unique_ptr<GAppInfo, Release<g_object_unref>>;

AppInfo HandlerOf(const std::string& scheme) {
	return AppInfo(scheme.empty() ? nullptr : g_app_info_get_default_for_uri_scheme(scheme.c_str()));
}

// One argument of an entry's command line.
std::string Quoted(const std::string& argument) {
	std::string quoted = "\"";
	for (const char c : argument) {
		// These four keep a special meaning within double quotes and need a backslash. A percent
		// sign starts a field code and is doubled: 5% becomes "5%%".
		if (std::string_view("\"`$\\").find(c) != std::string_view::npos) quoted += '\\';
		if (c == '%') quoted += '%';
		quoted += c;
	}
	return quoted + '"';
}

} // namespace

bool HasHandler(const std::string& scheme) { return bool(HandlerOf(scheme)); }

bool StartHandler(const std::string& scheme, const std::string& url) {
	const AppInfo handler = HandlerOf(scheme);
	if (!handler) return false;
	// A list of one on the stack, pointing into url, so there is nothing to free.
	GList urls{.data = const_cast<char*>(url.c_str())};
	return g_app_info_launch_uris(handler.get(), &urls, nullptr, nullptr);
}

void RegisterSchemes(
	const Application& application, const fs::path& data, const std::vector<std::string>& schemes) {
	std::error_code error;
	const fs::path program = fs::read_symlink("/proc/self/exe", error);
	const std::string name = application.Info("CFBundleIdentifier") + ".desktop";
	const fs::path file = fs::path(g_get_user_data_dir()) / "applications" / name;

	std::string types;
	for (const std::string& scheme : schemes) types += "x-scheme-handler/" + scheme + ";";
	// The desktop puts the URL in place of %u, which must stay outside the quotes. The data path
	// is absolute because the working folder may differ then.
	const std::string command = Quoted(program) + " --data " + Quoted(fs::absolute(data)) + " %u";
	const std::unique_ptr<GKeyFile, Release<g_key_file_unref>> entry(g_key_file_new());
	const auto set = [&](const char* key, const std::string& value) {
		g_key_file_set_string(entry.get(), G_KEY_FILE_DESKTOP_GROUP, key, value.c_str());
	};
	set("Type", "Application");
	set("Name", application.Info("CFBundleDisplayName"));
	set("Exec", command);
	set("NoDisplay", "true");
	set("MimeType", types);
	const std::unique_ptr<char, Release<g_free>> text(g_key_file_to_data(entry.get(), nullptr, nullptr));
	// An unchanged entry is not written again; if writing fails, no scheme is registered.
	if (ReadTextFile(file) != text.get() && !WriteFile(file, AsBytes(text.get()))) return;

	const AppInfo game(G_APP_INFO(g_desktop_app_info_new_from_filename(file.c_str())));
	for (const std::string& scheme : schemes) {
		const AppInfo handler = HandlerOf(scheme);
		// Already the default, so the user's settings are left untouched.
		if (game && handler && g_app_info_equal(game.get(), handler.get())) continue;
		const std::string type = "x-scheme-handler/" + scheme;
		if (!game || !g_app_info_set_as_default_for_type(game.get(), type.c_str(), nullptr))
			Log("The desktop does not take the game's scheme " + scheme);
	}
}

fs::path PicturesFolder() {
	// Null if the desktop has no such folder set; the home folder serves then.
	const char* folder = g_get_user_special_dir(G_USER_DIRECTORY_PICTURES);
	return folder ? folder : g_get_home_dir();
}
