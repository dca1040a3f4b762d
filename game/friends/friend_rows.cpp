/*
 * Builds and fills the row that stands for a person or a reward, and the pieces that go around it.
 * The prefab lays out empty labels, pictures and a button once; a PersonRecord, for a player made
 * by ToPersonRecord, is then poured into them by OnShow. ShowFace serves both the rows and the
 * dialog card, and FillRest computes from the same row height what space a list leaves below it.
 */
#include "game/friends/friend_rows.h"

#include "engine/prefab.h"
#include "game/core/game_text.h"
#include "game/friends/local_data_store.h"
#include "game/net/game_server.h"
#include "game/ui/framework/ui_camera.h"
#include "game/ui/monster_picture.h"
#include "game/ui/player_texts.h"
#include "game/ui/touch_box.h"
#include "game/ui/ui_parts.h"

#include <array>
#include <fmt/format.h>

namespace {

constexpr float width = 600, height = 110, step = height + 15;

} // namespace

// Sets each part anew, also the ones that this record leaves empty, because the row may have shown
// another record before.
void PersonRow::OnShow() {
	const auto& shown = static_cast<const PersonRecord&>(*record);
	const float left = shown.rank.empty() ? 0 : 46;
	// Texts start at 120 within content. With a rank and a button 600 - 128 - 46 - 176 = 250
	// remain, so they end at 416, 20 short of the button at 436; with neither there are 452.
	const float room = width - 128 - left - (shown.button.empty() ? 20 : 176);
	content->SetLocalPosition({left, 0, 0});
	rank->SetText(shown.rank);
	label->SetText(shown.text, shown.isOwn ? Look::accent : Look::text);
	about->SetText(shown.about);
	note->SetText(shown.note, shown.noteColour);
	label->maxWidth = room;
	about->fitScaleWidth = note->fitScaleWidth = room;
	for (TextLabel* text : {label.Get(), about.Get(), note.Get()}) text->UpdateText();

	const PictureRecord* known =
		shown.reward ? nullptr : LocalDataStore::Instance().FindForLoginChannel(shown.userId);
	channel->SetEnabled(known && known->hasProfile);
	// Enabled here implies that known isn't null, so it can be followed.
	if (channel->IsEnabled()) channel->Show("login_" + known->channel);
	news->SetEnabled(shown.isNew);
	face->SetActive(!shown.reward);
	// The icon of the record shown before has to go first, or it would stay beneath the new one or
	// beside a face.
	if (reward) Destroy(reward->Object());
	reward = {};
	if (shown.reward) {
		reward = RewardIcon::Create(*content, *shown.reward, 62, 54);
		reward->Object().SetLocalScale({0.86f, 0.86f, 1});
		reward->Object().Move({0, 0, -4});
	} else {
		ShowFace(*face, shown.leader, shown.userId);
	}
	button->SetActive(!shown.button.empty());
	button->SetLabel(shown.button);
	button->SetDisabled(shown.isButtonOff);
	button->onClick = shown.onButton;
}

void RegisterFriendRows() {
	Prefab::Register("row/person", [](GameObject& root) {
		AddTouchBox(root, {0, 0, width, height});
		auto& row = root.Add<PersonRow>();
		row.body = AddPart(root, "body");
		row.background = AddFrame(*row.body, "row", {0, 0, width, height});
		row.content = AddPart(*row.body, "content");
		TextStyle text{.anchor = Anchor::Left, .width = 390};
		row.label = AddLabel(*row.content, "", 120, 28, -4, text);
		text.size = Look::small;
		text.colour = Look::quiet;
		text.width = 0;
		row.about = AddLabel(*row.content, "", 120, 57, -4, text);
		row.note = AddLabel(*row.content, "", 120, 84, -4, {.size = Look::small, .anchor = Anchor::Left});
		row.face = Prefab("ui/card_icon").Spawn<CardIcon>(*row.content, {62, -height / 2, -4});
		row.face->Object().SetLocalScale({0.92f, 0.92f, 1});
		row.channel = AddSprite(*row.content, "ui/goods", "login_ZQ", 98, 88, -12);
		row.channel->scale = Vec2(0.34f);
		row.news = AddSprite(*row.content, Look::common, "new", 24, 20, -12);
		row.news->scale = Vec2(0.8f);
		// Rank and button hang on the body and not on content, so they stay where they are when
		// OnShow moves content 46 to the right to make way for the rank.
		row.rank = AddLabel(*row.body, "", 30, height / 2, -4,
			{.size = Look::title - 4, .colour = Look::accent, .width = 46});
		row.button = AddButton(*row.body, "", {width - 164, height / 2 - 32, 150, 64}, -8);
	});
}

