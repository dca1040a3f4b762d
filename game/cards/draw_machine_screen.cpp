/*
 * Offers lucky draws and, once cards have been drawn, plays them out and lists them. Prepare takes
 * a waiting draw out of the player's state, and whether it held cards decides between the offers
 * and the show. In the show the machine calls back when its balls have gathered, which starts a
 * coroutine that reveals one card after the other and ends in the summary. Skipping stops that
 * coroutine and starts it again further on, so both share the index of the current card. The cards
 * are sorted by rarity before anything else reads them, and skipping, the summary and the message
 * about a rare card rely on it.
 */
#include "game/cards/draw_machine_screen.h"

#include "engine/engine.h"
#include "game/cards/slot_sequence_player.h"
#include "game/core/common.h"
#include "game/core/game_constants.h"
#include "game/core/game_text.h"
#include "game/net/cards.h"
#include "game/ui/card_box.h"
#include "game/ui/dialogs/dialog_presets.h"
#include "game/ui/effects/page_flipper.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/framework/touch_router.h"
#include "game/ui/framework/ui_camera.h"
#include "game/ui/lucky_draw.h"
#include "game/ui/monster_picture.h"
#include "game/ui/pending_purchase.h"
#include "game/ui/placing.h"
#include "game/ui/scenery.h"
#include "game/ui/sound/sound_manager.h"
#include "game/ui/texture_loader.h"
#include "game/ui/touch_box.h"
#include "game/ui/widgets/item_revealer.h"
#include "game/ui/widgets/markers.h"
#include "game/ui/widgets/popup_toast.h"

#include <algorithm>
#include <fmt/format.h>

using GameServer::DrawKind;

namespace {

constexpr int mostAtOnce = 10;
constexpr float centre = screenSize.x / 2;
// Here y counts downwards from the top of the screen; OnEnter turns its sign for the local
// position.
constexpr Vec2 smallMachine{centre, 178}, largeMachine{centre, 150};
constexpr float smallScale = 0.66f;

const OwnPlayerRecord& Profile() { return *GameServer::Player().profile; }

// What a draw costs, and what there is to pay it.
struct Purse {
	// The balance is read once, when the purse is made, so a purse is built anew for each display
	// or draw and not kept.
	DrawKind kind;
	int has;
	const char* unit;
	int element;

	explicit Purse(DrawKind kind, int element = 0)
		: kind(kind), has(kind == DrawKind::Paid ? Profile().Diamonds() : Profile().user.friendPoints),
		  unit(kind == DrawKind::Paid ? "unit_diamond" : "unit_friend_point"), element(element) {}

	// On some days a single one costs less.
	int Price(int count) const {
		// Friend points cost the same for each card, and the element plays no part in them.
		return kind == DrawKind::Paid ? GameServer::DrawPrice(count, element) : count * master::pointsForDraw;
	}
	// What he has, or how long one costs less: his diamonds stand in the header as well.
	std::string About() const {
		const GameJSON::DrawOffer* special = kind == DrawKind::Paid ? GameServer::FindOffer(0) : nullptr;
		if (!special) return GameText::Format("draw_balance", {{"amount", Common::FormatNumber(has)}});
		const std::string time = GameText::FormatTimeUntil(special->end);
		return GameText::Format("draw_cheaper", {{"time", time}});
	}
	// As many as can be paid, but always more than one.
	int Many() const { return std::clamp(has * mostAtOnce / std::max(Price(mostAtOnce), 1), 2, mostAtOnce); }
	// Zero means that it can be paid; a surplus is not reported as a negative number.
	int Missing(int count) const { return std::max(Price(count) - has, 0); }
	std::string Text(int amount) const { return GameText::FormatCount(amount, unit); }
};

// What it costs, or what is missing for it.
void ShowPrice(
	const DrawMachineScreen::Offer::Choice& choice, const Purse& purse, int count, std::string price) {
	// The button only looks different when something is missing. It can still be pressed, and Draw
	// then deals with the shortage. The row is placed last, when the price has its final text.
	const int missing = purse.Missing(count);
	choice.button->SetSelected(missing == 0);
	if (missing > 0)
		choice.price->SetText(
			GameText::Format("draw_missing", {{"count", Common::FormatNumber(missing)}}), Look::text);
	else
		choice.price->SetText(std::move(price), Look::onAccent);
	PlaceInRow({choice.icon.Get(), &choice.price->Mesh()}, 0, 6);
}

const char* PictureOf(DrawKind kind) { return kind == DrawKind::Paid ? "diamond" : "point"; }

std::string CardsText(int count) { return GameText::FormatCount(count, "unit_card"); }

} // namespace

