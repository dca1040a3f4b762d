/*
 * Runs the gem board through a turn. PickGem takes hold of the input, the first EnterCell starts
 * the clock, and Reach swaps the dragged gem along until a release or the timer calls EndMove.
 * ResolveMove then clears groups and refills the board until it rests, and hands over to the
 * team's attack; BeginPlayerTurn later resets the turn and lets the input go. Cells are numbered
 * row by row from the top left, and a gem's cell must match its place in gems, which Refill and
 * the changes of height see to.
 */
#include "game/battle/rules/battle.h"

#include <algorithm>
#include <numeric>
#include <utility>

namespace {

constexpr float clearPause = 0.33f;
constexpr float idlePause = 0.05f;
constexpr float changeTime = 0.6f; // gems turn into others
constexpr float collapseTime = 3;
constexpr float fallPause = 0.5f;
// Seconds for a fall of one cell, two cells ...
constexpr std::array fallTimes{0.f, 0.31f, 0.4f, 0.43f, 0.46f, 0.51f, 0.54f, 0.57f, 0.6f};
// A board whose new gems are all alike would never come to rest.
constexpr int mostPasses = 50;
constexpr int largeGroup = 5;

const std::vector<int> baseKinds{1, 2, 3, 4, 5, 6};

// Long combos get quicker.
float BurstTime(int comboCount) {
	// The fourth combo takes 0.36 - 0.04 = 0.32 seconds; from the eighth on it stays at 0.28.
	return comboCount > 3 ? std::max(0.36f - 0.01f * static_cast<float>(comboCount), 0.28f) : clearPause;
}

} // namespace

// Deals the tall board at once and keeps its upper rows aside in upperGems. Each gem avoids the
// kinds to its left and above, so no run arises as long as another kind is allowed. The given
// faces then overwrite the visible rows from the top left; there must not be more of them than
// cells.
void PuzzleBoard::Build(const std::vector<GemFace>& faces) {
	constexpr int upperCells = (extendedRows - normalRows) * columns;
	for (int i = 0; i < extendedRows * columns; ++i) {
		auto& gem = *allGems.emplace_back(std::make_unique<PuzzleGem>(*this, i));
		const int left = i % columns > 0 ? allGems[i - 1]->kind : 0;
		const int above = i >= columns ? allGems[i - columns]->kind : 0;
		gem.kind = PickAllowedKindExceptTwo(left, above);
		if (i < upperCells) {
			upperGems.push_back(&gem);
			continue;
		}
		gem.cell = i - upperCells;
		gems.push_back(&gem);
	}
	for (std::size_t i = 0; i < faces.size(); ++i) {
		gems[i]->kind = faces[i].kind;
		gems[i]->level = faces[i].level;
	}
}

void PuzzleBoard::Restore(const SavedBattle& saved) {
	for (std::size_t i = 0; i < saved.gems.size(); ++i) {
		gems[i]->kind = saved.gems[i].kind;
		gems[i]->level = saved.gems[i].level;
		// Bit i of the mask belongs to cell i.
		gems[i]->hidden = (saved.hiddenGems >> i & 1) != 0;
	}
	// Equal sizes mean that the saved board was tall. The test must precede the extension, which
	// empties upperGems, and the lower gems must be restored before it, because it moves them to
	// higher indexes.
	if (saved.upperGems.size() == upperGems.size()) {
		ExtendToEightRows();
		for (std::size_t i = 0; i < saved.upperGems.size(); ++i) {
			gems[i]->kind = saved.upperGems[i].kind;
			gems[i]->level = saved.upperGems[i].level;
		}
	}
	skipAttackOnce = saved.skipAttackOnce;
	resumeDrag = saved.resumeDrag;
	refillPosition = saved.refillPosition;
	enhancedQueue = saved.enhancedQueue;
	normalQueue = saved.normalQueue;
	attackingElements = saved.attackingElements;
	extraElements = saved.extraElements;
	actionPending = saved.IsMoveOver();
}

// The clock doesn't run yet: a gem that is picked up and put down in its place costs no turn. The
// copy of the order lets EndMove see whether anything has moved.
bool PuzzleBoard::PickGem(int cell) {
	if (dragging || !battle.stage.IsInputFree() || cell < 0 || cell >= cellCount) return false;
	moveHold = battle.TakeInputHold();
	turnPlayed = attackRunning = actionPending = dragging = true;
	dragCell = cell;
	gemsBefore = gems;
	battle.observer.GemPicked(*gems[cell]);
	return true;
}

