/*
 * Shows the game in an SDL window and passes what the player does to Input. Pump empties SDL's
 * queue, and Handle turns its events into touches, keys and text in design pixels. Draw and
 * Screenshot both let Arrange note down a frame, camera by camera, before the graphics send
 * pictures and finish it. For each camera, WhatIsSeen picks and sorts the renderers and Clips
 * works out how far each is cut. If nothing could be opened, `graphics` stays null, and drawing
 * does nothing.
 */
#include "engine/display.h"

#include "engine/engine.h"
#include "engine/filled_area.h"
#include "engine/painter.h"
#include "engine/quiet.h"
#include "engine/sound_device.h"
#include "platform/log.h"
#include "platform/platform.h"

#include <SDL.h>

#include <algorithm>
#include <limits>
#include <unordered_map>

#ifdef __SANITIZE_ADDRESS__
// Graphics drivers stay loaded: what an unloaded one forgot to free would count as a leak of the game.
extern "C" int dlclose(void*) { return 0; }
#endif

namespace {

constexpr int mouseFinger = 0;
constexpr int longestHold = 15; // frames
// A larger one would hide behind the bars of a small desktop.
constexpr float shareOfDesktop = 0.9f;

// What a field of text understands besides letters.
constexpr std::pair<SDL_Keycode, const char*> editingKeys[] = {{SDLK_ESCAPE, "Escape"},
	{SDLK_AC_BACK, "Escape"}, {SDLK_RETURN, "Return"}, {SDLK_KP_ENTER, "Return"},
	{SDLK_BACKSPACE, "BackSpace"}, {SDLK_DELETE, "Delete"}, {SDLK_TAB, "Tab"}, {SDLK_LEFT, "Left"},
	{SDLK_RIGHT, "Right"}, {SDLK_UP, "Up"}, {SDLK_DOWN, "Down"}, {SDLK_HOME, "Home"}, {SDLK_END, "End"},
	{SDLK_PAGEUP, "Page_Up"}, {SDLK_PAGEDOWN, "Page_Down"}};

// Letters that type something come as text.
KeyStroke StrokeOf(const SDL_Keysym& pressed) {
	KeyStroke stroke{.shift = (pressed.mod & KMOD_SHIFT) != 0, .control = (pressed.mod & KMOD_CTRL) != 0};
	// Keys of the table come first. A letter counts as a stroke only with Control and without Alt;
	// for all else just the modifiers are set.
	const auto key = std::ranges::find(editingKeys, pressed.sym, &std::pair<SDL_Keycode, const char*>::first);
	if (key != std::end(editingKeys))
		stroke.key = key->second;
	else if (stroke.control && !(pressed.mod & KMOD_ALT) && pressed.sym >= 'a' && pressed.sym <= 'z')
		stroke.key = char(pressed.sym);
	return stroke;
}

// Counts touches from 1, as 0 is the mouse: an id of 12 becomes finger 4.
int FingerOf(const SDL_TouchFingerEvent& touch) { return mouseFinger + 1 + int(touch.fingerId % 9); }

Vec2 WindowSize() {
	SDL_Rect desktop;
	if (SDL_GetDisplayUsableBounds(0, &desktop) != 0) return screenSize;
	const Vec2 free = Vec2(desktop.w, desktop.h) * shareOfDesktop;
	// Shrinks both sides alike and never enlarges. A desktop of 1366 by 768 leaves 691 for the
	// height, a factor of 0.72, so the window gets about 461 by 691.
	return screenSize * std::min({1.0f, free.x / screenSize.x, free.y / screenSize.y});
}

// What ClipAreas leave of each object.
class Clips {
public:
	// Made anew for each camera and frame, so what it remembers can't outlive a move of the
	// objects.
	Clips(const World& world, const Painter& painter) : painter(painter) {
		for (const ClipArea* area : world.clipAreas) {
			if (area->IsEnabled()) areas.push_back(area);
		}
	}