// The note is decided in steps, and the later ones win: first the leader's line, then that line
// wrapped in the text for a new friend, and last, for a friend whose record carries a text, how he
// was found. The mark for a new one stays on in that last case too. Without a leader, about stays
// empty.
std::shared_ptr<PersonRecord> ToPersonRecord(const RemotePlayerPtr& player) {
	auto row = std::make_shared<PersonRecord>();
	row->leader = player->FeaturedCard();
	row->userId = player->userId;
	row->text = LocalDataStore::NameOf(player->userId, player->name);
	row->isNew = player->record.isNew;
	if (row->leader) {
		row->about = PlayerTexts::About(*player);
		row->note = PlayerTexts::Lead(*player);
	}
	row->noteColour = player->IsStranger() ? Look::quiet : Look::good;
	if (row->isNew) row->note = GameText::Format("friend_new", {{"more", row->note}});
	if (const std::string& find = player->record.text; !find.empty() && !player->IsStranger()) {
		row->note = GameText::Format("friend_found", {{"name", GameText::Get(find)}});
		row->noteColour = Look::accent;
	}
	return row;
}

// The card goes in first and the downloaded picture over it, so the card remains where there is no
// record or its texture can't be loaded.
void ShowFace(CardIcon& icon, CardPtr leader, int userId) {
	icon.SetCard(std::move(leader));
	if (const PictureRecord* record = LocalDataStore::Instance().FindForLoginChannel(userId)) {
		if (auto picture = record->LoadTexture()) icon.SetPicture(std::move(picture), false);
	}
	icon.Object().Get<BoxCollider>()->SetEnabled(false); // the row takes the taps
}

GameObject& AddPlayerCard(const RemotePlayerRecord& player) {
	constexpr float cardWidth = 500, cardHeight = 150;
	GameObject& root = AddPart(*UiCamera::RootTransform(), "player", 0, 5000); // until the dialog takes it in
	root.Add<BoxCollider>().SetSize({cardWidth, cardHeight, 0});
	// Shifted by half its size, so that the middle of the card falls on the root's origin, as the
	// collider's does.
	GameObject& card = AddPart(root, "card", -cardWidth / 2, -cardHeight / 2);
	AddFrame(card, "cell", {0, 0, cardWidth, cardHeight});
	const CardPtr leader = player.FeaturedCard();
	auto& face = Prefab("ui/card_icon").Spawn<CardIcon>(card, {70, -cardHeight / 2, -4});
	ShowFace(face, leader, player.userId);
	// ShowFace has switched the collider off for the sake of rows; here no row takes the touch, so
	// it comes back on if there is a card to look at.
	face.Object().Get<BoxCollider>()->SetEnabled(bool(leader));
	const auto add = [&](float y, std::string text, int size, Colour colour) {
		TextLabel& label =
			AddLabel(card, "", 134, y, -4, {.size = size, .colour = colour, .anchor = Anchor::Left});
		label.fitScaleWidth = cardWidth - 150; // nothing of it may be cut: he decides by it
		label.SetText(std::move(text));
	};
	add(32, LocalDataStore::NameOf(player.userId, player.name), Look::body, Look::text);
	add(64,
		GameText::Format("friend_about", {{"level", player.level}, {"count", player.friendCount},
											 {"limit", player.friendLimit}, {"number", player.userId}}),
		Look::small, Look::quiet);
	if (!leader) return root;
	add(92,
		fmt::format(
			"{} {}", leader->Name(), GameText::Format("card_level", {{"level", leader->LevelText()}})),
		Look::small, Look::accent);
	add(120, PlayerTexts::Lead(player), Look::small, Look::good);
	return root;
}

// For a list at y 236 and 530 high the end is 766. One row leaves room for three lines of 62, a
// panel of 250, and 143 below it, enough for the team. Three rows leave 91 after the heading: one
// line and no team. With four rows nothing fits, and the part comes back empty, so a caller can
// destroy it like any other.
Ref<GameObject> FillRest(GameObject& screen, std::string_view hints, Rect list, std::size_t rows) {
	constexpr float heading = 64, leastLine = 54, mostLine = 62, gap = 12, leastCompany = 130;
	const float end = list.y + list.height;
	float top = list.y + step * float(rows);
	constexpr int mostLines = 3;
	GameObject& rest = AddPart(screen, "rest");
	const int lines = std::min(int((end - top - heading) / leastLine), mostLines);
	if (lines <= 0) return rest;
	const float line = std::min((end - top - heading) / float(lines), mostLine);
	const float panelHeight = heading + line * float(lines);
	GameObject& panel = AddPart(rest, "hints", 20, top);
	AddFrame(panel, "panel", {0, 0, width, panelHeight});
	AddLabel(panel, fmt::format("{}_title", hints), 24, 34, -2,
		{.colour = Look::accent, .anchor = Anchor::Left, .width = width - 48});
	for (int i = 0; i < lines; ++i) {
		// The middle of the line's own strip, raised by 7: with lines of 62 that is 88, 150 and
		// 212.
		const float y = heading - 7 + line * (float(i) + 0.5f);
		AddLabel(panel, "", 36, y, -2, {.colour = Look::accent}).SetText("•");
		AddLabel(panel, fmt::format("{}_{}", hints, i + 1), 56, y, -2,
			{.size = Look::small, .anchor = Anchor::Left, .width = width - 76, .wraps = true});
	}
	top += panelHeight + gap;
	if (end - top >= leastCompany) AddTeam(rest, top, end);
	return rest;
}
