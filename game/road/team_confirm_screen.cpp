/*
 * Shows the floor's price and rules, the team and the helper, and sends the player into the
 * battle. Prepare makes sure there is a floor, puts a lent team in place and fills the panels
 * through ShowFloor, ShowTeam and ShowHelper, which read the shared PlayerState. The second side
 * button checks leader, cost and gaps, then SetOut asks the server to enter the floor, and
 * StartBattle prepares pictures and music and opens the scene. The flag isSettingOut ties SetOut
 * to OnLeave, which otherwise resets the team cards.
 */
#include "game/road/team_confirm_screen.h"

#include "engine/prefab.h"
#include "game/core/common.h"
#include "game/core/game_text.h"
#include "game/net/cards.h"
#include "game/net/floors.h"
#include "game/road/road_rows.h"
#include "game/road/team_parade.h"
#include "game/ui/card_box.h"
#include "game/ui/dialogs/dialog_presets.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/game_main.h"
#include "game/ui/prepare_team.h"
#include "game/ui/requests.h"
#include "game/ui/scenery.h"
#include "game/ui/sound/sound_bank.h"
#include "game/ui/sound/sound_manager.h"
#include "game/ui/texture_loader.h"
#include "game/ui/ui_parts.h"
#include "game/ui/widgets/popup_toast.h"

#include <algorithm>
#include <fmt/format.h>

namespace {

int OwnLimit() { return GameServer::Player().profile->user.cost; }

// Passed to SendThenChangeScreen by SetOut. Pictures and tracks are asked for before the scene
// starts; without a floor just the tracks are left out.
void StartBattle() {
	std::vector<std::string> names;
	for (const int monster : GameServer::Player().preload)
		names.push_back(fmt::format("monster_{}", monster));
	TextureLoader::Prepare(names);
	if (const FloorPtr floor = GameServer::Player().floor)
		SoundBank::PrepareTracks({floor->Music(), floor->BossMusic()});
	GameMain::StartBattleScene();
}

} // namespace

// Empty means that the player brings his own team, also when no floor is set. Initialize and
// Prepare both go by this.
static std::vector<int> LentTeam() {
	const FloorPtr floor = GameServer::Player().floor;
	return floor ? master::LentTeam(GameServer::Catalogue().lentCards, floor->id) : std::vector<int>();
}

void TeamConfirmScreen::Initialize() {
	// Replaces the value from BuildTeamConfirmScreen. ShowTeam looks at the same flag, so the gaps
	// of a lent team do not lead to the team screen either.
	usesSideButton1 = LentTeam().empty(); // nothing to choose
	ScreenBase::Initialize();
}

bool TeamConfirmScreen::Prepare() {
	const PlayerState& player = GameServer::Player();
	// Leaves before the code below, which uses the floor without asking again.
	if (!player.floor) {
		GameMain::GoHome();
		return true;
	}
	if (CardBox::SendIfNeeded(screenId)) return true;

	if (player.stage) land = AddBackground(Object(), player.stage->scene);
	ShowFloor();
	// The price can change while the screen is open, so the line is written again at each notice.
	// ShowFloor checks the floor itself because it also runs outside Prepare.
	Own(GameServer::RefreshNotice().Connect([this] { ShowFloor(); }));
	std::string told = GameText::Get(fmt::format("floor_text_{}", player.floor->id));
	if (player.floor->costLimit > 0) told += " " + GameText::Get(player.floor->rule);
	const std::vector<int> lent = LentTeam();
	// Comes before the team is shown, since ShowTeam reads the active team from the player. An
	// empty list is passed on as well.
	GameServer::SetTeamCardIds(lent);
	if (!lent.empty()) told += " " + GameText::Get("floor_lends_team");
	constexpr float room = 590, balanced = 0.6f; // two lines of about the same length
	const float length = rule->MeasureWidth(told);
	// A text 800 wide gets a limit of 480, leaving about 320 for the second line; a little more
	// than half gives space for breaking between words. Up to 590 it stays on one line.
	rule->maxWidth = length > room ? balanced * length : room;
	rule->SetText(std::move(told));
	tabs->SetActive(lent.empty());
	// Set before tabs->Show, so that a choice made there already reaches ShowTeam. With a lent
	// team the tabs are off and ShowTeam is called directly.
	tabs->onChosen = [this] { ShowTeam(); };
	lent.empty() ? tabs->Show() : ShowTeam();
	return ScreenBase::Prepare();
}

