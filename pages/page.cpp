/*
 * Runs one web page in an offscreen window and paints it into memory that the game hands over. The
 * game's orders enter through Do, and reports go back through Tell. Handlers answers the engine's
 * signals, refusing files, permissions and other things that would need a desktop. Navigation
 * waits for the game's answer, input goes to the engine one event at a time, and the next picture
 * waits until the last one is taken. Timers and asynchronous calls hold a bare pointer to the
 * page, so its destructor has to stop them.
 */
#include "pages/page.h"

#include "platform/http.h"
#include "platform/text.h"
#include "platform/web_view.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <sys/mman.h>
#include <unistd.h>

namespace {

// As the game names what goes wrong.
int HttpCodeOf(const GError& error) {
	constexpr int cancelled = -999;
	if (g_error_matches(&error, WEBKIT_NETWORK_ERROR, WEBKIT_NETWORK_ERROR_CANCELLED)) return cancelled;
	if (g_error_matches(&error, G_RESOLVER_ERROR, G_RESOLVER_ERROR_NOT_FOUND)) return HttpError::HostNotFound;
	if (error.domain == G_TLS_ERROR) return HttpError::NotSecure;
	// So ends, now and then, what the engine itself leaves because of its certificate.
	if (g_error_matches(&error, G_IO_ERROR, G_IO_ERROR_CANCELLED)) return HttpError::NotSecure;
	if (g_error_matches(&error, G_IO_ERROR, G_IO_ERROR_CONNECTION_REFUSED)) return HttpError::NotConnected;
	if (g_error_matches(&error, G_IO_ERROR, G_IO_ERROR_NETWORK_UNREACHABLE)) return HttpError::NoNetwork;
	return HttpError::Other;
}

// As much as the game is ever told: a page may be endless.
std::string Beginning(std::string_view text) { return std::string(text.substr(0, 64 << 10)); }

} // namespace

// Of the engine's signals; true where the engine should do nothing more about it.
struct Page::Handlers {
	static gboolean Decide(
		WebKitWebView* view, WebKitPolicyDecision* decision, WebKitPolicyDecisionType type, Page* page) {
		if (type == WEBKIT_POLICY_DECISION_TYPE_RESPONSE) {
			const auto response = WEBKIT_RESPONSE_POLICY_DECISION(decision);
			// FALSE leaves what the engine can show to its usual course; any other type would
			// become a download.
			if (webkit_response_policy_decision_is_mime_type_supported(response)) return FALSE;
			webkit_policy_decision_ignore(decision);
			page->Tell("trouble", {{"what", "file"}});
			return TRUE;
		}
		const auto action = webkit_navigation_policy_decision_get_navigation_action(
			WEBKIT_NAVIGATION_POLICY_DECISION(decision));
		WebKitURIRequest* request = webkit_navigation_action_get_request(action);
		if (type == WEBKIT_POLICY_DECISION_TYPE_NEW_WINDOW_ACTION) { // there is only this one
			webkit_policy_decision_ignore(decision);
			// This load comes back here as an ordinary navigation, so the game is still asked
			// about it.
			webkit_web_view_load_request(view, request);
			return TRUE;
		}
		// The reference keeps the decision alive until Answer; TRUE tells the engine that it will
		// be settled later. The question's number is its index, so answered entries are emptied
		// and not erased, or later numbers would shift.
		page->decisions.push_back(WEBKIT_POLICY_DECISION(g_object_ref(decision)));
		page->Tell("asks", {{"question", page->decisions.size() - 1},
							   {"url", Beginning(webkit_uri_request_get_uri(request))}});
		return TRUE;
	}

	static void Changed(WebKitWebView* view, WebKitLoadEvent event, Page* page) {
		const char* url = webkit_web_view_get_uri(view);
		const Json where{{"url", url ? url : ""}};
		if (event == WEBKIT_LOAD_STARTED) {
			page->hasFailed = false;
			page->Tell("started", where);
		} else if (event == WEBKIT_LOAD_COMMITTED) {
			page->Tell("arrived", where);
		} else if (event == WEBKIT_LOAD_FINISHED && !page->hasFailed) {
			// WebKit reports the end of a failed load too, which hasFailed holds back. The title
			// is fetched by a script, so "finished" is told later, from OnFinished.
			page->RunScript("document.title", &Page::OnFinished);
		}
	}

