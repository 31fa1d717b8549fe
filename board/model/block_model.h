#pragma once
#include "board/model/block_traits.h"
#include "engine/base/recycled.h"

// A turn makes many short ones.
using BlockQueue = engine::RecycledVector<BlockPtr>;

class BoardModel;
class ColorRatio;
class JsonWriter;
class MatchCombo;
class TileModel;
namespace engine {
class Fields;
struct Json;
}

// How a cell holds its piece, by the container around it. Without one the piece is free.
enum class CellLock : unsigned char {
    // It neither matches nor breaks.
    Hidden,
    // It matches, but doesn't break.
    Normal,
    // It does both.
    Exposed,
    None
};

// A piece or an obstacle on the board: the base of them all, and itself the plain coloured piece. It stands on one
// layer of one tile, which owns it. What kind of block it is stands in block_traits.h.
//     if (auto piece = NewBlock("any_rocket")) tile.AddBlock(piece); // game_resource_manager.h
// Pieces are made as copies of prototypes, always as shared ones. A plain pointer to one is for the moment: a hit may
// take the piece off the board, so whoever goes on with it keeps it (Keep).
class BlockModel : public BlockTraits, public std::enable_shared_from_this<BlockModel> {
    // What a turn asks of each piece again and again lies close together in memory: it begins here.
    bool _ownMatchable = true, _ownBreakable = true;

    // The lock of the cell that it stands on.
    CellLock _lock = CellLock::None;

public:
    BlockModel() = default;
    BlockModel(BlockColors color, BlockTypes type) {
        Color = color;
        _type = type;
    }
    virtual ~BlockModel() = default;

    BlockPtr Keep() { return shared_from_this(); }

    // Here and now: as it is, and as the lock of its cell lets it.
    bool Matchable() const { return _ownMatchable && _lock != CellLock::Hidden; }
    bool Breakable() const { return _ownBreakable && _lock >= CellLock::Exposed; }
    void SetMatchable(bool matchable) {
        _ownMatchable = matchable;
        BlockModel::TellCell();
    }
    void SetBreakable(bool breakable) { _ownBreakable = breakable; }

    // Whatever the cell does to it.
    bool OwnMatchable() const { return _ownMatchable; }
    bool OwnBreakable() const { return _ownBreakable; }
    bool Swappable = true;
    bool Broken = false;

    // Whether conveyors carry it.
    bool Transportable = false;

    // Whether it counts for goals when it breaks.
    bool CollectForGoal = true;

    // Whether it is a favour of its spawner.
    bool IsNiceSpawn = false;

    // What it carries shows a little later.
    bool IsAttachmentFromSpawn = false;

    // If it carries METER, what it breaks feeds the meter too.
    bool PassMeterOn = true;
    bool IgnoreBreakEffect = false;
    bool SpreadGrass = false;
    bool CountJustChanged = false;
    int Count() const { return _count; }

    // It is at least 1.
    void SetCount(int count);

    // Where it is. What was taken off its cell still knows cell and board, until another cell takes it.
    // The column from the left, and the row from the bottom.
    Vector2Int BoardPos;
    int X() const { return BoardPos.x; }
    int Y() const { return BoardPos.y; }

    // The layer of the tile that holds it.
    int TileLayer = 0;

    // The frame in which a tile took it.
    int LastMove = 1;
    BoardModel* MyBoardModel() const { return _myBoardModel.Get(); }
    TileModel* MyTileModel() const;
    void SetMyBoardModel(engine::Ref<BoardModel> board) { _myBoardModel = board; }

    // Whether something lies around it on its cell.
    bool IsContained() const;
    bool IsSwappable() const { return Swappable && !IsContained(); }

    // ------------------------------------------------------------------ Its fall
    // The cells that it went through.
    engine::RecycledVector<Vector2Int> MovePath;
    int StepCount = 0;
    float BalanceTime = 0;
    void StorePathPoint(int x, int y) {
        if (!MovePath.capacity()) MakeRoomForPath();
        MovePath.push_back({x, y});
    }
    void ClearPath() {
        MovePath.clear();
        Events.Invoke(&PieceEvents::ClearPathEvent);
    }

    // ------------------------------------------------------------------ Its end
    // Answers whether it is broken now.
    virtual bool Break(float delay, bool ignoreEffect);
    virtual void BreakAsButterflyCombo(TileModel* tile, BoardModel* board, float delay);

    // What broke it: the board remembers both until the next turn.
    MatchCombo* DestroyCombo() const { return _destroyCombo.Get(); }
    void SetDestroyCombo(engine::Ref<MatchCombo> combo) { _destroyCombo = combo; }
    BlockModel* BreakerSource() const { return _breakerSource.Get(); }
    void SetBreakerSource(engine::Ref<BlockModel> source) { _breakerSource = source; }

    // Its own paw charges the animal's power, or one that what broke it passes on.
    bool FeedsMeter() const {
        auto* source = BreakerSource();
        return Has(BlockModifier::METER) || (source && source->Has(BlockModifier::METER) && source->PassMeterOn);
    }

    // Its place among the pieces of the match.
    int NumInCombo = 0;
    void SetNumInCombo();

    // Once it stood open on grass it takes grass along.
    bool CanSpreadGrass();

    // A spawner has just put it on its cell.
    virtual void FinalizeSpawn(const ColorRatio& colorRatios) { (void)colorRatios; }

    // A new piece of its class that is not yet on a board.
    virtual BlockPtr Copy() const { return CopyOf(*this); }

    // What a copy keeps. A class with more of it has its own, which begins with that of its base.
    void TakeOver(const BlockModel& from);

    // The settings of a prototype.
    void Describe(engine::Fields& fields);

    // As levels store it: its name, or an object with the name and what differs from the prototype.
    virtual void ToJson(JsonWriter& writer) const;

    // There is none for an unknown name.
    static BlockPtr FromJsonData(const engine::Json* entry);

protected:
    void TellCell() override;

    // For constructors.
    void BeObstacle(BlockTypes type, int layer) {
        _type = type;
        TileLayer = layer;
        Swappable = false;
        _ownMatchable = false;
    }
    template <class T> static BlockPtr CopyOf(const T& block) {
        auto copy = engine::MakeRecycled<T>();
        copy->TakeOver(block);
        return copy;
    }

private:
    friend class TileLayers;
    void MakeRoomForPath();
    int _count = 1;
    engine::Ref<BoardModel> _myBoardModel;
    engine::Ref<MatchCombo> _destroyCombo;
    engine::Ref<BlockModel> _breakerSource;
};
