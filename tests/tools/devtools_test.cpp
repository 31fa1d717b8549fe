/*
 * Tests the developers' own tools: the cheat console, the helpers and base classes for tests
 * inside the app, and a whole run of those tests. Small groups, cases and fixtures stand between
 * the tests that use them, and some fail on purpose, so that the verdicts of their bases can be
 * checked. Most of these are added to a new object as components, then frames run until there is a
 * verdict. ExpectPasses does without a group and takes single cases through setup, waiting and
 * removal itself.
 */
#include "board/level/in_game_model.h"
#include "board/model/game_resource_manager.h"
#include "board/rules/turn/swap_switch.h"
#include "core/events/global_event.h"
#include "core/text/localize.h"
#include "engine/base/text.h"
#include "engine/render/text/label.h"
#include "engine/scene/scenes.h"
#include "engine/testing/test_run.h"
#include "tests/engine/base/log_lines.h"
#include "tests/engine/platform/folders.h"
#include "tests/support/source_dir.h"
#include "tools/devtools/cheat_console.h"
#include "tools/devtools/tests/block_break_test_base.h"
#include "tools/devtools/tests/hit_target_sub_tests.h"
#include "tools/devtools/tests/loaded_level_test.h"
#include "tools/devtools/tests/test_board.h"

namespace {
class DevtoolsTest : public FolderTest {
protected:
    LogLines log;
};

// ---------------------------------------------------------------------- The console

class ConsoleTest : public DevtoolsTest {
protected:
    std::string Run(std::string_view line) {
        console->FindAndRunCommandWithStringParams(line);
        // The answer is the newest line, so of a command that logs several only the last is seen
        // here.
        return CheatConsole::Logs().back().Condition;
    }
    Ref<Match3CheatConsole> console = SceneObject::Make("Console")->Add<Match3CheatConsole>();
};

TEST_F(ConsoleTest, SetsTheSpeedOfTheGame) {
    struct Case {
        const char* line;
        float scale;
        bool isWrong = false;
    };
    // The cases build on each other, so their order matters. Without a number the speed goes from
    // 0.25 to 1, and from 1 to 8. The refused lines leave the 2 that was set before them, and the
    // last one is refused for its second space.
    for (auto [line, scale, isWrong] : {Case{"TIMESCALE 0.25", 0.25f},
                                        {"timescale", 1},
                                        {"timescale", 8},
                                        {"timescale 2 quickly", 2},
                                        {"timescale -1", 2, true},
                                        {"timescale inf", 2, true},
                                        {"timescale nan", 2, true},
                                        {"timescale soon", 2, true},
                                        {"timescale  3", 2, true}}) {
        CheatConsole::SetIsOpen(true);
        EXPECT_EQ(Run(line), "Time scale set to " + engine::ToText(scale)) << line;
        EXPECT_EQ(engine::Time->TimeScale(), scale) << line;
        // The console keeps two lines. A refused command fills both, first its usage and then the
        // speed, so the usage stands at the front.
        EXPECT_EQ(CheatConsole::Logs().front().Condition.starts_with("Usage: timescale"), isWrong) << line;
        EXPECT_FALSE(CheatConsole::IsOpen());
    }
}

TEST_F(ConsoleTest, ShowsNoSecrets) {
    setenv("BRIDGE", "wood", 1);
    // The value is an ordinary word, so that only the name can tell the console to hide it.
    setenv("BRIDGE_TOKEN", "hush", 1);
    EXPECT_EQ(Run("env BRIDGE"), "BRIDGE=wood");
    EXPECT_EQ(Run("env BRIDGE_TOKEN"), "BRIDGE_TOKEN=(hidden)");
    EXPECT_EQ(Run("env NO_BRIDGE"), "NO_BRIDGE=null");
    std::string all;
    // Listens to lines as they are added, because the log keeps only the last two and the list of
    // all variables is longer.
    console->LogAddedEvent.Register(engine::Nobody, [&](const LogInfo& line) { all += line.Condition + "\n"; });
    Run("env");
    EXPECT_NE(all.find("BRIDGE=wood"), all.npos);
    EXPECT_EQ(all.find("hush"), all.npos);
}

TEST_F(ConsoleTest, IsTheOnlyOneAndKeepsTheLastLines) {
    auto second = SceneObject::Make("Second")->Add<CheatConsole>();
    EXPECT_FALSE(second->Enabled());
    // When the second console goes, it must not take away the instance, which is still the first.
    engine::DestroyNow(&second->Object());
    EXPECT_EQ(CheatConsole::instance(), console);
    for (auto line : {"one", "two"}) engine::Log->Warning(line);
    EXPECT_EQ(Run("fly"), "Command not found");
    // Three lines went in: "one", "two" and the answer to "fly". Two are kept, so "one" is gone
    // and "two" stands at the front.
    EXPECT_EQ(CheatConsole::Logs().size(), 2u);
    EXPECT_EQ(CheatConsole::Logs().front().Condition, "two");
    EXPECT_EQ(CheatConsole::Logs().front().Type, LogInfo::Kind::Warning);
    std::string names;
    for (auto& command : console->Cheats()) names += command.ElementName + " ";
    EXPECT_EQ(names, "ClearCache UnloadUnused TimeScale Env DEBUG_GiveRewards Debug_Collect ");
}

// ---------------------------------------------------------------------- What tests are made of

TEST_F(DevtoolsTest, FootprintsHaveTheirCells) {
    auto column = TestUtil::GenerateColumnFootprint(1);
    EXPECT_EQ(column.size(), 60u);
    // The cells directly left and right of the origin are not part of the column's footprint,
    // though cells of the columns beside it may be.
    for (int x : {-1, 1}) EXPECT_FALSE(TestUtil::DoesListContainSublist(column, TestUtil::Cells{{x, 0}}));
    EXPECT_EQ(TestUtil::GenerateRowFootprint(0).size(), 20u);
    EXPECT_EQ(TestUtil::GenerateXBreakerFootprint().size(), 40u);
    // A square of 5 by 5 without its middle: 25 - 1 = 24.
    EXPECT_EQ(TestUtil::GenerateBombFootprint(2).size(), 24u);
}

TEST_F(DevtoolsTest, AMapShowsWhatBrokeAndWhatShouldHave) {
    // O marks a cell that is in both lists, X one that is only in the second, and a question mark
    // one that is only in the first. A cell in neither stays blank.
    TestUtil::PrintBoardOutcome("Test", "bridge", 2, 1, {{0, 0}}, {{0, 0}, {1, 0}});
    TestUtil::PrintBoardOutcome("Test", "bridge", 2, 1, {{0, 0}}, {});
    EXPECT_EQ(log.Take(),
              (std::vector<std::string>{"bridge:\n - - \n|O|X|\n - - \n", "bridge:\n - - \n|?| |\n - - \n"}));
}

TEST_F(DevtoolsTest, ACaseFailsAtTheFirstStrayBreak) {
    using enum SubTestStatus;
    BlockBreakOutcome outcome(9, 9);
    // The board is 9 by 9, so {9, 0} and {-1, 4} lie outside it and are not waited for. {1, 0} is
    // added twice and taken back once, so it is still awaited beside {2, 0}.
    outcome.AddMultipleBreaks({{1, 0}, {2, 0}, {1, 0}, {9, 0}, {-1, 4}});
    outcome.RemoveIndividualBreak({1, 0});
    EXPECT_EQ(outcome.GetOutcomeStatusFromDetectedBreakList({}), running);
    EXPECT_EQ(outcome.GetOutcomeStatusFromDetectedBreakList({{2, 0}}), running);
    // Neither the order nor a repeated break matters once both awaited cells are there. In the
    // next line {3, 0} was never awaited, which fails the case although {1, 0} is still to come.
    EXPECT_EQ(outcome.GetOutcomeStatusFromDetectedBreakList({{2, 0}, {1, 0}, {2, 0}}), passed);
    EXPECT_EQ(outcome.GetOutcomeStatusFromDetectedBreakList({{2, 0}, {3, 0}}), failed);
}

struct PieceCase : BaseIntegrationSubTest {
    explicit PieceCase(std::string piece) : piece(std::move(piece)) {}
    std::string SubTestName() const override { return "Hits " + piece; }
    void setupIntegrationSubTest() override {
        // Only the piece's own cell is awaited. A piece that breaks its neighbours too therefore
        // fails this case.
        CreateBlockToBreak(piece, {4, 4});
        BreakAtLocation({4, 4});
    }
    std::string piece;
};
struct PieceGroup : BaseIntegrationTestGroup {
    SubTests MakeSubTests() const override {
        SubTests tests;
        // A bomb breaks more than itself.
        for (auto piece : {"yellow", "yellow_bomb_breaker", "green"})
            tests.push_back(std::make_unique<PieceCase>(piece));
        return tests;
    }
};
const Register<PieceGroup> pieceGroup("PieceGroup");

struct EmptyGroup : BaseIntegrationTestGroup {
    SubTests MakeSubTests() const override { return {}; }
};
const Register<EmptyGroup> emptyGroup("EmptyGroup");

TEST_F(DevtoolsTest, AGroupNamesTheCasesThatFailed) {
    GameResourceManager::Load();
    auto group = SceneObject::Make("Group")->Add<PieceGroup>();
    EXPECT_TRUE(engine::RunUntil([&] { return group->HasVerdict(); }));
    EXPECT_EQ(group->Reason(), "1 of 3 cases:\n    Hits yellow_bomb_breaker");
    // No frame runs between Add and Reason, so a group without cases has to fail as soon as it is
    // added.
    EXPECT_EQ(SceneObject::Make("Group")->Add<EmptyGroup>()->Reason(), "it lacks cases");
}

// Takes the cases one after another. Each is removed before the next is set up, so the same case
// may be given twice.
void ExpectPasses(std::initializer_list<BaseIntegrationSubTest*> cases) {
    for (auto* each : cases) {
        each->SetupTest();
        EXPECT_EQ(each->GetStatus(), SubTestStatus::running) << each->SubTestName();
        // Also ends when nothing is pending any more. A case that can't come to a verdict then
        // fails at the next check and doesn't hold up the test.
        engine::RunUntil([&] { return each->GetStatus() != SubTestStatus::running || !IsAnythingPending(); });
        EXPECT_EQ(each->GetStatus(), SubTestStatus::passed) << each->SubTestName();
        each->DestroySubTest();
    }
}
TEST_F(DevtoolsTest, RocketsTakeAlongWhatTheyAreSwappedWith) {
    GameResourceManager::Load();
    RocketSwapSubTest row("green_row_breaker", TestUtil::GenerateRowFootprint(0), 1);
    RocketSwapSubTest bomb("green_bomb_breaker", BombFootprint(1), 1);
    RocketSwapSubTest plain("green", TestUtil::GenerateMatchObjectFootprint(), 4);
    ComboRainbowRocketSwapSubTest one(1), three(3);
    ExpectPasses({&row, &bomb, &plain, &one, &three});
}
TEST_F(DevtoolsTest, ACaseCanBeRunAgain) {
    GameResourceManager::Load();
    HitTargetSubTest amulet({"red_mini_amulet", {8, 0}}, "rocks_1");
    // The second round must begin afresh: breaks remembered from the first would give it a verdict
    // before anything has happened.
    ExpectPasses({&amulet, &amulet});
}
TEST_F(DevtoolsTest, ACaseCanExpectThatItsTargetStays) {
    GameResourceManager::Load();
    using Breaker = BreakerHitsTargetSubTest;
    // The false says that the target has to outlast the bomb. The next case passes true and waits
    // for its target to break.
    Breaker thick(Breaker::Bomb, "rocks_6", {}, false);
    Breaker far(Breaker::Bomb, "yellow", {}, true, {{2, 2}});
    ExpectPasses({&thick, &far});
}

struct HastyCase : PieceCase {
    // A constructor runs before SetupTest can make a board. Each of these calls has to notice
    // that, log one line and leave the missing objects alone. Their order is that of the lines
    // expected in the test below.
    HastyCase() : PieceCase("yellow") {
        SwapLocations({0, 0}, {1, 0});
        CreateBlockToBreak("yellow", {0, 0});
        AddFootprintAt({0, 0}, {});
    }
};
TEST_F(DevtoolsTest, ACaseIsWarnedThatItHasNoBoardYet) {
    HastyCase hasty;
    EXPECT_EQ(log.Take(),
              (std::vector<std::string>{
                  "Method SwapLocations() can not be called before SetupTest(). (_board == null)",
                  "Method CreateBlockToBreak() can not be called before SetupTest(). (_blockBreakOutcome == null)",
                  "Foot print locations must be provided. (footprintPieces == null)"}));
}

TEST_F(DevtoolsTest, AnUnknownPieceIsNamed) {
    GameResourceManager::Load();
    // There is no board here, so the unknown name has to be noticed before the board is used.
    EXPECT_THROW(TestUtil::CreateBlockFromName(nullptr, 0, 0, "yelow"), std::runtime_error);
}

// Nothing may match by itself, and the board mustn't be shuffled before the first move.
TEST_F(DevtoolsTest, EveryLevelOfTheTestsWaitsForAMove) {
    GameResourceManager::Load();
    std::string folder = SourceDir("/") + std::string(TestLevel::TEST_CONTENT_PATH);
    auto files = engine::Files->List(folder);
    // Without this, an empty or wrong folder would pass, as the loop would have nothing to check.
    // The number changes with the files in the folder.
    EXPECT_EQ(files.size(), 12u);
    for (auto& file : files) {
        auto level = LevelDefinition::FromJson(*TestLevel(file).GetJson(), true, file);
        EXPECT_FALSE(level->BoardModel->MatchExists()) << file;
        EXPECT_TRUE(level->BoardModel->HasValidMove()) << file;
    }
    // Reading the levels must not log anything either.
    EXPECT_EQ(log.Take(), std::vector<std::string>());
}

TEST_F(DevtoolsTest, LabelsThatKeepTheirLanguageAreListed) {
    auto panel = SceneObject::Make("Canvas")->AddChild("Panel");
    panel->AddChild("Moves")->Add<engine::Label>()->SetText("12");
    panel->AddChild("Title")->Add<engine::Label>()->SetText("The bridge");
    // Only the two labels made so far get a Localize. "Label" is added afterwards and goes
    // without.
    for (auto& label : engine::FindComponents<engine::Label>()) label->Object().Add<Localize>();
    panel->AddChild("Label")->Add<engine::Label>();
    auto check = SceneObject::Make("Test");
    check->Add(*engine::Type::Find("LocalizationTest"));
    engine::RunFrames(1);
    // Labels that aren't localized are only listed; the check itself still passes.
    EXPECT_TRUE(check->Find<engine::IntegrationTest>()->Passed());
    auto lines = log.Take();
    auto tells = [&](std::string_view end) {
        return std::ranges::count_if(lines, [&](auto& line) { return line.ends_with(end); });
    };
    // Two of the three labels are listed: "Label", which has no Localize, and "Title", which has
    // one but shows plain words. "Moves" shows just a number and isn't counted.
    EXPECT_EQ(tells("Localize:\nCanvas->Panel->Label"), 1);
    EXPECT_EQ(tells("Localize:\nCanvas->Panel->Title"), 1);
    EXPECT_EQ(tells("2 labels aren't localized"), 1);
}

// ---------------------------------------------------------------------- Bases for further tests

struct Fixture : RichIntegrationTest {
    void AddTests() override {
        AddTest([this] { FinishTest(); });
        // Fails and then ends twice on purpose. The failure must not keep the third test from
        // running, and the extra end must not count for it: TearDown runs once for each test, so
        // `ended` comes to 3, not 4.
        AddTest([this] {
            Assert(false, "the bridge is out");
            FinishTest();
            FinishTest();
        });
        AddTest([this] {
            hasRunLast = true;
            FinishTest();
        });
    }
    void TearDown() override { ended++; }
    int ended = 0;
    bool hasRunLast = false;
};
const Register<Fixture> fixture("Fixture");

TEST_F(DevtoolsTest, AFixtureFailsWhenItsLastTestIsDone) {
    auto test = SceneObject::Make("Fixture")->Add<Fixture>();
    engine::RunFrames(10);
    EXPECT_EQ(test->ended, 3);
    EXPECT_TRUE(test->hasRunLast) << "though the one before has ended twice";
    // The one failure is reported for the fixture as a whole, after its last test.
    EXPECT_EQ(test->Reason(), "1 of 3 tests failed");
}

struct OnTheBoardOfTheScene : BoardTestBase {
    void setupTest() override { _board->Swap(0, 0, 1, 0); }
    bool checkIfTestPassed() override { return _board->IsAtRest(); }
};
const Register<OnTheBoardOfTheScene> onTheBoard("OnTheBoardOfTheScene");

TEST_F(DevtoolsTest, ATestCanUseTheBoardOfAnotherScene) {
    SceneObject::Make("Manager")->Add<BoardTestManager>();
    // The board comes from what the manager brings in, which may take some frames. The test is
    // added only then, because its setup swaps two tiles on that board at once.
    ASSERT_TRUE(engine::RunUntil([] { return bool(engine::FindObject("Board")); }));
    auto test = SceneObject::Make("Test")->Add<OnTheBoardOfTheScene>();
    EXPECT_TRUE(engine::RunUntil([&] { return test->HasVerdict(); }));
    EXPECT_TRUE(test->Passed());
}

TEST_F(DevtoolsTest, ABoardCanBePlayedWithoutAStart) {
    GameResourceManager::Load();
    InGameRoot::SetCurrentLevelSelection(std::make_shared<TestLevel>("BoardTestLevel.json"));
    // A level is named after its file, without the ending.
    EXPECT_EQ(InGameRoot::CurrentLevelSelection()->Name(), "BoardTestLevel");
    auto board = SceneObject::Make("Test")->Add<TestBoard>();
    engine::RunFrames(1);
    ASSERT_TRUE(board->b && board->igm);
    EXPECT_EQ(board->b->TileWidth, 8);
    EXPECT_TRUE(SwapSwitch::IsOn());
    board->SetupLevel2();
    EXPECT_EQ(board->b->TileWidth, 11);
    EXPECT_FALSE(board->b->MatchExists());
    EXPECT_EQ(board->igm->GoalTrackers.size(), 2u);
}

struct LevelCase : BaseLoadedLevelSubTest {
    LevelCase() : BaseLoadedLevelSubTest("BoardTestLevel.json") {}
    void SetupAfterLoadFinished() override {
        // The case is decided as soon as its level is loaded: _finished ends it, and _result says
        // whether it passed.
        _finished = true;
        _result = Level.Board().IsAtRest();
    }
};

struct LevelGroup : BaseIntegrationTestGroup {
    SubTests MakeSubTests() const override {
        SubTests levels;
        // The same level twice, so that one is also loaded after another has been played and
        // removed.
        for (int i = 0; i < 2; i++) levels.push_back(std::make_unique<LevelCase>());
        return levels;
    }
};
const Register<LevelGroup> levelGroup("LevelGroup");

TEST_F(DevtoolsTest, LevelsCanBeCasesOfAGroup) {
    engine::LoadScene("LevelTests");
    engine::RunFrames(1);
    auto group = SceneObject::Make("Group")->Add<LevelGroup>();
    EXPECT_TRUE(engine::RunUntil([&] { return group->HasVerdict(); }, 60));
    EXPECT_TRUE(group->Passed()) << group->Reason();
    // Leaves a frame for the last level to be taken away, after which no BoardRoot may remain.
    engine::RunFrames(1);
    EXPECT_FALSE(engine::FindObject("BoardRoot"));
}

// ---------------------------------------------------------------------- All tests inside the app

TEST_F(DevtoolsTest, ASecondRunLeavesNoMoreThanTheFirst) {
    // Runs all tests inside the app, goes back to their scene and counts what is left: components,
    // hidden ones too, live calls, and the listeners of two global events.
    auto countAfterRun = [] {
        EXPECT_TRUE(engine::Testing->Begin({"all"}));
        EXPECT_TRUE(engine::RunUntil([] { return engine::Testing->Done(); }, 1000));
        engine::LoadScene("Tests");
        // Gives what belonged to the scene before a few frames to go, so that it isn't counted as
        // left over.
        engine::RunFrames(3);
        auto& events = *GlobalEvent;
        return std::vector<std::size_t>{engine::FindComponents<Component>(Hidden::Include).size(),
                                        engine::Schedule->Live(), std::size_t(events.BoardPlayable.Count()),
                                        std::size_t(events.PopsicleCollected.Count())};
    };
    // The first run sets the measure, since it may make things once that then stay. Whatever a
    // second run adds to them is left behind anew each time.
    auto first = countAfterRun();
    EXPECT_EQ(countAfterRun(), first);
    // Equal counts alone would not show calls that the first run left and the second did not add
    // to, so the number of live calls is checked by itself.
    EXPECT_EQ(first[1], 1u) << "calls are pending beside the clock of the clan service";
}
}
