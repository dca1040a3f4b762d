#pragma once

#include "engine/camera.h"

#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// Takes touches. It follows the bounds of its object's mesh, sprite or text until it is sized by hand; when
// that goes, the last size stays.
class BoxCollider : public Component {
public:
	// In the object's units.
	void SetSize(Vec3 size, Vec3 centre = {});
	// Follows the bounds again.
	void Fit();
	// Before what it follows goes.
	void Remember() { last = LocalBounds(); }
	Bounds LocalBounds() const;
	Bounds WorldBounds() const;

private:
	std::optional<Bounds> own;
	Bounds last;
};

struct Picked {
	Ref<BoxCollider> collider;
	Vec3 point;
	float distance;
};

// All that the ray meets, nearest first, equal distances by age. No layer named: all.
std::vector<Picked> Pick(const Ray&, std::vector<Layer> layers = {});

struct Touch {
	enum Phase { Began, Moved, Stationary, Ended, Cancelled } phase;
	int finger;
	Vec2 position, step; // from the lower left; since the last frame
};

// A touch that is cancelled ends outside the screen, where nothing is hit.
struct Gestures {
	enum Way { Right, Left, Up, Down };

	bool enabled = true;
	Signal<int, Vec2> down, up, move;
	Signal<Vec2> longPress;
	Signal<Vec2, Way, float> swipe; // start, way, pixels a second
};

// What was typed, or a key by its name in the X window system, such as "Left" or "a".
struct KeyStroke {
	std::string text, key;
	bool shift = false, control = false;
};

struct TextEntry {
	enum { Anything = 0, Digits = 4, MailAddress = 7 };

	std::string text;
	int kind = Anything;
	bool hidden = false, done = false;
	bool isSelected = false;                          // what is typed next takes the place of the text
	std::function<void(const KeyStroke&)> takeStroke; // all of them, Escape too, instead of the text
};

class Input {
public:
	Gestures gestures;
	Signal<> back;
	Signal<Vec2, float> wheel; // the pointer's place, notches upwards
	Signal<> unheard;          // he types, and nobody waits for text yet

	std::span<const Touch> Touches() const { return touches; }
	// Closes when nobody holds it, and is done with Enter, a touch or the next entry.
	std::shared_ptr<TextEntry> Open(TextEntry);

	// What the window reports; places as in touches. The left mouse button is finger 0.
	enum class Key { Escape, Enter, Backspace };
	void Press(int finger, Vec2 place);
	void Drag(int finger, Vec2 place);
	void Release(int finger, Vec2 place);
	void CancelTouches();
	void Press(Key);
	bool Press(const KeyStroke&); // false: nobody takes strokes one by one
	void Type(std::string_view text);
	// A frame's touches, and the gestures that come of them.
	void Advance(float seconds);
	// Whether somebody waits for text.
	bool IsTyping() const;

private:
	struct Report {
		Touch::Phase phase;
		int finger;
		Vec2 place;
	};
	// What a finger did since it came down.
	struct Stroke {
		int finger;
		Vec2 start;
		float seconds = 0;
		bool isStill = true;
	};

	bool Take(const Report&);
	void Recognise(const Touch&, const Stroke&, float seconds);

	std::vector<Touch> touches;
	std::vector<Report> reports; // not seen by a frame yet
	std::vector<Stroke> strokes;
	std::weak_ptr<TextEntry> entry;
};
