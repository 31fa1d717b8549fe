/*
 * Keeps the views of one cell in step with its model. InitFromTileModel ties the two together and
 * must come first, since it makes the pile of layers that the other methods read and write. Views
 * are spawned from the blocks of the model, hung below the tile and entered in their layer; an
 * update gives the old view back and makes a new one. Markers such as gold or the spawner belong
 * to no layer and are replaced by Show. Pieces that move between cells are entered by the setters,
 * which don't despawn what the layer held before.
 */
#include "board/view/tile_view.h"
#include "board/level/spawner_model.h"
#include "board/model/board_game.h"
#include "board/model/game_resource_manager.h"
#include "board/obstacles/collectibles.h"
#include "board/obstacles/large_obstacles.h"
#include "board/obstacles/popsicles.h"
#include "board/view/board_scene.h"
#include "board/view/board_view.h"
#include "board/view/layered_block_view.h"
#include "board/view/obstacles/gold_view.h"
#include "board/view/obstacles/marker_views.h"
#include "core/constants/placement.h"
#include "core/log/assert.h"
#include "engine/input/picks.h"
#include "engine/render/picture.h"
#include "engine/render/renderer.h"

static const Register<TileView> registered("TileView");

// All layers begin empty. The tile is checked but not kept.
BlockViewsPile::BlockViewsPile(int layers, const TileView* tile) : _blocks(std::size_t(layers)) {
    Assert::That(tile, "BlockViewsPile is initialized with null TileView referece!");
}

void TileView::InitFromTileModel(TileModel& tile, BoardView* board) {
    // Set before RegisterForEvents, which reaches the events through it.
    _tile = tile;
    _board = board;
    RegisterForEvents(true);
    Object().SetName("tile_" + std::to_string(tile.X()) + "x" + std::to_string(tile.Y()));
    Object().SetTag("tile");
    Object().SetLayer(engine::Layers->Object("Board"));
    _blocks = std::make_unique<BlockViewsPile>(int(TileModel::LAYERS), this);
    // One cell is one unit wide, so the coordinates of the model serve as the position below the
    // board.
    Object().SetLocalPosition({float(tile.X()), float(tile.Y()), 0});
    Object().Add<engine::BoxCollider>();
    UpdateGround();
}

void TileView::UpdateGround() {
    if (!_ground) _ground = Object().Add<engine::Sprite>();
    auto* manager = GameResourceManager::instance();
    // A cell that isn't active loses its picture but keeps the sprite, so MySpriteRenderer still
    // answers one.
    if (!_tile->Active || !manager) return _ground->SetImage(nullptr);
    _ground->SetImage(manager->LoadSprite(_tile->DarkTile ? "dark_tile" : "light_tile"));
    _ground->SetSortingLayer("Background");
    _ground->SetSharedMaterial(manager->TileMaterial);
    _ground->Masking = BoardScene::GetSpriteMaskInteraction(engine::MaskMode::Inside);
}

void TileView::RegisterForEvents(bool on) {
    // Registering and unregistering share one list, so an event added below is also taken off
    // again in OnDestroyed.
    auto with = [this, on](auto& event, auto answer) {
        if (on)
            event.Register(this, answer);
        else
            event.UnRegister(this, answer);
    };
    with(_tile->Events->ReplaceBlockEvent, &TileView::OnReplaceBlock);
    with(_tile->Events->GatewayWarpInEvent, &TileView::onGatewayWarpIn);
    with(_tile->Events->SpawnBlockFromRainbowEvent, &TileView::SpawnBlockFromRainbow);
    with(_tile->Events->SpawnBlockFromBoosterRainbowEvent, &TileView::SpawnBlockFromBoosterRainbow);
    with(_tile->Events->SpawnBlockFromFlyingBonusEvent, &TileView::SpawnBlockFromFlyingBonus);
    with(_tile->Events->AddCoverFromCannonEvent, &TileView::onCoverAddedFromCannon);
    with(_tile->Events->AddIceFromZoomEvent, &TileView::onIceFromZoomCloud);
    with(_tile->Events->SwappableBlockChanged, &TileView::OnSwappableBlockChanged);
    with(_tile->Events->AddGrassEvent, &TileView::OnAddGrass);
    with(_tile->Events->TileLightUpEvent, &TileView::OnTileLightUp);
}

void TileView::OnDestroyed() {
    // If the model went first, its events can't be reached any more.
    if (_tile) RegisterForEvents(false);
}

