/*
 * Shows dialogs one at a time in two separate places, one in front and one behind for dialogs that
 * tell of a wait. Open either shows a dialog through Appear, swaps it for the present one, or
 * queues it and closes the present one; when the closing animation ends, AppearNext brings the
 * next in the queue. Close hands back the builder with its handlers, and Decline answers for a
 * player who was not asked. Both places share the modal state and the back handler, which are
 * given up when neither holds a window.
 */
#include "game/ui/dialogs/dialog_window.h"

#include "engine/engine.h"
#include "game/core/game_text.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/framework/touch_router.h"
#include "game/ui/framework/ui_camera.h"
#include "game/ui/sound/sound_manager.h"
#include "game/ui/ui_parts.h"
#include "game/ui/waiting_mark.h"
#include "game/ui/widgets/press_effect.h"

#include <algorithm>
#include <array>
#include <deque>
#include <fmt/format.h>

namespace {

// The arguments for Appear, kept until the turn of this dialog comes.
struct Waiting {
	DialogBuilder builder;
	DialogType type;
	float depth;
};

// A place shows one window while the others queue. AppearNext takes from the front of the queue
// when the window has finished closing.
struct Place {
	Ref<DialogWindow> current;
	std::deque<Waiting> next;
};
Place front, behind;
// True while an answer given by Decline runs. Open then queues the new dialog behind the present
// one instead of closing that.
bool isDeclining = false;

// Reads isWaiting, so it must be called before the builder is moved away.
Place& PlaceOf(const DialogBuilder& builder) { return builder.isWaiting ? behind : front; }

constexpr float behindDepth = 100; // further away

// Design pixels.
constexpr float marginLarge = 75, marginSmall = 45, gap = 30, objectGap = 15, buttonHeight = 70;
constexpr float hintGap = 32; // above the lower edge
constexpr float textDepth = -20, objectDepth = -50;
// The index is the number of buttons, so a dialog has at most three; the first entry just fills
// the place for none.
constexpr std::array<float, 4> buttonWidths{0, 240, 220, 160};
constexpr int objectsInRow = 5;
constexpr float iconScale = 0.85f; // five cards fit beside each other
constexpr float shadeAlpha = 0.6f;

float WidthOf(DialogType type) {
	switch (type) {
	case DialogType::Notice: return 460;
	case DialogType::WideNotice: return 480;
	default: return 560;
	}
}

// Narrower than WidthOf by 80 to 90, which leaves 40 to 45 free at either side. A type added to
// one switch needs its width in the other.
float TextWidthOf(DialogType type) {
	switch (type) {
	case DialogType::Notice: return 380;
	case DialogType::WideNotice: return 400;
	default: return 470;
	}
}

// The collider counts before the picture, as it is what a finger hits. Without one the first
// renderer in the tree decides, and an object with neither has size 0. The bounds are world
// bounds, so a scale that is already set is included.
Vec2 SizeOf(GameObject& object) {
	if (const auto* collider = object.Get<BoxCollider>()) return Vec2(collider->WorldBounds().size);
	const auto renderers = object.GetInTree<Renderer>();
	return renderers.empty() ? Vec2(0) : Vec2(renderers.front()->WorldBounds().size);
}

} // namespace

// One at a time

void DialogWindow::Open(DialogBuilder builder, DialogType type, float depth) {
	auto& [current, next] = PlaceOf(builder);
	// Handlers that nobody will call die last: they may ask for a dialog of their own.
	std::deque<Waiting> outlived;
	DialogBuilder unanswered;
	if (!current) {
		outlived = std::exchange(next, {}); // their screen went with the last window
		return Appear(std::move(builder), type, depth, true);
	}
	const bool bothNotices = current->IsNotice() && type != DialogType::Normal;
	// Swaps in place, without animation. A window that is closing can't be swapped, for its
	// builder has already been given away and its end will call AppearNext; the new dialog queues
	// instead.
	if (!isDeclining && !current->closing && (bothNotices || current->SaysTheSame(builder))) {
		// The handlers are taken out before the window goes, so that Decline can still answer with
		// them. Destroy skips Close, and with it AppearNext, so the queue stays as it is.
		unanswered = std::exchange(current->builder, {});
		Destroy(current->Object());
		Appear(std::move(builder), type, depth, false);
		return Decline(unanswered);
	}
	if (builder.isWaiting) next.clear(); // there is only one thing to wait for
	next.push_back({std::move(builder), type, depth});
	if (isDeclining) return;
	// Gives an empty builder if the window was closing already, for instance after a press.
	// Decline then finds no buttons, and nobody is answered twice.
	unanswered = current->Close();
	Decline(unanswered);
}

