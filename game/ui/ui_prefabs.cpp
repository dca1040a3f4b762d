/*
 * Builds the interface's objects in code and registers the builders under names, from which
 * Prefab(...).Spawn makes them later. RegisterUiPrefabs is the way in; BuildInterface puts up the
 * camera, header, screen manager and full-screen covers, while the other builders make parts such
 * as lists, cells, icons and dialogs. A builder adds components to the root it is given and fills
 * in their references to the parts below. Some builders spawn other prefabs by name, so those
 * names must be registered before the first spawn. What covers what is decided by z, and a part's
 * z adds to its parent's.
 */
#include "engine/engine.h"
#include "game/ui/dialogs/dialog_window.h"
#include "game/ui/dialogs/picture_popup.h"
#include "game/ui/effects/effect_gallery.h"
#include "game/ui/effects/pop_effect.h"
#include "game/ui/framework/screen_cover.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/framework/touch_router.h"
#include "game/ui/framework/tutorial.h"
#include "game/ui/framework/ui_camera.h"
#include "game/ui/framework/waiting_screen.h"
#include "game/ui/panel_prefabs.h"
#include "game/ui/touch_box.h"
#include "game/ui/ui_parts.h"
#include "game/ui/widgets/card_cell.h"
#include "game/ui/widgets/choice_menu.h"
#include "game/ui/widgets/filter_panel.h"
#include "game/ui/widgets/item_revealer.h"
#include "game/ui/widgets/menu_row.h"
#include "game/ui/widgets/offer_row.h"
#include "game/ui/widgets/popup_menu.h"
#include "game/ui/widgets/recycling_grid_list.h"
#include "game/ui/widgets/reward_icon.h"
#include "game/ui/widgets/scroll_indicator.h"
#include "game/ui/widgets/status_header.h"
#include "game/ui/window_border.h"

#include <fmt/format.h>

