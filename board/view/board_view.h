#pragma once
#include "board/rules/board_model.h"
#include "board/view/falling_block.h"
#include "engine/scene/spawn.h"

class BlockView;
class EffectController;
class Hint;
class PlainMarker;

// Shows a board, and follows it by its events. It never asks the board how it is; the board waits for it only while
// pieces fall.
//     auto view = root->AddChild("Board")->Add<BoardView>();
//     view->InitFromBoardModel(board);
//     view->SetupTiles();
//     view->PopulateBoard();
class BoardView : public Component {
public:
    using TileOp = std::function<void(TileView& tile)>;

    void OnDestroyed() override;

    // It stays with this board. A new board gets a new view.
    void InitFromBoardModel(BoardModel& board);
    void SetupTiles();

    // Makes all views anew.
    void PopulateBoard();
    bool IsPopulated() const { return _isPopulated; }

    // Gives them back.
    void OnCleanUpBoard();

    // ------------------------------------------------------------------ While a level begins: start_steps.cpp
    // Each of these lets the level go on (BoardStartupManager) at once or when it has been shown.
    void StartTutorial();
    void DoShoeAndPathHighlights();

    // Clouds can't be seen until they are shown to the player, area by area. Answers for how many seconds; 0 when there
    // are none in the area.
    void HideActiveClouds();
    float HighlightClouds(bool isPregame);

    // None once the level has ended.
    BoardModel* MyBoardModel() const { return _board.Get(); }

    // ------------------------------------------------------------------ Its cells
    // Of the whole grid, or only of the part that is played. None elsewhere.
    Ref<TileView> GetTile(int x, int y, bool isValid) const;
    bool IsValidTile(int x, int y) const;
    bool IsActiveTile(int x, int y) const;
    bool InTileRange(int x, int y) const { return x >= 0 && y >= 0 && x < _width && y < _height; }

    // Of the lowest row.
    Ref<TileView> GetBottomRightTile() const;

    // Column by column, upwards.
    void ForAllTiles(const TileOp& op, bool isValid) const;
    void UpdateTileMaterials();
    void ToggleMatchProbability();

    // From the board's space into the world.
    static Vector3 BoardTransform(Vector3 place);

    // ------------------------------------------------------------------ Falls: falls.cpp
    void OnBlocksFalling();
    FallCount Falls;

    // Makes anew each view that isn't bound to what the model holds there.
    void SyncToModel();

private:
    void RegisterForEvents(bool on);
    void OnSwap(int x1, int y1, int x2, int y2);
    void OnInvalidSwap(int x1, int y1, int x2, int y2);
    void OnSpawnBlockFromMatch(BlockModel* block);
    void PlayMergeCreationAnimation(TileView& tile);
    void OnShiftBlockTo(const BoardModel::Path& cells);
    void OnShuffle(const BoardModel::Tiles* tiles);
    void OnHintSwap(Hint* hint);
    void StopHintAnimation();
    void OnSpawnLoots(TileModel* origin, const BlockQueue& loot, const BoardModel::Tiles& cells, float delay,
                      bool meterAdded);
    void OnCascadeFinished(int cascades);
    void OnSwapPieceBoosterUsed(TileModel* a, TileModel* b);

    // ------------------------------------------------------------------ Special pieces: special_animations.cpp
    using Reaches = BoardEvents::Reaches;
    Ref<TileView> TileOf(const TileModel* tile) const;
    void OnMatchCombo(MatchCombo* combo);
    void OnSpecialSounds(MatchCombo::SpecialCombos combo, float delay);
    void OnFireRocket(TileModel* start, TileModel* destination, BlockModel* carried, float delay, bool launch,
                      bool bonus);
    static void FlyRocketOnBoard(std::string_view blockName, Vector3 startPos, Vector3 endPos, BlockTypes mixType);
    void OnCrossBreak(BlockModel* piece, TileModel* source, const std::vector<Reaches>& reaches);
    void OnAsteriskBreak(BlockModel* piece, TileModel* source, const std::vector<Reaches>& reaches);
    void OnDoubleBombBreak(TileModel* source, const BlockQueue& pieces);
    void OnCrossBombBreak(TileModel* source, const BlockQueue& pieces, const std::vector<Reaches>& reaches);
    void OnXBombBreak(TileModel* source, const BlockQueue& pieces, const Reaches& reaches);
    void OnSpecialComboFusion(TileModel* t1, TileModel* t2, float delay);
    void animateTilesForFusion(BlockView& b1, BlockView& b2, float delay);

    // ------------------------------------------------------------------ Whole colours: rainbow_animations.cpp
    using RainbowTargets = std::vector<BoardEvents::RainbowBlockBreakData>;
    void OnRainbowActivated(TileModel* tm, const RainbowTargets& blockBreakData, float delay);
    void OnMiniAmuletActivated(TileModel* tm, const RainbowTargets& blockBreakData, float delay);
    void OnColorPieActivated(TileModel* tm);
    void OnDoubleRainbowActivated(TileModel* tm1, TileModel* tm2);
    void OnBoosterDoubleRainbowActivated(TileModel* tm);
    void CreateRainbowTendrils(const RainbowTargets& blockBreakData, const Ref<TileView>& sourceTile, float delay,
                               bool miniAmulet);
    void PlayRainbowBreakEffects(const RainbowTargets& blockBreakData);
    void EndRainbowEffects();

    void HighlightBlocks(BlockTypes type);
    void HighlightPath(float incrementDelay, float initialDelay, float repeatDelay);

    void InitBlankets();
    void UpdateCompanionTiles();
    void DrawCompanionPath(const BoardModel::Path& path);

    bool TakeView(TileView& to, BlockModel& piece);
    bool DropBlock(TileView& tile, bool fromSpawner, float delay);
    void WaitForFallingBlocks();

    Ref<BoardModel> _board;
    int _width = 0, _height = 0;

    // Row by row.
    std::vector<Ref<TileView>> _tiles;

    std::vector<engine::SpawnRef<PlainMarker>> _blankets;

    // The pieces of the hint that shows, and what lights up their match.
    std::array<engine::SpawnRef<BlockView>, 2> _hintPieces;
    std::vector<Ref<EffectController>> _hintHighlights;

    // What rainbows have sent out. It goes with the board.
    std::vector<Ref<EffectController>> _rainbowEffects;
    std::vector<engine::SpawnRef<class BlockView>> _hiddenClouds;

    // Of the present falls.
    std::vector<float> _columnDelays;
    std::vector<Vector2> _pathPoints;
    std::vector<Ref<TileView>> _pathTiles;
    Tween _fallsPoll;

    // Since the board last came to rest.
    int _fallsOfTurn = 0;

    // Of the cross that goes off next.
    float _crossDelay = 0;
    bool _isPopulated = false, _showMatchProbability = false;
};
