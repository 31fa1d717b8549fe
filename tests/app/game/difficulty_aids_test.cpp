/*
 * Exercises what the game grants or offers according to a player's progress: level rewards, the
 * price of more moves, offers and help after losses, booster reminders, and the biome, background
 * and stories of a chapter. Many of the functions under test are static and take their input from
 * shared state, namely the received configuration, PlayerState, and GameManager's current level.
 * The tests therefore set that state first and query afterwards, and within a test later steps
 * often rely on what earlier ones left behind.
 */
#include "app/config/biome_config.h"
#include "app/config/game_config.h"
#include "app/config/roarburst_visual_config.h"
#include "app/config/world/petting_drips_config.h"
#include "app/config/world/world_config.h"
#include "app/game/current_level.h"
#include "app/game/difficulty_aids.h"
#include "app/game/game_manager.h"
#include "app/game/level_rewards.h"
#include "app/player/player_levels.h"
#include "app/player/story_progress.h"
#include "app/store/inventory_boosters.h"
#include "app/store/player_currency.h"
#include "board/level/board_util.h"
#include "board/level/in_game_model.h"
#include "engine/base/record.h"
#include "engine/render/picture.h"
#include "gs/data/json.h"
#include "tests/support/player_test.h"

namespace {

class DifficultyAidsTest : public PlayerTest {
protected:
    // What the server sends.
    void Tune(std::string_view config) { client->ReceiveConfig(gs::data::JSON::Parse<gs::data::Dictionary>(config)); }
    // Flattens the rewards into text such as "20 Coins 1 Boosters ", so that one comparison covers
    // amounts, types and order. Each reward ends in a blank, which the expected texts must have
    // too.
    static std::string Rewards(std::string_view level) {
        std::string text;
        for (auto& reward : LevelRewardConfig::GetRewardsForLevel(level))
            text += std::to_string(reward.Amount) + " " + std::string(engine::NameOf(reward.Type)) + " ";
        return text;
    }
};

TEST_F(DifficultyAidsTest, HardLevelsPayMore) {
    // The first default reward gives no Type and is expected to come out as Coins.
    Tune(R"({"HardLevels": [2], "SuperHardLevels": [3], "LevelRewardConfig": {
        "DefaultRewards": [{"Amount": 10}, {"Amount": 1, "Type": "Boosters", "BoosterSubType": "BOMB"}],
        "LevelRewardOverrides": [{"LevelName": "mt_3", "Rewards": [{"Amount": 50}]}]}})");
    struct Case {
        int number;
        LevelLocation location;
        const char* name;
        const char* rewards;
    };
    // A hard level doubles the 10 coins to 20 and a super hard one triples them to 30, while the
    // booster count stays 1. An override replaces the defaults and isn't multiplied: mt_3 pays 50,
    // not 150. At HABITAT, number 2 isn't treated as hard.
    for (auto& [number, location, name, rewards] : {Case{1, LevelLocation::MAIN, "mt_1", "10 Coins 1 Boosters "},
                                                    {2, LevelLocation::MAIN, "mt_2", "20 Coins 1 Boosters "},
                                                    {3, LevelLocation::MAIN, "mt_4", "30 Coins 1 Boosters "},
                                                    {3, LevelLocation::MAIN, "mt_3", "50 Coins "},
                                                    {2, LevelLocation::HABITAT, "mt_2", "10 Coins 1 Boosters "}}) {
        // Rewards passes just a name, so the difficulty has to come from this shared level. The
        // row with number 3 and name mt_4 shows it: the coins are tripled although mt_4 is in
        // neither list.
        GameManager->CurrentLevel =
            std::make_shared<CurrentLevel>(location == LevelLocation::MAIN ? "" : name, number, location);
        EXPECT_EQ(Rewards(name), rewards);
    }
    EXPECT_TRUE(GameConfig::instance().LevelRewardConfig->DefaultRewards[1].GetIcon());
}

TEST_F(DifficultyAidsTest, EachRewardOfALevelHasItsPicture) {
    using enum LevelRewardData::LevelRewardType;
    for (auto type : {Coins, VOV, FS, FirstWin, LostLore})
        EXPECT_TRUE((LevelRewardData{.Type = type}.GetIcon())) << engine::NameOf(type);
    // The extra parentheses in the check below keep the preprocessor from taking the comma between
    // the braces as the start of another macro argument.
    for (auto booster : {BoosterType::ROCKET, BoosterType::CROSS, BoosterType::RAINBOW, BoosterType::ROARBURST_METER,
                         BoosterType::SWAP_PIECE, BoosterType::BOMB})
        EXPECT_TRUE((LevelRewardData{.Type = Boosters, .BoosterSubType = booster}.GetIcon()))
            << engine::NameOf(booster);
}

