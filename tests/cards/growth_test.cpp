#include "game/core/game_text.h"
#include "game/net/game_server.h"
#include "game/road/prepare_battle.h"
#include "game/ui/framework/grid_list_screen.h"
#include "tests/battle/average_player.h"
#include "tests/road/screen_walk.h"

namespace {

const OwnPlayerRecord& Me() { return *GameServer::Player().profile; }
const TeamCards& Team() { return GameServer::Player().ActiveTeam(); }

// Small ones do it for little.
bool CanEvolveCheaply(const Card& card) {
	return !card.IsInUse() && card.HasEvolveMaterials() && card.EvolveValue() <= Me().user.coins / 4;
}

// A new player who doesn't open his card box before he has to.
class Growth : public ScreenWalk {
protected:
	// Touches it until that has happened. What explains a new screen is read and put away first.
	void Touch(std::string_view button, const std::function<bool()>& happens) {
		if (HasFailure()) return;
		const bool hasHappened = player->Until([&] {
			if (happens()) return true;
			Settle();
			if (!happens() && (player->Dialog().empty() || !player->Tap("OK"))) player->Tap(button);
			return happens();
		});
		EXPECT_TRUE(hasHappened) << button << " on " << player->Screen() << player->Dialog();
	}
	void GoTo(std::string_view button, int screen) {
		Touch(button, [&] { return player->Screen() == screen; });
		if (!HasFailure()) Reach(screen);
	}
	bool IsAsked(const char* key) { return player->Dialog().find(GameText::Get(key)) != std::string::npos; }

	// Lists show a few rows at a time.
	void ScrollTo(const std::string& row) {
		constexpr float top = 190, end = 740;
		Settle();
		for (int notch = 0; notch < 30; ++notch) {
			if (!player->Dialog().empty()) player->Tap("OK"); // a new stage is announced
			float way = -1;                                   // down, where those are that have no row yet
			for (const TextLabel* label : ScreenManager::CurrentScreen()->Object().GetInTree<TextLabel>()) {
				if (label->Text() != row || !label->Object().IsActiveInTree()) continue;
				const float y = -label->Object().Position().y;
				if (y > top && y < end) return;
				way = y < top ? 1 : -1;
			}
			player->Press({320, 500});
			player->Run(0.1f);
			player->Drag({320, 500 + 150 * way});
			player->Run(0.1f);
			player->Release({320, 500 + 150 * way});
			player->Run(1);
		}
	}

	// Into the floor with the team as it is and the weakest who offers to help. True: won.
	bool Fight(int id) {
		server.clock.now += 3600; // for the stamina
		const FloorPtr floor = GameServer::Catalogue().floors.at(id);
		EXPECT_TRUE(player->Plays([&] { return player->Screen() == ScreenId::FloorList; }));
		ScrollTo(floor->GetStage()->Name());
		GoTo(floor->GetStage()->Name(), ScreenId::FloorSelect);
		ScrollTo(floor->Name());
		GoTo(floor->Name(), ScreenId::SupportSelect);
		const auto& helpers = GameServer::Player().helpers;
		const auto weakest = std::ranges::min_element(
			helpers, {}, [](const RemotePlayerPtr& helper) { return helper->FeaturedCard()->Level(); });
		Touch((*weakest)->name, [&] { return player->Dialog().find("Choose") != std::string::npos; });
		GoTo("Choose", ScreenId::TeamConfirm);
		Touch("Start", [] { return ScreenManager::IsChanging(); });
		if (HasFailure()) return false;

		// The same luck each time: the game throws the gems, and the player doesn't see every move.
		player->Until([&] {
			BattleLuck() = player->random = Random(luck);
			return BattleScene::Current() != nullptr;
		});
		EXPECT_TRUE(player->Plays([&] { return player->FreeBattle() != nullptr; })) << player->Dialog();
		fought.emplace(player->FreeBattle()->setup);
		const auto givesUp = [&] {
			return IsAsked("continue_offer_title") && (!paysToGoOn || Victories() <= noHope);
		};
		EXPECT_TRUE(player->Plays([&] { return !BattleScene::Current() || givesUp(); })) << "it never ends";
		const bool isWon = !BattleScene::Current();
		if (!isWon) Press({"Give up"});
		if (IsAsked("retreat_title")) Press({"Give up"});
		if (!isWon) Press({"Map"});
		const auto isBack = [&] {
			return player->Screen() == ScreenId::AreaMap || IsAsked("draw_offer_title");
		};
		EXPECT_TRUE(player->Plays(isBack)) << player->Screen() << player->Dialog();
		if (IsAsked("draw_offer_title")) Press({"No"});
		Reach(ScreenId::AreaMap);
		return isWon;
	}
	// In how many of fifty battles like the last one an average player wins, without paying.
	int Victories() const {
		int count = 0;
		for (int luck = 1; luck <= 50; ++luck) count += FightAsAverage(*fought, luck).cleared;
		return count;
	}
	static constexpr int noHope = 2, likely = 30;

