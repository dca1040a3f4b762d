/*
 * Checks the rules for teams on both sides. One test sends raw requests to the server and compares
 * result codes; the others play the real client by touch, changing teams on their way through the
 * screens and comparing the profile with a copy of the uids taken earlier. A team is a list of
 * five uids with the leader first, and 0 stands for an empty place. Faults are planted on the
 * server just before the request they should hit, to show that a refused change is undone or kept
 * for another try, and that a repeated request is paid for once.
 */
#include "game/net/game_server.h"
#include "game/ui/framework/grid_list_screen.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/game_main.h"
#include "game/ui/prepare_team.h"
#include "tests/net/test_server.h"
#include "tests/road/somebody.h"
#include "tests/temporary_folder.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

// Returns a copy, so a list taken at the start of a test still holds the old team after changes.
std::vector<int> Team(int index) { return GameServer::Player().profile->teams[index].Uids(); }

// Puts the decks into the flat form that a save request takes: five teams of five places, always
// 25 numbers. {{7, 8}} becomes 7, 8, 0, 0, 0 and then twenty zeros. A deck longer than five would
// be cut.
std::vector<int> AllTeams(const std::vector<std::vector<int>>& decks) {
	std::vector<int> uids;
	for (int i = 0; i < 5; ++i) {
		std::vector<int> deck = i < int(decks.size()) ? decks[i] : std::vector<int>();
		deck.resize(5);
		uids.insert(uids.end(), deck.begin(), deck.end());
	}
	return uids;
}

} // namespace

