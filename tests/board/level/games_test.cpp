/*
 * Plays levels from the first board to a result and checks the board on the way. Play seeds the
 * random numbers, builds the level and lets a LevelPlayer move while the loop jumps from one
 * scheduled step to the next. CheckPieces looks at the board after each step, CheckAtRest before
 * each swap. Play hands back the result, the moves left and a log of the swaps, and two games
 * count as the same if their logs are equal.
 */
#include "board/level/board_util.h"
#include "board/level/level_player.h"
#include "board/rules/boosters/boosters.h"
#include "core/events/global_event.h"
#include "core/util/random.h"
#include "gs/data/format.h"
#include "tests/support/board_test.h"
#include "tests/support/rounds.h"
#include "tests/support/source_dir.h"
#include <filesystem>
#include <set>
#include <sstream>

// Whole games, one per seed. BOARD_GAMES says how many on each level; a few are enough to notice that something broke,
// a thousand to search for what is rare. BOARD_LEVEL names one level, and the others are left out.

namespace {
class GamesTest : public BoardTest {
protected:
    // BOARD_GAMES wins over the usual number. Text that isn't a number counts as 0, and then no
    // game is played.
    static int Games(int usually = 10) {
        const char* count = std::getenv("BOARD_GAMES");
        return count ? std::atoi(count) : Rounds(usually);
    }

    struct Game {
        LevelPlayer::Result result;
        // Every swap, and the board and the score before it.
        std::string log;
        int swaps = 0, movesLeft = 0;
    };
    // Seeds first, so that the building of the level draws from this seed as well. prepare gets
    // the board before the LevelPlayer exists, so whatever it registers comes before the listeners
    // of the level. most is a cap on the number of swaps.
    Game Play(const std::string& text, std::uint64_t seed, LevelPlayer::Style style, int most = 1000,
              void (*prepare)(BoardModel& board) = nullptr) {
        engine::Random->Seed(seed);
        auto level = LevelDefinition::FromJson(text);
        if (prepare) prepare(*level->BoardModel);
        LevelPlayer player(level, style);
        auto& board = player.Board();
        Game game;
        // Called before the swap is made, so the board must be at rest and the log shows the
        // position the move was chosen in.
        player.MovedEvent.Register(this, [&](Vector2Int from, Vector2Int to) {
            CheckAtRest(board);
            game.swaps++;
            game.log += board.ActiveBoardText() + gs::data::Format("{0} points, {1} {2} with {3} {4}\n",
                                                                   player.Level().MyScoreModel->Score(), from.x, from.y,
                                                                   to.x, to.y);
        });
        // Ends when the level does, at the cap, at the first failure or when nothing is scheduled
        // any more. In the last three cases the result can still be PLAYING.
        while (player.Playing() && game.swaps < most && !HasFailure() && engine::Schedule->JumpToNext())
            CheckPieces(board);
        game.result = player.GetResult();
        game.movesLeft = player.Level().MyMovesModel->MovesLeft();
        return game;
    }

    // Each piece stands on exactly one cell and knows it. None lies on an egg.
    static void CheckPieces(BoardModel& board) {
        std::set<BlockModel*> seen;
        board.ForAllTiles([&](TileModel& tile) {
            auto* piece = tile.SwappableBlock();
            if (!piece) return;
            EXPECT_TRUE(seen.insert(piece).second)
                << piece->ToString() << " on " << tile.ToString() << " and elsewhere";
            EXPECT_EQ(piece->BoardPos, tile.BoardPos);
            EXPECT_EQ(piece->MyTileModel(), &tile);
            EXPECT_FALSE(tile.HasGold());
        });
    }
    // The player may move now.
    static void CheckAtRest(BoardModel& board) {
        EXPECT_FALSE(board.MatchExists());
        EXPECT_TRUE(board.HasValidMove());
        EXPECT_LE(engine::Schedule->Live(), 1) << "only a hint may be on its way";
        // The walk also meets holes, cells within the area whose Active is false; no piece may be
        // left there.
        board.ForAllActiveTiles([](TileModel& tile) {
            EXPECT_TRUE(tile.Active || !tile.SwappableBlock()) << "stuck in the hole " << tile.ToString();
        });
    }

