/*
 * Checks which cells of a small board break, and gathers many such cases into one verdict. For
 * each case the group calls SetupTest, which makes a board and an empty outcome and then lets the
 * case add its expected cells and act. Break events fill the list of detected cells, and the group
 * asks for the status on its updates until the case is decided or nothing is pending. Then it
 * destroys the case and sets up the next. Unless it is relaxed, a case must name its cells before
 * it acts, since a break not yet expected fails it for good.
 */
#include "tools/devtools/tests/sub_test.h"
#include "board/obstacles/hiders.h"
#include "board/obstacles/large_obstacles.h"
#include "tools/devtools/tests/block_break_test_base.h"

bool IIntegrationSubTest::IsOpen() const { return IsAnythingPending(); }

// ---------------------------------------------------------------------- What is to break

bool BlockBreakOutcome::BoardContainsLocation(Vector2Int location) const {
    return location.x >= 0 && location.x < _boardWidth && location.y >= 0 && location.y < _boardHeight;
}
void BlockBreakOutcome::AddIndividualBreak(Vector2Int location) {
    if (BoardContainsLocation(location)) _expectedBreakLocations.push_back(location);
}
void BlockBreakOutcome::RemoveIndividualBreak(Vector2Int location) {
    auto found = std::ranges::find(_expectedBreakLocations, location);
    if (found != _expectedBreakLocations.end()) _expectedBreakLocations.erase(found);
}
void BlockBreakOutcome::AddMultipleBreaks(const TestUtil::Cells& locations) {
    for (auto location : locations) AddIndividualBreak(location);
}

// Compares both ways. With (0, 0) and (1, 0) expected, a break at (0, 0) alone leaves the case
// running, both together pass it, and a further one at (5, 5) fails it, even after it was whole.
SubTestStatus BlockBreakOutcome::GetOutcomeStatusFromDetectedBreakList(const TestUtil::Cells& detected) const {
    if (!TestUtil::DoesListContainSublist(_expectedBreakLocations, detected)) return SubTestStatus::failed;
    bool isWhole = TestUtil::DoesListContainSublist(detected, _expectedBreakLocations);
    return isWhole ? SubTestStatus::passed : SubTestStatus::running;
}
void BlockBreakOutcome::PrintDifferenceFromDetectedOutcome(const Log::Sender& sender, std::string_view subtestName,
                                                           const TestUtil::Cells& detected) const {
    TestUtil::PrintBoardOutcome(sender, subtestName, _boardWidth, _boardHeight, _expectedBreakLocations, detected);
}

// ---------------------------------------------------------------------- A case

void BaseIntegrationSubTest::SetupTest() {
    _targetWasBroken = _invalidBreakDetected = false;
    _detectedBreakLocations.clear();
    _board = BoardModel::CreateSimpleBoard(9);
    // The listener and the outcome must be there before the case's own set-up, which may already
    // break pieces.
    _board->BlockBreakEvent.Register(this, &BaseIntegrationSubTest::onBlockBreak);
    _blockBreakOutcome.emplace(_board->TileWidth, _board->TileHeight);
    setupIntegrationSubTest();
}

// The target is judged and the cell stored before the early return, because GetStatus needs both
// for a relaxed case too. After the first invalid break nothing is compared any more, so the
// warning comes once.
void BaseIntegrationSubTest::onBlockBreak(TileModel* tile, BlockModel* block, bool, float) {
    // A generator only loses a charge.
    _targetWasBroken |= block == _target.get() && (block->Broken || block->Type() == BlockTypes::GENERATOR) &&
                        (!_targetCarries || block->Has(*_targetCarries));
    _detectedBreakLocations.push_back(tile->BoardPos);
    if (_relaxedOutcome || _invalidBreakDetected) return;
    _invalidBreakDetected =
        _blockBreakOutcome->GetOutcomeStatusFromDetectedBreakList(_detectedBreakLocations) == SubTestStatus::failed;
    if (_invalidBreakDetected)
        Log::Warning("SubTest", "{0}: Invalid break detected at {1}", SubTestName(), tile->BoardPos.ToString());
}

// A wrong target state gives running, not failed, as a target that has yet to break may still do
// so. One that broke against _expectedTargetBreakResult stays running until the group fails it at
// rest. Without a single break no case passes, even if its target was to stay whole.
SubTestStatus BaseIntegrationSubTest::GetStatus() const {
    if (_invalidBreakDetected) return SubTestStatus::failed;
    bool isTargetRight = !_checkTargetBroken || _targetWasBroken == _expectedTargetBreakResult;
    if (_detectedBreakLocations.empty() || !isTargetRight) return SubTestStatus::running;
    // The target alone decides a relaxed case, so without _checkTargetBroken it never passes.
    if (_relaxedOutcome) return _checkTargetBroken ? SubTestStatus::passed : SubTestStatus::running;
    return _blockBreakOutcome->GetOutcomeStatusFromDetectedBreakList(_detectedBreakLocations);
}

// The status is asked while the board and the lists still stand. Without a board nothing happens,
// so a second call does no harm.
void BaseIntegrationSubTest::DestroySubTest() {
    if (!_board) return;
    if (GetStatus() != SubTestStatus::passed)
        _blockBreakOutcome->PrintDifferenceFromDetectedOutcome("SubTest", SubTestName(), _detectedBreakLocations);
    _board = nullptr;
}