TEST(TeamRules, LetOnlyTeamsBeSavedThatCanFight) {
	TestServer server;
	server.settings.richCards = 60;
	// The setting is changed before the restart, and the client logs in after it.
	server.Restart();
	RawClient rich(server->Address(), "rich");
	const GameJSON::NewLogin login = rich.Login();
	std::vector<std::pair<int, int>> byCost; // cost, uid
	for (const std::string& line : *login.cards) {
		GameJSON::CardRecord card;
		ASSERT_TRUE(ReadLine(line, card));
		byCost.emplace_back(server->game.world.monsters.at(card.monster).cost, card.uid);
	}
	// Dearest first, so the front gives a team over the cost limit and the back gives two cards
	// that fit together.
	std::ranges::sort(byCost, std::greater());
	std::vector<int> dear;
	for (int i = 0; i < 5; ++i) dear.push_back(byCost[i].second);
	const int cheap = byCost.back().second, other = byCost[byCost.size() - 2].second;

	const auto save = [](RawClient& client, const std::vector<std::vector<int>>& decks) {
		return client.Ask(request::TeamSave{"", 0, AllTeams(decks)}).code;
	};
	// The order counts: the two accepted teams come first, and the refusals after them must leave
	// the second one saved. Code 1 is success, 7 a refusal.
	const struct {
		const char* what;
		std::vector<std::vector<int>> decks;
		int code;
	} cases[] = {{"one alone", {{cheap}}, 1}, {"in several teams", {{cheap, other}, {other, cheap}}, 1},
		{"no leader", {{0, cheap}}, 7}, {"one twice", {{cheap, cheap}}, 7}, {"too dear", {dear}, 7},
		{"a stranger's", {{999'999}}, 7}, {"nobody at all", {}, 7}};
	for (const auto& [what, decks, code] : cases) EXPECT_EQ(save(rich, decks), code) << what;
	// The cheap card can't be sold because it stands in the last team that was accepted.
	EXPECT_EQ(rich.Ask(request::CardSell{"", {cheap}}).code, 7) << "refusals left it in its teams";

	server.settings.richCards = 0;
	server.Restart();
	RawClient poor(server->Address(), "poor");
	const std::vector<int> first = poor.Login().teams->decks[0];
	EXPECT_EQ(save(poor, {first, {first[0]}}), 7) << "the second team isn't open yet";

	request::FloorEnter enter{.floor = 101, .cards = first};
	// Neither he himself nor a uid that nobody has may help. The rich player, who logged in before
	// the restart, may.
	for (const int nobody : {std::stoi(poor.uid), 999'999}) {
		enter.helper = nobody;
		EXPECT_EQ(poor.Ask(enter).code, 7) << nobody;
	}
	enter.helper = std::stoi(rich.uid);
	EXPECT_EQ(poor.Ask(enter).code, 1);
	// The first deck already has five cards, so one more makes six, and that gives a code of its
	// own.
	enter.cards.push_back(first[0]);
	EXPECT_EQ(poor.Ask(enter).code, 19) << "six are too many";
}

// The player is made by Begin and not by the fixture, so each test has to call it before any other
// helper. He is declared last and so goes before the server and the folder he uses.
class Teams : public testing::Test {
protected:
	void Begin() {
		player.emplace(data.path, server->Address());
		ASSERT_TRUE(player->Plays([&] { return player->Screen() == ScreenId::AreaMap; })) << player->Dialog();
	}
	// Some more monsters of level 15; their uids count from 100.
	void Grow(int level, const std::vector<int>& monsters) {
		Json state = server.ReadPlayer();
		// The table starts with level 1 at index 0, hence the minus one.
		state["exp"] = master::PlayerLevels()[level - 1];
		for (int uid = 100; const int monster : monsters) {
			// Starts from a copy of the first card, so that the fields not set here have values
			// the server knows.
			Json card = state["cards"][0];
			card["uid"] = uid++;
			card["monster"] = monster;
			card["level"] = 15;
			state["cards"].push_back(card);
		}
		server.WritePlayer(state);
		// The running client doesn't notice the written state; it has to load it by starting
		// again.
		GameMain::RestartGame();
		player->Run(1);
		ASSERT_TRUE(player->Plays([&] { return player->Screen() == ScreenId::AreaMap; })) << player->Dialog();
	}
	void Touch(std::string_view what) {
		player->Run(0.6f);
		EXPECT_TRUE(player->Tap(what)) << what << " on " << player->Screen() << player->Dialog();
	}
	// Finds the card by uid, since its place in the list depends on the order. A card without a
	// cell on the current screen fails the test instead of being passed over.
	void TouchCard(int uid) {
		player->Run(0.6f);
		for (const CardCell* cell : dynamic_cast<GridListScreen&>(*ScreenManager::CurrentScreen()).Cells()) {
			if (!cell->Data().card || cell->Data().card->uid != uid) continue;
			const Vec3 middle = cell->Object().Get<BoxCollider>()->WorldBounds().centre;
			return player->Tap(Vec2(middle.x, -middle.y));
		}
		ADD_FAILURE() << uid << " is not in view";
	}
	void TakeOut() {
		Touch("Take out");
		player->Run(0.4f); // until the question answers
		Touch("Yes");
	}
	// A failed wait leaves only this helper; the calling test still runs on.
	void Leads(std::string_view what, int screen) {
		Touch(what);
		ASSERT_TRUE(player->Reaches(screen)) << what << player->Screen() << player->Dialog();
	}

	TestServer server;
	TemporaryFolder data;
	std::optional<Somebody> player;
};

TEST_F(Teams, SayWithHowManyHitPointsTheyFight) {
	Begin();
	// Whom the wyrm leads has half as many more, if it is a dragon.
	const auto wyrm = std::make_shared<Card>(38), beast = std::make_shared<Card>(1);
	// The bonus is half of the wyrm's own points. The beast is no dragon and adds only its plain
	// value, so the order of the two decides the sum.
	const int plain = wyrm->Stat1() + beast->Stat1(), raised = plain + wyrm->Stat1() / 2;
	EXPECT_EQ(HitPointsInBattle({{beast, wyrm}}), plain);
	EXPECT_EQ(HitPointsInBattle({{wyrm, beast}}), raised);
	// The helper's leader adds its hit points in both cases. Its bonus for dragons counts only if
	// the helper is a friend.
	const auto withHelper = [&](int kind) {
		const GameJSON::FriendRecord helper{.uid = 5, .leader = {.uid = 12, .monster = 38}, .kind = kind};
		return HitPointsInBattle({{beast}}, std::make_shared<RemotePlayerRecord>(helper));
	};
	EXPECT_EQ(withHelper(RemotePlayerRecord::Stranger), plain);
	EXPECT_EQ(withHelper(RemotePlayerRecord::Friend), raised);
}

TEST_F(Teams, AreChangedByTouchAndWin) {
	Begin();
	const std::vector<int> old = Team(0);

	// From the map: the last member goes.
	Leads("menu 2", ScreenId::Team);
	Touch("Lv 10");
	player->Run(0.6f);
	EXPECT_NE(player->Dialog().find("level 10"), std::string::npos) << player->Dialog();
	Touch("OK");
	Touch("?");
	player->Run(0.6f);
	player->Back(); // closes only that
	Leads("place 2", ScreenId::MemberPick);
	player->Run(0.6f);
	player->Tap(Vec2(284, 779)); // the fifth after all
	TakeOut();
	ASSERT_TRUE(player->Reaches(ScreenId::Team));
	EXPECT_THAT(Team(0), ElementsAre(old[0], old[1], old[2], old[3], 0));
	player->Back();
	ASSERT_TRUE(player->Reaches(ScreenId::AreaMap));

	// On the way into a floor: he comes back as the leader, and the old one follows him.
	ASSERT_TRUE(player->Plays([&] { return player->Screen() == ScreenId::TeamConfirm; })) << player->Dialog();
	ASSERT_TRUE(player->Reaches(ScreenId::TeamConfirm));
	Leads("Teams", ScreenId::Team);
	Leads("place 1", ScreenId::MemberPick);
	// Takes the place of the old leader, who is then in no place of this team until the edit
	// below.
	TouchCard(old[4]);
	Leads("Choose", ScreenId::Team);
	Leads("Edit team", ScreenId::TeamEdit);
	TouchCard(old[1]);
	player->Run(0.6f);
	player->Back();
	Leads("Don't save", ScreenId::Team);
	EXPECT_EQ(Team(0)[1], old[1]);
	Leads("Edit team", ScreenId::TeamEdit);
	// Taking out the second member frees that place, and the old leader fills it because it is the
	// first empty one.
	TouchCard(old[1]);
	TouchCard(old[0]);
	player->Run(0.6f);
	player->Back();
	player->Run(0.6f);
	player->Back(); // out of the question: he goes on where he was
	// Out and in again: the third place is then the first empty one, so the card returns to where
	// it was. It also shows that the list takes touches after the question is closed.
	TouchCard(old[2]);
	TouchCard(old[2]);
	EXPECT_EQ(player->Screen(), int(ScreenId::TeamEdit));
	// The saved team is still the one from before the edit, as nothing has been sent yet.
	EXPECT_THAT(Team(0), ElementsAre(old[4], old[1], old[2], old[3], 0));
	Leads("Save", ScreenId::Team);
	player->Back();
	ASSERT_TRUE(player->Reaches(ScreenId::TeamConfirm)) << player->Screen();
	EXPECT_THAT(Team(0), ElementsAre(old[4], old[0], old[2], old[3], 0));
	ASSERT_TRUE(player->Plays([&] { return player->IsHomeWithAVictory(); })) << player->Dialog();
}

TEST_F(Teams, GrowWithTheLevel) {
	Begin();
	const std::vector<int> old = Team(0);
	Grow(10, {53, 52, 56}); // a second team, and a cost of 30

	Leads("menu 2", ScreenId::Team);
	player->Run(0.6f);
	// The tabs for the teams are touched by position.
	player->Tap(Vec2(196, 209)); // the second team
	Leads("Edit team", ScreenId::TeamEdit);
	TouchCard(102);
	EXPECT_NE(player->Dialog().find("no fighter"), std::string::npos) << player->Dialog();
	Touch("No");
	// This card costs 18, which leaves 12 of the 30. The next one costs more than that, so it is
	// refused, and the message names the card that uses up the most.
	TouchCard(100);
	TouchCard(101);
	const std::string dear = GameServer::Player().profile->cards.GetCard(100)->Name();
	EXPECT_NE(player->Dialog().find("cost: " + dear), std::string::npos) << player->Dialog();
	Touch("OK");
	TouchCard(100); // out again
	TouchCard(old[2]);
	TouchCard(old[0]);
	Leads("Save", ScreenId::Team);
	// Cards of the first team may stand in the second as well, and the first must stay as it was.
	EXPECT_THAT(Team(1), ElementsAre(old[2], old[0], 0, 0, 0));
	EXPECT_EQ(Team(0), old);
	EXPECT_EQ(GameServer::Player().TeamIndex(), 1);
	player->Tap(Vec2(72, 209)); // the first team
	player->Back();
	// Choosing a team is enough to change the leader that others see; the wait is there because it
	// happens some time after leaving the screen.
	const auto leads = [&] { return GameServer::Player().profile->leaderUid == old[0]; };
	EXPECT_TRUE(player->Until(leads)) << "without a battle";
	Leads("menu 2", ScreenId::Team);

	// Who goes makes room for who comes: 15 - 3 + 18 is just enough, and then there is none left.
	Leads("place 5", ScreenId::MemberPick);
	TouchCard(100);
	Leads("Choose", ScreenId::Team);
	EXPECT_EQ(GameServer::Player().ActiveTeam().TotalCost(), 30);
	Leads("place 1", ScreenId::MemberPick);
	TouchCard(old[2]); // changes places with the leader
	Leads("Choose", ScreenId::Team);
	EXPECT_THAT(Team(0), ElementsAre(old[2], old[1], old[0], old[3], 100));
	Leads("place 4", ScreenId::MemberPick);
	// The fourth member would free too little for this card, so the team must stay at 30 and the
	// choice stay open.
	TouchCard(101);
	player->Run(0.6f);
	EXPECT_NE(player->Dialog().find("30 is the limit"), std::string::npos) << player->Dialog();
	Touch("OK");
	EXPECT_EQ(player->Screen(), int(ScreenId::MemberPick));
	EXPECT_THAT(Team(0), ElementsAre(old[2], old[1], old[0], old[3], 100));
}

// One with several skills, and three who have another one together.
TEST_F(Teams, BringAllTheirSkillsIntoBattle) {
	Begin();
	const std::vector<int> old = Team(0);
	Grow(20, {55, 2, 5, 8});
	Leads("menu 2", ScreenId::Team);
	Leads("Edit team", ScreenId::TeamEdit);
	// The old ones go first, which empties all five places; the new ones then fill them in the
	// order of the touches.
	for (const int uid : old) TouchCard(uid);
	for (const int uid : {100, 101, 102, 103}) TouchCard(uid);
	Leads("Save", ScreenId::Team);
	EXPECT_THAT(Team(0), ElementsAre(100, 101, 102, 103, 0));

	player->Back();
	ASSERT_TRUE(player->Plays([&] { return player->FreeBattle() != nullptr; })) << player->Dialog();
	const auto& members = player->FreeBattle()->rules.members;
	EXPECT_EQ(members[0]->skillSet.size(), 2u);
	// All are charged before the question is put, since the shared skill needs its three members
	// ready together.
	for (const auto& member : members) member->FillCharge();
	EXPECT_TRUE(members[1]->ChooseCombineSkill());
	EXPECT_EQ(members[1]->combineMembers.size(), 3u);
	ASSERT_TRUE(player->Plays([&] { return player->Screen() == ScreenId::FloorResult; })) << player->Dialog();
}

// The answer gets lost, he goes back, and starts once more.
TEST_F(Teams, PayTheirWayOnce) {
	Begin();
	ASSERT_TRUE(player->Plays([&] { return player->Screen() == ScreenId::TeamConfirm; })) << player->Dialog();
	ASSERT_TRUE(player->Reaches(ScreenId::TeamConfirm));
	const int stamina = GameServer::Player().profile->user.stamina;
	server->faults.Add({.kind = Fault::Drop, .path = "floor/enter", .times = 2});
	Touch("Start");
	ASSERT_TRUE(player->Until([&] { return !player->Dialog().empty(); }));
	Touch("Back");
	ASSERT_TRUE(player->Reaches(ScreenId::TeamConfirm)) << player->Dialog();
	// Removes what may be left of the planted fault, so the second start gets its answer.
	server->faults.Clear();
	Touch("Start");
	ASSERT_TRUE(player->Plays([&] { return player->FreeBattle() != nullptr; })) << player->Dialog();
	// One entry costs 3. A drop of 6 would mean that the lost try was paid as well.
	EXPECT_EQ(GameServer::Player().profile->user.stamina, stamina - 3);
}

TEST_F(Teams, AskBeforeAChangeIsLeftBehind) {
	Begin();
	const std::vector<int> old = Team(0);
	const auto changeThenLeave = [&] {
		Leads("menu 2", ScreenId::Team);
		Leads("Edit team", ScreenId::TeamEdit);
		TouchCard(old[4]);
		Touch("menu 1");
	};
	changeThenLeave();
	Leads("Don't save", ScreenId::AreaMap);
	EXPECT_EQ(Team(0), old);
	changeThenLeave();
	// Planted after the question has come up, so it hits the save that follows. The next save has
	// to go through, with the change still there in the editor.
	server->faults.Add({.kind = Fault::Code, .path = "team/save", .code = ResultCode::Refused});
	Touch("Save");
	ASSERT_TRUE(player->Until([&] { return player->Dialog().find("Not saved") != std::string::npos; }));
	Leads("OK", ScreenId::TeamEdit);
	Touch("menu 1");
	Leads("Save", ScreenId::AreaMap);
	EXPECT_EQ(GameServer::Player().profile->savedTeams.decks[0], Team(0));
	EXPECT_EQ(Team(0)[4], 0);

	Leads("menu 2", ScreenId::Team);
	Leads("place 1", ScreenId::MemberPick);
	TakeOut();
	ASSERT_TRUE(player->Reaches(ScreenId::Team));
	Touch("OK");
	Touch("menu 1");
	Leads("No", ScreenId::Team);
	Touch("menu 1");
	Leads("Yes", ScreenId::AreaMap);
	// The team without a leader was never saved, so leaving brings the old leader back.
	EXPECT_EQ(Team(0)[0], old[0]);
}

TEST_F(Teams, StayAsTheyWereWhenAChangeFails) {
	Begin();
	const std::vector<int> old = Team(0);
	Leads("menu 2", ScreenId::Team);

	// Without a leader nothing is sent, and nothing is kept.
	Leads("place 1", ScreenId::MemberPick);
	TakeOut();
	ASSERT_TRUE(player->Reaches(ScreenId::Team));
	Touch("OK");
	player->Run(0.6f);
	player->Back();
	Touch("Yes");
	ASSERT_TRUE(player->Reaches(ScreenId::AreaMap));
	EXPECT_EQ(Team(0), old);

	// The server refuses.
	server->faults.Add({.kind = Fault::Code, .path = "team/save", .code = ResultCode::Refused});
	Leads("menu 2", ScreenId::Team);
	Leads("place 5", ScreenId::MemberPick);
	TakeOut();
	ASSERT_TRUE(player->Until([&] { return player->Dialog().find("OK") != std::string::npos; }));
	Touch("OK");
	ASSERT_TRUE(player->Reaches(ScreenId::MemberPick));
	EXPECT_EQ(Team(0), old);

	// The answer gets lost, and he asks again.
	server->faults.Add({.kind = Fault::Drop, .path = "team/save", .times = 2});
	TakeOut();
	ASSERT_TRUE(player->Until([&] { return player->Dialog().find("Back") != std::string::npos; }));
	Touch("Back");
	ASSERT_TRUE(player->Reaches(ScreenId::MemberPick)) << player->Screen() << player->Dialog();
	TakeOut();
	// Plays on instead of just waiting, so that anything that comes up on the way is answered.
	// Asking twice for the same change must end in one team with an empty fifth place.
	ASSERT_TRUE(player->Plays([&] { return player->Screen() == ScreenId::Team; })) << player->Dialog();
	EXPECT_THAT(Team(0), ElementsAre(old[0], old[1], old[2], old[3], 0));
}
