#pragma once

#include "game/net/player_records.h"
#include "game/ui/look.h"
#include "game/ui/widgets/card_icon.h"
#include "game/ui/widgets/label_button.h"
#include "game/ui/widgets/menu_row.h"
#include "game/ui/widgets/reward_icon.h"

// The rows of these screens, and what fills them up.

// Somebody, or what he has sent. `text` is his name.
struct PersonRecord : RowRecord {
	CardPtr leader;
	int userId = 0;
	std::optional<BonusDayRecord> reward; // in place of a face
	std::string rank, about, note;
	Colour noteColour = Look::accent;
	bool isOwn = false, isNew = false;
	std::string button; // empty: none
	bool isButtonOff = false;
	Fn onButton;
};

class PersonRow : public MenuRow {
public:
	Ref<GameObject> content;
	Ref<CardIcon> face;
	Ref<Sprite> channel; // whence one knows him
	Ref<Sprite> news;
	Ref<RewardIcon> reward;
	Ref<TextLabel> rank, about, note;
	Ref<LabelButton> button;

protected:
	void OnShow() override;
};

void RegisterFriendRows(); // "row/person"

std::shared_ptr<PersonRecord> ToPersonRecord(const RemotePlayerPtr&);
// Shows the picture that he has with his publisher, if there is one.
void ShowFace(CardIcon&, CardPtr leader, int userId);
// Somebody at a glance, as the content of a dialog.
GameObject& AddPlayerCard(const RemotePlayerRecord&);
// Fills what so many rows leave free of a list's place: with "<hints>_title" and as many of "<hints>_1" to
// "<hints>_3" as there is room for, and with the player's own team.
Ref<GameObject> FillRest(GameObject& screen, std::string_view hints, Rect list, std::size_t rows);