// ---------------------------------------------------------------------- Its views

Ref<BlockView> TileView::GetBlockForLayer(int layer) const { return (*_blocks)[layer]; }

// The piece goes before a stationary block, and that one counts only if its model can be carried.
// What remains is the transport layer, which may be empty.
Ref<BlockView> TileView::GetTransportable() const {
    if (auto piece = GetSwappableBlock()) return piece;
    auto stationary = GetBlockForLayer(TileModel::STATIONARY_LAYER);
    if (stationary && stationary->Model() && stationary->Model()->Transportable) return stationary;
    return GetBlockForLayer(TileModel::TRANSPORT_LAYER);
}

// A view that the layer held before is overwritten, not despawned, so callers remove it first if
// it has to go.
void TileView::SetBlockAtLayer(int layer, Ref<BlockView> view) {
    if (view) {
        auto& object = view->Object();
        object.SetParent(&Object());
        view->SetMyTileView(this);
        // Centred on the cell, but z stays, as it may carry a depth of its own.
        object.SetLocalPosition({0, 0, object.LocalPosition().z});
    }
    // With a layer out of range the view still moves to this tile but is entered nowhere.
    if (layer >= 0 && layer < _blocks->Length()) (*_blocks)[layer] = view;
}

void TileView::SetSwappableBlock(Ref<BlockView> view) {
    if (view) {
        view->Object().SetParent(&Object());
        view->SetMyTileView(this);
    }
    (*_blocks)[TileModel::SWAP_LAYER] = view;
}

void TileView::SetTransportable(Ref<BlockView> view) {
    // Nobody says which layer the carried view was in, so all three that GetTransportable looks
    // through are emptied.
    if (!view) {
        for (int layer : {TileModel::SWAP_LAYER, TileModel::STATIONARY_LAYER, TileModel::TRANSPORT_LAYER})
            (*_blocks)[layer] = nullptr;
        return;
    }
    view->Object().SetParent(&Object());
    view->SetMyTileView(this);
    // A swappable view goes to the swap layer whatever its TileLayer says. One that is neither
    // swappable nor transportable hangs on the tile but gets no layer.
    auto& model = view->Model();
    if (model && model->Swappable)
        (*_blocks)[TileModel::SWAP_LAYER] = view;
    else if (model && model->Transportable)
        (*_blocks)[model->TileLayer] = view;
}

// Unlike in SetBlockAtLayer, an empty view changes nothing, the position isn't touched, and the
// layer must be within range.
void TileView::ExpectBlockAtLayer(int layer, Ref<BlockView> view) {
    if (!view) return;
    view->Object().SetParent(&Object());
    view->SetMyTileView(this);
    (*_blocks)[layer] = view;
}

// Enters the view and nothing more: its parent and its tile stay as they were.
void TileView::SetLily(Ref<BlockView> view) { (*_blocks)[TileModel::LILY_LAYER] = view; }

void TileView::Release(int layer, const BlockView& view) {
    // Compared by address, so a view that leaves late can't empty the layer under a newer one.
    if (layer >= 0 && layer < _blocks->Length() && (*_blocks)[layer].Get() == &view) (*_blocks)[layer] = nullptr;
}

void TileView::RemoveBlockFromLayer(int layer) {
    if (auto view = GetBlockForLayer(layer)) view->DespawnBlock();
    (*_blocks)[layer] = nullptr;
}

void TileView::RemoveSwappableBlock(float delay) {
    auto view = GetSwappableBlock();
    // With a delay the layer isn't emptied here: the view stays entered, and its going is left to
    // GoAfter.
    if (delay <= 0)
        RemoveBlockFromLayer(TileModel::SWAP_LAYER);
    else if (view)
        view->GoAfter(delay);
}

void TileView::CleanUp() {
    for (int layer = 0; layer < _blocks->Length(); layer++) RemoveBlockFromLayer(layer);
    // The markers have different types, so they are passed as a pack and each is despawned if it
    // is there.
    auto remove = [](auto&... markers) { ((markers ? markers->DespawnBlock() : void()), ...); };
    remove(MyGold, MyFlower, MyPitFall, SpawnerTop, InvisibleBrick, NoShuffleIcon, NoReplaceIcon, CompanionTile);
    // Comes after the layers are emptied, so that a view still hanging here counts as left over.
    RemoveLeftOvers();
}

