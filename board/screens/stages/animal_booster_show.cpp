// Begins the booster that no button begins yet, as soon as the level can be played. For the scene "AnimalBooster".
#include "board/level/board_util.h"
#include "board/powers/boosters/animal_booster_sequence.h"
#include "board/rules/board_model.h"
#include "board/view/board_scene.h"
#include "board/view/board_startup_manager.h"
#include "board/view/board_view.h"
#include "board/view/tile_view.h"
#include "core/util/spawn.h"

namespace {
// Waits in OnUpdate until the board is playable, then spawns the sequence and hands it a fixed
// route of jumps.
class AnimalBoosterShow : public Component {
public:
    std::shared_ptr<Template> Sequence;
    void Describe(Fields& fields) override { ENGINE_FIELDS(Sequence); }
    void OnUpdate() override {
        if (!BoardStartupManager::IsPlayable()) return;
        // Switched off before the checks below, so the booster is tried once, even if the board,
        // the view or the sequence is missing.
        SetEnabled(false);
        auto* board = BoardUtil::BoardModel();
        auto* view = BoardScene::BoardView();
        auto show = CGUtil::Spawn<AnimalBoosterSequence>(Sequence);
        if (!board || !view || !show) return;
        constexpr float seconds = 0.9f, height = 1.5f;
        std::vector<HoppingSequence::Jump> jumps;
        Vector2Int from(4, 4);
        // Each jump starts where the last one landed: (4,4) to (7,6), then (1,6), (0,2) and (7,1).
        // The first start has to match the tile given to Init.
        for (Vector2Int to : {Vector2Int(7, 6), Vector2Int(1, 6), Vector2Int(0, 2), Vector2Int(7, 1)}) {
            jumps.push_back({board->GetTile(from), board->GetTile(to), seconds, height, {}});
            from = to;
        }
        show->Init(view->GetTile(4, 4, true), jumps);
    }
};
const Register<AnimalBoosterShow> registered("AnimalBoosterShow");
}
