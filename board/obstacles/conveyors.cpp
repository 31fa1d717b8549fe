/*
 * Carries pieces around closed loops of belts. Setting up joins the linked belts, then follows
 * each belt to its next one and stores the loops it finds. After a move conveyorShift first marks
 * the loops that are held and then turns the others by one cell. NextX and NextY name the
 * following cell, while NextConveyor is looked up from them, so a changed cell counts only after a
 * new lookup. The editor methods change the cells alone and leave that lookup to
 * ReinitConveyorConnections.
 */
#include "board/obstacles/conveyors.h"
#include "board/level/level_definition.h"
#include "board/model/game_resource_manager.h"
#include "board/rules/areas/areas.h"
#include "board/rules/board_model.h"
#include "core/log/assert.h"
#include "core/log/log.h"
#include "engine/base/registry.h"
#include "engine/base/text.h"

static const engine::Register<ConveyorModel> belt("ConveyorModel");
static const engine::Register<ConveyorBlockerModel> blocker("ConveyorBlockerModel");
static const engine::Register<ConveyorLilyModel> lily("ConveyorLilyModel");
static const engine::Register<ConveyorSystem> belts("ConveyorSystem");
using D = Direction;

ConveyorModel::ConveyorModel() { BeObstacle(BlockTypes::CONVEYOR_BELT, TileModel::CONVEYOR_LAYER); }
ConveyorModel::ConveyorModel(ConveyorType type, int nextX, int nextY) : ConveyorModel() {
    SetMyConveyorType(int(type));
    NextX = nextX;
    NextY = nextY;
}
// NextConveyor is left out, because it refers to a belt object and has to be looked up again for
// the copy.
void ConveyorModel::TakeOver(const ConveyorModel& from) {
    BlockModel::TakeOver(from);
    _myType = from._myType;
    _shiftDir = from._shiftDir;
    NextX = from.NextX;
    NextY = from.NextY;
}

void ConveyorModel::SetMyConveyorType(int type) {
    // Indexed by the number of the type, and gives the way the load leaves: 6 is UP_RIGHT, so
    // entry 6 is RIGHT. NONE fills 4, 5, 10 and 11, which no type uses.
    constexpr D leaves[] = {D::UP,   D::RIGHT, D::DOWN, D::LEFT, D::NONE, D::NONE, D::RIGHT, D::DOWN,
                            D::LEFT, D::UP,    D::NONE, D::NONE, D::LEFT, D::UP,   D::RIGHT, D::DOWN};
    _myType = type;
    if (type >= 0 && type < int(std::size(leaves)) && leaves[type] != D::NONE) _shiftDir = leaves[type];
}

void ConveyorModel::SetNext() {
    if (_shiftDir == D::NONE) return;
    auto next = BoardPos + Step(_shiftDir);
    NextX = next.x;
    NextY = next.y;
}

std::string ConveyorModel::PrintMe() const { return "(" + std::to_string(X()) + ", " + std::to_string(Y()) + ")"; }
std::string ConveyorModel::FullString() const {
    return "conveyor_belt_" + engine::ToLower(engine::NameOf(ConveyorType(_myType)));
}

// Turns the type and with it the direction, but NextX and NextY keep their old cell. Anything
// except RIGHT or LEFT counts as a half turn.
void ConveyorModel::RotateWithBoard(D direction) {
    bool left = _myType == int(ConveyorType::LEFT) || _myType == int(ConveyorType::LEFT_UP) ||
                _myType == int(ConveyorType::LEFT_DOWN);
    // The last number of a ring goes back two instead of on. LEFT would otherwise give 3 + 2 = 5,
    // which the switch takes for a step below 6 and turns into 9.
    int turn = left ? -2 : 2;
    if (direction == D::RIGHT) turn = 1;
    if (direction == D::LEFT) turn = -1;
    int type = _myType + turn;
    // Each group of four numbers is a ring of directions.
    switch (type) {
    // A step past one end of a ring comes in at the other: UP turned left is 0 - 1 = -1 and
    // becomes 3, LEFT. DOWN_LEFT after a half turn is 8 + 2 = 10 and becomes 6, UP_RIGHT.
    case -1: type = 3; break;
    case 4: type = 0; break;
    case 5: type = 9; break;
    case 10: type = 6; break;
    case 11: type = 15; break;
    case 16: type = 12; break;
    default:
        if (type < -1 || type > 16) Log::Error(this, "Unhandled Rotation case in ConveyorModel type: {0}", type);
    }
    SetMyConveyorType(type);
}

