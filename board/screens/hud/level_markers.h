#pragma once
#include "core/constants/piece_kinds.h"
#include "core/engine.h"

namespace engine {
class Label;
}

// Points that rise from where they were won, in the colour of the piece.
class ScoreText : public Component {
public:
    void Describe(Fields& fields) override;
    void InitFromScore(int points, BlockColors color);
    Ref<engine::Label> ScoreLabel;
    Color RedTint, BlueTint, GreenTint, YellowTint, OrangeTint, PurpleTint;
};

// Goes once it has left the screen.
class ScoreMarker : public Component {
public:
    void OnUpdate() override;
};

// A score that earns a star. It goes once the player comes near.
class StarMarker : public Component {
public:
    void Describe(Fields& fields) override;
    void Init(int scoreNeeded, Ref<SceneObject> playerObj);
    void OnUpdate() override;
    Ref<engine::Label> ScoreLabel;

private:
    Ref<SceneObject> _playerObject;
};
