/*
 * Asks a new player for his name, proposes one if he has none, and goes on to the choice of
 * monster once he confirms it. Text put into the field by this screen passes through SetName,
 * which cleans it. OnEnter connects the field and restores a name kept earlier; OnShown then opens
 * the field, or first waits for the publisher's suggestion. A proposal is marked by isProposal and
 * not kept until he accepts it in the dialog, whereas a name he typed is kept as soon as the field
 * is done.
 */
#include "game/account/name_entry_screen.h"

#include "engine/engine.h"
#include "game/account/new_player.h"
#include "game/bridge/publisher_service.h"
#include "game/core/game_text.h"
#include "game/core/value_parse.h"
#include "game/net/account.h"
#include "game/ui/dialogs/dialog_presets.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/framework/ui_camera.h"
#include "game/ui/game_main.h"
#include "game/ui/monster_picture.h"
#include "game/ui/scenery.h"
#include "game/ui/sound/sound_manager.h"
#include "game/ui/ui_parts.h"

#include <algorithm>
#include <fmt/format.h>

namespace {

constexpr int nameCount = 117;
// In UTF-8 that is 24 Latin letters, or eight Chinese characters of three bytes each.
constexpr std::size_t longestName = 24; // bytes
constexpr float follow = 0.025f;

} // namespace

void NameEntryScreen::OnEnter() {
	UiCamera::CloseBoth();
	// The button that leads back is of use only to someone who had a player before.
	wayBack->SetActive(!GameServer::FormerPlayer().empty());
	name->onDone = [this] {
		SetName(name->Text());
		if (!name->isProposal) NewPlayer::KeepName(name->Text());
	};
	name->onEnter = [this] { Confirm(); };
	name->onTyped = [this](bool isTooLong) {
		hint->SetText(
			GameText::Get(isTooLong ? "name_full" : "name_touch"), isTooLong ? Look::accent : Look::quiet);
	};
	SetName(NewPlayer::Name());
}

// There is nothing to go back to.
void NameEntryScreen::SetupTitleBar() {
	ScreenBase::SetupTitleBar();
	titleBar->back->SetActive(false);
}

float NameEntryScreen::TransitionIn() {
	question->SlideIn();
	buttons->SlideIn(follow);
	// Two steps are added although the buttons start after one, which leaves a little room at the
	// end.
	return ScreenBase::TransitionIn() + 2 * follow;
}

float NameEntryScreen::TransitionOut() {
	question->SlideOut();
	buttons->SlideOut(follow);
	return ScreenBase::TransitionOut() + 2 * follow;
}

void NameEntryScreen::OnShown() {
	if (!name->Text().empty()) return name->Open();
	PublisherService::Instance().RequestSuggestedName([self = Ref(this)](std::string suggested) {
		// The answer may come late: the screen may be gone, a name may have been filled in, or he
		// may be writing. In each case the suggestion is dropped.
		if (!self || !self->name->Text().empty() || self->name->IsOpen()) return;
		self->SetName(std::move(suggested));
		self->name->isProposal = true;
		// Cleaning can leave nothing of the suggestion; then a name from the game's own list takes
		// its place.
		if (self->name->Text().empty()) self->DrawName();
		self->name->Open(); // he may write another one at once
	});
}

// As no screen lies behind this one, back asks whether to leave altogether. WriteOn goes along to
// reopen the field.
void NameEntryScreen::OnBack() { DialogBuilder::Show(DialogPresets::LeaveConfirm(WriteOn())); }

Fn NameEntryScreen::WriteOn() {
	// A dialog can outlast the screen, so the reference is tested before use.
	return [self = Ref(this)] {
		if (self) self->name->Open();
	};
}

void NameEntryScreen::SetName(std::string text) {
	text = TextFilter::RemoveFilteredChars(text);
	// If there are only blanks, the search finds nothing and min turns that into the full length,
	// so all is erased. The next line then gets npos + 1, which is 0, and erases nothing more. "
	// Rowan " becomes "Rowan".
	text.erase(0, std::min(text.find_first_not_of(' '), text.size()));
	text.erase(text.find_last_not_of(' ') + 1);
	name->SetText(std::move(text));
}

void NameEntryScreen::DrawName() {
	// The texts are numbered from 1 to 117; 118 is passed as the end of the range.
	SetName(GameText::Get(fmt::format("player_{}", Engine::Get().random.Range(1, nameCount + 1))));
	name->isProposal = true;
}

void NameEntryScreen::Confirm() {
	SoundManager::Se().Play(SoundId::Confirm);
	name->Close();
	if (name->Text().empty()) return DialogBuilder::Show(DialogPresets::Notice("name_missing", WriteOn()));
	// Holds a copy of the name, so what he confirms is what the dialog showed. For a proposal this
	// is the first time it is kept.
	const auto goOn = [chosen = name->Text()] {
		NewPlayer::KeepName(chosen);
		ScreenManager::ChangeScreen(ScreenId::StarterChoice);
	};
	DialogBuilder box = DialogPresets::Confirm("name_confirm", goOn, WriteOn(), {{"name", name->Text()}});
	box.restSeconds = 0; // he has just written it
	DialogBuilder::Show(std::move(box));
}

void BuildNameEntryScreen(GameObject& root) {
	auto& screen = root.Add<NameEntryScreen>();
	screen.titleKey = "screen_110003";
	screen.usesHeader = screen.usesMenu = false;
	AddBackground(root, 1);

	screen.question = AddPart(root, "question").Add<SlidePanel>();
	GameObject& question = screen.question->Object();
	AddFrame(question, "dialog", {20, 200, 600, 330});
	// The labels and the field are children of the panel, so they slide along with the frame.
	AddLabel(question, "name_welcome", screenSize.x / 2, 250, -4,
		{.size = Look::title, .colour = Look::accent, .width = 540});
	AddLabel(question, "name_question", screenSize.x / 2, 302, -4, {.width = 540, .wraps = true});
	screen.name = AddTextField(question, "name_hint", {70, 360, 500, 76}, -4);
	screen.name->longest = longestName;
	screen.name->refused += '|'; // by which the server joins texts
	screen.hint = AddLabel(question, "name_touch", screenSize.x / 2, 472, -4,
		{.size = Look::small, .colour = Look::quiet, .width = 540});

	// Who is waiting for him already.
	for (std::size_t i = 0; i < NewPlayer::starters.size(); ++i)
		AddMonster(root, screenSize.x / 2 + (float(i) - 1) * 200, i == 1 ? 835 : 815, -2, 210,
			NewPlayer::starters[i]);

	screen.buttons = AddPart(root, "buttons").Add<SlidePanel>();
	GameObject& buttons = screen.buttons->Object();
	AddButton(buttons, "name_another", {60, 560, 250, 80}, -4, ButtonStyle::Quiet, [&screen] {
		SoundManager::Se().Play(SoundId::Confirm);
		screen.DrawName();
		screen.name->Open();
	});
	AddButton(
		buttons, "button_ok", {330, 560, 250, 80}, -4, ButtonStyle::Main, [&screen] { screen.Confirm(); });
	// Asks first, naming the former player, and returns to him by PlayAsBefore if he agrees.
	// OnEnter decides whether the button is shown.
	screen.wayBack = AddButton(buttons, "newcomer_back", {170, 655, 300, 60}, -4, ButtonStyle::Quiet, [] {
		SoundManager::Se().Play(SoundId::Confirm);
		DialogBuilder::Show(DialogPresets::Confirm(
			"newcomer_leave", GameMain::PlayAsBefore, {}, {{"name", GameServer::FormerPlayer()}}));
	});
}
