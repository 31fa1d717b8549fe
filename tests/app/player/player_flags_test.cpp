/*
 * Checks that names, tutorials, timers, settings and other marks of a player are stored, read back
 * and passed on to listeners and services. The tests write through PlayerState and then look at
 * its getters, at the event hub, or at what the test client counted and logged. The fixture sets
 * the wall clock to one fixed moment before a test body runs, so times in the expected texts are
 * exact. Where a test moves the clock or changes the device, the later expectations of that test
 * build on it.
 */
#include "app/config/game_config.h"
#include "app/config/soak_test.h"
#include "app/player/device/device_state.h"
#include "app/player/player_events.h"
#include "app/player/player_flags.h"
#include "app/player/player_manager.h"
#include "app/player/player_names.h"
#include "app/player/player_settings.h"
#include "app/player/player_timers.h"
#include "app/player/player_tutorials.h"
#include "app/rewards/achievement_data.h"
#include "board/rules/board_model.h"
#include "board/rules/hints/hint.h"
#include "core/events/global_event.h"
#include "engine/audio/audio.h"
#include "engine/platform/device.h"
#include "gs/data/data.h"
#include "gs/data/format.h"
#include "services/haptic_feedback.h"
#include "services/input_controller.h"
#include "services/social/clan_service.h"
#include "services/social/social_service.h"
#include "services/time_manager.h"
#include "tests/support/player_test.h"