	static gboolean Failed(WebKitWebView*, WebKitLoadEvent, const char*, const GError* error, Page* page) {
		// Errors of WebKit's policy keep their own code; the others are translated into the codes
		// the game knows.
		const bool isRefused = error->domain == WEBKIT_POLICY_ERROR;
		page->Fail(isRefused ? webErrorDomain : httpErrorDomain, isRefused ? error->code : HttpCodeOf(*error),
			error->message);
		return TRUE;
	}

	static gboolean Distrusted(
		WebKitWebView*, const char*, GTlsCertificate*, GTlsCertificateFlags, Page* page) {
		page->Fail(httpErrorDomain, HttpError::BadCertificate, "The certificate is not to be trusted");
		return TRUE;
	}

	static void Crashed(WebKitWebView*, WebKitWebProcessTerminationReason, Page* page) {
		page->Fail(webErrorDomain, WebError::Crashed, "The page has crashed");
	}

	static gboolean WantsFile(WebKitWebView*, WebKitFileChooserRequest* request, Page* page) {
		webkit_file_chooser_request_cancel(request);
		page->Tell("trouble", {{"what", "file"}});
		return TRUE;
	}

	// It would lie in the player's folder, without a word to him.
	static void Downloads(WebKitWebContext*, WebKitDownload* download, Page* page) {
		// The signal comes from the context, which all pages share, so each page hears of every
		// download. Only the one it belongs to tells the game.
		webkit_download_cancel(download);
		if (webkit_download_get_web_view(download) == WEBKIT_WEB_VIEW(page->view))
			page->Tell("trouble", {{"what", "file"}});
	}

	static gboolean WantsPermission(WebKitWebView*, WebKitPermissionRequest* request, Page*) {
		webkit_permission_request_deny(request);
		return TRUE;
	}

	static gboolean WantsPassword(WebKitWebView*, WebKitAuthenticationRequest* request, Page*) {
		webkit_authentication_request_authenticate(request, nullptr); // shows what is said without one
		return TRUE;
	}

	// Windows of the desktop would open for these. The player reads what is said; a question is answered with
	// no.
	static gboolean Speaks(WebKitWebView*, WebKitScriptDialog* dialog, Page* page) {
		const auto type = webkit_script_dialog_get_dialog_type(dialog);
		// Confirmed, or a page with such a handler could keep the player from leaving it.
		if (type == WEBKIT_SCRIPT_DIALOG_BEFORE_UNLOAD_CONFIRM)
			webkit_script_dialog_confirm_set_confirmed(dialog, TRUE);
		else
			page->Tell("trouble",
				{{"what", "says"}, {"words", Beginning(webkit_script_dialog_get_message(dialog))}});
		return TRUE;
	}

	static gboolean OffersChoice(WebKitWebView*, WebKitOptionMenu* menu, GdkEvent*, GdkRectangle*, Page*) {
		const guint count = webkit_option_menu_get_n_items(menu);
		guint chosen = 0;
		while (
			chosen < count && !webkit_option_menu_item_is_selected(webkit_option_menu_get_item(menu, chosen)))
			++chosen;
		// With four items and index 1 chosen it tries 2, 3, 0 and 1, passing over labels and
		// disabled items. An empty menu takes no step, so there is no division by zero.
		for (guint step = 1; step <= count; ++step) { // each touch takes the next one
			const guint next = (chosen + step) % count;
			WebKitOptionMenuItem* item = webkit_option_menu_get_item(menu, next);
			if (webkit_option_menu_item_is_group_label(item) || !webkit_option_menu_item_is_enabled(item))
				continue;
			webkit_option_menu_activate_item(menu, next);
			break;
		}
		webkit_option_menu_close(menu);
		return TRUE;
	}

	static void Leaves(WebKitWebView*, Page* page) { page->Tell("leaves"); }

	static gboolean Nothing() { return TRUE; }

	// The toolkit would have the display keep another copy of the page.
	static gboolean Draws(GtkWidget*, cairo_t* painter, Page* page) {
		// Only notes which rows have changed; the painting is done by Draw, once the game is ready
		// for it.
		GdkRectangle area;
		if (gdk_cairo_get_clip_rectangle(painter, &area)) page->Damage(area.y, area.y + area.height);
		return TRUE;
	}
};