// A corner arises only when a straight belt is sent to its side: RIGHT sent UP becomes RIGHT_UP. A
// reversed belt, or one that is a corner already, becomes the straight belt of the new direction.
// The next cell isn't touched.
void ConveyorModel::RedirectToNext(D direction) {
    using enum ConveyorType;
    if (direction < D::UP || direction >= D::NONE || direction == _shiftDir) return;
    constexpr struct {
        ConveyorType from;
        D to;
        ConveyorType corner;
    } corners[] = {{RIGHT, D::UP, RIGHT_UP},   {LEFT, D::UP, LEFT_UP},      {RIGHT, D::DOWN, RIGHT_DOWN},
                   {LEFT, D::DOWN, LEFT_DOWN}, {DOWN, D::LEFT, DOWN_LEFT},  {UP, D::LEFT, UP_LEFT},
                   {UP, D::RIGHT, UP_RIGHT},   {DOWN, D::RIGHT, DOWN_RIGHT}};
    for (auto& [from, to, corner] : corners)
        if (ConveyorType(_myType) == from && direction == to) return SetMyConveyorType(int(corner));
    switch (direction) {
    case D::UP: return SetMyConveyorType(int(UP));
    case D::DOWN: return SetMyConveyorType(int(DOWN));
    case D::LEFT: return SetMyConveyorType(int(LEFT));
    default: return SetMyConveyorType(int(RIGHT));
    }
}

ConveyorLilyModel::ConveyorLilyModel() {
    _type = BlockTypes::CONVEYOR_LILY;
    TileLayer = TileModel::LILY_LAYER;
}

// ---------------------------------------------------------------------- The belts of a board

ConveyorModel* ConveyorSystem::getConveyorAt(int x, int y) const {
    auto* tile = Board.GetActiveTile(x, y);
    return tile ? dynamic_cast<ConveyorModel*>(tile->GetBlockFromLayer(TileModel::CONVEYOR_LAYER)) : nullptr;
}

// When no belt lies ahead, NextX and NextY stay as they were, so an unknown next cell remains
// unknown.
void ConveyorSystem::ConnectNext(ConveyorModel& belt) const {
    auto next = belt.BoardPos + Step(belt.Direction());
    if (belt.Direction() == D::NONE || !getConveyorAt(next.x, next.y)) return;
    belt.NextX = next.x;
    belt.NextY = next.y;
}
void ConveyorSystem::Resolve(ConveyorModel& belt) const {
    // A cell that is already set wins over the direction. This lets a link lead to a belt that
    // isn't a neighbour.
    if (belt.NextX == -1 || belt.NextY == -1) ConnectNext(belt);
    belt.NextConveyor = getConveyorAt(belt.NextX, belt.NextY);
}

