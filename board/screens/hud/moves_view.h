#pragma once
#include "core/engine.h"
#include <deque>

class MovesModel;
namespace engine {
class Label;
}

// How many moves are left. Moves that are added count up one by one, for as long as the player needs to enjoy it.
class MovesView : public Component {
public:
    void Describe(Fields& fields) override;
    void OnDestroyed() override;
    void InitFromMovesModel(MovesModel& moves);

    // Says that the number has changed by itself. More moves tick up from what is shown.
    void ChangeMovesLeft(int oldValue, int newValue, float delay);

    Ref<engine::Label> MovesLabel;

    // In a race the rival's way is shown instead, where there is such a display.
    Ref<SceneObject> StandardMovesUI, MyRaceMovesUI;

    // The model's changes don't count: whoever adds moves shows them by ChangeMovesLeft. It ends with the last tick.
    bool DisableAutoUpdate = false;

private:
    void OnMovesLeftChanged(int oldValue, int newValue, float delay);
    void TickMoves(int add, float tickTime);
    void ShowNextMove();
    Ref<MovesModel> _movesModel;
    bool _movesTicking = false;

    // How many changes the model has told, and the last of them that is seen.
    int _heard = 0, _shown = 0;

    // Moves that were added while others tick.
    std::deque<int> _ticks;
};
