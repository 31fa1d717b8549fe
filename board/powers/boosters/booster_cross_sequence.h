#pragma once
#include "board/powers/boosters/booster_sequence.h"
#include "core/util/vector2_int.h"

// Leaps on to the side of the board, and comes back as a whirlwind: along the whole row of the cell, then over the top and
// down its column. Until then the cells that it will take light up.
class BoosterCrossSequence : public BoosterSequence {
public:
    void Describe(Fields& fields) override;
    void OnDestroyed() override;

    // The rectangle in play: its first cell, and the one after its last.
    void Init(const Ref<TileView>& targetTile, Vector2Int activeMin, Vector2Int activeMax);

    // On the carrier: where the animal rides in each dash.
    Ref<SceneObject> HorizontalAnimal, VerticalAnimal;

    void followThrough() override;
    void jumpAway() override;
    void main() override;
    void end() override;

protected:
    void start() override;
    void FlyAway(Vector3 from, float time) override;

private:
    struct Dash {
        Vector3 from, to;
        float seconds = 0;
    };
    static float LeapSeconds();
    void CreateEffectPath();
    void CreateTileEffect(EffectId id, Vector2Int cell, float degrees);
    void createHighlightPathEffect(Vector2Int cell, float delay);
    float crossMove();
    void RunRow();
    void SwingOver();
    void RunColumn();
    void Run(const Dash& dash, const Ref<SceneObject>& seat, Effect& dust);
    void LeaveDust(const Effect& dust);
    void StopTileEffects();

    Dash _row, _column;
    float _untilTheRow = 0, _untilTheColumn = 0;

    // So many cells could be run between both.
    int _between = 0;
    Vector2Int _activeMin, _activeMax, _cell;
    Effect _dustEffectHorizontal, _dustEffectVertical;
    std::vector<Effect> _tileEffects;
    bool _isShaking = false;
};
