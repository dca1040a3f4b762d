#pragma once

#include "game/ui/widgets/card_icon.h"
#include "game/ui/widgets/text_label.h"
#include "platform/http.h"

// What one day of a calendar brings.
struct BonusDayRecord {
	std::string name, description;
	int kind = 0; // as MessageDialogService::Reward
	enum State { Hidden, Received, Open } state = Hidden;
	bool isToday = false, isPast = false; // past: missed
	int card = 0, count = 0;
	std::string pictureUrl; // shown in place of the kind's picture, once it has come
};

std::string NameOfReward(int kind, int param); // "3,000 coins"
const char* PictureOfReward(int kind);

// The picture of a reward, with how much there is of it and whether it has been received. A touch tells more.
class RewardIcon : public TapButton {
public:
	static RewardIcon& Create(GameObject& parent, BonusDayRecord, float x = 0, float y = 0); // y downwards
	void ShowDetails();
	void PopIn(); // look, that's today

	Ref<GameObject> body;
	Ref<Sprite> picture, received, highlight;
	Ref<SlicedSprite> rim; // golden round the cell of today
	Ref<CardIcon> card;
	Ref<TextLabel> countLabel, nameLabel;

private:
	void Show();
	void FetchPicture();

	BonusDayRecord record;
	HttpTransfer transfer;
};

void BuildRewardIcon(GameObject& root);
