#include "engine/animation.h"

Clip& Clip::Place(GameObject&, Curves) { return *this; }
Clip& Clip::Turn(GameObject&, Curves) { return *this; }
Clip& Clip::Size(GameObject&, Curves) { return *this; }
Clip& Clip::Alpha(Renderer&, Curve) { return *this; }
Clip& Clip::At(float, Fn) { return *this; }

Clip& Animation::AddClip(std::string name) {
	return *clips.emplace_back(std::move(name), std::make_unique<Clip>()).second;
}
Clip& Animation::GetClip(std::string_view name) {
	for (auto& [known, clip] : clips) {
		if (name.empty() || known == name) return *clip;
	}
	return AddClip(std::string(name));
}
void Animation::Play(std::string_view) {}
void Animation::Stop() {}
bool Animation::IsPlaying() const { return false; }
void Animation::Advance(float) {}
