#pragma once
#include "core/constants/piece_kinds.h"
#include "core/events/event.h"
#include "core/util/vector2_int.h"
#include "engine/base/math.h"
#include "engine/base/ordered_map.h"
#include <array>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

class BlockModel;
class BoardModel;
class GoalTrackerModel;
class JsonWriter;
class MatchCombo;
class TileModel;
namespace engine {
class Fields;
struct Json;
}

using BlockPtr = std::shared_ptr<BlockModel>;

// How a cell holds its piece, by the container around it. Without one the piece is free.
enum class CellLock : unsigned char {
    // it neither matches nor breaks
    Hidden,
    // it matches, and doesn't break
    Normal,
    // it does both
    Exposed,
    None
};

// A piece or an obstacle on the board: the base of them all, and itself the plain coloured piece. It stands on one
// layer of one tile, which owns it.
//     if (auto piece = NewBlock("any_rocket")) tile.AddBlock(piece); // game_resource_manager.h
// Pieces are made as copies of prototypes, always as shared ones. A plain pointer to one is for the moment: a hit may
// take the piece off the board, so whoever goes on with it keeps it (Keep).
class BlockModel : public engine::Owner, public std::enable_shared_from_this<BlockModel> {
public:
    ENGINE_INNER_ENUM(BlockModifier, PLUS2, STUN, SHADE, COIN, GEM, METER, BAHBAH)

    BlockModel() = default;
    BlockModel(BlockColors color, BlockTypes type) { Color = color, _type = type; }
    virtual ~BlockModel() = default;

    BlockPtr Keep() { return shared_from_this(); }

    // Seen by the views. A delay is in seconds.
    // it broke, or lost a layer
    OzmEventPooled<float> BreakEvent;
    // a rocket carried it to a cell
    OzmEventPooled<float, int, int> BreakFromButterflyEvent;
    // it stopped a line that came from that direction
    OzmEventPooled<float, engine::Vector3> StationaryBlockBlockingEvent;
    OzmEventPooled<> ChangeTypeEvent, ChangeColorEvent, ClearPathEvent;
    OzmEventPooled<float, bool, engine::Vector3> RainbowImpactEvent;
    OzmEventPooled<float> BoosterRainbowImpactEvent, RoarburstPassiveMeterEvent;
    OzmEventPooled<> UpdateCount;
    // its view is gone: gives back what the events of a view hold
    void Dispose();

    // What it carries
    bool Has(BlockModifier modifier) const { return _properties[int(modifier)]; }
    void Set(BlockModifier modifier, bool on = true) { _properties[int(modifier)] = on; }
    bool HasModifier() const { return _properties != decltype(_properties)(); }

    // What it is
    BlockColors Color = BlockColors::NONE;
    BlockTypes Type() const { return _type; }
    bool Swappable = true, Broken = false;
    // here and now: as it is, and as the lock of its cell lets it
    bool Matchable() const { return _ownMatchable && _lock != CellLock::Hidden; }
    bool Breakable() const { return _ownBreakable && _lock >= CellLock::Exposed; }
    void SetType(BlockTypes type);
    void ChangeColor(BlockColors color);
    void SetMatchable(bool matchable) { _ownMatchable = matchable; }
    void SetBreakable(bool breakable) { _ownBreakable = breakable; }
    // whatever the cell does to it
    bool OwnMatchable() const { return _ownMatchable; }
    bool OwnBreakable() const { return _ownBreakable; }
    // "ROW_BREAKER"
    std::string_view TypeString() const;
    // "BLUE"
    std::string_view ColorString() const;
    // its name, which is also the name of its prototype: "red", "any_rocket"
    virtual std::string ToString() const;
    // without what it carries
    std::string BlockName() const;
    virtual std::string ToStringSymbol() const { return ToString().substr(0, 3); }

    // conveyors carry it
    bool Transportable = false;
    // counts for goals when it breaks
    bool CollectForGoal = true;
    // a favour of its spawner
    bool IsNiceSpawn = false;
    // what it carries shows a little later
    bool IsAttachmentFromSpawn = false;
    int Count() const { return _count; }
    // at least 1
    void SetCount(int count);
    bool CountJustChanged = false;
    int Points() const { return _pointValue; }

    virtual bool IsRainbow() const { return _type == BlockTypes::RAINBOW; }
    virtual bool IsLarge() const { return false; }
    virtual bool IsLayered() const { return false; }
    // false: each layer counts as a break
    virtual bool CountAsOne() const { return true; }
    virtual bool IsAlternator() const { return false; }
    virtual bool IsStationary() const { return false; }
    virtual bool IsSpecialType() const { return false; }
    virtual bool IsPowerUp() const { return false; }
    virtual bool IsContainer() const { return false; }
    // matches beside it hit it
    virtual bool AdjacentlyBreakable() const { return false; }
    // lines go on behind it
    virtual bool IsPenetrable() const { return true; }

