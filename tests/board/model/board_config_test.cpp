/*
 * Checks that a JSON section read over a BoardConfig changes the settings it names and leaves the
 * others, and that BoardConfig::instance() follows the object it was given. ChangedSettings finds
 * the differences by walking the record's fields, so it needs no list of its own.
 */
#include "board/model/board_config.h"
#include "engine/base/record.h"
#include "tests/engine/base/log_lines.h"

namespace {

std::vector<std::string_view> ChangedSettings(const BoardConfig& config) {
    const BoardConfig plain;
    std::vector<std::string_view> changed;
    for (auto& field : engine::FieldsOf(engine::KindOf<BoardConfig>::kind))
        if (!engine::EqualValues(field.In(&config), field.In(&plain), *field.kind)) changed.push_back(field.name);
    return changed;
}

TEST(BoardConfigTest, ASectionChangesItsSettingsAndNoOther) {
    LogLines log;
    BoardConfig config;
    EXPECT_TRUE(config.HintShakeCurve.Empty());
    auto section = engine::Json::Parse(R"({
        "MaxSpawnInARow": 3,
        "HintShakeCurve": [[0, 0], [0.5, 1], [1, 0]],
        "ColorPieLiteralColors": [[1, 0, 0], [0, 1, 0, 0.5]],
        "RivalBubbleOffset": {"y": 2},
        "BoosterSequenceFollowThroughDuration": 9
    })",
                                       "a section");
    EXPECT_TRUE(engine::ReadOver(config, section, "a section"));
    // The names come in the order of the record's fields, not in that of the section.
    EXPECT_EQ(ChangedSettings(config), (std::vector<std::string_view>{"MaxSpawnInARow", "ColorPieLiteralColors",
                                                                      "RivalBubbleOffset", "HintShakeCurve"}));
    EXPECT_EQ(config.MaxSpawnInARow, 3);
    // 0.25 lies halfway between the keys at 0 and 0.5, so the value is halfway between 0 and 1.
    EXPECT_FLOAT_EQ(config.HintShakeCurve.At(0.25f), 0.5f);
    EXPECT_EQ(config.ColorPieLiteralColors, (std::vector<engine::Color>{{1, 0, 0, 1}, {0, 1, 0, 0.5f}}));
    // The section gives y alone; x and z keep their defaults.
    EXPECT_EQ(config.RivalBubbleOffset, (engine::Vector3{-0.35f, 2, -1}));
    EXPECT_TRUE(log.Take().empty());
}

// The game's configuration is written over while the board plays.
TEST(BoardConfigTest, TheBoardReadsWhatTheGameWritesIntoItsSection) {
    EXPECT_EQ(BoardConfig::instance().CascadeSpeed, 1.5f);
    struct Game {
        int Other = 0;
        BoardConfig Board;
    };
    auto game = std::make_shared<Game>();
    // This shared pointer points at Board but owns the whole Game, which is why the reset below
    // doesn't destroy it.
    BoardConfig::SetInstance({game, &game->Board});
    game->Board.CascadeSpeed = 3;
    EXPECT_EQ(BoardConfig::instance().CascadeSpeed, 3);
    // The board may outlive the game.
    game.reset();
    EXPECT_EQ(BoardConfig::instance().CascadeSpeed, 3);
    // Resetting the globals drops the game's section, and the defaults are back.
    engine::GlobalBase::ResetAll();
    EXPECT_EQ(BoardConfig::instance().CascadeSpeed, 1.5f);
}
}
