/*
 * Takes a run from its helpers through entry and retry to its failure or clear, and keeps enough
 * on disk to go on after a restart. One stored value tells whether a battle or an unacknowledged
 * clear is open. EnterFloor opens the battle; FloorFail closes it, and ClearFloor replaces it with
 * a kept clear that SendClear sends. That clear stays until the server accepts it or KeepAfter
 * gives it up, and EnterFloor settles it before a new run begins.
 */
#include "game/net/floors.h"

#include "game/core/common.h"
#include "game/core/game_constants.h"
#include "game/data/requests/floors.h"
#include "game/net/ask.h"
#include "game/net/cards.h"
#include "game/net/client_report.h"
#include "game/net/keyed_store.h"
#include "game/net/shop.h"
#include "platform/digest.h"

namespace GameServer {

// One value says which of them is open, so that they exclude each other on disk too.
enum Pending { Nothing, Battle, Clear, WonBattle, LostBattle };

static bool IsKept(Pending what) { return KeyedStore::ReadInt(KeyedStore::pending) == what; }

// Stores the number of the enumerator, so reordering Pending would change the meaning of what is
// already on disk. Flushed at once, because the mark has to outlive a crash.
static void SetPending(Pending what) {
	KeyedStore::Put(KeyedStore::pending, std::to_string(what));
	KeyedStore::Flush(KeyedStore::Group::Game);
}

static bool IsBattleKept() { return IsKept(Battle) || IsKept(WonBattle) || IsKept(LostBattle); }

// The switch hides the marks from those who ask; the setters write them regardless.
bool BattlePending() { return GameConstants::modeFeatureEnabled && IsBattleKept(); }
bool IsBattleWon() { return GameConstants::modeFeatureEnabled && IsKept(WonBattle); }
bool IsBattleLost() { return GameConstants::modeFeatureEnabled && IsKept(LostBattle); }
bool ClearPending() { return GameConstants::modeFeatureEnabled && IsKept(Clear); }

void SetBattlePending(bool on) {
	// Switching off removes a battle's mark but leaves an open clear alone. Switching on replaces
	// whatever was there.
	if (on || IsBattleKept()) SetPending(on ? Battle : Nothing);
}

void SetBattleWon() {
	// The first outcome stands: a battle that is already won can't become lost, nor the other way
	// round.
	if (IsKept(Battle)) SetPending(WonBattle);
}

void SetBattleLost() {
	if (IsKept(Battle)) SetPending(LostBattle);
}

void SetClearPending(bool on) {
	if (on || IsKept(Clear)) SetPending(on ? Clear : Nothing);
}

int FirstMissingKindSixId() {
	// -1 means that nothing is known yet, unlike noKindSixMissing, which means that no tower is
	// left to clear.
	if (!Player().profile) return -1;
	for (const auto& [id, stage] : Catalogue().stages) {
		const bool isTower = stage->kind == int(master::StageKind::Tower);
		if (isTower && !std::ranges::count(Player().clearedStages, id)) return id;
	}
	return noKindSixMissing;
}

void GetFloorHelpers(int floor, Done done, Failed failed) {
	// The tutorial keeps the helpers it already has, without asking the server.
	if (TutorialActive() && !Player().helpers.empty()) return InvokeCallback(done);
	Ask(
		request::FloorHelpers{.floor = floor},
		[done = std::move(done)](const GameJSON::FloorHelpers& answer) {
			Player().helpers = ToPlayers(DataOf(answer).helpers);
			InvokeCallback(done);
		},
		std::move(failed));
}

// He pays for one battle, however often he has to ask for it.
static std::string EntryNumber() {
	std::string number = KeyedStore::Read(KeyedStore::entry).value_or("");
	// An empty text counts as no number, since a finished entry is cleared by writing one.
	if (number.empty()) {
		number = RandomHex(8);
		KeyedStore::Put(KeyedStore::entry, number);
		// On disk before the request goes out, so that a restart in between repeats the same
		// number.
		KeyedStore::Flush(KeyedStore::Group::Game);
	}
	return number;
}

void EnterFloor(Done done, Failed failed) {
	// A clear that the server has not acknowledged goes first: the new run would take its place.
	if (ClearPending()) {
		// Starts over from the top; with the clear settled, the second pass goes on to the entry.
		const auto enter = [=] { EnterFloor(done, failed); };
		return ResumeClear([enter](const auto&) { enter(); },
			[=](int code) {
				// SendClear has already decided: if the mark is still there, the clear must be
				// tried again later and the entry fails with its code. If the clear was given up,
				// nothing bars the way.
				if (ClearPending())
					InvokeCallback(failed, code);
				else
					enter();
			});
	}
	const PlayerState& player = Player();
	if (!player.floor) return InvokeCallback(failed, ResultCode::FloorClosed);
	const CardPtr helperCard = player.support ? player.support->FeaturedCard() : nullptr;
	request::FloorEnter enter{.identity = LocalSettings::Instance().loginType,
		.floor = player.floor->id,
		.team = player.TeamIndex(),
		.cards = player.ActiveTeam().Uids(),
		.helper = player.support ? player.support->userId : 0,
		.helperCard = helperCard ? helperCard->uid : 0,
		.entry = EntryNumber()};

	// The request was filled in before the wait for the payment, so it names the floor, team and
	// helper of the moment when the player entered.
	WithPayment([=](request::Payment payment) mutable {
		enter.payment = std::move(payment);
		Ask(
			std::move(enter),
			[done](const GameJSON::FloorEnter& answer) {
				const auto data = DataOf(answer);
				PlayerState& player = Player();
				player.ResetWaves();
				player.SetWaves(data.waves);
				KeyedStore::Put(KeyedStore::wavesBefore, std::to_string(data.numbers.a));
				player.SetRunToken(data.label);
				// The records of the former run must not be taken for those of this one.
				player.KeepBattleRecord("");
				player.KeepProgressText("");
				KeyedStore::Put(KeyedStore::entry, "");
				// Comes after the run's own data, and its flush also writes the emptied entry
				// number, so the next run draws a new one.
				SetBattlePending(true);

				player.preload.clear();
				for (const auto& group : data.groups) {
					for (const auto& entry : group) player.preload.push_back(entry.number);
				}
				InvokeCallback(done);
			},
			[failed](int code) {
				// Any other refusal may follow an entry that he has paid and never heard of.
				if (code == ResultCode::Gone) KeyedStore::Put(KeyedStore::entry, "");
				InvokeCallback(failed, code);
			});
	});
}

void FloorRetry(Done done, Failed failed) {
	// Refused here without a request when the price can't be met.
	if (IsBelowLimit1(Player().prices.retry)) return InvokeCallback(failed, ResultCode::Refused);
	WithPayment([=](request::Payment payment) {
		// The label is read once the payment is there, not when the retry was asked for.
		Ask(request::FloorRetry{.label = Player().runToken, .payment = std::move(payment)}, done, failed);
	});
}

void FloorFail(Done done, Failed failed) {
	const PlayerState& player = Player();
	const auto gone = [=] {
		ResetTeamCards();
		SetBattlePending(false);
		InvokeCallback(done);
	};
	// A refusal ends the run on this device as well; otherwise the battle would stay open with
	// nothing to close it.
	const auto lost = [=](int code) {
		ResetTeamCards();
		SetBattlePending(false);
		InvokeCallback(failed, code);
	};
	Ask(request::FloorFail{.label = player.runToken, .index = std::max(player.waveIndex, 0)}, Done(gone),
		lost);
}

// What a clear needs to be sent again after a restart; login and report are added when it is sent.
struct KeptClear {
	int floor = 0, index = 0, helper = 0;
	int failures = 0, since = 0; // of the server, and when it first failed
	std::string label, battle;

