#pragma once

#include "engine/render.h"
#include "game/core/behaviour.h"

// Each is a sprite of ui/common.
enum class BadgeKind { Member, Leader, Support, Locked, New, Star, Chosen };

enum class BadgeSize { Full, Large, Small, Half, Third, Quarter };

// A small mark on something, such as a lock. Its anchor is the point of it that lies at its place.
class SpriteBadge : public BehaviourBase {
public:
	static SpriteBadge& Create(GameObject& parent, BadgeKind, Anchor = Anchor::Centre);

	void SetKind(BadgeKind);
	BadgeKind Kind() const { return kind; }
	void SetAnchor(Anchor);
	void SetScreenPosition(float x, float y, float z); // from the parent's place, y downwards
	void SetScale(float);
	void SetScalePreset(BadgeSize);
	void SetUnitScale(bool); // in a world where a unit is 160 pixels
	void SetVisible(bool);
	Vec2 Size() const;

private:
	Ref<Sprite> sprite;
	BadgeKind kind = BadgeKind::Star;
	float scale = 1, unit = 1;
};
