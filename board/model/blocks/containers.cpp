/*
 * Registers five block classes by name, sets the starting state of cages and popsicles, and
 * handles their ends. A vine breaks through ContainerModel::Break, which passes the hit on to the
 * layered block.
 */
#include "board/model/blocks/containers.h"
#include "board/rules/core/board_model.h"
#include "engine/base/registry.h"

using engine::Register;
static const Register<ContainerModel> container("ContainerModel");
static const Register<IceCageModel> iceCage("IceCageModel");
static const Register<MovingContainerModel> moving("MovingContainerModel");
static const Register<VineModel> vine("VineModel");
static const Register<PopsicleModel> popsicle("PopsicleModel");

ContainerModel::ContainerModel() {
    _type = BlockTypes::CAGE;
    TileLayer = TileModel::CONTAINER_LAYER;
    Breaks = 1;
    Swappable = false;
    SetMatchable(false);
}

bool ContainerModel::Break(float delay, bool ignoreEffect) {
    // The hit may take the piece off the board and drop its last owner. This share keeps it alive
    // until Broken is read.
    auto self = Keep();
    LayeredBlockModel::Break(delay, ignoreEffect);
    return Broken;
}

bool VineModel::Break(float delay, bool ignoreEffect) {
    auto self = Keep();
    // A vine that is hit but not yet broken stays in the board's list.
    if (ContainerModel::Break(delay, ignoreEffect))
        if (auto* board = MyBoardModel()) {
            board->WillSpreadVines = false; // not in this turn
            std::erase(board->VinesOnBoard, self);
        }
    return Broken;
}

PopsicleModel::PopsicleModel() {
    _type = BlockTypes::POPSICLE;
    TileLayer = TileModel::POPSICLE_LAYER;
    Swappable = false;
    SetMatchable(false);
}
void PopsicleModel::Collect() {
    // Listeners hear of it once; later calls do nothing.
    if (_collected) return;
    CollectEvent.Invoke();
    _collected = true;
}
