/*
 * Pokes the animal beside the board and checks what it says, gives and remembers, then looks at
 * its pinned head in the menu before a level. Enter builds a board state and finds the AnimalPoke,
 * and Poke scripts the random draw, touches the animal and reads its bubble. The count of fails
 * lives in engine::Preferences, so it outlasts a level, and tests write it there to start from a
 * given chance.
 */
#include "animals/animal_pinned_head.h"
#include "app/store/player_currency.h"
#include "board/powers/boosters/animal_booster_meter.h"
#include "board/powers/pokes/animal_poke.h"
#include "board/screens/in_game_view.h"
#include "core/text/localizer.h"
#include "core/util/board_cameras.h"
#include "engine/audio/audio.h"
#include "engine/base/random.h"
#include "engine/input/input.h"
#include "engine/physics/body.h"
#include "engine/platform/preferences.h"
#include "engine/render/camera.h"
#include "engine/render/text/label.h"
#include "tests/board/powers/boosters_test.h"

namespace {

class PokesTest : public GameTest {
protected:
    void Enter(int number = 6) {
        if (!GameManager->WorldFSM) ReachWorld();
        PlayerState::SetMaxLevelCompleted(30);
        GameManager->CurrentLevel = std::make_shared<CurrentLevel>("mt_3", number, LevelLocation::MAIN);
        GameManager->WorldFSM->PushState(std::make_shared<StateBoard>());
        // The check also stores what it finds, so after a second Enter the reference is to the
        // animal of the new level.
        auto isThere = [this] { return bool(poke = engine::FindComponent<AnimalPoke>()); };
        ASSERT_TRUE(engine::RunUntil([&] { return isThere() && BoardStartupManager::IsPlayable(); }, 30));
    }
    // A device on which this many pokes have failed, the last one long ago.
    void EnterAfterFails(int fails) {
        // With this set the next poke draws for a reward instead of giving the tutorial line.
        engine::Preferences->SetNumber("poke", 1);
        engine::Preferences->SetNumber("fails", fails);
        Enter();
    }
    static void Leave() {
        InGameView::instance()->QuitLevel();
        ASSERT_TRUE(Reach(GameState::WORLD));
        engine::RunSeconds(1);
    }

    // What the animal says. Empty: nothing.
    std::string Line() const {
        // A bubble can exist and be hidden; its old text then counts as nothing.
        auto bubble = poke->SpeechBubble();
        return bubble && bubble->Object().Active() ? bubble->descriptionText->Text() : "";
    }
    // The draw has to be scripted before the touch that uses it. Low draws win: after two fails
    // 0.39 brings a booster, 0.41 coins, and the default of 1 nothing.
    std::string Poke(float draw = 1) {
        engine::Random->Script({draw});
        poke->OnTouchDown();
        return Line();
    }
    // Reads the bubble without a null check, so it belongs after a poke that has made one.
    bool OffersReward() const { return poke->SpeechBubble()->collectButton->Object().Active(); }

