#pragma once

#include "game/core/local_settings.h"
#include "game/net/cards.h"
#include "game/ui/framework/grid_list_screen.h"
#include "game/ui/widgets/filter_panel.h"
#include "game/ui/widgets/popup_menu.h"

// The team that is being changed, as GameServer::Player().Of<TeamEdit>(), until it is saved.
struct TeamEdit {
	bool on = false;
	bool compact = false;    // who follows one that leaves moves up
	std::vector<int> ids;    // card uids, below 1 for an empty place
	bool Toggle(int cardId); // takes the card out, or in; false: every place is taken
};

// The player's cards as a sorted grid. How he sorted it, and where he was in it, is remembered for each
// screen; what he narrowed it to holds for all. A touch opens the menu of a card, a long one its details.
class CardListScreenBase : public GridListScreen {
public:
	using Stored = LocalSettings::Value<int>;
	// The first order is the one that holds until he chooses.
	CardListScreenBase(std::vector<SortKey> modes, Stored& mode) : sortModes(std::move(modes)), mode(mode) {}

	virtual std::vector<IconData> BuildCardEntries(); // all cards; those that can't be chosen come last
	virtual void OnEntryChosen(const IconData&, CardCell&) = 0;
	virtual void OnTeamEditTapped(const IconData&, CardCell&) {} // while a team is changed
	virtual std::vector<PopupMenuItem> BuildCardMenu(const IconData&, CardCell&);
	virtual std::string CardMenuTitle(const Card&) const { return {}; }
	// Why a card can't be chosen: "<name>_title" stands on it, "<name>_text" is told to who touches it.
	// Empty: it can.
	virtual std::string_view Obstacle(const Card&) const { return {}; }

	virtual void SetSortMode(SortKey);
	virtual SortKey GetSortMode() const;
	const std::vector<SortKey>& GetSortModes() const { return sortModes; }

	bool Prepare() override;
	void OnHidden() override;
	std::vector<IconData> BuildEntries() override;
	void ConfigureCell(const IconData&, CardCell&) override;
	void OnCellTapped(const IconData&, CardCell&) override;
	std::vector<TimedAction> BuildSortMenu() override;

protected:
	// Who can't be used up: in a team, shown to friends, or a favourite.
	static std::string_view WhyNotFree(const Card&);
	// The key of what is said while none is chosen: what to do, or why there is nothing to choose.
	const char* AskOrExplain(const char* request) const;
	static void ShowDetails(const CardCell&);
	void OpenCardMenu(const IconData&, CardCell&);

	GameServer::CardOrder order = GameServer::CardOrder::TeamFirst;
	const char* countText = "card_box_count";
	bool keepsPlace = true; // in the list, until he comes again

private:
	bool HasAnyToChoose();
	void ShowCount();

	int touchedLast = 0; // uid
	std::vector<SortKey> sortModes;
	Stored& mode;
	Ref<FilterPanel> filter;
	Ref<TextLabel> emptyLabel;
};