TEST_F(DifficultyAidsTest, MoreMovesCostWhatSuitsThePlayer) {
    EXPECT_FALSE(DesperationManager::IsActive());
    Tune(R"({"DesperationTiers": {"Active": true, "DynamicFirstTier": true, "LevelReq": 2,
        "Rewards": [{"Id": "first"}, {"Id": "second"}]}})");
    EXPECT_FALSE(DesperationManager::IsActive());
    // Being switched on by the configuration isn't enough; LevelReq 2 is met once level 2 has been
    // completed.
    PlayerState::SetMaxLevelCompleted(2);
    EXPECT_TRUE(DesperationManager::IsActive() && DesperationManager::UseDynamicCost());
    int owned = 0;
    // Each pair is a coin balance and its price, chosen on both sides of an edge: 16 coins cost 16
    // but 17 give 0, and 399 still give 0 where 400 cost 21.
    for (auto [coins, cost] : {std::pair(16, 16), {17, 0}, {399, 0}, {400, 21}}) {
        // AddCoinCurrency takes a difference, so exchange returns the previous balance while it
        // stores the new one: going from 17 to 399 adds 382.
        PlayerState::AddCoinCurrency(coins - std::exchange(owned, coins), false);
        EXPECT_EQ(DesperationManager::GetDynamicCost(), cost) << coins;
    }
    // The count of bought moves picks the tier: 0 gives the first, 1 the second, and 2, past the
    // end of the list, stays with the last. By then the dynamic price, meant for the first tier,
    // is off.
    for (auto offer : {"first", "second", "second"}) {
        EXPECT_EQ(DesperationManager::GetDesperationTier()->Id, offer);
        DesperationManager::SetMoreMovesCount(DesperationManager::MoreMovesCount() + 1);
    }
    EXPECT_FALSE(DesperationManager::UseDynamicCost());
}

TEST_F(DifficultyAidsTest, WhoLosesAgainAndAgainGetsOffersAndHelp) {
    OutOfMovesOfferConfig offers{.Enabled = true, .minLevelEnabled = 1};
    // An offer needs both two losses in a row and the minimum level; the first two rows each miss
    // one of these.
    for (auto [losses, level, canShow] : {std::tuple(1, 1, false), {2, 0, false}, {2, 1, true}}) {
        PlayerState::SetValue("tracking.ConsecLosses", losses);
        PlayerState::SetMaxLevelCompleted(level);
        EXPECT_EQ(offers.CanShowOffer(), canShow) << losses << " " << level;
    }
    EXPECT_FALSE(offers.SelectOffer());
    // The loop above left the player at level 1, so the offer that starts at 50 is passed over and
    // the next one is taken.
    offers.Offers = {{.ID = 1, .Name = "late", .MinLevelAvailable = 50}, {.ID = 2, .Name = "now"}};
    ASSERT_TRUE(offers.SelectOffer());
    EXPECT_EQ(offers.SelectOffer()->Name, "now");

    UnstuckerConfig help;
    // Tiers are found by the number in their name, and animals without regard to case. The third
    // value of a reward is added to the second: Zebra gets 5 + 2 = 7, while Lion, which leaves it
    // out, gets 5.
    help.UnstuckerTierStats = {{.Name = "Tier 2", .RoarburstRewards = {{"Lion", 5}, {"Zebra", 5, 2}}}};
    EXPECT_FALSE(help.GetUnstuckerTier(1));
    EXPECT_EQ(help.GetUnstuckerTier(2)->GetReward("lion")->GetRewardAmount(), 5);
    EXPECT_EQ(help.GetUnstuckerTier(2)->GetReward("ZEBRA")->GetRewardAmount(), 7);
}

