/*
 * Carries out what befalls a piece on its board: it breaks, changes its count, finds its place in
 * a match, picks up grass or hands its state to a copy. The piece holds no pointer to its tile but
 * looks it up through board and BoardPos each time, so without a board the steps that need a tile
 * are skipped. Views learn of changes through Events.
 */
#include "board/model/block_model.h"
#include "board/rules/board_model.h"
#include "engine/base/registry.h"

static const engine::Register<BlockModel> registered("BlockModel");

TileModel* BlockModel::MyTileModel() const {
    auto* board = MyBoardModel();
    return board ? board->GetTile(BoardPos) : nullptr;
}

void BlockModel::TellCell() {
    if (auto* tile = MyTileModel()) tile->Tell();
}

// The flag goes up only when the count grows, so the comparison has to come before the assignment.
// From 3, a call with 0 stores 1 and leaves the flag alone, yet the event is still raised.
void BlockModel::SetCount(int count) {
    count = std::max(count, 1);
    if (count > _count) CountJustChanged = true;
    _count = count;
    Events.Invoke(&PieceEvents::UpdateCount);
}

bool BlockModel::IsContained() const {
    auto* tile = MyTileModel();
    return tile && tile->ContainerBlock();
}

// This is enough for most boards.
void BlockModel::MakeRoomForPath() { MovePath.reserve(12); }

// A second call answers true and raises no more events; a piece that is locked or unbreakable
// answers false.
bool BlockModel::Break(float delay, bool ignoreEffect) {
    if (!Breakable() || Broken) return Broken;
    // Set before the board is told, so a call that comes back to this piece on the way ends at the
    // check above.
    Broken = true;
    IgnoreBreakEffect = ignoreEffect;
    auto* board = MyBoardModel();
    // A board remembers what breaks.
    auto self = board ? nullptr : Keep();
    if (board) board->BreakBlockEvent(*this, ignoreEffect, delay);
    if (auto* tile = MyTileModel()) tile->RemoveBlockFromLayer(TileLayer);
    Events.Invoke(&PieceEvents::BreakEvent, delay);
    return true;
}

void BlockModel::BreakAsButterflyCombo(TileModel* tile, BoardModel*, float delay) {
    if (tile) Events.Invoke(&PieceEvents::BreakFromButterflyEvent, delay, tile->X(), tile->Y());
}

void BlockModel::SetNumInCombo() {
    auto* combo = DestroyCombo();
    if (!combo) return;
    auto place =
        std::find_if(combo->matches.begin(), combo->matches.end(), [this](auto& block) { return block.get() == this; });
    // 0 means the first place as well as not found. Without a combo the old number stays.
    NumInCombo = place == combo->matches.end() ? 0 : int(place - combo->matches.begin());
}

bool BlockModel::CanSpreadGrass() {
    // Once the flag is set, the tile is no longer asked.
    auto* tile = SpreadGrass ? nullptr : MyTileModel();
    if (tile && tile->HasGrassLayer() && tile->IsSwapLayerExposed()) SpreadGrass = true;
    return SpreadGrass;
}

// Board, lock and count are not taken over: a fresh copy knows a BoardPos but has no tile, and
// counts 1.
void BlockModel::TakeOver(const BlockModel& from) {
    BoardPos = from.BoardPos;
    _type = from._type;
    Color = from.Color;
    TileLayer = from.TileLayer;
    LastMove = from.LastMove;
    Swappable = from.Swappable;
    Broken = from.Broken;
    _properties = from._properties;
    _ownMatchable = from._ownMatchable;
    _ownBreakable = from._ownBreakable;
    Transportable = from.Transportable;
    MovePath = from.MovePath;
    StepCount = from.StepCount;
    BalanceTime = from.BalanceTime;
    IgnoreBreakEffect = from.IgnoreBreakEffect;
    CountJustChanged = from.CountJustChanged;
    CollectForGoal = from.CollectForGoal;
    IsNiceSpawn = from.IsNiceSpawn;
    IsAttachmentFromSpawn = from.IsAttachmentFromSpawn;
    _pointValue = from._pointValue;
}

void BlockModel::Describe(engine::Fields& fields) {
    fields("Type", _type);
    ENGINE_FIELDS(Color, TileLayer, Swappable);
    fields("Matchable", _ownMatchable);
    fields("Breakable", _ownBreakable);
    ENGINE_FIELDS(Transportable, CollectForGoal, IsAttachmentFromSpawn);
    fields("Points", _pointValue);
    constexpr std::pair<const char*, BlockModifier> carried[] = {
        {"PlusTwo", BlockModifier::PLUS2}, {"Stun", BlockModifier::STUN},   {"Coin", BlockModifier::COIN},
        {"Gem", BlockModifier::GEM},       {"Meter", BlockModifier::METER}, {"BahBah", BlockModifier::BAHBAH}};
    for (auto& [name, modifier] : carried) fields(name, _properties[std::size_t(modifier)]);
}
