#pragma once
#include "board/model/directions.h"
#include "board/model/mechanic.h"
#include "board/obstacles/layered_blocks.h"

// Obstacles that cover several cells: the same block stands on each of them. Its own cell is the anchor, its facing
// decides the shape.
class LargeObstacleModel : public LayeredBlockModel {
public:
    static constexpr const char *JSON_X = "x", *JSON_Y = "y";
    static constexpr int BUBBLE_COUNT = 1;
    using Cells = std::vector<Vector2Int>;
    Cells Locations;
    BoardEvent<> AddBubbleEvent;
    BoardEvent<float> PopBubbleEvent;

    LargeObstacleModel(BlockTypes type, int breaks);
    ~LargeObstacleModel() override;
    bool IsLarge() const override { return true; }
    bool IsStationary() const override { return true; }
    std::string ToString() const override { return ShortName(); }
    Direction Facing() const { return _direction; }
    void SetFacing(Direction direction) {
        _direction = direction;
        InitLocations();
    }
    void AddLocation(int x, int y) { Locations.push_back({x, y}); }

    // Has to follow when it was placed or turned.
    void InitLocations() { Locations = GetLocationsForPos(Type(), BoardPos, _direction); }

    // Answers the cells that such an obstacle covers.
    static Cells GetLocationsForPos(BlockTypes type, Vector2Int anchor, Direction facing);

    // The kind that it counts as among the animals that emerge.
    virtual BlockTypes ManagerType() const { return Type(); }
    bool Break(float delay, bool ignoreEffect) override;
    bool HasBubble() const { return _hasBubble; }
    bool CanAddBubble() const { return !_hasBubble && _bubbleCounter < 1; }

    // The bubble takes the next hit.
    void AddBubble();
    void ToJson(JsonWriter& writer) const override;
    static std::shared_ptr<LargeObstacleModel> LargeObstacleFromJson(const engine::Json* json);
    void TakeOver(const LargeObstacleModel& from);
    void Describe(engine::Fields& fields);

protected:
    Direction _direction = Direction::UP;

private:
    void onSwap(int x1, int y1, int x2, int y2);
    bool _hasBubble = false;
    int _bubbleCounter = 0;
};

class LargeSnakeModel : public LargeObstacleModel {
public:
    LargeSnakeModel() : LargeObstacleModel(BlockTypes::LSNAKE, 4) {}
    BlockPtr Copy() const override { return CopyOf(*this); }
};
class SmallSnakeModel : public LargeObstacleModel {
public:
    SmallSnakeModel() : LargeObstacleModel(BlockTypes::SSNAKE, 3) {}
    BlockPtr Copy() const override { return CopyOf(*this); }
};
class CrocModel : public LargeObstacleModel {
public:
    CrocModel() : LargeObstacleModel(BlockTypes::CROC, 5) {}
    BlockPtr Copy() const override { return CopyOf(*this); }
};
class CrocMirrorModel : public LargeObstacleModel {
public:
    CrocMirrorModel() : LargeObstacleModel(BlockTypes::CROCMIRROR, 5) {}
    BlockTypes ManagerType() const override { return BlockTypes::CROC; }
    BlockPtr Copy() const override { return CopyOf(*this); }
};
class HippoModel : public LargeObstacleModel {
public:
    HippoModel() : LargeObstacleModel(BlockTypes::HIPPO, 6) {}
    bool Break(float delay, bool ignoreEffect) override;
    BlockPtr Copy() const override { return CopyOf(*this); }
};

// Blows up the whole board when it breaks.
class LargeAmuletModel : public LargeObstacleModel {
public:
    BoardEvent<> ExplodedEvent;

    LargeAmuletModel();
    bool CountAsOne() const override { return true; }
    bool Break(float delay, bool ignoreEffect) override;

    // Each source counts once.
    void BreakLargeAmuletFromSource(float delay, BlockModel* hitSource);

    // Its turn to go off has come.
    void ExplodeEvent();
    BlockPtr Copy() const override { return CopyOf(*this); }

private:
    std::vector<engine::Ref<BlockModel>> _hitSources;
};

// Drops fruit; lines and bombs hit it twice.
class FruitBasketModel : public LargeObstacleModel {
public:
    FruitBasketModel();
    bool Break(float delay, bool ignoreEffect) override;
    void BreakFruitBasketModelFromSource(float delay, BlockModel* hitSource);
    BlockPtr Copy() const override { return CopyOf(*this); }

private:
    std::vector<engine::Ref<BlockModel>> _hitSources;
};

// A small relative on one cell: it bursts into one colour.
class MiniAmuletModel : public LayeredBlockModel {
public:
    static constexpr int NUM_BREAKS = 3;
    BoardEvent<> DestroyMiniAmuletEvent;

    MiniAmuletModel() { _pointValue = GameConst::POINTVAL_MINI_AMULET; }
    explicit MiniAmuletModel(int breaks);
    bool CountAsOne() const override { return true; }
    std::string ShortName() const override;
    std::string ToString() const override { return ShortName(); }
    bool Break(float delay, bool ignoreEffect) override;
    void Destroy() { DestroyMiniAmuletEvent.Invoke(); }
    BlockPtr Copy() const override { return CopyOf(*this); }
};

// The large obstacles of a board, and the amulets and pies that have broken and wait for their turn to go off.
class LargeObstacles : public Mechanic {
public:
    using Mechanic::Mechanic;

    // In the order in which they came.
    std::vector<std::shared_ptr<LargeObstacleModel>> OnBoard;
    BlockQueue BreakAllPieceQueue, MiniAmuletQueue;

    // An animal clears its cells of everything, other obstacles leave what lies on the ground. What is cleared is
    // forgotten by the whole board.
    void AddLargeObstacleAt(int x, int y, std::shared_ptr<LargeObstacleModel> obstacle, bool isHippo);
    void RemoveLargeObstacle(LargeObstacleModel& obstacle, float delay);
    void Remove(const BlockModel& gone) override;

    // Before each pass, and after each match or combination: they can lose a layer again.
    void ResetLayeredRemoval();

    // Let go off what has waited longest, and all mini amulets. False: nothing waited.
    bool LargeAmuletActions();
    bool MiniAmuletAction();
};
