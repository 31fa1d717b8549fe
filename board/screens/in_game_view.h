#pragma once
#include "board/level/level_player.h"
#include "core/engine.h"

class BoardView;
namespace engine {
class Pending;
class Label;
class Picture;
class Sprite;
class SpriteMask;
}

// Shows a level: the board, the moves that are left, and the goals.
class InGameView : public Component {
public:
    // Levels are played by themselves, not by a person. For tests and scenes that only show.
    static inline constinit Global<bool> PlaysItself;

    void Describe(Fields& fields) override;
    void OnUpdate() override;
    void InitFromInGameModel(InGameModel& level);

    // The board stands in its place already, so the level goes on.
    void BoardPreview();

    void AddMoreMoves(int moves);

    // The player gives up.
    void QuitPressed();

    Ref<engine::Label> Title, Moves;

    // What each goal is shown by, and the panel that they stand in a row on.
    std::shared_ptr<Template> Goal;
    Ref<SceneObject> Goals;

    // Lies under the board, and covers the part of it that shows.
    std::shared_ptr<engine::Picture> Plate, Mask;

private:
    void ShowBoard();
    void FrameArea(float seconds);
    void Frame(Vector3 middle, Vector3 size);
    void StartNextArea();
    void MakeGoals();
    void ShowCounts();

    void OnGoalsMet() { End(true); }
    void OnOutOfMoves() { End(false); }
    void OnShuffle(const BoardModel::Tiles* tiles);
    void End(bool won);
    void Finish(bool won);
    Ref<InGameModel> _level;
    std::unique_ptr<LevelPlayer> _player;
    std::vector<Ref<engine::Label>> _goalCounts;
    bool _hasEnded = false;
    Ref<BoardView> _board;
    Ref<engine::Sprite> _plate;
    Ref<engine::SpriteMask> _mask;
    Vector3 _middle, _size;

    // What may come up in the level is drawn before it is seen.
    std::shared_ptr<engine::Pending> _drawn;
};
