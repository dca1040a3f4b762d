#pragma once

#include "game/friends/friend_rows.h"
#include "game/friends/ranking_manager.h"
#include "game/ui/framework/menu_list_screen.h"

// 180002: the friends by how far they have come, or by what their leaders can do; or the best of all players.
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
	Fn Redrawing();
	void ShowKindMenu();
	void AskForAll(), ShowAll(const GameJSON::RankingData&);
	std::shared_ptr<PersonRecord> ToRow(const KZRankingRecord&, int rank, Kind);

	bool showsAll = false; // who play here, not only the friends
	Ref<GameObject> hints; // below a few friends
};

void BuildRankingScreen(GameObject& root);