void ConveyorSystem::InitConveyorSystem() {
    // Links go first, so that Resolve finds their cells filled and doesn't put the neighbour ahead
    // in their place. A link with no belt at one end is skipped.
    for (auto& link : ConveyorLinks) {
        auto *from = getConveyorAt(link.FromX, link.FromY), *to = getConveyorAt(link.ToX, link.ToY);
        if (!from || !to) continue;
        from->NextX = to->X();
        from->NextY = to->Y();
        from->NextConveyor = to;
    }
    auto work = ConveyorBelts;
    std::vector<const ConveyorModel*> visited;
    while (!work.empty()) {
        auto first = work.back();
        work.pop_back();
        if (!first) continue;
        Resolve(*first);
        auto cycle = std::make_shared<ConveyorCycleModel>();
        cycle->AddConveyor(first);
        // Ends where the chain stops or comes back to its first belt. Each belt on the way is
        // struck from work, so that it doesn't start the same loop again, and is resolved before
        // its NextConveyor is read.
        for (auto* belt = first->NextConveyor.Get(); belt && belt != first.get(); belt = belt->NextConveyor.Get()) {
            auto shared = std::static_pointer_cast<ConveyorModel>(belt->Keep());
            cycle->AddConveyor(shared);
            std::erase(work, shared);
            Resolve(*belt);
            visited.push_back(belt);
            // A next belt that was walked before means that the path won't return to its start.
            // For A to B to C to B, visited holds B and C when C is checked, and C leads to B. The
            // list outlives each walk, so running into an earlier loop is caught too.
            if (std::find(visited.begin(), visited.end(), belt->NextConveyor.Get()) == visited.end()) continue;
            Log::Error(this, "Conveyor cycle might be broken at: {0}, {1}", belt->X(), belt->Y());
            // The emptied loop is still stored, and conveyorShift passes over it.
            cycle->ConveyorPieces.clear();
            break;
        }
        ConveyorCycles.push_back(cycle);
    }
    PrintConveyors();
}

void ConveyorSystem::TakeUp(TileModel& tile) {
    bool isFree = !tile.GetConveyorBlocker() && !tile.GetConveyorLily() && !tile.HasGold();
    if (tile.HasConveyor() && isFree) tile.AddBlock(NewBlock("conveyor_lily"));
}

std::optional<float> ConveyorSystem::StepAfterMove() {
    // The answer tells whether there are loops, not whether one moved, so held loops give the 0.25
    // as well.
    if (!conveyorShift()) return {};
    return 0.25f;
}

void ConveyorSystem::Remove(const BlockModel& gone) {
    auto isGone = [&](auto& belt) { return belt.get() == &gone; };
    std::erase_if(ConveyorBelts, isGone);
    // The whole loop goes, since its other belts no longer close. Addresses are compared, so a
    // block that isn't one of these belts changes nothing.
    std::erase_if(ConveyorCycles, [&](auto& cycle) {
        return std::any_of(cycle->ConveyorPieces.begin(), cycle->ConveyorPieces.end(), isGone);
    });
}

void ConveyorSystem::PrintConveyors() const {
    if (!Log::CanLog(this, LogLevel::Debug)) return;
    for (std::size_t i = 0; i < ConveyorCycles.size(); i++) {
        Log::Debug(this, "------CONVEYOR CYCLE " + std::to_string(i) + "-------");
        for (auto& belt : ConveyorCycles[i]->ConveyorPieces)
            if (auto* tile = Board.GetActiveTile(belt->BoardPos)) {
                auto* load = tile->TransportableBlock();
                Log::Debug(this, belt->PrintMe() + " : " + (load ? load->ToString() : "Empty"));
            }
    }
}

bool ConveyorSystem::conveyorShift() {
    auto holds = [](const BlockModel* block) { return block && !block->Transportable; };
    // Nothing can be carried onto an egg, nor onto the tortoise.
    auto isBlocked = [&](const TileModel* tile) {
        return !tile || tile->GetBlanket() || tile->HasGold() || tile->HasCompanionBlock() ||
               holds(tile->GetStationaryBlock()) || holds(tile->ContainerBlock());
    };
    // All loops are judged before the first one moves, so a shift can't change the verdict on
    // another. A missing tile counts as blocked, which lets MoveConveyorCycle use the tiles
    // without checking them.
    for (auto& cycle : ConveyorCycles)
        cycle->BlockedOff = std::any_of(cycle->ConveyorPieces.begin(), cycle->ConveyorPieces.end(),
                                        [&](auto& belt) { return isBlocked(Board.GetActiveTile(belt->BoardPos)); });
    for (auto& cycle : ConveyorCycles)
        if (!cycle->BlockedOff && !cycle->ConveyorPieces.empty()) MoveConveyorCycle(*cycle);
    return !ConveyorCycles.empty();
}