Page::Page(const PageHost& host, int number)
	: host(host), number(number), window(gtk_offscreen_window_new()),
	  content(webkit_user_content_manager_new()), ending(g_cancellable_new()) {
	WebKitSettings* settings = webkit_settings_new_with_settings("hardware-acceleration-policy",
		WEBKIT_HARDWARE_ACCELERATION_POLICY_NEVER, "enable-smooth-scrolling", FALSE, "enable-webgl", FALSE,
		"javascript-can-open-windows-automatically", FALSE, "enable-developer-extras", FALSE, nullptr);
	view = GTK_WIDGET(g_object_new(WEBKIT_TYPE_WEB_VIEW, "web-context", host.context, "user-content-manager",
		content, "settings", settings, nullptr));
	g_object_unref(settings);

	// Every handler gets this page as its last argument, and the destructor disconnects them by
	// the same pointer.
	const auto on = [this](gpointer source, const char* signal, auto handler) {
		g_signal_connect(source, signal, G_CALLBACK(handler), this);
	};
	on(view, "decide-policy", Handlers::Decide);
	on(view, "load-changed", Handlers::Changed);
	on(view, "load-failed", Handlers::Failed);
	on(view, "load-failed-with-tls-errors", Handlers::Distrusted);
	on(view, "web-process-terminated", Handlers::Crashed);
	on(view, "run-file-chooser", Handlers::WantsFile);
	on(view, "permission-request", Handlers::WantsPermission);
	on(view, "authenticate", Handlers::WantsPassword);
	on(view, "script-dialog", Handlers::Speaks);
	on(view, "show-option-menu", Handlers::OffersChoice);
	on(view, "close", Handlers::Leaves);
	for (const char* signal :
		{"context-menu", "print", "enter-fullscreen", "show-notification", "run-color-chooser"})
		on(view, signal, Handlers::Nothing);
	on(window, "draw", Handlers::Draws);
	on(host.context, "download-started", Handlers::Downloads);

	gtk_container_add(GTK_CONTAINER(window), view);
	// A placeholder until Resize brings the real size.
	gtk_widget_set_size_request(view, 1, 1);
	gtk_widget_show_all(window);
	gtk_widget_grab_focus(view);
	// Has to be connected before Focus, which emits this very signal on the window.
	on(window, "focus-in-event", Handlers::Nothing); // or the toolkit would look for a window of the desktop
	Focus(window);
	Focus(view);
}

// No window of a desktop, it never gets the focus by itself; without it no field would show where one types.
void Page::Focus(GtkWidget* widget) {
	GdkEvent* event = gdk_event_new(GDK_FOCUS_CHANGE);
	// The event owns this reference, and gdk_event_free gives it back. The widget must have been
	// shown by now, or it has no window to refer to.
	event->focus_change.window = GDK_WINDOW(g_object_ref(gtk_widget_get_window(widget)));
	event->focus_change.in = TRUE;
	gboolean isDone = FALSE;
	g_signal_emit_by_name(widget, "focus-in-event", event, &isDone);
	gdk_event_free(event);
}

Page::~Page() {
	// Scripts and filters under way still call back after this, but with a cancelled error, by
	// which they know not to touch the page.
	g_cancellable_cancel(ending);
	g_object_unref(ending);
	// Before the window is destroyed, so that nothing it emits on its way out reaches a page half
	// gone.
	g_signal_handlers_disconnect_by_data(view, this);
	g_signal_handlers_disconnect_by_data(window, this);
	g_signal_handlers_disconnect_by_data(host.context, this);
	// A script from the game may still be running, even without end; ending its process stops it.
	if (scripts > 0) webkit_web_view_terminate_web_process(WEBKIT_WEB_VIEW(view));
	for (WebKitPolicyDecision* decision : decisions) {
		if (decision) g_object_unref(decision);
	}
	for (GdkEvent* event : events) gdk_event_free(event);
	gtk_widget_destroy(window);
	g_object_unref(content);
	for (const guint source : {drawing, closing, waiting}) {
		if (source) g_source_remove(source);
	}
	if (pixels) munmap(pixels, std::size_t(width) * height * 4);
}

void Page::Tell(const char* what, Json details) const {
	details["page"] = number;
	details["is"] = what;
	host.game.Send(details);
}

void Page::Fail(const char* domain, int code, const char* text) {
	// Stays set until the next load starts, so that the end of this one isn't told as a success.
	hasFailed = true;
	Tell("failed", {{"domain", domain}, {"code", code}, {"text", text}});
}

