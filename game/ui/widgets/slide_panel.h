#pragma once

#include "engine/tween.h"
#include "game/core/behaviour.h"
#include "game/ui/widgets/text_label.h"

// A part of a screen that slides in and out of view along its own x axis.
class SlidePanel : public BehaviourBase {
public:
	float startX = 640, endX = 0; // out of view, in view
	float slideTime = 0;          // 0: 0.2 s

	// 0 takes the default. Each returns the seconds until the panel stands.
	virtual float SlideIn(float delay = 0, float from = 0, float to = 0, float time = 0, Fn onDone = {});
	virtual float SlideOut(float delay = 0, float from = 0, float to = 0, float time = 0, Fn onDone = {});
	void Show(Fn onDone = {}) { SlideIn(0, 0, 0, 0, std::move(onDone)); }
	void Hide(Fn onDone = {}) { SlideOut(0, 0, 0, 0, std::move(onDone)); }
	float SlideTo(float x, Fn onDone = {}); // from where it is
	void PlaceAtStart(float x = 0), PlaceAtEnd(float x = 0);
	virtual void Refresh() {}

private:
	float Slide(float delay, float from, float to, float time, Fn onDone);
	void PlaceAt(float x);
};

// One that says something.
class TextSlidePanel : public SlidePanel {
public:
	void SetText(std::string text, Colour colour) { label->SetText(std::move(text), colour); }

	Ref<TextLabel> label; // set by the builder
};
