#include "board/screens/in_game_view.h"
#include "app/game/current_level.h"
#include "app/game/game_manager.h"
#include "board/level/board_util.h"
#include "board/model/game_resource_manager.h"
#include "board/rules/areas/areas.h"
#include "board/rules/turn/swap_switch.h"
#include "board/view/block_view.h"
#include "board/view/board_background.h"
#include "board/view/board_startup_manager.h"
#include "board/view/board_view.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "engine/render/camera.h"
#include "engine/render/draw_ahead.h"
#include "engine/render/renderer.h"
#include "engine/render/text/label.h"
#include "engine/render/tweens.h"
#include "engine/ui/image.h"
#include <set>

static const Register<InGameView> registered("InGameView");

void InGameView::Describe(Fields& fields) {
    fields("Title", Title);
    fields("Moves", Moves);
    fields("Goal", Goal);
    fields("Goals", Goals);
    fields("Plate", Plate);
    fields("Mask", Mask);
    fields("QuitPressed", &InGameView::QuitPressed);
}

void InGameView::InitFromInGameModel(InGameModel& level) {
    _level = level;
    BoardUtil::SetInGameModel(level);
    if (GameManager->CurrentLevel)
        CGUtil::SetText(Title, Localizer::Key("level_title_v0", {std::to_string(GameManager->CurrentLevel->Num)}));
    ShowBoard();
    MakeGoals();
    level.GoToFocalPointEvent.Register(this, &InGameView::StartNextArea);
    level.GoalCompletedEvent.Register(this, &InGameView::OnGoalsMet);
    level.MyMovesModel->OutOfMovesEvent.Register(this, &InGameView::OnOutOfMoves);
    level.MyBoardModel->ShuffleBoardEvent.Register(this, &InGameView::OnShuffle);
    if (!*PlaysItself) return;
    _player = std::make_unique<LevelPlayer>(level, LevelPlayer::Style::HINT);
    _player->PauseBeforeMove = 0.5f;
}

void InGameView::MakeGoals() {
    auto* pieces = GameResourceManager::instance();
    if (!Goals || !pieces) return;
    float width = 96, left = -width * float(_level->GoalTrackers.size() - 1) / 2;
    for (auto& tracker : _level->GoalTrackers) {
        auto goal = engine::Instantiate(Goal, Goals);
        if (!goal) return;
        goal->SetLocalPosition({left + width * float(_goalCounts.size()), 2.5f});
        auto name = BlockModel::TypeStrFromTypeColor(tracker->MyGoal.BlockType, tracker->MyGoal.Color);
        if (auto picture = pieces->GetSpriteWithBlockName(name)) goal->FindBelow<engine::Image>()->SetPicture(picture);
        _goalCounts.push_back(goal->FindBelow<engine::Label>());
    }
}

// The plain pieces and the special ones, with their bursts, and what stands on the board.
static std::vector<std::shared_ptr<engine::Asset>> WhatMayComeUp(const BoardModel& board) {
    std::set<std::string, std::less<>> names{"any_row_breaker", "any_column_breaker", "any_bomb_breaker", "any_rocket",
                                             "rainbow"};
    for (auto color : {"blue", "red", "green", "orange", "purple", "yellow"}) names.insert(color);
    board.ForAllTiles([&](TileModel& tile) {
        for (int layer = 0; layer < TileModel::LAYERS; layer++)
            if (auto* block = tile.GetBlockFromLayer(layer)) names.insert(GameResourceManager::ViewName(*block));
    });
    std::vector<std::shared_ptr<engine::Asset>> assets{engine::Resources->Load<Template>("Effects/BreakPiece")};
    if (auto* manager = GameResourceManager::instance())
        for (auto& name : names)
            if (auto from = manager->BlockTemplate(name)) assets.push_back(from);
    return assets;
}

void InGameView::ShowBoard() {
    auto root = BoardUtil::BoardRoot();
    if (!root) return;
    auto& board = *_level->MyBoardModel;
    _board = root->AddChild("Board")->Add<BoardView>();
    _board->InitFromBoardModel(board);
    _board->SetupTiles();
    _board->OnCleanUpBoard();
    _board->PopulateBoard();
    _drawn = engine::DrawAhead(WhatMayComeUp(board));

    _plate = _board->Object().AddChild("Plate")->Add<engine::Sprite>();
    _plate->SetImage(Plate);
    _plate->SetSortingLayer("Background");
    _plate->SetSortingOrder(-10);
    // On boards of several areas only the one that is played shows.
    _mask = _board->Object().AddChild("Mask")->Add<engine::SpriteMask>();
    _mask->Image = Mask;
    FrameArea(0);
}