    static std::vector<std::string> ShippedLevels() {
        std::vector<std::string> names;
        if (const char* only = std::getenv("BOARD_LEVEL")) return {only};
        for (auto& file : std::filesystem::directory_iterator(SourceDir("/content/JsonCompressed")))
            names.push_back(file.path().stem().string());
        // The order of a directory is not fixed; sorting makes the runs go the same way.
        std::sort(names.begin(), names.end());
        return names;
    }
};

// Plays each seed twice, once following hints and once at random. The hint games are counted as
// won or not; the random ones just have to come to an end.
TEST_F(GamesTest, EveryTurnLeavesABoardThatCanBePlayed) {
    for (auto& name : ShippedLevels()) {
        auto text = *engine::Files->Read(SourceDir("/content/JsonCompressed/") + name + ".json");
        int won = 0, movesLeft = 0;
        for (int seed = 1; seed <= Games(); seed++) {
            SCOPED_TRACE(name + " with seed " + std::to_string(seed));
            auto game = Play(text, std::uint64_t(seed), LevelPlayer::Style::HINT);
            if (game.result == LevelPlayer::Result::GOALS_MET) {
                won++;
                movesLeft += game.movesLeft;
            }
            // PLAYING would mean that the schedule ran dry or that 1000 swaps weren't enough.
            EXPECT_NE(Play(text, std::uint64_t(seed), LevelPlayer::Style::RANDOM).result, LevelPlayer::Result::PLAYING);
            if (HasFailure()) return;
        }
        // won is asked for as well, as the average divides by it.
        if (std::getenv("BOARD_GAMES") && won)
            std::printf("%s: %d of %d games won, with %d moves left\n", name.c_str(), won, Games(), movesLeft / won);
        // A few games don't tell.
        if (Games() >= 10) {
            // At least one game in five: 10 games need 2 wins, 11 need 3. Multiplying avoids a
            // division that would round this down.
            EXPECT_GE(won * 5, Games()) << name << " is too hard";
        }
    }
    std::istringstream log(Logged());
    // Some numbers are drawn twice, rockets launched from a board that is all gone, and clouds and locks shut in.
    constexpr std::string_view expected[] = {"We got the same result", "Rocket destination NULL!",
                                             "zoom cloud cannot move", "Empty target pool for moving container"};
    // A line that starts in another way is a failure, so a new warning from the rules shows up
    // here.
    for (std::string line; std::getline(log, line);)
        EXPECT_TRUE(std::any_of(std::begin(expected), std::end(expected), [&](auto start) {
            return line.starts_with(start);
        })) << line;
}

// Pieces come from a spawner or from one of the three cells above. What has neither stays empty after its first match.
TEST_F(GamesTest, EachCellOfAMainLevelIsFilledAgain) {
    for (auto& name : ShippedLevels()) {
        if (!name.starts_with("mt_")) continue;
        auto level =
            LevelDefinition::FromJson(*engine::Files->Read(SourceDir("/content/JsonCompressed/") + name + ".json"));
        auto& board = *level->BoardModel;
        std::set<std::pair<int, int>> filled;
        // From the top row down, as a cell asks the row above, y + 1, which must be decided by
        // then.
        for (int y = board.TileHeight - 1; y >= 0; y--)
            for (int x = 0; x < board.TileWidth; x++) {
                auto* tile = board.GetTile(x, y);
                if (!tile || !tile->Active) continue;
                bool comes = tile->GetSpawnerTop() != nullptr;
                for (int from = x - 1; from <= x + 1; from++) comes |= filled.contains({from, y + 1});
                EXPECT_TRUE(comes) << name << ", cell " << x << ", " << y;
                // A cell that gets nothing feeds nothing: if (1, 4), (2, 4) and (3, 4) are empty
                // or holes, (2, 3) needs a spawner of its own.
                if (comes) filled.insert({x, y});
            }
    }
}

// As often as not the player uses a booster or fires a special piece, and rather where such a piece lies.
void ActByChance(BoardModel& board) {
    bool waits = board.MyState() == BoardModel::BoardState::AWAITING_MOVE &&
                 board.TopState() == BoardModel::TopBoardState::PLAYABLE;
    // The number is drawn only while the board waits for a move; at other times the sequence of
    // the seed is left alone.
    if (!waits || engine::Random->Range(0, 2)) return;
    TileModel::Tiles cells, special;
    board.ForAllActiveTiles([&](TileModel& tile) {
        if (tile.Active) cells.push_back(&tile);
        if (tile.SwappableBlock() && tile.SwappableBlock()->IsPowerUp()) special.push_back(&tile);
    });
    auto* tile = CGUtil::PickRandom(special.empty() || engine::Random->Range(0, 2) ? cells : special);
    constexpr BoosterType boosters[] = {BoosterType::ROCKET, BoosterType::BOMB, BoosterType::CROSS,
                                        BoosterType::RAINBOW};
    // 0 to 3 pick a booster. 4, one past the last, swaps the cell with itself, which is how a
    // special piece lying there is fired.
    std::size_t choice = std::size_t(engine::Random->Range(0, int(std::size(boosters)) + 1));
    if (choice < std::size(boosters))
        board.Boosters.ApplyBoosterAt(*tile, boosters[choice]);
    else
        board.Swap(tile->X(), tile->Y(), tile->X(), tile->Y());
}

// Whoever buys moves can go on for as long as he likes. So nothing may take away what a goal still asks for. In a race
// the hare ends the level.
TEST_F(GamesTest, EachMainLevelButTheRacesIsWonInTheEnd) {
    for (auto& name : ShippedLevels()) {
        if (!name.starts_with("mt_")) continue;
        auto text = *engine::Files->Read(SourceDir("/content/JsonCompressed/") + name + ".json");
        for (int seed = 1; seed <= Games(30); seed++) {
            engine::Random->Seed(std::uint64_t(seed));
            auto level = LevelDefinition::FromJson(text);
            // The type is the same for each seed, so the whole level is left.
            if (level->GetLevelType() == "race") break;
            level->Moves = 600;
            LevelPlayer player(level, LevelPlayer::Style::RANDOM);
            player.PauseBeforeMove = 0.1f;
            // With even seeds a chance action is added on each change of state. It waits for a
            // step of its own instead of running inside the event, and by then the board may have
            // moved on, which is why ActByChance asks for the state again.
            auto& board = player.Board();
            // Every other player has none.
            if (seed % 2 == 0)
                board.BoardStateChangeEvent.Register(
                    this, [&](BoardModel::BoardState) { BoardUtil::After(board, 0, [&] { ActByChance(board); }); });
            while (player.Playing() && engine::Schedule->JumpToNext()) {
            }
            EXPECT_EQ(player.GetResult(), LevelPlayer::Result::GOALS_MET) << name << " with seed " << seed;
        }
    }
}

// The check itself is in CheckPieces, which allows no piece on a cell with gold. The seeds take
// turns between the styles numbered 0 and 1.
TEST_F(GamesTest, NothingEntersTheCellOfAnOpenEgg) {
    for (int seed = 1; seed <= Games(); seed++) {
        SCOPED_TRACE(seed);
        Play(LevelText("specials"), std::uint64_t(seed), LevelPlayer::Style(seed % 2));
        if (HasFailure()) return;
    }
}

template <class... Args> void Break(OzmEvent<Args...>& event) {
    event.Register(engine::Nobody, [](const Args&...) { throw std::runtime_error("a broken view"); });
}

// Whoever listens comes before the level itself, and fails each time. The game stays the same.
TEST_F(GamesTest, NoListenerCanStopATurn) {
    // The functions are handed to Play as prepare, so each one runs on a fresh board. They capture
    // nothing, which is what lets them turn into plain function pointers.
    struct {
        const char* name;
        void (*fail)(BoardModel& board);
    } cases[] = {
        {"BoardStateChangeEvent", [](BoardModel& board) { Break(board.BoardStateChangeEvent); }},
        {"SwapEvent", [](BoardModel& board) { Break(board.SwapEvent); }},
        {"MatchComboEvent", [](BoardModel& board) { Break(board.MatchComboEvent); }},
        {"BlockBreakEvent", [](BoardModel& board) { Break(board.BlockBreakEvent); }},
        {"SpawnBlockFromMatchEvent", [](BoardModel& board) { Break(board.SpawnBlockFromMatchEvent); }},
        {"BlocksFallingEvent", [](BoardModel& board) { Break(board.BlocksFallingEvent); }},
        {"BalanceDoneEvent", [](BoardModel& board) { Break(board.BalanceDoneEvent); }},
        {"CascadeFinishedEvent", [](BoardModel& board) { Break(board.CascadeFinishedEvent); }},
        {"HintStateChangeEvent", [](BoardModel& board) { Break(board.HintStateChangeEvent); }},
        {"FireRocketEvent", [](BoardModel& board) { Break(board.FireRocketEvent); }},
        {"SpecialComboSoundEvent", [](BoardModel& board) { Break(board.SpecialComboSoundEvent); }},
        {"RainbowActivatedEvent", [](BoardModel& board) { Break(board.RainbowActivatedEvent); }},
        {"CollectPiece", [](BoardModel&) { Break(GlobalEvent->CollectPiece); }},
        {"CollectFeedbackEvent", [](BoardModel&) { Break(GlobalEvent->CollectFeedbackEvent); }},
        {"CombinePieces", [](BoardModel&) { Break(GlobalEvent->CombinePieces); }},
        {"those of cells",
         [](BoardModel& board) {
             board.ForAllTiles([](TileModel& tile) {
                 Break(tile.Events->ReplaceBlockEvent);
                 Break(tile.Events->TileLightUpEvent);
                 Break(tile.Events->SwappableBlockChanged);
             });
         }},
        {"those of pieces",
         [](BoardModel& board) {
             // Reaches the pieces lying there at the start, in each layer; those that come later
             // have no broken listener.
             board.ForAllTiles([](TileModel& tile) {
                 for (int layer = 0; layer < TileModel::LAYERS; layer++)
                     if (auto* block = tile.GetBlockFromLayer(layer)) {
                         Break(block->Events->BreakEvent);
                         Break(block->Events->ClearPathEvent);
                         Break(block->Events->ChangeColorEvent);
                     }
             });
         }},
    };
    auto text = LevelText("specials");
    auto whole = Play(text, 3, LevelPlayer::Style::RANDOM);
    // Empties the log, so that what is found below comes from the case at hand.
    Logged();
    for (auto& [name, fail] : cases) {
        auto game = Play(text, 3, LevelPlayer::Style::RANDOM, 1000, fail);
        EXPECT_EQ(game.log, whole.log) << name;
        EXPECT_EQ(game.result, whole.result) << name;
        // Without this, a listener that is not called at all would pass as harmless.
        EXPECT_NE(Logged().find("a broken view"), std::string::npos) << name << " never came";
        // GlobalEvent outlives the game, while the other listeners go with its board. Left in
        // place, these would throw in the next cases too.
        GlobalEvent->CollectPiece.Clear();
        GlobalEvent->CollectFeedbackEvent.Clear();
        GlobalEvent->CombinePieces.Clear();
    }
}

TEST_F(GamesTest, ASeedPlaysTheSameGameAgain) {
    for (auto& name : ShippedLevels())
        for (auto style : {LevelPlayer::Style::HINT, LevelPlayer::Style::RANDOM}) {
            auto text = *engine::Files->Read(SourceDir("/content/JsonCompressed/") + name + ".json");
            // Seed 8 is played between the two games of seed 7, so anything it leaves behind would
            // show. It also has to differ, or a game that ignores its seed would pass.
            auto first = Play(text, 7, style).log;
            EXPECT_NE(Play(text, 8, style).log, first);
            EXPECT_EQ(Play(text, 7, style).log, first) << name;
        }
}
}
