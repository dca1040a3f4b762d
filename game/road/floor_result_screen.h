#pragma once

#include "game/net/game_catalogue.h"
#include "game/road/floor_result_panels.h"
#include "game/ui/effects/pop_effect.h"
#include "game/ui/framework/screen_base.h"
#include "game/ui/ui_parts.h"

// 10007: what the cleared floor has brought, one thing after the other. A touch hurries the counting, and
// goes on where the screen waits.
class FloorResultScreen : public ScreenBase {
public:
	Ref<FloorResultPanel> panel;
	Ref<FloorDropPanel> drops;
	Ref<TapButton> touch;
	Ref<TextLabel> hint;

	bool Prepare() override;
	void OnEnter() override;
	void OnShown() override;
	void OnBack() override;
	void OnLeave() override;

protected:
	void SetupTitleBar() override;

private:
	using Update = std::function<void(float share)>;
	Coroutine Play();
	void ShowGainsAtOnce();
	Coroutine Count(Update show, int sound);
	Coroutine CountRewards();
	Coroutine CountExperience(), CelebrateLevel();
	Coroutine Celebrate(PopEffect::Kind kind, std::string title, std::string message, CardPtr card);
	Coroutine ShowNotices();
	Coroutine ShowNewCards();
	Coroutine RevealDrops();
	Coroutine ShowOffer();
	Coroutine WaitForTouch();
	Coroutine WaitForChoice();
	Coroutine LetHandRest();
	LabelButton& AddChoice(GameObject& parent, const char* text, Rect place, float z, ButtonStyle);
	void OfferFriendship();
	void OfferWays();
	void StepBack(float ground, float size);
	std::string LevelGains() const;
	void Finish();

	GameJSON::FloorClearData result;
	std::shared_ptr<OwnPlayerRecord> shown; // the player as the screen shows him: from before on, counted up
	Ref<GameObject> parade;
	std::vector<Ref<LabelButton>> choices;
	Fn onward; // where he wants to go; home: none
	bool isFinished = true, counting = false, touched = false, goesToDraws = false;
};

void BuildFloorResultScreen(GameObject& root);