// ---------------------------------------------------------------------- Made anew from the model

void TileView::UpdateTileWithBlocks() {
    // The order matters for a gateway: when the container layer is shown, ShrinkIntoGateway
    // reaches the views of the layers listed before it.
    constexpr int order[] = {TileModel::SWAP_LAYER,      TileModel::WAFFLE_LAYER,     TileModel::ICE_LAYER,
                             TileModel::COMPANION_LAYER, TileModel::STATIONARY_LAYER, TileModel::CONVEYOR_LAYER,
                             TileModel::CONTAINER_LAYER, TileModel::POPSICLE_LAYER,   TileModel::OBSTACLE_BUILDER_LAYER,
                             TileModel::WAY_POINT_LAYER, TileModel::GRASS_LAYER,      TileModel::LILY_LAYER};
    for (int layer : order) UpdateTileForLayer(layer);
    ShowMarkers();
}

void TileView::UpdateTileForLayer(int layer) {
    if (!_tile) return;
    // The piece has its own way, as it also takes a fall count and modifiers.
    if (layer == TileModel::SWAP_LAYER) return UpdateTileWithSwappableBlock();
    // Way points are for whoever makes a level. In play they aren't seen.
    if (layer == TileModel::WAY_POINT_LAYER && !IBoardGame::Get().IsLevelEditorActive()) return;
    auto* block = _tile->GetBlockFromLayer(layer);
    // Done even if the model has no block there, so a layer emptied in the model loses its view.
    RemoveBlockFromLayer(layer);
    // A large one is drawn on the cell that it is anchored to.
    if (block && (!block->IsLarge() || block->BoardPos == _tile->BoardPos)) ShowOnLayer(layer, *block);
}

void TileView::UpdateTileWithSwappableBlock(bool ignoreAttachments) {
    RemoveSwappableBlock(0);
    SpawnSwappableBlock(ignoreAttachments);
}

void TileView::UpdateTileWithContainers() {
    auto view = GetBlockForLayer(TileModel::CONTAINER_LAYER);
    // Compares the block itself, not its type: a new container of the same kind gets a new view.
    if (!view || !_tile || view->Model().get() != _tile->ContainerBlock())
        UpdateTileForLayer(TileModel::CONTAINER_LAYER);
}

// Answers none if the manager, the object or its BlockView is missing. The view still has to be
// initialized and entered in a layer by the caller.
Ref<BlockView> TileView::SpawnView(BlockModel& block) {
    auto* manager = GameResourceManager::instance();
    auto made = manager ? manager->SpawnGameObjectWithModel(block) : nullptr;
    auto view = made ? made->Find<BlockView>() : nullptr;
    if (!view) return {};
    made->SetParent(&Object(), Keep::LocalValues);
    view->SetMyTileView(this);
    return view;
}

Ref<BlockView> TileView::SpawnSwappableBlock(bool ignoreAttachments) {
    auto* block = _tile ? _tile->SwappableBlock() : nullptr;
    auto view = block ? SpawnView(*block) : nullptr;
    if (!view) return {};
    view->InitFromBlockModel(*block);
    SetBlockAtLayer(block->TileLayer, view);
    // Works through the layers, so the new view must be entered by now. It is needed here because
    // a piece may be made anew while its gateway stays.
    ShrinkIntoGateway();
    if (_board) view->SetFallCount(_board->Falls);
    if (!ignoreAttachments) view->ShowModifiers(false);
    return view;
}

void TileView::ShowOnLayer(int layer, BlockModel& block) {
    auto view = SpawnView(block);
    if (!view) return;
    view->InitFromBlockModel(block);
    SetBlockAtLayer(layer, view);
    // A large one stands in the middle of the square above and to the right of its anchor.
    if (block.IsLarge()) view->Object().SetLocalPosition({0.5f, 0.5f, 0});
    // Replaces the place set above. The anchor is the lower left cell, so a toy 2 wide and 4 high
    // is centred at (0.5, 1.5) and scaled to (2, 4, 2).
    if (auto* toy = dynamic_cast<PopsicleModel*>(&block)) {
        view->Object().SetLocalPosition({float(toy->Width - 1) / 2, float(toy->Height - 1) / 2, 0});
        view->Object().SetLocalScale({float(toy->Width), float(toy->Height), float(toy->Width)});
    }
    // Now the other way round: the gateway is new, and what already stands in the cell has to
    // shrink.
    if (block.Type() == BlockTypes::GATEWAY) ShrinkIntoGateway();
    if (block.Type() == BlockTypes::VINE) {
        // A vine grows from nothing to full size in 0.3 seconds.
        view->Object().SetLocalScale(0);
        engine::Scale(&view->Object(), 1, 0.3f).With(Ease::OutCubic);
    }
}

