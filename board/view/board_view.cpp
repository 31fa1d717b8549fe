#include "board/view/board_view.h"
#include "board/level/board_util.h"
#include "board/model/board_config.h"
#include "board/model/game_resource_manager.h"
#include "board/obstacles/blankets.h"
#include "board/rules/companion/companion_and_rival.h"
#include "board/view/board_character_utils.h"
#include "board/view/board_startup_manager.h"
#include "board/view/obstacles/blanket_view.h"
#include "board/view/obstacles/rock_view.h"
#include "board/view/tile_view.h"
#include "engine/render/renderer.h"
#include "ui/tutorials.h"

static const Register<BoardView> registered("BoardView");

// ---------------------------------------------------------------------- Its board

void BoardView::InitFromBoardModel(BoardModel& board) {
    _board = board;
    RegisterForEvents(true);
    Object().SetName("Board");
    BoardUtil::SetGameBoard(&Object());
    _width = board.TileWidth;
    _height = board.TileHeight;
    _tiles.resize(std::size_t(_width * _height));
    Falls.MovingBlockCount = 0;
    InitBlankets();
}

void BoardView::RegisterForEvents(bool on) {
    auto with = [this, on](auto& event, auto answer) {
        if (on)
            event.Register(this, answer);
        else
            event.UnRegister(this, answer);
    };
    with(_board->SwapEvent, &BoardView::OnSwap);
    with(_board->InvalidSwapEvent, &BoardView::OnInvalidSwap);
    with(_board->SpawnBlockFromMatchEvent, &BoardView::OnSpawnBlockFromMatch);
    with(_board->BlocksFallingEvent, &BoardView::OnBlocksFalling);
    with(_board->BlockBreakEvent, &BoardView::OnBlockBreak);
    with(_board->DestroyLargeBlockEvent, &BoardView::OnDestroyLargeBlock);
    with(_board->ConveyorShiftEvent, &BoardView::OnShiftBlockTo);
    with(_board->AdvanceCompanionEvent, &BoardView::OnWalkerStep);
    with(_board->AdvanceRivalEvent, &BoardView::OnWalkerStep);
    with(_board->ShuffleBoardEvent, &BoardView::OnShuffle);
    if (BoardConfig::instance().HintOn || !on) with(_board->HintSwapEvent, &BoardView::OnHintSwap);
    with(_board->SpawnLoots, &BoardView::OnSpawnLoots);
    with(_board->PlusMovesBreakEvent, &BoardView::OnPlusMove);
    with(_board->CascadeFinishedEvent, &BoardView::OnCascadeFinished);
    with(_board->CascadeFinishedEvent, &BoardView::ExplainMoves);

    with(_board->MatchComboEvent, &BoardView::OnMatchCombo);
    with(_board->SpecialComboSoundEvent, &BoardView::OnSpecialSounds);
    with(_board->FireRocketEvent, &BoardView::OnFireRocket);
    with(_board->CrossBreakEvent, &BoardView::OnCrossBreak);
    with(_board->AsteriskBreakEvent, &BoardView::OnAsteriskBreak);
    with(_board->DoubleBombActivatedEvent, &BoardView::OnDoubleBombBreak);
    with(_board->CrossBombBreakEvent, &BoardView::OnCrossBombBreak);
    with(_board->XBombBreakEvent, &BoardView::OnXBombBreak);
    with(_board->SpecialComboFusionEvent, &BoardView::OnSpecialComboFusion);
    with(_board->RainbowActivatedEvent, &BoardView::OnRainbowActivated);
    with(_board->MiniAmuletActivateEvent, &BoardView::OnMiniAmuletActivated);
    with(_board->ColorPieActivatedEvent, &BoardView::OnColorPieActivated);
    with(_board->DoubleRainbowActivatedEvent, &BoardView::OnDoubleRainbowActivated);
    with(_board->BoosterDoubleRainbowActivatedEvent, &BoardView::OnBoosterDoubleRainbowActivated);

    with(_board->SingleBoosterAppliedEvent, &BoardView::OnBoosterSingleBlockApplied);
    with(_board->BombBoosterAppliedEvent, &BoardView::OnBoosterBombBlockApplied);
    with(_board->CrossBoosterAppliedEvent, &BoardView::OnBoosterCrossApplied);
    with(_board->RainbowBoosterAppliedEvent, &BoardView::OnBoosterRainbowApplied);
    with(_board->DoubleRainbowBoosterAppliedEvent, &BoardView::OnBoosterDoubleRainbowApplied);
    with(_board->IllegalBoosterAppliedEvent, &BoardView::OnIllegalBoosterApplied);
    with(_board->SwapPieceBoosterEvent, &BoardView::OnSwapPieceBoosterUsed);
    with(_board->PregamePassiveEvent, &BoardView::OnPregamePassiveAction);
    with(_board->WinStreakBonusEvent, &BoardView::OnWinStreakAction);
    with(_board->StunRivalEvent, &BoardView::OnStunRival);

    with(_board->ContainerMoveEvent, &BoardView::onContainerMove);
    with(_board->VineSpreadEvent, &BoardView::onVineSpread);
    with(_board->AdjacentBuildEvent, &BoardView::onAdjacentBuild);
    with(_board->CarrierMoveEvent, &BoardView::onObstacleCarrierMove);
    with(_board->CarrierHatchEvent, &BoardView::onObstacleCarrierHatch);
    with(_board->HippoBreakEvent, &BoardView::OnHippoBreak);
    with(_board->NiceSpawnQueueClearedEvent, &BoardView::OnNiceSpawnQueueCleared);
}