// In the next frame: whoever asks for a dialog doesn't expect an older one's answer meanwhile.
void DialogWindow::Decline(const DialogBuilder& unanswered) {
	// Gives the answer of the button that AnswerToBack names. Without buttons, or without a
	// handler there, nothing is scheduled. The lambda holds a copy of the handler, so the builder
	// may die before the next frame.
	if (unanswered.buttons.empty()) return;
	const Fn& answer = unanswered.buttons[unanswered.AnswerToBack()].onClick;
	if (!answer) return;
	ScreenManager::Instance().After(0, [answer] {
		const auto end = [](bool* flag) { *flag = false; };
		// Clears the flag when the scope ends, also if the answer throws. Left set, it would keep
		// Open from closing the present window for a new one.
		const std::unique_ptr<bool, decltype(end)> whileAnswering(&(isDeclining = true), end);
		answer();
	});
}

// Spawns the prefab of the type in the middle of the screen and fills it. Callers make sure that
// the place is free, as its current window is simply overwritten.
void DialogWindow::Appear(DialogBuilder builder, DialogType type, float depth, bool animated) {
	const GameObject* root = UiCamera::GetCamera() ? &UiCamera::GetCamera()->Object() : nullptr;
	const Vec3 corner = root ? root->Position() : Vec3(0);
	const Prefab prefab(fmt::format("dialog/{}", int(type)));
	if (builder.isWaiting) depth += behindDepth;
	auto& window = prefab.Spawn<DialogWindow>(corner + Vec3(screenSize.x / 2, -screenSize.y / 2, depth));
	// The place and isBehind are read from the builder before it is moved into the window.
	PlaceOf(builder).current = window;
	window.type = type;
	window.isBehind = builder.isWaiting;
	window.builder = std::move(builder);
	// Must come before Build, where a choice that is selected from the start sets it anew. It
	// isn't cleared on closing, so a handler that runs after Close can still read it.
	if (!window.isBehind) selectedChoice = 0;
	ScreenManager::SetModal(true);
	ScreenManager::SetBackHandler1([] {
		// Looked up when back is pressed, so one handler serves both places, and the front window
		// comes first.
		if (const Ref<DialogWindow>& window = front.current ? front.current : behind.current)
			window->PressBack();
	});
	window.Build();
	if (animated) window.PlayOpen();
	if (!window.isBehind) TouchRouter::Rest(TouchRouter::doubleClick);
}

// Runs when the closing animation is over. The next dialog of the same place opens with animation;
// modal state and back handler stay as long as the other place still shows a window.
void DialogWindow::AppearNext(bool isBehind) {
	auto& [current, next] = isBehind ? behind : front;
	current = {};
	if (!next.empty()) {
		Waiting waiting = std::move(next.front());
		next.pop_front();
		return Appear(std::move(waiting.builder), waiting.type, waiting.depth, true);
	}
	if (front.current || behind.current) return;
	ScreenManager::SetBackHandler1({});
	ScreenManager::SetModal(false);
}

void DialogWindow::CloseAll() {
	// The queue is emptied before the window closes, or AppearNext would open the next one. The
	// window's answer is scheduled first, then those of the queued dialogs in their order.
	const std::deque<Waiting> dropped = std::exchange(front.next, {});
	if (front.current) Decline(front.current->Close());
	for (const Waiting& waiting : dropped) Decline(waiting.builder);
}

void DialogWindow::CloseAlternate() {
	behind.next.clear(); // has no handlers
	if (behind.current) Decline(behind.current->Close());
}

// As much of its mark is lit.
void DialogWindow::ForwardToAlternate(std::int64_t done, std::int64_t total) {
	if (!behind.current || !behind.current->waitingMark || total <= 0) return;
	constexpr float unlit = 0.2f;
	const auto shapes = behind.current->waitingMark->GetInTree<Sprite>();
	// The alpha falls by one from shape to shape and is clamped. With four shapes and 5 of 8 done,
	// lit starts at 2.5, and the shapes get 1, 1, 0.5 and 0.2. A total of 0 is turned away above,
	// before the division.
	float lit = float(shapes.size()) * float(done) / float(total);
	for (Sprite* shape : shapes) shape->colour.a = std::clamp(lit--, unlit, 1.0f);
}

