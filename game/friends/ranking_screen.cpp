/*
 * Fills the ranking list either with the friends, ordered by progress or by another chosen value,
 * or with the players that the server names. Friends come from RankingManager through ShowRows;
 * the others come through AskForAll, whose answer ShowAll turns into rows. Both build their rows
 * with ToRow and set showsAll, which decides whether a redraw may touch the list and what a touch
 * on a row does. The chosen kind lives in LocalSettings and must be stored there before ShowRows,
 * which reads it back.
 */
#include "game/friends/ranking_screen.h"

#include "game/core/common.h"
#include "game/core/game_text.h"
#include "game/core/local_settings.h"
#include "game/friends/friend_flow.h"
#include "game/friends/local_data_store.h"
#include "game/friends/rank_swap_view.h"
#include "game/ui/framework/screen_manager.h"
#include "game/ui/requests.h"
#include "game/ui/scenery.h"
#include "game/ui/sound/sound_manager.h"
#include "game/ui/widgets/choice_menu.h"
#include "game/ui/widgets/popup_menu.h"

#include <algorithm>
#include <array>
#include <fmt/format.h>

namespace {

// The menu offers them in this order, and the first stands in for a stored number that is none of
// them. The enum's numbers also go into text keys: Level asks for ranking_kind_10.
constexpr std::array kinds{RankingScreen::Progress, RankingScreen::HitPoints, RankingScreen::Attack,
	RankingScreen::Recovery, RankingScreen::Level};

// Makes a passing card from the few numbers of the record, so that it can be asked for its stats.
// The exp is worked out from the level to keep the two in step.
CardPtr ToLeader(const KZRankingRecord& record) {
	return std::make_shared<Card>(GameJSON::CardRecord{.uid = 1,
		.monster = record.monster,
		.exp = Monster(record.monster).ExpForLevel(record.cardLevel),
		.level = record.cardLevel,
		.skill = record.skill});
}

int ValueOf(const KZRankingRecord& record, RankingScreen::Kind kind) {
	switch (kind) {
	case RankingScreen::HitPoints: return ToLeader(record)->Stat1();
	case RankingScreen::Attack: return ToLeader(record)->Stat2();
	case RankingScreen::Recovery: return ToLeader(record)->Stat3();
	case RankingScreen::Level: return record.level;
	default: return record.score;
	}
}

std::string NameOf(RankingScreen::Kind kind) {
	return GameText::Get(fmt::format("ranking_kind_{}", int(kind)));
}

} // namespace

RankingScreen::Kind RankingScreen::SelectedKind() {
	const auto kind = Kind(LocalSettings::Instance().rankingKind.Get());
	return std::ranges::count(kinds, kind) ? kind : kinds.front();
}

bool RankingScreen::Prepare() {
	const bool ready = MenuListScreen::Prepare();
	// On the first call hints is still empty, as FillRest comes after it; that is why ShowRows
	// tests it.
	ShowRows(0);
	const std::size_t count = RankingManager::Instance().SortedRecords().size();
	hints = FillRest(Object(), "ranking_hints", listRect, count);
	return ready;
}

void RankingScreen::OnEnter() {
	Own(EventHub::pictureDownloaded.Connect([redraw = Redrawing()](auto&&...) { redraw(); }));
	LocalDataStore::Instance().DownloadStalePictures();
}

void RankingScreen::OnShown() {
	// With another kind on show the climb is not taken, but left with the manager for a later
	// visit.
	if (SelectedKind() != Progress) return;
	const auto climb = RankingManager::Instance().TakeClimb();
	if (!climb) return;
	const auto& [oldRank, newRank, self, overtaken] = *climb;
	RankSwapView::Show(
		Object(), *ToRow(self, oldRank, Progress), *ToRow(overtaken, newRank, Progress), oldRank, newRank);
}

// In place; the list of all players has nothing that changes.
Fn RankingScreen::Redrawing() {
	// It may run late, when a picture has arrived, so it holds a Ref and does nothing once the
	// screen has gone.
	return [self = Ref(this)] {
		if (self && !self->showsAll) self->ShowRows(self->ScrollPosition());
	};
}

void RankingScreen::ShowRows(float position) {
	const Kind kind = SelectedKind();
	showsAll = false;
	if (hints) hints->SetActive(true);
	SetHeader(true, NameOf(kind), [this] { ShowKindMenu(); });
	infoBar->SetText(GameText::Format("ranking_gifts", {{"count", RankingManager::Instance().cheerCount}}));
	// A copy, so that sorting by another kind leaves the manager's own order alone.
	std::vector<KZRankingRecord> records = RankingManager::Instance().SortedRecords();
	if (kind != Progress) {
		// Stable, so friends with equal values stay in the order of progress: of two leaders with
		// 500 each, that of the friend who is further on comes first. They still get different
		// ranks.
		std::ranges::stable_sort(
			records, std::greater(), [kind](const KZRankingRecord& record) { return ValueOf(record, kind); });
	}
	std::vector<RowPointer> rows;
	for (const KZRankingRecord& record : records) rows.push_back(ToRow(record, int(rows.size()) + 1, kind));
	BuildList(std::move(rows), position);
}

