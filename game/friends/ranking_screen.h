#pragma once

#include "game/friends/friend_rows.h"
#include "game/friends/ranking_manager.h"
#include "game/ui/framework/menu_list_screen.h"

// 180002: the friends by how far they have come, or by what their leaders can do.
class RankingScreen : public MenuListScreen {
public:
	bool Prepare() override;
	void OnEnter() override;
	void OnShown() override;
	void OnListItemSelected(MenuRow&) override;

	enum Kind { Progress = 2, Attack, HitPoints, Recovery, Level = 10 };
	static Kind SelectedKind();

private:
	void ShowRows(float position);
	void ShowKindMenu();
	std::shared_ptr<PersonRecord> ToRow(const KZRankingRecord&, int rank, Kind);
};

void BuildRankingScreen(GameObject& root);
