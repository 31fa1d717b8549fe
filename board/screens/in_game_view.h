#pragma once
#include "board/level/level_player.h"
#include "core/engine.h"

class BoardView;
class InGameMenuController;
namespace engine {
class Pending;
}

// Shows a level: the board, which it moves from area to area, and the menu around it. It follows the level to its end
// and reports one result.
class InGameView : public Component {
public:
    // None without a level.
    static InGameView* instance();

    void Describe(Fields& fields) override;
    void OnDisabled() override;
    void OnDestroyed() override;
    void InitFromInGameModel(InGameModel& level);

    Ref<InGameModel> MyInGameModel;
    Ref<SceneObject> InGameUI;
    Ref<InGameMenuController> InGameMenu;

    // ------------------------------------------------------------------ Where the board stands: board_areas.cpp
    // Of the area that is played. A tweened board has been moved by somebody else after two seconds.
    void PositionBoard(bool tweened, bool doMasks);
    Vector3 GetBoardPosition() const;

    // Shows all areas of a large board, and then the first one.
    void BoardPreview();
    void OnShiftToFocalPoint();

    // The areas that aren't played stay to be seen, as for a picture of the whole level.
    bool IsForceShowingAllTiles = false;

    // ------------------------------------------------------------------ How it ends: level_end.cpp
    void AddMoreMoves(int amount);

    // The level is lost: the player has no more moves and buys none.
    void onCloseOutOfMoves();

    // No order of the pieces leaves a move. The player hears of it, and the level is lost.
    void OnOutOfShuffles();

    // In a race that is lost to the rival, that one runs onto its flag and dances, once. Answers how long it takes.
    float LetRivalWin();

    // The player gives up. Whoever has met the goals meanwhile has won.
    void QuitLevel();

    // The way back has begun: moves that run out now ask nothing more.
    bool IsQuitting = false;

    // Reports the level, once. Whoever has met the goals has won, whatever comes after. With showPost the player is
    // shown how it went.
    void CompleteGame(bool gameWon, bool showPost);

private:
    void MakeBoard();

    // For each board, if levels play themselves.
    void PlayByItself();
    void MakeMenu();
    void RegisterForLevel(bool on);
    void RegisterForBoard(bool on);

    void calculateFocalPosition();
    void TourNextArea(std::size_t next);
    void ShowCurrentArea();
    void SettleInArea();

    void OnShuffleBoard(const BoardModel::Tiles* tiles);
    void OnCascadeFinished(int cascades);
    void OnGoalsChanged();
    void OnForceCoaching();

    void RecordWin();
    void handleGoalsComplete();
    void DoFanFare();
    void logGameOverBeforeFanfare();
    void onOutOfMoves();
    void onTick();
    void onInfinitePathTrophyReached();
    void ShowNextBoard();
    void InitInfinitePathBoard(std::shared_ptr<BoardModel> board);

    std::shared_ptr<Template> InGameUIPrefab;
    Ref<SceneObject> _boardObj;
    Ref<BoardView> _boardView;
    Ref<BoardModel> _board;

    // The positions of the board for all areas, the last area first. Empty on a board with one.
    std::vector<Vector3> _focalPos;

    bool _gameWon = false, _hasEnded = false, _isLogged = false, _hasRivalWon = false;
    std::unique_ptr<LevelPlayer> _player;

    // What may come up in the level is drawn before it is seen.
    std::shared_ptr<engine::Pending> _drawn;
};
