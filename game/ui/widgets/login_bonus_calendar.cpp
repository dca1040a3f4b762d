/*
 * Builds a calendar of daily rewards from the server's list. Create turns the days into records,
 * Layout sets them out as icons in rows of four, and a touch on an icon has Tell write that day's
 * reward into the line below the grid.
 */
#include "game/ui/widgets/login_bonus_calendar.h"

#include "engine/tween.h"
#include "game/core/game_text.h"
#include "game/data/requests/gifts.h"
#include "game/ui/framework/ui_camera.h"
#include "game/ui/sound/sound_manager.h"
#include "game/ui/ui_parts.h"

namespace {

constexpr int columns = 4;
constexpr float columnPitch = 130, rowPitch = 140, detailHeight = 56;

} // namespace

LoginBonusCalendar& LoginBonusCalendar::Create(const GameJSON::SevenDaysListData& given) {
	std::vector<BonusDayRecord> records;
	for (int number = 1; const GameJSON::BonusDay& day : given.days) {
		const bool isCard = day.kind == GameJSON::Rewards::OneCard, isToday = number == given.today;
		// Past means missed: with today 4, day 2 is past if it wasn't received. Today stays Open
		// below even when it was received.
		const bool isPast = number < given.today && !day.received;
		records.push_back(
			{.name = GameText::Format(isPast ? "calendar_missed" : "calendar_day", {{"day", number}}),
				.description = NameOfReward(day.kind, day.param),
				.kind = day.kind,
				.state = day.received && !isToday ? BonusDayRecord::Received : BonusDayRecord::Open,
				.isToday = isToday,
				.isPast = isPast,
				.card = isCard ? day.param : 0,
				.count = isCard ? 0 : day.param,
				.pictureUrl = day.picture});
		++number;
	}

	GameObject& root = AddPart(*UiCamera::RootTransform(), "calendar", 0, 5000); // until a dialog takes it in
	// Rounds up to whole rows: 7 days make (7 + 3) / 4 = 2 rows, so 280 + 56 = 336.
	const float height = rowPitch * float((records.size() + columns - 1) / columns) + detailHeight;
	root.Add<BoxCollider>().SetSize({columns * columnPitch, height, 0});
	auto& calendar = root.Add<LoginBonusCalendar>();
	calendar.grid = AddPart(root, "days", -columns * columnPitch / 2, -height / 2);
	calendar.Layout(records);
	calendar.detail = AddLabel(root, "calendar_today", 0, height / 2 - detailHeight / 2 + 8, -2,
		{.size = Look::small + 2, .colour = Look::accent, .width = columns * columnPitch});
	return calendar;
}

// The last row stands in the middle.
void LoginBonusCalendar::Layout(const std::vector<BonusDayRecord>& records) {
	// 0 when the last row is full, which then isn't shifted. With 7 days it is 3, the shift is
	// half a column, and the icons stand at 130, 260 and 390, around the middle of 520.
	const int last = int(records.size()) % columns;
	for (int i = 0; i < int(records.size()); ++i) {
		const bool isLast = last > 0 && i >= int(records.size()) - last;
		const float x = columnPitch * (float(i % columns) + (isLast ? float(columns - last) / 2 : 0) + 0.5f);
		RewardIcon& icon = RewardIcon::Create(*grid, records[i], x, rowPitch * float(i / columns) + 56);
		// Takes a copy of the record, as the vector belongs to Create and is gone by the time of a
		// touch.
		icon.onClick = [this, &icon, record = records[i]] {
			Tell(record);
			if (record.card > 0) icon.ShowDetails();
		};
		icons.push_back(icon);
	}
	if (!icons.empty()) icons.back()->highlight->SetEnabled(true); // the best comes last
}

void LoginBonusCalendar::Tell(const BonusDayRecord& day) {
	SoundManager::Se().Play(SoundId::Confirm);
	detail->SetText(day.name + ": " + day.description);
	detail->Object().SetLocalScale({0.8f, 0.8f, 1});
	Tween(detail->Object()).Scale(1, 0.3f).Ease(Ease::OutBack);
}
