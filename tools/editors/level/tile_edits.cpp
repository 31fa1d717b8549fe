/*
 * Puts what the editor holds onto a cell, or takes away what its remove state names. Both ways run
 * through Edit, which makes the change, moves a spawner if the cell opened or closed, updates the
 * goals, records the step and returns what has to be drawn again. Placing usually sets
 * Editing->MyRemoveState too, so that a removal afterwards fits what was placed last. Belts,
 * popsicles, large obstacles, paths and random groups are known to the board as well as to their
 * cells, so the helpers change both together.
 */
#include "tools/editors/level/tile_edits.h"
#include "board/level/spawner_model.h"
#include "board/model/game_resource_manager.h"
#include "board/obstacles/collectibles.h"
#include "board/obstacles/conveyors.h"
#include "board/obstacles/hiders.h"
#include "board/obstacles/hippo_mode.h"
#include "board/obstacles/large_obstacles.h"
#include "board/obstacles/popsicles.h"
#include "board/obstacles/waypoints.h"
#include "board/obstacles/web_builders.h"
#include "board/rules/areas/starting_colors.h"
#include "board/rules/board_model.h"
#include "board/rules/companion/companion_and_rival.h"
#include "core/log/assert.h"
#include "engine/base/text.h"
#include "tools/editors/level/level_editing.h"
#include "tools/editors/panels/goal_edits.h"

using Modifier = BlockModel::BlockModifier;
using Removes = LevelEditing::RemoveState;
using TileEdits::Redraw;
using Cells = std::vector<Vector2Int>;

static BoardModel& Board() { return Editing->Board(); }
static void Ask(std::string_view name) { GoalEdits::SwitchGoal(*Editing->LevelDef, name); }

// A random group is kept in two places: SHADE on the piece, and the cell's position in
// StartingColors. Both go here, and the position goes even if the cell has no piece left.
void TileEdits::RemoveRandomPieceInEditor(TileModel& tile) {
    BlockModel* block = tile.SwappableBlock();
    if (!block) block = tile.GetMiniAmulet();
    if (block) block->Set(Modifier::SHADE, false);
    Board().StartingColors.RemoveFromRandomGroup(tile.BoardPos);
}

void TileEdits::SetPopsicleSize(std::string_view size) {
    auto parts = engine::Split(size, 'x');
    Assert::That(parts.size() == 2, "The popsicle size button needs to use the onclick format '1x2', where 1 is the "
                                    "width, and 2 is the height.");
    // Where the assertion returns, a size without two parts changes nothing.
    if (parts.size() != 2) return;
    // "2x3" gives the width 2 and the height 3. "0x3" logs an error and gives the width 1. A part
    // that is no number leaves its old value.
    auto read = [](std::string_view text, int& into, const char* name) {
        auto number = engine::ToInteger(text);
        if (!number) return;
        if (*number < 1) Log::Error("LevelEditorController", std::string(name) + " must be greater than 0");
        // The limits apply to the 64-bit number, before it is narrowed to int.
        into = int(std::clamp<std::int64_t>(*number, 1, MostSupportedCells));
    };
    read(parts[0], Editing->popsiclePlaceWidth, "Width");
    read(parts[1], Editing->popsiclePlaceHeight, "Height");
}

