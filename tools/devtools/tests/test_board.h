#pragma once
#include "app/game/level_selection.h"
#include "engine/testing/integration_test.h"

class BoardModel;
class InGameModel;

// Boards for tests and tools that bring a scene of their own.

// A level that only tests play.
class TestLevel : public FileLevel {
public:
    // In the project.
    static constexpr auto TEST_CONTENT_PATH = "tools/devtools/tests/levels/";
    explicit TestLevel(std::string_view levelName);
};

// Plays the chosen level on the view that stands in the scene, without the steps of a start.
class TestBoard : public Component {
public:
    std::shared_ptr<BoardModel> b;
    std::shared_ptr<InGameModel> igm;

    void Describe(Fields& fields) override;
    void OnStart() override;
    void BuildLevel();
    void LoadAndSetupLevel(const ILevelSelection& levelSelection);

    // Eleven by eleven cells that want red and blue pieces.
    void SetupLevel2();

    // Two colours in turn.
    void PopulateBoard();
    void GoToLevelSelect();
    Routine WaitToLoadLevelSelect(float delay);

private:
    void ShowLevel(std::shared_ptr<class LevelDefinition> level);
};

// A test on the board that the scene has already.
class BoardTestBase : public engine::IntegrationTest {
public:
    void OnCreated() override;
    void OnUpdate() override;

protected:
    virtual void setupTest() = 0;
    virtual bool checkIfTestPassed() = 0;
    virtual void TearDown() {}
    Ref<BoardModel> _board;
};

// Brings the scene of a board beside that of a test.
class BoardTestManager : public Component {
public:
    void OnCreated() override;
};

// Several tests that share a set-up, one after the other. Each ends with FinishTest, also later on. The fixture fails
// when one of them did, after the last.
class RichIntegrationTest : public engine::IntegrationTest {
public:
    void OnCreated() override { SetUpFixture(); }
    void OnStart() override { AddTests(); }
    void OnUpdate() override;
    void OnDestroyed() override { TearDownFixture(); }
    int Cases() const override { return int(_tests.size()); }

protected:
    // Calls AddTest for each.
    virtual void AddTests() = 0;
    virtual void SetUpFixture() {}
    virtual void TearDownFixture() {}

    // Around each test.
    virtual void SetUp() {}
    virtual void TearDown() {}

    void AddTest(std::function<void()> test) { _tests.push_back({std::move(test)}); }
    void FinishTest();

    // Goes on without the tear-down.
    void Increment();

    // Marks the present test as failed, which goes on.
    void Assert(bool condition, std::string_view failMessage);

private:
    struct FixedIntegrationTest {
        std::function<void()> Test;
        bool HasFailed = false;
    };
    std::vector<FixedIntegrationTest> _tests;
    std::size_t _currentTestIndex = 0;
    bool _isInProgress = false;
};
