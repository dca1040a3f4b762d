#include "engine/tween.h"

struct Tween::State {};

float Eased(Ease, float t) { return t; }

Tween::Tween(Ref<GameObject>) {}
Tween::Tween(Ref<Component>) {}
Tween::~Tween() = default;
Tween& Tween::Value(float, float, float, std::function<void(float)>) { return *this; }
Tween& Tween::Move(Vec3, float) { return *this; }
Tween& Tween::MoveLocal(Vec3, float) { return *this; }
Tween& Tween::MoveX(float, float) { return *this; }
Tween& Tween::MoveY(float, float) { return *this; }
Tween& Tween::Scale(Vec3, float) { return *this; }
Tween& Tween::Scale(float, float) { return *this; }
Tween& Tween::Punch(float, float) { return *this; }
Tween& Tween::Fade(float, float) { return *this; }
Tween& Tween::Delay(float) { return *this; }
Tween& Tween::Ease(enum Ease) { return *this; }
Tween& Tween::Repeat(enum Repeat) { return *this; }
Tween& Tween::Then(Fn) { return *this; }
void StopTweens(Ref<GameObject>, bool) {}
