#pragma once

#include "engine/input.h"
#include "game/bridge/web_page.h"
#include "game/ui/widgets/busy_dots.h"
#include "game/ui/widgets/label_button.h"
#include "platform/web_view.h"

class WebPicture;

// Whoever has neither the page engine nor a browser reads the address.
void OpenWebPage(WebPage::Order);

// Draws a web page over everything but notices, and hands on what the player does to it.
class WebWindow : public BehaviourBase {
public:
	static void Show(std::shared_ptr<WebSurface>); // until the page has gone

	void Update() override;

private:
	void Build(), BuildPage(), BuildBar(), BuildTrouble();
	void End();
	void ShowTrouble();
	void TakePicture();
	void TakeKeys();
	void OnStroke(const KeyStroke&);
	void Touch(Vec2), Drag(Vec2), Lift(), Turn(float notches);
	void Glide();
	Vec2 OnPage(Vec2 point) const;

	std::shared_ptr<WebSurface> surface;
	// As it was built, in design pixels.
	WebBar bar;
	WebFrame frame;
	Vec2 corner{0}, size{0};
	float barHeight = 0;
	Ref<GameObject> body;

	Ref<WebPicture> picture;
	Ref<TextLabel> troubleText; // in a box of its own
	Ref<BusyDots> busy;
	std::shared_ptr<Texture> texture;
	std::shared_ptr<TextEntry> keys;
	std::string toldTrouble;
	Vec2 asked{0}; // the size that the page was told

	std::optional<Vec2> finger;
	Vec2 start{0}; // where it came down last
	Vec2 step{0};  // since the last frame
	Vec2 speed{0}; // of the page, in design pixels a frame
	bool isDragged = false, isWheel = false;
};
