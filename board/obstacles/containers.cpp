#include "board/obstacles/containers.h"
#include "board/rules/board_model.h"
#include "engine/base/registry.h"

using engine::Register;
static const Register<ContainerModel> container("ContainerModel");
static const Register<IceCageModel> iceCage("IceCageModel");
static const Register<MovingContainerModel> moving("MovingContainerModel");
static const Register<VineModel> vine("VineModel");
static const Register<PopsicleModel> popsicle("PopsicleModel");

ContainerModel::ContainerModel() {
    BeObstacle(BlockTypes::CAGE, TileModel::CONTAINER_LAYER);
    Breaks = 1;
}

bool ContainerModel::Break(float delay, bool ignoreEffect) {
    auto self = Keep();
    LayeredBlockModel::Break(delay, ignoreEffect);
    return Broken;
}

bool VineModel::Break(float delay, bool ignoreEffect) {
    auto self = Keep();
    if (ContainerModel::Break(delay, ignoreEffect))
        if (auto* board = MyBoardModel()) {
            // not in this turn
            board->WillSpreadVines = false;
            std::erase(board->VinesOnBoard, self);
        }
    return Broken;
}

PopsicleModel::PopsicleModel() { BeObstacle(BlockTypes::POPSICLE, TileModel::POPSICLE_LAYER); }
void PopsicleModel::Collect() {
    if (_collected) return;
    CollectEvent.Invoke();
    _collected = true;
}
