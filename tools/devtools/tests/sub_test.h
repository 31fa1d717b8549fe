#pragma once
#include "engine/testing/integration_test.h"
#include "tools/devtools/tests/test_util.h"

// Groups of small cases that share one verdict.

enum class SubTestStatus { running, failed, passed };

class IIntegrationSubTest {
public:
    virtual ~IIntegrationSubTest() = default;
    virtual std::string SubTestName() const = 0;
    virtual void SetupTest() = 0;
    virtual SubTestStatus GetStatus() const = 0;

    // Whether a running one can still be decided. Otherwise it has failed.
    virtual bool IsOpen() const;
    virtual void DestroySubTest() = 0;
};

// The cells that are to break in a case. Those off the board are left out.
class BlockBreakOutcome {
public:
    BlockBreakOutcome(int boardWidth, int boardHeight) : _boardWidth(boardWidth), _boardHeight(boardHeight) {}
    bool BoardContainsLocation(Vector2Int location) const;
    void AddIndividualBreak(Vector2Int location);

    // Of several equal ones, the others stay.
    void RemoveIndividualBreak(Vector2Int location);
    void AddMultipleBreaks(const TestUtil::Cells& locations);

    // Failed when another cell broke, passed when all did.
    SubTestStatus GetOutcomeStatusFromDetectedBreakList(const TestUtil::Cells& detected) const;
    void PrintDifferenceFromDetectedOutcome(const Log::Sender& sender, std::string_view subtestName,
                                            const TestUtil::Cells& detected) const;

private:
    int _boardWidth, _boardHeight;
    TestUtil::Cells _expectedBreakLocations;
};

// A case on a board of its own, nine by nine red and blue pieces in turn. It places pieces, says which cells are to
// break, and acts once. It may also, or only, judge whether one block breaks, the target.
class BaseIntegrationSubTest : public IIntegrationSubTest, public engine::Owner {
public:
    void SetupTest() override;
    SubTestStatus GetStatus() const override;

    // Logs a map of the breaks unless it has passed.
    void DestroySubTest() override;

protected:
    virtual void setupIntegrationSubTest() = 0;

    // For setupIntegrationSubTest. Before SetupTest these only log a warning.
    bool SwapLocations(Vector2Int first, Vector2Int second);

    // Sets a piece off, and wears an amulet or a pie down.
    void BreakAtLocation(Vector2Int loc);

    // As if a match hit the cell.
    void BreakBlockAt(Vector2Int loc);
    bool BoardContainsLocation(Vector2Int location) const;
    BlockPtr CreateBlock(std::string_view blockname, Vector2Int location);
    BlockPtr CreateBlockToBreak(std::string_view blockname, Vector2Int location);
    void AddFootprintAt(Vector2Int origin, const TestUtil::Cells& pieces);
    void RemoveFootprintAt(Vector2Int loc);

    std::shared_ptr<BoardModel> _board;
    std::optional<BlockBreakOutcome> _blockBreakOutcome;

    // How it judges.
    BlockPtr _target;

    // If the target carries something, it counts as broken only while it does.
    std::optional<BlockModel::BlockModifier> _targetCarries;
    bool _checkTargetBroken = false, _expectedTargetBreakResult = true;

    // The cells that break don't matter.
    bool _relaxedOutcome = false;

private:
    bool IsSetUp(std::string_view method, std::string_view missing = "_board") const;
    void onBlockBreak(TileModel* tile, BlockModel* block, bool ignoreEffect, float delay);
    bool _invalidBreakDetected = false, _targetWasBroken = false;
    TestUtil::Cells _detectedBreakLocations;
};

// Runs its cases one after the other, each from a new frame on. It passes when all have. One whose board comes to rest
// before it is decided has failed.
class BaseIntegrationTestGroup : public engine::IntegrationTest {
public:
    using SubTests = std::vector<std::unique_ptr<IIntegrationSubTest>>;
    void OnCreated() override;
    void OnUpdate() override;
    void OnDestroyed() override;
    int Cases() const override { return int(_subTests.size()); }
    float TimeLimit() const override { return IntegrationTest::TimeLimit() * float(Cases()); }

protected:
    virtual SubTests MakeSubTests() const = 0;

private:
    void StartSubTest();
    SubTests _subTests;
    std::size_t _current = 0;
    std::vector<std::string> _failed;
};
