#pragma once
#include "board/model/directions.h"
#include "board/model/mechanic.h"
#include "board/obstacles/layered_blocks.h"

// One piece of a belt, on the conveyor layer of its cell.
class ConveyorModel : public BlockModel {
public:
    static constexpr const char *MY_X = "X", *MY_Y = "Y", *NEXT_X = "NextX", *NEXT_Y = "NextY";

    // A corner is named by the way its load comes in and the way it leaves. Numbers are stored.
    ENGINE_INNER_ENUM(ConveyorType, UP, RIGHT, DOWN, LEFT, UP_RIGHT = 6, RIGHT_DOWN, DOWN_LEFT, LEFT_UP, UP_LEFT = 12,
                      RIGHT_UP, DOWN_RIGHT, LEFT_DOWN)
    // The cell of the next piece. It is -1 while that isn't known.
    int NextX = -1, NextY = -1;

    // The board finds it.
    engine::Ref<ConveyorModel> NextConveyor;

    ConveyorModel();
    ConveyorModel(ConveyorType type, int nextX, int nextY);

    // As the number of a ConveyorType.
    int MyConveyorType() const { return _myType; }

    // The direction follows it. Other numbers leave that as it is.
    void SetMyConveyorType(int type);
    ::Direction Direction() const { return _shiftDir; }

    // Finds the cell that it leads to.
    void SetNext();
    bool EqualTo(const ConveyorModel* other) const {
        return other && other->BoardPos == BoardPos && other->_shiftDir == _shiftDir;
    }
    std::string PrintMe() const;
    std::string FullString() const;
    void RotateWithBoard(::Direction direction);
    void RedirectToNext(::Direction direction);
    void ToJson(JsonWriter& writer) const override;
    static std::shared_ptr<ConveyorModel> ConveyorModelFromJson(const engine::Json& json);
    BlockPtr Copy() const override { return CopyOf(*this); }
    void TakeOver(const ConveyorModel& from);

private:
    int _myType = 0;
    ::Direction _shiftDir = ::Direction::UP;
};

// A loop of belts.
class ConveyorCycleModel {
public:
    std::vector<std::shared_ptr<ConveyorModel>> ConveyorPieces;
    bool BlockedOff = false;
    void AddConveyor(std::shared_ptr<ConveyorModel> belt) {
        if (belt) ConveyorPieces.push_back(std::move(belt));
    }
};

// Joins two belts that aren't neighbours.
class ConveyorLink {
public:
    static constexpr const char *JSON_START_X = "fx", *JSON_START_Y = "fy", *JSON_END_X = "tx", *JSON_END_Y = "ty";
    int FromX = 0, FromY = 0, ToX = 0, ToY = 0;
    void ToJson(JsonWriter& writer) const;

    // Answers none when a coordinate is missing.
    static std::optional<ConveyorLink> ConveyorLinkFromJson(const engine::Json& json);
};

// Keeps the loop that it stands on from moving.
class ConveyorBlockerModel : public LayeredBlockModel {
public:
    ConveyorBlockerModel() { _type = BlockTypes::CONVEYOR_BLOCKER; }
    bool IsStationary() const override { return true; }
    bool AdjacentlyBreakable() const override { return false; }
    std::string ShortName() const override { return "conveyor_blocker"; }
    std::string ToString() const override { return ShortName(); }
    bool Break(float, bool) override { return false; }
    BlockPtr Copy() const override { return CopyOf(*this); }
};

// Rides along on the belts.
class ConveyorLilyModel : public LayeredBlockModel {
public:
    ConveyorLilyModel();
    bool AdjacentlyBreakable() const override { return false; }
    std::string ShortName() const override { return "conveyor_lily"; }
    std::string ToString() const override { return ShortName(); }
    bool Break(float, bool) override { return false; }
    BlockPtr Copy() const override { return CopyOf(*this); }
};

// The belts of a board. They carry what lies on them one cell on, after every move.
class ConveyorSystem : public Mechanic {
public:
    using Mechanic::Mechanic;

    // May hold none: a level can name a belt that isn't there.
    std::vector<std::shared_ptr<ConveyorModel>> ConveyorBelts;
    std::vector<ConveyorLink> ConveyorLinks;
    std::vector<std::shared_ptr<ConveyorCycleModel>> ConveyorCycles;

    void SetUp() override { InitConveyorSystem(); }

    // Puts a lily pad on each free cell of a belt.
    void TakeUp(TileModel& tile) override;
    std::optional<float> StepAfterMove() override;

    // A loop that has lost a belt stands still.
    void Remove(const BlockModel& gone) override;

    void InitConveyorSystem();
    ConveyorModel* getConveyorAt(int x, int y) const;
    bool conveyorShift();

    // ------------------------------------------------------------------ For the editor
    void AddConveyorPiece(std::shared_ptr<ConveyorModel> belt);
    void RemoveConveyorPiece(ConveyorModel& belt);
    void CheckFocalSeparatedConveyors();
    void ReinitConveyorConnections();

private:
    void ConnectNext(ConveyorModel& belt) const;
    void Resolve(ConveyorModel& belt) const;
    void PrintConveyors() const;
    void MoveConveyorCycle(ConveyorCycleModel& cycle);
};
