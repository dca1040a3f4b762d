#pragma once

#include "engine/render.h"
#include "game/core/behaviour.h"

// Each is a sprite of ui/common.
enum class BadgeKind { Member, Leader, Support, Locked, New, Star, Chosen };

// A small mark on something, such as a lock. Its anchor is the point of it that lies at its place.
class SpriteBadge : public BehaviourBase {
public:
	static SpriteBadge& Create(GameObject& parent, BadgeKind, Anchor = Anchor::Centre);

	void SetKind(BadgeKind);
	BadgeKind Kind() const { return kind; }
	void SetAnchor(Anchor);
	void SetScreenPosition(float x, float y, float z); // from the parent's place, y downwards
	void SetScale(float);
	void SetVisible(bool);
	Vec2 Size() const;

private:
	Ref<Sprite> sprite;
	BadgeKind kind = BadgeKind::Star;
};
