/*
 * Builds the panel of sound and game settings and ties its controls to LocalSettings.
 * AddSoundSettingsPanel creates the parts from top to bottom and then calls Setup, which shows the
 * stored values first and attaches the handlers after that. From then on a change goes straight
 * into the settings object; saving it is left to the screen around the panel.
 */
#include "game/account/sound_settings_panel.h"

#include "game/core/game_text.h"
#include "game/core/local_settings.h"
#include "game/ui/issue_reporter.h"
#include "game/ui/player_texts.h"
#include "game/ui/sound/sound_manager.h"
#include "game/ui/ui_parts.h"

#include <algorithm>
#include <fmt/format.h>

namespace {

constexpr float sliderLength = 340;

} // namespace

void SoundSettingsPanel::Setup() {
	LocalSettings& settings = LocalSettings::Instance();
	SetupVolume(
		music, "music", settings.musicVolume, [&settings](float value) { settings.musicVolume = value; });
	SetupVolume(effects, "sound", settings.effectVolume, [&settings](float value) {
		settings.effectVolume = value;
		SoundManager::Se().Play(SoundId::VolumeSample);
	});

	const auto setup = [](CheckRow& row, const char* key, const char* picture,
						   LocalSettings::Value<bool>& setting) {
		// The second text has its own key, made from the first: option_notifications takes
		// option_notifications_about.
		row.Init(picture, GameText::Get(key), GameText::Get(fmt::format("{}_about", key)), setting);
		row.onChanged = [&setting](bool on) { setting = on; };
	};
	setup(*notifications, "option_notifications", "news", settings.notifications);
	setup(*skillQuestion, "option_skill_question", "help", settings.confirmSkillUse);
	setup(*cardMessages, "option_card_messages", "friends", settings.shareCards);
	pace->Show(settings.animationSpeed);
	pace->onChanged = [&settings](int chosen) { settings.animationSpeed = chosen; };
	infoLabel->SetText(PlayerTexts::WhoPlays());
	constexpr float room = 50; // a long name takes three lines
	// Shrinks a text that is too high and never enlarges one: a height of 75 gives 50 / 75, about
	// 0.67, and a height of 40 stays at 1. The text must be set before, since its bounds are
	// measured here.
	infoLabel->Object().SetLocalScale(Vec3(std::min(1.0f, room / infoLabel->Mesh().LocalBounds().size.y)));
}

void SoundSettingsPanel::SetupVolume(
	Volume& volume, const char* picture, float level, std::function<void(float)> changed) {
	// The handlers outlive this call, so the name is copied into a string. At level 0 the icon
	// changes from music to music_off.
	const auto show = [icon = volume.icon, name = std::string(picture)](
						  float value) { icon->Show(value == 0 ? name + "_off" : name); };
	// This must come before onChanged is set, or opening the panel would play the sample. For the
	// same reason the icon needs the separate call below.
	volume.slider->SetValue(level); // without a sample of it
	show(level);
	volume.slider->onChanged = [show, changed = std::move(changed)](float value) {
		show(value);
		changed(value);
	};
	// The first touch silences it, the next one brings it back in full.
	volume.muteButton->onClick = [slider = volume.slider] { slider->SetValue(slider->Value() == 0 ? 1 : 0); };
}

SoundSettingsPanel& AddSoundSettingsPanel(GameObject& parent) {
	GameObject& object = AddPart(parent, "settings");
	auto& panel = object.Add<SoundSettingsPanel>();
	AddFrame(object, "panel", {20, 0, 600, 168});
	const auto addVolume = [&](SoundSettingsPanel::Volume& volume, const char* key, const char* picture,
							   float y) {
		GameObject& mute = AddPart(object, picture, 66, y, -4);
		mute.Add<BoxCollider>().SetSize({72, 66, 0});
		volume.muteButton = mute.Add<TapButton>();
		volume.icon = AddSprite(mute, "ui/goods", picture, 0, 0);
		volume.icon->scale = Vec2(0.62f);
		AddLabel(object, key, 112, y, -4, {.anchor = Anchor::Left, .width = 120});
		volume.slider = AddSliderBar(object, 240, y, -4, sliderLength);
	};
	addVolume(panel.music, "option_music", "music", 48);
	addVolume(panel.effects, "option_sound", "sound", 120);

	float y = 180;
	constexpr float step = 106;
	// The rows stand at 180, 286 and 392, which leaves 498 for the pace row and 604 for the text
	// and the button below it. Spawn gets the height negated, the other helpers get it as it is.
	for (Ref<CheckRow>* row : {&panel.notifications, &panel.skillQuestion, &panel.cardMessages}) {
		*row = Prefab("ui/check_row").Spawn<CheckRow>(object, {20, -y, -4});
		y += step;
	}
	panel.pace = AddPaceRow(object, 20, y, -4);
	y += step;
	panel.infoLabel = AddLabel(object, "", 30, y + 24, -4,
		{.size = Look::small, .colour = Look::quiet, .anchor = Anchor::Left, .width = 345, .wraps = true});
	AddButton(object, "report", {390, y, 230, 50}, -4, ButtonStyle::Quiet, [] {
		SoundManager::Se().Play(SoundId::Confirm);
		OfferReport();
	});
	// Setup uses the parts without asking whether they exist, so it has to come last.
	panel.Setup();
	return panel;
}
