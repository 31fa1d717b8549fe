// Where the board of a level stands, and how it comes from one area to the next.
#include "app/game/game_manager.h"
#include "board/rules/areas/areas.h"
#include "board/screens/hud/phase_controller.h"
#include "board/screens/in_game_menu_controller.h"
#include "board/screens/in_game_view.h"
#include "board/view/board_scene.h"
#include "board/view/board_startup_manager.h"
#include "board/view/board_view.h"
#include "board/view/shows/cloud_show.h"
#include "board/view/shows/companion_path.h"
#include "board/view/ui_camera_controller.h"
#include "core/events/global_event.h"
#include "core/util/board_cameras.h"
#include "engine/render/camera.h"
#include "engine/render/renderer.h"
#include "engine/render/tweens.h"

// Without a board nothing has to move.
Vector3 InGameView::GetBoardPosition() const {
    if (!_board) return _boardObj ? _boardObj->Position() : Vector3();
    auto& board = *_board;
    return BoardScene::PlaceForArea({board.ActiveMaxX - board.ActiveMinX, board.ActiveMaxY - board.ActiveMinY},
                                    {board.ActiveMinX, board.ActiveMinY});
}

void InGameView::PositionBoard(bool tweened, bool doMasks) {
    if (!_boardObj || !MyInGameModel) return;
    auto put = [this, target = GetBoardPosition()] {
        if (_boardObj) _boardObj->SetPosition(target);
    };
    if (tweened)
        After(InGameModel::SHIFT_BOARD_TIME, put);
    else
        put();
    if (!doMasks || !MyInGameModel->IsLargeBoard()) return;
    auto camera = BoardCameras::Board();
    if (auto controller = camera ? camera->Object().Find<BoardCameraController>() : nullptr) controller->HideMasks();
}

static const std::vector<std::shared_ptr<BoardFocalPointModel>>* AreasOf(const InGameModel* level) {
    bool hasAreas = level && level->MyBoardModel && level->MyBoardModel->Areas.FocalPoints;
    auto* areas = hasAreas ? &*level->MyBoardModel->Areas.FocalPoints : nullptr;
    return areas && areas->size() > 1 ? areas : nullptr;
}

void InGameView::calculateFocalPosition() {
    MyInGameModel->MyBoardModel->SetMyState(BoardModel::BoardState::SHIFTING);
    _focalPos.clear();
    auto* areas = AreasOf(MyInGameModel.Get());
    if (!areas) return;
    for (auto area = areas->rbegin(); area != areas->rend(); ++area) {
        auto& each = **area;
        Vector2Int lowest(each.ActiveMinX(), each.ActiveMinY()), highest(each.ActiveMaxX(), each.ActiveMaxY());
        _focalPos.push_back(BoardScene::PlaceForArea(highest - lowest, lowest));
    }
}

// ---------------------------------------------------------------------- The tour before play

void InGameView::BoardPreview() {
    if (_focalPos.size() > 1 && !IsForceShowingAllTiles) return TourNextArea(1);
    PositionBoard(false, false);
    OnShiftToFocalPoint();
}

void InGameView::TourNextArea(std::size_t next) {
    constexpr float hop = 2;
    if (next >= _focalPos.size()) return OnShiftToFocalPoint();
    if (!_boardObj) return;
    bool isFirst = next == 1, isLast = next + 1 == _focalPos.size();
    Ease ease = Ease::Linear;
    if (isFirst) ease = isLast ? Ease::InOutSine : Ease::InSine;
    if (isLast && !isFirst) ease = Ease::OutSine;
    engine::Move(_boardObj, _focalPos[next], hop).With(ease).Then(this, [this, next] { TourNextArea(next + 1); });
}

// ---------------------------------------------------------------------- To the next area

void InGameView::OnShiftToFocalPoint() {
    constexpr float near = 0.001f;
    if (InGameMenu && InGameMenu->PhasePanelLandscape) InGameMenu->PhasePanelLandscape->NextPhase();
    Vector3 target = GetBoardPosition();
    if (!_boardObj) return;
    // The tour ends where play begins. Later an area that has grown around the same middle still has to be entered.
    bool isTour = BoardStartupManager::GetState() == BoardStartupState::PREVIEW_BOARD;
    if (isTour && Length(_boardObj->Position() - target) <= near) {
        PositionBoard(false, true);
        ShowCurrentArea();
        return BoardStartupManager::AdvanceState();
    }
    if (_boardView) {
        _boardView->ShowBlocksAndTiles(false, false, 0);
        _boardView->ShowExits(false);
    }
    PositionBoard(true, true);
    engine::Move(_boardObj, target, InGameModel::SHIFT_BOARD_TIME).With(Ease::InOutSine).Then(this, [this] {
        ShowCurrentArea();
        if (_boardView) _boardView->ShowExits();
        SettleInArea();
        GlobalEvent->FocalShiftEnded.Invoke();
        if (_boardView) _boardView->CompanionPath.BringWalkers();
    });
}

// The pieces of the other areas are only guessed at, behind the soft edge of this one.
void InGameView::ShowCurrentArea() {
    constexpr float faint = 0.15f;
    // Whoever tries a level out sees its ground fade, too.
    if (IsForceShowingAllTiles) return;
    if (_boardView && !_focalPos.empty()) _boardView->ShowBlocksAndTiles(true, GameManager->IsTestBoard, faint);
}

// What emerges or lights up in the new area comes first, then the board goes on.
void InGameView::SettleInArea() {
    if (!_board) return;
    float clouds = _boardView ? _boardView->CloudShow.HighlightClouds(false) : 0;
    if (clouds <= 0) return _board->Areas.StartArea();
    After(clouds, [this] {
        if (_board) _board->Areas.StartArea();
    });
}
