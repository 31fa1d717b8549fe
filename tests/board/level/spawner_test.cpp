/*
 * Draws pieces from spawners, some standing alone and some at the top of a board's columns, and
 * checks which piece comes and why. A spawner can take from a forced queue, from a table of pieces
 * or from colour weights, while goals, limits and dropdown managers hold some pieces back. The
 * tests fill these sources and read the names of what comes through Next, or sample a ratio
 * through Draw. Drawing uses up the queue and changes what the managers count, so the order of the
 * draws matters: later expectations build on earlier ones.
 */
#include "board/level/goal_tracker_model.h"
#include "board/level/spawner_model.h"
#include "board/model/board_config.h"
#include "board/model/dropdown_manager.h"
#include "board/obstacles/layered_blocks.h"
#include "board/rules/areas/spawners.h"
#include "tests/support/board_test.h"
#include <map>

using enum BlockColors;

namespace {

class SpawnerTest : public BoardTest {
protected:
    using Names = std::vector<std::string>;

    static std::shared_ptr<ColorRatio> Ratio(std::initializer_list<ColorRatio::Entry> weights) {
        return std::make_shared<ColorRatio>(weights);
    }
    // Counts how often each name is drawn. A name that never came has no entry, but looking it up
    // with brackets adds one with 0.
    static std::map<std::string, int> Draw(const ColorRatio& ratio, int count) {
        std::map<std::string, int> drawn;
        while (count--) drawn[std::string(SpawnerModel::GetStringFromRatio(ratio))]++;
        return drawn;
    }
    // The same dropsOnBoard is passed for each of the draws. It doesn't grow when a pet comes, so
    // the caller has to say how many are there.
    static Names Next(SpawnerModel& spawner, int count, int dropsOnBoard = 0) {
        Names names;
        while (count--) names.push_back(spawner.SpawnBlock(dropsOnBoard, 0)->ToString());
        return names;
    }
    static auto Goals(std::initializer_list<Goal> goals) {
        auto trackers = std::make_shared<std::vector<std::shared_ptr<GoalTrackerModel>>>();
        for (auto& goal : goals) trackers->push_back(std::make_shared<GoalTrackerModel>(goal));
        return trackers;
    }
    static const Goal pets;
};
// Three pets are wanted, and the limits tested below are set against this number.
const Goal SpawnerTest::pets{Goal::GoalTypes::Collect, BlockColors::NONE, BlockTypes::DROP, 3};

TEST_F(SpawnerTest, ColorsComeByTheirWeightsInHundredths) {
    // The weights become 100, 50, 1 and 0, which add up to 151. Green's 0.004 would be less than a
    // hundredth but is lifted to 1, while a plain zero never comes.
    auto drawn = Draw({{RED, 1}, {BLUE, 0.5f}, {GREEN, 0.004f}, {YELLOW, 0}}, 100'000);
    // These are four standard deviations.
    EXPECT_NEAR(drawn["RED"], 100'000 * 100 / 151, 600);
    EXPECT_NEAR(drawn["BLUE"], 100'000 * 50 / 151, 600);
    EXPECT_NEAR(drawn["GREEN"], 100'000 / 151, 103);
    EXPECT_EQ(drawn.count("YELLOW"), 0u);

    // The 60 is cut to 50 and so equals blue's weight, which leaves about half of the 20,000 draws
    // for each; the lifted green hardly matters. Four standard deviations are 4 * 70.7 = 283.
    drawn = Draw({{RED, 60}, {BLUE, 50}, {GREEN, -2}}, 20'000);
    EXPECT_NEAR(drawn["RED"], 10'000, 283);
    EXPECT_NE(Logged().find("ColorRatio exceeded expected maximum of 50\nColorRatio was negative, setting to 1\n"),
              std::string::npos);

    // Where all weights are zero nothing can be drawn, and red is the answer.
    EXPECT_EQ(SpawnerModel::GetColorFromRatio({{BLUE, 0}}), BlockColors::RED);
    // Logged gives what came since it was last called, so the warnings checked above don't appear
    // again.
    EXPECT_EQ(Logged(), "Trying to get GetStringFromRatio from empty ratio\n");
}

TEST_F(SpawnerTest, ColumnsShareTheQueueOfTheBoard) {
    auto board = std::make_shared<BoardModel>(2, 2);
    board->Spawners.ColorRatioMap =
        std::make_shared<ColorRatioTable>(std::initializer_list<ColorRatioTable::Entry>{{"0", Ratio({{GREEN, 1}})}});
    board->Spawners.ForcedQueue =
        std::make_shared<BlockQueue>(BlockQueue{NewBlock("drop"), nullptr, NewBlock("red"), NewBlock("rainbow")});
    board->InitBoardInGame();
    auto &left = *board->GetTile(0, 1)->GetSpawnerTop(), &right = *board->GetTile(1, 1)->GetSpawnerTop();
    // The pet can't come yet and stays at the head of the queue, and the empty entry is passed
    // over, so red is first. The right column carries on with the rainbow, and when nothing else
    // in the queue may come the weights give green.
    EXPECT_EQ(Next(left, 1), Names{"red"});
    EXPECT_EQ(Next(right, 2), (Names{"rainbow", "green"}));
    EXPECT_EQ(Next(left, 1), Names{"green"});

    // From here on the limits allow a pet, so what still holds it back is the lack of a goal.
    for (auto* spawner : {&left, &right}) {
        spawner->DropBlocksBoardLimit = 1;
        spawner->DropBlocksColumnLimit = 1;
    }
    // Nobody wants a pet.
    EXPECT_EQ(Next(left, 1), Names{"green"});
    board->Spawners.ForcedQueue->push_back(NewBlock("drop_2"));
    // Both columns share the trackers. The pet that waited since the start comes before drop_2,
    // which was queued later.
    left.GoalTrackers = Goals({pets});
    right.GoalTrackers = left.GoalTrackers;
    EXPECT_EQ(Next(right, 1), Names{"drop"});
    // The first is still on the board.
    EXPECT_EQ(Next(left, 1, 1), Names{"green"});
    EXPECT_EQ(Next(left, 1), Names{"drop_2"});

    // The limit of 9 is out of the way now, so the goal of 3 decides: with three on the board none
    // comes, with two one does.
    left.DropBlocksBoardLimit = 9;
    board->Spawners.ForcedQueue->push_back(NewBlock("drop"));
    EXPECT_EQ(Next(left, 1, 3), Names{"green"}) << "all three that are wanted are there";
    EXPECT_EQ(Next(left, 1, 2), Names{"drop"});
}

TEST_F(SpawnerTest, ColorsFollowTheMoves) {
    auto board = std::make_shared<BoardModel>(1, 1);
    auto none = Ratio({{GREEN, 0}});
    // This ratio steps in wherever the map has nothing to draw from.
    board->Spawners.ColorRatios = Ratio({{PURPLE, 1}});
    board->Spawners.ColorRatioMap = std::make_shared<ColorRatioTable>(std::initializer_list<ColorRatioTable::Entry>{
        {"0", Ratio({{RED, 1}})}, {"3", Ratio({{BLUE, 1}})}, {"7", Ratio({{GREEN, 1}})}, {"9", none}});
    board->InitBoardInGame();
    auto& spawner = *board->GetTile(0, 0)->GetSpawnerTop();
    Names colors;
    // Each piece is drawn before its move is counted, so the fourth is the first to come after
    // move 3 and the first blue one. The tenth follows move 9, whose entry has no weight, and
    // falls back to purple.
    for (int move = 1; move <= 10; move++) {
        colors.push_back(Next(spawner, 1)[0]);
        board->Spawners.UpdateColorRatios(move);
    }
    EXPECT_EQ(colors, (Names{"red", "red", "red", "blue", "blue", "blue", "blue", "green", "green", "purple"}));

    (*board->Spawners.ColorRatioMap)["0"] = none;
    board->Spawners.UpdateDefaultSpawners();
    EXPECT_EQ(Next(spawner, 1), Names{"purple"});
    board->Spawners.ColorRatioMap =
        std::make_shared<ColorRatioTable>(std::initializer_list<ColorRatioTable::Entry>{{"5", none}});
    board->Spawners.UpdateDefaultSpawners();
    EXPECT_EQ(Next(spawner, 1), Names{"purple"}) << "also where the first entry isn't the start";
}

TEST_F(SpawnerTest, AWonLevelRefillsWithAllColorsAlike) {
    auto board = LevelDefinition::FromJson(LevelText("every_key"))->BoardModel;
    board->InitBoardInGame();
    // A shoe and a chest would be due.
    for (auto* manager : {board->Spawners.ShoeMgr.get(), board->Spawners.WildboxMgr.get()}) {
        // With none on the board and the waiting moves used up, both managers would bring their
        // piece at the next chance. NormalizeSpawners has to prevent that.
        manager->OnBoard = 0;
        manager->MovesSinceLastCollect = manager->MovesToSpawnDropdownAfterCollect;
    }
    board->Spawners.NormalizeSpawners();
    std::map<std::string, int> drawn;
    for (auto& spawner : board->Spawners.GetActiveSpawners())
        for (auto& name : Next(*spawner, 1500)) drawn[name]++;
    // Six names mean plain colours and nothing else, since a shoe or a chest would add a seventh.
    // With 12,000 draws each colour is due 2000 times, and four standard deviations are about 163.
    EXPECT_EQ(drawn.size(), 6u);
    for (auto& [name, count] : drawn) EXPECT_NEAR(count, 2000, 164) << name;
}

TEST_F(SpawnerTest, ColorsAndTablesFollowTheProgress) {
    auto table = [](const char* name) { return std::make_shared<BlockTable>(BlockTable{{NewBlock(name), 1}}); };
    SpawnerModel level;
    level.SpawnTable = table("rainbow");
    level.DColorRatioMap = std::make_shared<ColorRatioTable>(std::initializer_list<ColorRatioTable::Entry>{
        {"0", Ratio({{RED, 1}})}, {"0.5", Ratio({{BLUE, 1}})}, {"-0.3", Ratio({{GREEN, 1}})}});
    // The tables are keyed by progress, too, and the higher one is put in first on purpose: the
    // result must not hang on their order.
    level.DynamicSpawnTable["0.4"] = table("any");
    level.DynamicSpawnTable["0.2"] = table("any_rocket");
    SpawnerModel spawner(level);
    spawner.DynamicBalanceMode = SpawnerModel::ColorBalanceMode::OBJECTIVE;
    // Below 0.2 the plain table gives the rainbow, and from 0.2 on the rocket. From 0.4 on the
    // table gives "any", which takes its colour from the ratios: red at 0.45, and blue at 0.6
    // because the entry "0.5" is reached.
    for (auto& [progress, piece] :
         {std::pair(0.f, "rainbow"), {0.2f, "any_rocket"}, {0.45f, "red"}, {0.6f, "blue"}, {-0.3f, "rainbow"}}) {
        spawner.UpdateObjectiveColorRatio(progress);
        EXPECT_EQ(Next(spawner, 1), Names{piece}) << progress;
    }
    // The rainbow has no colour to show which ratio is in use, so the pointer is compared with the
    // third entry, "-0.3".
    EXPECT_EQ(spawner.ColorRatios, level.DColorRatioMap->begin()[2].second);
    EXPECT_EQ(Logged(), "");
}

TEST_F(SpawnerTest, TablesGiveWhatMayCome) {
    SpawnerModel spawner;
    spawner.ColorRatios = Ratio({{BLUE, 1}});
    *spawner.SpawnTable = {{NewBlock("rainbow"), 0}, {NewBlock("any_rocket"), 0}};
    // Without any weight the last one comes.
    EXPECT_EQ(Next(spawner, 3), Names(3, "any_rocket"));
    // The name still says "any", but the piece has been given a colour from the ratio.
    EXPECT_EQ(spawner.SpawnBlock(0, 0)->Color, BlockColors::BLUE);

    *spawner.SpawnTable = {{NewBlock("red_shoe"), 1}};
    spawner.ShoeMgr = std::make_shared<DropdownManager>();
    // No shoe is due.
    EXPECT_EQ(Next(spawner, 2), Names(2, "blue"));
    // Two shoes are owed and two may be on the board. Each one that comes is counted by the
    // manager, so the third draw falls back to blue.
    spawner.ShoeMgr->NotSpawned = 2;
    spawner.ShoeMgr->MaxDropdownsOnBoard = 2;
    EXPECT_EQ(Next(spawner, 3), (Names{"red_shoe", "red_shoe", "blue"}));
    EXPECT_EQ(spawner.ShoeMgr->OnBoard, 2);
}

TEST_F(SpawnerTest, NoColorComesTooOftenInARow) {
    BoardConfig::instance().MaxSpawnInARow = 2;
    SpawnerModel spawner;
    // Blue has 1 part in 5001, so chance would hardly ever bring it. That it comes third each time
    // is the work of the limit of 2.
    spawner.ColorRatios = Ratio({{RED, 50}, {BLUE, 0.01f}});
    EXPECT_EQ(Next(spawner, 6), (Names{"red", "red", "blue", "red", "red", "blue"}));

    // A pet or a wildbox of another colour would not be what the goal wants, and what has no colour gets none.
    spawner.GoalTrackers = Goals({pets});
    spawner.DropBlocksBoardLimit = 1;
    spawner.DropBlocksColumnLimit = 1;
    for (auto* name : {"red", "red", "drop", "red_wildbox", "rainbow", "rainbow", "rainbow"})
        spawner.ForcedQueue->push_back(NewBlock(name));
    // Pieces from the queue keep their colour even where the pet and the wildbox stretch the run
    // of red to four.
    for (auto* name : {"red", "red", "drop", "red_wildbox", "rainbow", "rainbow", "rainbow"}) {
        auto piece = spawner.SpawnBlock(0, 0);
        EXPECT_EQ(piece->ToString(), name);
        EXPECT_EQ(piece->Color, std::string_view(name) == "rainbow" ? BlockColors::NONE : BlockColors::RED);
    }
    // With a single colour to choose from the limit gives way, as something has to come.
    spawner.ColorRatios = Ratio({{RED, 1}});
    // There is no other colour.
    EXPECT_EQ(Next(spawner, 4), Names(4, "red"));
}

TEST_F(SpawnerTest, BoardsBeginWithTheColorsOfTheirMap) {
    auto read = [](std::string_view colors) {
        // The text passed in has to start with its own comma, or be empty, to fit behind
        // TileHeight.
        auto level = LevelDefinition::FromJson("{\"BoardModel\": {\"TileWidth\": 2, \"TileHeight\": 2" +
                                               std::string(colors) + "}}");
        level->BoardModel->InitBoardInGame();
        return level->BoardModel;
    };
    auto board = read(R"(, "ColorRatioMap": {"0": {"GREEN": 1, "RED": 2}})");
    EXPECT_EQ(*board->Spawners.InitialColorRatio, (ColorRatio{{GREEN, 1}, {RED, 2}}));
    EXPECT_EQ(Logged(), "");
    board = read("");
    EXPECT_EQ(*board->Spawners.InitialColorRatio, *LevelDefinition::DefaultColorRatios());
    // The missing map is filled in as well, and its first entry is the very object used as the
    // initial ratio, not an equal copy.
    EXPECT_EQ(board->Spawners.ColorRatioMap->begin()->second, board->Spawners.InitialColorRatio);
    EXPECT_EQ(Logged(), "Initial Color Ratio is not set up! Using equal color balance\n");
    // A map whose start has no weight is treated like a missing one.
    board = read(R"(, "ColorRatioMap": {"0": {"GREEN": 0}})");
    EXPECT_EQ(*board->Spawners.InitialColorRatio, *LevelDefinition::DefaultColorRatios());
}
}