bool PuzzleBoard::CanReach(int column, int row) const {
	return dragging && column >= 0 && column < columns && row >= 0 && row < rowCount &&
		   row * columns + column != dragCell;
}

// For cells crossed within a step: it swaps and counts like EnterCell, but doesn't start the
// clock.
void PuzzleBoard::PassCell(int column, int row) {
	if (!CanReach(column, row)) return;
	++battle.state.tallies.cellSteps;
	Reach(column, row, false);
}

void PuzzleBoard::EnterCell(int column, int row) {
	if (!CanReach(column, row)) return;
	++battle.state.tallies.cellSteps;
	if (!moveStarted) StartMove(false);
	Reach(column, row, true);
}

// Scripted steps stay out of the tallies, and their start doesn't raise the moveStarted event.
void PuzzleBoard::EnterCellScripted(int column, int row) {
	if (!CanReach(column, row)) return;
	if (!moveStarted) StartMove(true);
	Reach(column, row, true);
}

void PuzzleBoard::StartMove(bool scripted) {
	moveStarted = true;
	moveEndsAt = battle.time.Time().Now() + moveTime;
	// When the time is up the move ends even if the gem is still held.
	moveTimer = battle.time.After(moveTime, [this] { EndMove(); });
	battle.state.KeepProgressText(true);
	battle.observer.MoveStarted(moveTime);
	if (!scripted) battle.events.moveStarted.Raise();
	battle.observer.SignsChanged();
}

void PuzzleBoard::Reach(int column, int row, bool lastOfStep) {
	const int target = row * columns + column;
	// Both gems are looked up before the swap, while gems still lists them under their old cells.
	auto& dragged = *gems[dragCell];
	auto& crossed = *gems[target];
	const int from = std::exchange(dragCell, target);
	dragged.SwapTo(target);
	battle.observer.GemSwapped({dragged, crossed, from, target, lastOfStep});
}

float PuzzleBoard::MoveTimeLeft() const {
	if (!moveStarted) return moveTime;
	return std::max(0.f, static_cast<float>(moveEndsAt - battle.time.Time().Now()));
}

// While a limit is in force, the change goes into usualMoveTime alone. From 4 seconds, a change of
// -5 with a shortest time of 1 leaves 1.
void PuzzleBoard::ChangeMoveTime(float seconds, float shortest) {
	usualMoveTime = std::max(usualMoveTime + seconds, shortest);
	if (battle.skills.moveTimeLimits == 0) moveTime = std::max(moveTime + seconds, shortest);
}

void PuzzleBoard::RenewMoveTime() {
	const bool isSetBySkill = resumeDrag || rowCount != normalRows;
	if (!isSetBySkill) moveTime = usualMoveTime;
}

void PuzzleBoard::PutGemDown() {
	if (std::exchange(dragging, false)) battle.observer.GemDropped(*gems[dragCell]);
}

// A gem that never left its cell gives the turn back. With resumeDrag and time left, the input is
// freed but the clock runs on, so a gem can be picked up again. Otherwise the move is over.
void PuzzleBoard::ReleaseDrag() {
	if (!dragging) return;
	PutGemDown();
	if (!moveStarted) {
		TakeMoveBack();
	} else if (resumeDrag && MoveTimeLeft() > 0) {
		moveHold.Release();
	} else {
		EndMove();
	}
}

// Reached from a release or from the timer, so the timer is stopped first, lest it end the move
// again.
void PuzzleBoard::EndMove() {
	battle.time.Stop(moveTimer);
	PutGemDown();
	moveStarted = false;
	// The exchange stands first so that resumeDrag is cleared in any case. A move that brought
	// every gem back is taken back, unless there are groups to clear, as after a skill has changed
	// gems.
	const bool isUndone = !std::exchange(resumeDrag, false) && gems == gemsBefore;
	if (isUndone && FindGroups().empty()) {
		battle.observer.MoveEnded();
		battle.state.KeepProgressText(false);
		return TakeMoveBack();
	}
	// Between two drags the hold has been released, and the timer may run out just then.
	if (!moveHold.HoldsInput()) moveHold = battle.TakeInputHold();
	FinishMove();
}

void PuzzleBoard::FinishMove() {
	battle.observer.MoveEnded();
	battle.events.moveEnded.Raise();
	battle.state.WriteMove();
	battle.time.StartCoroutine(ResolveMove());
}