	ScreenArea For(const GameObject& object) {
		if (areas.empty()) return {};
		// An object is cut by all areas above it and then by its own, so a child never shows more
		// than its parent.
		const ScreenArea clip = Below(object.Parent());
		const auto own =
			std::ranges::find(areas, &object, [](const ClipArea* area) { return &area->Object(); });
		return own == areas.end() ? clip : clip.Within(painter.OnScreen(object, (*own)->area));
	}

private:
	// Few objects have others below them, so these are worth remembering.
	ScreenArea Below(const GameObject* parent) {
		// For and Below call each other up to the root. Siblings then find their parent's answer
		// here.
		if (!parent) return {};
		if (const auto known = below.find(parent); known != below.end()) return known->second;
		return below[parent] = For(*parent);
	}

	const Painter& painter;
	std::vector<const ClipArea*> areas;
	std::unordered_map<const GameObject*, ScreenArea> below;
};

bool Sees(const Camera& camera, const GameObject& object) {
	if (!object.IsActiveInTree()) return false;
	return camera.layers.empty() ||
		   std::ranges::find(camera.layers, object.GetLayer()) != camera.layers.end();
}

// Where something fills the whole view and hides all that lies farther away.
float FarthestSeen(const World& world, const Camera& camera, ScreenArea view, Clips& clips) {
	constexpr float rounding = 0.01f;
	float farthest = std::numeric_limits<float>::infinity();
	for (const ClipArea* area : world.clipAreas) {
		const GameObject& object = area->Object();
		if (!dynamic_cast<const FilledArea*>(area) || !area->IsEnabled() || !Sees(camera, object)) continue;
		// Taken after cutting, so an area that a parent narrows doesn't pass for a full one.
		const ScreenArea filled = clips.For(object);
		const bool isFull = glm::all(glm::lessThan(filled.low, view.low + rounding)) &&
							glm::all(glm::greaterThan(filled.high, view.high - rounding));
		// Of several full ones the nearest counts. With none, the infinite distance hides nothing.
		if (isFull) farthest = std::min(farthest, object.ToWorld()[3].z);
	}
	return farthest;
}

// `ahead` is the world's z for flat cameras, but the distance from the camera for those with
// perspective. The two are never mixed in one list.
struct Seen {
	const Renderer* renderer;
	float ahead;
	bool isSolid;
};

std::vector<Seen> WhatIsSeen(const World& world, const Camera& camera, ScreenArea view, Clips& clips) {
	const Mat4 toCamera = camera.ToCamera();
	// With perspective the value isn't used, as no filled area hides anything there.
	const float farthest = camera.IsPerspective() ? 0 : FarthestSeen(world, camera, view, clips);
	std::vector<Seen> seen;
	seen.reserve(world.renderers.size());
	for (const Renderer* renderer : world.renderers) {
		const GameObject& object = renderer->Object();
		if (!renderer->IsEnabled() || !Sees(camera, object)) continue;
		const Vec3 place = object.ToWorld()[3];
		if (!camera.IsPerspective()) {
			// What lies at the very depth of the filled area stays, and so does what is drawn on
			// its own object.
			if (place.z <= farthest) seen.push_back({renderer, place.z, false});
			continue;
		}
		const bool isSolid = renderer->SharedMaterial()->shader == Shader::Solid;
		seen.push_back({renderer, (toCamera * glm::vec4(place, 1)).z, isSolid});
	}
	// Far ones first, the older of equals first; solid things before all that can be seen through.
	const auto isFirst = [](const Seen& a, const Seen& b) {
		return a.isSolid != b.isSolid ? a.isSolid : a.ahead > b.ahead;
	};
	// A stable sort, or equals could change places and flicker. A list in order already is left
	// alone.
	if (!std::ranges::is_sorted(seen, isFirst)) std::ranges::stable_sort(seen, isFirst);
	return seen;
}

void DrawCamera(Graphics& graphics, const World& world, const Camera& camera, const Fog& fog) {
	const Rect area = camera.Area();
	const Vec2 corner{area.x, area.y};
	View view{.projection = camera.Projection() * camera.ToCamera(),
		.area = {corner, corner + Vec2(area.width, area.height)},
		.hasDepth = camera.IsPerspective(),
		.farPlane = camera.farPlane};
	// Flat cameras draw without fog even while it is on.
	if (fog.on && camera.IsPerspective()) view.fog = fog.colour;
	graphics.Look(view);

	Painter painter(graphics, camera);
	Clips clips(world, painter);
	// The view must be set by now, since the painter draws into the same graphics.
	for (const Seen& seen : WhatIsSeen(world, camera, view.area, clips)) {
		const GameObject& object = seen.renderer->Object();
		painter.Begin(object, clips.For(object));
		seen.renderer->Paint(painter);
	}
}

} // namespace