namespace {

constexpr float screenWidth = screenSize.x, screenHeight = screenSize.y;

// Parts that all screens share

void BuildTitleBar(GameObject& root) {
	auto& bar = root.Add<TitleBar>();
	bar.ribbon = AddFrame(root, "title", {15, 0, screenWidth - 30, 56});
	bar.back = AddButton(root, "", {10, -6, 72, 60}, -2);
	bar.back->onClick = [] { ScreenManager::HandleBack(); };
	AddSprite(bar.back->Object(), Look::common, "back", 0, -2, -1);
	TextStyle text;
	text.size = Look::title - 4; // clear of the ribbon's lines
	text.width = 470;
	bar.label = AddLabel(root, "", screenWidth / 2, 24, -2, text);
}

void BuildInfoBar(GameObject& root) {
	auto& bar = root.Add<InfoBar>();
	TextStyle text;
	text.size = Look::small;
	text.colour = Look::quiet;
	text.width = 600;
	bar.label = AddLabel(root, "", screenWidth / 2, 20, 0, text);
}

void BuildSideButton(GameObject& root) {
	auto& part = root.Add<SideButton>();
	part.button = AddButton(root, "", {0, 0, 290, 62}, 0, ButtonStyle::Quiet);
}

// Header and menu

TextLabel& AddCount(GameObject& bar, const char* icon, float x, float y) {
	AddSprite(bar, Look::common, icon, x, y, -1).scale = Vec2(0.8f);
	TextStyle text;
	text.size = Look::small + 2;
	text.anchor = Anchor::Left;
	TextLabel& label = AddLabel(bar, "", x + 22, y, -2, text);
	label.fitScaleWidth = 126; // a number is never cut
	return label;
}

StatusBar& BuildStatusBar(GameObject& header, StatusHeader& menu) {
	GameObject& object = AddPart(header, "status bar");
	auto& bar = object.Add<StatusBar>();
	// Raw y of the object, upwards: the panel reaches 70 down from the top, so 90 lifts it clear
	// of the screen. The menu's -130 goes the other way, out at the bottom.
	bar.hiddenY = 90;
	AddFrame(object, "panel", {-8, -12, screenWidth + 16, 82});

	TextStyle text;
	text.size = Look::small + 2;
	text.anchor = Anchor::Left;
	constexpr float nameRoom = 128, smallest = 0.7f;
	// 128 / 0.7 is about 183. A name up to that width is shrunk into 128; a longer one is first
	// cut to 183 with an ellipsis, so its letters do not get smaller than 0.7.
	text.width = nameRoom / smallest;
	bar.nameLabel = AddLabel(object, "", 70, 22, -2, text);
	bar.nameLabel->fitScaleWidth = nameRoom;
	text.width = nameRoom;
	text.colour = Look::quiet;
	text.size = Look::small;
	bar.levelLabel = AddLabel(object, "", 70, 47, -2, text);
	constexpr Rect level{0, 0, 122, 3};
	GameObject& experience = AddPart(object, "experience", 70, 61, -2);
	AddWhite(experience, level, 0, Look::groundLow);
	// The bright bar hangs from a part of its own with its left end at the origin, so scaling that
	// part in x shortens the bar from the right and leaves the track behind it whole.
	bar.experience = AddPart(experience, "share", 0, 0, -1);
	AddWhite(*bar.experience, level, 0, Look::accent);
	bar.portrait = Prefab("ui/card_icon").Spawn<CardIcon>(object, {36, -34, -3});
	// The icon is 100 wide, so 0.56 makes it 56: centred at 36 it covers 8 to 64 and stays clear
	// of the labels at 70. Spawn takes y upwards, hence -34.
	bar.portrait->Object().SetLocalScale({0.56f, 0.56f, 1});

	GameObject& stamina = AddPart(object, "stamina", 212, 14, -2);
	AddTouchBox(stamina, {0, 0, 240, 50});
	bar.staminaToggle = stamina.Add<TapButton>();
	bar.gauge = AddGauge(AddPart(stamina, "gauge", 0, 0, -8), {24, 10, 180, 22}, {230, 42});
	AddSprite(stamina, Look::common, "stamina", 6, 21, -16).scale = Vec2(0.9f);
	text = {};
	text.size = Look::small;
	text.shadow = true;
	bar.staminaText = AddLabel(stamina, "", 118, 20, -17, text);
	// Both texts have the same place over the bar; shown together they would print over each
	// other.
	bar.staminaPercentText = AddLabel(stamina, "", 118, 20, -17, text);
	bar.staminaPercentText->fitScaleWidth = 166;
	text.size = Look::small - 2;
	text.colour = Look::quiet;
	text.anchor = Anchor::Right;
	text.shadow = false;
	menu.timerLabel = AddLabel(stamina, "", 226, 44, -17, text);
	menu.fullMark = AddSprite(stamina, Look::common, "star", 222, 21, -17);

	bar.coinLabel = AddCount(object, "coin", 474, 24);
	bar.diamondLabel = AddCount(object, "diamond", 474, 50);
	return bar;
}

NumberPlate& AddPlate(GameObject& parent, float x, float y) {
	auto& plate = AddPart(parent, "plate", x, y, -10).Add<NumberPlate>();
	AddFrame(plate.Object(), "plate", {-20, -15, 40, 30});
	TextStyle text;
	text.size = Look::small;
	plate.label = AddLabel(plate.Object(), "", 0, 0, -1, text);
	plate.label->fitScaleWidth = 30;
	plate.SetActive(false);
	return plate;
}

TapButton& AddMenuButton(GameObject& parent, int index) {
	constexpr float side = 106;
	// Index 0 is centred at 106 * 0.5 + 2 = 55, index 1 at 161. The touch boxes are 106 wide too,
	// so neighbours meet without a gap or an overlap. Names count from 1: index 0 shows "menu_1".
	GameObject& object =
		AddPart(parent, fmt::format("menu {}", index + 1), side * (index + 0.5f) + 2, 898, -2);
	auto& button = object.Add<TapButton>();
	const std::string name = fmt::format("menu_{}", index + 1);
	auto& face = object.Add<Sprite>();
	face.Show(Engine::Get().resources.Load<Atlas>(Look::menu), name);
	button.sprite = face;
	button.picture = name;
	AddTouchBox(object, {-side / 2, -side / 2, side, side});
	return button;
}

StatusHeader& BuildMenu(GameObject& header, UiCamera& ui) {
	GameObject& object = AddPart(header, "menu");
	auto& menu = object.Add<StatusHeader>();
	menu.hiddenY = -130;
	ui.menuGroup = AddPart(object, "screens");
	for (int i = 0; i < UiCamera::menuSize; ++i) {
		// The last button hangs from the menu itself, the others from `menuGroup`, so switching
		// the group off leaves the last one in place. It also gets no glow: the loop ends before
		// its entry in tabHighlights would be filled.
		const bool stays = i == UiCamera::menuSize - 1;
		ui.menuButtons[i] = AddMenuButton(stays ? object : *ui.menuGroup, i);
		if (stays) break;
		Sprite& glow = AddSprite(ui.menuButtons[i]->Object(), Look::shapes, "dot", 0, 0, 5);
		glow.colour = Look::accent;
		menu.tabHighlights[i] = glow;
	}
	constexpr std::array plated{2, 3, 5, 4};
	for (std::size_t i = 0; i < plated.size(); ++i) {
		// The list's order counts: numbers[0] goes to button 2 and numbers[2] to button 5. The
		// buttons must exist by now, so this loop follows the other.
		menu.numbers[i] = AddPlate(ui.menuButtons[plated[i]]->Object(), 32, -36);
	}
	return menu;
}

// Calm ground for screens without a picture of their own: a gradient with the elements' shapes, hardly seen.
GameObject& BuildBackdrop(GameObject& parent) {
	GameObject& backdrop = AddPart(parent, "backdrop", 0, 0, 5000);
	auto& ground = backdrop.Add<MeshRenderer>();
	ground.mesh = std::make_shared<Mesh>();
	// Lower left, upper left, upper right, lower right, with y negative because raw y points up.
	// The colours follow the same order, the low one at both bottom corners, and the two triangles
	// share the edge from 0 to 2.
	ground.mesh->SetVertices(
		{{0, -screenHeight, 0}, {0, 0, 0}, {screenWidth, 0, 0}, {screenWidth, -screenHeight, 0}});
	ground.mesh->SetColours({Look::groundLow, Look::ground, Look::ground, Look::groundLow});
	ground.mesh->SetTriangles({0, 1, 2, 0, 2, 3});
	ground.OwnMaterial().shader = Shader::Colours;

	struct Shape {
		int element;
		float x, y, scale, angle;
	};
	constexpr std::array<Shape, 6> shapes{{{1, 90, 190, 2.2f, 14}, {4, 540, 300, 2.6f, -18},
		{3, 130, 480, 2.4f, 30}, {5, 520, 590, 2.1f, 12}, {2, 110, 760, 2.3f, -12}, {6, 470, 830, 2.0f, 16}}};
	for (const Shape& shape : shapes) {
		Sprite& sprite =
			AddSprite(backdrop, Look::shapes, fmt::format("shape_{}", shape.element), shape.x, shape.y, -1);
		sprite.scale = Vec2(shape.scale);
		sprite.colour = {0.6f, 0.55f, 1, 0.045f};
		sprite.Object().SetLocalAngles({0, 0, shape.angle});
	}
	return backdrop;
}

// Everything that stands around the screens

void BuildInterface(GameObject& root) {
	root.SetLayer(Layer::Interface);
	GameObject& eye = AddPart(root, "camera", 0, 0, -4000);
	auto& ui = eye.Add<UiCamera>();
	ui.camera = eye.Add<Camera>();
	ui.camera->SetOrthographicFromCorner(screenSize);
	ui.camera->layers = {Layer::Interface};
	ui.camera->order = 2;
	// Counted from the eye at -4000, the planes take in z from -5000 to 6000: the backdrop at 5000
	// is inside, and so are things in front of the eye's own place, such as a web page at -4200.
	ui.camera->nearPlane = -1000;
	ui.camera->farPlane = 10000;
	ui.root = root;
	ui.backdrop = BuildBackdrop(root);
	AddWindowBorder(root);

	GameObject& anchor = AddPart(root, "header", 0, 0, -5110);
	// -5110 + 5010 puts the bars at -100, before the screens at 0 and shadeOverlay at -90 but
	// behind the pop-ups at -500.
	ui.header = AddPart(anchor, "bars", 0, 0, 5010);
	// BuildMenu goes first: BuildStatusBar hangs the timer and the full mark on its StatusHeader.
	// The bar is then kept in both the menu and `ui`.
	StatusHeader& menu = BuildMenu(*ui.header, ui);
	menu.statusBar = BuildStatusBar(*ui.header, menu);
	ui.statusHeader = menu;
	ui.statusBar = menu.statusBar;
	ui.shadeOverlay = AddWhite(root, {0, 0, screenWidth, screenHeight}, -90, {0, 0, 0, 0});
	ui.shadeOverlay->Object().SetActive(false);

	GameObject& manager = AddPart(root, "screen manager");
	auto& screens = manager.Add<ScreenManager>();
	screens.screenRoot = AddPart(root, "screens");
	screens.popupRoot = AddPart(root, "pop-ups", 0, 0, -500);
	screens.titleBar = Prefab("part/title").Spawn<TitleBar>(manager);
	screens.infoBar = Prefab("part/info").Spawn<InfoBar>(manager);
	screens.sideButton1 = Prefab("part/side_1").Spawn<SideButton>(manager);
	screens.sideButton2 = Prefab("part/side_2").Spawn<SideButton>(manager);

	AddWhite(root, {0, 0, screenWidth, screenHeight}, 100, {0, 0, 0, 0}).Object().Add<ScreenShade>();
	// Begins fully black at -3000, over pop-ups and menus, so nothing behind it is seen until its
	// alpha is lowered.
	Sprite& cover = AddWhite(root, {0, 0, screenWidth, screenHeight}, -3000, {0, 0, 0, 1});
	cover.Object().Add<ScreenCover>().sprite = cover;

	GameObject& choice = AddPart(root, "choice menu", 0, 0, -600);
	auto& choices = choice.Add<ChoiceMenu>();
	choices.backdrop = AddWhite(choice, {0, 0, screenWidth, screenHeight}, 0, {0, 0, 0, 0});
	// The sheet is clear but fills the screen and takes touches: a tap beside the entries, which
	// lie 20 nearer, closes the menu.
	choices.backdrop->Object().Add<BoxCollider>();
	choices.backdrop->Object().Add<TapButton>().onClick = [] { ChoiceMenu::Close(); };
	choices.itemContainer = AddPart(choice, "entries", screenWidth, screenHeight / 2, -20).Add<SlidePanel>();
	choices.itemContainer->startX = screenWidth * 1.5f;
	choices.itemContainer->endX = screenWidth / 2;

	AddPart(root, "touch router").Add<TouchRouter>();
}

// Lists

void BuildList(GameObject& root) {
	auto& list = root.Add<RecyclingGridList>();
	// `content` hangs below the clipped viewport, `touch` beside it and so outside the clipping.
	// The colliders get no size here, as the prefab cannot know how large its list will be.
	GameObject& viewport = AddPart(root, "view");
	viewport.Add<BoxCollider>();
	viewport.Add<ClipArea>();
	list.viewport = viewport;
	list.content = AddPart(viewport, "content");
	GameObject& touch = AddPart(root, "touch");
	touch.Add<BoxCollider>();
	list.touchArea = touch.Add<TapButton>();
	list.touchArea->passThrough = true;
	list.touchArea->autoPress = false;
}

void BuildScrollIndicator(GameObject& root) {
	root.SetLayer(Layer::Interface);
	auto& indicator = root.Add<ScrollIndicator>();
	indicator.track = AddFrame(root, "scroll", {0, 0, 10, 50});
	// Alpha 0 hides the track but keeps its colour, so alpha alone has to change to show it.
	indicator.track->colour = {Vec3(Look::groundLow), 0};
	indicator.thumb = AddFrame(root, "scroll", {0, 0, 10, 50}, -1);
	indicator.thumb->colour = Colour(Look::accent);
}

void BuildRow(GameObject& root) {
	constexpr float width = 600, height = 96;
	AddTouchBox(root, {0, 0, width, height});
	auto& row = root.Add<MenuRow>();
	// What is seen hangs from `body`, while touch box and MenuRow stay at the root: the body can
	// be moved or scaled without shifting where the row is touched.
	GameObject& body = AddPart(root, "body");
	row.body = body;
	row.background = AddFrame(body, "row", {0, 0, width, height});
	row.icon = AddSprite(body, Look::common, "star", 52, height / 2, -2);
	TextStyle text;
	text.anchor = Anchor::Left;
	text.width = 420;
	row.label = AddLabel(body, "", 96, height / 2, -2, text);
	text.anchor = Anchor::Right;
	text.colour = Look::accent;
	text.width = 80;
	row.badge = AddLabel(body, "", width - 28, height / 2, -2, text);
}

void BuildCardIcon(GameObject& root) {
	constexpr float side = 100;
	root.SetLayer(Layer::Interface);
	AddTouchBox(root, {-side / 2, -side / 2, side, side});
	auto& icon = root.Add<CardIcon>();
	// From back to front: face 0, frame -1, picture -2, overlay -3, flash -4, badge -5; the badge
	// therefore stays visible through a flash.
	icon.face = AddSprite(root, "monsters/0", "monster_1", 0, 0);
	icon.frame = AddSprite(root, Look::common, "frame_1", 0, 0, -1);
	icon.picture = AddSprite(root, Look::common, "frame_1", 0, 0, -2);
	icon.badge = AddSprite(root, Look::common, "badge_1", -34, -34, -5);
	icon.overlay = AddFrame(root, "cell", {-side / 2, -side / 2, side, side}, -3);
	icon.flash = AddFrame(root, "cell", {-side / 2, -side / 2, side, side}, -4);
	for (const Ref<Sprite>& hidden : {Ref<Sprite>(icon.picture), Ref<Sprite>(icon.badge),
			 Ref<Sprite>(icon.overlay), Ref<Sprite>(icon.flash)}) {
		hidden->SetEnabled(false);
	}
}

void BuildKindIcon(GameObject& root) {
	root.SetLayer(Layer::Interface);
	auto& face = root.Add<Sprite>();
	face.Show(Engine::Get().resources.Load<Atlas>(Look::kinds), "26");
	root.Add<BoxCollider>();
	auto& icon = root.Add<KindIcon>();
	icon.sprite = face;
	icon.extraAnchor = AddPart(root, "extra");
}

void BuildCardCell(GameObject& root) {
	constexpr float width = 120, height = 136;
	AddTouchBox(root, {0, 0, width, height});
	auto& cell = root.Add<CardCell>();
	GameObject& body = AddPart(root, "body");
	cell.body = body;
	AddFrame(body, "cell", {0, 0, width, height});
	// Card and kind icon share one spot, (60, 56), and would overlap if both were on. A card 100
	// wide covers 10 to 110 of the cell's 120 there.
	cell.cardView = Prefab("ui/card_icon").Spawn<CardIcon>(body, {width / 2, -56, -2});
	cell.picture = Prefab("library/1").Spawn<KindIcon>(body, {width / 2, -56, -2});
	const auto mark = [&](const char* name, float x, float y) -> Sprite& {
		// -10 brings the marks before the card, whose nearest layer, the badge, reaches -2 - 5 =
		// -7.
		Sprite& sprite = AddSprite(body, Look::common, name, x, y, -10);
		sprite.scale = Vec2(0.7f);
		return sprite;
	};
	cell.subElement = mark("element_1", 20, 98);
	// Same corner as familyMark below, so the two cannot be seen side by side.
	cell.favourite = mark("star", 100, 18);
	cell.teamMark = mark("badge_1", 20, 18);
	cell.familyMark = mark("badge_family", 100, 18);
	cell.typeMark = mark("race_1", 20, 58);
	cell.marker = mark("check_on", 60, 56);
	cell.marker->scale = Vec2(1.2f);
	TextStyle text;
	text.size = Look::small;
	text.width = width - 12;
	cell.valueLabel = AddLabel(body, "", width / 2, 121, -11, text);
	cell.selection = AddFrame(body, "guide_edge", {0, 0, width, height}, -1);
	cell.selection->colour = Look::accent;
	// At -11 the plate lies over the marks and covers the place of subElement at (20, 98).
	cell.notePlate = AddFrame(body, "cell", {5, 83, width - 10, 26}, -11);
	text.size = Look::small - 2;
	text.anchor = Anchor::Left;
	// No width here, so AddLabel does not fit the note to one; fitScaleWidth shrinks it instead to
	// the plate's 110 less a margin on both sides.
	text.width = 0;
	cell.noteLabel = AddLabel(body, "", 5 + CardCell::noteMargin, 95, -12, text);
	cell.noteLabel->fitScaleWidth = width - 10 - 2 * CardCell::noteMargin;
}

// Dialogs

void BuildDialog(GameObject& root, DialogType type) {
	root.SetLayer(Layer::Interface);
	auto& window = root.Add<DialogWindow>();
	// Reaches half a screen each way from the root, so the dialog has to be placed at the screen's
	// middle. With its collider and button the shade takes the touches meant for what lies behind.
	window.shade =
		AddWhite(root, {-screenWidth / 2, -screenHeight / 2, screenWidth, screenHeight}, 90, {0, 0, 0, 0.6f});
	window.shade->Object().Add<BoxCollider>();
	window.blocker = window.shade->Object().Add<TapButton>();
	window.pivot = AddPart(root, "window");
	window.body = AddPart(*window.pivot, "body");
	const bool notice = type == DialogType::Notice || type == DialogType::WideNotice;
	window.frame = AddFrame(*window.body, notice ? "panel" : "dialog", {});
	// AddFrame left it at UpperLeft with no size. From Upper, a size given later spreads evenly to
	// both sides and grows downwards.
	window.frame->anchor = Anchor::Upper;
}

void BuildPointer(GameObject& root) {
	root.SetLayer(Layer::Interface);
	root.Add<GuidePointer>().hand = AddSprite(root, Look::common, "hand", 0, 0);
}

// A screen that is not built yet: a title and the way home.
void BuildPlaceholder(GameObject& root, int id) {
	auto& screen = root.Add<ScreenBase>();
	screen.titleKey = fmt::format("screen_{}", id);
	screen.backScreen = ScreenId::AreaMap;
	TextStyle text;
	text.colour = Look::quiet;
	text.width = 500;
	text.wraps = true;
	AddLabel(root, "screen_not_open", screenWidth / 2, 440, 0, text);
}

// Ids that the game knows; whoever builds one of them registers it afterwards.
constexpr std::array screenIds{10006, 150010, 150011, 150013, 150015, 140002, 170001, 170002, 150001, 150002,
	140003, 100010, 100006, 100001, 100012, 100011, 100003, 100009, 100005, 100004, 5001, 30004, 30006, 30003,
	30005, 30009, 30008, 30001, 30007, 30002, 30010, 30011, 30012, 30013, 30014, 110003, 110002, 110004,
	110001, 110005, 50011, 160001, 50009, 50010, 50000, 50012, 130006, 130002, 130004, 130005, 130001, 130008,
	120004, 120002, 120005, 120001, 10003, 10005, 10007, 10004, 10002, 10001, 10008, 180002, 180003, 190001,
	200001, 210001, 210002};

} // namespace

