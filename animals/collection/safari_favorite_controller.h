/*
 * Follows the body given to SetAnimalBodyTransform; as long as that or SelectionEffect is unset,
 * OnUpdate leaves the mark where it is.
 */
#pragma once
#include "core/engine.h"
#include "effects/effect_controller.h"

// Keeps a mark above the player's favourite animal.
class SafariFavoriteController : public Component {
public:
    void Describe(Fields& fields) override { ENGINE_FIELDS(SelectionEffect); }
    void OnUpdate() override;
    void SetAnimalBodyTransform(const Ref<SceneObject>& body) { _animalBodyTransform = body; }
    void StopSelectionEffect();
    Ref<EffectController> SelectionEffect;

private:
    Ref<SceneObject> _animalBodyTransform;
};