void TeamConfirmScreen::ShowFloor() {
	const PlayerState& player = GameServer::Player();
	if (!player.floor) return;
	const int price = player.FloorCost(*player.floor);
	const std::string stamina = GameText::Format(
		price < player.floor->stamina ? "floor_stamina_half" : "floor_stamina", {{"count", price}});
	floorName->SetText(player.floor->Name() + " · " + stamina + LimitsOfBattle(*player.floor));
}

void TeamConfirmScreen::ShowTeam() {
	const PlayerState& player = GameServer::Player();
	team->SetTeam(player.ActiveTeam(), player.CostLimit());
	for (const Ref<CardIcon>& icon : team->icons) {
		// Filled places keep their own behaviour. An empty one gets a tap that opens the team
		// screen, and its collider is switched on so that the tap arrives.
		if (icon->GetCard() || !usesSideButton1) continue;
		icon->onClick = [this] { OnSideButton1(); }; // to fill the place
		icon->Object().Get<BoxCollider>()->SetEnabled(true);
	}
	team->SetPartySkills(player.FindPartySkills());
	ShowHelper(); // his skills may reach the team
}

// A stranger's monster fights, but does not lead.
void TeamConfirmScreen::ShowHelper() {
	const RemotePlayerPtr support = GameServer::Player().support;
	const CardPtr card = support ? support->FeaturedCard() : nullptr;
	helperCard->SetCard(card);
	helperName->SetText(
		card ? GameText::Format("helper_named", {{"name", support->name}, {"card", card->Name()}})
			 : GameText::Get("helper_nobody"));
	const TeamCards& cards = GameServer::Player().ActiveTeam();
	// What the helper adds is the difference between the team with and without him: 5200 with him
	// and 4300 alone show 900. It is displayed only if there is both a helper's card and a leader.
	const int hitPoints = HitPointsInBattle(cards, support) - HitPointsInBattle(cards);
	const GameText::Values more{{"count", Common::FormatNumber(hitPoints)}};
	helperHitPoints->SetText(card && cards.Leader() ? GameText::Format("helper_hit_points", more) : "");
	const LeaderSkillRef skill = card ? card->LeaderSkill() : LeaderSkillRef();
	const bool leads = support && !support->IsStranger();
	helperSkill->SetText(skill.id ? skill.Name() : "", leads ? Look::accent : Look::warning);
	// Without a skill this stays empty. A stranger's skill is still named, in the warning colour,
	// but its description gives way to the note about strangers.
	helperText->SetText(!skill.id ? "" : leads ? skill.Description() : GameText::Get("helper_stranger"));
	constexpr float apartFromEdge = 7; // if there is room
	// Up to two lines, the words move 7 down from the upper edge; a third line needs that space,
	// so they go back to 0. Both cases are set because the helper can change.
	helperWords->SetLocalPosition({0, helperText->LineCount() > 2 ? 0 : -apartFromEdge, 0});
}

float TeamConfirmScreen::TransitionIn() {
	team->SlideIn();
	helper->SlideIn(0.05f);
	return ScreenBase::TransitionIn();
}

float TeamConfirmScreen::TransitionOut() {
	team->SlideOut();
	helper->SlideOut();
	return ScreenBase::TransitionOut();
}

void TeamConfirmScreen::OnShown() {
	const CardCollection& box = GameServer::Player().profile->cards;
	// Shown at exactly the limit: 100 cards of 100 bring the banner, 99 do not. It is kept in
	// warning so that SetOut can remove it.
	if (box.Count() == box.limit) warning = HeaderBanner::Show("new", GameText::Get("card_box_just_full"));
}

// A lent team comes along into the battle, and nowhere else.
void TeamConfirmScreen::OnLeave() {
	if (!isSettingOut) GameServer::ResetTeamCards();
}

void TeamConfirmScreen::OnSideButton1() { ScreenManager::ChangeScreen(ScreenId::Team); }

// The checks go from what forbids the battle to what merely deserves a question: no leader, too
// high a cost, then free places. The first that applies ends the method with its dialog.
void TeamConfirmScreen::OnSideButton2() {
	const PlayerState& player = GameServer::Player();
	const TeamCards& cards = player.ActiveTeam();
	if (!cards.Leader()) return DialogBuilder::Show(DialogPresets::Notice("no_leader"));
	const bool isLent = !player.specialTeam.IsEmpty();
	// A lent team counts as 0, so its cards are not held against the player's limit.
	const int cost = isLent ? 0 : cards.TotalCost(), limit = player.CostLimit();
	// A limit below the player's own comes from the floor and is explained as such: with 50 of his
	// own and 30 here, a cost of 40 gets this notice. With no lower limit here, a cost of 60 gets
	// the general one below.
	if (cost > limit && limit < OwnLimit())
		return DialogBuilder::Show(
			DialogPresets::Notice("floor_cost_limit", {}, {{"cost", cost}, {"limit", limit}}));
	if (cost > limit) return DialogBuilder::Show(DialogPresets::CostLimit(limit));
	// A lent team sets out even with gaps, since the player could not fill them. His own team is
	// asked about once more if it has room.
	if (isLent || !player.HasRoomInTeam()) return SetOut();
	DialogBuilder::Show(DialogPresets::Warning("team_gap", [this] { SetOut(); }, {},
		{{"cards", GameText::FormatCount(int(cards.Cards().size()), "unit_card")}}));
}

