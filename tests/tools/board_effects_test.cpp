/*
 * Checks the scene in which developers try out board effects by preset and mode. The fixture loads
 * the scene and keeps its manager; Play seeds chance, resets the board and lets time run, so that
 * two runs can be compared as board texts. The tests look at equal outcomes, at the drop-downs
 * that follow the preset and the mode, and at the time scale once the scene is left.
 */
#include "app/game/game_manager.h"
#include "engine/scene/scenes.h"
#include "engine/ui/drop_down.h"
#include "tests/engine/base/log_lines.h"
#include "tests/engine/platform/folders.h"
#include "tools/devtools/board_effects.h"

namespace {
class BoardEffectsTest : public FolderTest {
protected:
    void SetUp() override {
        ASSERT_TRUE(engine::LoadScene("BoardEffects"));
        engine::RunFrames(3);
        effects = engine::FindComponent<BoardEffectTestManager>();
        ASSERT_TRUE(effects && effects->Board());
    }
    // What is left of the board after so many seconds, each time from the same chance. Nothing falls on it.
    std::string Play(float seconds) {
        // Seeded before the reset, so that whatever the reset itself draws by chance is also the
        // same.
        engine::Random->Seed(5);
        effects->reset();
        engine::RunSeconds(seconds);
        return effects->Board()->ActiveBoardText();
    }
    int Gaps() const {
        int gaps = 0;
        effects->Board()->ForAllTiles([&](TileModel& tile) { gaps += !tile.SwappableBlock(); });
        return gaps;
    }
    LogLines log;
    Ref<BoardEffectTestManager> effects;
};

TEST_F(BoardEffectsTest, EachPresetBreaksTheSameCellsEachTime) {
    using enum BoardEffectTestPreset;
    // Drops what loading the scene has logged, so that the check at the end sees only lines from
    // the presets.
    log.Take();
    // Relies on the presets being numbered from 0 without holes up to LayeredBlock. One that is
    // added after it would not be played here.
    for (int preset = 0; preset <= int(LayeredBlock); preset++) {
        auto name = engine::NameOf(BoardEffectTestPreset(preset));
        effects->SetTestPreset(preset);
        auto first = Play(7);
        // All of the board goes.
        if (preset == int(LargeAmulet)) {
            EXPECT_EQ(Gaps(), 81);
        }
        // At least five gaps are asked for, but only one from LayeredBlock and WishingWell.
        EXPECT_GT(Gaps(), preset == int(LayeredBlock) || preset == int(WishingWell) ? 0 : 4) << name << first;
        EXPECT_EQ(Play(7), first) << name;
        // What was still to come belonged to the old board.
        Play(0.6f);
        EXPECT_EQ(Play(7), first) << name;
    }
    for (auto& line : log.Take()) EXPECT_TRUE(line.starts_with("Rocket destination")) << line;
}

TEST_F(BoardEffectsTest, APresetPlacesItsPieces) {
    // No frame runs in this test after SetUp, so what is checked follows from the calls
    // themselves.
    effects->SetTestPreset(int(BoardEffectTestPreset::CrossBreaker));
    effects->reset();
    effects->SetTestPreset(int(BoardEffectTestPreset::WishingWell));
    effects->SetTestPreset(int(BoardEffectTestPreset::RainbowLineBreaker));
    engine::CancelTweens(&effects->Object());
    effects->SetTestMode(int(BoardEffectTestMode::ComboBreaker));
    auto list = engine::FindObject("Type01")->Find<engine::DropDown>();
    EXPECT_EQ(list->Options[std::size_t(list->Index())], "RAINBOW");
    EXPECT_TRUE(list->Interactable());
    auto layered = engine::FindObject("Layered")->Find<engine::DropDown>();
    EXPECT_FALSE(layered->Interactable());
    effects->SetTestMode(int(BoardEffectTestMode::LayeredBlock));
    EXPECT_TRUE(layered->Interactable());
    log.Take();
    // There is no preset 77. It has to end in a line of the log, not in an exception.
    effects->SetTestPreset(77);
    EXPECT_EQ(log.Take(), std::vector<std::string>{"Unhandled test preset 77."});
}

TEST_F(BoardEffectsTest, TheGameCanBeginAfterwards) {
    effects->ToggleTimeScale(0.25f);
    EXPECT_EQ(engine::Time->TimeScale(), 0.25f);
    engine::LoadScene("Look");
    engine::RunFrames(2);
    EXPECT_EQ(engine::Time->TimeScale(), 1);
    EXPECT_FALSE(GameManager->Initialized());
}
}
