#include "board/powers/boosters/swap_controller.h"
#include "app/config/config_sections.h"
#include "app/config/game_config.h"
#include "app/game/developer_console.h"
#include "app/game/game_manager.h"
#include "board/level/board_util.h"
#include "board/model/board_config.h"
#include "board/model/board_game.h"
#include "board/powers/boosters/booster_controller.h"
#include "board/rules/board_model.h"
#include "core/util/board_cameras.h"
#include "engine/base/clock.h"
#include "engine/input/picks.h"
#include "engine/platform/device.h"
#include "engine/render/camera.h"
#include "engine/ui/pointer.h"
#include "services/input_controller.h"
#include "ui/tutorials.h"

static const Register<SwapController> registered("SwapController");

void SwapController::OnCreated() {
    SetCanSwap(true);
    *_lastSwap = 0;
}

void SwapController::OnUpdate() {
    if (!BoardCameras::Board() || !BoardUtil::BoardModel()) return;
    // What lies over the board takes the touches.
    auto& touch = *InputController::Now;
    bool isOnConsole = touch.TapDown && DeveloperConsole::IsOpen() && engine::Pointer->IsOverInterface();
    if (isOnConsole || IBoardGame::Get().IsCovered()) return EndDrag();
    // Two quick drags from one place count as a double tap, too. Unless that fires something, they are two swaps.
    bool mayFire = touch.DoubleTap && GameConfig::instance().Board->DoubleTapPowerups;
    bool hasFired = mayFire && FireAt(touch.DoubleTapPos);
    if (touch.TapDown && !hasFired) StartDrag(touch.TapPos);

    if (_mouseDown) {
        _moveDelta += touch.MoveDelta;
        if (GameConfig::instance().Mode->NewSwipingLogic)
            SwapWithCellBelowFinger();
        else
            SwapByDistance();
    }
    tryCachedSwap();
    if (touch.TapUp) AnswerTap();
    if (touch.TapUp) EndDrag();
}

// A single tap fires nothing, but whoever tries it sees that the piece is awake.
void SwapController::AnswerTap() {
    auto piece = _pieceToSwap ? _pieceToSwap->Model() : nullptr;
    if (piece && InputController::Now->IsTap() && BlockModel::IsDoubleTapToActivate(piece->Type()))
        _pieceToSwap->Jiggle(1.2f, 0.1f, 0.5f, 0);
}

std::vector<Ref<TileView>> SwapController::TilesAt(Vector2 place) {
    // The camera may leave a part of the screen to others.
    Vector3 point = BoardCameras::Board()->ScreenToWorld(
        {place.x * float(engine::Device->ScreenWidth), place.y * float(engine::Device->ScreenHeight), 0});
    std::vector<Ref<TileView>> tiles;
    for (auto& collider : engine::CollidersAt({point.x, point.y}, engine::MaskOf({"Board"}))) {
        auto tile = collider->Object().Tag() == "tile" ? collider->Object().Find<TileView>() : nullptr;
        auto* model = tile ? tile->MyTileModel() : nullptr;
        if (model && model->Active && !model->GetBlanket()) tiles.push_back(tile);
    }
    return tiles;
}

bool SwapController::FireAt(Vector2 place) {
    for (auto& tile : TilesAt(place)) {
        auto view = tile->GetSwappableBlock();
        auto piece = view ? view->Model() : nullptr;
        if (!piece || !BlockModel::IsDoubleTapToActivate(piece->Type())) continue;
        CacheSwap(tile->X(), tile->Y(), tile->X(), tile->Y());
        return true;
    }
    return false;
}

void SwapController::StartDrag(Vector2 place) {
    EndDrag();
    auto boosters = BoosterController::instance();
    bool usesBooster = boosters && boosters->CanUseBooster();
    for (auto& tile : TilesAt(place)) {
        if (usesBooster && !boosters->CanUseSwapBooster()) {
            boosters->UseBoosterOnBlock(tile->MyTileModel());
            continue;
        }
        auto piece = tile->GetSwappableBlock();
        if (!piece || (usesBooster && !(piece->Model() && piece->Model()->IsSwappable()))) continue;
        _pieceToSwap = piece;
        _tileOrigin = tile;
        _downPlace = place;
        _moveDelta = {};
        _mouseDown = true;
    }
}
void SwapController::EndDrag() {
    _mouseDown = false;
    _pieceToSwap = nullptr;
    _tileOrigin = nullptr;
}

void SwapController::SwapByDistance() {
    if (Length(_moveDelta) <= SWAP_DISTANCE) return;
    _mouseDown = false;
    if (!_pieceToSwap) return;
    bool isSideways = std::abs(_moveDelta.x) > std::abs(_moveDelta.y);
    int step = (isSideways ? _moveDelta.x : _moveDelta.y) > 0 ? 1 : -1;
    // It may have fallen since the finger went down.
    int x = _pieceToSwap->X(), y = _pieceToSwap->Y();
    CacheSwap(x, y, isSideways ? x + step : x, isSideways ? y : y + step);
}

// Alike pieces stay where they are, and cost no booster.
static void SwapByBooster(BoosterController& boosters, const BlockPtr& moved, const BlockPtr& target) {
    if (!moved || !target) return;
    bool differs = moved->Type() != target->Type() || (moved->Color != target->Color && target->IsSwappable());
    if (differs) boosters.UseSwapPieceBooster(moved.get(), target.get());
}

void SwapController::SwapWithCellBelowFinger() {
    if (!_pieceToSwap || !_tileOrigin) return;
    int x = _tileOrigin->X(), y = _tileOrigin->Y();
    for (auto& tile : TilesAt(_downPlace + _moveDelta)) {
        bool isNeighbour = std::abs(tile->X() - x) + std::abs(tile->Y() - y) == 1;
        if (!isNeighbour) continue;
        auto boosters = BoosterController::instance();
        if (boosters && boosters->CanUseSwapBooster() && tile->HasSwappableBlock())
            SwapByBooster(*boosters, _pieceToSwap->Model(), tile->GetSwappableBlock()->Model());
        else
            CacheSwap(x, y, tile->X(), tile->Y());
        return EndDrag();
    }
}

void SwapController::CacheSwap(int x1, int y1, int x2, int y2) {
    *_lastSwap = engine::Time->GameTime();
    CachedMove = {*_lastSwap, {x1, y1}, {x2, y2}};
}

bool SwapController::canSwap() const {
    auto* board = BoardUtil::BoardModel();
    if (!CanSwap() || !board || board->MyState() != BoardModel::BoardState::AWAITING_MOVE) return false;
    bool isPlayed = board->TopState() == BoardModel::TopBoardState::PLAYABLE || Tutorials::IsSwapTutorial();
    return isPlayed && GameManager->State() == GameState::BOARD;
}

void SwapController::tryCachedSwap() {
    if (CachedMove.timeStamp <= 0 || !canSwap()) return;
    // One that needn't wait always counts.
    double kept = std::max(GameConfig::instance().Board->SwapCacheTime, 0.f);
    if (engine::Time->GameTime() - CachedMove.timeStamp > kept) return;
    auto move = std::exchange(CachedMove, {});
    BoardUtil::BoardModel()->Swap(move.Start.x, move.Start.y, move.End.x, move.End.y);
}
