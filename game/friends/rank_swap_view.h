#pragma once

#include "game/core/event_hub.h"
#include "game/friends/friend_rows.h"

// Tells that somebody has overtaken another: their rows change places. It goes by itself.
class RankSwapView : public BehaviourBase {
public:
	static void Show(GameObject& screen, const PersonRecord& climber, const PersonRecord& overtaken,
		int oldRank, int newRank);

private:
	PersonRow& AddRow(const PersonRecord&, int rank, float y);
	Coroutine Swap(Ref<PersonRow> first, Ref<PersonRow> second, int newRank);

	std::vector<Connection> connections;
};