void ConveyorSystem::MoveConveyorCycle(ConveyorCycleModel& cycle) {
    auto& belts = cycle.ConveyorPieces;
    bool closed = belts.back()->NextConveyor == belts.front().get();
    if (!closed) return Log::Error(this, "A conveyor is disconnected at {0}", belts.front()->PrintMe());
    struct Load {
        BlockPtr block, lily;
    };
    auto take = [&](TileModel& tile) {
        return Load{tile.RemoveTransportableBlock(), tile.RemoveBlockFromLayer(TileModel::LILY_LAYER)};
    };
    auto place = [](TileModel& tile, Load& load) {
        tile.SetTransportableBlock(std::move(load.block));
        tile.AddBlock(std::move(load.lily));
    };
    // The first cell is emptied before the round and filled after it. With loads a, b and c on
    // three belts, b is lifted before a is put down, then c before b, and c ends on the first
    // belt.
    auto& first = *Board.GetActiveTile(belts[0]->BoardPos);
    Load carried = take(first);
    for (std::size_t i = 1; i < belts.size(); i++) {
        auto& tile = *Board.GetActiveTile(belts[i]->BoardPos);
        auto next = take(tile);
        place(tile, carried);
        carried = std::move(next);
    }
    place(first, carried);
    Board.maxDelay = 0.25f;
    // The list is made only for whoever looks.
    if (!Board.ConveyorShiftEvent.Count()) return;
    BoardModel::Path cells;
    for (auto& belt : belts) cells.push_back(belt->BoardPos);
    Board.ConveyorShiftEvent.Invoke(cells);
}

// ---------------------------------------------------------------------- Belts in the editor

void ConveyorSystem::AddConveyorPiece(std::shared_ptr<ConveyorModel> belt) {
    if (std::any_of(ConveyorBelts.begin(), ConveyorBelts.end(),
                    [&](auto& other) { return other && other->BoardPos == belt->BoardPos; }))
        return;
    // Pairs the place of a neighbour with the direction it needs to lead here. For a belt at (3,
    // 3) that is one at (3, 4) going DOWN, or one at (2, 3) going RIGHT. The search ends at the
    // first match.
    constexpr std::pair<Vector2Int, D> towards[] = {
        {{0, 1}, D::DOWN}, {{-1, 0}, D::RIGHT}, {{0, -1}, D::UP}, {{1, 0}, D::LEFT}};
    for (auto& [offset, direction] : towards)
        if (auto* before = getConveyorAt(belt->X() + offset.x, belt->Y() + offset.y);
            before && before->Direction() == direction) {
            before->NextX = belt->X();
            before->NextY = belt->Y();
            break;
        }
    ConnectNext(*belt);
    ConveyorBelts.push_back(belt);
}

// The belt that led here goes back to -1, so that Resolve can work out its next cell afresh.
void ConveyorSystem::RemoveConveyorPiece(ConveyorModel& belt) {
    auto before = std::find_if(ConveyorBelts.begin(), ConveyorBelts.end(), [&](auto& other) {
        return other && other->NextX == belt.X() && other->NextY == belt.Y();
    });
    if (before != ConveyorBelts.end()) {
        (*before)->NextX = -1;
        (*before)->NextY = -1;
    }
    std::erase_if(ConveyorBelts, [&](auto& other) { return other.get() == &belt; });
}

void ConveyorSystem::CheckFocalSeparatedConveyors() {
    auto& areas = Board.Areas;
    for (auto& belt : ConveyorBelts) {
        // A null belt, or one whose next cell holds no belt, gets no areas and is passed over.
        auto* next = belt ? getConveyorAt(belt->NextX, belt->NextY) : nullptr;
        auto *area = next ? areas.At(belt->BoardPos) : nullptr, *nextArea = next ? areas.At(next->BoardPos) : nullptr;
        if (area && nextArea && area->Point != nextArea->Point)
            Log::Warning(this, "Conveyor Belts are not located inside same focal point at: {0} and {1}",
                         belt->PrintMe(), next->PrintMe());
    }
}

// Needed after NextX or NextY has changed. A next cell without a belt clears the reference.
void ConveyorSystem::ReinitConveyorConnections() {
    for (auto& belt : ConveyorBelts)
        if (belt) belt->NextConveyor = getConveyorAt(belt->NextX, belt->NextY);
}
