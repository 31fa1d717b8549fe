#pragma once
#include "board/model/board_event.h"
#include "core/constants/piece_kinds.h"
#include "core/constants/scores.h"
#include "core/util/vector2_int.h"
#include "engine/base/math.h"
#include "engine/base/ordered_map.h"
#include <array>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

class BlockModel;
class GoalTrackerModel;

using BlockPtr = std::shared_ptr<BlockModel>;

// What the views of a piece hear. A delay is in seconds.
struct PieceEvents {
    PieceEvent<> ChangeTypeEvent, ChangeColorEvent;

    // It broke, or lost a layer.
    PieceEvent<float> BreakEvent;

    // A rocket carried it to a cell.
    PieceEvent<float, int, int> BreakFromButterflyEvent;

    // It stopped a line that came from that direction.
    PieceEvent<float, engine::Vector3> StationaryBlockBlockingEvent;
    PieceEvent<> ClearPathEvent;
    PieceEvent<float, bool, engine::Vector3> RainbowImpactEvent;
    PieceEvent<float> BoosterRainbowImpactEvent, RoarburstPassiveMeterEvent;
    PieceEvent<> UpdateCount;

    // No view is left: gives back what the events hold.
    void Dispose();
};

// What kind of block it is: its type and colour, its name, what it carries, and how the rules take it.
class BlockTraits : public engine::Owner {
public:
    ENGINE_INNER_ENUM(BlockModifier, PLUS2, STUN, SHADE, COIN, GEM, METER, BAHBAH)

    virtual ~BlockTraits() = default;

    // A piece on the board takes another one with ChangeColor.
    BlockColors Color = BlockColors::NONE;
    BlockTypes Type() const { return _type; }

    // Its view changes with it.
    void SetType(BlockTypes type);
    void ChangeColor(BlockColors color);
    EventSet<PieceEvents> Events;

    // What counts as the same: type and colour.
    struct Kind {
        BlockTypes Type = BlockTypes::MATCH;
        BlockColors Color = BlockColors::NONE;
        bool operator==(const Kind&) const = default;
    };
    Kind MyKind() const { return {_type, Color}; }
    bool Equals(const BlockTraits* other) const { return other && other->MyKind() == MyKind(); }

    // For example "ROW_BREAKER".
    std::string_view TypeString() const;

    // For example "BLUE".
    std::string_view ColorString() const;

    // Its name, which is also the name of its prototype: "red", "any_rocket".
    virtual std::string ToString() const;

    // Its name without what it carries.
    std::string BlockName() const;
    virtual std::string ToStringSymbol() const { return ToString().substr(0, 3); }

    // ------------------------------------------------------------------ What it carries
    bool Has(BlockModifier modifier) const { return _properties[std::size_t(modifier)]; }
    void Set(BlockModifier modifier, bool on = true) { _properties[std::size_t(modifier)] = on; }
    bool HasModifier() const { return _properties != decltype(_properties)(); }

    // ------------------------------------------------------------------ How the rules take it
    int Points() const { return _pointValue; }
    virtual bool IsRainbow() const { return _type == BlockTypes::RAINBOW; }
    virtual bool IsLarge() const { return false; }
    virtual bool IsLayered() const { return false; }

    // Otherwise each layer counts as a break.
    virtual bool CountAsOne() const { return true; }
    virtual bool IsAlternator() const { return false; }
    virtual bool IsStationary() const { return false; }
    virtual bool IsSpecialType() const { return false; }
    virtual bool IsPowerUp() const { return false; }
    virtual bool IsContainer() const { return false; }

    // Whether matches beside it hit it.
    virtual bool AdjacentlyBreakable() const { return false; }

    // Whether lines go on behind it.
    virtual bool IsPenetrable() const { return true; }

    // ------------------------------------------------------------------ Kinds of blocks
    // The name of a prototype.
    static std::string TypeStrFromTypeColor(BlockTypes type, BlockColors color);

    // That of the general piece of its type, "any_rocket". It is empty for types that have none.
    static std::string_view GeneralName(BlockTypes type);
    static bool CanHaveAnyColor(BlockTypes type);
    static bool CanHaveColor(BlockTypes type);
    static bool DoesBlockHaveAnyVariants(BlockTypes type);
    static bool IsPowerUpType(BlockTypes type);
    static bool IsDoubleTapToActivate(BlockTypes type);
    static bool IsAnimalType(BlockTypes type);
    static bool IsTimedBlock(const BlockModel* block);
    static bool IsTimedBlock(std::string_view name);
    static bool IsDefaultSpawnEntry(const BlockModel& block);
    static bool IsGoalBlock(const BlockModel& block, const std::vector<std::shared_ptr<GoalTrackerModel>>* goals);
    static bool IsAnyColoredType(const BlockModel* block);
    static bool CanShuffleBlock(const BlockModel* block);
    static bool CanReplaceAsPregameBooster(const BlockModel* block);
    static bool IsBreakableRainbow(const BlockModel* piece, const BlockModel* breaker, bool ignoreEffect);
    static bool IsBlockUnderBlancket(const BlockModel* block);
    static BlockTypes GetRandomPowerUp();

protected:
    // The rules take it otherwise from now on. The cell that it stands on has to tell.
    virtual void TellCell() {}

    BlockTypes _type = BlockTypes::MATCH;

    // Each class has its own.
    int _pointValue = GameConst::SCORE_BASIC_OBJECT;

    // By BlockModifier.
    std::array<bool, 7> _properties{};
};