	// The cards in view that suit, in their order. Returns how many he touched.
	int TouchCards(int most, const std::function<bool(const Card&)>& suits) {
		constexpr float endOfList = 740; // what lies below is half hidden
		Settle();
		int count = 0;
		for (const CardCell* cell : dynamic_cast<GridListScreen&>(*ScreenManager::CurrentScreen()).Cells()) {
			if (count == most || !cell->Data().card || !suits(*cell->Data().card)) continue;
			const Vec3 middle = cell->Object().Get<BoxCollider>()->WorldBounds().centre;
			if (-middle.y > endOfList) break;
			player->Tap(Vec2(middle.x, -middle.y));
			++count;
		}
		return count;
	}
	void TouchCard(int uid) {
		EXPECT_EQ(TouchCards(1, [uid](const Card& card) { return card.uid == uid; }), 1) << uid;
	}
	void SortBy(const char* order) { // from the usual order; a list keeps it
		if (player->Tap("Sort: Level")) Press({order});
	}

	// Lets a spare monster evolve and take that place in the team.
	void EvolveInto(const char* place) {
		GoTo("menu 3", ScreenId::CardList);
		SortBy("Can evolve");
		int uid = 0;
		const auto choose = [&uid](const Card& card) { return CanEvolveCheaply(card) && (uid = card.uid); };
		ASSERT_EQ(TouchCards(1, choose), 1);
		GoTo("Evolve", ScreenId::Evolution);
		Press({"Evolve"});
		GoTo("Yes", ScreenId::EvolutionResult);
		GoTo("Monster box", ScreenId::CardList);
		GoTo("menu 2", ScreenId::Team);
		GoTo(place, ScreenId::MemberPick);
		TouchCard(uid);
		GoTo("Choose", ScreenId::Team);
	}
	// With the best that he doesn't fight with.
	void PowerUp(int uid) {
		GoTo("menu 3", ScreenId::CardList);
		Press({"Power up"});
		TouchCard(uid);
		Reach(ScreenId::PowerUp);
		GoTo("ui/card_cell", ScreenId::CardPick);
		SortBy("Experience");
		ASSERT_GT(TouchCards(5, [](const Card& card) { return !card.IsInUse(); }), 0);
		GoTo("Take these", ScreenId::PowerUp);
		Touch("Power up", [&] {
			if (player->Dialog().find("This uses up") != std::string::npos) player->Tap("Yes");
			return player->Screen() == ScreenId::PowerUpResult;
		});
		Reach(ScreenId::PowerUpResult);
		for (int i = 0; i < 2; ++i) player->Back(); // ends the show, then the counting
		GoTo("Monster box", ScreenId::CardList);
	}

	bool paysToGoOn = true; // when his team is down and there is hope
	std::optional<BattleSetup> fought;
	std::uint32_t luck = 1; // of the gems
};

} // namespace

TEST_F(Growth, WinsTheFloorThatWasLost) {
	Open(data.path);
	int tooHard = 101;
	while (Fight(tooHard)) ++tooHard;
	ASSERT_FALSE(HasFailure());
	ASSERT_LE(Victories(), noHope);

	// On floors that he knows he finds what it takes.
	for (const int known : {103, 105, 105, 105}) Fight(known);
	for (const char* place : {"place 4", "place 5"}) EvolveInto(place);
	const std::vector<int> team = Team().Uids();
	for (const int place : {3, 4, 1, 2, 0}) PowerUp(team[place]);
	player->Back();
	Reach(ScreenId::AreaMap);

	paysToGoOn = false;
	bool isWon = false;
	for (luck = 2; luck <= 4 && !isWon; ++luck) isWon = Fight(tooHard);
	EXPECT_TRUE(isWon) << "within three tries";
	EXPECT_GE(Victories(), likely);
}