void PuzzleBoard::TakeMoveBack() {
	turnPlayed = attackRunning = actionPending = matched = false;
	comboCount = 0;
	battle.observer.SignsChanged();
	moveHold.Release();
}

// The board is already done in this case, so the attack follows after a second without another
// search for groups.
void PuzzleBoard::ResumeMove() {
	moveHold = battle.TakeInputHold();
	turnPlayed = attackRunning = actionPending = true;
	resumeDrag = false;
	battle.observer.BoardDimmed();
	battle.time.After(1, [this] { battle.rules.BeginTeamAttack(); });
}

// Takes up a move whose gems are still to be cleared, and goes the same way as one that has just
// ended.
void PuzzleBoard::ResumeEndedMove() {
	moveHold = battle.TakeInputHold();
	turnPlayed = attackRunning = true;
	FinishMove();
}

// Clears all groups of a pass before the refill, so their gems stay in place until the last is
// gone. New gems may form groups again, which the next pass finds and adds to the same combo. The
// attack begins even if nothing matched.
Coroutine PuzzleBoard::ResolveMove() {
	for (int pass = 0; pass < mostPasses; ++pass) {
		while (battle.rules.busyCount > 0) co_await Seconds(idlePause);

		auto groups = FindGroups();
		if (groups.empty()) break;
		matched = true;
		for (; !groups.empty(); groups.pop_back()) {
			ClearGroup(groups.back());
			co_await Seconds(clearPause);
		}
		battle.events.clearingFinished.Raise();
		const float fall = Refill();
		co_await Seconds(fall);
	}
	battle.observer.BoardDimmed();
	if (matched) battle.rules.FinishCombo();
	battle.rules.BeginTeamAttack();
}

// First marks the cells in runs of three or more along rows and columns, then gathers touching
// marked cells of one kind. A row and a column of three that share a gem make one group of 3 + 3 -
// 1 = 5, which counts as large. A gem of the same kind that merely touches a run stays out.
std::vector<GemGroup> PuzzleBoard::FindGroups() const {
	std::vector<int> runStarts;
	std::vector<bool> isInRun(cellCount);
	// Steps within a line by step and from line to line by lineStep, so the same code serves rows
	// and columns.
	const auto findRuns = [&](int lines, int length, int lineStep, int step) {
		for (int line = 0; line < lines; ++line) {
			for (int start = 0; start < length;) {
				const int first = line * lineStep + start * step;
				int count = 1;
				while (start + count < length && gems[first + count * step]->kind == gems[first]->kind)
					++count;
				if (count >= 3) {
					runStarts.push_back(first);
					for (int i = 0; i < count; ++i) isInRun[first + i * step] = true;
				}
				start += count;
			}
		}
	};
	findRuns(rowCount, columns, columns, 1);
	findRuns(columns, rowCount, 1, columns);

	std::vector<GemGroup> groups;
	for (const int start : runStarts) {
		// An earlier group has already taken this run in; gathering a cell clears its mark, so it
		// can't be counted twice.
		if (!isInRun[start]) continue;
		auto& group = groups.emplace_back(GemGroup{gems[start]->kind, {}});
		std::vector<int> open{start};
		isInRun[start] = false;
		while (!open.empty()) {
			const int cell = open.back();
			open.pop_back();
			group.gems.push_back(gems[cell]);
			const auto visit = [&](bool isOnBoard, int neighbour) {
				if (!isOnBoard || !isInRun[neighbour] || gems[neighbour]->kind != group.kind) return;
				isInRun[neighbour] = false;
				open.push_back(neighbour);
			};
			// The column tests keep the end of one row from touching the start of the next.
			visit(cell % columns > 0, cell - 1);
			visit(cell % columns < columns - 1, cell + 1);
			visit(cell >= columns, cell - columns);
			visit(cell + columns < cellCount, cell + columns);
		}
	}
	return groups;
}