TEST_F(DifficultyAidsTest, PlayersAreRemindedOfTheirBoosters) {
    Tune(R"({"BoosterReminders": {
        "PregameBoosters": {"Enabled": true, "StartAtLevel": 10, "AttemptCount": 2, "MinBoosterCount": 1},
        "InGameBoosters": {"Enabled": true, "StartAtLevel": 10, "PercentGoalRemaining": 50, "MovesLeft": 5, "MinBoosterCount": 1}}})");
    constexpr auto bomb = PregameItemType::BombSpawnBooster;
    // One booster of each kind meets MinBoosterCount 1; without them no reminder could become
    // ready.
    InventoryManager::AddPregameBooster(bomb, 1);
    InventoryManager::AddPowerups(BoosterType::BOMB, 1);
    for (int number : {9, 10}) {
        CurrentLevel level("", number, LevelLocation::MAIN);
        PlayerState::IncrementLevelAttempts(level.Name());
        // The first attempt is below AttemptCount 2. After the second, level 10 gets the reminder
        // and level 9, below StartAtLevel, doesn't.
        EXPECT_FALSE(PregameBoosterReminderConfig::IsReminderReady(&level, bomb));
        PlayerState::IncrementLevelAttempts(level.Name());
        EXPECT_EQ(PregameBoosterReminderConfig::IsReminderReady(&level, bomb), number == 10);
    }
    EXPECT_FALSE(PregameBoosterReminderConfig::IsReminderReady(nullptr, bomb));

    // The reminder during play depends on moves and goals, so a real level is loaded and its model
    // made the current one.
    auto level = LevelDefinition::FromJson(*ResourceLevel("mt_1").GetJson(), true, "mt_1");
    InGameModel play;
    play.InitFromBoardModel(level->BoardModel, level);
    BoardUtil::SetInGameModel(play);
    // IsReminderReady takes just the booster; the level has to be put into GameManager before the
    // call.
    auto isReady = [](int number) {
        GameManager->CurrentLevel = std::make_shared<CurrentLevel>("", number, LevelLocation::MAIN);
        return InGameBoosterReminderConfig::IsReminderReady(BoosterType::BOMB);
    };
    EXPECT_FALSE(isReady(11));
    play.MyMovesModel->DebugSetMovesLeft(5);
    // Five moves left reach the limit of MovesLeft. Here level 10 itself is still excluded and 11
    // is in, unlike the pregame reminder, which accepts 10.
    EXPECT_TRUE(isReady(11) && !isReady(10));
    EXPECT_FALSE(InGameBoosterReminderConfig::IsReminderReady(BoosterType::ROCKET));
}

TEST_F(DifficultyAidsTest, TheWorldIsThatOfThePlayersChapter) {
    auto biomes = BiomeConfig::instance();
    // The ranges overlap on purpose, and their end is excluded. Chapters 2 and 3 give forest, the
    // later entry where both match; chapter 4 is in neither range and falls back to falls, the
    // first biome. Forest names no music and gets StoneyChilled.
    biomes->Biomes = {{.Name = "falls", .ChapterRange = {{1, 3}}, .MusicName = "Falls"},
                      {.Name = "forest", .Type = BiomeType::RAINFOREST, .ChapterRange = {{2, 4}}}};
    biomes->DefaultBackground = "meadow";
    biomes->LevelBackgrounds = {{"all", "", {{1, 100}}}, {"first", "brook", {{1, 2}}}};
    std::string names;
    for (int chapter : {1, 2, 3, 4}) {
        StoryUtil::SetPlayerChapter(chapter);
        names += biomes->GetCurrentBiome()->Name + " " + BiomeConfig::GetWorldMusicName() + " ";
    }
    EXPECT_EQ(names, "falls Falls forest StoneyChilled forest StoneyChilled falls Falls ");
    EXPECT_EQ(BiomeConfig::GetLevelBackground()->GetPrefabName(), "brook");
    // Level 2 is already outside the range from 1 to 2, so brook gives way to the default
    // background.
    PlayerState::SetCurrentLevel(2);
    EXPECT_EQ(BiomeConfig::GetLevelBackground()->GetPrefabName(), "meadow");

    auto worlds = WorldConfig::instance();
    EXPECT_EQ(WorldConfig::GetWorldEntry("unknown").ShortScenePath(), "MainWorld");
    auto first = std::make_shared<StoryConfig>(), second = std::make_shared<StoryConfig>();
    first->Stories = {{.Name = "intro", .GUID = "a"}};
    second->Stories = {{.Name = "intro", .GUID = "b"}, {.Name = "intro", .GUID = "c"}};
    // The null entry must be skipped by the lookups. Three stories share the name intro, and the
    // search by name returns "b", the first story of the last configuration. The search by GUID
    // returns a pointer into the stored list, not to a copy.
    worlds->WorldList[0].StoryConfigs = {first, nullptr, second};
    EXPECT_EQ(worlds->GetStoryByName("intro")->GUID, "b");
    EXPECT_EQ(worlds->GetStoryByGuid("a"), &first->Stories[0]);
    // With no worlds left, index 0 must yield an entry without a name instead of reading past the
    // list.
    worlds->WorldList.clear();
    EXPECT_EQ(WorldConfig::GetWorldEntry(0).Name, "");
}
}
