/*
 * Locks the piece of a cell under a cage that hits wear down, or under a cocoon that can also
 * grow. Wrap starts a cocoon or thickens it through AddLayer, and Break takes it down again. When
 * a cocoon is gone, an egg on its cell is collected as well.
 */
#include "board/obstacles/containers.h"
#include "board/model/board_config.h"
#include "board/model/board_game.h"
#include "board/model/game_resource_manager.h"
#include "board/obstacles/collectibles.h"
#include "board/obstacles/generators.h"
#include "board/obstacles/web_builders.h"
#include "board/rules/areas/objective_progress.h"
#include "board/rules/board_model.h"
#include "core/constants/sprite_names.h"
#include "engine/base/registry.h"

using engine::Register;
static const Register<ContainerModel> container("ContainerModel");
static const Register<IceCageModel> iceCage("IceCageModel");
static const Register<SpreadingObstacleModel> cocoon("SpreadingObstacleModel");

ContainerModel::ContainerModel() {
    BeObstacle(BlockTypes::CAGE, TileModel::CONTAINER_LAYER);
    Breaks = 1;
}

bool ContainerModel::Break(float delay, bool ignoreEffect) {
    auto self = Keep();
    LayeredBlockModel::Break(delay, ignoreEffect);
    // Tells whether the container is gone, not whether the hit did anything. The cocoon's Break
    // relies on that.
    return Broken;
}

bool SpreadingObstacleModel::Wrap(TileModel& tile, float delay) {
    if (auto* container = tile.ContainerBlock()) {
        auto* cocoon = dynamic_cast<SpreadingObstacleModel*>(container);
        // A cage or an ice cage is no cocoon and stays as it is.
        return cocoon && cocoon->AddLayer(delay);
    }
    auto cocoon = NewBlock(SpriteNames::COCOON_1);
    if (!cocoon) return false;
    tile.AddBlock(cocoon);
    auto* board = tile.MyBoardModel;
    if (board && board->Objectives.ActiveWeightBalance)
        board->Objectives.ActiveWeightBalance->UpdateProgress(cocoon->MyKind(), false);
    return true;
}

bool SpreadingObstacleModel::AddLayer(float delay) {
    auto* board = MyBoardModel();
    // With a limit of 3, a cocoon with 2 Breaks grows to 3 and then refuses.
    if (!board || Breaks >= board->WebBuilders.MaxObstacleLayers) return false;
    Breaks++;
    BuildUpEvent.Invoke(delay);
    return true;
}

bool SpreadingObstacleModel::Break(float delay, bool ignoreEffect) {
    auto self = Keep();
    // Tile and board are fetched before the break, since a broken block may no longer be on its
    // tile.
    auto* tile = MyTileModel();
    auto* board = MyBoardModel();
    if (!ContainerModel::Break(delay, ignoreEffect) || !board || !tile) return Broken;
    if (BoardConfig::instance().BreakWebStopSpiders) board->WebBuilders.NeedMoveObstacleSources = false;
    if (auto egg = tile->MyGold(); egg && !egg->Collected) {
        board->Collectibles.CollectEgg(*tile, delay);
        egg->Collect(delay);
        IBoardReports::Get().GoldCollected(BoardPos);
        // Gold closes a cell to falling pieces, so it has to go before the cell can open.
        tile->SetGold(nullptr);
    }
    return Broken;
}
