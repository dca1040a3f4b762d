/*
 * Puts the game's texts where players read them and gathers those that are cut, touch another text
 * or leave their plate. A Page takes down the labels that can be seen, with the boxes they fill;
 * its Fault then measures one label afresh and holds it against the boxes of the others. The
 * fixture's Look and LookAt put what they find into one set, which the destructor reports, so a
 * single run shows the faults of many texts. The tests differ in what they build: whole screens,
 * message boxes, panels made for the purpose, or passing notices.
 */
#include "app/show_screen.h"
#include "engine/camera.h"
#include "engine/prefab.h"
#include "game/battle/views/signs.h"
#include "game/cards/power_up_result_panel.h"
#include "game/core/game_text.h"
#include "game/data/master.h"
#include "game/lessons/narrator.h"
#include "game/net/game_server.h"
#include "game/news/achievement_news.h"
#include "game/road/road_rows.h"
#include "game/ui/dialogs/dialog_window.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/widgets/popup_toast.h"
#include "game/ui/widgets/team_panels.h"
#include "platform/files.h"
#include "platform/platform.h"
#include "server/world.h"
#include "tests/net/test_server.h"
#include "tests/road/somebody.h"
#include "tests/temporary_folder.h"

#include <fmt/format.h>
#include <gmock/gmock.h>
#include <map>
#include <set>

namespace {

constexpr float slack = 2; // pixels that nobody sees

// Texts of which now one, now another stands in the same place.
constexpr std::array families{"monster_name_", "stage_name_", "floor_name_", "floor_text_", "area_name_",
	"skill_name_", "skill_text_", "leader_name_", "leader_text_", "team_name_"};

// Sorts the texts by the kind of place they stand in, so that one can be exchanged for the others
// of its kind.
std::map<std::string, std::vector<std::string>> ReadFamilies() {
	std::map<std::string, std::vector<std::string>> read;
	const std::string texts = TextTable::ReadFolder(ResourceFolder() / "texts/en");
	for (const std::string& line : master::ReadLines(texts)) {
		const std::string key = line.substr(0, line.find('\t'));
		// Cuts the number off: "monster_name_12" becomes "monster_name_". A key of digits alone
		// gives an empty kind, which is no family.
		const std::string kind = key.substr(0, key.find_last_not_of("0123456789") + 1);
		if (std::ranges::count(families, kind)) read[kind].push_back(GameText::Get(key));
	}
	return read;
}

struct Box {
	Vec2 low, high;

	// The part that both cover. If they lie apart, low passes high: 0 to 10 and 12 to 20 give 12
	// to 10, which IsSeen refuses. An overlap as small as the slack doesn't count either: 8 to 10
	// is not seen, because 8 + 2 is not below 10.
	Box And(const Box& other) const { return {glm::max(low, other.low), glm::min(high, other.high)}; }
	bool IsSeen() const { return low.x + slack < high.x && low.y + slack < high.y; }
};

// What of it is seen.
Box BoxOf(const TextLabel& label) {
	const Bounds bounds = label.Mesh().WorldBounds();
	Box box{Vec2(bounds.centre - bounds.size / 2.0f), Vec2(bounds.centre + bounds.size / 2.0f)};
	// Clip areas may be nested, so all the parents are asked, and each enabled area cuts the box
	// further. A label that is scrolled out of its list ends with a box that isn't seen.
	for (const GameObject* object = &label.Object(); object; object = object->Parent()) {
		const auto* clip = object->Get<ClipArea>();
		if (!clip || !clip->IsEnabled()) continue;
		const Rect& area = clip->area;
		const Vec2 a(object->ToWorld() * glm::vec4(area.x, area.y, 0, 1));
		const Vec2 b(object->ToWorld() * glm::vec4(area.x + area.width, area.y + area.height, 0, 1));
		// The transform may turn or mirror the area, so its corners are sorted again before they
		// serve as low and high.
		box = box.And({glm::min(a, b), glm::max(a, b)});
	}
	return box;
}

// All that can be read now.
class Page {
public:
	// For a whole screen: whatever the world draws, wherever it hangs.
	explicit Page(const World& world) {
		for (const Renderer* renderer : world.renderers)
			if (auto* label = renderer->Object().Get<TextLabel>()) Add(*label);
	}
	// For a part built by a test: only what hangs below root, so the screen behind it can't touch
	// it.
	explicit Page(const GameObject& root) {
		for (TextLabel* label : root.GetInTree<TextLabel>()) Add(*label);
	}

