#pragma once
#include "board/level/files/weights.h"
#include "board/powers/effects/effect_names.h"
#include "board/rules/board_events.h"
#include "core/constants/item_kinds.h"
#include "core/engine.h"

class TileView;

// What players see of a booster: its picture flies from its button onto the board, and lands in the moment in which the
// board breaks the cells. At its end the next booster can be used. The board keeps to its own times, which come from the
// same configuration.
class BoosterSequence : public Component {
public:
    void Describe(Fields& fields) override;

    // The picture that flies.
    Ref<SceneObject> Icon;

protected:
    // On its button.
    void Appear(BoosterType type);

    // These begin when so many seconds of the show are over. The first goes in an arc of so many cells, the second shakes
    // the pieces around the cell.
    void Fly(float start, Vector3 to, float height, float seconds);
    void Land(float start, const Ref<TileView>& tile, EffectId effect);
    void End(float start);

    // When it leaves its button, and when it could be on the board.
    float _leaves = 0, _arrives = 0;
};

// Breaks one piece.
class BoosterSingleSequence : public BoosterSequence {
public:
    void Init(const Ref<TileView>& target) { Strike(target, BoosterType::ROCKET); }

protected:
    void Strike(const Ref<TileView>& target, BoosterType type);
};

class BoosterBombSequence : public BoosterSingleSequence {
public:
    void Init(const Ref<TileView>& target) { Strike(target, BoosterType::BOMB); }
};

// Runs along the row of the cell, then down its column.
class BoosterCrossSequence : public BoosterSequence {
public:
    void Init(const Ref<TileView>& target, Vector2Int activeMin, Vector2Int activeMax);
};

// Jumps over the board and changes the pieces of a colour.
class BoosterRainbowSequence : public BoosterSequence {
public:
    void Init(const Ref<TileView>& source, const std::vector<BoardEvents::BoosterRainbowJumpData>& jumps);
};

// Lands on a rainbow, which then takes the whole board.
class BoosterDoubleRainbowSequence : public BoosterSequence {
public:
    void Init(const Ref<TileView>& target);
};
