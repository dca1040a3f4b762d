/*
 * Shows one message through the notification service on the session bus and tells whether the
 * service answered. A cheap look for a bus comes first, then the connection, then one blocking
 * call with a limit of two seconds.
 */
#include "platform/desktop_notifications.h"

#include <cstdlib>
#include <filesystem>
#include <gio/gio.h>
#include <memory>

template <auto release> struct Freed {
	template <class T> void operator()(T* object) const { release(object); }
};

// Without one, asking for it would start a bus that nobody listens on.
static bool HasBus() {
	if (std::getenv("DBUS_SESSION_BUS_ADDRESS")) return true;
	const char* folder = std::getenv("XDG_RUNTIME_DIR");
	std::error_code error;
	return folder && std::filesystem::exists(std::filesystem::path(folder) / "bus", error);
}

bool NotifyDesktop(const std::string& application, const std::string& text) {
	constexpr int patience = 2000; // ms
	if (!HasBus()) return false;
	const std::unique_ptr<GDBusConnection, Freed<g_object_unref>> bus(
		g_bus_get_sync(G_BUS_TYPE_SESSION, nullptr, nullptr));
	if (!bus) return false;
	// GLib's shared session connection ends the whole process by default when the bus closes; the
	// game must outlive it.
	g_dbus_connection_set_exit_on_close(bus.get(), FALSE);

	GVariantBuilder actions, hints;
	g_variant_builder_init(&actions, G_VARIANT_TYPE("as"));
	g_variant_builder_init(&hints, G_VARIANT_TYPE("a{sv}"));
	const std::unique_ptr<char, Freed<g_free>> body(g_markup_escape_text(text.c_str(), -1));
	// The floating message takes in both builders, and the call takes the message, so none of them
	// is freed here.
	GVariant* message = g_variant_new("(susssasa{sv}i)", application.c_str(), guint32(0),
		"applications-games", application.c_str(), body.get(), &actions, &hints, -1);
	const std::unique_ptr<GVariant, Freed<g_variant_unref>> answer(g_dbus_connection_call_sync(bus.get(),
		"org.freedesktop.Notifications", "/org/freedesktop/Notifications", "org.freedesktop.Notifications",
		"Notify", message, G_VARIANT_TYPE("(u)"), G_DBUS_CALL_FLAGS_NONE, patience, nullptr, nullptr));
	return bool(answer);
}