	// What is wrong with how this text stands there; empty: nothing.
	std::string Fault(const TextLabel& label) const {
		// The label keeps the text it was given, the mesh what is drawn. An ellipsis at the end of
		// the mesh alone means that the text was shortened; one that belongs to the text is no
		// fault.
		const std::string &text = label.Text(), &shown = label.Mesh().text;
		if (shown.ends_with("…") && !text.ends_with("…"))
			return fmt::format("'{}' is cut: '{}'", text, shown);
		// Measured now, not taken from labels, because the caller may have changed the text since.
		// The others keep the boxes they had when the page was made.
		const Box box = BoxOf(label);
		for (const auto& [other, place] : labels)
			if (other != &label && box.And(place).IsSeen())
				return fmt::format("'{}' touches '{}'", text, other->Text());
		return {};
	}

	std::vector<std::pair<TextLabel*, Box>> labels;

private:
	void Add(TextLabel& label) {
		if (!label.Mesh().IsEnabled() || !label.Object().IsActiveInTree()) return;
		for (const GameObject* object = &label.Object(); object; object = object->Parent())
			if (object->Get<HeaderBanner>()) return; // it passes
		// Empty or wholly transparent labels take up no room that a reader would notice.
		if (label.Text().empty() || label.Mesh().colour.a == 0) return;
		if (const Box box = BoxOf(label); box.IsSeen()) labels.emplace_back(&label, box);
	}
};

// A player with so many cards, and all that he may ever read.
class TextsFit : public testing::Test {
protected:
	// The number of cards must be set before Restart, and the player needs the address of the
	// running server. He is optional so that he can be made this late.
	explicit TextsFit(int cards = 60) {
		server.settings.richCards = cards;
		server.Restart();
		player.emplace(data.path, server->Address());
		EXPECT_TRUE(ShowScreen(player->engine, ScreenId::AreaMap));
	}
	~TextsFit() override { EXPECT_TRUE(faults.empty()) << fmt::format("{}", fmt::join(faults, "\n")); }

	// True if the text fits, so that a caller who tries many texts in one place can stop at the
	// first fault.
	bool Look(const std::string& where, const Page& page, const TextLabel& label) {
		const std::string fault = page.Fault(label);
		if (!fault.empty()) faults.insert(where + ": " + fault);
		return fault.empty();
	}
	// What lies below this object.
	void LookAt(const std::string& where, const GameObject& root) {
		const Page page(root);
		for (const auto& [label, box] : page.labels) Look(where, page, *label);
	}

	// Members are destroyed in reverse order: the player goes first, then his folder, and the
	// server last.
	TestServer server;
	TemporaryFolder data;
	std::optional<Somebody> player;
	std::set<std::string> faults;
};

class TextsFitScreens : public TextsFit, public testing::WithParamInterface<int> {
protected:
	TextsFitScreens() : TextsFit(GetParam()) {}
};

INSTANTIATE_TEST_SUITE_P(Players, TextsFitScreens, testing::Values(0, 60),
	[](const auto& info) { return info.param ? "Rich" : "New"; });

} // namespace

