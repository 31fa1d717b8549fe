/*
 * Moves the mark to a point 1.4 units above the animal's body on each update, and plays its
 * closing clip on request.
 */
#include "animals/collection/safari_favorite_controller.h"
#include "engine/animation/animator.h"

static const Register<SafariFavoriteController> registered("SafariFavoriteController");

void SafariFavoriteController::OnUpdate() {
    constexpr float above = 1.4f;
    if (!SelectionEffect || !_animalBodyTransform) return;
    SelectionEffect->Object().SetPosition(_animalBodyTransform->Position() + Vector3(0, above, 0));
    // Reset on each update, so the mark stays upright however the animal turns.
    SelectionEffect->Object().SetRotation({});
}
void SafariFavoriteController::StopSelectionEffect() {
    if (auto animator = SelectionEffect ? SelectionEffect->Object().Find<engine::Animator>() : nullptr)
        animator->Play("Outro");
}