namespace {

using Lines = std::vector<std::string>;
// In seconds, like the stored timers. The engine's clock takes milliseconds, hence the factor in
// SetClock.
constexpr std::int64_t start = 1'800'000'000;
void SetClock(std::int64_t seconds) { engine::Time->SetWallTime(seconds * 1000); }

// Being an Owner as well lets a test pass itself to Register as the listener.
class PlayerFlagsTest : public PlayerTest, public engine::Owner {
protected:
    PlayerFlagsTest() { SetClock(start); }
    // Joins the getters into one text, so that a single comparison covers them before and after a
    // restart.
    static std::string Remembered() {
        using namespace PlayerState;
        std::string text = gs::data::Format("name '{0}' baby '{1}' {2} score {3} ", GetPlayerName(), GetBabyName(),
                                            IsBabyNameSet(), GetEventScore("leaves"));
        text += gs::data::Format("coins {0} step {1} request {2} asked {3} ", GetTutorialCoinRefreshAmount(),
                                 GetAnimalBoosterTutorialStep(), LastRequestId(), GetAppRaterRequestLevel());
        text += gs::data::Format("timer {0} valid {1} ", GetTimer("craving"), GetLastValidTimestamp());
        // The order matters to the expected texts: seven marks that begin unset, then three
        // settings that begin switched on, which gives "-------xxx" for a new player.
        for (bool flag : {IsTutorialCompleted("Swap"), IsTutorialCompleted({}, "feeding"), HasSeenAppRater(),
                          HasSeenFriendPage("Lion"), HasJoinedClan(), HasQuitLastLevel(), HasReceivedSocialBenefit(),
                          UseVibration(), UseHints(), UseTilt()})
            text += flag ? 'x' : '-';
        return text;
    }
};

TEST_F(PlayerFlagsTest, WhatThePlayerDidAndChoseOutlivesARestart) {
    EXPECT_EQ(Remembered(),
              "name '' baby 'Baby' False score 0 coins 0 step 0 request  asked 0 timer 0 valid 0 -------xxx");
    PlayerState::SetPlayerName("Ada");
    // An empty name is still a name that was set: the default 'Baby' gives way to '' and
    // IsBabyNameSet turns true.
    PlayerState::SetBabyName("");
    // Counted after the names were set and before the score, so the one upload expected below
    // falls into the score's call or the single frame after it.
    int uploads = client->Uploads;
    PlayerState::SetEventScore("leaves", 120);
    engine::RunFrames(1);
    // The score is sent at once, so that others see it.
    EXPECT_EQ(client->Uploads, uploads + 1);
    PlayerState::SetTutorialCoinRefreshAmount(30);
    for (int step : {1, 2}) PlayerState::ProgressAnimalBoosterTutorial(step);
    PlayerState::SetLastRequestId("r1");
    // Has to come before SetAppRaterRequestLevel, which takes no argument and notes the level
    // reached so far, here 7.
    PlayerState::SetMaxLevelCompleted(7);
    PlayerState::SetAppRaterRequestLevel();
    // With false the server's clock is not asked. The timer holds the present moment, 1800000000.
    PlayerState::SetTimer("craving", false);
    PlayerState::SetLastValidTimestamp();
    PlayerState::TutorialCompleted("Swap", true, false);
    PlayerState::TutorialFeatureUnlock("feeding", true);
    PlayerState::SetSeenAppRater();
    PlayerState::SawFriendPage("Lion");
    PlayerState::SetHasJoinedClan(true);
    PlayerState::SetHasQuitLastLevel(true);
    PlayerState::SetHasReceivedSocialBenefit(true);
    PlayerState::SetUseVibration(false);
    PlayerState::SetUseHints(false);
    PlayerState::SetUseTilt(false);

    std::string after = "name 'Ada' baby '' True score 120 coins 30 step 3 request r1 asked 7 timer 1800000000 valid "
                        "1800000000 xxxxxxx---";
    EXPECT_EQ(Remembered(), after);
    Restart();
    EXPECT_EQ(Remembered(), after);
    PlayerState::ResetBase();
    // The device remembers it, whoever plays.
    EXPECT_TRUE(DeviceState::GetValue<bool>("main.hasSocialBenefit"));
    // The player's own mark went with the reset, and the getter doesn't fall back on the device's.
    EXPECT_FALSE(PlayerState::HasReceivedSocialBenefit());
    PlayerState::RemoveEventScore("leaves");
    EXPECT_FALSE(PlayerState::HasEventScore("leaves"));
}

TEST_F(PlayerFlagsTest, TutorialsAndNamesAreTold) {
    Lines heard;
    GlobalEvent->TutorialCompleted.Register(this, [&](const std::string& id) { heard.push_back(id); });
    // Reads the names while the event is being told, which shows that the new name is stored by
    // then. The first line is "Ada+Baby" because the second name still has its default.
    GlobalEvent->PlayerNameChanged.Register(
        this, [&] { heard.push_back(PlayerState::GetPlayerName() + "+" + PlayerState::GetBabyName()); });
    PlayerState::TutorialCompleted("Swap", true, false);
    PlayerState::TutorialCompleted("Swap", true, true);
    PlayerState::TutorialFeatureUnlock("feeding", false);
    // The second round sets the same names again and must stay silent.
    for (int i = 0; i < 2; i++) {
        PlayerState::SetPlayerName("Ada");
        PlayerState::SetBabyName("Leo");
    }
    EXPECT_EQ(heard, (Lines{"Swap", "feeding", "Ada+Baby", "Ada+Leo"}));

    // With false the unlock was told to the listeners but not stored. With "Swap" given as well,
    // the finished tutorial is enough for a yes.
    EXPECT_FALSE(PlayerState::IsTutorialCompleted({}, "feeding"));
    EXPECT_TRUE(PlayerState::IsTutorialCompleted("Swap", "feeding"));
    // During a soak test even an empty tutorial id counts as completed.
    SoakTest::SetActive(true);
    EXPECT_TRUE(PlayerState::IsTutorialCompleted({}));
}

TEST_F(PlayerFlagsTest, TimersRunByTheClock) {
    LogLines log;
    // When the server's clock can't be relied on, a timer that asks for it is refused: nothing is
    // stored and one line is logged.
    client->ClockValid = false;
    EXPECT_FALSE(PlayerState::SetTimer("craving", true));
    EXPECT_FALSE(PlayerState::HasTimer("craving"));
    EXPECT_EQ(log.Take(), Lines{"Trying to set timer: craving but check server failed"});
    client->ClockValid = true;
    EXPECT_TRUE(PlayerState::SetTimer("craving", true));
    // Of 3600 s, 3000 are left after 600. A clock one second before the timer's start gives 0, not
    // 3601, so setting it back gains no time.
    for (auto [passed, left] : {std::pair(0, 3600), {600, 3000}, {3600, 0}, {-1, 0}}) {
        SetClock(start + passed);
        EXPECT_EQ(PlayerState::TimeLeft("craving", 3600), left) << passed;
    }
    SetClock(start);
    // Removing keeps the key, so HasTimer stays true, but no time is left. The long duration makes
    // this visible: counted from moment 0, 2 * start would still leave 1'800'000'000 s.
    PlayerState::RemoveTimer("craving");
    EXPECT_TRUE(PlayerState::HasTimer("craving"));
    EXPECT_EQ(PlayerState::TimeLeft("craving", 2 * start), 0);

    // As the server sends it back, and what is no moment.
    struct Case {
        gs::data::Value stored;
        std::int64_t read;
    };
    // Signed and unsigned whole numbers are read alike. The largest unsigned one doesn't fit the
    // signed result and gives 0, as do a text, a fraction type and a truth value.
    for (auto& [stored, read] :
         {Case{5, 5}, {std::uint64_t(start), start}, {~std::uint64_t(), 0}, {"5", 0}, {5.0, 0}, {true, 0}}) {
        PlayerState::SetValue("timer.craving", stored);
        EXPECT_EQ(PlayerState::GetTimer("craving"), read) << gs::data::Format("{0}", stored);
    }
    // Unreadable timers give 0 without a line in the log.
    EXPECT_EQ(log.Take(), Lines());
}

TEST_F(PlayerFlagsTest, SettingsReachThePartsThatGoByThem) {
    // The first four marks are two pairs, each the stored setting followed by the service that
    // goes by it. For the two sound groups an x means not muted.
    auto active = [] {
        std::string text;
        for (bool each : {PlayerState::UseVibration(), HapticFeedback::Enabled(), PlayerState::UseTilt(),
                          InputController::Now->UseTilt})
            text += each ? 'x' : '-';
        for (auto group : {"Music", "Effects"}) text += engine::Audio->Find(group)->Muted ? '-' : 'x';
        return text;
    };
    PlayerState::RefreshSettings();
    EXPECT_EQ(active(), "xxxxxx");
    // The setters reach the services themselves, without RefreshSettings.
    PlayerState::SetUseVibration(false);
    PlayerState::SetUseTilt(false);
    EXPECT_EQ(active(), "----xx");

    client->ReceiveState(gs::data::Data::Obj("vibration", true, "tilt", true, "muted_music", true));
    PlayerState::RefreshSettings();
    EXPECT_EQ(active(), "xxxx-x");
    // Off a mobile device vibration and tilt read as off although the state still says true. The
    // muted music stays as it was.
    engine::Device->IsMobile = false;
    engine::Device->Platform = engine::Platform::Linux;
    PlayerState::RefreshSettings();
    EXPECT_EQ(active(), "-----x");
}

TEST_F(PlayerFlagsTest, HintsStopOnTheBoardAtOnce) {
    BoardModel board(2, 2);
    // With 0 as the last argument the hint is active without a frame being run.
    board.OverrideHintSystem(std::make_shared<Hint>(), 0);
    ASSERT_TRUE(board.ActiveHint());
    // The board is not handed over here; the change of the setting has to reach it by itself.
    // Switched on again, it starts out waiting.
    PlayerState::SetUseHints(false);
    EXPECT_FALSE(board.ActiveHint());
    PlayerState::SetUseHints(true);
    EXPECT_EQ(board.CurrentHintState(), BoardModel::HintState::HINT_WAITING);
}

TEST_F(PlayerFlagsTest, AClanOnceJoinedIsRemembered) {
    struct Clans : IClanService {
        std::shared_ptr<ClanModel> MyClan() override { return clan; }
        std::shared_ptr<ClanModel> clan;
    };
    auto clans = std::make_shared<Clans>();
    ServiceManager::SetClanService(clans);
    // The last step has no clan any more, yet the mark stays: UpdateHasJoinedClan sets it and
    // doesn't take it back.
    for (auto [clan, joined] : {std::pair<std::shared_ptr<ClanModel>, bool>(nullptr, false),
                                {std::make_shared<ClanModel>(), true},
                                {nullptr, true}}) {
        clans->clan = clan;
        PlayerState::UpdateHasJoinedClan();
        EXPECT_EQ(PlayerState::HasJoinedClan(), joined);
    }
}

TEST_F(PlayerFlagsTest, TheProfileIsFollowedWhileThereIsAWorld) {
    auto& profile = ServiceManager::SocialService().MyPlayerUpdatedEvent;
    // A second Init must not add a second listener, or each profile update would be handled twice.
    for (int i = 0; i < 2; i++) PlayerManager::Init();
    EXPECT_EQ(profile.Count(), 1);
    PlayerManager::Shutdown();
    EXPECT_EQ(profile.Count(), 0);
    EXPECT_FALSE(PlayerManager::Initialized());
    int last = GameConfig::MaxPlayableLevel();
    // The level shown is the one after the last achieved, kept between 1 and the last playable: 7
    // gives 8, while -5 gives 1.
    for (auto [achieved, shown] : {std::pair(0, 1), {7, 8}, {last, last}, {-5, 1}})
        EXPECT_EQ(PlayerManager::getPlayerDisplayLevel(achieved), shown);
}

TEST_F(PlayerFlagsTest, AchievementsCanBeForced) {
    PlayerState::ForceCompleteAchievement("wins");
    // The state is stored as a whole number under the quest's key.
    EXPECT_EQ(PlayerState::GetInt("quests.wins.state"), 4);
    PlayerState::ForceIncompleteAchievement("wins", AchievementState::Available);
    EXPECT_EQ(PlayerState::GetInt("quests.wins.state"), 1);
}
}
