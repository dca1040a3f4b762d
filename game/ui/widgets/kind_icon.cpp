/*
 * Makes touchable icons from the prefab library and shows on them the sprite that is named by
 * their number.
 */
#include "game/ui/widgets/kind_icon.h"

#include "game/ui/widgets/prefab_library.h"

KindIcon& KindIcon::Create(int kind, Ref<GameObject> parent, bool withExtra) {
	auto& icon = *PrefabLibrary::Create<KindIcon>(1);
	if (parent) icon.Object().Attach(parent);
	icon.SetKind(kind);
	if (withExtra) {
		if (auto* extra = PrefabLibrary::Create<Component>(42)) extra->Object().Attach(icon.extraAnchor);
	}
	return icon;
}

int KindIcon::KindForIndex(int index) { return index >= 1 && index <= 12 ? 47 + index : 26; }

void KindIcon::SetKind(int next) {
	ShowHighlight(false);
	sprite->SetEnabled(next != 0);
	Object().Get<BoxCollider>()->SetEnabled(next != 0);
	// Leaves `kind` as it was, so after hiding, Kind() still gives the last number shown. The
	// highlight is off in either case.
	if (next == 0) return;
	kind = next;
	sprite->Show(std::to_string(kind));
}

void KindIcon::ShowHighlight(bool on) {
	if (highlight) highlight->SetEnabled(on);
}
