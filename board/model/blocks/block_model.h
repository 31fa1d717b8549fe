#pragma once
#include "core/event.h"
#include "core/piece_kinds.h"
#include "core/vector2_int.h"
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
    Hidden,  // it neither matches nor breaks
    Normal,  // it matches, and doesn't break
    Exposed, // it does both
    None
};

// A piece or an obstacle on the board: the base of them all, and itself the plain coloured piece. It stands on one layer of one tile, which owns it.
//     if (auto piece = NewBlock("any_rocket")) tile.AddBlock(piece); // game_resource_manager.h
// Pieces are made as copies of prototypes, always as shared ones. A plain pointer to one is for the moment: a hit may take the piece off the board, so whoever
// goes on with it keeps it (Keep).
class BlockModel : public engine::Owner, public std::enable_shared_from_this<BlockModel> {
public:
    ENGINE_INNER_ENUM(BlockModifier, PLUS2, STUN, SHADE, COIN, GEM, METER, BAHBAH)

    BlockModel() = default;
    BlockModel(BlockColors color, BlockTypes type) { Color = color, _type = type; }
    virtual ~BlockModel() = default;

    BlockPtr Keep() { return shared_from_this(); }

    // Seen by the views. A delay is in seconds.
    OzmEventPooled<float> BreakEvent;                                    // it broke, or lost a layer
    OzmEventPooled<float, int, int> BreakFromButterflyEvent;             // a rocket carried it to a cell
    OzmEventPooled<float, engine::Vector3> StationaryBlockBlockingEvent; // it stopped a line that came from that direction
    OzmEventPooled<> ChangeTypeEvent, ChangeColorEvent, ClearPathEvent;
    OzmEventPooled<float, bool, engine::Vector3> RainbowImpactEvent;
    OzmEventPooled<float> BoosterRainbowImpactEvent, RoarburstPassiveMeterEvent;
    OzmEventPooled<> UpdateCount;
    void Dispose(); // its view is gone: gives back what the events of a view hold

    // What it carries
    bool Has(BlockModifier modifier) const { return _properties[int(modifier)]; }
    void Set(BlockModifier modifier, bool on = true) { _properties[int(modifier)] = on; }
    bool HasModifier() const { return _properties != decltype(_properties)(); }

    // What it is
    BlockColors Color = BlockColors::NONE;
    BlockTypes Type() const { return _type; }
    bool Swappable = true, Broken = false;
    bool Matchable() const { return _ownMatchable && _lock != CellLock::Hidden; } // here and now: as it is, and as the lock of its cell lets it
    bool Breakable() const { return _ownBreakable && _lock >= CellLock::Exposed; }
    void SetType(BlockTypes type);
    void ChangeColor(BlockColors color);
    void SetMatchable(bool matchable) { _ownMatchable = matchable; }
    void SetBreakable(bool breakable) { _ownBreakable = breakable; }
    bool OwnMatchable() const { return _ownMatchable; } // whatever the cell does to it
    bool OwnBreakable() const { return _ownBreakable; }
    std::string_view TypeString() const;  // "ROW_BREAKER"
    std::string_view ColorString() const; // "BLUE"
    virtual std::string ToString() const; // its name, which is also the name of its prototype: "red", "any_rocket"
    std::string BlockName() const;        // without what it carries
    virtual std::string ToStringSymbol() const { return ToString().substr(0, 3); }

    bool Transportable = false;         // conveyors carry it
    bool CollectForGoal = true;         // counts for goals when it breaks
    bool IsNiceSpawn = false;           // a favour of its spawner
    bool IsAttachmentFromSpawn = false; // what it carries shows a little later
    int Count() const { return _count; }
    void SetCount(int count); // at least 1
    bool CountJustChanged = false;
    int Points() const { return _pointValue; }

    virtual bool IsRainbow() const { return _type == BlockTypes::RAINBOW; }
    virtual bool IsLarge() const { return false; }
    virtual bool IsLayered() const { return false; }
    virtual bool CountAsOne() const { return true; } // false: each layer counts as a break
    virtual bool IsAlternator() const { return false; }
    virtual bool IsStationary() const { return false; }
    virtual bool IsSpecialType() const { return false; }
    virtual bool IsPowerUp() const { return false; }
    virtual bool IsContainer() const { return false; }
    virtual bool AdjacentlyBreakable() const { return false; } // matches beside it hit it
    virtual bool IsPenetrable() const { return true; }         // lines go on behind it

