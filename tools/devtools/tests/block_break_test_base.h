#pragma once
#include "engine/testing/integration_test.h"
#include "tools/devtools/tests/test_util.h"

// A test on a board of its own, without views: nine by nine pieces, red and blue in turn, so that nothing matches. It
// sets something up, acts once, and is then asked each frame whether it has passed. When the board has come to rest
// without that, the test has failed.
class BlockBreakTestBase : public engine::IntegrationTest {
public:
    void OnCreated() override;
    void OnUpdate() override;
    void OnDestroyed() override;

protected:
    virtual void setupTest() = 0;
    virtual bool checkIfTestPassed() = 0;

    // Says more about a failure.
    virtual std::string Details() const { return {}; }

    // ------------------------------------------------------------------ Setting up
    // Each piece goes onto its own layer of the cell: "cage_1" lies around what is there. Answers the last one.
    BlockPtr Place(std::string_view blockname, const TestUtil::Cells& cells);
    template <class T> std::shared_ptr<T> Place(std::string_view blockname, Vector2Int cell) {
        return std::dynamic_pointer_cast<T>(Place(blockname, TestUtil::Cells{cell}));
    }
    void PlaceOnRow(std::string_view blockname, int y);

    // Places a piece that was written into a level and read again.
    BlockPtr PlaceAsStored(std::string_view blockname, Vector2Int cell);
    TileModel& At(int x, int y) const { return *_board->GetTile(x, y); }

    // Counts from now on how often the block itself tells that it was hit.
    using HitCount = std::shared_ptr<const int>;
    HitCount CountHits(BlockModel& block);

    // ------------------------------------------------------------------ Acting
    bool Swap(Vector2Int from, Vector2Int to) { return _board->Swap(from.x, from.y, to.x, to.y); }

    // As if a match hit the cell.
    void ForceBreak(Vector2Int cell);

    // ------------------------------------------------------------------ What broke so far
    struct BrokenBlock {
        Vector2Int Cell;
        BlockTypes Type;
        BlockColors Color;
        float Delay;

        // As it was then.
        bool HadPlusTwo;
    };
    std::vector<BrokenBlock> _broken;
    int Broken(BlockTypes type) const {
        return int(std::ranges::count(_broken, type, [](auto& block) { return block.Type; }));
    }

    // Whether all lay on cells of which this holds.
    template <class Rule> bool AllBrokeWhere(Rule rule) const {
        return std::ranges::all_of(_broken, [&](auto& block) { return rule(block.Cell.x, block.Cell.y); });
    }

    std::shared_ptr<BoardModel> _board;

private:
    void OnBlockBreak(TileModel* tile, BlockModel* block, bool ignoreEffect, float delay);
};

// Whether something is still to happen on the boards of a test.
bool IsAnythingPending();
