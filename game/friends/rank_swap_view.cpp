/*
 * Lays a dark shade and a dialog frame over a screen, puts the two rows in the order before the
 * climb and lets a coroutine exchange them. The ranks change halfway through the movement, and at
 * the end the whole view fades away.
 */
#include "game/friends/rank_swap_view.h"

#include "engine/prefab.h"
#include "game/core/game_text.h"
#include "game/ui/effects/group_fader.h"
#include "game/ui/sound/sound_id.h"
#include "game/ui/sound/sound_manager.h"
#include "game/ui/ui_parts.h"

void RankSwapView::Show(GameObject& screen, const PersonRecord& climber, const PersonRecord& overtaken,
	int oldRank, int newRank) {
	GameObject& object = AddPart(screen, "rank swap", 0, 0, -200);
	Sprite& shade = AddWhite(object, {0, 0, screenSize.x, screenSize.y}, 0, {0, 0, 0, 0.6f});
	shade.Object().Add<BoxCollider>(); // nothing below it is touched
	shade.Object().Add<TapButton>();
	AddFrame(object, "dialog", {5, 380, 630, 330}, -2);
	Ref<TextLabel> title =
		AddLabel(object, "", screenSize.x / 2, 416, -4, {.colour = Look::accent, .width = 590});
	title->SetText(GameText::Format("ranking_overtaken", {{"name", overtaken.text}}));

	auto& view = object.Add<RankSwapView>();
	// The rows start as things were: in a climb from 5 to 4 the overtaken stands above with 4 and
	// the climber below with 5.
	PersonRow& second = view.AddRow(overtaken, newRank, 450);
	PersonRow& first = view.AddRow(climber, oldRank, 575);
	view.StartCoroutine(view.Swap(first, second, newRank));
}

PersonRow& RankSwapView::AddRow(const PersonRecord& record, int rank, float y) {
	// Rank and button are changed on a copy, so the caller's record stays as it is.
	auto shown = std::make_shared<PersonRecord>(record);
	shown->rank = std::to_string(rank);
	shown->button.clear();
	auto& row = Prefab("row/person").Spawn<PersonRow>(Object(), {20, -y, -6});
	row.Object().Get<BoxCollider>()->SetEnabled(false);
	row.Show(shown);
	// Any arriving picture draws the face again, without asking whose it is.
	connections.push_back(EventHub::pictureDownloaded.Connect(
		[&row, shown](auto&&...) { ShowFace(*row.face, shown->leader, shown->userId); }));
	return row;
}

Coroutine RankSwapView::Swap(Ref<PersonRow> first, Ref<PersonRow> second, int newRank) {
	co_await Seconds(1);
	SoundManager::Se().Play(SoundId::Reveal);
	// Both places are read before anything moves, as each row's target is the other's start.
	const Vec3 below = first->Object().LocalPosition(), above = second->Object().LocalPosition();
	first->Object().Move({0, 0, -20}); // it passes in front
	// The target keeps the 20 units of depth, so the climber stays in front all the way.
	Tween(first->Object()).MoveLocal(above - Vec3(0, 0, 20), 1);
	Tween(second->Object()).MoveLocal(below, 1);
	// Half of the one-second movement: the numbers change as the rows pass each other.
	co_await Seconds(0.5f);
	first->rank->SetText(std::to_string(newRank));
	second->rank->SetText(std::to_string(newRank + 1));
	co_await Seconds(2);
	GroupFader::FadeAway(Object(), 0.3f);
}
