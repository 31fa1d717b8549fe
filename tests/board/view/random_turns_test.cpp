/*
 * Plays the same random games twice, once without a view and once on a shown board, and expects
 * equal boards after every turn. Both runs use the same seed, so a difference means that showing
 * the game has changed its course. Play gathers the boards, and the step passed to it moves time
 * on. Every tenth turn the shown game rests long enough for CheckPieces to compare views with
 * tiles.
 */
#include "board/level/level_player.h"
#include "tests/board/view/board_scene.h"

namespace {

// Long games of chance, without a pause between the turns.
class RandomTurnsTest : public BoardSceneTest {
protected:
    static constexpr int Turns = 200, Pause = 10;

    // Moves and goals are set far beyond what 200 turns can use up, so that a game doesn't end
    // early by being won or lost.
    static std::shared_ptr<LevelDefinition> Read(const std::string& path) {
        auto level = LevelDefinition::FromJson(*engine::Files->Read(SOURCE_DIR "/" + path + ".json"));
        level->Moves = 1'000'000;
        for (auto& goal : level->Goals) goal.Value = 1'000'000;
        return level;
    }

    // The board after each turn. After every tenth the player looks at it for three seconds.
    template <class Step> std::vector<std::string> Play(LevelPlayer& player, Step step) {
        std::vector<std::string> boards;
        // The turn under way isn't in the list yet, hence the + 1: with 9 boards stored, the tenth
        // turn gets the pause. It is 3.1 seconds, a little more than the 3 that the shown game
        // runs before its check.
        player.MovedEvent.Register(
            engine::Nobody, [&](auto, auto) { player.PauseBeforeMove = (boards.size() + 1) % Pause ? 0 : 3.1f; });
        player.TurnEndedEvent.Register(engine::Nobody, [&] { boards.push_back(player.Board().ActiveBoardText()); });
        // The body is empty because step does the work. It ends the game early by returning false.
        while (player.Playing() && int(boards.size()) < Turns && step(boards.size())) {
        }
        player.TurnEndedEvent.Clear();
        return boards;
    }

    void CheckPieces(const std::string& when) {
        EXPECT_EQ(view->Falls.MovingBlockCount, 0) << when;
        int pieces = 0, seen = 0;
        board->ForAllTiles([&](TileModel& tile) {
            auto* piece = tile.SwappableBlock();
            auto shown = ViewAt(tile.X(), tile.Y());
            pieces += bool(piece);
            // A failed assertion leaves only this lambda, so the remaining tiles are still
            // checked.
            ASSERT_EQ(shown ? shown->Model().get() : nullptr, piece) << when << ": " << tile.X() << " " << tile.Y();
            if (!shown) return;
            Vector3 off = shown->Object().Position() - view->GetTile(tile.X(), tile.Y(), true)->Object().Position();
            EXPECT_LT(std::hypot(off.x, off.y), 0.001f) << when << ": " << tile.X() << " " << tile.Y();
        });
        // The tiles can't tell of views that belong to none of them. Counting all views of layer 0
        // in the scene finds such leftovers.
        for (auto& shown : engine::FindComponents<BlockView>()) seen += shown->Model()->TileLayer == 0;
        EXPECT_EQ(seen, pieces) << when;
    }
};

TEST_F(RandomTurnsTest, EachPieceIsSeenWhereItStands) {
    int shuffles = 0, beltSteps = 0;
    for (std::string path : {"tests/board/levels/belt", "tests/board/levels/open", "tests/board/levels/specials",
                             "content/JsonCompressed/mt_3", "content/JsonCompressed/sp_1"}) {
        engine::Random->Seed(11);
        std::vector<std::string> unseen;
        {
            LevelPlayer player(Read(path), LevelPlayer::Style::RANDOM);
            // Without a view there are no frames to run, so time jumps from one scheduled step to
            // the next.
            unseen = Play(player, [](auto) { return engine::Schedule->JumpToNext(); });
        }
        // The first player is gone by now. The seed is set again and the level read afresh, so the
        // second game starts from the same state.
        engine::Random->Seed(11);
        auto level = Read(path);
        auto game = std::make_shared<InGameModel>();
        game->InitFromBoardModel(level->BoardModel, level);
        Show(level->BoardModel);
        board->ShuffleBoardEvent.Register(engine::Nobody, [&](auto*) { shuffles++; });
        board->ConveyorShiftEvent.Register(engine::Nobody, [&](auto&) { beltSteps++; });
        LevelPlayer player(*game, LevelPlayer::Style::RANDOM);
        board->StartBoard();
        std::size_t checked = 0;
        auto seen = Play(player, [&](std::size_t turns) {
            engine::RunFrames(1);
            // Step is called once a frame, so the same number of turns comes many times.
            // Remembering it in checked gives one check at turn 10, one at 20 and so on.
            if (turns && turns % Pause == 0 && turns != checked) {
                engine::RunSeconds(3);
                CheckPieces(path + " after turn " + std::to_string(turns));
                checked = turns;
            }
            return !HasFailure();
        });
        ASSERT_EQ(seen.size(), std::size_t(Turns)) << path;
        for (std::size_t turn = 0; turn < seen.size(); turn++)
            ASSERT_EQ(seen[turn], unseen[turn]) << path << ", turn " << turn;
        view->OnCleanUpBoard();
        // The old view has to be gone before the next level is shown, because CheckPieces counts
        // views in the whole scene.
        engine::DestroyNow(&view->Object());
        board = nullptr;
    }
    // These totals over all five levels make sure that shuffles and belts really took part in the
    // comparison.
    EXPECT_GT(shuffles, 0);
    EXPECT_GT(beltSteps, 0);
}
}
