#pragma once

#include "game/bridge/publisher_service.h"
#include "game/ui/framework/screen_base.h"

// 5001: the title. Logs in with the publisher's service that the player used last, or lets him choose.
class TitleLoginScreen : public ScreenBase {
public:
	Ref<GameObject> choice, another; // the second leaves a login that the player makes elsewhere

	void OnEnter() override;
	float TransitionIn() override;
	void OnShown() override;
	void OnBack() override;
	void Choose(const std::string& loginType);

private:
	void ShowChoice(bool);
	Coroutine OfferAnother();
	void Remember(const LoginDataRecord&);
};

void BuildTitleLoginScreen(GameObject& root);