// ---------------------------------------------------------------------- What a case is made of

bool BaseIntegrationSubTest::IsSetUp(std::string_view method, std::string_view missing) const {
    // Only _board is tested, whatever name is passed for the log. That covers the outcome too, as
    // SetupTest makes it right after the board.
    if (!_board)
        Log::Warning("SubTest", "Method {0}() can not be called before SetupTest(). ({1} == null)", method, missing);
    return bool(_board);
}

bool BaseIntegrationSubTest::SwapLocations(Vector2Int first, Vector2Int second) {
    return IsSetUp("SwapLocations") && _board->Swap(first.x, first.y, second.x, second.y);
}
void BaseIntegrationSubTest::BreakBlockAt(Vector2Int loc) {
    if (IsSetUp("BreakBlockAt")) _board->BreakBlock(loc.x, loc.y, 0, {.fromMatch = true});
}
bool BaseIntegrationSubTest::BoardContainsLocation(Vector2Int location) const {
    return IsSetUp("BoardContainsLocation") && _board->GetTile(location);
}

BlockPtr BaseIntegrationSubTest::CreateBlock(std::string_view blockname, Vector2Int location) {
    if (!IsSetUp("CreateBlock")) return nullptr;
    return TestUtil::CreateBlockFromName(_board.get(), location.x, location.y, blockname);
}
BlockPtr BaseIntegrationSubTest::CreateBlockToBreak(std::string_view blockname, Vector2Int location) {
    if (!IsSetUp("CreateBlockToBreak", "_blockBreakOutcome")) return nullptr;
    _blockBreakOutcome->AddIndividualBreak(location);
    return CreateBlock(blockname, location);
}

// The pieces are relative to the origin: (0, 0) and (1, 0) at (3, 4) expect breaks at (3, 4) and
// (4, 4). A footprint may hang over the edge, since cells off the board are dropped.
void BaseIntegrationSubTest::AddFootprintAt(Vector2Int origin, const TestUtil::Cells& pieces) {
    if (pieces.empty())
        Log::Warning("SubTest", "Foot print locations must be provided. (footprintPieces == null)");
    else if (IsSetUp("AddFootprintAt", "_blockBreakOutcome"))
        _blockBreakOutcome->AddMultipleBreaks(TestUtil::TranslateLocationList(pieces, origin));
}
void BaseIntegrationSubTest::RemoveFootprintAt(Vector2Int loc) {
    if (_blockBreakOutcome) _blockBreakOutcome->RemoveIndividualBreak(loc);
}

// The first kind found on the tile decides. An amulet takes two hits, a pie one in red and one in
// blue, and a loose piece is queued before ReduceMatches runs. A piece on a tile with a stationary
// block is left alone.
void BaseIntegrationSubTest::BreakAtLocation(Vector2Int loc) {
    auto* tile = IsSetUp("BreakAtLocation") ? _board->GetTile(loc) : nullptr;
    if (!tile) return;
    if (auto* amulet = tile->GetMiniAmulet()) {
        amulet->Break(0, false);
        amulet->Break(0, false);
    } else if (auto* pie = tile->GetColoredPie()) {
        pie->BreakForColor(BlockColors::RED, {}, 0);
        pie->BreakForColor(BlockColors::BLUE, {}, 0);
    } else if (tile->SwappableBlock() && !tile->GetStationaryBlock()) {
        _board->ExplodeQueue.push_back(tile->KeepPiece());
        _board->ReduceMatches(nullptr, false);
    }
}

// ---------------------------------------------------------------------- All cases of a group

void BaseIntegrationTestGroup::OnCreated() {
    _subTests = MakeSubTests();
    // StartSubTest uses each case without a check for null, so a missing one fails the group
    // before any has begun.
    bool isWhole = std::ranges::all_of(_subTests, [](auto& test) { return bool(test); });
    if (_subTests.empty() || !isWhole) return Fail("it lacks cases");
    StartSubTest();
}
void BaseIntegrationTestGroup::OnDestroyed() { _subTests.clear(); }

void BaseIntegrationTestGroup::StartSubTest() {
    if (_current == _subTests.size()) {
        if (_failed.empty()) return Pass();
        std::string reason = std::to_string(_failed.size()) + " of " + std::to_string(Cases()) + " cases:";
        for (auto& name : _failed) reason += "\n    " + name;
        return Fail(reason);
    }
    Log::Info(this, "Starting Integration sub-test: {0}", _subTests[_current]->SubTestName());
    _subTests[_current]->SetupTest();
}

void BaseIntegrationTestGroup::OnUpdate() {
    // This check must come first: after the last case _current equals the size of _subTests and is
    // no longer a valid index.
    if (HasVerdict()) return;
    auto& subTest = *_subTests[_current];
    auto status = subTest.GetStatus();
    if (status == SubTestStatus::running && subTest.IsOpen()) return;
    if (status != SubTestStatus::passed) _failed.push_back(subTest.SubTestName());
    subTest.DestroySubTest();
    _current++;
    StartSubTest();
}