// What the driver owns: the window, its context and the graphics, which exist together or not at
// all once the constructor is done.
struct DisplayDriver::Parts {
	Platform& platform;
	SoundDevice sound;
	SDL_Window* window = nullptr;
	SDL_GLContext context = nullptr;
	std::unique_ptr<Graphics> graphics;
	// Set from a left press in the window until its release. Without it, motion and releases of
	// the mouse are ignored.
	bool isDragging = false;
	// Frames in a row that Draw kept back for missing pictures.
	int framesHeld = 0;
	const Connection called = platform.urls.opened.Connect([this](const std::string&) { ComeToFront(); });

	Parts(Display kind, Platform& platform) : platform(platform), sound(kind != Display::Window) {
		// Without a display, the window and the graphics stay null, which the driver's methods
		// test for.
		if (kind == Display::None) return;
		SDL_SetHint(SDL_HINT_VIDEODRIVER, kind == Display::Offscreen ? "offscreen" : nullptr);
		// A window closes properly, too, when the program is told to end.
		SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, kind == Display::Window ? "0" : "1");
		if (Open(kind)) return;
		// The game goes on without a picture. The error is read before Close, whose calls to SDL
		// could replace it.
		Log(std::string("The game can't be shown: ") + SDL_GetError());
		Close();
	}
	~Parts() { Close(); }

	static bool FindDisplay() {
		const Quiet quiet;
		return SDL_InitSubSystem(SDL_INIT_VIDEO) == 0;
	}

	bool Open(Display kind) {
		if (!FindDisplay()) return false;
		// Without a display, SDL falls back to what nobody sees.
		const std::string driver = SDL_GetCurrentVideoDriver();
		if (kind == Display::Window && (driver == "offscreen" || driver == "dummy")) {
			SDL_SetError("there is no display");
			return false;
		}
		// SDL takes these into account only for windows and contexts made afterwards.
		SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
		SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
		SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
		SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 24);
		const Vec2 size = kind == Display::Window ? WindowSize() : screenSize;
		window = SDL_CreateWindow(platform.application.Info("CFBundleDisplayName").c_str(),
			SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, int(size.x), int(size.y),
			SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
		if (window) context = SDL_GL_CreateContext(window);
		// Also catches a window that couldn't be made, as the context is still null then. The
		// caller closes what there is.
		if (!context) return false;
		// Only a real window waits for the screen's refresh; off screen, nothing holds the frames
		// up.
		SDL_GL_SetSwapInterval(kind == Display::Window);
		// Needs the context, which SDL has made current on creating it.
		graphics = std::make_unique<Graphics>();
		platform.device.screenWidth = int(PixelSize().x);
		platform.device.screenHeight = int(PixelSize().y);
		return true;
	}

	void Close() {
		// The graphics go first, while their context still exists, and the context goes before its
		// window. The tests and the nulls let this run after a half-finished Open and again from
		// the destructor.
		graphics.reset();
		if (context) SDL_GL_DeleteContext(context);
		if (window) SDL_DestroyWindow(window);
		context = nullptr;
		window = nullptr;
		SDL_QuitSubSystem(SDL_INIT_VIDEO);
	}

	// Somebody opened the game although it runs. Desktops that leave that to the player mark the window
	// instead.
	void ComeToFront() {
		if (!window) return;
		// A minimised window has to be restored before raising it can show it.
		if (SDL_GetWindowFlags(window) & SDL_WINDOW_MINIMIZED) SDL_RestoreWindow(window);
		SDL_RaiseWindow(window);
		SDL_FlashWindow(window, SDL_FLASH_UNTIL_FOCUSED);
	}

	Vec2 PixelSize() const {
		int width = 0, height = 0;
		// On dense screens this is more than the window's size, in which SDL gives the mouse's
		// place.
		SDL_GL_GetDrawableSize(window, &width, &height);
		return {width, height};
	}

	// From shares of the window, counted from its upper left corner, to design pixels.
	Vec2 ToDesign(Vec2 share) const {
		const Vec2 size = PixelSize();
		// The picture keeps its shape and sits in the middle, with bars around it. In a window of
		// 1280 by 960 the scale is 1 and each side bar 320 wide, so the window's middle at (640,
		// 480) becomes (320, 480). Points on the bars lie outside the design's area.
		const float scale = std::min(size.x / screenSize.x, size.y / screenSize.y);
		const Vec2 point{share.x * size.x, (1 - share.y) * size.y};
		return (point - (size - screenSize * scale) / 2.0f) / scale;
	}

	Vec2 MousePlace(int x, int y) const {
		int width = 1, height = 1;
		SDL_GetWindowSize(window, &width, &height);
		// As a share of the window, the place no longer depends on whether it is counted in points
		// or pixels.
		return ToDesign({float(x) / width, float(y) / height});
	}

	void Handle(const SDL_Event&, Input&);
	void HandleWindow(const SDL_WindowEvent&, Input&);
	bool Arrange(const World&, const Fog&);
};