void RankingScreen::AskForAll() {
	// done carries no data, so the answer travels in this shared object: keep fills it before
	// calling done, and show reads it.
	const auto ranking = std::make_shared<GameJSON::RankingData>();
	const auto ask = [ranking](GameServer::Done done, GameServer::Failed failed) {
		const auto keep = [=](const GameJSON::RankingData& answer) {
			*ranking = answer;
			done();
		};
		GameServer::GetRanking(keep, failed);
	};
	const auto show = [ranking, self = Ref<RankingScreen>(this)] {
		if (self) self->ShowAll(*ranking);
	};
	SendAwaited(ask, show, [](int code) { TellRefusal(code, "friends_refused", {}); });
}

void RankingScreen::ShowAll(const GameJSON::RankingData& ranking) {
	showsAll = true;
	hints->SetActive(false);
	SetHeader(true, GameText::Format("ranking_place", {{"place", ranking.place}, {"count", ranking.players}}),
		[this] { ShowKindMenu(); });
	std::vector<KZRankingRecord> records = ReadRanking(ranking.entries);
	std::ranges::stable_sort(records, std::greater(), &KZRankingRecord::score);
	std::vector<RowPointer> rows;
	for (const KZRankingRecord& record : records) {
		// He may stand far below the others: as the 101st row with place 4200 he shows 4200, not
		// 101. The others are simply counted.
		const int rank = record.IsSelf() ? ranking.place : int(rows.size()) + 1;
		auto row = ToRow(record, rank, Progress);
		row->button.clear();
		rows.push_back(std::move(row));
	}
	BuildList(std::move(rows), 0);
}

std::shared_ptr<PersonRecord> RankingScreen::ToRow(const KZRankingRecord& record, int rank, Kind kind) {
	auto row = std::make_shared<PersonRecord>();
	row->rank = std::to_string(rank);
	row->userId = record.userId;
	row->leader = ToLeader(record);
	row->text = record.DisplayName();
	row->isOwn = record.IsSelf();
	row->about = GameText::Format("ranking_way", {{"name", GameText::Get(record.stageName)}});
	const int value = ValueOf(record, kind);
	row->note = kind == Progress ? GameText::FormatCount(value, "ranking_floor")
								 : GameText::Format(fmt::format("ranking_value_{}", int(kind)),
									   {{"count", Common::FormatNumber(value)}});
	if (row->isOwn) return row;
	RankingManager& ranking = RankingManager::Instance();
	// Only a list of today knows about gifts. With an older one the button stays on and reads
	// ranking_cheer, even where cheered is still set.
	row->isButtonOff = ranking.IsOfToday() && !ranking.CanCheer(record.userId);
	row->button = GameText::Get(ranking.IsOfToday() && record.cheered ? "ranking_cheered" : "ranking_cheer");
	row->onButton = [this, user = record.userId, name = row->text] {
		SoundManager::Se().Play(SoundId::Confirm);
		FriendFlow::SendGift(user, name, Redrawing());
	};
	return row;
}

void RankingScreen::ShowKindMenu() {
	std::vector<TimedAction> entries;
	for (const Kind kind : kinds) {
		const auto choose = [this, kind] {
			LocalSettings::Instance().rankingKind = kind;
			ShowRows(0);
		};
		entries.push_back({NameOf(kind), choose, !showsAll && kind == SelectedKind()});
	}
	entries.push_back({GameText::Get("ranking_all"), [this] { AskForAll(); }, showsAll});
	SoundManager::Se().Play(SoundId::Confirm);
	ChoiceMenu::Show(std::move(entries));
}

void RankingScreen::OnListItemSelected(MenuRow& row) {
	// The cast holds because ToRow makes each row of this list, and stoi can read the rank because
	// ToRow wrote it with to_string.
	const auto& person = static_cast<const PersonRecord&>(*row.Record());
	const int userId = person.userId, rank = std::stoi(person.rank);
	if (person.isOwn) {
		SoundManager::Se().Play(SoundId::Confirm);
		return PopupMenu::Show({person.text, rank, userId}, person.leader, {});
	}
	for (const RemotePlayerPtr& player : GameServer::Player().friends) {
		if (player->userId != userId) continue;
		SoundManager::Se().Play(SoundId::Confirm);
		return FriendFlow::ShowMenu(player, rank, Redrawing());
	}
	// In the friends' ranking, a row whose user is not among the player's friends does nothing;
	// from the list of all players he is looked up by his number.
	if (!showsAll) return;
	SoundManager::Se().Play(SoundId::Confirm);
	FriendFlow::Search(userId);
}

void BuildRankingScreen(GameObject& root) {
	auto& screen = root.Add<RankingScreen>();
	screen.titleKey = "screen_180002";
	screen.backScreen = ScreenId::OtherMenu;
	screen.usesInfoBar = true;
	screen.rowPrefab = "row/person";
	screen.SetListRect(15, 260, 625, 575);
	AddBackground(root, 4);
}
