#pragma once

#include "game/cards/draw_carousel.h"
#include "game/cards/draw_reveal.h"
#include "game/net/shop.h"
#include "game/ui/framework/screen_base.h"
#include "game/ui/widgets/toggles.h"

class SlotSequencePlayer;

// 160001: the lucky draw. Without drawn cards it offers draws; whoever comes with some, from here or from the
// shop, pulls the machine's handle and sees them one by one, then all together.
class DrawMachineScreen : public ScreenBase {
public:
	struct Offer {
		GameServer::DrawKind kind;
		Ref<TextLabel> balance;
		struct Choice {
			Ref<LabelButton> button;
			Ref<Sprite> icon;
			Ref<TextLabel> price;
		};
		std::array<Choice, 2> choices; // one, and many
	};
	std::vector<Offer> offers;
	Ref<CheckBox> question; // brings back what he didn't want to be asked today
	Ref<GameObject> offerPanel, showPanel, endPanel, portrait;
	Ref<CardSequencePlayer> player;
	Ref<DrawCarousel> machine;
	Ref<DrawReveal> reveal;
	Offer::Choice again;
	Ref<TextLabel> pullLabel;

	bool Prepare() override;
	void OnEnter() override;
	float TransitionIn() override;
	void OnShown() override;
	void OnBack() override; // skips the show
	void OnLeave() override;

	void Draw(GameServer::DrawKind, int count, int element = 0);
	void DrawAgain();
	void Skip();
	void ShowDetails(); // of the only card

private:
	enum class Part { Offers, Show, End } part = Part::Offers;

	void TakeDrawnCards();
	void ShowOffers(), ShowQuestion();
	Coroutine PlayShow();
	void ShowAll();
	void ShowAgain();

	GameServer::DrawKind kind = GameServer::DrawKind::Friend;
	int element = 0;              // of which one more is offered; 0: any
	std::vector<DrawnCard> cards; // the rarest last
	Routine show;
	std::size_t shown = 0; // of the cards
};

void BuildDrawMachineScreen(GameObject& root);