void RegisterUiPrefabs() {
	RegisterPanelPrefabs();
	RegisterOfferRow();
	Prefab::Register("ui/interface", BuildInterface);
	Prefab::Register("part/title", BuildTitleBar);
	Prefab::Register("part/info", BuildInfoBar);
	Prefab::Register("part/side_1", BuildSideButton);
	Prefab::Register("part/side_2", BuildSideButton);
	Prefab::Register("ui/list", BuildList);
	Prefab::Register("ui/scroll", BuildScrollIndicator);
	Prefab::Register("ui/row", BuildRow);
	Prefab::Register("ui/card_icon", BuildCardIcon);
	Prefab::Register("ui/card_cell", BuildCardCell);
	Prefab::Register("ui/pointer", BuildPointer);
	Prefab::Register("library/1", BuildKindIcon);
	Prefab::Register("ui/reveal", BuildItemReveal);
	Prefab::Register("ui/popup_menu", BuildPopupMenu);
	Prefab::Register("ui/filter", BuildFilterPanel);
	Prefab::Register("ui/reward", BuildRewardIcon);
	Prefab::Register("result/pop", BuildPopEffect);
	Scene::Register("effects", [] { EffectGallery::Open(); });
	Prefab::Register("ui/picture_popup", BuildPicturePopup);
	CardIcon::showDetails = [](CardIcon& icon) { ItemRevealer::ShowAt(icon.GetCard(), icon.Object()); };
	for (const DialogType type :
		{DialogType::Normal, DialogType::Notice, DialogType::WideNotice, DialogType::Unfold}) {
		// `type` is copied into the builder, which runs after this loop is over.
		Prefab::Register(
			fmt::format("dialog/{}", int(type)), [type](GameObject& root) { BuildDialog(root, type); });
	}
	for (const int id : screenIds) {
		ScreenManager::Register(id, [id](GameObject& root) { BuildPlaceholder(root, id); });
	}
	for (const int id : {ScreenId::Waiting, ScreenId::BackToBattle}) {
		// Both ids share one bare screen, without title bar, header or menu.
		ScreenManager::Register(id, [](GameObject& root) {
			auto& screen = root.Add<WaitingScreen>();
			screen.usesTitleBar = screen.usesHeader = screen.usesMenu = false;
			screen.isPassing = true;
		});
	}
}
