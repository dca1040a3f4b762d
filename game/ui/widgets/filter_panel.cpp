/*
 * Lets the player choose elements and races by which cards are filtered, as bits of one mask kept
 * with the player. Toggle and Clear change the mask, redraw through Refresh and then tell the
 * owner through onChanged. The bar shows the chosen icons and opens or closes the options.
 * BuildFilterPanel puts the objects together and ties each toggle to its bit.
 */
#include "game/ui/widgets/filter_panel.h"

#include "engine/engine.h"
#include "engine/tween.h"
#include "game/core/game_text.h"
#include "game/net/game_server.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/framework/touch_router.h"
#include "game/ui/sound/sound_manager.h"
#include "game/ui/touch_box.h"
#include "game/ui/ui_parts.h"
#include "game/ui/widgets/tint_button.h"

#include <array>
#include <bit>
#include <fmt/format.h>

namespace {

struct CardFilter {
	int mask = 0;
};

// Every panel works on this same number, so a choice made in one is there when the next starts. It
// is a reference: writing to it changes the player's filter at once.
int& Mask() { return GameServer::Player().Of<CardFilter>().mask; }

constexpr float barHeight = 52, captionWidth = 112, iconStep = 44;

} // namespace

void FilterToggle::Show(State state) {
	// Dark and Unavailable are equally dim and differ in the icon's alpha alone.
	const float light = state == State::Lit ? 1 : 0.3f;
	iconSprite->colour = {light, light, light, state == State::Unavailable ? 0.7f : 1};
	label->SetColor(state == State::Lit ? Look::text : Look::quiet);
}

int FilterPanel::GetMask() { return Mask(); }

// Just stores the mask: a panel on show isn't redrawn and onChanged isn't called.
void FilterPanel::SetMask(int mask) { Mask() = mask; }

FilterPanel& FilterPanel::Create(GameObject& parent, float x, float y, Fn onChanged) {
	auto& panel = Prefab("ui/filter").Spawn<FilterPanel>(parent, {x, -y, -200});
	panel.onChanged = std::move(onChanged);
	return panel;
}

void FilterPanel::Start() { Refresh(); }

void FilterPanel::Open() {
	// A second tap on the bar closes. Close then finds `open` true, as it needs to.
	if (std::exchange(open, true)) return Close();
	SoundManager::Se().Play(SoundId::Confirm);
	dim->Object().SetActive(true);
	options->SetActive(true);
	options->Show();
	TouchRouter::Rest(TouchRouter::doubleClick);
	// The screen manager keeps this handler, so it checks that the panel still exists before using
	// it.
	ScreenManager::SetBackHandler3([self = Ref(*this)] {
		if (self) self->Close();
	});
	Refresh();
}

void FilterPanel::Close() {
	// Closing twice must neither play the sound again nor clear a back handler that someone else
	// has set since.
	if (!std::exchange(open, false)) return;
	SoundManager::Se().Play(SoundId::Back);
	TouchRouter::Rest(TouchRouter::doubleClick);
	ScreenManager::SetBackHandler3({});
	dim->Object().SetActive(false);
	// Switched off only after sliding out, or the movement wouldn't be seen.
	options->Hide([this] { options->SetActive(false); });
	// `open` is false by now, so this takes away the empty places and narrows the bar.
	Refresh();
}

void FilterPanel::Toggle(int bit) {
	int& mask = Mask();
	const bool isChosen = mask & bit;
	// The limit refuses additions only; what is chosen can still be taken off.
	if (!isChosen && std::popcount(unsigned(mask)) >= maxSelection)
		return SoundManager::Se().Play(SoundId::Refused);
	SoundManager::Se().Play(isChosen ? SoundId::OptionOff : SoundId::OptionOn);
	mask ^= bit;
	// Completing the group clears its bits and leaves the others as they are.
	if ((mask & lowGroup) == lowGroup) mask &= ~lowGroup; // all elements are as good as none
	Refresh();
	if (onChanged) onChanged();
}

void FilterPanel::Clear() {
	// When nothing was chosen the owner isn't told, which spares it a needless update.
	if (std::exchange(Mask(), 0) == 0) return;
	Refresh();
	if (onChanged) onChanged();
}