void DisplayDriver::Parts::HandleWindow(const SDL_WindowEvent& event, Input& input) {
	switch (event.event) {
	case SDL_WINDOWEVENT_EXPOSED: // what it showed is lost
		if (graphics) graphics->SetHidden();
		break;
	case SDL_WINDOWEVENT_FOCUS_LOST:
	case SDL_WINDOWEVENT_SIZE_CHANGED: // places move under the fingers
		// Forgetting the drag also makes the later release of the button count for nothing.
		isDragging = false;
		input.CancelTouches();
		break;
	case SDL_WINDOWEVENT_MINIMIZED:
		sound.SetPaused(true);
		platform.lifecycle.Minimise();
		break;
	case SDL_WINDOWEVENT_RESTORED:
		sound.SetPaused(false);
		platform.lifecycle.Restore();
		break;
	default: break;
	}
}

void DisplayDriver::Parts::Handle(const SDL_Event& event, Input& input) {
	switch (event.type) {
	case SDL_WINDOWEVENT: HandleWindow(event.window, input); break;
	case SDL_MOUSEBUTTONDOWN:
		// SDL can report a touch as a mouse, too. It comes as a finger already and would press
		// twice.
		if (event.button.button != SDL_BUTTON_LEFT || event.button.which == SDL_TOUCH_MOUSEID) break;
		isDragging = true;
		// Keeps motion and the release coming when the pointer leaves the window during a drag.
		SDL_CaptureMouse(SDL_TRUE);
		input.Press(mouseFinger, MousePlace(event.button.x, event.button.y));
		break;
	case SDL_MOUSEMOTION:
		if (isDragging) input.Drag(mouseFinger, MousePlace(event.motion.x, event.motion.y));
		break;
	case SDL_MOUSEBUTTONUP:
		if (event.button.button != SDL_BUTTON_LEFT || !isDragging) break;
		isDragging = false;
		SDL_CaptureMouse(SDL_FALSE);
		input.Release(mouseFinger, MousePlace(event.button.x, event.button.y));
		break;
	case SDL_MOUSEWHEEL:
		// The pointer's place goes along, so that a listener can tell what is under it.
		input.wheel.Raise(MousePlace(event.wheel.mouseX, event.wheel.mouseY), event.wheel.preciseY);
		break;
	case SDL_FINGERDOWN:
		input.Press(FingerOf(event.tfinger), ToDesign({event.tfinger.x, event.tfinger.y}));
		break;
	case SDL_FINGERMOTION:
		input.Drag(FingerOf(event.tfinger), ToDesign({event.tfinger.x, event.tfinger.y}));
		break;
	case SDL_FINGERUP:
		input.Release(FingerOf(event.tfinger), ToDesign({event.tfinger.x, event.tfinger.y}));
		break;
	case SDL_TEXTINPUT: input.Type(event.text.text); break;
	case SDL_KEYDOWN:
		// A stroke that is taken here goes no further; only others reach the keys of the game
		// below.
		if (input.Press(StrokeOf(event.key.keysym))) break;
		switch (event.key.keysym.sym) {
		case SDLK_ESCAPE:
		case SDLK_AC_BACK:
			if (!event.key.repeat) input.Press(Input::Key::Escape); // held down, it leaves one screen only
			break;
		case SDLK_RETURN:
		case SDLK_KP_ENTER: input.Press(Input::Key::Enter); break;
		// Tab comes as a key and not as text, so it is typed by hand.
		case SDLK_TAB: input.Type("\t"); break;
		case SDLK_BACKSPACE: input.Press(Input::Key::Backspace); break;
		}
		break;
	default: break;
	}
}