void TeamConfirmScreen::SetOut() {
	// Set before anything can leave the screen, because OnLeave would otherwise reset the lent
	// cards that the battle needs.
	isSettingOut = true;
	if (warning) Destroy(warning->Object()); // after the battle it would come too late
	// Drawn before the request is sent, so the player sees the way while the server answers.
	ShowWay();
	SendThenChangeScreen(GameServer::EnterFloor, "floor_refused", StartBattle);
}

void TeamConfirmScreen::ShowWay() {
	// Prepare sets land only if there is a stage, so this check also covers the use of
	// player.stage below.
	if (!land) return;
	const PlayerState& player = GameServer::Player();
	tabs->SetActive(false);
	ground->SetEnabled(false);
	floorName->SetVisible(false);
	rule->SetVisible(false);
	// Hangs the words on the landscape, at a depth of -300 that brings them before the rest of the
	// screen.
	const auto tell = [this](float y, TextStyle style, std::string text) {
		style.width = 600;
		style.shadow = true;
		AddLabel(*land, "", screenSize.x / 2, y, -300, style).SetText(std::move(text));
	};
	tell(330, {.size = Look::title}, player.stage->Name());
	tell(400, {.size = 60, .colour = Look::accent}, player.floor->Name());
	AddTeamParade(*land, 830, -300);
}

void BuildTeamConfirmScreen(GameObject& root) {
	auto& screen = root.Add<TeamConfirmScreen>();
	screen.titleKey = "screen_10005";
	screen.backScreen = ScreenId::SupportSelect;
	screen.sideKey1 = "team_change";
	screen.sideKey2 = "battle_start";
	screen.usesSideButton1 = screen.usesSideButton2 = true;
	screen.mainSideButton = 2;

	screen.tabs = Prefab("ui/team_tabs").Spawn<TeamTabs>(root, {15, -173, -4});
	screen.ground = AddFrame(root, "panel", {15, 229, 610, 84});
	screen.floorName = AddLabel(root, "", screenSize.x / 2, 250, -2, {.colour = Look::accent});
	screen.floorName->fitScaleWidth = 580;
	screen.rule =
		AddLabel(root, "", screenSize.x / 2, 285, -2, {.size = Look::small - 2, .width = 590, .wraps = true});
	screen.team = Prefab("ui/team").Spawn<TeamSummaryPanel>(root, {15, -314, 0});
	// The same x as the spawn point, so that the panel comes to rest where it was laid out; the
	// helper's panel follows the same rule.
	screen.team->endX = 15;

	GameObject& helper = AddPart(root, "helper", 15, 643);
	screen.helper = helper.Add<SlidePanel>();
	screen.helper->endX = 15;
	AddFrame(helper, "panel", {0, 0, 610, 126});
	screen.helperCard = Prefab("ui/card_icon").Spawn<CardIcon>(helper, {68, -63, -2});
	// The words have a parent of their own so that ShowHelper can shift them together while the
	// card stays in place.
	GameObject& words = AddPart(helper, "words");
	screen.helperWords = words;
	const auto add = [&](float y, TextStyle style) -> TextLabel& {
		// A wrapping text hangs from its upper edge and grows downwards; a single line is centred
		// on its y.
		style.anchor = style.wraps ? Anchor::UpperLeft : Anchor::Left;
		style.width = 450;
		return AddLabel(words, "", 134, y, -2, style);
	};
	screen.helperName = add(17, {.size = Look::small + 2});
	screen.helperSkill = add(42, {.size = Look::small + 2, .colour = Look::accent});
	// Keeps the skill's name clear of the hit points: it ends at 134 + 290 = 424, while the label
	// on the right, 150 wide and ending at 588, begins at 438.
	screen.helperSkill->maxWidth = 290;
	screen.helperHitPoints = AddLabel(words, "", 588, 42, -2,
		{.size = Look::small - 2, .colour = Look::quiet, .anchor = Anchor::Right, .width = 150});
	screen.helperText = add(54, {.size = Look::small, .wraps = true});
}
