/*
 * Checks what a CurrentLevel makes of a file name, a number and a location, what the lite reading
 * of level JSON keeps, and how attempts and scores add up in a player's record. The level tests
 * send their settings through Tune and raise the attempts before they construct a level, because
 * they read difficulty and churn help off the finished object. The score test works on PlayerState
 * and follows the results into GameManager's PostGameInfo.
 */
#include "app/config/game_config.h"
#include "app/game/current_level.h"
#include "app/game/game_manager.h"
#include "app/game/level_filter.h"
#include "app/player/player_levels.h"
#include "app/store/player_currency.h"
#include "board/rules/board_model.h"
#include "board/rules/companion/companion_and_rival.h"
#include "core/events/global_event.h"
#include "gs/data/json.h"
#include "tests/support/player_test.h"

namespace {

class CurrentLevelTest : public PlayerTest {
protected:
    void Tune(std::string_view config) { client->ReceiveConfig(gs::data::JSON::Parse<gs::data::Dictionary>(config)); }
};

TEST_F(CurrentLevelTest, ALevelKnowsHowHardItIs) {
    // Level 3 stands in both lists and must come out HARD, so the first list wins; 4 is just in
    // the second and is SUPERHARD. The lists don't reach other locations: number 2 at GOLDGUISE
    // stays EASY.
    Tune(R"({"HardLevels": [2, 3], "SuperHardLevels": [3, 4]})");
    struct {
        const char* file;
        int number;
        LevelLocation location;
        LevelDifficulty difficulty;
    } cases[] = {{"", 1, LevelLocation::MAIN, LevelDifficulty::EASY},
                 {"", 2, LevelLocation::MAIN, LevelDifficulty::HARD},
                 {"", 3, LevelLocation::MAIN, LevelDifficulty::HARD},
                 {"", 4, LevelLocation::MAIN, LevelDifficulty::SUPERHARD},
                 {"mt_2", 2, LevelLocation::GOLDGUISE, LevelDifficulty::EASY}};
    for (auto& each : cases)
        EXPECT_EQ(CurrentLevel(each.file, each.number, each.location).Difficulty, each.difficulty) << each.number;
    int last = GameConfig::MaxPlayableLevel();
    // A number past the last playable level is pulled back to it, and the name follows the
    // corrected number.
    CurrentLevel beyond("", last + 7, LevelLocation::MAIN);
    EXPECT_EQ(beyond.Num, last);
    EXPECT_EQ(beyond.Name(), "mt_" + std::to_string(last));
}

TEST_F(CurrentLevelTest, WhoFailsOftenGetsAnotherFile) {
    Tune(R"({"LevelTuning": [{"Level": "mt_2", "AttemptThreshold": 2, "LevelAlternate": "mt_3"}]})");
    for (int attempts : {1, 2}) {
        PlayerState::IncrementLevelAttempts("mt_2");
        // The level is built anew after each attempt. At one attempt it is a churn target without
        // help; the second reaches AttemptThreshold and swaps the JSON for that of mt_3. Name
        // stays mt_2, the key under which the attempts are counted.
        CurrentLevel level("", 2, LevelLocation::MAIN);
        EXPECT_TRUE(level.ChurnTarget);
        EXPECT_EQ(level.ChurnHelp, attempts == 2);
        EXPECT_EQ(level.GetJson(), ResourceLevel(attempts == 2 ? "mt_3" : "mt_2").GetJson());
        EXPECT_EQ(level.Name(), "mt_2");
    }
    EXPECT_FALSE(CurrentLevel("mt_2", 2, LevelLocation::GOLDGUISE).ChurnTarget);
}

TEST_F(CurrentLevelTest, LittleIsReadOfALevel) {
    // Tiles holds a text here, so the reading would fail if it tried to interpret the tiles. Of
    // the four suggested animals the first three are kept.
    auto level = LevelFilterUtils::FromJsonLite(R"({
        "BoardModel": {"CompanionPath": [{"x": 3}, {"x": 4}], "Tiles": "never looked at"},
        "FocalPoints": [], "InfinitePath": true, "SuggestedAnimals": ["Lion", "Zebra", "Panda", "Fox"]})",
                                                true);
    EXPECT_TRUE(level->IsLongLevel && level->InfinitePath);
    EXPECT_EQ(level->BoardModel->Walkers.CompanionPath.size(), 2u);
    EXPECT_EQ(std::vector<std::string>(level->SuggestedAnimals.begin(), level->SuggestedAnimals.end()),
              (std::vector<std::string>{"Lion", "Zebra", "Panda"}));
    // An empty object is still a readable level, just not a long one, whereas JSON that breaks off
    // throws.
    EXPECT_FALSE(LevelFilterUtils::FromJsonLite("{}", true)->IsLongLevel);
    EXPECT_ANY_THROW(LevelFilterUtils::FromJsonLite("{\"BoardModel\": {", true));
}

TEST_F(CurrentLevelTest, ARecordKeepsTheBestScore) {
    int completed = 0;
    GlobalEvent->LevelComplete.Register(engine::Nobody, [&] { completed++; });
    EXPECT_FALSE(PlayerState::GetLevelRecord("mt_1"));
    // The first attempt doesn't count as having played: the answer turns true at the second.
    for (bool hasPlayed : {false, true, true}) {
        PlayerState::IncrementLevelAttempts("mt_1");
        EXPECT_EQ(PlayerState::HasPlayedLevel("mt_1"), hasPlayed);
    }
    int leaves = PlayerState::GetLeavesBalance();
    struct {
        int score;
        bool won;
        int best, leaves;
        bool isNewHighScore;
    } cases[] = {
        {800, true, 800, 1, true}, {500, true, 800, 2, false}, {900, false, 900, 2, false}, {900, true, 900, 3, true}};
    // The rows build on each other. 500 after 800 pays a leaf but keeps the best score, a lost 900
    // changes nothing, and the same 900 won becomes the new best. The leaves column is a running
    // total and also equals the number of LevelComplete events.
    for (auto& each : cases) {
        // Without this reset a newHighScore left by an earlier row could pass for the result of
        // this one.
        GameManager->PostGameInfo = {};
        PlayerState::CompleteLevel("mt_1", each.score, each.won);
        EXPECT_EQ(PlayerState::GetLevelRecord(1)->Score, each.best);
        EXPECT_EQ(PlayerState::GetLevelRecord(1)->Attempts, 3);
        EXPECT_EQ(PlayerState::GetLeavesBalance(), leaves + each.leaves);
        EXPECT_EQ(GameManager->PostGameInfo.newHighScore, each.isNewHighScore);
        EXPECT_EQ(GameManager->PostGameInfo.amountWon, int(each.won));
        EXPECT_EQ(GameManager->PostGameInfo.attempts, 3);
        EXPECT_EQ(completed, each.leaves);
    }
    PlayerState::clearAllScores();
    EXPECT_FALSE(PlayerState::GetLevelRecord("mt_1"));

    // The server may have sent anything.
    PlayerState::SetValue("levels.mt_1.score", "many");
    // Two attempts are enough for the level to count as played, and the unreadable score is taken
    // as 0.
    PlayerState::SetValue("levels.mt_1.attempts", 2);
    EXPECT_TRUE(PlayerState::HasPlayedLevel("mt_1"));
    EXPECT_EQ(PlayerState::GetLevelRecord("mt_1")->Score, 0);
}
}
