#pragma once
#include "board/level/spawner_model.h"
#include "board/rules/board_model.h"
#include "board/view/board_flights.h"
#include "board/view/falling_block.h"
#include "core/constants/item_kinds.h"
#include "engine/scene/spawn.h"

class AdditiveRoarburstAbility;
class AnimalBase;
class BasicRoarburstHint;
class BlockView;
struct BoardTintConfig;
class EffectController;
class GamePieceEffectController;
class Hint;

// A wave that knocks the pieces on its way out of their places. Lengths are cells, times seconds.
struct BoardImpact {
    float amount = 0, duration = 0, range = 0;

    // It gets weaker with the square of the distance, and leaves out the cell where it begins. Otherwise it fades evenly.
    bool inverseSqrt = false;

    // The farther a piece lies, the later it is knocked.
    float cascade = 0, delay = 0;
};

// Shows a board, and follows it by its events. It never asks the board how it is; the board waits for it only while
// pieces fall.
//     auto view = root->AddChild("Board")->Add<BoardView>();
//     view->InitFromBoardModel(board);
//     view->SetupTiles();
//     view->PopulateBoard();
class BoardView : public Component, public BoardFlights {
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

    // ------------------------------------------------------------------ While a level begins: shows/start_steps.cpp
    // Each of these lets the level go on (BoardStartupManager) at once or when it has been shown.
    void StartTutorial();

    // A tutorial that is more than a hint.
    bool HasTutorial() const;
    void DoShoeAndPathHighlights();

    // Pieces and toys that hide a goal, so many of each kind. False when there are none.
    bool HighlightGoal(int count, float delay, bool playEffect);

    // The flag at the end of the way greets the player.
    void AnimateCheckeredFlag();

    // Clouds can't be seen until they are shown to the player, area by area. Answers for how many seconds; 0 when there
    // are none in the area.
    void HideActiveClouds();
    bool HasActiveClouds() const;
    float HighlightClouds(bool isPregame);

    // Spawners that hold something good light up.
    void ShowNiceSpawnEffect();

    // None once the level has ended.
    BoardModel* MyBoardModel() const { return _board.Get(); }

    // ------------------------------------------------------------------ Its cells
    // Of the whole grid, or only of the part that is played. None elsewhere.
    Ref<TileView> GetTile(int x, int y, bool isValid) const;

    // The view of a cell that is played.
    Ref<TileView> GetTile(const TileModel* cell) const;
    bool IsValidTile(int x, int y) const;
    bool IsActiveTile(int x, int y) const;
    bool InTileRange(int x, int y) const { return x >= 0 && y >= 0 && x < _width && y < _height; }

    // Of the lowest row.
    Ref<TileView> GetBottomRightTile() const;

    // Column by column, upwards.
    void ForAllTiles(const TileOp& op, bool isValid) const;
    void UpdateTileMaterials();

    // Fades out what stands outside the area in play, with or without its ground. Or shows all of it again.
    void ShowBlocksAndTiles(bool hideInactive, bool hideTiles, float alpha);
    void ToggleMatchProbability();

    // ------------------------------------------------------------------ For the makers of levels: shows/visible_layers.cpp
    // One more kind of what stands on the board fades with each of nine steps, from the top down. 0 shows everything.
    void ToggleVisibleLayers(bool up);
    void UpdateVisibleLayers();
    void SetVisibleLayerIndex(int step) { _visibleLayerIndex = step; }
    int GetVisibleLayerIndex() const { return _visibleLayerIndex; }
    void SetAlphaOnLayers(const std::vector<int>& layers, float alpha);
    void SetAlphaOnBlockHiderContents(float alpha);
    void IsolateSpawnersByLocation(const std::vector<SpawnerModel::SpawnerLocation>& locations);

    // Where animals come up, and the way that was drawn for snails: shows/obstacle_moves.cpp
    void DrawHippoSpawners();
    void DrawObstacleCarrierPath();

    // ------------------------------------------------------------------ Its borders: frame/board_borders.cpp
    // True where the shape of the board has no cell.
    static bool EmptySpace(const Ref<TileView>& tile);

    // A frame around an area of so many cells. Only that of a large board can be seen before it is faded in.
    void CreateExternalBorders(int maxFocalWidth, int maxFocalHeight);
    void FadeExternalBorder(bool fadeIn);