// In each place of a screen stands once every text that may ever stand there.
TEST_P(TextsFitScreens, HaveRoomForAll) {
	const auto families = ReadFamilies();
	for (int id = ScreenId::AreaMap; id <= ScreenId::FriendMenu; ++id) {
		if (!ScreenManager::IsKnown(id) || id == ScreenId::Waiting || id == ScreenId::BackToBattle) continue;
		// An assertion, since without its screen the labels below would be those of another one.
		// Dialogs that open with the screen are closed, so that they don't cover it.
		ASSERT_TRUE(ShowScreen(player->engine, id)) << id;
		while (DialogBuilder::IsOpen()) player->Back();
		const Page page(player->engine.world);
		const std::string where = std::to_string(id);
		// News and the line of the map are the server's, and the three first monsters are always the same.
		const bool isFixed = id == ScreenId::News || id == ScreenId::AreaMap || id == ScreenId::StarterChoice;
		for (const auto& [label, box] : page.labels) {
			Look(where, page, *label);
			const std::string text = label->Text();
			const std::vector<std::string>* family = nullptr;
			std::string here;
			for (const auto& [kind, members] : families) {
				for (const std::string& member : members) {
					// The longest text found wins. If "Imp" and "Imp King" were both names, a
					// label with "Imp King" would be exchanged as a whole, not just its first
					// word. Empty texts are passed over, as here starts empty too.
					if (member.size() <= here.size() || text.find(member) == text.npos) continue;
					here = member;
					family = &members;
				}
			}
			if (!family || isFixed) continue;
			for (const std::string& other : *family) {
				std::string changed = text;
				// Each exchange starts from the original text, so what stands around the name
				// stays: a level behind it is measured along with each new name.
				label->SetText(changed.replace(text.find(here), here.size(), other));
				// One fault for a place is enough.
				if (!Look(where, page, *label)) break;
			}
			// Put back, because the messages about other labels quote this one's text.
			label->SetText(text);
		}
	}
}

TEST_F(TextsFit, InMessageBoxes) {
	for (const std::string& line : master::ReadLines(TextTable::ReadFolder(ResourceFolder() / "texts/en"))) {
		// "x_title" and a bare "x" both give the name "x", and the box is shown if "x_text"
		// exists. "x_text" itself keeps its full name, finds no "x_text_text" and is skipped, so a
		// box isn't shown twice.
		const std::string key = line.substr(0, line.find('\t')), name = key.substr(0, key.rfind("_title"));
		if (!TextTable::Has(name + "_text")) continue; // rules of battles have no "_title"
		DialogBuilder::Show(DialogBuilder(GameText::Get(key), GameText::Get(name + "_text")));
		player->Run(0.4f);
		ASSERT_TRUE(DialogWindow::Current()) << name;
		LookAt(name, DialogWindow::Current()->Object());
		DialogWindow::CloseAll();
		player->Run(0.3f);
	}
}

// What is told of an enemy.
TEST_F(TextsFit, InBattles) {
	// The ids count up from 1 without a gap: the first one that has no name ends the loop.
	for (int id = 1; TextTable::Has(fmt::format("monster_name_{}", id)); ++id) {
		const std::string name = GameText::Get(fmt::format("monster_name_{}", id));
		GameObject& root = GameObject::Create("enemy");
		Signs::AddPanel(root, {.title = name + " · Lv 100", .element = 1, .weakness = 3}, 300, 0);
		LookAt(name, root);
		Destroy(root);
		player->Run(0.05f);
	}
}

TEST_F(TextsFit, InDetailsOfMonsters) {
	for (const auto& [id, monster] : GameServer::Catalogue().monsters) {
		GameObject& root = GameObject::Create("details");
		auto& panel = Prefab("ui/card_detail").Spawn<CardDetailPanel>(root, {});
		auto card = std::make_shared<Card>(id);
		// With the most boosts the numbers are at their longest.
		card->boosts = master::mostBoosts;
		panel.Show(card);
		LookAt(panel.nameLabel->Text(), root);
		Destroy(root);
		player->Run(0.05f);
	}
}

// All that may change at once, and boosts alone, which say more.
TEST_F(TextsFit, WhereMonstersGrow) {
	for (const auto& [id, monster] : GameServer::Catalogue().monsters) {
		Card before(id), after(id, monster.maxLevel, 1, master::mostBoosts);
		before.SetExp(after.Exp() / 2);
		// At level 1 the skill doesn't grow and the boosts speak alone; at its highest level the
		// skill's growth is shown with the rest.
		for (const int skill : {1, after.ActiveSkill().maxLevel}) {
			after.skillLevel = skill;
			GameObject& root = GameObject::Create("growth");
			Prefab("cards/power_up").Spawn<PowerUpResultPanel>(root, {}).Preview(before, after);
			LookAt(before.Name(), root);
			Destroy(root);
			player->Run(0.05f);
		}
	}
}

