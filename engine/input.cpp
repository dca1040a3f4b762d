#include "engine/input.h"

void BoxCollider::SetSize(Vec3, Vec3) {}
void BoxCollider::Fit() {}
Bounds BoxCollider::WorldBounds() const { return {}; }
std::vector<Picked> Pick(const Ray&, std::vector<Layer>) { return {}; }

std::shared_ptr<TextEntry> Input::Open(TextEntry asked) {
	const auto opened = std::make_shared<TextEntry>(std::move(asked));
	entry = opened;
	return opened;
}
void Input::Press(int, Vec2) {}
void Input::Drag(int, Vec2) {}
void Input::Release(int, Vec2) {}
void Input::CancelTouches() {}
void Input::Press(Key) {}
void Input::Type(std::string_view) {}
void Input::Advance(float) {}
