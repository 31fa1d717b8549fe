#include "board/level/level_player.h"
#include "board/view/layered_block_view.h"
#include "tests/board/view/board_scene.h"

namespace {

class WatchedGamesTest : public BoardSceneTest {
protected:
    static std::shared_ptr<LevelDefinition> Read(const std::string& name) {
        auto level =
            LevelDefinition::FromJson(*engine::Files->Read(SOURCE_DIR "/content/JsonCompressed/" + name + ".json"));
        // It shall go on.
        level->Moves = 1000;
        for (auto& goal : level->Goals) goal.Value = 10000;
        return level;
    }

    // The board after each of the first moves.
    template <class Step> std::vector<std::string> Play(LevelPlayer& player, int moves, Step step) {
        std::vector<std::string> boards;
        player.TurnEndedEvent.Register(engine::Nobody, [&] { boards.push_back(player.Board().ActiveBoardText()); });
        while (player.Playing() && int(boards.size()) < moves && step()) {
        }
        player.TurnEndedEvent.Clear();
        return boards;
    }

    // Each view is bound to the block that the model holds in its place, and none is left over.
    void CheckViews() {
        int views = 0;
        for (int x = 0; x < board->TileWidth; x++)
            for (int y = 0; y < board->TileHeight; y++)
                for (int layer = 0; layer < TileModel::LAYERS; layer++) {
                    auto* block = board->GetTile(x, y)->GetBlockFromLayer(layer);
                    bool isElsewhere = block && block->IsLarge() && block->BoardPos != Vector2Int(x, y);
                    auto shown = ViewAt(x, y, layer);
                    if (isElsewhere || layer == TileModel::WAY_POINT_LAYER)
                        block = shown ? shown->Model().get() : nullptr;
                    ASSERT_EQ(shown ? shown->Model().get() : nullptr, block) << x << " " << y << " layer " << layer;
                    views += bool(shown);
                }
        int seen = 0;
        for (auto& shown : engine::FindComponents<BlockView>()) seen += !shown->IsBreaking();
        EXPECT_EQ(seen, views);
    }
};

TEST_F(WatchedGamesTest, WhoeverWatchesChangesNothing) {
    for (std::string name : {"mt_2", "mt_4", "sp_1"}) {
        engine::Random->Seed(7);
        std::vector<std::string> unseen;
        {
            LevelPlayer player(Read(name), LevelPlayer::Style::HINT);
            unseen = Play(player, 50, [] { return engine::Schedule->JumpToNext(); });
        }
        engine::Random->Seed(7);
        auto level = Read(name);
        auto game = std::make_shared<InGameModel>();
        game->InitFromBoardModel(level->BoardModel, level);
        Show(level->BoardModel);
        LevelPlayer player(*game, LevelPlayer::Style::HINT);
        board->StartBoard();
        auto seen = Play(player, 50, [&] {
            engine::RunFrames(1);
            return !HasFatalFailure();
        });
        engine::RunSeconds(0.1f);
        CheckViews();
        EXPECT_EQ(seen.size(), 50u);
        EXPECT_EQ(seen, unseen) << name;
        view->OnCleanUpBoard();
        engine::DestroyNow(&view->Object());
        // Or its hints would go on drawing from the same chance.
        board = nullptr;
    }
}

TEST_F(WatchedGamesTest, ABoardCanBePopulatedAgain) {
    Show(Read("sp_1")->BoardModel);
    auto count = [] { return engine::FindComponents<Component>(engine::Hidden::Include).size(); };
    auto before = count();
    for (int round = 0; round < 5; round++) {
        view->OnCleanUpBoard();
        EXPECT_EQ(engine::FindComponents<BlockView>().size(), 0u);
        view->PopulateBoard();
        engine::RunFrames(1);
        CheckViews();
    }
    EXPECT_EQ(count(), before);
}

// Whatever is under way when the player leaves, nothing touches the old board.
TEST_F(WatchedGamesTest, ALevelCanBeLeftAtAnyMoment) {
    LogLines log;
    for (int moment = 0; moment < 20; moment++) {
        auto level = Read("sp_1");
        auto game = std::make_shared<InGameModel>();
        game->InitFromBoardModel(level->BoardModel, level);
        Show(level->BoardModel);
        auto player = std::make_unique<LevelPlayer>(*game, LevelPlayer::Style::HINT);
        board->StartBoard();
        level = nullptr;
        engine::RunSeconds(0.5f + 0.13f * float(moment));
        // Either may go first.
        if (moment % 2) engine::Destroy(&view->Object());
        player = nullptr;
        game = nullptr;
        board = nullptr;
        engine::RunFrames(3);
        if (view) engine::Destroy(&view->Object());
        engine::RunSeconds(0.5f);
    }
    auto lines = log.Take();
    std::erase_if(lines, [](auto& line) { return line.starts_with("We got the same result"); });
    EXPECT_EQ(lines, std::vector<std::string>());
}
}
