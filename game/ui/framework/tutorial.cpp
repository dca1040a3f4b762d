#include "game/ui/framework/tutorial.h"

#include "engine/engine.h"
#include "engine/tween.h"

GuidePointer& GuidePointer::Create(Vec3 point) {
	Hide();
	current = Prefab("ui/pointer").Spawn<GuidePointer>(point);
	return *current;
}

void GuidePointer::Play() {
	const Vec3 place = Object().LocalPosition();
	Tween(Object()).MoveY(place.y - 16, 0.5f).Ease(Ease::InSine).Repeat(Repeat::BackAndForth);
}

void GuidePointer::Hide() {
	if (current) Destroy(current->Object());
	current = {};
}
