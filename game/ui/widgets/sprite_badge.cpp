/*
 * Puts one of a few common sprites on a parent as a mark that can change its kind, size and
 * anchor.
 */
#include "game/ui/widgets/sprite_badge.h"

#include "game/ui/ui_parts.h"

#include <array>

namespace {

// In the order of BadgeKind, whose values are the indices here.
constexpr std::array names{"badge_1", "badge_2", "badge_3", "badge_4", "badge_5", "star", "check_on"};

} // namespace

SpriteBadge& SpriteBadge::Create(GameObject& parent, BadgeKind kind, Anchor anchor) {
	Sprite& sprite = AddSprite(parent, Look::common, names[int(kind)], 0, 0, 0, anchor);
	auto& badge = sprite.Object().Add<SpriteBadge>();
	badge.sprite = sprite;
	badge.kind = kind;
	return badge;
}

void SpriteBadge::SetKind(BadgeKind next) {
	kind = next;
	sprite->Show(names[int(kind)]);
}

void SpriteBadge::SetAnchor(Anchor anchor) { sprite->anchor = anchor; }

void SpriteBadge::SetScreenPosition(float x, float y, float z) { Object().SetLocalPosition({x, -y, z}); }

void SpriteBadge::SetScale(float next) {
	scale = next;
	sprite->scale = Vec2(scale * unit);
}

void SpriteBadge::SetScalePreset(BadgeSize size) {
	// In the order of BadgeSize, which is the index.
	constexpr std::array scales{1.0f, 0.9f, 0.8f, 0.5f, 1 / 3.0f, 0.25f};
	SetScale(scales[int(size)]);
}

void SpriteBadge::SetUnitScale(bool on) {
	unit = on ? 1 / 160.0f : 1;
	// The new unit reaches the sprite only through SetScale; a scale of 0.5 then becomes 0.5 /
	// 160.
	SetScale(scale);
}

void SpriteBadge::SetVisible(bool on) { sprite->SetEnabled(on); }

Vec2 SpriteBadge::Size() const { return sprite->Size(); }