// What stands in a gateway is smaller than the arch.
void TileView::ShrinkIntoGateway() {
    // Asks the model, so it works before the view of the gateway is there.
    auto* container = _tile->ContainerBlock();
    if (!container || container->Type() != BlockTypes::GATEWAY) return;
    // The container layer is left out, as it holds the arch itself. The scale is set, not
    // multiplied, so repeated calls don't shrink a view further.
    for (int layer = 0; layer < _blocks->Length(); layer++)
        if (auto view = layer == TileModel::CONTAINER_LAYER ? nullptr : GetBlockForLayer(layer))
            view->Object().SetLocalScale(GameConst::GATEWAY_BLOCK_SCALE);
}

// ---------------------------------------------------------------------- Markers

// One that stood there before goes.
template <class T> static void Show(engine::SpawnRef<T>& marker, bool isThere, std::string_view name, TileView& tile) {
    if (marker) marker->DespawnBlock();
    // Without isThere each step below yields none, and the marker ends up empty.
    auto* manager = isThere ? GameResourceManager::instance() : nullptr;
    auto made = manager ? manager->SpawnGameObject(name) : nullptr;
    if (made) made->SetParent(&tile.Object(), Keep::LocalValues);
    marker = made ? made->template Find<T>() : nullptr;
}

void TileView::ShowMarkers() {
    auto& spawner = _tile->GetSpawnerTop();
    Show(SpawnerTop, spawner != nullptr, "spawner", *this);
    // There is a view only if there was a spawner, so the model can be used without another check.
    if (SpawnerTop) {
        SpawnerTop->InitFromSpawnerModel(*spawner);
        // A small arrow on the upper edge.
        SpawnerTop->Object().SetLocalPosition({0, 0.57f, 0});
        SpawnerTop->Object().SetLocalScale(0.4f);
    }
    auto showSign = [this](engine::SpawnRef<SpriteObject>& marker, bool isThere, std::string_view name) {
        Show(marker, isThere, name, *this);
        // Moves the sign with all it has below itself, and does so each time because Show has made
        // a new one.
        if (marker) marker->Object().SetLayerBelow(engine::Layers->Object("Editor"));
    };
    showSign(InvisibleBrick, _tile->IsEmptyBlock(), "empty_brick");
    showSign(NoShuffleIcon, !_tile->CanShuffle, "no_shuffle");
    showSign(NoReplaceIcon, !_tile->CanBeReplaced, "no_replace");
    if (NoReplaceIcon) NoReplaceIcon->Object().SetLocalScale(0.8f);
    auto& gold = _tile->MyGold();
    // The name is chosen even when there is no gold, hence the second check for it. Collected gold
    // shows nothing.
    Show(MyGold, gold && !gold->Collected, gold && gold->Hidden ? "gold_hidden" : "gold_showing", *this);
    if (MyGold) MyGold->InitFromGoldModel(gold, *this);
    auto& flower = _tile->MyFlower();
    // Flowers use the view and the setup of gold but have a single look.
    Show(MyFlower, flower && !flower->Collected, "flower_showing", *this);
    if (MyFlower) MyFlower->InitFromGoldModel(flower, *this);
    auto& pit = _tile->MyPitFall();
    Show(MyPitFall, pit != nullptr, "pitfall", *this);
    if (MyPitFall) MyPitFall->InitFromPitfallModel(pit);
}

// Views that stand here and belong to no layer, unless they are on their way out.
void TileView::RemoveLeftOvers() {
    // Counted down, because a view that is despawned may leave the list of children, and the
    // indices still to come stay right.
    for (int i = Object().ChildCount(); i-- > 0;) {
        auto view = Object().Child(i)->Find<BlockView>();
        if (!view || view->IsBreaking()) continue;
        bool isKept = false;
        // The view is kept if any layer holds it, whichever that is.
        for (int layer = 0; layer < _blocks->Length(); layer++) isKept |= GetBlockForLayer(layer) == view;
        if (!isKept) view->DespawnBlock();
    }
}
