/*
 * Gives names to what the layers of a cell hold, so that callers ask for a rock or a cage and need
 * not know which layer it is in. Getters give a pointer or null, Has methods reduce this to yes or
 * no, and Remove methods work on a layer, some of them for one type only. Some Has methods look at
 * the layer alone and others at the block in it, and the two can differ.
 */
#pragma once
#include "board/model/directions.h"
#include "board/model/tile_layers.h"

// The names are enough for the pointers below. Code that uses what such a pointer leads to must
// include the header of that class.
class BlockHiderModel;
class BoxModel;
class ColoredPieModel;
class ConveyorBlockerModel;
class ConveyorLilyModel;
class CoverCannonModel;
class DropModel;
class FlanModel;
class GeneratorModel;
class GrassModel;
class IceCageModel;
class IceModel;
class LayeredBlockModel;
class MagicHatModel;
class MetalRockModel;
class MiniAmuletModel;
class MysteryBoxModel;
class RockModel;
class StatueModel;
class VineModel;
class WaffleModel;
class WildboxModel;

// What lies on a cell, by name. Each answers none if it isn't there.
class TileContents : public TileLayers {
public:
    // Whether there is a coloured piece with nothing around it, as on most cells. Things may lie under it.
    bool HasPlainPiece() const {
        // Anything in these four layers rules the cell out. Ice, waffle and grass aren't asked
        // about, so a coloured piece over ice still counts as plain.
        bool isFree = !_blocks.HasAny(CONTAINER_LAYER, OBSTACLE_BUILDER_LAYER, STATIONARY_LAYER, TRANSPORT_LAYER);
        auto* piece = isFree ? SwappableBlock() : nullptr;
        return piece && piece->Type() == BlockTypes::MATCH;
    }

    // ------------------------------------------------------------------ In place of the piece
    FlanModel* GetFlanBlock() const;
    BlockHiderModel* GetBlockHider() const;
    WildboxModel* GetWildBox() const;
    MysteryBoxModel* GetMysterBox() const;
    DropModel* GetDropBlock() const;
    bool HasMobileMetalRock() const;
    bool HasShoe() const;

    // ------------------------------------------------------------------ Under the piece
    bool IsSingleUseWayPoint() const;
    bool IsPermanentWayPoint() const;
    Direction GetWayPointDirection() const;
    bool HasConveyor() const;
    IceModel* GetIceBlock() const;
    WaffleModel* WaffleBlock() const;
    GrassModel* GrassBlock() const;
    ConveyorLilyModel* GetConveyorLily() const;
    PopsicleModel* PopsicleBlock() const;

    // ------------------------------------------------------------------ Where no piece can be
    LayeredBlockModel* GetStationaryBlock() const;

    // A rock or a metal rock.
    LayeredBlockModel* GetRocksBlock() const;
    // From here to HasLargeObstacle the same STATIONARY_LAYER is read, each time for other types
    // or classes.
    LayeredBlockModel* GetStationaryColorBlocksBlock() const;
    RockModel* GetRockBlock() const;
    MetalRockModel* GetMetalRock() const;
    BoxModel* GetBox() const;
    StatueModel* GetStatue() const;
    MagicHatModel* GetMagicHat() const;
    GeneratorModel* GetGenerator() const;
    ColoredPieModel* GetColoredPie() const;
    MiniAmuletModel* GetMiniAmulet() const;
    CoverCannonModel* GetCoverCannon() const;
    ConveyorBlockerModel* GetConveyorBlocker() const;
    bool HasLargeObstacle() const;

    // ------------------------------------------------------------------ Around the piece
    BlockModel* GetCage() const;
    // Cage, ice cage, vine and spreadable are all looked for in CONTAINER_LAYER, the obstacle
    // carrier in OBSTACLE_BUILDER_LAYER.
    IceCageModel* IceCage() const;
    VineModel* GetVine() const;
    bool HasSpreadable() const;
    bool HasObstacleCarrier() const;

    // ------------------------------------------------------------------ By layer
    BlockModel* GetCompanionBlock() const { return GetBlockFromLayer(COMPANION_LAYER); }
    // Whatever lies in the layer, of any type. GetCage and IceCage are the narrower questions.
    BlockModel* ContainerBlock() const { return GetBlockFromLayer(CONTAINER_LAYER); }
    BlockModel* BuilderBlock() const { return GetBlockFromLayer(OBSTACLE_BUILDER_LAYER); }