    // Where it is. What was taken off its cell still knows cell and board, until another cell takes it.
    Vector2Int BoardPos; // column from the left, row from the bottom
    int X() const { return BoardPos.x; }
    int Y() const { return BoardPos.y; }
    int TileLayer = 0; // of the tile that holds it
    int LastMove = 1;  // the frame in which a tile took it
    BoardModel* MyBoardModel() const { return _myBoardModel.Get(); }
    TileModel* MyTileModel() const { return _myTileModel.Get(); }
    void SetMyBoardModel(engine::Ref<BoardModel> board) { _myBoardModel = board; }
    virtual void SetMyTileModel(engine::Ref<TileModel> tile) { _myTileModel = tile; }
    bool IsContained() const; // something lies around its cell
    bool IsSwappable() const { return Swappable && !IsContained(); }

    // Its fall
    std::vector<Vector2Int> MovePath; // the cells it went through
    int StepCount = 0;
    float BalanceTime = 0;
    void StorePathPoint(int x, int y) {
        if (MovePath.empty()) MovePath.reserve(12); // through most boards
        MovePath.push_back({x, y});
    }
    void ClearPath();

    // Its end
    virtual bool Break(float delay, bool ignoreEffect); // answers whether it is broken now
    virtual void BreakAsButterflyCombo(TileModel* tile, BoardModel* board, float delay);
    bool IgnoreBreakEffect = false;
    bool PassMeterOn = true; // what it breaks feeds the meter too, when it carries METER
    // What broke it: the board remembers both until the next turn.
    MatchCombo* DestroyCombo() const { return _destroyCombo.Get(); }
    void SetDestroyCombo(engine::Ref<MatchCombo> combo) { _destroyCombo = combo; }
    BlockModel* BreakerSource() const { return _breakerSource.Get(); }
    void SetBreakerSource(engine::Ref<BlockModel> source) { _breakerSource = source; }
    int NumInCombo = 0; // its place among the pieces of the match
    void SetNumInCombo();

    bool SpreadGrass = false;
    bool CanSpreadGrass(); // once it stood open on grass it takes grass along

    virtual void FinalizeSpawn(const engine::OrderedMap<float>& colorRatios) { (void)colorRatios; } // a spawner has just put it on its cell
    virtual BlockPtr Copy() const { return CopyOf(*this); }                                         // a new piece of its class, not yet on a board
    void TakeOver(const BlockModel& from); // what a copy keeps. A class with more of it has its own, which begins with that of its base
    bool Equals(const BlockModel* other) const { return other && other->Color == Color && other->_type == _type; }

    void Describe(engine::Fields& fields); // the settings of a prototype

    // As levels store it: its name, or an object with the name and what differs from the prototype.
    virtual void ToJson(JsonWriter& writer) const;
    static BlockPtr FromJsonData(const engine::Json* entry); // none for an unknown name

    // Kinds of pieces
    static std::string TypeStrFromTypeColor(BlockTypes type, BlockColors color); // the name of a prototype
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

    struct Kind { // what counts as the same: type and colour
        BlockTypes Type = BlockTypes::MATCH;
        BlockColors Color = BlockColors::NONE;
        bool operator==(const Kind&) const = default;
    };
    Kind MyKind() const { return {_type, Color}; }

protected:
    BlockTypes _type = BlockTypes::MATCH;
    int _pointValue = 100;                                                                                              // each class has its own
    void BeObstacle(BlockTypes type, int layer) { _type = type, TileLayer = layer, Swappable = _ownMatchable = false; } // for constructors
    template <class T> static BlockPtr CopyOf(const T& block) {
        auto copy = std::make_shared<T>();
        copy->TakeOver(block);
        return copy;
    }

private:
    friend class TileModel;
    std::array<bool, 7> _properties{}; // by BlockModifier
    bool _ownMatchable = true, _ownBreakable = true;
    CellLock _lock = CellLock::None; // of the cell it stands on
    int _count = 1;
    engine::Ref<BoardModel> _myBoardModel;
    engine::Ref<TileModel> _myTileModel;
    engine::Ref<MatchCombo> _destroyCombo;
    engine::Ref<BlockModel> _breakerSource;
};