// Coming

bool DrawMachineScreen::Prepare() {
	// This must come first, as the part is chosen by whether any cards were taken.
	TakeDrawnCards();
	part = cards.empty() ? Part::Offers : Part::Show;
	usesHeader = usesMenu = part == Part::Offers;
	isPassing = part == Part::Show;
	offerPanel->SetActive(part == Part::Offers);
	showPanel->SetActive(part == Part::Show);
	if (part == Part::Offers) ShowOffers();
	return ScreenBase::Prepare();
}

void DrawMachineScreen::TakeDrawnCards() {
	PlayerState& state = GameServer::Player();
	// The exchange empties the player's state, so the same draw is not shown again on the next
	// visit.
	const auto drawn = std::exchange(state.drawn, {});
	if (!drawn) return;
	// Every kind but 2 counts as a friend draw here. ShowAgain and DrawAgain take their price from
	// this.
	kind = drawn->kind == 2 ? DrawKind::Paid : DrawKind::Friend;
	if (drawn->kind == GameJSON::LuckyDrawData::present)
		pullLabel->SetText(GameText::Get("draw_pull_present"));
	// The element is kept only while there is still an offer for it; otherwise the next draw is
	// one of any element.
	element = GameServer::FindOffer(state.drawnElement) ? state.drawnElement : 0;
	// The kinds owned before the draw, to which each new one is added below. If 7 wasn't owned and
	// comes twice, the first is new and the second is not.
	std::vector<int> known = state.before.ownedKinds;
	std::vector<std::string> pictures;
	for (const GameJSON::CardRecord& record : drawn->cards) {
		// The player's own card is preferred; one is made from the record only if he doesn't hold
		// it.
		const CardPtr own = Profile().cards.GetCard(record.uid);
		const CardPtr card = own ? own : std::make_shared<Card>(record);
		const bool isNew = std::ranges::find(known, card->id) == known.end();
		if (isNew) known.push_back(card->id);
		cards.push_back({card, isNew});
		pictures.push_back(fmt::format("monster_{}", card->id));
	}
	// DrawReveal looks the pictures up by these same names.
	TextureLoader::Prepare(pictures);
	// The sort is stable, so of two equal cards the one marked as new stays in front.
	std::ranges::stable_sort(cards, {}, [](const DrawnCard& drawn) { return drawn.card->rarity; });
}

void DrawMachineScreen::OnEnter() {
	const bool large = part == Part::Show;
	const Vec2 place = large ? largeMachine : smallMachine;
	GameObject& object = machine->Object();
	object.SetLocalPosition({place.x, -place.y, object.LocalPosition().z});
	machine->machine->SetLocalScale(Vec3(large ? 1 : smallScale));
	if (!large) {
		// The connection is made only for the offers; the show has no prices to refresh.
		Own(GameServer::RefreshNotice().Connect([this] { ShowOffers(); })); // what was paid for may come late
		return;
	}
	UiCamera::CloseBoth();
	// The machine gets the rarities in the order in which the cards will be revealed.
	std::vector<int> rarities;
	for (const DrawnCard& drawn : cards) rarities.push_back(drawn.card->rarity);
	// The first callback answers the pull, the second the gathered balls. The routine is kept,
	// because Skip has to stop it and tells by its id whether the reveals have begun.
	machine->Load(
		std::move(rarities),
		[this] {
			pullLabel->SetVisible(false);
			SoundManager::Bgm().FadeOut();
		},
		[this] { show = StartCoroutine(PlayShow()); });
}

