/*
 * Reads the fingers each frame and makes swaps, double taps and booster uses of them. A touch goes
 * through Press when it begins and through Drag as long as its finger holds a piece. Ordinary
 * moves end up in the single CachedMove, where a newer one replaces an older one, and
 * tryCachedSwap passes it to the board once canSwap agrees. A swap paid for with a booster goes
 * straight to BoosterController instead.
 */
#include "board/powers/boosters/swap_controller.h"
#include "app/config/config_sections.h"
#include "app/config/game_config.h"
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
#include "ui/tutorials.h"

using engine::TouchPhase;

static const Register<SwapController> registered("SwapController");

void SwapController::OnCreated() {
    SetCanSwap(true);
    *_lastSwap = 0;
}

void SwapController::OnUpdate() {
    // The early return below forgets half-finished drags, so none resumes when the board is
    // uncovered. A cached move stays, but isn't tried and keeps ageing.
    auto input = InputController::instance();
    // What lies over the board takes the touches.
    if (!input || !BoardCameras::Board() || !BoardUtil::BoardModel() || IBoardGame::Get().IsCovered())
        return _fingers.clear();
    for (auto& touch : input->Fingers()) {
        auto& finger = _fingers[touch.finger];
        if (touch.phase == TouchPhase::Began) Press(finger, touch);
        // Press comes first, so a touch can begin and drag in the same frame. Once a drag is over
        // the piece is dropped, and the finger does nothing more until it goes down again.
        if (finger.piece && Drag(finger, touch)) finger.piece = nullptr;
    }
    tryCachedSwap();
}

// Needs the camera of the board, which OnUpdate checks before any touch is handled.
static Vector2 PointAt(Vector2 pixel) { return BoardCameras::Board()->ScreenToWorld({pixel.x, pixel.y, 0}).XY(); }

// The cells at a point of the world that can be touched.
static std::vector<Ref<TileView>> TilesAt(Vector2 point) {
    std::vector<Ref<TileView>> tiles;
    for (auto& collider : engine::CollidersAt(point, engine::MaskOf({"Board"}))) {
        auto tile = collider->Object().Tag() == "tile" ? collider->Object().Find<TileView>() : nullptr;
        auto* model = tile ? tile->MyTileModel() : nullptr;
        if (model && model->Active && !model->GetBlanket()) tiles.push_back(tile);
    }
    return tiles;
}

// Decides what a new touch means: a booster used on the cell, a double tap, or the start of a
// drag. Only the last leaves a piece in the finger.
void SwapController::Press(Finger& finger, const engine::Touch& touch) {
    finger.piece = nullptr;
    if (engine::Pointer->IsOverInterface(touch.finger)) return;
    auto boosters = BoosterController::instance();
    bool usesBooster = boosters && boosters->CanUseBooster();
    for (auto& tile : TilesAt(PointAt(touch.position))) {
        // Any booster but the swap one acts on the touched cell itself. No piece is taken, so no
        // drag follows.
        if (usesBooster && !boosters->CanUseSwapBooster()) {
            boosters->UseBoosterOnBlock(tile->MyTileModel());
            continue;
        }
        auto piece = tile->GetSwappableBlock();
        auto model = piece ? piece->Model() : nullptr;
        if (!piece || (usesBooster && !(model && model->IsSwappable()))) continue;
        // Two quick drags count as a double tap, too. Unless that fires something, they are two swaps.
        bool mayFire = finger.taps.IsSecond() && GameConfig::instance().Board->DoubleTapPowerups;
        // A double tap is kept as a move that starts and ends in the same cell, such as from (3,
        // 4) to (3, 4).
        if (mayFire && model && BlockModel::IsDoubleTapToActivate(model->Type()))
            return CacheSwap(tile->X(), tile->Y(), tile->X(), tile->Y());
        finger.piece = piece;
        finger.origin = tile;
        finger.start = touch.position;
        // Two cells share an edge.
        return;
    }
}

bool SwapController::Drag(const Finger& finger, const engine::Touch& touch) {
    if (touch.phase == TouchPhase::Cancelled || !finger.origin) return true;
    bool isTracked = GameConfig::instance().Mode->NewSwipingLogic;
    // The swap is tested before the end of the touch, so a flick that is over within one frame
    // still counts. A cancelled touch has already returned above and swaps nothing.
    if (isTracked ? SwapWithNeighbour(finger, touch.position) : SwapByDistance(finger, touch.position)) return true;
    if (touch.phase != TouchPhase::Ended) return false;
    // A single tap moves nothing, but whoever tries it sees that the piece is awake.
    auto piece = finger.piece->Model();
    bool isAwake = piece && (BlockModel::IsDoubleTapToActivate(piece->Type()) || (piece->IsSwappable() && canSwap()));
    if (isAwake) finger.piece->Jiggle(1.2f, 0.1f, 0.5f, 0);
    return true;
}