// With a tip on screen the action waits for a press of the added button. Otherwise it runs at
// once, while the window behind is still playing its closing animation.
void DialogWindow::ContinueAfterWaiting(Fn action) {
	DialogWindow* window = behind.current.Get();
	if (window && !window->closing && window->builder.hasTip)
		return window->AddBottomButton(GameText::Get("button_go_on"), std::move(action));
	CloseAlternate();
	if (action) action();
}

DialogWindow* DialogWindow::Current() { return front.current.Get(); }

bool DialogWindow::IsWaiting() {
	// A window that is already closing doesn't count, but one that is queued does.
	return !behind.next.empty() || (behind.current && !behind.current->closing);
}

// Compares title, message and number of buttons. Handlers, pictures and choices may differ, which
// is why Open builds the window anew instead of keeping the old one.
bool DialogWindow::SaysTheSame(const DialogBuilder& other) const {
	return builder.title == other.title && builder.message == other.message &&
		   builder.buttons.size() == other.buttons.size();
}

// Putting it together

void DialogWindow::Build() {
	// Stacks the blocks from top to bottom; y is the distance from the window's upper edge. For a
	// Normal dialog with a title 40 high, a message 60 high and buttons, y goes 45, 85, 115, 175,
	// 205, 275 and with the lower margin 320. The order of the calls is the order on screen.
	const float margin = type == DialogType::Notice ? marginLarge : marginSmall;
	float y = margin;
	const auto startBlock = [&] {
		// No gap before the first block, whichever that is.
		if (y > margin) y += gap;
		return y;
	};

	if (!builder.title.empty()) y = PlaceTitle(y);
	if (!builder.message.empty()) y = PlaceMessage(startBlock());
	if (builder.content) y = PlaceObjects({builder.content}, startBlock());
	if (!builder.icons.empty()) y = PlaceObjects(builder.icons, startBlock(), iconScale);
	if (!builder.choices.empty()) y = PlaceChoices(startBlock());
	if (!builder.extras.empty()) y = PlaceObjects(builder.extras, startBlock(), iconScale);
	if (builder.isWaiting) y = PlaceWaitingMark(startBlock());
	if (IsNotice()) {
		// A notice has no button of its own on screen: a touch on the blocker counts as its first
		// button, and Press copes if there is none.
		blocker->onClick = [this] { Press(0); };
	} else if (!builder.buttons.empty()) {
		y = PlaceButtons(startBlock());
	}
	y += margin;

	frame->size = {WidthOf(type), y};
	// The height is known only now. Raising the body by half of it centres the window on its
	// pivot, so that it grows from the middle: 320 high puts the upper edge at 160.
	body->SetLocalPosition({0, y / 2, 0});
	if (!IsNotice()) return;
	AddLabel(*body, "dialog_hint", 0, y - hintGap, textDepth, {.size = Look::small, .colour = Look::quiet});
}

float DialogWindow::PlaceTitle(float top) {
	TextLabel& label = AddLabel(*body, "", 0, top, textDepth,
		{.colour = Look::accent, .anchor = Anchor::Upper, .width = TextWidthOf(type), .wraps = true});
	// A title with neither message nor content keeps the plain size. Otherwise it grows by the
	// builder's factor, or by 1.2 if that isn't above 0.
	const bool alone = builder.message.empty() && !builder.content;
	if (!alone) label.Mesh().characterSize *= builder.titleSizeFactor > 0 ? builder.titleSizeFactor : 1.2f;
	label.Mesh().lineSpacing = builder.titleLineSpacing;
	label.SetText(builder.title);
	return top + label.Mesh().WorldBounds().size.y;
}

float DialogWindow::PlaceMessage(float top) {
	TextLabel& label = AddLabel(
		*body, "", 0, top, textDepth, {.anchor = Anchor::Upper, .width = TextWidthOf(type), .wraps = true});
	label.Mesh().characterSize *= builder.messageSizeFactor;
	label.Mesh().lineSpacing = builder.messageLineSpacing;
	label.SetText(builder.message);
	if (!builder.centerMessage && label.Mesh().text.find('\n') != std::string::npos) {
		// Several lines are set flush left. Moving the label by half its measured width keeps the
		// block centred: 300 wide starts at -150.
		label.Mesh().anchor = Anchor::UpperLeft;
		label.Object().Move({-label.Mesh().WorldBounds().size.x / 2, 0, 0});
	}
	return top + label.Mesh().WorldBounds().size.y;
}