void Page::Do(const std::string& order, const Json& details, int file) {
	if (order == "load") Load(details);
	if (order == "stop") webkit_web_view_stop_loading(WEBKIT_WEB_VIEW(view));
	// Counted before it starts; OnScriptRun counts it down again, and Close waits for zero.
	if (order == "run") ++scripts, RunScript(JsonText(details, "script"), &Page::OnScriptRun);
	if (order == "resize") Resize(details, file);
	if (order == "answer") Answer(details);
	// An empty band adds nothing to what has to be drawn. The call only sets off the drawing of
	// what has changed while the game held the picture.
	if (order == "taken") isTaken = true, Damage(height, 0);
	if (order == "click") Click(JsonNumber(details, "x"), JsonNumber(details, "y"));
	if (order == "scroll") Scroll(details);
	if (order == "type") Type(JsonText(details, "text"));
	if (order == "press") {
		const auto modifiers = (JsonFlag(details, "shift") ? GDK_SHIFT_MASK : 0) |
							   (JsonFlag(details, "control") ? GDK_CONTROL_MASK : 0);
		Press(gdk_keyval_from_name(JsonText(details, "key").c_str()), unsigned(modifiers));
	}
}

// Loading

void Page::Load(const Json& details) {
	// Kept in the page, as StartLoad may run only later, from the callback below.
	address = JsonText(details, "url");
	html = JsonText(details, "html");
	const std::string rules = JsonText(details, "rules");
	if (rules == guarded) return StartLoad();
	guarded = rules;
	webkit_user_content_manager_remove_all_filters(content);
	GBytes* source = g_bytes_new(rules.data(), rules.size());
	const auto done = [](GObject* store, GAsyncResult* result, gpointer data) {
		GError* error = nullptr;
		const auto filter = webkit_user_content_filter_store_save_finish(
			WEBKIT_USER_CONTENT_FILTER_STORE(store), result, &error);
		// Cancelled means that the page has been destroyed, so this check must come before data is
		// used.
		if (!filter && g_error_matches(error, G_IO_ERROR, G_IO_ERROR_CANCELLED)) return g_error_free(error);
		Page& page = *static_cast<Page*>(data);
		if (!filter) {
			page.Fail(webErrorDomain, WebError::NoEngine, error->message);
			return g_error_free(error);
		}
		webkit_user_content_manager_add_filter(page.content, filter);
		webkit_user_content_filter_unref(filter);
		page.StartLoad();
	};
	webkit_user_content_filter_store_save(host.filters, "page", source, ending, done, this);
	g_bytes_unref(source);
}

void Page::StartLoad() {
	// Text given as html goes before an address.
	if (html.empty())
		webkit_web_view_load_uri(WEBKIT_WEB_VIEW(view), address.c_str());
	else
		webkit_web_view_load_html(WEBKIT_WEB_VIEW(view), html.c_str(), nullptr);
}

void Page::Answer(const Json& details) {
	const auto question = std::size_t(JsonInteger(details, "question"));
	// Passes over numbers never given out and questions already answered; a negative number turns
	// into a huge one and is caught as well.
	if (question >= decisions.size() || !decisions[question]) return;
	// Emptied at once, so that neither a second answer nor the destructor releases it again.
	WebKitPolicyDecision* decision = std::exchange(decisions[question], nullptr);
	JsonFlag(details, "yes") ? webkit_policy_decision_use(decision) : webkit_policy_decision_ignore(decision);
	g_object_unref(decision);
}

void Page::RunScript(const std::string& script, void (Page::*then)(const std::string&)) {
	// Travels with the call and is freed by the callback, which also runs after a cancel.
	struct Run {
		Page& page;
		void (Page::*then)(const std::string&);
	};
	const auto done = [](GObject* view, GAsyncResult* result, gpointer data) {
		const std::unique_ptr<Run> run(static_cast<Run*>(data));
		GError* error = nullptr;
		JSCValue* value = webkit_web_view_evaluate_javascript_finish(WEBKIT_WEB_VIEW(view), result, &error);
		const bool hasGone = g_error_matches(error, G_IO_ERROR, G_IO_ERROR_CANCELLED);
		g_clear_error(&error);
		std::string text;
		if (value) {
			char* given = jsc_value_to_string(value);
			text = given;
			g_free(given);
			g_object_unref(value);
		}
		// After an error the text is empty, but the method is called all the same: the count of
		// scripts and the queue of events depend on it.
		if (!hasGone) (run->page.*run->then)(text);
	};
	webkit_web_view_evaluate_javascript(
		WEBKIT_WEB_VIEW(view), script.c_str(), -1, nullptr, nullptr, ending, done, new Run{*this, then});
}

void Page::OnFinished(const std::string& title) {
	const char* url = webkit_web_view_get_uri(WEBKIT_WEB_VIEW(view));
	Tell("finished", {{"title", title}, {"url", url ? url : ""}});
}

