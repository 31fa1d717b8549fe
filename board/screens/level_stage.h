#pragma once
#include "board/level/level_player.h"
#include "core/engine.h"

namespace engine {
class Label;
}

// Shows a level as text while the level plays itself: the moves that are left, the goals, and the board.
class LevelStage : public Component {
public:
    void Describe(Fields& fields) override;
    void OnUpdate() override;
    void InitFromInGameModel(InGameModel& level);

    // The player gives up.
    void QuitPressed();

    Ref<engine::Label> Title, Moves, Goals;

private:
    void StartNextArea();
    void ShowCounts();
    void Finish(bool won);
    Ref<InGameModel> _level;
    std::unique_ptr<LevelPlayer> _player;
};
