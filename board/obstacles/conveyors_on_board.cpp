// Belts carry what lies on them one cell on, after every move.
#include "board/level/level_definition.h"
#include "board/obstacles/conveyors.h"
#include "board/rules/board_model.h"
#include "core/log/assert.h"
#include "core/log/log.h"

using D = Direction;

ConveyorModel* BoardModel::getConveyorAt(int x, int y) const {
    auto* tile = GetActiveTile(x, y);
    return tile ? dynamic_cast<ConveyorModel*>(tile->GetBlockFromLayer(TileModel::CONVEYOR_LAYER)) : nullptr;
}

namespace {
void ConnectNext(const BoardModel& board, ConveyorModel& belt) {
    auto next = belt.BoardPos + Step(belt.Direction());
    if (belt.Direction() != D::NONE && board.getConveyorAt(next.x, next.y)) belt.NextX = next.x, belt.NextY = next.y;
}
void Resolve(const BoardModel& board, ConveyorModel& belt) {
    // Only an unknown cell is worked out from the direction: a belt at (2, 5) going RIGHT, with
    // another at (3, 5), gets NextX = 3 and NextY = 5.
    if (belt.NextX == -1 || belt.NextY == -1) ConnectNext(board, belt);
    belt.NextConveyor = board.getConveyorAt(belt.NextX, belt.NextY);
}
}

void BoardModel::InitConveyorSystem() {
    for (auto& link : ConveyorLinks) {
        auto *from = getConveyorAt(link.FromX, link.FromY), *to = getConveyorAt(link.ToX, link.ToY);
        // With the cell filled in here, Resolve has no reason to replace it during the walk below.
        if (from && to) from->NextX = to->X(), from->NextY = to->Y(), from->NextConveyor = to;
    }
    auto work = ConveyorBelts;
    // Gathers the belts that the walks reach, but not those they start from. If a next belt is in
    // here, the walk has entered a ring that leaves out its start, or a loop found earlier.
    std::vector<const ConveyorModel*> visited;
    while (!work.empty()) {
        auto first = work.back();
        work.pop_back();
        if (!first) continue;
        Resolve(*this, *first);
        auto cycle = std::make_shared<ConveyorCycleModel>();
        cycle->AddConveyor(first);
        for (auto* belt = first->NextConveyor.Get(); belt && belt != first.get(); belt = belt->NextConveyor.Get()) {
            auto shared = std::static_pointer_cast<ConveyorModel>(belt->Keep());
            cycle->AddConveyor(shared);
            // Takes the belt out of the copied list, so that the loop isn't gathered once more
            // from another of its belts.
            std::erase(work, shared);
            Resolve(*this, *belt);
            visited.push_back(belt);
            if (std::find(visited.begin(), visited.end(), belt->NextConveyor.Get()) == visited.end()) continue;
            Log::Error(this, "Conveyor cycle might be broken at: {0}, {1}", belt->X(), belt->Y());
            // Without pieces the entry stays in ConveyorCycles but is never moved.
            cycle->ConveyorPieces.clear();
            break;
        }
        ConveyorCycles.push_back(cycle);
    }
    PrintConveyors();
}

void BoardModel::PrintConveyors() const {
    if (!Log::CanLog(this, LogLevel::Debug)) return;
    for (std::size_t i = 0; i < ConveyorCycles.size(); i++) {
        Log::Debug(this, "------CONVEYOR CYCLE " + std::to_string(i) + "-------");
        for (auto& belt : ConveyorCycles[i]->ConveyorPieces)
            if (auto* tile = GetActiveTile(belt->BoardPos)) {
                auto* load = tile->TransportableBlock();
                Log::Debug(this, belt->PrintMe() + " : " + (load ? load->ToString() : "Empty"));
            }
    }
}

bool BoardModel::conveyorShift() {
    auto holds = [](const BlockModel* block) { return block && !block->Transportable; };
    // Has to finish for all loops before the next pass, because moving a loop changes what lies on
    // its tiles.
    for (auto& cycle : ConveyorCycles)
        cycle->BlockedOff = std::any_of(cycle->ConveyorPieces.begin(), cycle->ConveyorPieces.end(), [&](auto& belt) {
            auto* tile = GetActiveTile(belt->BoardPos);
            return !tile || tile->GetBlanket() || holds(tile->GetStationaryBlock()) || holds(tile->ContainerBlock());
        });
    for (auto& cycle : ConveyorCycles)
        if (!cycle->BlockedOff && !cycle->ConveyorPieces.empty()) MoveConveyorCycle(*cycle);
    // True as soon as there are loops, even if each of them was held.
    return !ConveyorCycles.empty();
}