// Towards the neighbour on that side.
static Vector2Int StepAlong(Vector2 way) {
    // The longer side decides: (0.2, -0.5) gives (0, -1). When both are equal, the step is
    // vertical.
    bool isSideways = std::abs(way.x) > std::abs(way.y);
    int step = (isSideways ? way.x : way.y) > 0 ? 1 : -1;
    return isSideways ? Vector2Int(step, 0) : Vector2Int(0, step);
}

bool SwapController::SwapByDistance(const Finger& finger, Vector2 place) {
    Vector2 way = place - finger.start;
    // Each axis is measured against its own side of the screen. On 1080 by 1920 pixels, 40 pixels
    // sideways make 0.037 and swap, while 40 upwards make 0.021 and don't.
    way = {way.x / float(engine::Device->ScreenWidth), way.y / float(engine::Device->ScreenHeight)};
    if (Length(way) <= SWAP_DISTANCE) return false;
    // It may have fallen since the finger went down.
    int x = finger.piece->X(), y = finger.piece->Y();
    auto step = StepAlong(way);
    CacheSwap(x, y, x + step.x, y + step.y);
    return true;
}

// Alike pieces stay where they are, and cost no booster.
static void SwapByBooster(BoosterController& boosters, const BlockPtr& moved, const BlockPtr& target) {
    if (!moved || !target) return;
    // Pieces of one type but of different colours count as different only if the target can be
    // swapped.
    bool differs = moved->Type() != target->Type() || (moved->Color != target->Color && target->IsSwappable());
    if (differs) boosters.UseSwapPieceBooster(moved.get(), target.get());
}

// On a slow phone a quick finger is far beyond the neighbour before a frame sees it. So the side counts on which it has
// left the cell, unless that is a corner.
bool SwapController::SwapWithNeighbour(const Finger& finger, Vector2 place) {
    constexpr float clear = 1.2f, edge = 0.51f;
    Vector2 middle = finger.origin->Object().Position().XY(), way = PointAt(place) - middle;
    auto [across, along] = std::minmax({std::abs(way.x), std::abs(way.y)});
    // Neighbours lie one unit apart, so 0.51 is just past the edge of the cell. At (0.6, 0.4) from
    // the middle, 0.6 exceeds 1.2 * 0.4 = 0.48 and the swap goes right. At (0.6, 0.55) it would
    // need 0.66, so the drag goes on.
    if (along <= edge || along < clear * across) return false;
    auto step = StepAlong(way);
    for (auto& tile : TilesAt(middle + Vector2(float(step.x), float(step.y)))) {
        auto boosters = BoosterController::instance();
        // The booster needs a piece on both sides. The drag ends here even if SwapByBooster finds
        // the two alike.
        if (boosters && boosters->CanUseSwapBooster() && tile->HasSwappableBlock())
            SwapByBooster(*boosters, finger.piece->Model(), tile->GetSwappableBlock()->Model());
        else
            CacheSwap(finger.origin->X(), finger.origin->Y(), tile->X(), tile->Y());
        return true;
    }
    // There is no touchable cell on that side, so the finger keeps its piece and may still turn to
    // another neighbour.
    return false;
}

void SwapController::CacheSwap(int x1, int y1, int x2, int y2) {
    *_lastSwap = engine::Time->GameTime();
    CachedMove = {*_lastSwap, {x1, y1}, {x2, y2}};
}

bool SwapController::canSwap() const {
    auto* board = BoardUtil::BoardModel();
    if (!CanSwap() || !board || board->MyState() != BoardModel::BoardState::AWAITING_MOVE) return false;
    // The swap tutorial lets pieces move although the top state isn't PLAYABLE.
    bool isPlayed = board->TopState() == BoardModel::TopBoardState::PLAYABLE || Tutorials::IsSwapTutorial();
    return isPlayed && GameManager->State() == GameState::BOARD;
}

void SwapController::tryCachedSwap() {
    if (CachedMove.timeStamp <= 0 || !canSwap()) return;
    // One that needn't wait always counts.
    double kept = std::max(GameConfig::instance().Board->SwapCacheTime, 0.f);
    // With a SwapCacheTime of 0, a move cached in this frame has an age of 0, which isn't more
    // than 0, so it still goes through.
    if (engine::Time->GameTime() - CachedMove.timeStamp > kept) return;
    // The cache is emptied before the board is called, so a move is made once, and one cached
    // during Swap isn't lost.
    auto move = std::exchange(CachedMove, {});
    BoardUtil::BoardModel()->Swap(move.Start.x, move.Start.y, move.End.x, move.End.y);
}