// The narrator's plate has room for it, beside the button that leaves the lessons, too.
TEST_F(TextsFit, OnTheGuidesPlate) {
	const auto lessons = ReadTextFile(ResourceFolder() / "texts/en/lessons.txt");
	for (const std::string& line : master::ReadLines(lessons.value_or(""))) {
		const std::string key = line.substr(0, line.find('\t'));
		// Texts of a rule stand on the plate, those of a message box don't. With "x" and "x_text",
		// the text is shown here and "x" is skipped as its title. With "y_title" and "y_text" but
		// no "y", both are skipped: they are tried in the message boxes. A key that stands alone
		// is shown.
		const bool isOfRule = key.ends_with("_text") && TextTable::Has(key.substr(0, key.rfind('_')));
		const bool isOfBox = key.ends_with("_title") || (key.ends_with("_text") && !isOfRule);
		if (isOfBox || TextTable::Has(key + "_text")) continue;
		std::string text = GameText::Get(key);
		Narrator::ReadCountPrefix(text);
		GameObject& root = GameObject::Create("guide");
		if (key.starts_with("guide_"))
			Narrator::Show(root, Narrator::high, 0, std::move(text), [] {});
		else
			Narrator::Show(root, Narrator::inBattle, 0, std::move(text));
		player->Run(0.05f);
		LookAt(key, root);
		const Bounds plate = root.GetInTree<BoxCollider>().front()->WorldBounds();
		for (const auto& [label, box] : Page(root).labels) {
			constexpr float margin = 5;
			// How far the text reaches from the middle of the plate, to whichever side is farther.
			// On a plate 400 wide it may reach 200 - 5 = 195 to the left or right.
			const Vec2 off =
				glm::max(glm::abs(box.low - Vec2(plate.centre)), glm::abs(box.high - Vec2(plate.centre)));
			if (glm::any(glm::greaterThan(off, Vec2(plate.size) / 2.0f - margin)))
				faults.insert(fmt::format("{}: '{}' leaves the plate", key, label->Text()));
		}
		Destroy(root);
	}
}

// Who waits there, whom he knows by name, and all that the floor asks for.
TEST_F(TextsFit, OnEachFloor) {
	GameObject& root = GameObject::Create("floors");
	GameServer::Player().campaign = true; // both prices stand there
	for (const auto& [id, floor] : GameWorld(server.settings.world).floors) {
		// Only this floor's boss counts as seen, so the row can give its name.
		GameServer::Player().seenKinds = {floor.boss};
		auto record = std::make_shared<FloorRecord>();
		record->floor = std::make_shared<Floor>(Floor{floor});
		auto& row = Prefab("row/floor").Spawn<FloorRow>(root);
		row.Show(record);
		LookAt(std::to_string(id), row.Object());
		Destroy(row.Object());
		player->Run(0.05f);
	}
	Destroy(root);
}

// They are whole, and large enough to be read in passing.
TEST_F(TextsFit, InNoticesThatPass) {
	std::vector<std::string> notices;
	constexpr int achievements = 38;
	for (int number = 0; number < achievements; ++number)
		notices.push_back(GameText::Format("achievement_done", {{"name", AchievementNews::NameOf(number)}}));
	const std::string strike = GameText::FormatCount(100'000'000, "board_2");
	notices.push_back(GameText::Format("achievement_record", {{"what", strike}}));
	for (const char* key : {"news_friend", "news_request", "news_gift"})
		notices.push_back(GameText::Get(key));
	// The same notice is shown in the banner and in the toast, so at least two labels must carry
	// it. Without that count, a notice that didn't appear at all would pass.
	for (const std::string& notice : notices) {
		HeaderBanner::Show("star", notice);
		PopupToast::Show(notice);
		player->Run(0.9f);
		int shown = 0;
		for (const Renderer* renderer : player->engine.world.renderers) {
			const auto* label = renderer->Object().Get<TextLabel>();
			if (!label || label->Text() != notice) continue;
			++shown;
			constexpr float readable = 0.8f;
			// A long text may be made smaller to fit, but not below 0.8 of its size.
			if (label->Object().LocalScale().x < readable) faults.insert("too small: " + notice);
			if (label->Mesh().text != notice) faults.insert("cut: " + notice);
		}
		EXPECT_GE(shown, 2);
	}
}
