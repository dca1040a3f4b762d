/*
 * Fades in the first sprite, then the next two, and switches itself off; enabled again, it fades
 * them all out and is ready to start over.
 */
#include "game/ui/effects/three_sprite_fader.h"

#include <algorithm>

void ThreeSpriteFader::Update() {
	progress = std::min(progress + speed * 1.4f * Time().Delta(), 1.0f);
	if (stage == First) {
		sprites[0]->colour.a = progress;
	} else if (stage == Others) {
		sprites[1]->colour.a = sprites[2]->colour.a = progress;
	} else {
		for (const Ref<Sprite>& sprite : sprites) sprite->colour.a = 1 - progress;
	}
	if (progress < 1) return;

	progress = 0;
	speed = stage == First ? 1.5f : 0.5f;
	if (stage != First) SetEnabled(false);
	stage = stage == First ? Others : stage == Others ? Leave : First;
}
