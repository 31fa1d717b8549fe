#pragma once
#include "board/view/shows/board_show.h"

// What obstacles do by themselves after a turn: cages jump, vines grow, clouds walk and snow. The board has changed
// already; its views follow.
class ObstacleMoves : public BoardShow {
public:
    using BoardShow::BoardShow;

private:
    void Listen() override;
    void onContainerMove(TileModel* origin, TileModel* dest);
    void onVineSpread(TileModel* dest);
    void onAdjacentBuild(const std::vector<std::shared_ptr<AdjacentBuilderModel>>& adjacentBlocks);
    void onObstacleCarrierMove(TileModel* origin, TileModel* dest, int layer, bool layerAdded);
    void onObstacleCarrierHatch(TileModel* tile);
    void OnHippoBreak(const BoardModel::Tiles& tileModels);
};
