#pragma once

#include "engine/behaviour_base.h"
#include "engine/render.h"

// A text on screen, beside the text mesh that draws it: fits it, colours it, gives it a shadow.
class TextLabel : public BehaviourBase {
public:
	bool localizeOnStart = true; // what the builder wrote into the mesh is a text key
	bool autoFit = false;        // keeps to maxWidth …
	bool ellipsis = false;       // … by cutting the text short, else by breaking lines
	bool wordWrap = false;       // … between words, else anywhere
	float maxWidth = 0;
	bool dropShadow = false;
	int shadowDirection = 8; // 1 upper left … 8 lower right, row by row
	float fitScaleWidth = 0; // above 0: shrinks the label to this width

	void SetText(std::string text);
	void SetText(const std::string& text, Colour);
	void SetColor(Colour);
	const std::string& Text() const { return text; }
	void UpdateText(); // after a setting has changed
	void SetMaterial(std::shared_ptr<Material>), RestoreMaterial();
	void SetVisible(bool);
	std::string ClipToWidth(std::string_view text, float width) const;
	float MeasureWidth(std::string_view text) const;
	static std::string StripTags(std::string_view text);
	int LineCount() const { return breaks + 1; }
	TextMesh& Mesh() const;

	void Awake() override;
	void Start() override;

private:
	float MeasureWidth(std::u32string_view) const;
	std::string Fit();
	std::u32string Ellipsize(std::u32string_view) const;
	std::u32string Wrap(std::u32string_view);
	void UpdateShadow();

	std::string text;
	mutable Ref<TextMesh> mesh;
	Ref<TextLabel> shadow;
	std::shared_ptr<Material> initialMaterial;
	int breaks = 0;
	bool isShadow = false, given = false;
};