// Puts the part that is played between the panels at both sides of the screen.
void InGameView::FrameArea(float seconds) {
    if (!_board) return;
    auto& board = *_level->MyBoardModel;
    Vector3 from(float(board.ActiveMinX), float(board.ActiveMinY)),
        to(float(board.ActiveMaxX), float(board.ActiveMaxY));
    Vector3 middle = (from + to - Vector3(1, 1)) * 0.5f, size = to - from;
    if (seconds <= 0) return Frame(middle, size);
    engine::Schedule
        ->Value(this, 0.f, 1.f, seconds,
                [this, middle, size, oldMiddle = _middle, oldSize = _size](float share) {
                    Frame(Lerp(oldMiddle, middle, share), Lerp(oldSize, size, share));
                })
        .With(Ease::InOutSine);
}

void InGameView::Frame(Vector3 middle, Vector3 size) {
    _middle = middle;
    _size = size;
    _plate->Object().SetLocalPosition(middle);
    _plate->Size = {size.x + 0.39f, size.y + 0.39f};
    _mask->Object().SetLocalPosition(middle);
    _mask->Object().SetLocalScale({size.x, size.y, 1});

    auto* camera = BoardUtil::BoardCamera();
    if (!camera) return;
    // In units of the interface, which are the same for camera and panels.
    constexpr float largestCell = 72, roomForBoard = 700, toTheRight = 24;
    float cell = std::min({largestCell, roomForBoard / size.x, 648 / size.y});
    float screenHeight = std::max(720.f, 1280 / camera->Aspect());
    camera->Size = screenHeight / 2 / cell;
    Vector3 place = _board->Object().ToWorld(middle - Vector3(toTheRight / cell, 0));
    place.z = camera->Object().Position().z;
    camera->Object().SetPosition(place);
    if (auto* background = BoardUtil::BoardBackground()) background->ScaleToView();
}

void InGameView::BoardPreview() { BoardStartupManager::AdvanceState(); }

void InGameView::AddMoreMoves(int moves) {
    if (_level) _level->MyMovesModel->AddBonusMoves(moves, 0);
}

void InGameView::StartNextArea() {
    FrameArea(InGameModel::SHIFT_BOARD_TIME);
    After(InGameModel::SHIFT_BOARD_TIME, [this] {
        if (_level) _level->MyBoardModel->Areas.StartArea();
    });
}

void InGameView::OnUpdate() {
    if (_level) ShowCounts();
}

void InGameView::ShowCounts() {
    CGUtil::SetText(Moves, std::to_string(_level->MyMovesModel->MovesLeft()));
    for (std::size_t i = 0; i < _goalCounts.size(); i++)
        CGUtil::SetText(_goalCounts[i], std::to_string(std::max(_level->GoalTrackers[i]->GoalsRemaining(), 0)));
}

// Without cells no order of the pieces leaves a move.
void InGameView::OnShuffle(const BoardModel::Tiles* tiles) {
    if (!tiles) End(false);
}

void InGameView::End(bool won) {
    if (std::exchange(_hasEnded, true)) return;
    _player = nullptr;
    SwapSwitch::Set(false);
    After(1, [this, won] { Finish(won); });
}

void InGameView::Finish(bool won) {
    if (!_level) return;
    GameManager->OnGameFinished(won ? RoundResultType::win : RoundResultType::lose, _level->MyScoreModel->Score(),
                                _level->MyMovesModel->GetMovesLeftBeforeFanfare(),
                                _level->MyBoardModel->PathStepsRemaining(), true);
}

void InGameView::QuitPressed() {
    _hasEnded = true;
    _player = nullptr;
    CancelCalls();
    engine::CancelTweens(this);
    GameManager->OnQuit();
}

namespace {
// Stands in scenes whose level plays itself.
class SelfPlay : public Component {
    void OnCreated() override { *InGameView::PlaysItself = true; }
};
const Register<SelfPlay> selfPlay("SelfPlay");
}