void PuzzleBoard::ClearGroup(const GemGroup& group) {
	++comboCount;
	// The first combo adds no bonus step, so three combos make two.
	if (comboCount > 1) ++bonusSteps;

	const int count = static_cast<int>(group.gems.size());
	const bool isLarge = count >= largeGroup;
	// Owes the board an enhanced gem of this kind, which ChooseNewKinds pays at the next refill.
	if (isLarge) ++enhancedQueue[group.kind];
	int enhanced = 0;
	Vec2 centre{0};
	for (auto* gem : group.gems) {
		gem->matched = true;
		if (gem->level == 2) ++enhanced;
		// Sums up to the mean of the cells, since each gem adds its share.
		centre +=
			Vec2(PuzzleGem::ColumnOf(gem->cell), PuzzleGem::RowOf(gem->cell)) / static_cast<float>(count);
	}
	if (enhanced > 0) extraElements[group.kind] = true;
	attackingElements[group.kind] = true;

	battle.observer.GroupCleared(
		{group.gems, group.kind, enhanced, comboCount, isLarge, centre, BurstTime(comboCount)});
	GemsCleared cleared{count, enhanced, group.kind, centre, group.gems, worths[group.kind], 0};
	battle.events.gemsCleared.Raise(cleared);
	// Reads the factor and the extra after the event, so that listeners can change them.
	battle.rules.ChargeFromMatch(count, enhanced, group.kind, centre, isLarge, cleared.factor, cleared.extra);
	battle.observer.SignsChanged();
}

// Lets the gems above the cleared ones fall, and the cleared ones come back from above. Returns how long it
// takes.
float PuzzleBoard::Refill() {
	// Fills each column from below: first the gems that stay, then the cleared ones from rows -1,
	// -2 and so on. If rows 2 and 3 of five are cleared, row 4 rests, 1 goes to 3, 0 to 2, and the
	// cleared two land in 1 and 0. A gem thus falls as far as the number of cleared ones below it,
	// and the column with the most decides the time.
	std::vector<GemFall> falls;
	std::vector<PuzzleGem*> settled(cellCount), fresh;
	int deepest = 0;
	for (int column = 0; column < columns; ++column) {
		std::vector<PuzzleGem*> cleared;
		int place = rowCount - 1;
		const auto settle = [&](PuzzleGem& gem, int fromRow) {
			if (fromRow != place) falls.push_back({gem, fromRow});
			gem.cell = place * columns + column;
			settled[gem.cell] = &gem;
			--place;
		};
		for (int row = rowCount - 1; row >= 0; --row) {
			auto& gem = *gems[row * columns + column];
			gem.matched ? cleared.push_back(&gem) : settle(gem, row);
		}
		for (std::size_t i = 0; i < cleared.size(); ++i) settle(*cleared[i], -1 - static_cast<int>(i));
		deepest = std::max(deepest, static_cast<int>(cleared.size()));
		fresh.insert(fresh.end(), cleared.begin(), cleared.end());
	}
	gems = std::move(settled);
	// Follows the settling, because the new kinds are dealt by the gems' new cells.
	ChooseNewKinds(std::move(fresh));
	// The table reaches to a fall of eight cells; a taller board would need more entries.
	const float seconds = fallTimes[deepest];
	battle.observer.GemsFalling(falls, seconds);
	return seconds;
}

// Gives the cleared gems new kinds: first the enhanced ones that are owed, then the plain ones,
// and the rest from the fixed list or at random. Whatever finds no gem stays queued for the next
// refill.
void PuzzleBoard::ChooseNewKinds(std::vector<PuzzleGem*> fresh) {
	const auto& fixedKinds = battle.setup.refillKinds;
	std::ranges::sort(fresh, {}, &PuzzleGem::cell);
	// Shuffled, so that the queued gems don't gather at the top. With a fixed list the order by
	// cell must stay, or the same list would give another board.
	if (fixedKinds.empty()) {
		for (int i = static_cast<int>(fresh.size()) - 1; i > 0; --i) {
			std::swap(fresh[i], fresh[battle.gemRandom.Range(0, i + 1)]);
		}
	}

	auto next = fresh.begin();
	const auto payFrom = [&](std::array<int, 7>& queue, int level) {
		for (int kind = 1; kind <= Element::heal; ++kind) {
			for (; queue[kind] > 0 && next != fresh.end(); --queue[kind], ++next) {
				(*next)->kind = kind;
				(*next)->level = level;
			}
		}
	};
	payFrom(enhancedQueue, 2);
	payFrom(normalQueue, 1);
	for (; next != fresh.end(); ++next) {
		(*next)->level = 1;
		if (fixedKinds.empty()) {
			(*next)->kind = PickAllowedKind();
		} else {
			// The position runs on from refill to refill and wraps: with three kinds, position 3
			// becomes 0. Gems paid from the queues don't advance it.
			refillPosition %= static_cast<int>(fixedKinds.size());
			(*next)->kind = fixedKinds[refillPosition++];
		}
	}
	// Without this the next refill would drop them as cleared once more.
	for (auto* gem : fresh) gem->matched = false;
}

