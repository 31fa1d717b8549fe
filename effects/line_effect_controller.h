#pragma once
#include "effects/effect_controller.h"

// A beam that shoots out to both sides of a special piece, just as far as it clears its line.
class LineEffectController : public EffectController {
public:
    void Describe(Fields& fields) override;
    void OnEnabled() override;
    void OnDisabled() override;

    // Distances are cells along the effect's own up and down; half of the line's thickness lies inside the piece.
    void PlayLineEffect(float upDist, float downDist, float thickness);

    // What flies ahead of each beam.
    Ref<SceneObject> UpHead, DownHead;

private:
    // The player doesn't want to wait for the bonus moves.
    void End();

    void Shoot(const Ref<SceneObject>& head, float distance, float thickness, float side);
};
