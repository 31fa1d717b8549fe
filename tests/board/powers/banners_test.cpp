/*
 * Plays the banners in the window that sells a booster and checks their timing, what they leave
 * behind and how they look. Open empties the stock of a booster, presses its button and keeps the
 * window in menu, which Close then closes. TimesOf follows a piece's animator frame by frame to
 * find when a movement starts. The banner's durations are set right after opening, before its
 * animal appears and the first show begins.
 */
#include "board/powers/banners/cross_power_up_banner.h"
#include "board/powers/banners/purchase_menu_game_piece.h"
#include "board/powers/banners/rainbow_power_up_banner.h"
#include "board/powers/boosters/powerup_purchase_controller.h"
#include "board/screens/in_game_menu_controller.h"
#include "core/events/global_event.h"
#include "effects/standing_picture.h"
#include "engine/animation/animator.h"
#include "engine/base/clock.h"
#include "engine/platform/window.h"
#include "engine/render/screen.h"
#include "tests/board/powers/boosters_test.h"
#include "tests/support/allocations.h"
#include "tests/support/film_strip.h"

namespace {

// The window that sells a booster, opened from its button.
class BannersTest : public BoostersTest {
protected:
    void Open(BoosterType type) {
        while (InventoryManager::GetPowerups(type)) InventoryManager::ConsumePowerup(type);
        boosters->GetView(type)->OnPressed();
        menu = engine::FindComponent<PowerupPurchaseController>();
        ASSERT_TRUE(menu) << int(type);
    }
    void Close() {
        menu->ClosePressed();
        engine::RunSeconds(1);
    }
    // When a piece plays each of its movements, in seconds from the first show on.
    std::vector<float> TimesOf(const char* movement, const Ref<PurchaseMenuGamePieceController>& piece, float seconds) {
        // A movement starts when its position is lower than a frame ago, as when 0.9 is followed
        // by 0.05. While another one plays, the position is set to 2, above any real one, so that
        // the next start is noticed. One that plays already at the call counts as well. Times are
        // exact to a frame, hence the tolerance in the tests.
        std::vector<float> times;
        auto animator = piece->Object().Find<engine::Animator>();
        float position = 0;
        double start = engine::Time->GameTime();
        while (engine::Time->GameTime() < start + double(seconds)) {
            engine::RunFrames(1);
            bool plays = animator->State() == movement;
            if (plays && animator->StatePosition() < (times.empty() ? 2 : position))
                times.push_back(float(engine::Time->GameTime() - start));
            position = plays ? animator->StatePosition() : 2;
        }
        return times;
    }
    static bool IsDrawn(const Ref<SceneObject>& animal) {
        auto parts = animal->FindAllBelow<engine::Sprite>();
        return std::any_of(parts.begin(), parts.end(), [](auto& part) { return part->Enabled(); });
    }
    Ref<PowerupPurchaseController> menu;
};

TEST_F(BannersTest, AShowComesAgainAndAgain) {
    Begin();
    Open(BoosterType::ROCKET);
    auto banner = engine::FindComponent<SinglePowerUpBannerController>();
    ASSERT_TRUE(banner);
    banner->JumpToData.jumpDuration = 1;
    banner->JumpOffData.jumpDuration = 0.8f;
    auto piece = banner->GamePiece;
    auto animal = banner->AnimalRoot->Child(0);
    // The clock of TimesOf starts with the first show, when the animal appears.
    ASSERT_TRUE(engine::RunUntil([&] { return animal->Active(); }, 3));
    auto breaks = TimesOf("Break", piece, 12);
    // Breaks come at 1.7 and 7.5 s, and the next would be at 13.3 s, after the 12 s watched.
    ASSERT_EQ(breaks.size(), 2u);
    EXPECT_NEAR(breaks[0], 1.7f, 0.04f);
    EXPECT_NEAR(breaks[1] - breaks[0], 5.8f, 0.04f);
}

TEST_F(BannersTest, ACrossClearsItsRowAndThenItsColumn) {
    Begin();
    Open(BoosterType::CROSS);
    auto banner = engine::FindComponent<CrossPowerUpBannerController>();
    ASSERT_TRUE(banner);
    // Row and column share their pieces here, so that following one piece shows both breaks.
    banner->VerticalPieces = banner->HorizontalPieces;
    banner->HorizontalActivateDelay = 0.2f;
    banner->VerticalMoveDuration = 1.8f;
    banner->VerticalActivateDelay = 0.6f;
    auto animal = banner->AnimalRoot->Child(0);
    ASSERT_TRUE(engine::RunUntil([&] { return animal->Active(); }, 3));
    auto last = banner->HorizontalPieces.at(4);
    auto breaks = TimesOf("Break", last, 4.4f);
    ASSERT_EQ(breaks.size(), 2u);
    EXPECT_NEAR(breaks[0], 1, 0.04f);
    EXPECT_NEAR(breaks[1], 3.1f, 0.04f);
    // At 4.4 s the piece is still broken, and 0.15 s later it has come back for the next show,
    // which puts the change at about 4.5 s.
    EXPECT_EQ(last->Object().Find<engine::Animator>()->State(), "Break");
    engine::RunSeconds(0.15f);
    EXPECT_EQ(last->Object().Find<engine::Animator>()->State(), "Spawn") << "after 4.5 s";
}

// The animal beside the board waits meanwhile.
TEST_F(BannersTest, AWindowThatClosesInAShowLeavesNothingBehind) {
    Begin();
    // Hints have entries of their own in the schedule, which would disturb the counts.
    board->DisableHintSystem();
    auto animal = InGameMenuController::instance()->GetBoardAnimal();
    auto count = [] {
        // Components, hidden ones included, scheduled entries and listeners of global events, as
        // one value to compare.
        return std::tuple(engine::FindComponents<Component>(Hidden::Include).size(), engine::Schedule->Live(),
                          GlobalEvent->BoardAnimalReturned.Count() + GlobalEvent->UpdateOutfitEvent.Count() +
                              GlobalEvent->AnimalCleanedEvent.Count() + GlobalEvent->Tick.Count());
    };
    decltype(count()) afterTheSecond;
    std::int64_t memory = 0;
    for (int round = 1; round <= 13; round++) {
        for (auto type : {BoosterType::ROCKET, BoosterType::BOMB, BoosterType::CROSS, BoosterType::RAINBOW}) {
            Open(type);
            // From 2.1 s in the first round to 3.3 s in the last, so that the window closes at
            // different points of a show.
            engine::RunSeconds(2 + 0.1f * float(round));
            EXPECT_FALSE(IsDrawn(animal));
            Close();
            EXPECT_TRUE(IsDrawn(animal));
        }
        // Lets delayed work finish before anything is counted.
        engine::RunSeconds(5);
        // What is made once and then kept exists by now, so later rounds must not add to it.
        // Memory takes longer to level off and is compared from the sixth round on: 28 more
        // windows may add less than 10,000 bytes together.
        if (round == 2) afterTheSecond = count();
        if (round == 6) memory = allocations::LiveBytes();
    }
    EXPECT_EQ(count(), afterTheSecond);
    EXPECT_LT(allocations::LiveBytes() - memory, 10'000) << "such as materials";
}

// Look at the strips: what is hit lights up before it breaks, and the animal doesn't slide.
TEST_F(BannersTest, EachBannerPlays) {
    // Has to be set before the window opens, so that SDL needs no display.
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    engine::Device->ScreenWidth = 640;
    engine::Device->ScreenHeight = 360;
    engine::Window->Open("Test");
    // Only films are drawn.
    engine::Screen->SetShown(false);
    Begin();
    for (auto [type, name] : {std::pair(BoosterType::ROCKET, "SingleBanner"),
                              {BoosterType::BOMB, "BombBanner"},
                              {BoosterType::CROSS, "CrossBanner"},
                              {BoosterType::RAINBOW, "RainbowBanner"}}) {
        Open(type);
        engine::RunSeconds(1.2f);
        // The rectangle is meant for the screen size set above: 242 + 156 / 2 = 320, the middle of
        // its width.
        Film film({242, 95, 156, 98});
        ASSERT_TRUE(film.Shoot(24, 0.12f));
        // Covers about the first 1.2 s of the 2.9 s filmed, and later shots may stand still.
        for (int shot = 1; shot < 11; shot++) EXPECT_GT(film.Changed(shot), 0.005f) << name << " " << shot;
        EXPECT_TRUE(film.Write(testing::TempDir() + name + ".png", 6));
        Close();
    }
}
}