float DialogWindow::PlaceChoices(float top) {
	std::vector<Ref<GameObject>> targets;
	for (const DialogBuilderChoice& choice : builder.choices) targets.push_back(choice.target);
	const float bottom = PlaceObjects(targets, top);
	// Wired after all are placed, because WireChoice may call Select, which measures the target
	// with its final scale.
	for (int i = 0; i < int(targets.size()); ++i) WireChoice(i);
	return bottom;
}

// Sets rows of five, centred, and gives the lower end of the last. Seven objects 80 wide at scale
// 1 have a step of 95: the first row stands at -190, -95, 0, 95 and 190, the second at -190 and
// -95. The first object of a row gives the size for the whole row. The list must not be empty, or
// the end would lie above top.
float DialogWindow::PlaceObjects(const std::vector<Ref<GameObject>>& objects, float top, float scale) {
	for (std::size_t first = 0; first < objects.size(); first += objectsInRow) {
		const std::size_t count = std::min<std::size_t>(objects.size() - first, objectsInRow);
		const Vec2 size = SizeOf(*objects[first]) * scale;
		const float step = size.x + objectGap;
		// Later rows start below the first one, also when they are shorter.
		const std::size_t widest = std::min<std::size_t>(objects.size(), objectsInRow);
		const float left = -(widest * step - objectGap) / 2 + size.x / 2;
		for (std::size_t i = 0; i < count; ++i) {
			objects[first + i]->Attach(
				body, {left + i * step, -(top + size.y / 2), objectDepth}, Vec3(scale));
		}
		top += size.y + objectGap;
	}
	return top - objectGap;
}

float DialogWindow::PlaceButtons(float top) {
	const std::size_t count = builder.buttons.size();
	const float width = buttonWidths[count], step = count == 3 ? 170 : 240;
	const bool isChosen = std::ranges::any_of(builder.buttons, &DialogBuilderButton::highlighted);
	for (std::size_t i = 0; i < count; ++i) {
		const DialogBuilderButton& wanted = builder.buttons[i];
		// Centres the row on 0. Two buttons stand at -120 and 120, three at -170, 0 and 170; with
		// their widths of 220 and 160 that leaves 20 or 10 between them.
		const float x = (i - (count - 1) / 2.0f) * step;
		// Where no button is highlighted the first one is golden, but none is unless the builder
		// wants it.
		const bool main = builder.hasGolden && (isChosen ? wanted.highlighted : i == 0);
		LabelButton& button = AddButton(*body, "", {x - width / 2, top, width, buttonHeight}, objectDepth,
			main ? ButtonStyle::Main : ButtonStyle::Quiet, [this, i] { Press(int(i)); });
		button.SetLabel(wanted.text);
		button.SetDisabled(wanted.disabled);
		// Must come before StartCountdown, which finds the button by its index in this list.
		// WaitForRest goes over the whole list and so follows the loop.
		buttons.push_back(button);
		if (wanted.countdownSeconds > 0) StartCountdown(int(i));
	}
	if (builder.restSeconds > 0) WaitForRest();
	return top + buttonHeight;
}

float DialogWindow::PlaceWaitingMark(float top) {
	waitingMark = AddWaitingMark(*body, 0, top, textDepth);
	return top + waitingMarkHeight;
}

// Answers

void DialogWindow::Press(int index) {
	if (closing) return;
	SoundManager::Se().Play(SoundId::Confirm);
	TouchRouter::Rest(TouchRouter::doubleClick);
	if (index >= int(builder.buttons.size())) { // a notice without a button
		Close();
		return;
	}

	// A copy, because Close empties the builder. What Close gives back is dropped here, since this
	// press is the answer.
	const DialogBuilderButton pressed = builder.buttons[index];
	if (pressed.closesDialog) {
		Close();
	} else if (!pressed.pressedText.empty()) {
		buttons[index]->SetLabel(pressed.pressedText);
		buttons[index]->SetDisabled(true);
	} else if (pressed.cooldownSeconds > 0) {
		buttons[index]->enabled = false;
		After(pressed.cooldownSeconds, [button = buttons[index]] { button->enabled = true; });
	}
	// Runs after Close, so a dialog that the handler opens in the same place finds the window
	// closing, queues, and appears when the animation is over.
	if (pressed.onClick) pressed.onClick();
}

// Mostly the last button's answer, which is "no", "cancel" or "close" where there is a choice.
void DialogWindow::PressBack() {
	if (IsNotice()) return Press(0);
	if (closing || buttons.empty()) return;
	const std::size_t answer = builder.AnswerToBack();
	// A button that is switched off, as during its cooldown, doesn't answer to back either.
	if (buttons[answer]->enabled) Press(int(answer));
}

