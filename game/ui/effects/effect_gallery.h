#pragma once

#include "game/core/behaviour.h"

#include <functional>
#include <string>
#include <vector>

class TextLabel;

// Plays every effect by its name, over and over, without a game around it. A finger plays the chosen one
// wherever it goes, as many at once as the numbers below say; the wheel chooses the next. The last line tells
// what is alive and what it costs.
class EffectGallery : public BehaviourBase {
public:
	static EffectGallery& Open();
	void Start() override;
	void Update() override;
	void LateUpdate() override;
	void PlayAll(); // at the same time, for a picture

private:
	struct Cell {
		std::string name;
		std::function<void(GameObject& stage)> play;
		Ref<GameObject> stage; // its middle
		Ref<TextLabel> label;
	};
	void Add(std::string name, std::function<void(GameObject&)> play);
	void AddMotions();
	void AddCourses();
	void AddNumbers();
	void Play(int cell);
	void Choose(int cell);
	void ChooseCount(int);
	void FollowFinger();

	std::vector<Cell> cells;
	std::vector<Ref<TextLabel>> numbers;
	Ref<TextLabel> readout;
	int chosen = 0, count = 1;
	float untilNext = 0, fingerRests = 0;
	int next = 0;
	double frameBegan = 0, cost = 0; // of the logic, in milliseconds, smoothed
};
