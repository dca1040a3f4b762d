#pragma once

#include "game/bridge/publisher_service.h"
#include "game/ui/framework/menu_list_screen.h"
#include "game/ui/widgets/offer_row.h"

// 30011, and 110001 for one who has no player yet: with which login to play.
class LoginChoiceScreen : public MenuListScreen {
public:
	bool Prepare() override;
	void OnEnter() override;
	void OnListItemSelected(MenuRow&) override {}

private:
	bool IsOffered(const std::string& loginType) const;
	int MailScreen() const;
	static RowPointer OwnAddress();
	RowPointer RowFor(const std::string& loginType);
	static void MarkAsCurrent(OfferRecord&);
	static std::string PlayerWith(const std::string& loginType);
	void AskFor(const std::string& loginType);
	void StartPublisherLogin(const std::string& loginType);
	static void ShowBinding();

	bool IsOutside() const; // nobody plays yet

	bool isAsked = false; // by this screen; others log in, too
};

void BuildLoginChoiceScreen(GameObject& root);