    engine::Ref<AnimalPoke> poke;
};

TEST_F(PokesTest, TheFirstPokeTeachesTheNextOneMustWaitAndAFailedOneIsRemembered) {
    Enter(6);
    // A finger on its chest.
    Vector3 chest = BoardCameras::UI()->WorldToScreen(poke->Object().ToWorld({0, 0.8f, 0}));
    // Switched on before the click, so that the voice it sets off is among the sounds played.
    engine::Audio->Recording = true;
    engine::Input->Play("click " + std::to_string(int(chest.x)) + " " + std::to_string(int(chest.y)));
    engine::RunSeconds(0.2f);
    EXPECT_EQ(std::ranges::count(engine::Audio->Played, "Sounds/Voices/Lion", &engine::PlayedSound::path), 1);
    EXPECT_EQ(Line(), Localizer::Key("poke_tutorial"));
    engine::RunSeconds(2.7f);
    // By now 2.9 seconds have passed and the line still blocks a poke; at 3.5 it is gone. The
    // other waits of 3.5 seconds let a line run out in the same way.
    EXPECT_FALSE(poke->CanPokeAnimal()) << "one at a time";
    engine::RunSeconds(0.6f);
    EXPECT_EQ(Line(), "");
    EXPECT_EQ(Poke(), Localizer::Key("poke_cooldown"));
    EXPECT_FALSE(OffersReward());
    engine::RunSeconds(3.5f);

    // Nor for a month, if the clock was ahead when it began.
    auto passDays = [](int days) { engine::Time->SetWallTime(engine::Time->WallTime() + days * 86'400'000LL); };
    // The first poke now lies 30 days in the future. Two days later it is still 28 days ahead, yet
    // the animal draws again, so the wait doesn't last until the clock has caught up.
    passDays(-30);
    EXPECT_EQ(Poke(), Localizer::Key("poke_cooldown"));
    engine::RunSeconds(3.5f);
    passDays(2);
    EXPECT_EQ(Poke(0), Localizer::Key("poke_fail")) << "without a fail behind there is no chance";
    EXPECT_EQ(engine::Preferences->Number("fails"), 1);
    Leave();
    Enter(6);
    EXPECT_EQ(Poke(), Localizer::Key("poke_cooldown")) << "also in the next level";
    Leave();
    Enter(5);
    EXPECT_EQ(Poke(), "") << "not so early";
    auto* meter = AnimalBoosterMeter::instance();
    EXPECT_TRUE(meter->TipPanel->Active()) << "but it shows what it waits for";
    meter->GameComplete();
    Poke();
    EXPECT_FALSE(meter->TipPanel->Active()) << "after the end it waits for nothing";
    // Only the current level is exchanged, the board stays. Its number 1 is below the 5 that was
    // too early on the main map, but here the animal answers.
    GameManager->CurrentLevel = std::make_shared<CurrentLevel>("mt_3", 1, LevelLocation::GOLDGUISE);
    EXPECT_NE(Poke(), "") << "the first golden level comes late";
}

TEST_F(PokesTest, TheChanceGrowsWithEachFail) {
    // All three start with two fails behind them. Somewhere between 0.39 and 0.41 boosters end and
    // coins begin, and a draw of 1 wins nothing.
    struct {
        float draw;
        int coins, boosters;
    } cases[] = {{0.39f, 0, 1}, {0.41f, 50, 0}, {1, 0, 0}};
    // Summed over all the buttons, so the result holds whichever booster is given.
    auto boosters = [] {
        int count = 0;
        for (auto& button : BoosterController::instance()->GetCurrentAvailableBoosters())
            count += InventoryManager::GetPowerups(button->model()->Type());
        return count;
    };
    for (auto& each : cases) {
        SCOPED_TRACE(each.draw);
        EnterAfterFails(2);
        // The rounds share one clock, and the poke of the round before would otherwise still be
        // cooling down.
        poke->ResetCooldown();
        int coins = PlayerState::GetCoinCurrency(), had = boosters();
        Poke(each.draw);
        EXPECT_EQ(OffersReward(), each.coins || each.boosters);
        // Twice within a flight is once.
        auto button = poke->SpeechBubble()->collectButton;
        if (OffersReward()) button->Press();
        engine::RunSeconds(0.1f);
        if (OffersReward()) button->Press();
        engine::RunSeconds(4);
        EXPECT_EQ(PlayerState::GetCoinCurrency() - coins, each.coins);
        EXPECT_EQ(GameManager->CoinsEarnedInLevel, 0) << "a win would pay that once more";
        EXPECT_EQ(boosters() - had, each.boosters);
        // A reward clears the count, a miss raises it from 2 to 3.
        EXPECT_EQ(engine::Preferences->Number("fails"), each.coins || each.boosters ? 0 : 3);
        Leave();
    }
}

TEST_F(PokesTest, AWaitingLineIsNotInTheWayOfARewardAndWhatFliesArrivesWhenTheLevelIsLeft) {
    EnterAfterFails(2);
    Poke(0.41f);
    poke->SpeechBubble()->collectButton->Press();
    engine::RunSeconds(2);
    EXPECT_EQ(Poke(), Localizer::Key("poke_cooldown"));
    engine::RunSeconds(3.5f);
    // The reward just collected has cleared the count, and without fails a draw of 0.41 would win
    // nothing.
    engine::Preferences->SetNumber("fails", 2);
    Leave();

    Enter();
    poke->ResetCooldown();
    int coins = PlayerState::GetCoinCurrency();
    EXPECT_EQ(Poke(0.41f), Localizer::Key("poke_success"));
    auto icon = poke->SpeechBubble()->rewardIcon;
    Vector3 start = icon->Object().Position();
    poke->SpeechBubble()->collectButton->Press();
    engine::RunSeconds(0.6f);
    EXPECT_GT(Length(icon->Object().Position() - start), 2) << "it flies";
    // Nothing is paid while the icon is on its way. Leaving pays the 50 at once, so a level left
    // in mid-flight costs the player nothing.
    EXPECT_EQ(PlayerState::GetCoinCurrency(), coins);
    Leave();
    EXPECT_EQ(PlayerState::GetCoinCurrency(), coins + 50);
}

// Another animal takes its place.
TEST_F(PokesTest, WhoGoesTakesTheBubbleAlong) {
    EnterAfterFails(2);
    Poke(0.41f);
    auto bubble = poke->SpeechBubble();
    ASSERT_TRUE(OffersReward());
    engine::Destroy(&poke->Object());
    engine::RunFrames(2);
    // The reference turns false when its object is destroyed, which shows that the bubble went
    // with the animal.
    EXPECT_FALSE(bubble);
}

// Before a level.
TEST_F(PokesTest, ANudgedHeadNodsOnItsPin) {
    ReachWorld();
    PlayerState::SetMaxLevelCompleted(5);
    Press(GameConst::Menu_StatusBanner, "Play");
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_PregameMenu); }, 5));
    engine::RunSeconds(4);
    auto head = engine::FindComponent<AnimalPinnedHead>()->Rb;
    // The hinge's anchor is in the head's own space. Taken to the world it must stay where it is,
    // however far the head swings.
    auto pin = [&] { return head->Object().ToWorld(head->Object().Find<engine::Hinge>()->Anchor); };
    Vector3 before = pin();
    float farthest = 0;
    for (int i = 0; i < 20; i++) {
        Press(GameConst::Menu_PregameMenu, "Head");
        engine::RunSeconds(0.1f);
        // The widest angle to either side is kept, because the head may hang straight again when
        // the pushes end.
        farthest = std::max(farthest, std::abs(head->Object().LocalAngles().z));
    }
    EXPECT_GT(farthest, 10);
    EXPECT_LT(Length(pin() - before), 0.01f);
    Press(GameConst::Menu_PregameMenu, "Play");
    EXPECT_TRUE(Reach(GameState::BOARD));
}

// He fell into it after the first level, and is washed after the third.
TEST_F(PokesTest, AMuddyLionIsMuddyBeforeALevel) {
    ReachWorld();
    PlayerState::SetMaxLevelCompleted(1);
    // Closing the menu at the end of a round lets the next press of Play show the head in its new
    // state.
    for (bool isClean : {true, false}) {
        PlayerState::CleanAnimal("Lion", {}, isClean);
        Press(GameConst::Menu_StatusBanner, "Play");
        ASSERT_TRUE(engine::RunUntil([] { return bool(engine::FindComponent<AnimalPinnedHead>()); }, 5));
        for (auto& part : engine::FindComponent<AnimalPinnedHead>()->Object().FindAllBelow<engine::Sprite>()) {
            // A part without a material counts as clean, so for a muddy lion every sprite below
            // the head needs one with the keyword.
            bool hasMud = part->SharedMaterial() && part->SharedMaterial()->Keyword("_CHARACTERDIRTY_ON");
            EXPECT_EQ(hasMud, !isClean) << part->Object().Name();
        }
        engine::RunSeconds(1);
        Press(GameConst::Menu_PregameMenu, "Close");
        engine::RunSeconds(1);
    }
}
}
