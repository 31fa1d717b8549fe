#pragma once
#include "board/level/spawner_model.h"
#include "board/rules/board_model.h"
#include "board/view/board_flights.h"
#include "board/view/falling_block.h"
#include <stdexcept>

class BoardShow;
struct BoardTintConfig;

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
    // Comes first, since the members that stand for single shows are made in it.
    std::vector<std::unique_ptr<BoardShow>> _shows;
    template <class T> T& Add();

public:
    // ------------------------------------------------------------------ Shows that others begin, too
    class TurnAnimations& TurnAnimations = Add<class TurnAnimations>();
    class HintShow& HintShow = Add<class HintShow>();
    class ShuffleShow& ShuffleShow = Add<class ShuffleShow>();
    class AnimalFlights& AnimalFlights = Add<class AnimalFlights>();

    // While a level begins.
    class LevelTutorial& LevelTutorial = Add<class LevelTutorial>();
    class CompanionPath& CompanionPath = Add<class CompanionPath>();
    class CloudShow& CloudShow = Add<class CloudShow>();
    class NiceSpawns& NiceSpawns = Add<class NiceSpawns>();

    // One that a higher floor has added: see BoardShowFrom.
    template <class T> T& Show() const {
        for (auto& show : _shows)
            if (auto* found = dynamic_cast<T*>(show.get())) return *found;
        throw std::logic_error("no such show joins the boards");
    }

    using TileOp = std::function<void(TileView& tile)>;

    BoardView();
    ~BoardView();
    void OnDestroyed() override;

    // It stays with this board. A new board gets a new view.
    void InitFromBoardModel(BoardModel& board);
    void SetupTiles();

    // Makes all views anew.
    void PopulateBoard();
    bool IsPopulated() const { return _isPopulated; }

    // Gives them back.
    void OnCleanUpBoard();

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

    // Shows a cell anew after an edit, with the borders around it.
    void RefreshTile(Vector2Int cell);

    // Where animals come up, and the way that was drawn for clouds.
    void DrawHippoSpawners();
    void DrawObstacleCarrierPath();

    // ------------------------------------------------------------------ Its borders: frame/board_borders.cpp
    // True where the shape of the board has no cell.
    static bool EmptySpace(const Ref<TileView>& tile);

    // Arrows where pets leave the area in play. Those of the area before go.
    void ShowExits(bool on = true);

    // A frame around an area, whose size is in cells. Only that of a large board can be seen before it is faded in.
    void CreateExternalBorders(int maxFocalWidth, int maxFocalHeight);
    void FadeExternalBorder(bool fadeIn);

    // They cover what lies outside the area of a large board. The first is for the powers of animals, and dark.
    void CreateExternalBordersMask();
    void CreateBoardMask(float delay);

    // The width and the height that fit all areas.
    Vector2Int GetMaxBoardDimensions() const;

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

    // Of the pieces that fall now.
    FallCount Falls;

    // ------------------------------------------------------------------ Waves: shows/impact_waves.cpp
    // Around a point, from a cell in one direction, and to both sides of a line that walks over the board with so many
    // steps a second.
    void OnBoardImpact(Vector2 origin, const BoardImpact& wave);
    void singleDirectionImpact(Vector2Int origin, Vector2 direction, const BoardImpact& wave);
    void boardSlashImpact(Vector2Int origin, Vector2 slashDirection, float speed, int width, BoardImpact wave);
    void BoosterCrossImpact(Vector2Int origin, float cascade, float horizontalDelay, float verticalDelay);
    void OnZebraRoarburstImpact(float speed, int width, BoardImpact wave);

private:
    void InitBlankets();
    void DrawBorders();

    Ref<BoardModel> _board;
    int _width = 0, _height = 0;

    // Row by row.
    std::vector<Ref<TileView>> _tiles;

    std::vector<Ref<class BlanketView>> _blankets;
    std::vector<Ref<class EffectController>> _exits;
    int _visibleLayerIndex = 0;
    bool _isPopulated = false, _showMatchProbability = false;
};
