/*
 * Leads a power from locking the board to handing it back. Init locks at once, and after
 * StartDelay runs executeAbility, animate and doEffects in turn. switchState ties the release to
 * the board's root and not to the power, so it comes even if the power is destroyed first;
 * OnDestroyed releases only when none was planned. The area helpers turn offsets within the active
 * area into cells of the board before they touch the model.
 */
#include "board/powers/animals/basic_roarburst_ability.h"
#include "app/game/game_manager.h"
#include "board/level/board_util.h"
#include "board/powers/animals/animal_hi_res.h"
#include "board/powers/boosters/booster_controller.h"
#include "board/view/board_scene.h"
#include "board/view/board_view.h"
#include "board/view/level_menu.h"
#include "board/view/tile_view.h"
#include "core/events/global_event.h"
#include "core/util/board_cameras.h"
#include "engine/render/camera.h"
#include "engine/ui/ui_rect.h"

// ---------------------------------------------------------------------- It begins

void BasicRoarburstAbility::Init(std::string_view animalName) {
    GlobalEvent->RoarburstMeterTriggered.Tell();
    _animalName = animalName;
    FindBoard();
    LockBoard();
    After(StartDelay, [this] {
        executeAbility();
        animate();
        doEffects();
        // If no step planned a release or announced one, it comes with a delay of 0. After
        // ReleasesLater the power has to call switchState itself, or the board stays locked until
        // the power is destroyed.
        if (!_isReleasePlanned && !_releasesLater) switchState(0);
    });
}

void BasicRoarburstAbility::FindBoard() {
    _bm = BoardUtil::BoardModel();
    _bv = BoardScene::BoardView();
    _animal = AnimalHiRes::OnBoard();
}
void BasicRoarburstAbility::Reregister() { FindBoard(); }

void BasicRoarburstAbility::LockBoard() {
    if (!_bm) return;
    _bm->SetTopState(BoardModel::TopBoardState::UNPLAYABLE);
    _bm->SetMyState(BoardModel::BoardState::USING_BOOSTER);
}

// ---------------------------------------------------------------------- It ends

void BasicRoarburstAbility::switchState(float delay) {
    // Set before the wait, so that OnDestroyed leaves the release to the timer instead of freeing
    // the board too soon.
    _isReleasePlanned = true;
    // Locks once more because Reregister may have brought a board that Init never locked.
    LockBoard();
    // When the time comes, a living power releases the board it knows then, which Reregister may
    // have changed. If the power is gone, the board remembered here is released.
    engine::After(BoardUtil::BoardRoot(), delay, [power = Ref<BasicRoarburstAbility>(this), board = _bm] {
        Release(power ? power->_bm : board);
        if (power) power->OnBoardReleased();
    });
}

void BasicRoarburstAbility::Release(const Ref<BoardModel>& board) {
    if (!board) return;
    board->StartSwapBalance();
    board->maxDelay = 0;
    board->SetTopState(BoardModel::TopBoardState::PLAYABLE);
}

void BasicRoarburstAbility::OnDestroyed() {
    auto view = Object().Parent();
    bool isBoardGoing = (view && view->Doomed()) || GameManager->BoardShutdownPending();
    if (!_isReleasePlanned && !isBoardGoing) Release(_bm);
    if (auto boosters = BoosterController::instance()) boosters->SetAllSelected(false);
    auto* screen = LevelMenu::instance();
    if (screen && BoardScene::BoardView()) screen->ShowPowerupBacker(false, false);
    GlobalEvent->BoardAnimalReturned.Tell();
}

// ---------------------------------------------------------------------- Its cells

Vector2Int BasicRoarburstAbility::GetActiveXY(int xoffset, int yoffset) const {
    // With ActiveMinX 1 and ActiveMinY 2, the offset (3, 0) becomes the cell (4, 2). Without a
    // model the result is the default cell, so callers check _bm first where it matters.
    return _bm ? Vector2Int(xoffset + _bm->ActiveMinX, yoffset + _bm->ActiveMinY) : Vector2Int();
}

void BasicRoarburstAbility::BreakAreaWithDelay(const RoarburstBreak& rbb, float delay) {
    if (!_bm) return;
    for (auto offset : rbb.Tiles) {
        auto cell = GetXY(offset);
        _bm->BreakBlock(cell.x, cell.y, delay, {.fromMatch = true});
    }
}

void BasicRoarburstAbility::BreakAreaWithSource(const RoarburstBreak& rbb, Vector2Int source, float cascade) {
    // With Delay 0.2, cascade 0.1 and source (4, 4), the offset (4, 7) lies 3 away and breaks
    // after 0.5 seconds. The source must be counted from the active area's corner like the
    // offsets, or the distances are wrong.
    for (auto offset : rbb.Tiles)
        BreakAreaWithDelay({.Delay = 0, .Tiles = {offset}}, rbb.Delay + cascade * Vector2Int::Distance(source, offset));
}

void BasicRoarburstAbility::AddCoinsToArea(const RoarburstBreak& rbb, bool addVisual, int numCoins) {
    if (!_bm) return;
    // numCoins limits the places that are looked at, not the coins that are laid. With numCoins 3
    // and no swappable block at the second place, two coins are laid.
    for (std::size_t i = 0; i < rbb.Tiles.size() && int(i) < numCoins; i++) {
        auto* tile = _bm->GetTile(GetXY(rbb.Tiles[i]));
        if (!tile || !tile->HasSwappableBlock()) continue;
        tile->SwappableBlock()->Set(BlockModel::BlockModifier::COIN);
        if (addVisual) tile->Events.Invoke(&TileEvents::SwappableBlockChanged);
    }
}

void BasicRoarburstAbility::MoveRectTransformToTile(Vector2Int coord, const Ref<engine::UIRect>& rt) {
    constexpr float besideTheCell = 0.5f, height = 16;
    auto cell = GetXY(coord);
    auto tile = _bv ? _bv->GetTile(cell.x, cell.y, false) : nullptr;
    auto *board = BoardCameras::Board(), *screen = BoardCameras::UI();
    if (!tile || !rt || !board || !screen) return;
    // Board and interface have cameras of their own. The viewport is what both share, so the
    // position goes through it from one world to the other.
    Vector3 place = screen->ViewportToWorld(board->WorldToViewport(tile->Object().Position()));
    rt->Object().SetPosition(place + Vector3(besideTheCell, 0, 0));
    // Keeps the x that the world position has just given and replaces the height, so it has to
    // come after SetPosition on the object.
    rt->SetPosition({rt->Position().x, height});
}

Ref<BlockView> BasicRoarburstAbility::getBlock(int x, int y) const {
    auto tile = _bv ? _bv->GetTile(x, y, false) : nullptr;
    return tile ? tile->GetSwappableBlock() : nullptr;
}

// ---------------------------------------------------------------------- How it looks

const EffectData& BasicRoarburstAbility::EffectOf(EffectListId colors, EffectId other, BlockColors color) {
    auto& effects = EffectCatalogue::Get(colors);
    // The colour's number is its index in the list. NONE, or a colour beyond the end of the list,
    // gets the common effect.
    bool hasOwn = color != BlockColors::NONE && std::size_t(color) < effects.size();
    return hasOwn ? effects[std::size_t(color)] : EffectCatalogue::Get(other);
}

const RoarburstVisualConfig& BasicRoarburstAbility::Visuals() {
    // Static because the caller gets a reference, which has to outlive this call.
    static const RoarburstVisualConfig defaults;
    auto config = RoarburstVisualConfig::instance();
    return config ? *config : defaults;
}
