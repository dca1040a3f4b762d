#pragma once

#include "game/data/requests/account.h"
#include "game/ui/widgets/reward_icon.h"

// What each day of a week brings: seen once a day, on the content of a dialog. A touch on a day tells more.
class LoginBonusCalendar : public BehaviourBase {
public:
	static LoginBonusCalendar& Create(const GameJSON::SevenDaysListData&);

	Ref<GameObject> grid;
	std::vector<Ref<RewardIcon>> icons;
	Ref<TextLabel> detail;

private:
	void Layout(const std::vector<BonusDayRecord>&);
	void Tell(const BonusDayRecord&);
};
