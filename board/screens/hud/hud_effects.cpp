#include "board/screens/hud/hud_effects.h"
#include "effects/particle_manager.h"
#include "engine/ui/canvas.h"

Ref<EffectController> ShowHudEffect(EffectId effect, SceneObject& element) {
    auto canvas = element.FindAbove<engine::Canvas>();
    if (!canvas) return {};
    // Beside the canvas an effect has the size that it has on the board, and the same camera sees it.
    return ParticleManager::Play(effect, element.Position(), {}, -1, canvas->Object().Parent());
}