	// These names are the keys of the text on disk; a clear kept under an old name would lose that
	// value.
	static void Fields(auto& c, auto& field) {
		field("floor", c.floor)("index", c.index)("helper", c.helper)("failures", c.failures)(
			"since", c.since)("label", c.label)("battle", c.battle);
	}
};

// Whether asking again could help. A victory that the server can't take must not bar the way for good.
static bool KeepAfter(int code, KeptClear clear) {
	static constexpr int refusals[] = {ResultCode::Refused, ResultCode::None, ResultCode::Gone,
		ResultCode::FloorClosed, ResultCode::RequirementMissing};
	// Final answers: the same request would be refused again, so the clear is given up at once.
	if (std::ranges::find(refusals, code) != std::end(refusals)) return false;
	if (code < 0 || code == ResultCode::UnknownSession) return true; // it was never looked at
	constexpr int patience = 3, trouble = 600;                       // seconds: the others pass by themselves
	const int now = Common::GetServerUnixTime();
	if (clear.failures == 0) clear.since = now;
	// With failures after 0, 200 and 700 seconds the third ends it. Had the third come after 300,
	// the clear would be kept until a failure at 600 or later. A bad request needn't wait for the
	// time, just for the third failure.
	const bool isOver = code == ResultCode::BadRequest || now - clear.since >= trouble;
	if (++clear.failures >= patience && isOver) return false;
	// The next attempt reads the clear from the store, so the new count has to be there.
	KeyedStore::Put(KeyedStore::clear, WriteJson(ToJson(clear)));
	KeyedStore::Flush(KeyedStore::Group::Game);
	return true;
}

static void SendClear(std::function<void(const GameJSON::FloorClear&)> cleared, Failed failed) {
	// Read from the store even right after ClearFloor wrote it, so a first attempt and a resumed
	// one send the same.
	const auto kept = ParseJson(KeyedStore::Read(KeyedStore::clear).value_or(""));
	if (!kept) {
		// A mark without a readable clear would bar each new entry, so it goes.
		SetClearPending(false);
		return InvokeCallback(failed, ResultCode::Refused);
	}
	const auto clear = FromJson<KeptClear>(*kept);
	WithPayment([=](request::Payment payment) {
		// Built once: text, signature and figures must agree, and a second report could differ, if
		// just by its time.
		const Json report = BuildClientReport();
		request::FloorClear request{.floor = clear.floor,
			.index = clear.index,
			.label = clear.label,
			.payment = std::move(payment),
			.report = WriteJson(report),
			.figures = ToFigures(report),
			.battle = clear.battle};
		// Signs the exact text that is sent, so it has to follow the filling of request.report and
		// nothing may change that text afterwards.
		request.reportSignature = HmacSha256(ServerCall::Instance().Key(), request.report);
		// 0 means that no helper came along, and the field is then left unset.
		if (clear.helper != 0) request.helper = clear.helper;

		Ask(
			std::move(request),
			[=](const GameJSON::FloorClear& answer) {
				if (answer.data && answer.data->world) {
					ApplyWorld(*answer.data->world);
					KeyedStore::Put(KeyedStore::stages, WriteJson(ToJson(*answer.data->world)));
					KeyedStore::Flush(KeyedStore::Group::Log);
				}
				// Must come before the callback: EnterFloor starts over from there and would
				// otherwise find the clear still open and send it again.
				SetClearPending(false);
				cleared(answer);
			},
			[=](int code) {
				// Before the callback too, since EnterFloor tells by the mark whether it may go
				// on.
				if (!KeepAfter(code, clear)) SetClearPending(false);
				InvokeCallback(failed, code);
			});
	});
}

void ClearFloor(std::string battle, Done done, Failed failed) {
	PlayerState& player = Player();
	if (!player.floor) return InvokeCallback(failed, ResultCode::Refused);
	const KeptClear clear{.floor = player.floor->id,
		.index = std::max(player.waveIndex, 0),
		.helper = player.support ? player.support->userId : 0,
		.label = player.runToken,
		.battle = std::move(battle)};
	// Written before the mark that points to it. SetClearPending then replaces the battle's mark,
	// so from here on a restart finds a clear, not a battle.
	KeyedStore::Put(KeyedStore::clear, WriteJson(ToJson(clear)));
	SetClearPending(true);
	// Ask applies the answer to the player before the callback runs, so the state to compare with
	// has to be kept now.
	player.RememberBefore();

	SendClear(
		[done = std::move(done)](const GameJSON::FloorClear& answer) {
			PlayerState& player = Player();
			player.floorResult = DataOf(answer);
			player.newCards.clear();
			for (const auto& card : player.floorResult->newCards) {
				player.newCards.push_back(std::make_shared<Card>(card));
			}
			if (const StagePtr old = player.before.stage; old && player.stage) {
				player.lastPlayedStageId = old->id;
				// Progress from 3 to 4 leaves 1 to show; a fall counts as 0.
				player.pendingProgressCount = std::max(player.stage->GetProgress() - old->GetProgress(), 0);
			}
			InvokeCallback(done);
		},
		std::move(failed));
}

void ResumeClear(Cleared done, Failed failed) {
	// Hands the data to the caller and leaves floorResult and newCards alone, as no result screen
	// of this run need be waiting.
	SendClear([done = std::move(done)](const auto& answer) { done(DataOf(answer)); }, std::move(failed));
}

void SendFloorNumber(int number) { Ask(request::FloorNumber{.number = number}, Done(), {}); }

} // namespace GameServer
