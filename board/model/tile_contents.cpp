/*
 * Answers what lies on a cell by reading a layer and testing the block found there, by its type,
 * its class or both. The answers are plain pointers, null when the layer is empty or holds
 * something else, and nothing here changes the cell. The type helpers accept null, so lookups can
 * be nested without a check between them.
 */
#include "board/model/tile_contents.h"
#include "board/obstacles/collectibles.h"
#include "board/obstacles/conveyors.h"
#include "board/obstacles/cover_cannons.h"
#include "board/obstacles/generators.h"
#include "board/obstacles/hiders.h"
#include "board/obstacles/large_obstacles.h"
#include "board/obstacles/popsicles.h"
#include "board/obstacles/timed_blocks.h"
#include "board/obstacles/vines.h"
#include "board/obstacles/waypoints.h"

using enum BlockTypes;

namespace {
// T follows from the argument, so a LayeredBlockModel pointer comes back as one, with no cast. A
// null block gives null.
template <class T> T* OfType(T* block, BlockTypes type) { return block && block->Type() == type ? block : nullptr; }
// The block of that type, when it is a T. Most are told apart by their type, which takes less time.
template <class T> T* As(BlockModel* block, BlockTypes type) { return dynamic_cast<T*>(OfType(block, type)); }
}

// Plain pieces are by far the most, and are none of these.
FlanModel* TileContents::GetFlanBlock() const {
    // SwappableBlock() is tested first because the cell may hold no piece. One that isn't layered
    // gives none, whatever its class.
    return SwappableBlock() && SwappableBlock()->IsLayered() ? On<FlanModel>(SWAP_LAYER) : nullptr;
}
BlockHiderModel* TileContents::GetBlockHider() const {
    return SwappableBlock() && SwappableBlock()->IsLayered() ? On<BlockHiderModel>(SWAP_LAYER) : nullptr;
}
WildboxModel* TileContents::GetWildBox() const {
    return SwappableBlock() && SwappableBlock()->IsLayered() ? On<WildboxModel>(SWAP_LAYER) : nullptr;
}
MysteryBoxModel* TileContents::GetMysterBox() const { return On<MysteryBoxModel>(SWAP_LAYER); }
DropModel* TileContents::GetDropBlock() const { return As<DropModel>(SwappableBlock(), DROP); }
// A mobile metal rock is found through GetFlanBlock, so wherever this is true HasFlanBlock is true
// as well.
bool TileContents::HasMobileMetalRock() const { return dynamic_cast<MobileMetalRockModel*>(GetFlanBlock()); }
bool TileContents::HasShoe() const { return OfType(SwappableBlock(), SHOE); }
bool TileContents::IsSingleUseWayPoint() const {
    auto* way = On<WayPointModel>(WAY_POINT_LAYER);
    return way && way->SingleUse;
}
// False without a way point too, so this is not the opposite of IsSingleUseWayPoint.
bool TileContents::IsPermanentWayPoint() const {
    auto* way = On<WayPointModel>(WAY_POINT_LAYER);
    return way && !way->SingleUse;
}
bool TileContents::HasConveyor() const { return On<ConveyorModel>(CONVEYOR_LAYER); }
LayeredBlockModel* TileContents::GetStationaryBlock() const {
    auto* block = GetBlockFromLayer(STATIONARY_LAYER);
    // static_cast checks nothing at run time, so a block in this layer may answer true to
    // IsLayered() only if its class derives from LayeredBlockModel.
    return block && block->IsLayered() ? static_cast<LayeredBlockModel*>(block) : nullptr;
}
LayeredBlockModel* TileContents::GetRocksBlock() const {
    auto* block = GetStationaryBlock();
    // The second OfType gives null for all but a metal rock, so a box or a statue in this layer
    // gives none.
    return OfType(block, ROCK) ? block : OfType(block, METAL_ROCK);
}
LayeredBlockModel* TileContents::GetStationaryColorBlocksBlock() const {
    return OfType(GetStationaryBlock(), STATIONARY_COLOR_BLOCK);
}
// Only the type ROCK counts here. A layered block of type METAL_ROCK is found by GetRocksBlock but
// not by this.
RockModel* TileContents::GetRockBlock() const { return As<RockModel>(GetBlockFromLayer(STATIONARY_LAYER), ROCK); }
MetalRockModel* TileContents::GetMetalRock() const { return On<MetalRockModel>(STATIONARY_LAYER); }
BoxModel* TileContents::GetBox() const { return As<BoxModel>(GetBlockFromLayer(STATIONARY_LAYER), BOX); }
StatueModel* TileContents::GetStatue() const { return As<StatueModel>(GetBlockFromLayer(STATIONARY_LAYER), STATUE); }
MagicHatModel* TileContents::GetMagicHat() const {
    return As<MagicHatModel>(GetBlockFromLayer(STATIONARY_LAYER), MAGIC_HAT);
}
GeneratorModel* TileContents::GetGenerator() const {
    return As<GeneratorModel>(GetBlockFromLayer(STATIONARY_LAYER), GENERATOR);
}
ColoredPieModel* TileContents::GetColoredPie() const { return On<ColoredPieModel>(STATIONARY_LAYER); }
MiniAmuletModel* TileContents::GetMiniAmulet() const { return On<MiniAmuletModel>(STATIONARY_LAYER); }
CoverCannonModel* TileContents::GetCoverCannon() const { return On<CoverCannonModel>(STATIONARY_LAYER); }
ConveyorBlockerModel* TileContents::GetConveyorBlocker() const { return On<ConveyorBlockerModel>(STATIONARY_LAYER); }
bool TileContents::HasLargeObstacle() const {
    auto* block = GetBlockFromLayer(STATIONARY_LAYER);
    // Told by type alone, with no class asked for: an animal type, a fruit basket or a large
    // amulet.
    return block &&
           (BlockModel::IsAnimalType(block->Type()) || block->Type() == FRUIT_BASKET || block->Type() == LARGE_AMULET);
}
IceModel* TileContents::GetIceBlock() const { return On<IceModel>(ICE_LAYER); }
WaffleModel* TileContents::WaffleBlock() const { return On<WaffleModel>(WAFFLE_LAYER); }
BlockModel* TileContents::GetCage() const {
    auto* block = OfType(ContainerBlock(), CAGE);
    // The type isn't enough: a block of type CAGE that is not a container gives none.
    return block && block->IsContainer() ? block : nullptr;
}
// Class and type must both fit, while GetVine below names no type.
IceCageModel* TileContents::IceCage() const { return OfType(On<IceCageModel>(CONTAINER_LAYER), ICE_CAGE); }
VineModel* TileContents::GetVine() const { return On<VineModel>(CONTAINER_LAYER); }
bool TileContents::HasSpreadable() const { return OfType(ContainerBlock(), SPREADABLE); }
PopsicleModel* TileContents::PopsicleBlock() const { return On<PopsicleModel>(POPSICLE_LAYER); }
bool TileContents::HasObstacleCarrier() const { return OfType(BuilderBlock(), OBSTACLE_CARRIER); }
GrassModel* TileContents::GrassBlock() const { return On<GrassModel>(GRASS_LAYER); }
ConveyorLilyModel* TileContents::GetConveyorLily() const { return On<ConveyorLilyModel>(LILY_LAYER); }
Direction TileContents::GetWayPointDirection() const {
    auto* way = On<WayPointModel>(WAY_POINT_LAYER);
    // RIGHT is also the answer without a way point, so ask IsWayPoint() first where that matters.
    return way ? way->MyDirection : Direction::RIGHT;
}
