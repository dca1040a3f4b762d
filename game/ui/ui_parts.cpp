/*
 * Makes the small pieces of the interface: a helper creates a child object through AddPart, adds
 * and sets up its components and returns the main one for further settings. AddPart turns y round
 * for all of them, so the other helpers hand on places with y still downwards.
 */
#include "game/ui/ui_parts.h"

#include "engine/engine.h"
#include "engine/texture.h"
#include "game/core/game_text.h"
#include "game/ui/widgets/percent_gauge.h"

GameObject& AddPart(GameObject& parent, std::string name, float x, float y, float z) {
	GameObject& part = GameObject::Create(std::move(name), parent);
	part.Attach(parent, {x, -y, z});
	return part;
}

Sprite& AddSprite(
	GameObject& parent, const char* atlas, std::string_view name, float x, float y, float z, Anchor anchor) {
	auto& sprite = AddPart(parent, std::string(name), x, y, z).Add<Sprite>();
	sprite.Show(Engine::Get().resources.Load<Atlas>(atlas), name);
	sprite.anchor = anchor;
	return sprite;
}

SlicedSprite& AddFrame(GameObject& parent, std::string_view name, Rect where, float z) {
	auto& frame = AddPart(parent, std::string(name), where.x, where.y, z).Add<SlicedSprite>();
	frame.Show(Engine::Get().resources.Load<Atlas>(Look::common), name);
	frame.anchor = Anchor::UpperLeft;
	frame.size = {where.width, where.height};
	return frame;
}

Sprite& AddWhite(GameObject& parent, Rect where, float z, Colour colour) {
	// One white pixel, made at the first call and shared by all rectangles; size and colour come
	// from the stretching and the tint.
	static const auto pixel = std::make_shared<Texture>(Image{1, 1, {255, 255, 255, 255}});
	auto& white = AddPart(parent, "white", where.x, where.y, z).Add<Sprite>();
	white.Show(pixel);
	white.anchor = Anchor::UpperLeft;
	white.FitTo({where.width, where.height}, Fit::Stretch);
	white.colour = colour;
	return white;
}

TextLabel& AddLabel(GameObject& parent, std::string_view key, float x, float y, float z, TextStyle style) {
	GameObject& object = AddPart(parent, "label", x, y, z);
	auto& mesh = object.Add<TextMesh>();
	mesh.fontSize = style.size;
	mesh.anchor = style.anchor;
	mesh.colour = style.colour;
	mesh.lineSpacing = 1.15f;

	auto& label = object.Add<TextLabel>();
	label.maxWidth = style.width;
	label.autoFit = style.width > 0;
	label.wordWrap = style.wraps;
	label.ellipsis = !style.wraps;
	label.dropShadow = style.shadow;
	// An empty key never reaches GameText; the label stays blank until its owner sets a text.
	label.SetText(key.empty() ? std::string() : GameText::Get(key));
	return label;
}

LabelButton& AddButton(
	GameObject& parent, std::string_view key, Rect where, float z, ButtonStyle style, Fn onClick) {
	// The object stands at the middle of `where`, not at its corner, so children count from there:
	// {10, -6, 72, 60} puts it at (46, 24).
	GameObject& object =
		AddPart(parent, std::string(key), where.x + where.width / 2, where.y + where.height / 2, z);
	auto& face = object.Add<SlicedSprite>();
	const std::string name = style == ButtonStyle::Main ? "button" : "button_quiet";
	face.Show(Engine::Get().resources.Load<Atlas>(Look::common), name);
	face.size = {where.width, where.height};
	object.Add<BoxCollider>();

	auto& button = object.Add<LabelButton>();
	button.sprite = face;
	button.picture = button.plainSprite = name;
	button.selectedSprite = "button";
	button.onClick = std::move(onClick);
	TextStyle text;
	text.colour = style == ButtonStyle::Main ? Look::onAccent : Look::text;
	button.label = AddLabel(object, key, 0, -2, -1, text);
	button.label->fitScaleWidth = where.width - 32; // no word of it is ever cut
	// AddLabel has set the text already, before fitScaleWidth was known, so the label has to work
	// it out once more.
	button.label->UpdateText();
	return button;
}

PercentGauge& AddGauge(GameObject& parent, Rect bar, Vec2 frameSize) {
	auto& gauge = AddPart(parent, "gauge").Add<PercentGauge>();
	gauge.frame = AddFrame(gauge.Object(), "bar_frame", {});
	gauge.bar = AddFrame(gauge.Object(), "bar", {});
	gauge.bar->colour = Look::good;
	// Both frames were made with empty rects; Layout gets the measures, and needs `frame` and
	// `bar` to be set first.
	gauge.Layout(parent, bar, frameSize);
	return gauge;
}