    // Where it is. What was taken off its cell still knows cell and board, until another cell takes it.
    // column from the left, row from the bottom
    Vector2Int BoardPos;
    int X() const { return BoardPos.x; }
    int Y() const { return BoardPos.y; }
    // of the tile that holds it
    int TileLayer = 0;
    // the frame in which a tile took it
    int LastMove = 1;
    BoardModel* MyBoardModel() const { return _myBoardModel.Get(); }
    TileModel* MyTileModel() const { return _myTileModel.Get(); }
    void SetMyBoardModel(engine::Ref<BoardModel> board) { _myBoardModel = board; }
    virtual void SetMyTileModel(engine::Ref<TileModel> tile) { _myTileModel = tile; }
    // something lies around its cell
    bool IsContained() const;
    bool IsSwappable() const { return Swappable && !IsContained(); }

    // Its fall
    // the cells it went through
    std::vector<Vector2Int> MovePath;
    int StepCount = 0;
    float BalanceTime = 0;
    void StorePathPoint(int x, int y) {
        // through most boards
        if (MovePath.empty()) MovePath.reserve(12);
        MovePath.push_back({x, y});
    }
    void ClearPath();

    // Its end
    // answers whether it is broken now
    virtual bool Break(float delay, bool ignoreEffect);
    virtual void BreakAsButterflyCombo(TileModel* tile, BoardModel* board, float delay);
    bool IgnoreBreakEffect = false;
    // what it breaks feeds the meter too, when it carries METER
    bool PassMeterOn = true;
    // What broke it: the board remembers both until the next turn.
    MatchCombo* DestroyCombo() const { return _destroyCombo.Get(); }
    void SetDestroyCombo(engine::Ref<MatchCombo> combo) { _destroyCombo = combo; }
    BlockModel* BreakerSource() const { return _breakerSource.Get(); }
    void SetBreakerSource(engine::Ref<BlockModel> source) { _breakerSource = source; }
    // its place among the pieces of the match
    int NumInCombo = 0;
    void SetNumInCombo();

    bool SpreadGrass = false;
    // once it stood open on grass it takes grass along
    bool CanSpreadGrass();

    // a spawner has just put it on its cell
    virtual void FinalizeSpawn(const engine::OrderedMap<float>& colorRatios) { (void)colorRatios; }
    // a new piece of its class, not yet on a board
    virtual BlockPtr Copy() const { return CopyOf(*this); }
    // what a copy keeps. A class with more of it has its own, which begins with that of its base
    void TakeOver(const BlockModel& from);
    bool Equals(const BlockModel* other) const { return other && other->Color == Color && other->_type == _type; }

    // the settings of a prototype
    void Describe(engine::Fields& fields);

    // As levels store it: its name, or an object with the name and what differs from the prototype.
    virtual void ToJson(JsonWriter& writer) const;
    // none for an unknown name
    static BlockPtr FromJsonData(const engine::Json* entry);

    // Kinds of pieces
    // the name of a prototype
    static std::string TypeStrFromTypeColor(BlockTypes type, BlockColors color);
    static bool CanHaveAnyColor(BlockTypes type);
    static bool CanHaveColor(BlockTypes type);
    static bool DoesBlockHaveAnyVariants(BlockTypes type);
    static bool IsPowerUpType(BlockTypes type);
    static bool IsDoubleTapToActivate(BlockTypes type);
    static bool IsAnimalType(BlockTypes type);
    static bool IsDefaultSpawnEntry(const BlockModel& block);
    static bool IsTimedBlock(const BlockModel* block);
    static bool IsTimedBlock(std::string_view name);
    static bool IsGoalBlock(const BlockModel& block, const std::vector<std::shared_ptr<GoalTrackerModel>>* goals);
    static bool IsAnyColoredType(const BlockModel* block);
    static bool CanShuffleBlock(const BlockModel* block);
    static bool CanReplaceAsPregameBooster(const BlockModel* block);
    static bool IsBreakableRainbow(const BlockModel* piece, const BlockModel* breaker, bool ignoreEffect);
    static bool IsBlockUnderBlancket(const BlockModel* block);
    static BlockTypes GetRandomPowerUp();

    // what counts as the same: type and colour
    struct Kind {
        BlockTypes Type = BlockTypes::MATCH;
        BlockColors Color = BlockColors::NONE;
        bool operator==(const Kind&) const = default;
    };
    Kind MyKind() const { return {_type, Color}; }

protected:
    BlockTypes _type = BlockTypes::MATCH;
    // each class has its own
    int _pointValue = 100;
    // for constructors
    void BeObstacle(BlockTypes type, int layer) { _type = type, TileLayer = layer, Swappable = _ownMatchable = false; }
    template <class T> static BlockPtr CopyOf(const T& block) {
        auto copy = std::make_shared<T>();
        copy->TakeOver(block);
        return copy;
    }

private:
    friend class TileLayers;
    // by BlockModifier
    std::array<bool, 7> _properties{};
    bool _ownMatchable = true, _ownBreakable = true;
    // of the cell it stands on
    CellLock _lock = CellLock::None;
    int _count = 1;
    engine::Ref<BoardModel> _myBoardModel;
    engine::Ref<TileModel> _myTileModel;
    engine::Ref<MatchCombo> _destroyCombo;
    engine::Ref<BlockModel> _breakerSource;
};