namespace {

// ---------------------------------------------------------------------- What lies across cells

void RemoveBelt(TileModel& tile) {
    auto belt = std::dynamic_pointer_cast<ConveyorModel>(tile.RemoveBlockFromLayer(TileModel::CONVEYOR_LAYER));
    // The board is told only if there was a belt. The lily goes in either case.
    if (belt) Board().Conveyors.RemoveConveyorPiece(*belt);
    tile.RemoveConveyorLily();
}

// Leaves a stationary block of a single cell alone; callers that want that gone too remove it
// afterwards.
void RemoveLargeObstacle(TileModel& tile, Redraw& redraw) {
    auto* obstacle = dynamic_cast<LargeObstacleModel*>(tile.GetBlockFromLayer(TileModel::STATIONARY_LAYER));
    if (!obstacle) return;
    // The cells are noted first, since the obstacle may not outlive its removal.
    redraw.Cells.insert(redraw.Cells.end(), obstacle->Locations.begin(), obstacle->Locations.end());
    Board().LargeObstacles.RemoveLargeObstacle(*obstacle, 0);
}

// They cover several cells. Of those that share one, the one that begins there goes.
void RemoveAnimals(TileModel& tile, Redraw& redraw) {
    auto& manager = Board().HippoModeMgr;
    if (!manager) return;
    auto beginsHere = [&](const HippoModeSpawner& place) { return place.Origin == tile.BoardPos; };
    auto covers = [&](const HippoModeSpawner& place) {
        auto cells = LargeObstacleModel::GetLocationsForPos(place.Type, place.Origin, place.Direction);
        return std::ranges::find(cells, tile.BoardPos) != cells.end();
    };
    // Settled over all kinds before anything is erased. If one animal begins at (2,2) and another
    // only reaches over it, a click there takes the first, and the next click the second. Where
    // none begins, all that cover the cell go.
    bool isExact = std::ranges::any_of(manager->GetAllSpawnLocations(), beginsHere);
    for (auto& kind : manager->AnimalManagers)
        redraw.All |= std::erase_if(kind.AnimalSpawns,
                                    [&](auto& place) { return isExact ? beginsHere(place) : covers(place); }) > 0;
}

void RemovePopsicle(TileModel& tile, Redraw& redraw) {
    // Any cell that the popsicle covers will do, but its block stands only at its BoardPos. One
    // that begins at (3,3) and is hit at (4,4) is removed at (3,3), so that cell is drawn again
    // too.
    auto* toy = Board().Popsicles.GetPopsicleIntersectingTile(tile.X(), tile.Y());
    if (!toy) return;
    redraw.Cells.push_back(toy->BoardPos);
    Board().GetTile(toy->BoardPos)->RemovePopsicleBlock();
    // Comes after the block is gone, as it comes after the block is set when placing, so that the
    // board's popsicles follow the cells.
    Board().Popsicles.PopulatePopsicles();
}

// The rest of a path that was cut is no way any more.
void UnmarkRest(const Cells& path, bool TileModel::*mark) {
    // Goes over the whole board, because cutting a path at one cell can drop others from it. The
    // path has to be cut before this is called.
    Board().ForAllTiles([&](TileModel& tile) {
        if (std::ranges::find(path, tile.BoardPos) == path.end()) tile.*mark = false;
    });
}

void RemoveCompanionWay(TileModel& tile) {
    auto& walkers = Board().Walkers;
    if (tile.IsCompanionPathTile) walkers.RemoveTileFromCompanionPath(tile);
    // Runs even if this cell had no mark, and so clears marks elsewhere that belong to no path.
    UnmarkRest(walkers.CompanionPath, &TileModel::IsCompanionPathTile);
}

void RemoveRivalWay(TileModel& tile) {
    auto& walkers = Board().Walkers;
    if (tile.IsRivalPathTile) walkers.RemoveTileFromRivalPath(tile);
    UnmarkRest(walkers.RivalPath, &TileModel::IsRivalPathTile);
}

// What the board also keeps goes first. The obstacle and the belt are found through the cell's own
// layers, so after RemoveAllBlocks they couldn't be found and the board would keep them.
void MakeHole(TileModel& tile, Redraw& redraw) {
    RemoveLargeObstacle(tile, redraw);
    RemoveBelt(tile);
    // Has to be read before the two calls below clear the marks.
    redraw.All |= tile.IsCompanionPathTile || tile.IsRivalPathTile;
    RemoveCompanionWay(tile);
    RemoveRivalWay(tile);
    RemoveAnimals(tile, redraw);
    RemovePopsicle(tile, redraw);
    Board().StartingColors.RemoveFromRandomGroup(tile.BoardPos);
    tile.SetEmpty();
    tile.RemoveAllBlocks();
}

// ---------------------------------------------------------------------- Adding a piece

// Only the ground stays below it when the level is read again.
bool HasBasket(const TileModel& tile) {
    auto* block = tile.GetBlockFromLayer(TileModel::STATIONARY_LAYER);
    return block && block->Type() == BlockTypes::FRUIT_BASKET;
}

// A cell off the board has no tile and counts as taken, as does a hole.
bool IsFree(const Cells& cells) {
    return std::ranges::all_of(cells, [](Vector2Int cell) {
        auto* tile = Board().GetTile(cell);
        return tile && tile->Active && !tile->HasLargeObstacle();
    });
}

void PlaceLargeObstacle(TileModel& tile, const BlockModel& hand, Redraw& redraw) {
    // The hand stays as it is for the next cell, so a copy is placed.
    auto obstacle = std::static_pointer_cast<LargeObstacleModel>(hand.Copy());
    obstacle->BoardPos = tile.BoardPos;
    // Needs the position set above. The checks below then use the cells it gives.
    obstacle->InitLocations();
    bool isBasket = hand.Type() == BlockTypes::FRUIT_BASKET;
    // An egg keeps its cell. Only a basket takes it away.
    auto hasEgg = [](Vector2Int cell) { return Board().GetTile(cell)->HasGold(); };
    // IsFree has to be asked first: hasEgg uses the tile without looking whether there is one.
    if (!IsFree(obstacle->Locations) || (!isBasket && std::ranges::any_of(obstacle->Locations, hasEgg))) return;
    // The cells are copied before the obstacle is moved away in the next call.
    redraw.Cells.insert(redraw.Cells.end(), obstacle->Locations.begin(), obstacle->Locations.end());
    Board().LargeObstacles.AddLargeObstacleAt(tile.X(), tile.Y(), std::move(obstacle), false);
    if (isBasket) Ask("fruit_basket");
}

void PlacePopsicle(TileModel& tile, const BlockModel& hand, Redraw& redraw) {
    auto toy = std::static_pointer_cast<PopsicleModel>(hand.Copy());
    toy->BoardPos = tile.BoardPos;
    toy->Width = Editing->popsiclePlaceWidth;
    toy->Height = Editing->popsiclePlaceHeight;
    toy->PopsicleId = Editing->claimNextPopsicleId();
    Cells cells;
    // BoardPos is the lower left cell. A size of 2x3 at (4,1) covers x from 4 to 5 and y from 1 to
    // 3, six cells in all.
    for (int y = 0; y < toy->Height; y++)
        for (int x = 0; x < toy->Width; x++) cells.push_back(tile.BoardPos + Vector2Int(x, y));
    bool hasRoom = std::ranges::all_of(cells, [](Vector2Int cell) {
        auto* under = Board().GetTile(cell);
        return under && under->Active && !HasBasket(*under);
    });
    if (!hasRoom) return;
    // Only now that there is room do others make way. One that shares a single cell goes as a
    // whole, and a refused placement removes nothing.
    for (auto cell : cells) RemovePopsicle(*Board().GetTile(cell), redraw);
    tile.SetPopsicleBlock(toy);
    Board().Popsicles.PopulatePopsicles();
    Ask("popsicle");
}

void PlaceBelt(TileModel& tile, const BlockModel& hand) {
    int type = static_cast<const ConveyorModel&>(hand).MyConveyorType();
    auto* old = dynamic_cast<ConveyorModel*>(tile.GetBlockFromLayer(TileModel::CONVEYOR_LAYER));
    // Drawing over a belt of the same type keeps the old one, with all that belongs to it.
    if (old && old->MyConveyorType() == type) return;
    RemoveBelt(tile);
    auto belt = std::make_shared<ConveyorModel>();
    belt->SetMyConveyorType(type);
    tile.SetBlockOnLayer(belt, TileModel::CONVEYOR_LAYER);
    belt->SetNext();
    // RemoveBelt took the old lily, so each new belt gets its own.
    tile.AddBlock(NewBlock("conveyor_lily"));
    Board().Conveyors.AddConveyorPiece(belt);
}

void PlaceHider(TileModel& tile, const BlockModel& hand) {
    auto hider = std::static_pointer_cast<BlockHiderModel>(hand.Copy());
    auto piece = tile.KeepPiece();
    // One that stands there already hands on what it hides.
    auto* old = dynamic_cast<BlockHiderModel*>(piece.get());
    // With a piece "any" below an old hider, the new one hides that "any" and not the old hider.
    // In an empty cell it hides nothing.
    hider->HiddenBlock = old ? old->HiddenBlock : piece;
    tile.AddBlock(hider);
}

// Some make no sense alone, and most things to collect bring their goal.
void BringAlong(TileModel& tile, const BlockModel& placed) {
    using T = BlockTypes;
    switch (placed.Type()) {
    case T::WAFFLE:
    case T::GRASS: Ask(placed.ToString()); break;
    case T::SPREADABLE:
        if (!tile.SwappableBlock()) tile.AddBlock(NewBlock("any"));
        break;
    case T::VINE:
        // A vine needs a waffle below it. If there is none, one comes with its goal. Taking the
        // waffle later takes the vine as well.
        if (tile.HasWaffleLayer()) break;
        tile.AddBlock(NewBlock("waffle_1"));
        Ask("waffle_1");
        break;
    case T::OBSTACLE_BUILDER:
    // These two get a cocoon and then share the layer limit with the builder below. A limit of 0
    // becomes 2, and any other stays.
    case T::ZOOMCLOUD: tile.AddBlock(NewBlock("cocoon_1")); [[fallthrough]];
    case T::ADJACENT_BUILDER:
        // Levels without clouds rarely say how thick snow can get.
        if (int& most = Board().WebBuilders.MaxObstacleLayers; !most) most = 2;
        break;
    default: break;
    }
}

// Whether a cell takes the block as it is.
bool HasRoom(const TileModel& tile, const BlockModel& hand) {
    using T = BlockTypes;
    // Asked after a large obstacle has made way for a swap or stationary block, so such a block
    // can take that cell. For other layers the obstacle is still there.
    switch (hand.Type()) {
    case T::GRASS: return tile.CanHaveGrass() && !tile.HasGrassLayer();
    case T::ICE:
    case T::WAYPOINT: return !HasBasket(tile);
    case T::COVERCANNON: return !tile.HasStationaryBlock();
    // Only containers are turned away by a stationary block; other kinds pass.
    default: return !hand.IsContainer() || !tile.HasStationaryBlock();
    }
}

// A block takes its layer. Only those that lie across cells, or keep what was there, are placed otherwise.
void PlaceBlock(TileModel& tile, const BlockModel& hand, Redraw& redraw) {
    using T = BlockTypes;
    // A block opens a hole, even if it is refused further down. Edit sees the change and moves a
    // spawner accordingly.
    if (!tile.Active) tile.SetActive();
    // Set before anything can be refused, so the remove state follows the hand in any case.
    Editing->MyRemoveState = LevelEditing::WhatRemoves(hand);
    // Leaves before the removal below: a large obstacle doesn't replace another one, but needs
    // free cells.
    if (hand.IsLarge()) return PlaceLargeObstacle(tile, hand, redraw);
    if (hand.Type() == T::CONVEYOR_BLOCKER && !tile.HasConveyor()) return;
    // What covers several cells goes as a whole.
    if (hand.TileLayer == TileModel::SWAP_LAYER || hand.TileLayer == TileModel::STATIONARY_LAYER)
        RemoveLargeObstacle(tile, redraw);
    switch (hand.Type()) {
    case T::CONVEYOR_BELT: return PlaceBelt(tile, hand);
    case T::POPSICLE: return PlacePopsicle(tile, hand, redraw);
    case T::BLOCK_HIDER:
    case T::WILDBOX: return PlaceHider(tile, hand);
    default: break;
    }
    if (!HasRoom(tile, hand)) return;
    // The blocker takes the place of the lily. When the blocker is removed, a belt gets its lily
    // back.
    if (hand.Type() == T::CONVEYOR_BLOCKER) tile.RemoveConveyorLily();
    auto* old = tile.SwappableBlock();
    // Read now, because AddBlock may replace the piece that carries the mark.
    bool isInGroup = old && old->Has(Modifier::SHADE);
    auto block = hand.Copy();
    tile.AddBlock(block);
    // An egg keeps most things off its cell.
    if (tile.GetBlockFromLayer(hand.TileLayer) != block.get()) return;
    // The cell is still in its random group, so the new piece takes over the mark. Otherwise the
    // piece and StartingColors would disagree.
    if (isInGroup && hand.TileLayer == TileModel::SWAP_LAYER && tile.SwappableBlock())
        tile.SwappableBlock()->Set(Modifier::SHADE);
    BringAlong(tile, hand);
    // Replaces the state set above, so that removing takes the extra off and leaves the piece.
    // With both, STUN wins.
    if (hand.Has(Modifier::PLUS2)) Editing->MyRemoveState = Removes::PLUS_TWO;
    if (hand.Has(Modifier::STUN)) Editing->MyRemoveState = Removes::STUN;
}

// ---------------------------------------------------------------------- Adding by name

// Its cells need a piece, but for the first and the last.
void FillWay(const BoardModel::Path& path, Redraw& redraw) {
    // Of five cells the middle three are filled. Adding to i instead of subtracting from the size
    // keeps an empty path from wrapping around.
    for (std::size_t i = 1; i + 1 < path.size(); i++)
        if (auto* tile = Board().GetTile(path[i]); tile && !tile->SwappableBlock()) {
            RemoveLargeObstacle(*tile, redraw);
            tile->AddBlock(NewBlock("any"));
        }
}

void PlaceAnimal(TileModel& tile, std::string_view name) {
    // The name holds both the kind and the direction, and these with the origin decide which cells
    // are covered.
    HippoModeSpawner spawner{tile.BoardPos, HippoModeSpawner::GetTypeFromSpawnerStr(name),
                             HippoModeSpawner::GetDirFromSpawnerStr(name)};
    auto cells = LargeObstacleModel::GetLocationsForPos(spawner.Type, spawner.Origin, spawner.Direction);
    // Other animals are no hindrance, so spawners may overlap. RemoveAnimals knows how to tell
    // them apart.
    bool hasRoom = std::ranges::all_of(cells, [](Vector2Int cell) {
        auto* under = Board().GetTile(cell);
        return under && under->Active;
    });
    Editing->MyRemoveState = Removes::HIPPO_SPAWNER;
    if (!hasRoom) return;
    auto& manager = Board().HippoModeMgr;
    if (!manager) manager = std::make_shared<HippoModeManager>();
    auto type = HippoModeManager::GetManagerType(spawner.Type);
    // Until somebody says more, one of them emerges, so that the level can be played.
    if (!manager->Find(type)) manager->AddAnimalManager(HippoModeAnimalManager(type, 1, 1));
    // Raises a limit of 0 to 1 and leaves higher ones alone.
    manager->MaxOnBoard = std::max(manager->MaxOnBoard, 1);
    auto& kind = *manager->Find(type);
    // The mode belongs to the kind, so the spawner placed last decides it for all of that kind.
    kind.NumberedSpawnerMode = HippoModeSpawner::IsNumberedSpawner(name);
    kind.AddAnimalSpawn(spawner);
    Ask("hippo");
}

void JoinRandomGroup(TileModel& tile, std::string_view name) {
    // "random_3" chooses group 3. "random_9" only logs, and the piece then joins the group chosen
    // before.
    auto number = engine::ToInteger(name.starts_with("random_") ? name.substr(7) : "");
    if (number && *number >= 1 && *number <= 6)
        Editing->SetRandomGroupID(int(*number));
    else
        Log::Warning("LevelEditorController", "Undefined random group number chosen");
    for (BlockModel* block : {tile.SwappableBlock(), static_cast<BlockModel*>(tile.GetMiniAmulet())}) {
        // A marked piece keeps its group, whatever number is chosen now. It has to leave the old
        // group first.
        if (!block || block->Has(Modifier::SHADE)) continue;
        block->Set(Modifier::SHADE);
        // A chest that was read from a file doesn't know that it has a group.
        Board().StartingColors.RemoveFromRandomGroup(tile.BoardPos);
        // The removal just before keeps the cell from standing in two groups.
        Board().StartingColors.AddToRandomGroup(Editing->RandomGroupID(), tile.BoardPos);
        Editing->MyRemoveState = Removes::RANDOM_PIECE;
    }
}

// The order of the names matters. Those above the test for a hole may work on one or check for
// themselves, and those below can count on an active cell.
void PlaceByName(TileModel& tile, const std::string& name, Redraw& redraw) {
    auto& removes = Editing->MyRemoveState;
    auto& walkers = Board().Walkers;
    auto mark = [&](Modifier modifier) {
        // Holes and pieces that can't be matched take no mark.
        auto* piece = tile.Active ? tile.SwappableBlock() : nullptr;
        if (piece && piece->Matchable()) piece->Set(modifier);
    };
    if (name == "tile") {
        removes = Removes::TILES;
        if (!tile.Active) tile.SetActive();
    } else if (name == "empty_brick" || name == "invisible_brick") {
        MakeHole(tile, redraw);
        // Both names make a hole, but only this one puts a brick into it.
        bool isBrick = name == "invisible_brick";
        if (isBrick) tile.AddInvisibleBrick();
        removes = isBrick ? Removes::INVISIBLE_BRICK : Removes::EMPTY_BRICK;
    } else if (name == "plus2") {
        mark(Modifier::PLUS2);
    } else if (name == "stun") {
        mark(Modifier::STUN);
    } else if (name == "coin") {
        mark(Modifier::COIN);
        removes = Removes::COIN;
    } else if (name == "meter") {
        mark(Modifier::METER);
        removes = Removes::METER;
    } else if (name == "gold_hidden") {
        if (HasBasket(tile)) return;
        tile.SetGold(std::make_shared<GoldModel>(true));
        removes = Removes::GOLD;
    } else if (!tile.Active) {
        return;
    } else if (name == "companion_tile") {
        tile.IsCompanionPathTile = true;
        walkers.AddTileCompanionToPath(tile);
        // The path may run over cells without a piece, so they are filled after the new cell has
        // joined.
        FillWay(walkers.CompanionPath, redraw);
        removes = Removes::COMPANION_TILE;
        redraw.All = true;
    } else if (name == "rival_tile") {
        tile.IsRivalPathTile = true;
        walkers.AddTileRivalToPath(tile);
        FillWay(walkers.RivalPath, redraw);
        removes = Removes::RIVAL_TILE;
        redraw.All = true;
    } else if (name.find("hippospawner") != name.npos) {
        PlaceAnimal(tile, name);
        redraw.All = true;
    } else if (name == "no_shuffle") {
        tile.CanShuffle = false;
        removes = Removes::NO_SHUFFLE;
    } else if (name == "no_replace") {
        tile.CanBeReplaced = false;
        removes = Removes::NO_REPLACE;
    } else if (name == "gold_showing") {
        removes = Removes::GOLD;
        // Gold that shows takes the place of a rock or a spreadable, which is removed below.
        // Without either, only the remove state changes.
        if (!tile.HasRockBlock() && !tile.HasSpreadable()) return;
        tile.SetGold(std::make_shared<GoldModel>());
        tile.RemoveBlock();
        Ask(name);
    } else if (name == "flower_showing") {
        removes = Removes::FLOWER;
        if (!tile.HasRockBlock()) return;
        tile.SetFlower(std::make_shared<GoldModel>());
        tile.RemoveBlock();
        Ask(name);
    } else if (name == "pitfall") {
        removes = Removes::PITFALL;
        // Pitfalls belong to the companion's path; elsewhere nothing is set.
        if (tile.IsCompanionPathTile) tile.SetPitFall(std::make_shared<PitfallModel>());
    } else if (name == "spawner") {
        // Only a chosen spawner for the top is placed. Each cell gets an object of its own, so
        // cells don't share one.
        removes = Removes::SPAWNERS;
        // A copy would forget where its pieces are to come from.
        if (auto& chosen = Editing->SelectedSpawner; chosen && chosen->MyLocation == SpawnerModel::SpawnerLocation::TOP)
            tile.SetSpawner(std::make_shared<SpawnerModel>(*chosen));
    } else if (name.find("random") != name.npos) {
        // The loosest test stands last, since it takes any name with "random" in it.
        JoinRandomGroup(tile, name);
    }
}

// ---------------------------------------------------------------------- Removing

// What is a block of its own is taken off its layer.
bool TakeBlock(TileModel& tile, Removes what) {
    struct Way {
        Removes state;
        int layer;

        // The only kind that goes. Without one, all do.
        std::optional<BlockTypes> kind = {};
    };
    using enum LevelEditing::RemoveState;
    using T = BlockTypes;
    // A vine and a moving cage name no kind, so these states take whatever container is there.
    static constexpr Way ways[] = {
        {FLAN, TileModel::SWAP_LAYER},
        {DROP, TileModel::SWAP_LAYER},
        {COMPANION, TileModel::COMPANION_LAYER},
        {WAYPOINT, TileModel::WAY_POINT_LAYER},
        {ICE, TileModel::ICE_LAYER},
        {CAGE, TileModel::CONTAINER_LAYER, T::CAGE},
        {ICE_CAGE, TileModel::CONTAINER_LAYER, T::ICE_CAGE},
        {GATEWAY, TileModel::CONTAINER_LAYER, T::GATEWAY},
        {VINE, TileModel::CONTAINER_LAYER},
        {MOVING_CAGE, TileModel::CONTAINER_LAYER},
        {OBSTACLE_CARRIER, TileModel::OBSTACLE_BUILDER_LAYER, T::OBSTACLE_CARRIER},
        {OBSTACLE_BUILDER, TileModel::OBSTACLE_BUILDER_LAYER},
        {GRASS, TileModel::GRASS_LAYER},
    };
    auto* way = std::ranges::find(ways, what, &Way::state);
    if (way == std::end(ways)) return false;
    auto* block = tile.GetBlockFromLayer(way->layer);
    // Without a kind the block is compared with its own type, which fits. With ICE_CAGE chosen, a
    // plain cage stays.
    if (block && block->Type() == way->kind.value_or(block->Type())) tile.RemoveBlockFromLayer(way->layer);
    // Means that the state was handled here, even if nothing was taken. Take then skips its
    // switch.
    return true;
}

void Take(TileModel& tile, Redraw& redraw) {
    // Simple layers are done by the table. The switch below has what needs more than one step or
    // isn't a block of its own.
    if (TakeBlock(tile, Editing->MyRemoveState)) return;
    auto unmark = [&](Modifier modifier) {
        if (auto* piece = tile.SwappableBlock()) piece->Set(modifier, false);
    };
    using enum LevelEditing::RemoveState;
    switch (Editing->MyRemoveState) {
    case GAME_PIECES:
        // The mark sits on the piece, so the group has to be left before the piece is gone.
        TileEdits::RemoveRandomPieceInEditor(tile);
        tile.RemoveBlock();
        break;
    case TILES:
        // Unlike "empty_brick", removing a cell leaves an invisible brick in the hole.
        MakeHole(tile, redraw);
        tile.AddInvisibleBrick();
        break;
    case SPAWNERS:
        tile.RemoveSpawners();
        RemoveAnimals(tile, redraw);
        break;
    case WAFFLE:
        tile.RemoveWaffleBlock();
        // A vine doesn't stay without its waffle, as BringAlong gives it one.
        if (tile.GetVine()) tile.RemoveContainerBlock();
        break;
    case POPSICLE: RemovePopsicle(tile, redraw); break;
    case INVISIBLE_BRICK:
    case EMPTY_BRICK:
        // Taking a hole away means opening the cell again.
        if (!tile.Active) tile.SetActive();
        break;
    case COMPANION_TILE:
        RemoveCompanionWay(tile);
        redraw.All = true;
        break;
    case RIVAL_TILE:
        RemoveRivalWay(tile);
        redraw.All = true;
        break;
    case STATIONARY:
        tile.SetGold(nullptr);
        // An obstacle over several cells has to go first and as a whole. The next call is for what
        // stands in this cell alone.
        RemoveLargeObstacle(tile, redraw);
        tile.RemoveStationaryBlock();
        break;
    case GOLD: tile.SetGold(nullptr); break;
    case PLUS_TWO: unmark(Modifier::PLUS2); break;
    case STUN: unmark(Modifier::STUN); break;
    case COIN: unmark(Modifier::COIN); break;
    case METER: unmark(Modifier::METER); break;
    case CONVEYOR:
        if (tile.GetConveyorBlocker()) tile.RemoveConveyorBlocker();
        RemoveBelt(tile);
        break;
    case RANDOM_PIECE: TileEdits::RemoveRandomPieceInEditor(tile); break;
    case LARGE_OBSTACLE: RemoveLargeObstacle(tile, redraw); break;
    case HIPPO_SPAWNER: RemoveAnimals(tile, redraw); break;
    case SPREADABLE:
        tile.RemoveSpreadable();
        tile.SetGold(nullptr);
        break;
    case GENERATOR:
    case MINI_AMULET:
        RemoveLargeObstacle(tile, redraw);
        tile.RemoveStationaryBlock();
        break;
    case ALL_BLOCKS:
        // The obstacle, the belt and the group are also known to the board, so they go through
        // their own helpers while the blocks are still there.
        RemoveLargeObstacle(tile, redraw);
        RemoveBelt(tile);
        TileEdits::RemoveRandomPieceInEditor(tile);
        tile.RemoveAllBlocks();
        // A popsicle's block may have been among those removed, so the board's popsicles are
        // worked out again.
        Board().Popsicles.PopulatePopsicles();
        break;
    case ALL_OBSTACLES:
        RemoveLargeObstacle(tile, redraw);
        tile.RemoveObstacles();
        Board().Popsicles.PopulatePopsicles();
        // Paths and animals are no blocks, so they need calls of their own. ALL_BLOCKS leaves
        // them.
        RemoveCompanionWay(tile);
        RemoveRivalWay(tile);
        RemoveAnimals(tile, redraw);
        redraw.All = true;
        break;
    case NO_SHUFFLE: tile.CanShuffle = true; break;
    case NO_REPLACE: tile.CanBeReplaced = true; break;
    case PITFALL: tile.SetPitFall(nullptr); break;
    case CONVEYOR_BLOCKER:
        if (tile.GetConveyorBlocker()) tile.RemoveConveyorBlocker();
        // Gives back the lily that the blocker replaced, if there is still a belt.
        if (tile.HasConveyor()) tile.AddBlock(NewBlock("conveyor_lily"));
        break;
    case FLOWER: tile.SetFlower(nullptr); break;
    default: break;
    }
}

// A spawner goes down when its cell becomes a hole, and up again with the cell. Otherwise nothing would fall below it.
void MoveSpawner(TileModel& tile, std::shared_ptr<SpawnerModel> spawner, Redraw& redraw) {
    auto* above = Board().GetTile(tile.X(), tile.Y() + 1);
    // The loop that follows goes down past holes. If (3,8) closes while (3,7) is a hole, the
    // spawner goes to (3,6), provided that cell is active.
    auto* below = Board().GetTile(tile.X(), tile.Y() - 1);
    while (below && !below->Active) below = Board().GetTile(below->X(), below->Y() - 1);
    if (!below) return;
    if (tile.Active) {
        // The cell takes the spawner from below only if it has none itself and no active cell lies
        // right above. With one there, pieces come from above.
        if (tile.HasSpawner() || !below->GetSpawnerTop() || (above && above->Active)) return;
        tile.SetSpawnerTop(below->GetSpawnerTop());
        below->SetSpawnerTop(nullptr);
    } else {
        // A spawner that the lower cell already has is kept, and the one from above isn't moved
        // there.
        if (!spawner || below->HasSpawner()) return;
        below->SetSpawnerTop(std::move(spawner));
    }
    // The edited cell is in the list from the start; only the other one has to be added.
    redraw.Cells.push_back(below->BoardPos);
}

template <class F> Redraw Edit(TileModel& tile, F edit) {
    // Has to be made before the edit, so that Update below can tell what the edit changed.
    GoalEdits::Counts counts(*Editing->LevelDef);
    Redraw redraw{.Cells = {tile.BoardPos}};
    bool wasActive = tile.Active;
    // Held here because the edit may clear it from the cell before MoveSpawner needs it.
    auto spawner = tile.GetSpawnerTop();
    edit(redraw);
    if (tile.Active != wasActive) MoveSpawner(tile, std::move(spawner), redraw);
    // If the edit left nothing that can have a random shade, the cell must not stay in its group.
    if (!tile.CanHaveRandomShade()) TileEdits::RemoveRandomPieceInEditor(tile);
    counts.Update(*Editing->LevelDef);
    // Comes last, so that the step holds the moved spawner and the new goals too. DragCount grows
    // only by steps that Record accepts.
    if (Editing->Record(Editing->DragCount)) Editing->DragCount++;
    return redraw;
}
}

Redraw TileEdits::AddToTile(TileModel& tile) {
    return Edit(tile, [&](Redraw& redraw) {
        // A block in hand comes first. Only without one does the chosen name count.
        if (auto hand = Editing->BlockPlacing())
            PlaceBlock(tile, *hand, redraw);
        else
            PlaceByName(tile, Editing->TypePlacing(), redraw);
    });
}
Redraw TileEdits::RemoveFromTile(TileModel& tile) {
    return Edit(tile, [&](Redraw& redraw) { Take(tile, redraw); });
}