// Nothing chosen lets everything pass, so everything is lit.
void FilterPanel::Refresh() {
	const int mask = Mask(), count = std::popcount(unsigned(mask));
	for (GameObject* old : icons->Children()) Destroy(old);
	int shown = 0;
	for (const Ref<FilterToggle>& toggle : toggles) {
		const bool isChosen = mask & toggle->bit;
		// Chosen ones stay lit at the limit, which shows that they can still be tapped off.
		toggle->Show(isChosen || count == 0  ? FilterToggle::State::Lit
					 : count >= maxSelection ? FilterToggle::State::Unavailable
											 : FilterToggle::State::Dark);
		// `shown` grows with the chosen ones alone, so their icons stand side by side without
		// gaps.
		if (isChosen) AddSprite(*icons, Look::common, toggle->icon, iconStep * shown++, 0);
	}
	for (int place = shown; open && place < maxSelection; ++place) { // what else may be chosen
		constexpr float side = 34;
		AddFrame(*icons, "cell", {iconStep * place - side / 2, -side / 2, side, side}).colour.a = 0.5f;
	}
	// Closed with two chosen it is 112 + 2 * 44 = 200; open, there is room for the full selection.
	const float width = captionWidth + iconStep * (open ? maxSelection : shown);
	// The touch area takes its new size at once while the frame grows. It is placed by its middle,
	// hence the halves.
	barBox->SetSize({width, barHeight, 0}, {width / 2, -barHeight / 2, 0});
	StopTweens(bar->Object());
	Tween(bar->Object()).Value(bar->size.x, width, 0.05f, [this](float now) { bar->size.x = now; });
}

void BuildFilterPanel(GameObject& root) {
	constexpr float width = 610, left = 24, step = (width - 2 * left) / 5, rowHeight = 92;
	auto& panel = root.Add<FilterPanel>();

	GameObject& bar = AddPart(root, "filter", 0, 0, 0);
	panel.bar = AddFrame(bar, "button_quiet", {0, 0, captionWidth, barHeight});
	panel.barBox = bar.Add<BoxCollider>();
	bar.Add<TintButton>().onClick = [&panel] { panel.Open(); };
	AddLabel(bar, "filter_title", captionWidth / 2, 24, -2, {.size = Look::small + 2});
	panel.icons = AddPart(bar, "icons", captionWidth + 8, 24, -2);

	// Three screens wide and high, starting one screen to the left and above, so that it reaches
	// past the edges wherever the panel stands.
	panel.dim = AddWhite(root, {-screenSize.x, -screenSize.y, 3 * screenSize.x, 3 * screenSize.y}, -10,
		{0.05f, 0.04f, 0.12f, 0.6f});
	panel.dim->Object().Add<BoxCollider>();
	panel.dim->Object().Add<TapButton>().onClick = [&panel] { panel.Close(); };
	panel.dim->Object().SetActive(false);

	GameObject& options = AddPart(root, "options", 0, barHeight + 12, -20);
	panel.options = options.Add<SlidePanel>();
	AddFrame(options, "dialog", {0, 0, width, 3 * rowHeight + 118});
	AddTouchBox(options, {0, 0, width, 3 * rowHeight + 118});
	// Has no action: it takes the taps between the toggles, which would otherwise reach the dimmed
	// area behind and close the panel.
	options.Add<TapButton>();

	// The bits' order is that of GameServer::FilterCards.
	constexpr std::array races{5, 8, 1, 2, 4, 3, 6, 7, 9};
	const auto add = [&](int place, int bit, std::string icon, std::string_view text) {
		// Five to a row: place 7 is in column 2 of row 1, at x 24 + 112.4 * 2.5 = 305 and y 24 +
		// 92 * 1.5 = 162. The row relies on whole-number division.
		const float x = left + step * (place % 5 + 0.5f), y = 24 + rowHeight * (place / 5 + 0.5f);
		GameObject& object = AddPart(options, icon, x, y, -2);
		object.Add<BoxCollider>().SetSize({step - 6, rowHeight - 6, 0});
		auto& toggle = object.Add<FilterToggle>();
		toggle.bit = bit;
		toggle.iconSprite = AddSprite(object, Look::common, icon, 0, -12);
		toggle.iconSprite->scale = Vec2(1.2f);
		// Moved only here, since the part and the sprite above still need the name.
		toggle.icon = std::move(icon);
		toggle.label = AddLabel(object, text, 0, 28, -1, {.size = Look::small - 2, .width = step - 8});
		toggle.onClick = [&panel, bit] { panel.Toggle(bit); };
		panel.toggles.push_back(toggle);
	};
	for (int element = 1; element <= 5; ++element)
		add(element - 1, 1 << (element - 1), fmt::format("element_{}", element),
			fmt::format("element_{}", element));
	// The bit follows the place in `races`, not the race's number: race 5 has bit 5 and race 8 has
	// bit 6. Changing the order changes what a stored mask means.
	for (int i = 0; i < int(races.size()); ++i)
		add(5 + i, 1 << (5 + i), fmt::format("race_{}", races[i]), fmt::format("race_{}", races[i]));

	const float y = 3 * rowHeight + 34;
	AddButton(options, "filter_all", {left, y, 270, 62}, -2, ButtonStyle::Quiet, [&panel] {
		SoundManager::Se().Play(SoundId::Confirm);
		panel.Clear();
	});
	// Ends at 316 + 270 = 586, which leaves the same 24 on the right as on the left.
	AddButton(options, "filter_done", {316, y, 270, 62}, -2, ButtonStyle::Main, [&panel] { panel.Close(); });
	// Stays off until Open switches it on.
	options.SetActive(false);
}
