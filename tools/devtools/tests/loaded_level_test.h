#pragma once
#include "board/rules/board_model.h"
#include "board/screens/in_game_root.h"
#include "tools/devtools/tests/sub_test.h"

// Stands in the scene of tests that play whole levels: sets their speed, and brings what the game has around a level.
class LoadedLevelTestController : public Component {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnDestroyed() override;

    // With 0 it is ten times that of the game.
    float TestTimeScale = 0;

    // Where the chance of each test begins. With 0 the run decides.
    int RandomSeed = 0;

private:
    std::vector<std::shared_ptr<Template>> _gameTemplates;
};

// A level of the tests on the game's own board, with all its views. It starts as in the game.
class LoadedLevel : public engine::Owner {
public:
    ~LoadedLevel() { Unload(); }

    // A file in TestLevel::TEST_CONTENT_PATH. Calls back when the player could make the first move.
    void Load(std::string_view levelFile, std::function<void()> playable);
    void Unload();

    // These are there from that call on.
    BoardModel& Board() const { return *_board; }
    InGameModel& Session() const { return *_inGameRoot->GetInGameModel(); }

    // Makes a move, whatever the board is doing.
    bool ForceSwap(Vector2Int from, Vector2Int to) const;

private:
    void OnBoardPlayable();
    void PrintBoard();
    Ref<SceneObject> _boardRoot;
    Ref<InGameRoot> _inGameRoot;
    Ref<BoardModel> _board;
    std::function<void()> _playable;
};

// A test of one level. From the first move on it is asked each frame whether it is over, and has set its result by then.
class BaseLoadedLevelTest : public engine::IntegrationTest {
public:
    float TimeLimit() const override { return 30; }
    std::string_view Scene() const override { return "LevelTests"; }
    void OnCreated() override;
    void OnUpdate() override;

    // What the last test shows stays until then.
    void OnDestroyed() override { Level.Unload(); }

protected:
    explicit BaseLoadedLevelTest(std::string_view levelFile) : _levelFile(levelFile) {}
    virtual void setupTest() = 0;
    virtual bool checkIfTestPassed() = 0;

    LoadedLevel Level;
    bool _result = false;

private:
    std::string_view _levelFile;
    bool _initialized = false;
};

// The same as a case of a group. It sets `_finished` and `_result` when it is over.
class BaseLoadedLevelSubTest : public IIntegrationSubTest {
public:
    explicit BaseLoadedLevelSubTest(std::string_view levelFile) : _levelFile(levelFile) {}
    std::string SubTestName() const override { return std::string(_levelFile); }
    void SetupTest() override {
        Level.Load(_levelFile, [this] { SetupAfterLoadFinished(); });
    }
    SubTestStatus GetStatus() const override {
        if (!_finished) return SubTestStatus::running;
        return _result ? SubTestStatus::passed : SubTestStatus::failed;
    }

    // A level rests many times. Only the group's limit of time ends it.
    bool IsOpen() const override { return true; }
    void DestroySubTest() override { Level.Unload(); }

protected:
    virtual void SetupAfterLoadFinished() = 0;
    LoadedLevel Level;
    bool _finished = false, _result = false;

private:
    std::string_view _levelFile;
};