void DialogWindow::SetButtonText(std::size_t index, std::string text, bool disabled) {
	if (!front.current || index >= front.current->buttons.size()) return;
	LabelButton& button = *front.current->buttons[index];
	if (!text.empty()) button.SetLabel(std::move(text));
	button.SetDisabled(disabled);
}

void DialogWindow::AddBottomButton(std::string text, Fn onClick) {
	if (!waitingMark) { // it is there already, for another answer
		Fn& click = builder.buttons.back().onClick;
		// Chains the actions, so that a second call doesn't lose the first one's; they run in the
		// order of the calls.
		click = [first = std::move(click), then = std::move(onClick)] {
			if (first) first();
			if (then) then();
		};
		return;
	}
	// The button takes the place of the mark, whose top is its negated local height. Afterwards
	// the frame is changed by the difference of the two heights.
	const float y = -waitingMark->LocalPosition().y;
	Destroy(waitingMark);
	builder.AddButton(std::move(text), std::move(onClick));
	PlaceButtons(y);
	PressEffect::FadeIn(buttons.back()->Object());
	frame->size.y += buttonHeight - waitingMarkHeight;
}

void DialogWindow::ReplaceChoiceTarget(std::size_t index, GameObject& target) {
	if (!front.current || index >= front.current->builder.choices.size()) return;
	DialogWindow& window = *front.current;
	Ref<GameObject>& place = window.builder.choices[index].target;
	// Takes position and scale from the old target, so this has to come before that is destroyed.
	target.Attach(window.body, place->LocalPosition(), place->LocalScale());
	const bool isMarked = window.selectionMark && selectedChoice == int(index);
	// The mark hangs on the old target and would go with it. Select makes a new one below, which
	// WireChoice alone would not do for a target without a TapButton.
	if (isMarked) Destroy(std::exchange(window.selectionMark, {}));
	Destroy(std::exchange(place, target));
	window.WireChoice(int(index));
	if (isMarked) window.Select(int(index));
}

void DialogWindow::StartCountdown(int index) {
	const DialogBuilderButton& button = builder.buttons[index];
	// Shared by the tween, which writes it, and the touch handler, which reads it; both outlive
	// this call.
	const auto remaining = std::make_shared<float>(float(button.countdownSeconds));
	const auto show = [remaining, label = buttons[index], text = button.text](float left) {
		*remaining = left;
		// Rounds up, so that the last second reads 1 and not 0. A full 3 would read 4, hence the
		// 0.01 taken off at the start: 2.99 reads 3.
		label->SetLabel(fmt::format("{} ({} s)", text, int(left + 1)));
		label->SetDisabled(true);
	};
	const auto end = [label = buttons[index], text = button.text] { label->SetLabel(text); };
	buttons[index]->needsStillFinger = true;
	const auto count = [=, label = buttons[index]->label](float seconds) {
		// A count may begin while the last one is still running; two tweens would write the label
		// in turn.
		StopTweens(label->Object());
		show(seconds - 0.01f);
		Tween(Ref<Component>(label)).Value(seconds, 0, seconds, show).Then(end);
	};
	count(*remaining);
	if (builder.restSeconds == 0) return;
	// Touches can prolong the count, but not beyond this time.
	const double latest = Time().Now() + button.countdownSeconds + TouchRouter::longestRest;
	Own(TouchRouter::touchEnded.Connect([=, this, counted = buttons[index]] {
		// With restSeconds 1, a touch that ends at 0.4 s left starts the count again from 1, while
		// one at 2 s left changes nothing.
		const float rest = std::min(builder.restSeconds, float(latest - Time().Now()));
		if (counted && counted->IsDisabled() && rest > *remaining) count(rest);
	}));
}