    // They cover what lies outside the area of a large board. The first is for the powers of animals, and dark.
    void CreateExternalBordersMask();
    void CreateBoardMask(float delay);

    // How many cells wide and high the active ones are together.
    Vector2Int GetActiveTileDimensions() const;

    // The colours of the player's part of the world, for the cells and borders that there are now.
    void SetBoardTintForMode();
    static void SetTint(const BoardTintConfig& tint);

    // Where the next thing that a hit takes from a block begins its flight to the goals, and its order. False for blocks
    // that fly from their own cell.
    bool FindFlightStart(const BlockModel& block, Vector3& place, int& order) const;

    // From the board's space into the world.
    static Vector3 BoardTransform(Vector3 place);

    // ------------------------------------------------------------------ Falls: shows/falls.cpp
    void OnBlocksFalling();
    FallCount Falls;

    // ------------------------------------------------------------------ Waves: shows/impact_waves.cpp
    // Around a point, from a cell in one direction, and to both sides of a line that walks over the board with so many
    // steps a second.
    void OnBoardImpact(Vector2 origin, const BoardImpact& wave);
    void singleDirectionImpact(Vector2Int origin, Vector2 direction, const BoardImpact& wave);
    void boardSlashImpact(Vector2Int origin, Vector2 slashDirection, float speed, int width, BoardImpact wave);
    void BoosterCrossImpact(Vector2Int origin, float cascade, float horizontalDelay, float verticalDelay);
    void OnZebraRoarburstImpact(float speed, int width, BoardImpact wave);

    // ------------------------------------------------------------------ The power of the animal: shows/animal_power.cpp
    // Shows its reach until it is stopped.
    void DoRoarburstHint(std::string_view animalName);
    void StopRoarburstHint();

    // -1 for a full meter, or how much a reward gives. Its end lets the board go on.
    void DoAdditiveRoarburst(int extraRoarburstAmount, int extraRoarburstSecondaryAmount);
    void DoRoarburstAbility(std::string_view animalName);
    void ApplyRoarburstPassiveAbilityToBlock(const BlockModel* bm, float delay);
    void ApplyRoarburstPassiveAbilityToCoord(Vector2Int coord, float delay);

    // Something of the animal's flies to a place in the world. A snowball answers how long it flies.
    void FlyRoarbirstPassiveToPosition(Vector3 endPos, float flyDuration, float flyDelay);
    float FlyRoarbirstPassiveSnowballToPosition(Vector3 startPos, Vector3 endPos, float flyDuration, float flyDelay);

    // An amulet that works shows its picture. None when the effect has no place for one.
    static Ref<GamePieceEffectController> CreateAmuletActivateEffect(const std::shared_ptr<engine::Picture>& sprite,
                                                                     Vector3 position);

    // ------------------------------------------------------------------ Shuffles: shows/hints_and_shuffles.cpp
    // The power of the elephant has put the pieces of these cells into a new order. Answers how long that is seen.
    float ElephantRoarburstShuffleBoard(const BoardModel::Tiles& tiles);

private:
    void RegisterForEvents(bool on);
    void SwapViews(TileView& first, TileView& second);
    void OnSwap(int x1, int y1, int x2, int y2);
    void OnInvalidSwap(int x1, int y1, int x2, int y2);
    void OnSpawnBlockFromMatch(BlockModel* block);
    void PlayMergeCreationAnimation(TileView& tile, float scaleMultiplier);
    void OnShuffle(const BoardModel::Tiles* tiles);
    void shuffleBoard(const BoardModel::Tiles* tilesToShuffle, float shuffleTime, float baseDelay,
                      float totalCascadeDelay, float anticipationDuration, bool ccw);
    void ShowOutOfShuffles(float shakeTime, float delay);
    void OnHintSwap(Hint* hint);
    void StopHintAnimation();
    void OnCascadeFinished(int cascades);
    void OnWalkerStep(const BoardModel::Path& path, int x1, int y1, int x2, int y2, int stepsLeft, bool isBlocked);

