/*
 * Shows what one day of a calendar brings as a small cell that tells more at a touch.
 * BuildRewardIcon puts the parts together and stores them in the icon's Refs; Create spawns an
 * icon, gives it the day's record and has Show dress the parts from it. A card wins over the
 * kind's picture, and a picture from the record's URL replaces either once it has loaded.
 * ShowDetails reads the same record, so it still knows of a card that a loaded picture has
 * replaced.
 */
#include "game/ui/widgets/reward_icon.h"

#include "engine/engine.h"
#include "engine/prefab.h"
#include "engine/texture.h"
#include "engine/tween.h"
#include "game/core/common.h"
#include "game/core/game_text.h"
#include "game/data/requests/gifts.h"
#include "game/ui/dialogs/dialog_builder.h"
#include "game/ui/dialogs/message_dialog_service.h"
#include "game/ui/remote_image.h"
#include "game/ui/sound/sound_manager.h"
#include "game/ui/ui_parts.h"
#include "game/ui/widgets/item_revealer.h"

static constexpr float side = 100, missed = 0.4f;

const char* PictureOfReward(int kind) {
	switch (kind) {
	case MessageDialogService::Diamonds: return "diamond";
	case MessageDialogService::Coins: return "coin";
	case MessageDialogService::FriendPoints: return "point";
	case MessageDialogService::Stamina: return "stamina";
	case MessageDialogService::BoxPlaces: return "badge_drops";
	case MessageDialogService::Friends: return "badge_person";
	default: return "star";
	}
}

// For OneCard `param` is the card's number, which picks the text, not a count. Draw, Boost and
// kinds without a case ignore it.
std::string NameOfReward(int kind, int param) {
	const std::string count = Common::FormatNumber(param);
	switch (kind) {
	case MessageDialogService::Diamonds: return GameText::FormatCount(param, "unit_diamond");
	case MessageDialogService::OneCard: return GameText::Get(fmt::format("monster_name_{}", param));
	case MessageDialogService::Coins: return GameText::Format("reward_name_coins", {{"count", count}});
	case MessageDialogService::FriendPoints:
		return GameText::Format("reward_name_points", {{"count", count}});
	case MessageDialogService::Stamina: return GameText::Format("reward_name_stamina", {{"count", param}});
	case MessageDialogService::Draw: return GameText::Get("reward_name_draw");
	case MessageDialogService::BoxPlaces: return GameText::Format("reward_name_places", {{"count", param}});
	case MessageDialogService::Friends: return GameText::Format("reward_name_friends", {{"count", param}});
	case MessageDialogService::Boost: return GameText::Get("reward_name_boost");
	default: return GameText::Get("reward_name_other");
	}
}

RewardIcon& RewardIcon::Create(GameObject& parent, BonusDayRecord record, float x, float y) {
	auto& icon = Prefab("ui/reward").Spawn<RewardIcon>(parent, {x, -y, 0});
	// Show reads the member, so the record has to be in place first.
	icon.record = std::move(record);
	icon.Show();
	return icon;
}

void RewardIcon::Show() {
	const bool isCard = record.card > 0;
	card->SetActive(isCard);
	picture->SetEnabled(!isCard);
	if (isCard)
		card->SetMonsterId(record.card);
	else
		picture->Show(PictureOfReward(record.kind));
	// The touch is meant for the whole icon, whose own collider is on the root.
	card->Object().Get<BoxCollider>()->SetEnabled(false);
	// A count of 0 leaves the label empty, and so does a boost whatever its count; a count of 1
	// still shows "×1".
	const bool isCounted = record.count > 0 && record.kind != GameJSON::Rewards::Boost;
	countLabel->SetText(isCounted ? "×" + Common::FormatNumber(record.count) : "");
	nameLabel->SetText(record.name);
	received->SetEnabled(record.state == BonusDayRecord::Received);
	highlight->SetEnabled(false);
	rim->SetEnabled(record.isToday);
	if (record.isToday) nameLabel->SetColor(Look::accent);
	// This fades only the picture, so a missed card needs its own call below.
	picture->colour.a = record.isPast ? missed : 1;
	if (isCard && record.isPast) card->SetTranslucent(true);
	FetchPicture();
	onClick = [this] { ShowDetails(); };
	if (record.isToday) PopIn();
}

void RewardIcon::FetchPicture() {
	constexpr float pictureSide = 72;
	transfer = RemoteImage::Load(record.pictureUrl, [this](std::shared_ptr<Texture> texture) {
		// A day with a card had its picture switched off by Show, so the two change places here.
		card->SetActive(false);
		picture->SetEnabled(true);
		picture->Show(std::move(texture));
		picture->FitTo(Vec2(pictureSide));
	});
}

void RewardIcon::ShowDetails() {
	SoundManager::Se().Play(SoundId::Confirm);
	if (record.card > 0) return ItemRevealer::ShowAt(std::make_shared<Card>(record.card), Object());
	DialogBuilder box(
		record.name.empty() ? NameOfReward(record.kind, record.count) : record.name, record.description);
	box.centerMessage = true;
	DialogBuilder::Show(std::move(box), DialogType::Notice);
}

void RewardIcon::PopIn() {
	// Only the body shrinks, so the collider on the root keeps its size while the icon grows. The
	// icon stays invisible through the half second of delay.
	body->SetLocalScale({0, 0, 1});
	Tween(*body).Scale(Vec3(1), 1).Delay(0.5f).Ease(Ease::InOutElastic);
}

void BuildRewardIcon(GameObject& root) {
	// Reaches from 50 above the middle to 80 below it, which takes in the name at 67.
	root.Add<BoxCollider>().SetSize({side, side + 30, 0}, {0, -15, 0});
	auto& icon = root.Add<RewardIcon>();
	GameObject& body = AddPart(root, "body");
	icon.body = body;
	icon.highlight = AddSprite(body, Look::shapes, "dot", 0, 0, 4);
	icon.highlight->colour = Look::accent * Colour(1, 1, 1, 0.6f);
	icon.highlight->FitTo(Vec2(1.7f * side));
	constexpr float rim = 5;
	// 110 across, 5 more than the cell on each side and one step behind it, so that only a border
	// shows.
	icon.rim = AddFrame(body, "bar", {-side / 2 - rim, -side / 2 - rim, side + 2 * rim, side + 2 * rim}, 1);
	icon.rim->colour = Look::accent;
	AddFrame(body, "cell", {-side / 2, -side / 2, side, side});
	icon.picture = AddSprite(body, Look::common, "star", 0, -6, -2);
	icon.picture->scale = Vec2(1.5f);
	icon.card = Prefab("ui/card_icon").Spawn<CardIcon>(body, {0, 0, -2});
	icon.received = AddSprite(body, Look::common, "check_on", 34, -34, -8);
	icon.countLabel =
		AddLabel(body, "", 44, 36, -8, {.size = Look::small, .anchor = Anchor::Right, .shadow = true});
	icon.nameLabel =
		AddLabel(body, "", 0, 67, -2, {.size = Look::small - 2, .colour = Look::quiet, .width = 116});
}