// Notes down a frame; false if the window has no room for one.
bool DisplayDriver::Parts::Arrange(const World& world, const Fog& fog) {
	const Vec2 size = PixelSize();
	// Without this, the window's size would give a scale of zero or nothing to draw on.
	if (size.x < 1 || size.y < 1) return false;
	graphics->Begin(int(size.x), int(size.y));
	std::vector<const Camera*> cameras;
	for (const Camera* camera : world.cameras) {
		if (camera->IsEnabled() && camera->Object().IsActiveInTree()) cameras.push_back(camera);
	}
	// Later cameras paint over earlier ones. Those of equal order keep their order in the world.
	std::ranges::stable_sort(cameras, {}, &Camera::order);
	for (const Camera* camera : cameras) DrawCamera(*graphics, world, *camera, fog);
	return true;
}

DisplayDriver::DisplayDriver(Display kind, Platform& platform)
	: parts(std::make_unique<Parts>(kind, platform)) {}
DisplayDriver::~DisplayDriver() = default;

bool DisplayDriver::IsOpen() const { return bool(parts->graphics); }

// Returns false once the player or the system asks to quit, but still handles the events left in
// the queue.
bool DisplayDriver::Pump(Input& input) {
	if (!parts->window) return true;
	bool stays = true;
	for (SDL_Event event; SDL_PollEvent(&event);) {
		if (event.type == SDL_QUIT)
			stays = false;
		else
			parts->Handle(event, input);
	}
	const bool isWanted = input.IsTyping() || input.unheard.IsHeard();
	// Compares with SDL's own state, so that it starts or stops only on a change. On touch
	// devices, starting may bring up the keyboard.
	if (isWanted != (SDL_IsTextInputActive() == SDL_TRUE)) {
		if (isWanted)
			SDL_StartTextInput();
		else
			SDL_StopTextInput();
	}
	return stays;
}

void DisplayDriver::Draw(const World& world, const Fog& fog) {
	if (!parts->graphics || !parts->Arrange(world, fog)) return;
	// What appears, appears at once: until its pictures are there, the last frame stays.
	const bool isWhole = parts->graphics->SendPictures(false);
	// Keeps back at most 15 frames in a row. After that the count stays at the limit, so frames
	// are drawn with pictures missing until one is whole and resets it.
	if (!isWhole && parts->framesHeld++ < longestHold) return;
	if (isWhole) parts->framesHeld = 0;
	// The buffers change places only if Finish reports that it drew; otherwise the window keeps
	// what it shows.
	if (parts->graphics->Finish()) SDL_GL_SwapWindow(parts->window);
}

// Gives an empty list if there is no display or the window has no size.
std::vector<std::byte> DisplayDriver::Screenshot(const World& world, const Fog& fog) {
	if (!parts->graphics || !parts->Arrange(world, fog)) return {};
	// Unlike Draw, it never puts the frame off.
	parts->graphics->SendPictures(true);
	// Marks what was shown as lost, so the picture doesn't build on the last frame.
	parts->graphics->SetHidden();
	parts->graphics->Finish();
	auto picture = EncodePng(parts->graphics->Read());
	parts->graphics->SetHidden(); // the window shows another frame
	return picture;
}

// Has no parent window, so it works before one is open, and returns only when the player has
// closed the message.
void TellAtOnce(const std::string& text) {
	const Quiet quiet;
	SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_INFORMATION, "", text.c_str(), nullptr);
}