float DrawMachineScreen::TransitionIn() {
	const float seconds = ScreenBase::TransitionIn();
	// ShowAll brings the title bar back when the show is over.
	if (part == Part::Show) titleBar->SetActive(false);
	return seconds;
}

void DrawMachineScreen::OnShown() { part == Part::Show ? player->Begin() : PendingPurchase::Run(); }

// Offers

void DrawMachineScreen::ShowOffers() {
	// This runs again at every refresh, so it replaces texts and click handlers and adds nothing
	// to the panel.
	ShowQuestion();
	for (const Offer& offer : offers) {
		const Purse purse(offer.kind);
		offer.balance->SetText(purse.About());
		// The larger count is worked out from the price of ten: with 35 to spend and a price of 50
		// it is 35 * 10 / 50 = 7. With nothing to spend it is still 2, and the button shows what
		// is missing.
		const std::array counts{1, purse.Many()};
		for (std::size_t i = 0; i < counts.size(); ++i) {
			LabelButton& button = *offer.choices[i].button;
			button.SetLabel(GameText::Format("draw_count", {{"count", counts[i]}}));
			// The count is captured as the label shows it, but Draw works out the price and the
			// balance afresh.
			button.onClick = [this, kind = offer.kind, count = counts[i]] { Draw(kind, count); };
			ShowPrice(offer.choices[i], purse, counts[i], Common::FormatNumber(purse.Price(counts[i])));
		}
	}
}

// In place of what he has, which stands in the header, too.
void DrawMachineScreen::ShowQuestion() {
	// Holds the counts for which the question is switched off. The larger choice goes by ten here,
	// even if fewer are offered.
	std::vector<int> silent;
	for (const int count : {1, mostAtOnce})
		if (!AsksBeforeDraw(count)) silent.push_back(count);
	// The last offer is the paid one, by the order in which the screen is built. Its balance gives
	// way because the box stands at the same height.
	offers.back().balance->SetVisible(silent.empty());
	question->SetActive(!silent.empty());
	if (silent.empty()) return;
	question->SetOn(false);
	question->caption->SetText(GameText::Get(silent.size() > 1     ? "draw_question"
											 : silent.front() == 1 ? "draw_question_one"
																   : "draw_question_many"));
	// The list is copied into the handler, so taking the tick away again silences just those
	// counts that were silent before.
	question->onChanged = [silent](bool asks) {
		for (const int count : silent) SetAsksBeforeDraw(count, asks);
	};
}

void DrawMachineScreen::Draw(DrawKind wanted, int count, int element) {
	const Purse purse(wanted, element);
	const int missing = purse.Missing(count);
	if (missing == 0) SoundManager::Se().Play(SoundId::Confirm);
	// Paid draws leave here even when diamonds are missing; the checks below are for friend
	// points.
	if (wanted == DrawKind::Paid) return AskForPaidDraw(count, element);
	if (missing > 0) {
		SoundManager::Se().Play(SoundId::Refused);
		return DialogBuilder::Show(DialogPresets::Notice(
			"draw_few_points", {}, {{"missing", purse.Text(missing)}, {"cards", CardsText(count)}}));
	}
	if (!CardBox::HasRoomFor(count, ScreenId::DrawMachine)) return;
	// It captures plain values and not the screen, so the dialog can call it without regard to the
	// screen's life.
	const auto send = [wanted, count] { SendDraw(wanted, count); };
	DialogBuilder::Show(DialogPresets::Confirm("draw_confirm", send, {},
		{{"cards", CardsText(count)}, {"price", purse.Text(purse.Price(count))},
			{"balance", purse.Text(purse.has)}}));
}

// As many as were just drawn, of the same kind and element; ShowAgain shows the price for just
// this.
void DrawMachineScreen::DrawAgain() { Draw(kind, int(cards.size()), element); }

// The show

Coroutine DrawMachineScreen::PlayShow() {
	constexpr float moment = 1.3f;
	const bool single = cards.size() == 1;
	// The index is a member and isn't reset here: Skip sets it before it starts this routine
	// again.
	for (; shown < cards.size(); ++shown) {
		co_await reveal->Play(cards[shown], single ? DrawReveal::Pace::Slow : DrawReveal::Pace::Brief);
		if (!single) co_await player->WaitToGoOn(moment);
	}
	ShowAll();
}

