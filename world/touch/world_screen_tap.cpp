/*
 * Watches on each update for a finished tap on the world and answers it with a particle effect and
 * a sound. The checks for input, buttons, camera and UI come first, and the one that fails ends
 * the update with nothing shown.
 */
#include "world/touch/world_screen_tap.h"
#include "app/game/world_touch.h"
#include "core/constants/layers.h"
#include "core/constants/sfx_names.h"
#include "effects/particle_manager.h"
#include "engine/render/layers.h"
#include "services/input_controller.h"
#include "services/service_manager.h"
#include "services/sound_manager.h"
#include "ui/camera_manager.h"
#include "ui/world_buttons.h"

static const Register<WorldScreenTap> registered("WorldScreenTap");

void WorldScreenTap::OnUpdate() {
    // In front of the camera.
    constexpr float ahead = 10;

    auto& input = *InputController::Now;
    if (!input.TapUp || !ServiceManager::WorldTouch().IsInteractive()) return;
    auto hud = WorldButtons::instance();
    if (!hud || !hud->CameraCanvas || !input.IsTap()) return;
    Vector2 pixel = input.TapPixel();
    auto camera = CameraManager->GetUICamera();
    if (!camera || InputController::HasUI(pixel)) return;

    // The offset runs along the world's z, not the camera's own direction, so it counts on a UI
    // camera that looks along +z.
    Vector3 place = camera->ScreenToWorld({pixel.x, pixel.y, 0}) + Vector3(0, 0, ahead);
    if (auto tap = ParticleManager::Play(EffectId::InteractTap, place))
        tap->Object().SetLayerBelow(engine::Layers->Object(GameConst::UL_UI));
    // Stands outside the condition, so the tap is heard even when no effect came back.
    SoundManager::PlaySFX(SFXNames::TAP_GLOBAL);
}