    // ------------------------------------------------------------------ What breaks lets go: shows/break_extras.cpp
    void OnBlockBreak(TileModel* tm, BlockModel* bm, bool ignoreEffect, float delay);
    void coinPlus(Vector2Int cell, float delay);
    void gemPlus(Vector2Int cell, float delay);
    void meterPlus(Vector2Int cell, float delay);
    void babaPlus(Vector2Int cell, float delay);
    void ShrinkAway(std::string_view bonus, int order, Vector2Int cell, float delay);
    void OnDestroyLargeBlock(LargeObstacleModel* obstacle, float delay);

    // ------------------------------------------------------------------ Loot, shoes and moves: shows/loot_flights.cpp
    void OnSpawnLoots(TileModel* tile, const BlockQueue& loots, const BoardModel::Tiles& locations, float delay,
                      bool meterAdded);
    void SpawnWishingWellLootEffect(Vector3 origin, Vector3 target);
    Ref<SceneObject> SpawnGenericLootEffect(BlockModel& loot, Vector3 origin, Vector3 target);
    void BreakShoeAndFlyToCharacter(TileView& tv, BlockModel& bm);
    void FlyShoeOnBoard(std::string_view blockName, Vector3 startPos, Vector3 endPos);
    void OnPlusMove(TileModel* tm, float delay, int moves);

    // ------------------------------------------------------------------ Belts: shows/belt_moves.cpp
    void OnShiftBlockTo(const BoardModel::Path& cells);
    void conveyorShiftAnim(const Ref<BlockView>& transit, const Ref<TileView>& dest);

    // ------------------------------------------------------------------ Special pieces: shows/special_animations.cpp
    using Reaches = BoardEvents::Reaches;
    Ref<TileView> TileOf(const TileModel* tile) const;
    void OnMatchCombo(MatchCombo* combo);
    void OnSpecialSounds(MatchCombo::SpecialCombos combo, float delay);
    void OnFireRocket(TileModel* start, TileModel* destination, BlockModel* carried, float delay, bool launch,
                      bool bonus);
    static void FlyRocketOnBoard(std::string_view blockName, Vector3 startPos, Vector3 endPos, BlockTypes mixType);
    void OnCrossBreak(BlockModel* piece, TileModel* source, const std::vector<Reaches>& reaches, float delay);
    void OnAsteriskBreak(BlockModel* piece, TileModel* source, const std::vector<Reaches>& reaches);
    void OnDoubleBombBreak(TileModel* source, const BlockQueue& pieces);
    void OnCrossBombBreak(TileModel* source, const BlockQueue& pieces, const std::vector<Reaches>& reaches);
    void OnXBombBreak(TileModel* source, const BlockQueue& pieces, const Reaches& reaches);
    void OnSpecialComboFusion(TileModel* t1, TileModel* t2, float delay);
    void animateTilesForFusion(BlockView& b1, BlockView& b2, float delay);

    // ------------------------------------------------------------------ Whole colours: shows/rainbow_animations.cpp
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

    // ------------------------------------------------------------------ Boosters: shows/booster_animations.cpp
    void OnBoosterSingleBlockApplied(TileModel* tm);
    void OnBoosterBombBlockApplied(TileModel* tm);
    void OnBoosterCrossApplied(TileModel* tm, const BoardModel::Tiles& affectedTiles);
    void OnBoosterRainbowApplied(TileModel* tm, const std::vector<BoardEvents::BoosterRainbowJumpData>& jumpDataList);
    void OnBoosterDoubleRainbowApplied(TileModel* tm);
    void OnSwapPieceBoosterUsed(TileModel* t1, TileModel* t2);
    void OnIllegalBoosterApplied(TileModel* tm);
    void CreateBoosterSelectionEffect(BoosterType booster, Vector3 position, float duration);
    template <class Sequence, class... Args>
    void StartSequence(BoosterType booster, TileModel* target, bool isStronger, const Args&... args);