void Page::OnScriptRun(const std::string&) {
	// Removing destroys this page, so nothing may use it afterwards.
	if (--scripts == 0 && isClosing) host.remove(number);
}

void Page::Close() {
	constexpr int patience = 2; // seconds, as a script may never end
	if (scripts == 0) return host.remove(number);
	// A second order to close leaves the first timer running and starts no other.
	if (std::exchange(isClosing, true)) return;
	const auto giveUp = [](gpointer data) -> gboolean {
		Page& page = *static_cast<Page*>(data);
		// This source ends by returning FALSE; cleared here, it isn't removed once more by the
		// destructor.
		page.closing = 0;
		page.host.remove(page.number);
		return FALSE;
	};
	closing = g_timeout_add_seconds(patience, giveUp, this);
}

// What the player does

static GdkSeat* Seat() { return gdk_display_get_default_seat(gdk_display_get_default()); }

void Page::Send(GdkEvent* event, GdkDevice* device) {
	// The page owns the event from here on: SendNext frees it after its delivery, the destructor
	// if it is still queued.
	event->any.window = GDK_WINDOW(g_object_ref(gtk_widget_get_window(view)));
	gdk_event_set_device(event, device);
	events.push_back(event);
	// Only the first event sets the queue going; the rest follow as each script comes back.
	if (!isBusy) SendNext("");
}

// The engine has a queue for the pointer and another for keys: what is typed must not overtake the touch
// before it. A script that does nothing comes back when the page has seen the event.
void Page::SendNext(const std::string&) {
	constexpr int patience = 4; // seconds
	// With the timer still pending the page has answered in time. Busy without a timer means that
	// "hangs" has been told, so an empty trouble follows it now. When Send starts an idle queue,
	// neither holds.
	if (waiting)
		g_source_remove(std::exchange(waiting, 0));
	else if (isBusy)
		Tell("trouble", {{"what", ""}});
	isBusy = !events.empty();
	if (!isBusy) return;
	GdkEvent* event = events.front();
	events.pop_front();
	gtk_widget_event(view, event);
	gdk_event_free(event);
	const auto tell = [](gpointer data) -> gboolean {
		Page& page = *static_cast<Page*>(data);
		page.waiting = 0;
		page.Tell("trouble", {{"what", "hangs"}});
		return FALSE;
	};
	// Tells of the delay once for each event and drops nothing: the queue goes on whenever the
	// script returns.
	waiting = g_timeout_add_seconds(patience, tell, this);
	RunScript("0", &Page::SendNext);
}

// Milliseconds in 32 bits, so it starts again from zero after about 49.7 days.
static guint32 Now() { return guint32(g_get_monotonic_time() / 1000); }

void Page::Click(double x, double y) {
	// Three separate events, each waiting for the page to have seen the one before; the motion
	// brings the pointer there first.
	for (const GdkEventType type : {GDK_MOTION_NOTIFY, GDK_BUTTON_PRESS, GDK_BUTTON_RELEASE}) {
		GdkEvent* event = gdk_event_new(type);
		if (type == GDK_MOTION_NOTIFY) {
			event->motion.x = x;
			event->motion.y = y;
			event->motion.time = Now();
		} else {
			event->button.x = x;
			event->button.y = y;
			event->button.time = Now();
			event->button.button = GDK_BUTTON_PRIMARY;
			// GDK gives the state just before the event, so the button counts as held only at its
			// release.
			event->button.state = type == GDK_BUTTON_RELEASE ? GDK_BUTTON1_MASK : 0;
		}
		Send(event, gdk_seat_get_pointer(Seat()));
	}
}

// By so many pixels of the picture.
void Page::Scroll(const Json& details) {
	// One step of its wheel takes the engine so far, and it forgets what is less than a pixel.
	const auto steps = [](double& pixels, int side) {
		// For a side of 800 the divisor is 86: 43.6 pixels give 43 * 1.0001 / 86, about 0.5 steps,
		// and 0.6 stays for the next scroll. The small surplus keeps rounding from losing a pixel.
		// A side of 0 counts as 1, so it never divides by zero.
		const double whole = std::trunc(pixels);
		pixels -= whole;
		return whole * 1.0001 / std::floor(std::pow(std::max(side, 1), 2.0 / 3));
	};
	right += JsonNumber(details, "right");
	down += JsonNumber(details, "down");
	GdkEvent* event = gdk_event_new(GDK_SCROLL);
	event->scroll.direction = GDK_SCROLL_SMOOTH;
	event->scroll.time = Now();
	event->scroll.x = JsonNumber(details, "x");
	event->scroll.y = JsonNumber(details, "y");
	event->scroll.delta_x = steps(right, width);
	event->scroll.delta_y = steps(down, height);
	Send(event, gdk_seat_get_pointer(Seat()));
}