void PuzzleBoard::BeginPlayerTurn() {
	attackingElements.fill(false);
	extraElements.fill(false);
	worths.fill(1);
	comboCount = bonusSteps = 0;
	// Set before the event, so that its listeners can lengthen or shorten it.
	moveTime = usualMoveTime = baseMoveTime;
	battle.rules.ForgetTurn();
	battle.state.CountTurn();

	battle.events.turnStarted.Raise();
	// Stands after the event because the limit outweighs what listeners did. usualMoveTime keeps
	// their changes.
	if (battle.skills.moveTimeLimits > 0) moveTime = limitedMoveTime; // whatever others have added
	battle.rules.CountStatusesDown();

	// Cleared before the snapshot, so that it is written with the turn open for the player.
	turnPlayed = attackRunning = actionPending = matched = false;
	battle.rules.UpdateDangerMarks();
	battle.state.WriteSnapshotNow();
	battle.observer.BoardBrightened();
	// Whom the turn's start has felled.
	if (std::ranges::any_of(battle.rules.enemies, &EnemyInstance::defeatPending)) {
		// Has a hold of its own, since the move's hold is let go below.
		battle.time.StartCoroutine(battle.rules.ResolveDefeatsThenContinue(battle.TakeHold(), fallPause));
	}
	if (battle.rules.IsAnyEnemyLeft()) {
		moveHold.Release();
	} else {
		// With no enemy left the input isn't freed here; the hold passes on to the wave.
		moveHold.LeaveToWave();
	}
	battle.observer.SignsChanged();
	battle.observer.PlayerTurnStarted();
}

// The elements that attacked tell whether there was a match. This must be read here, because
// BeginPlayerTurn clears them first.
void PuzzleBoard::FinishTurn() {
	turnPlayed = true;
	matched = std::ranges::count(attackingElements, true) > 0;
	BeginPlayerTurn();
}

// The gem changes at once; the observer gets the old face to show the passage from one to the
// other.
void PuzzleBoard::Convert(PuzzleGem& gem, int kind, int level) {
	const int oldKind = std::exchange(gem.kind, kind);
	const int oldLevel = std::exchange(gem.level, level);
	battle.observer.GemConverted({gem, oldKind, oldLevel});
}

// Keeps the input locked for the 0.6 seconds in which the gems are seen to change.
void PuzzleBoard::HoldForChange() {
	battle.time.StartCoroutine(battle.stage.UnlockInputAfter(battle.TakeHold(), changeTime));
}

void PuzzleBoard::ConvertGems(int from, int to, bool enhance) {
	for (auto* gem : LowerGems()) {
		if (gem->kind == from) Convert(*gem, to, enhance ? 2 : gem->level);
	}
	HoldForChange();
}

void PuzzleBoard::ConvertTwo(int a, int b, int to) {
	for (auto* gem : LowerGems()) {
		if (gem->kind == a || gem->kind == b) Convert(*gem, to, gem->level);
	}
	HoldForChange();
}

void PuzzleBoard::ConvertCells(std::span<PuzzleGem* const> chosen, int to) {
	for (auto* gem : chosen) Convert(*gem, to, gem->level);
	HoldForChange();
}

void PuzzleBoard::EnhanceGems(std::span<PuzzleGem* const> chosen) {
	for (auto* gem : chosen) Convert(*gem, gem->kind, 2);
	HoldForChange();
}

// Pays no heed to neighbours, so runs may arise; they are cleared with the next move. Levels stay.
void PuzzleBoard::RedealBoard() {
	for (auto* gem : LowerGems()) Convert(*gem, PickAllowedKind(), gem->level);
	HoldForChange();
}

void PuzzleBoard::SetFixedBoard(const std::array<int, normalCells>& kinds) {
	bool changes = false;
	for (int i = 0; i < normalCells; ++i) {
		PuzzleGem& gem = *LowerGems()[i];
		// Gems that already fit are left out, and if all of them fit the input isn't held.
		if (gem.kind == kinds[i] && gem.level == 1) continue;
		Convert(gem, kinds[i], 1);
		changes = true;
	}
	if (changes) HoldForChange();
}

void PuzzleBoard::SettleBoard() { battle.state.WriteSnapshot(); }