// To the end, or to the next of the rarest, which come last: nobody misses them.
void DrawMachineScreen::Skip() {
	if (part != Part::Show) return;
	SoundManager::Se().Play(SoundId::Confirm);
	// Once the reveals have begun, the current card counts as seen and the next one is the
	// earliest to go on with. Before that, nothing has been seen.
	const std::size_t unseen = show.id != 0 ? shown + 1 : 0;
	Stop(show);
	const auto isRare = [](const DrawnCard& drawn) {
		return drawn.card->rarity >= GameConstants::rarityToWarnAbout;
	};
	// If none is rare this is the number of cards, which leads to the end below.
	const std::size_t rare = std::ranges::find_if(cards, isRare) - cards.begin();
	// With ten cards and the first rare one at 7, a skip at 2 goes to 7, a skip at 7 goes to 8,
	// and a skip at 9 gives 10 and so the summary.
	shown = std::max(rare, unseen);
	if (cards.size() == 1 || shown >= cards.size()) return ShowAll();
	TouchRouter::Rest(TouchRouter::unread, 3);
	// The skip may come before the handle was pulled, so the machine and its label are put away
	// here as well.
	machine->SetActive(false);
	pullLabel->SetVisible(false);
	show = StartCoroutine(PlayShow());
}

// All that was drawn, with the way on.
void DrawMachineScreen::ShowAll() {
	// Reached from the end of PlayShow or from Skip. From here on Skip does nothing and the back
	// button leaves the screen.
	part = Part::End;
	// Whoever goes on where he hurried the show has seen none of this.
	TouchRouter::HasStayed() ? TouchRouter::Rest(TouchRouter::unread, 3) : TouchRouter::Rest();
	player->End();
	SoundManager::Bgm().FadeIn();
	player->SetActive(false);
	machine->SetActive(false);
	showPanel->SetActive(false);
	machine->veil->Object().SetActive(false);
	endPanel->SetActive(true);
	portrait->SetActive(cards.size() == 1);
	if (cards.size() == 1) {
		// The same reveal serves as the portrait of a single card, put straight into its final
		// state, since a skip may have cut its animation short.
		reveal->ShowAtOnce(cards.front());
	} else {
		reveal->SetActive(false);
		const std::span all(cards);
		const auto place = [this](std::span<const DrawnCard> some, float y, Vec2 reach, float scale) {
			if (some.size() <= 3) reach.y = 0; // they stand in a row
			SlotSequencePlayer& slots = AddSlots(*endPanel, {centre, y}, reach, scale);
			slots.PlaceCards(some);
			slots.StartCoroutine(slots.ShowInTurn());
		};
		// What fits into one group stands in the middle; two cards stand closer together than more
		// would.
		if (all.size() <= SlotSequencePlayer::slotCount) {
			place(all, 450, {all.size() == 2 ? 120 : 195, 150}, 1.15f);
		} else {
			// Rounded up, so an odd number gives the upper group one more: 9 would become 5 and 4.
			// The rarer half stands below.
			const std::size_t half = (all.size() + 1) / 2;
			place(all.first(half), 318, {205, 68}, 0.84f);
			place(all.subspan(half), 590, {205, 68}, 0.84f);
		}
	}
	ShowAgain();
	// The last card is the rarest. This needs at least one card, which holds because the show
	// isn't entered without any.
	const auto& [best, isNew] = cards.back();
	if (isNew && best->rarity >= GameConstants::rarityToWarnAbout)
		GameServer::SendCardMessage({}, best->uid, best->id);
	titleBar->SetActive(true);
	titleBar->SlideIn();
	UiCamera::OpenBoth();
	UiCamera::SetFade(true);
}