// For a hand that goes on where it was before there was a question. The way back does no harm, and answers
// at once.
void DialogWindow::WaitForRest() {
	std::vector<Ref<LabelButton>> waiting;
	std::vector<Ref<TapButton>> ticks; // whoever hits one by accident isn't asked again
	for (const Ref<GameObject>& extra : builder.extras)
		for (TapButton* tick : extra->GetInTree<TapButton>()) ticks.push_back(tick);
	// Buttons with a countdown are left out, as StartCountdown holds them back itself.
	for (std::size_t i = 0; i < buttons.size(); ++i)
		if (builder.buttons[i].countdownSeconds == 0 && i != builder.AnswerToBack())
			waiting.push_back(buttons[i]);
	const auto setDisabled = [waiting, ticks](bool on) {
		for (const Ref<LabelButton>& button : waiting)
			if (button) button->SetDisabled(on);
		for (const Ref<TapButton>& tick : ticks)
			if (tick) tick->enabled = !on;
	};
	const auto wait = [this, setDisabled, latest = Time().Now() + TouchRouter::longestRest] {
		// Where something is taken away, each wait has the full length, however often it is
		// broken. Otherwise it ends at latest: with restSeconds 1 and 0.3 s left it lasts 0.3 s.
		const float left = builder.takesAway ? builder.restSeconds : float(latest - Time().Now());
		const float seconds = std::clamp(left, 0.0f, builder.restSeconds);
		Stop(rest);
		setDisabled(true);
		rest = After(seconds, [this, setDisabled] {
			// Once the rest is over, further touches must not disable the buttons again.
			restBroken = {};
			setDisabled(false);
		});
	};
	wait();
	restBroken = TouchRouter::touchEnded.Connect([this, wait, before = TouchRouter::LastPlace()] {
		// Without takesAway only a touch where the last one before the dialog was prolongs the
		// wait; one elsewhere is taken as meant for the dialog.
		if (builder.takesAway || TouchRouter::IsSamePlace(TouchRouter::LastPlace(), before)) wait();
	});
}

void DialogWindow::WireChoice(int index) {
	const DialogBuilderChoice& choice = builder.choices[index];
	auto* button = choice.target->Get<TapButton>();
	// Without a TapButton the choice is just shown, and its selected flag sets no mark here.
	if (!button) return;
	button->onClick = [this, index] {
		if (closing) return;
		// A copy, as onTap may close the window and so empty the builder. A plain choice sounds
		// refused and isn't selected, yet its onTap still runs.
		const DialogBuilderChoice tapped = builder.choices[index];
		SoundManager::Se().Play(tapped.plain ? SoundId::Refused : SoundId::Confirm);
		if (!tapped.plain) Select(index);
		if (tapped.onTap) tapped.onTap();
	};
	if (choice.selected) Select(index);
}

// Keeps one choice selected at a time and one mark for the whole window. The first call makes the
// mark in place; later ones hang it on the new target and let it slide. On a target of 100 by 120
// it sits at 42, 52 from the middle.
void DialogWindow::Select(int index) {
	for (DialogBuilderChoice& choice : builder.choices) choice.selected = false;
	builder.choices[index].selected = true;
	selectedChoice = index;
	GameObject& target = *builder.choices[index].target;
	const Vec2 size = SizeOf(target);
	const Vec3 corner{size.x / 2 - 8, size.y / 2 - 8, -10};
	if (!selectionMark) {
		selectionMark = AddSprite(*body, Look::common, "check_on", 0, 0).Object();
		return selectionMark->Attach(target, corner);
	}
	selectionMark->SetParent(target);
	PressEffect::SlideTo(*selectionMark, corner);
}

// Coming and going

void DialogWindow::PlayOpen() {
	const bool unfolds = type == DialogType::Unfold;
	GameObject& window = *pivot;
	// Unfold opens in height alone; the other types grow in both directions.
	window.SetLocalScale(unfolds ? Vec3(1, 0, 1) : Vec3(0, 0, 1));
	Tween(window).Scale(Vec3(1), unfolds ? 0.5f : 0.2f).Ease(Ease::OutBack);
	shade->colour.a = 0;
	Tween(shade->Object()).Fade(shadeAlpha, Look::slideSeconds);
}

DialogBuilder DialogWindow::Close() {
	// Works once. A second call gets an empty builder, so neither the answer nor the animation is
	// repeated.
	if (std::exchange(closing, true)) return {};
	for (const Ref<LabelButton>& button : buttons) button->enabled = false;

	const bool unfolds = type == DialogType::Unfold;
	GameObject& window = *pivot;
	// An opening that still runs would pull the scale the other way.
	StopTweens(window);
	Tween(shade->Object()).Fade(0, Look::slideSeconds);
	Tween(window).Scale(unfolds ? Vec3(1, 0, 1) : Vec3(0, 0, 1), unfolds ? 0.5f : 0.2f).Then([this] {
		Destroy(Object());
		AppearNext(isBehind);
	});
	// The window lives on without its builder until the animation ends, which is why Press and the
	// choices check closing first.
	return std::exchange(builder, {});
}