    // ------------------------------------------------------------------ The same in one word
    bool HasFlanBlock() const { return GetFlanBlock(); }
    // The pointer turns into a bool, which is false for null.
    bool HasBlockHider() const { return GetBlockHider(); }
    bool HasMysteryBox() const { return GetMysterBox(); }
    bool HasDropBlock() const { return GetDropBlock(); }
    // Looks at the layer alone, without asking for the type or class of the block.
    bool HasCompanionBlock() const { return _blocks.Has(COMPANION_LAYER); }
    bool IsWayPoint() const { return _blocks.Has(WAY_POINT_LAYER); }
    // False, too, for a block in this layer that isn't layered, so it doesn't show that the layer
    // is empty. HasPlainPiece asks the layer itself.
    bool HasStationaryBlock() const { return GetStationaryBlock(); }
    bool HasRockBlock() const { return GetRockBlock(); }
    bool HasMetalRock() const { return GetMetalRock(); }
    bool HasGenerator() const { return GetGenerator(); }
    bool HasColoredPie() const { return GetColoredPie(); }
    bool HasMiniAmulet() const { return GetMiniAmulet(); }
    // This and the three layer tests below ask for any block, while GetIceBlock and its like ask
    // for a class. Test the pointer before using it, even after a yes from here.
    bool HasIceLayer() const { return _blocks.Has(ICE_LAYER); }
    bool HasWaffleLayer() const { return _blocks.Has(WAFFLE_LAYER); }
    bool HasPopsicleLayer() const { return _blocks.Has(POPSICLE_LAYER); }
    bool HasGrassLayer() const { return _blocks.Has(GRASS_LAYER); }
    bool HasCage() const { return GetCage(); }
    bool HasIceCage() const { return IceCage(); }
    void RemoveCompanionBlock() { RemoveBlockFromLayer(COMPANION_LAYER); }
    void RemoveWayPoint() { RemoveBlockFromLayer(WAY_POINT_LAYER); }
    void RemoveStationaryBlock() { RemoveBlockFromLayer(STATIONARY_LAYER); }
    // Makes the same call as RemoveStationaryBlock and names no type, so make sure with
    // GetConveyorBlocker that a blocker is there.
    void RemoveConveyorBlocker() { RemoveBlockFromLayer(STATIONARY_LAYER); }
    void RemoveIceBlock() { RemoveBlockFromLayer(ICE_LAYER); }
    void RemoveWaffleBlock() { RemoveBlockFromLayer(WAFFLE_LAYER); }
    void RemoveContainerBlock() { RemoveBlockFromLayer(CONTAINER_LAYER); }
    void RemovePopsicleBlock() { RemoveBlockFromLayer(POPSICLE_LAYER); }
    void RemoveBuilderBlock() { RemoveBlockFromLayer(OBSTACLE_BUILDER_LAYER); }
    void RemoveGrassBlock() { RemoveBlockFromLayer(GRASS_LAYER); }
    void RemoveConveyorLily() { RemoveBlockFromLayer(LILY_LAYER); }
    // The type goes along because cages, ice cages, spreadables and gateways share
    // CONTAINER_LAYER. RemoveContainerBlock makes no such distinction.
    void RemoveCage() { RemoveFromLayer(CONTAINER_LAYER, BlockTypes::CAGE); }
    void RemoveIceCage() { RemoveFromLayer(CONTAINER_LAYER, BlockTypes::ICE_CAGE); }
    void RemoveSpreadable() { RemoveFromLayer(CONTAINER_LAYER, BlockTypes::SPREADABLE); }
    void RemoveGateway() { RemoveFromLayer(CONTAINER_LAYER, BlockTypes::GATEWAY); }
    // RemoveBuilderBlock works on the same layer without naming a type.
    void RemoveObstacleCarrier() { RemoveFromLayer(OBSTACLE_BUILDER_LAYER, BlockTypes::OBSTACLE_CARRIER); }

protected:
    using TileLayers::TileLayers;
};