void Page::Type(const std::string& text) {
	// Each letter is pressed and released by itself. Capitals need no shift, as the key value
	// already tells them apart.
	for (const char32_t letter : ToUtf32(text)) Press(gdk_unicode_to_keyval(letter), 0);
}

void Page::Press(unsigned key, unsigned modifiers) {
	GdkKeymapKey* keys = nullptr;
	gint count = 0;
	gdk_keymap_get_entries_for_keyval(
		gdk_keymap_get_for_display(gdk_display_get_default()), key, &keys, &count);
	for (const GdkEventType type : {GDK_KEY_PRESS, GDK_KEY_RELEASE}) {
		GdkEvent* event = gdk_event_new(type);
		event->key.keyval = key;
		event->key.state = modifiers;
		event->key.time = Now();
		// A letter that the keyboard layout lacks has no entry, and goes out with its key value
		// alone.
		if (count > 0) event->key.hardware_keycode = guint16(keys[0].keycode);
		Send(event, gdk_seat_get_keyboard(Seat()));
	}
	g_free(keys);
}

// What the game draws

void Page::Resize(const Json& details, int file) {
	const int newWidth = int(JsonInteger(details, "width")), newHeight = int(JsonInteger(details, "height"));
	// Four bytes a pixel: 800 by 600 takes 1,920,000. Widened before multiplying, so that the
	// product doesn't overflow an int.
	const std::size_t size = std::size_t(newWidth) * newHeight * 4;
	void* memory = file < 0 || size == 0 ? MAP_FAILED : mmap(nullptr, size, PROT_WRITE, MAP_SHARED, file, 0);
	// The old memory, size and picture stay in use if the new memory can't be had.
	if (memory == MAP_FAILED) return;
	// Needs the old width and height, so it comes before they are replaced.
	if (pixels) munmap(pixels, std::size_t(width) * height * 4);
	pixels = static_cast<unsigned char*>(memory);
	width = newWidth;
	height = newHeight;
	picture = int(JsonInteger(details, "picture"));
	// The game has yet to see anything in the new memory, so it may be drawn into at once.
	isTaken = true;
	webkit_web_view_set_zoom_level(WEBKIT_WEB_VIEW(view), JsonNumber(details, "zoom", 1));
	gtk_widget_set_size_request(view, width, height);
	Damage(0, height);
}

void Page::Damage(int first, int end) {
	// Changes grow into one band: rows 10 to 20 and 50 to 60 become 10 to 60.
	top = std::min(top, std::max(first, 0));
	bottom = std::max(bottom, std::min(end, height));
	// While the game holds the picture the band is only kept, and "taken" comes back here for it.
	// One idle call is enough for all changes made before it runs.
	if (!isTaken || top >= bottom || drawing) return;
	const auto draw = [](gpointer data) -> gboolean {
		Page& page = *static_cast<Page*>(data);
		page.drawing = 0;
		page.Draw();
		return FALSE;
	};
	drawing = g_idle_add(draw, this);
}

void Page::Draw() {
	if (!isTaken || !pixels) return;
	// Paints straight into the shared memory; the row length of width * 4 has to match the size
	// mapped in Resize.
	cairo_surface_t* surface =
		cairo_image_surface_create_for_data(pixels, CAIRO_FORMAT_RGB24, width, height, width * 4);
	cairo_t* painter = cairo_create(surface);
	cairo_rectangle(painter, 0, top, width, bottom - top);
	cairo_clip(painter);
	// White first, as a page needn't paint its own background and the old picture would show
	// through.
	cairo_set_source_rgb(painter, 1, 1, 1);
	cairo_paint(painter);
	gtk_widget_draw(view, painter);
	cairo_destroy(painter);
	cairo_surface_destroy(surface);
	// From here the memory is the game's to read; nothing is drawn until it says "taken" or sends
	// new memory.
	isTaken = false;
	Tell("drawn", {{"picture", picture}, {"top", top}, {"bottom", bottom}});
	// An empty band, top below bottom, so that the next change sets both ends. It is reset only
	// after Tell has sent the old values.
	top = height;
	bottom = 0;
}