// Relies on conveyorShift having made sure that there is at least one piece and that each piece
// lies on an active tile.
void BoardModel::MoveConveyorCycle(ConveyorCycleModel& cycle) {
    auto& belts = cycle.ConveyorPieces;
    // Checks only the join from the last belt to the first. The joins between were followed when
    // the list was built.
    bool closed = belts.back()->NextConveyor == belts.front().get();
    Assert::That(closed, "A conveyor is disconnected at {0}", belts.front()->PrintMe());
    if (!closed) return;
    struct Load {
        BlockPtr block, lily;
    };
    auto take = [&](TileModel& tile) {
        auto* block = tile.TransportableBlock();
        // The block is kept before it is removed, because the tile might hold the last reference
        // to it. An empty cell gives a null block.
        Load load{block ? block->Keep() : nullptr, nullptr};
        tile.RemoveTransportableBlock();
        load.lily = tile.RemoveBlockFromLayer(TileModel::LILY_LAYER);
        return load;
    };
    auto place = [](TileModel& tile, const Load& load) {
        tile.SetTransportableBlock(load.block);
        tile.AddBlock(load.lily);
    };
    Path cells;
    Load carried = take(*GetActiveTile(belts[0]->BoardPos));
    cells.push_back(belts[0]->BoardPos);
    // Each tile is emptied before it receives the carried load, so two loads never meet in a cell.
    // With loads a and b on two belts, b is lifted, a is set on the second belt, and b goes to the
    // first one after the loop.
    for (std::size_t i = 1; i < belts.size(); i++) {
        auto& tile = *GetActiveTile(belts[i]->BoardPos);
        auto next = take(tile);
        place(tile, carried);
        carried = next;
        cells.push_back(belts[i]->BoardPos);
    }
    place(*GetActiveTile(belts[0]->BoardPos), carried);
    maxDelay = 0.25f;
    ConveyorShiftEvent.Invoke(cells);
}

// ---------------------------------------------------------------------- Belts in the editor

void BoardModel::AddConveyorPiece(std::shared_ptr<ConveyorModel> belt) {
    if (std::any_of(ConveyorBelts.begin(), ConveyorBelts.end(),
                    [&](auto& other) { return other && other->BoardPos == belt->BoardPos; }))
        return;
    // The offset tells where the neighbour lies and the direction how it must point: the one at
    // (-1, 0), to the left, leads here when it goes RIGHT.
    constexpr std::pair<Vector2Int, D> towards[] = {
        {{0, 1}, D::DOWN}, {{-1, 0}, D::RIGHT}, {{0, -1}, D::UP}, {{1, 0}, D::LEFT}};
    for (auto& [offset, direction] : towards)
        if (auto* before = getConveyorAt(belt->X() + offset.x, belt->Y() + offset.y);
            before && before->Direction() == direction) {
            before->NextX = belt->X(), before->NextY = belt->Y();
            break;
        }
    // Works only if the belt ahead is on the board already. If that one is added later, its own
    // search for neighbours makes the link.
    ConnectNext(*this, *belt);
    ConveyorBelts.push_back(belt);
}

void BoardModel::RemoveConveyorPiece(ConveyorModel& belt) {
    auto before = std::find_if(ConveyorBelts.begin(), ConveyorBelts.end(), [&](auto& other) {
        return other && other->NextX == belt.X() && other->NextY == belt.Y();
    });
    if (before == ConveyorBelts.end()) return;
    (*before)->NextX = (*before)->NextY = -1;
    std::erase_if(ConveyorBelts, [&](auto& other) { return other.get() == &belt; });
}

void BoardModel::CheckFocalSeparatedConveyors() {
    // Takes the first area whose range holds the cell, and gives null when there are no areas or
    // none fits.
    auto areaOf = [this](Vector2Int cell) -> const BoardFocalPointModel* {
        if (FocalPoints)
            for (auto& area : *FocalPoints)
                if (area->IsActiveRange(cell.x, cell.y)) return area.get();
        return nullptr;
    };
    for (auto& belt : ConveyorBelts) {
        auto* next = belt ? getConveyorAt(belt->NextX, belt->NextY) : nullptr;
        auto *area = next ? areaOf(belt->BoardPos) : nullptr, *nextArea = next ? areaOf(next->BoardPos) : nullptr;
        if (area && nextArea && area->Point != nextArea->Point)
            Log::Warning(this, "Conveyor Belts are not located inside same focal point at: {0} and {1}",
                         belt->PrintMe(), next->PrintMe());
    }
}

// AddConveyorPiece sets only the cells, so this has to run before NextConveyor matches them again.
void BoardModel::ReinitConveyorConnections() {
    for (auto& belt : ConveyorBelts)
        if (belt) belt->NextConveyor = getConveyorAt(belt->NextX, belt->NextY);
}
