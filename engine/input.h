#pragma once

#include "engine/camera.h"

#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// Takes touches. It follows the bounds of its object's mesh, sprite or text until it is sized by hand.
class BoxCollider : public Component {
public:
	// In the object's units.
	void SetSize(Vec3 size, Vec3 centre = {});
	// Follows the bounds again.
	void Fit();
	Bounds WorldBounds() const;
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

struct Gestures {
	enum Way { Right, Left, Up, Down };

	bool enabled = true;
	Signal<int, Vec2> down, up, move;
	Signal<Vec2> longPress;
	Signal<Vec2, Way, float> swipe; // start, way, pixels a second
};

struct TextEntry {
	std::string text;
	int kind = 0; // 4 numbers, 7 mail address
	bool hidden = false, done = false;
};

class Input {
public:
	Gestures gestures;
	Signal<> back;
	Signal<Vec2, float> wheel; // the pointer's place, notches upwards

	std::span<const Touch> Touches() const { return touches; }
	// Closes when nobody holds it.
	std::shared_ptr<TextEntry> Open(TextEntry);

	// What the window reports; places as in touches. The left mouse button is finger 0.
	enum class Key { Escape, Enter, Backspace };
	void Press(int finger, Vec2 place);
	void Drag(int finger, Vec2 place);
	void Release(int finger, Vec2 place);
	void CancelTouches();
	void Press(Key);
	void Type(std::string_view text);
	void Advance(float seconds);
	// Whether somebody waits for text.
	bool IsTyping() const { return !entry.expired(); }

private:
	std::vector<Touch> touches;
	std::weak_ptr<TextEntry> entry;
};
