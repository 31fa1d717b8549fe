#include "board/level/level_player.h"
#include "board/powers/boosters/booster_sequence.h"
#include "board/rules/companion/companion_and_rival.h"
#include "board/view/board_character_utils.h"
#include "board/view/board_view.h"
#include "board/view/creatures/board_friend.h"
#include "board/view/creatures/board_rival.h"
#include "board/view/creatures/ice_chamber.h"
#include "board/view/tile_view.h"
#include "engine/animation/animator.h"
#include "tests/board/powers/boosters_test.h"

namespace {

// The tortoise and the hare, in levels of the game.
class WalkersTest : public BoostersTest {
protected:
    void Begin(const char* name) {
        BoostersTest::Begin(name);
        level = BoardUtil::InGameModel();
        tortoise = engine::FindComponent<BoardFriend>();
        hare = engine::FindComponent<BoardRival>();
    }
    // How far the figure is from its place on a cell.
    float Apart(const Ref<BoardCharacterView>& walker, Vector2Int cell) const {
        Vector3 way = walker->CreatureTransform()->Position() + Vector3(0, 0.5f, 0) - PlaceOf(cell);
        return std::hypot(way.x, way.y);
    }
    Vector3 PlaceOf(Vector2Int cell) const {
        return BoardUtil::BoardView()->GetTile(cell.x, cell.y, true)->Object().Position();
    }
    static std::string MoodOf(const Ref<BoardCharacterView>& walker) {
        return walker->Figure()->FindBelow<engine::Animator>()->State();
    }
    Ref<InGameModel> level;
    Ref<BoardFriend> tortoise;
    Ref<BoardRival> hare;
};

TEST_F(WalkersTest, AfterEachTurnTheTortoiseStandsWhereTheBoardSays) {
    Begin("ob_8");
    auto view = tortoise->Object().Find<BoardCharacterView>();
    LevelPlayer player(*level, LevelPlayer::Style::HINT);
    player.PauseBeforeMove = 0.2f;
    int turns = 0, cells = 0;
    player.TurnEndedEvent.Register(engine::Nobody, [&] {
        auto cell = board->Walkers.GetCompanionLocation();
        EXPECT_LT(Apart(view, cell), 0.02f) << "turn " << turns;
        EXPECT_EQ(view->Object().Parent(), &BoardUtil::BoardView()->GetTile(cell.x, cell.y, true)->Object());
        turns++;
        cells = board->Walkers.CompanionIndex;
    });
    EXPECT_TRUE(engine::RunUntil([&] { return !player.Playing(); }, 300));
    EXPECT_GT(turns, 5);
    EXPECT_GT(cells, 3);
    player.TurnEndedEvent.Clear();
}
}