    // ------------------------------------------------------------------ Its power and its gifts: shows/animal_power.cpp, shows/gift_scenes.cpp
    static Ref<SceneObject> AnimalSpine();
    void handleAdditiveAbilityFinished();
    void handleUnstuckerAbilityFinished();
    void handleRoarburstAbilityFinished(bool unstucker);
    void FlyPassive(Vector3 startPos, Vector3 endPos, float flyDuration, std::function<void()> landed);
    void OnPregamePassiveAction(const std::vector<BoardEvents::PregameTileData>& tiles, float delay,
                                float endSequenceDelay);
    void OnWinStreakAction(const std::vector<BoardEvents::PregameTileData>& tiles, float delay, float endSequenceDelay);
    void WindUpAnimal(float untilThrow);
    std::vector<Vector3> PlacesOf(const std::vector<BoardEvents::PregameTileData>& tiles) const;
    void LetVisitorThrow(const Ref<AnimalBase>& visitor, const std::vector<Vector3>& places);
    void FlyWinstreakToPosition(Vector3 startPos, Vector3 endPos, float flyDuration, float flyDelay);
    void OnStunRival(int x, int y, int rx, int ry);

    // ------------------------------------------------------------------ What obstacles do by themselves: shows/obstacle_moves.cpp
    void onContainerMove(TileModel* origin, TileModel* dest);
    void onVineSpread(TileModel* dest);
    void onAdjacentBuild(const std::vector<std::shared_ptr<AdjacentBuilderModel>>& adjacentBlocks);
    void onObstacleCarrierMove(TileModel* origin, TileModel* dest, int layer, bool layerAdded);
    void onObstacleCarrierHatch(TileModel* tile);
    void OnHippoBreak(const BoardModel::Tiles& tileModels);

    // ------------------------------------------------------------------ Clouds: shows/cloud_show.cpp
    using Clouds = std::vector<engine::SpawnRef<BlockView>>;
    bool IsInPlay(const BlockView& view) const;
    Vector3 MiddleOfArea() const;
    static void InitBlockModelForCloudType(const Ref<SceneObject>& go, std::string_view typeName);
    void ThrowClouds(const Clouds& clouds) const;
    static void ShowClouds(const Clouds& clouds);

    // ------------------------------------------------------------------ Glowing spawners: shows/nice_spawns.cpp
    void highlightNiceSpawnRow(const std::vector<Vector3>& spawnerPositions, float delay);
    void OnNiceSpawnQueueCleared();

    void HighlightBlocks(BlockTypes type);
    void HighlightPath(float incrementDelay, float initialDelay, float repeatDelay);

    bool MayShowTutorials() const;
    void ExplainMoves(int cascades);
    void DrawBorders();
    void CheckBorders(TileView& tile, int x, int y);
    void drawExternalBorder(std::string_view spriteName, int x, int y, float xOffset, float yOffset);

    void InitBlankets();
    void UpdateCompanionTiles();
    void DrawCompanionPath(const BoardModel::Path& path);
    void PlantCheckeredFlag(TileView& tile);

    bool TakeView(TileView& to, BlockModel& piece);
    bool DropBlock(TileView& tile, bool fromSpawner, float delay);
    void WaitForFallingBlocks();

    Ref<BoardModel> _board;
    int _width = 0, _height = 0;

    // Row by row.
    std::vector<Ref<TileView>> _tiles;

    std::vector<Ref<class BlanketView>> _blankets;

    // The pieces of the hint that shows, and what lights up their match.
    std::array<engine::SpawnRef<BlockView>, 2> _hintPieces;
    std::vector<Ref<EffectController>> _hintHighlights;

    // What rainbows have sent out. It goes with the board.
    std::vector<Ref<EffectController>> _rainbowEffects;

    // Those that wait for their show.
    Clouds _cloudObstacles;
    std::vector<Ref<EffectController>> _niceSpawnerEffects;

    // The last one that was planted, and its cell.
    Ref<SceneObject> _checkeredFlagGO;
    Ref<TileView> _checkeredFlagTileView;
    int _visibleLayerIndex = 0;

    // The powers that run now: one from the meter, and one that was a reward.
    Ref<AdditiveRoarburstAbility> _additiveAbility, _unstuckerAdditiveAbility;
    Ref<BasicRoarburstHint> _roarburstHint;

    // Of the present falls.
    std::vector<float> _columnDelays;
    std::vector<Vector2> _pathPoints;
    std::vector<Ref<TileView>> _pathTiles;
    Tween _fallsPoll;

    // Since the board last came to rest.
    int _fallsOfTurn = 0;
    bool _isPopulated = false, _showMatchProbability = false;
};