void DrawMachineScreen::ShowAgain() {
	// Made after the draw, so it shows what is left now.
	const Purse purse(kind, element);
	const int count = int(cards.size());
	const std::string name = GameText::Get(fmt::format("element_{}", element));
	again.button->SetLabel(element == 0 ? GameText::Format("draw_again", {{"count", count}})
										: GameText::Format("offer_element", {{"element", name}}));
	again.icon->Show(PictureOf(kind));
	// This text is used only if the price can be paid; otherwise ShowPrice puts the missing amount
	// in its place.
	ShowPrice(again, purse, count,
		GameText::Format("draw_price_of", {{"price", Common::FormatNumber(purse.Price(count))},
											  {"balance", Common::FormatNumber(purse.has)}}));
}

void DrawMachineScreen::ShowDetails() {
	SoundManager::Se().Play(SoundId::Confirm);
	// The portrait is active only for a single card, so the front one is the one seen.
	ItemRevealer::ShowAt(cards.front().card, *portrait);
}

void DrawMachineScreen::OnBack() {
	if (part == Part::Show) return Skip();
	ScreenBase::OnBack();
}

// After a finished show this ends the player a second time, as ShowAll has done it already.
void DrawMachineScreen::OnLeave() { player->End(); }

// Building

namespace {

// A button with the price below its text.
DrawMachineScreen::Offer::Choice AddChoice(GameObject& parent, Rect where) {
	constexpr float lip = 3; // the button's face ends above it
	LabelButton& button = AddButton(parent, "", where, -4, ButtonStyle::Quiet);
	button.label->Object().SetLocalPosition({0, where.height / 6 + lip, -1});
	// For a height of 84 the label stands 84 / 6 + 3 = 17 above the middle and the price 84 / 5 -
	// 3 = 13.8 below it.
	const float y = where.height / 5 - lip;
	Sprite& icon = AddSprite(button.Object(), Look::common, "point", 0, y, -2);
	icon.scale = Vec2(0.66f);
	TextLabel& price = AddLabel(button.Object(), "", 0, y, -1, {.size = Look::small, .anchor = Anchor::Left});
	price.fitScaleWidth = where.width - 56;
	return {button, icon, price};
}

DrawMachineScreen::Offer AddOffer(GameObject& panel, DrawKind kind, float y) {
	constexpr float height = 108, buttonWidth = 158;
	DrawMachineScreen::Offer offer{.kind = kind};
	AddFrame(panel, "panel", {15, y, 610, height});
	AddSprite(panel, Look::common, PictureOf(kind), 52, y + 36, -2);
	AddLabel(panel, kind == DrawKind::Paid ? "draw_paid" : "draw_friend", 82, y + 36, -2,
		{.anchor = Anchor::Left, .width = 190});
	offer.balance = AddLabel(panel, "", 34, y + 76, -2,
		{.size = Look::small, .colour = Look::quiet, .anchor = Anchor::Left, .width = 240});
	for (std::size_t i = 0; i < offer.choices.size(); ++i) {
		// The two buttons begin at 284 and 450; the second ends at 608, inside the panel's edge at
		// 625.
		const Rect where{284 + float(i) * (buttonWidth + 8), y + 12, buttonWidth, 84};
		offer.choices[i] = AddChoice(panel, where);
		offer.choices[i].icon->Show(PictureOf(kind));
	}
	return offer;
}

// The rarest that the machine gives look out of its glass, one after the other.
void AddRarest(GameObject& panel) {
	constexpr Vec2 glass{centre, 465};
	constexpr float size = 88, aside = 102, pageSeconds = 4;
	constexpr std::size_t most = 8;
	auto& pages = AddPart(panel, "rarest", glass.x, glass.y).Add<PageFlipper>();
	pages.reach = 50;
	for (const master::Monster* monster : master::MonstersToDraw(GameServer::Catalogue().monsters, true)) {
		if (monster->rarity != highestRarity || monster->bookOrder == 0) continue;
		if (pages.Count() == most) break;
		// A monster whose picture can't be had is left out and doesn't count towards the eight.
		if (TextureLoader::Get(fmt::format("monster_{}", monster->id)))
			pages.Add(AddMonster(pages.Object(), 0, 0, 0, size, monster->id).Object());
	}
	// With a single page there is nothing to turn, so the timer, the caption and the markers are
	// left out.
	if (pages.Count() < 2) return;
	pages.TurnEvery(pageSeconds);
	AddLabel(panel, "draw_rarest", glass.x, 554, 1, {.size = Look::small, .width = 270});

	// The inner function holds the flipper by reference, which lives under the same panel as the
	// buttons that call it.
	const auto turn = [&pages](int by) {
		return [&pages, by] {
			SoundManager::Se().Play(SoundId::Confirm);
			pages.Step(by);
		};
	};
	GameObject& touch = AddPart(panel, "glass", glass.x, glass.y, 1);
	touch.Add<BoxCollider>().SetSize({1.2f * size, 1.2f * size, 0});
	touch.Add<TapButton>().onClick = turn(1);
	// The side itself is passed as the step, so the values of Left and Right decide which way the
	// pages turn.
	for (const auto side : {FrameMarker::Left, FrameMarker::Right})
		FrameMarker::Create(panel, glass, aside, side, turn(side));
}

} // namespace