void BoardView::OnDestroyed() {
    auto tutorials = Tutorials::instance();
    if (_board && tutorials && tutorials->MyBoardModel == _board) tutorials->LeaveBoard();
    engine::CancelTweens(&Object());
    _fallsPoll.Cancel();
    EndRainbowEffects();
    if (_board) RegisterForEvents(false);
}

// The flat picture of a character slides where it stands already. Its last step may not be over.
void BoardView::OnWalkerStep(const BoardModel::Path&, int x1, int y1, int x2, int y2, int, bool isBlocked) {
    float seconds = BoardConfig::instance().CompanionMoveSeconds;
    auto first = GetTile(x1, y1, false), second = GetTile(x2, y2, false);
    BoardCharacterUtils::MoveBlock(first, second, isBlocked, seconds);
    auto character = first && second && !isBlocked ? second->GetCompanionBlock() : nullptr;
    auto picture = character ? character->GetChildTransform() : nullptr;
    if (!picture) return;
    Vector3 place = picture->LocalPosition();
    engine::CancelTweens(picture);
    picture->SetLocalPosition(place + first->Object().Position() - second->Object().Position());
    engine::MoveLocal(picture, {0, 0, place.z}, seconds).With(Ease::InOutSine);
}

void BoardView::OnCascadeFinished(int) { _fallsOfTurn = 0; }

// ---------------------------------------------------------------------- Its views

void BoardView::SetupTiles() {
    for (int y = 0; y < _height; y++)
        for (int x = 0; x < _width; x++) {
            auto tile = Object().AddChild("tile")->Add<TileView>();
            tile->InitFromTileModel(*_board->GetTile(x, y), this);
            _tiles[std::size_t(y * _width + x)] = tile;
        }
    DrawBorders();
}

void BoardView::PopulateBoard() {
    for (auto& tile : _tiles)
        if (tile) tile->UpdateTileWithBlocks();
    // Moss joins with what its neighbours show.
    for (auto& tile : _tiles)
        if (auto* moss =
                tile ? dynamic_cast<RockView*>(tile->GetBlockForLayer(TileModel::STATIONARY_LAYER).Get()) : nullptr)
            moss->SetSpriteForGoop(false);
    UpdateCompanionTiles();
    _isPopulated = true;
    if (BoardStartupManager::GetState() == BoardStartupState::LOAD_AND_POPULATE) BoardStartupManager::AdvanceState();
}

void BoardView::OnCleanUpBoard() {
    for (auto& tile : _tiles)
        if (tile) tile->CleanUp();
}

void BoardView::InitBlankets() {
    for (auto& blanket : _board->Blankets.OnBoard) {
        auto view = engine::Instantiate("Prefabs/blanket", &Object());
        if (!view) continue;
        _blankets.push_back(view->Find<BlanketView>());
        _blankets.back()->InitFromBlanketModel(blanket);
    }
}

// ---------------------------------------------------------------------- Its cells

Ref<TileView> BoardView::GetTile(int x, int y, bool isValid) const {
    bool isThere = isValid ? IsValidTile(x, y) : IsActiveTile(x, y);
    return isThere ? _tiles[std::size_t(y * _width + x)] : nullptr;
}
Ref<TileView> BoardView::GetTile(const TileModel* cell) const {
    return cell ? GetTile(cell->X(), cell->Y(), false) : nullptr;
}
bool BoardView::IsValidTile(int x, int y) const { return InTileRange(x, y) && _tiles[std::size_t(y * _width + x)]; }
bool BoardView::IsActiveTile(int x, int y) const { return _board && _board->IsActiveRange(x, y) && IsValidTile(x, y); }

Ref<TileView> BoardView::GetBottomRightTile() const {
    if (!_board) return {};
    for (int x = _board->ActiveMaxX - 1; x >= _board->ActiveMinX; x--)
        if (auto tile = GetTile(x, _board->ActiveMinY, false)) return tile;
    return {};
}

void BoardView::ForAllTiles(const TileOp& op, bool isValid) const {
    for (int x = 0; x < _width; x++)
        for (int y = 0; y < _height; y++)
            if (auto tile = GetTile(x, y, isValid)) op(*tile);
}

void BoardView::UpdateTileMaterials() {
    auto* manager = GameResourceManager::instance();
    if (!manager) return;
    for (auto& tile : _tiles) {
        if (!tile) continue;
        if (auto& ground = tile->MySpriteRenderer()) ground->SetSharedMaterial(manager->TileMaterial);
        if (auto piece = tile->GetSwappableBlock()) piece->UpdateMaterial(false);
    }
}

void BoardView::ToggleMatchProbability() {
    _showMatchProbability = !_showMatchProbability;
    ForAllTiles([this](TileView& tile) { tile.ToggleMatchProbability(_showMatchProbability); }, false);
}

Vector3 BoardView::BoardTransform(Vector3 place) {
    auto board = BoardUtil::GameBoard();
    return board ? board->ToWorld(place) : Vector3();
}
