/*
 * Plays one level per animal by hints until the animal's meter is full, lets it throw, and
 * compares the special blocks on the board before and after. A Companion row gives the level, the
 * colour that fills the meter and the throw to expect. A LevelPlayer makes the moves while a
 * listener on the break event counts what the test can't read from the board.
 */
#include "app/config/animals/animal_config.h"
#include "app/player/player_animals.h"
#include "board/level/board_util.h"
#include "board/level/level_player.h"
#include "board/powers/boosters/animal_booster_meter.h"
#include "board/view/board_startup_manager.h"
#include "engine/render/text/label.h"
#include "tests/support/screens_test.h"
#include <map>

namespace {

struct Companion {
    const char* animal;
    // The first one that it plays.
    int level;
    BlockColors colour;
    // What it throws. Without any it's snowballs.
    std::map<BlockTypes, int> thrown;
};
// Found by gtest through the argument's type, so a failing case is shown by its animal and not as
// raw bytes.
void PrintTo(const Companion& companion, std::ostream* out) { *out << companion.animal; }

// Whoever plays beside the board: each animal helps in the levels that players reach, from the map on.
class CompanionsTest : public ScreensTest, public testing::WithParamInterface<Companion> {
protected:
    static std::map<BlockTypes, int> Specials() {
        std::map<BlockTypes, int> found;
        BoardUtil::BoardModel()->ForAllActiveTiles([&](TileModel& tile) {
            auto* block = tile.SwappableBlock();
            if (!block) return;
            // Lines lie or stand as chance has it.
            auto type = block->Type() == BlockTypes::COLUMN_BREAKER ? BlockTypes::ROW_BREAKER : block->Type();
            // Plain pieces are left out. A type that isn't in the map reads as 0 through the index
            // operator.
            if (type != BlockTypes::MATCH) found[type]++;
        });
        return found;
    }
};

TEST_P(CompanionsTest, FillTheirMeterAndThrowWhatTheyPromise) {
    auto& [animal, level, colour, thrown] = GetParam();
    ReachWorld();
    GameConfig::instance().MaxReleaseLevel = GameConfig::instance().MaxResidentLevel = 80;
    // The next level is then the wanted one: 20 completed for the Zebra's 21.
    PlayerState::SetMaxLevelCompleted(level - 1);
    PlayNextLevel();
    ASSERT_TRUE(engine::RunUntil([] { return BoardStartupManager::IsPlayable(); }, 30));
    EXPECT_EQ(PlayerState::GetCurrentAnimal(), animal);
    // Here it comes sooner than in later ones.
    int needed = BoardUtil::GetLevelDef()->RoarburstAmount;
    EXPECT_LT(needed, AnimalConfig::Find(animal)->AdditiveRoarburst->FillNum);
    auto* meter = AnimalBoosterMeter::instance();
    ASSERT_TRUE(meter);
    EXPECT_EQ(meter->FillAmountText->Text(), "0/" + std::to_string(needed));
    EXPECT_EQ(meter->PowerNeededLabel->Text(), std::to_string(needed));

    auto board = engine::Ref(BoardUtil::BoardModel());
    engine::Owner listener;
    int filled = 0, snowballs = 0;
    board->BlockBreakEvent.Register(&listener, [&](TileModel*, BlockModel* block, bool, float delay) {
        // The block may be null, and what breaks once the meter is full adds nothing.
        filled += block && block->Color == colour && !meter->IsFull();
        snowballs += meter->NumTriggers > 0 && delay > 1;
    });
    LevelPlayer player(*BoardUtil::InGameModel(), LevelPlayer::Style::HINT);
    // Also ends with the level, so a lost one doesn't use up the 600 seconds.
    ASSERT_TRUE(engine::RunUntil([&] { return meter->IsFull() || !player.Playing(); }, 600));
    // One less will do, as the meter may already read full when the last break is reported.
    EXPECT_GE(filled, needed - 1);
    // So that nobody moves before all has landed.
    player.PauseBeforeMove = 4;
    ASSERT_TRUE(engine::RunUntil([&] { return meter->NumTriggers > 0; }, 30)) << "the level was over before";
    auto before = Specials();
    Film("throws_" + std::string(animal), 12, 0.25f);
    EXPECT_TRUE(!thrown.empty() || snowballs >= 6) << snowballs;
    // With one line on the board before, the Zebra's three must make four.
    for (auto [type, count] : thrown) EXPECT_EQ(Specials()[type], before[type] + count) << engine::NameOf(type);
}
INSTANTIATE_TEST_SUITE_P(
    Each, CompanionsTest,
    testing::Values(
        Companion{"Zebra", 21, BlockColors::YELLOW, {{BlockTypes::ROW_BREAKER, 3}}},
        Companion{"Aardvark", 25, BlockColors::PURPLE, {{BlockTypes::X_BREAKER, 2}, {BlockTypes::BOMB_BREAKER, 1}}},
        Companion{"Elephant", 27, BlockColors::BLUE, {{BlockTypes::RAINBOW, 1}}},
        Companion{"Crocodile", 39, BlockColors::GREEN, {{BlockTypes::BOMB_BREAKER, 2}}},
        Companion{"Ram", 69, BlockColors::RED, {}}));
}