void BuildDrawMachineScreen(GameObject& root) {
	root.OwnTime(); // which has the pace of the show
	auto& screen = root.Add<DrawMachineScreen>();
	screen.titleKey = "screen_160001";
	screen.backScreen = ScreenId::Shop;
	AddBackground(root, 9);

	// The player and its button share this object. They are made before the machine and the
	// reveal, which both take the player.
	GameObject& touch = AddPart(root, "show touch", 0, 0, 80);
	AddTouchBox(touch, {0, 0, screenSize.x, screenSize.y});
	screen.player = touch.Add<CardSequencePlayer>();
	screen.player->touch = touch.Add<TapButton>();
	screen.machine = AddDrawMachine(root, smallMachine, *screen.player);
	screen.reveal = AddReveal(root, {centre, 395}, *screen.player);

	GameObject& offers = AddPart(root, "offers");
	screen.offerPanel = offers;
	// The paid offer has to stay last, because ShowQuestion hides the balance of the last one.
	screen.offers = {AddOffer(offers, DrawKind::Friend, 592), AddOffer(offers, DrawKind::Paid, 710)};

	screen.question = AddCheckBox(offers, "draw_question", 150, 786, -4, 300);
	screen.question->Object().SetLocalScale({0.8f, 0.8f, 1});

	AddRarest(offers);
	// Lies over the machine while the offers are shown and answers a pull that has no cards behind
	// it. It goes away with their panel.
	GameObject& handle = AddPart(offers, "handle", 0, 0, -1);
	AddTouchBox(handle, {centre - 130, 200, 260, 200});
	handle.Add<TapButton>().onClick = [] { PopupToast::Show(GameText::Get("draw_choose_first")); };

	GameObject& show = AddPart(root, "show", 0, 0, -120);
	screen.showPanel = show;
	screen.pullLabel =
		AddLabel(show, "draw_pull", centre, 84, 0, {.size = Look::title, .width = 600, .shadow = true});
	// Nothing that can be touched comes there afterwards.
	AddButton(show, "draw_skip", {500, 16, 124, 56}, 0, ButtonStyle::Quiet, [&screen] { screen.Skip(); });

	GameObject& end = AddPart(root, "end", 0, 0, -60);
	screen.endPanel = end;
	end.SetActive(false);
	AddLabel(end, "draw_look", centre, 746, 0, {.size = Look::small, .colour = Look::quiet});
	GameObject& portrait = AddPart(end, "portrait", centre, 400);
	portrait.Add<BoxCollider>().SetSize({440, 400, 0});
	portrait.Add<TapButton>().onClick = [&screen] { screen.ShowDetails(); };
	screen.portrait = portrait;
	AddButton(end, "draw_to_box", {15, 766, 290, 74}, 0, ButtonStyle::Quiet, [] {
		SoundManager::Se().Play(SoundId::Confirm);
		ScreenManager::ChangeScreen(ScreenId::CardList);
	});
	// Built like the choices of an offer, so that ShowPrice can fill it in the same way.
	screen.again = AddChoice(end, {335, 766, 290, 74});
	screen.again.button->onClick = [&screen] { screen.DrawAgain(); };
}
