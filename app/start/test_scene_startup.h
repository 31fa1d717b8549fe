#pragma once
#include "app/game/game_manager.h"
#include "core/engine.h"

// Stands in scenes that show a part of the game by itself. It brings the templates that the start-up would have brought,
// unless they are there, and says what the game is doing: on a board, for those who shall play.
class TestSceneStartup : public Component {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override;

private:
    // Those of the game, then those for developers.
    std::vector<std::shared_ptr<Template>> _gamePrefabs, _cheatPrefabs;
    GameState _state = GameState::TITLE;
};