void PuzzleBoard::ExtendToEightRows() {
	if (rowCount == extendedRows) return;
	// The upper gems go in front, which shifts the others to higher indexes, so every cell is
	// numbered anew.
	gems.insert(gems.begin(), upperGems.begin(), upperGems.end());
	upperGems.clear();
	rowCount = extendedRows;
	cellCount = rowCount * columns;
	for (int i = 0; i < cellCount; ++i) gems[i]->cell = i;
	FillUpperRows();
	battle.observer.RowsChanged(rowCount);
}

// From below, so that no run arises with the gems that were there.
void PuzzleBoard::FillUpperRows() {
	// Goes upward and from left to right, so the two gems below and the two to the left are
	// settled when a cell is chosen.
	for (int row = extendedRows - normalRows - 1; row >= 0; --row) {
		for (int column = 0; column < columns; ++column) {
			const int cell = row * columns + column;
			gems[cell]->kind = PickCalmKind(cell, columns);
			gems[cell]->level = 1;
			gems[cell]->hidden = false;
		}
	}
}

// One that makes no run with the two gems to the left, nor with the two that lie this step away.
int PuzzleBoard::PickCalmKind(int cell, int step) {
	// Gives a kind to avoid only if both gems of the pair share it, as only then would a third
	// make a run. 0 excludes nothing.
	const auto kindOfPair = [&](int step) {
		const int kind = gems[cell + step]->kind;
		return gems[cell + 2 * step]->kind == kind ? kind : 0;
	};
	const int farthest = cell + 2 * step;
	return PickAllowedKindExceptTwo(cell % columns >= 2 ? kindOfPair(-1) : 0,
		farthest >= 0 && farthest < cellCount ? kindOfPair(step) : 0);
}

// The top rows go back to upperGems in their order, ready for the next extension, and the lower
// ones move to the front again.
void PuzzleBoard::ShrinkToFiveRows() {
	if (rowCount == normalRows) return;
	const auto firstKept = gems.end() - normalCells;
	upperGems.assign(gems.begin(), firstKept);
	gems.erase(gems.begin(), firstKept);
	rowCount = normalRows;
	cellCount = normalCells;
	for (int i = 0; i < cellCount; ++i) gems[i]->cell = i;
	battle.observer.RowsChanged(rowCount);
}

Coroutine PuzzleBoard::Collapse() {
	while (battle.rules.busyCount > 0 || battle.rules.teamShots > 0) co_await Seconds(idlePause);
	battle.observer.BoardCollapsed();
	co_await Seconds(collapseTime);
}

void PuzzleBoard::RestoreBoard(float seconds) {
	for (auto* gem : gems) {
		// Here the gems are set from the top down, so the two above are compared, not the two
		// below.
		gem->kind = PickCalmKind(gem->cell, -columns);
		gem->level = 1;
	}
	battle.observer.BoardRestored(seconds);
}

int PuzzleBoard::PushModifier(KindChange change, int priority) {
	// Lower priorities act first, and among equal ones the older. The returned id is what
	// RemoveModifier needs.
	const auto place = std::ranges::upper_bound(modifiers, priority, {}, &Modifier::priority);
	modifiers.insert(place, {++lastModifier, priority, std::move(change)});
	ApplyModifiers();
	return lastModifier;
}

void PuzzleBoard::RemoveModifier(int id) {
	std::erase_if(modifiers, [id](const Modifier& modifier) { return modifier.id == id; });
	ApplyModifiers();
}

// Starts from the base kinds each time, so a removed modifier needs no undoing. An empty result
// falls back to them, because the pickers need at least one kind.
void PuzzleBoard::ApplyModifiers() {
	auto kinds = baseKinds;
	for (const auto& modifier : modifiers) modifier.change(kinds);
	allowedKinds = kinds.empty() ? baseKinds : std::move(kinds);
}

int PuzzleBoard::PickAllowedKind() {
	return allowedKinds[battle.gemRandom.Range(0, static_cast<int>(allowedKinds.size()))];
}

int PuzzleBoard::PickAllowedKindExceptTwo(int a, int b) {
	std::vector<int> kinds;
	std::ranges::copy_if(
		allowedKinds, std::back_inserter(kinds), [=](int kind) { return kind != a && kind != b; });
	// When the two exclusions leave no kind, one of them is taken after all, and a run may arise.
	if (kinds.empty()) return PickAllowedKind();
	return kinds[battle.gemRandom.Range(0, static_cast<int>(kinds.size()))];
}
