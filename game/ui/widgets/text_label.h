#pragma once

#include "engine/render.h"
#include "game/core/behaviour.h"

#include <optional>

// A text on screen, beside the text mesh that draws it: fits it into its place, colours it, gives it a
// shadow.
class TextLabel : public BehaviourBase {
public:
	bool localizeOnStart = true; // what the builder wrote into the mesh is a text key
	bool autoFit = false;        // keeps to maxWidth …
	bool ellipsis = false;       // … by cutting the text short, else by breaking lines
	bool wordWrap = false;       // … between words, else anywhere
	float maxWidth = 0;
	bool dropShadow = false;
	int shadowDirection = 8; // 1 upper left … 8 lower right, row by row; 0: none
	float fitScaleWidth = 0; // above 0: shrinks the label to this width

	void SetText(std::string text);
	void SetText(std::string text, Colour); // until the next text
	void SetColor(Colour), ResetColor();
	const std::string& Text() const { return text; }
	void UpdateText(); // after a setting has changed
	void SetMaterial(std::shared_ptr<Material>), RestoreMaterial();
	void SetVisible(bool);

	float MeasureWidth(std::string_view text) const;
	std::string ClipToWidth(std::string_view text, float width) const;
	static std::string StripTags(std::string_view text);
	int LineCount() const { return breaks + 1; }
	TextMesh& Mesh() const;

	void Start() override;

private:
	float Width(std::u32string_view) const;
	std::string Fitted();
	std::u32string Ellipsize() const;
	std::u32string Wrap(std::u32string_view);
	void UpdateShadow(bool shown);
	void ShrinkToFit();

	std::string text;
	mutable Ref<TextMesh> mesh;
	Ref<TextMesh> shadow;
	std::shared_ptr<Material> initialMaterial;
	std::optional<Colour> ownColour;
	int breaks = 0;
	bool given = false; // a text was set, so there is nothing to localise
};
