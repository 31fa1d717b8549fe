/*
 * Shows, moves and hides the cursor of a visit, driven frame by frame from OnUpdate. The current
 * interaction state decides first whether a cursor is allowed; then the touch shows or hides the
 * container, the object moves to the finger, and one of two branches picks the sprite. Three
 * conditions are kept apart: whether the container is active, _spriteEnabled for the sprites, and
 * _locked for movement and sparkle.
 */
#include "animals/care/interact_cursor.h"
#include "animals/care/animal_interact_controller.h"
#include "core/util/objects.h"
#include "effects/particle_manager.h"
#include "engine/ui/ui_rect.h"
#include "services/input_controller.h"

using AnimalInteractManager::CURSOR_DELAY;
using CGUtil::SetActive;

static const Register<InteractCursor> registered("InteractCursor");

void InteractCursor::Describe(Fields& fields) {
    ENGINE_FIELDS(CursorContainer, PointSprite, BrushSprite, SpongeSprite, HandFTUE);
}

void InteractCursor::OnStart() {
    _sparkleEffect = ParticleManager::Play(EffectId::InteractSparkleWhite, Object().Position(), {}, -1, &Object());
    LockCursor();
    SetActive(HandFTUE, true);
}
void InteractCursor::OnEnabled() {
    DisableSprite();
    UnlockCursor();
}

// ---------------------------------------------------------------------- What it shows

void InteractCursor::SetMode(CursorMode mode) {
    if (std::exchange(_currentMode, mode) != mode) UpdateSprite();
}
void InteractCursor::LockCursor() {
    _locked = true;
    Sparkle(false);
}
void InteractCursor::UnlockCursor() {
    _locked = false;
    Sparkle(true);
}

// Compares with the activity of the effect's own object, so repeated calls don't start or stop it
// twice. As long as there is no effect, nothing happens.
void InteractCursor::Sparkle(bool sparkles) {
    if (!_sparkleEffect || _sparkleEffect->Object().Active() == sparkles) return;
    SetActive(_sparkleEffect, sparkles);
    if (sparkles)
        _sparkleEffect->PlayEffect();
    else
        _sparkleEffect->StopEffect();
}

void InteractCursor::EnableSprite() {
    _spriteEnabled = true;
    Sparkle(true);
    UpdateSprite();
}
void InteractCursor::DisableSprite() {
    _spriteEnabled = false;
    for (auto& sprite : {PointSprite, BrushSprite, SpongeSprite}) SetActive(sprite, false);
    Sparkle(false);
}
// While the sprites are hidden, a new mode is just remembered in _currentMode; EnableSprite comes
// back here and shows it.
void InteractCursor::UpdateSprite() {
    if (!_spriteEnabled) return;
    SetActive(PointSprite, _currentMode == CursorMode::point);
    SetActive(BrushSprite, _currentMode == CursorMode::brush);
    SetActive(SpongeSprite, _currentMode == CursorMode::sponge);
}

// ---------------------------------------------------------------------- Where it is

void InteractCursor::OnUpdate() {
    using enum AnimalInteractManager::InteractStateType;
    auto controller = AnimalInteractController::instance();
    auto state = controller ? controller->InteractionState() : nullptr;
    if (!state || !state->CanPerformAction(AnimalInteractManager::InteractActionType::UpdateCursor)) {
        if (_spriteEnabled) DisableSprite();
        return;
    }
    // The order counts: Follow ignores a hidden container, so it has to be shown first for an
    // unlocked cursor to reach the finger in the frame of the tap.
    ShowContainer();
    Follow();
    if (state->State == Scrubbing || state->State == Rinsing)
        UpdateWhileWashing();
    else
        UpdateElsewhere();
}

void InteractCursor::ShowContainer() {
    auto& input = *InputController::Now;
    bool isShown = CursorContainer && CursorContainer->Active();
    bool comes = input.TapDown && !input.TouchingUI && !isShown, goes = !comes && input.TapUp && isShown;
    if (!comes && !goes) return;
    // A new touch begins without a sprite, which lets UpdateElsewhere wait for CURSOR_DELAY before
    // it shows one.
    DisableSprite();
    SetActive(CursorContainer, comes);
    SetActive(HandFTUE, false);
}

// A little above the finger, which would hide it.
void InteractCursor::Follow() {
    constexpr float above = 10;
    auto input = InputController::instance();
    if (!input || _locked || !CursorContainer || !CursorContainer->Active() || !InputController::Now->Touching) return;
    if (auto place = AnimalInteractUtil::CanvasPlaceOf(input->GetTouchPosition(false), {0, above}))
        Object().SetPosition(*place);
}

// The sponge stays where the last touch has ended.
void InteractCursor::UpdateWhileWashing() {
    SetMode(CursorMode::sponge);
    // If the finger was lifted in this frame, ShowContainer has just hidden everything, so
    // container and sprite are turned on again. EnableSprite also starts the sparkle, which is why
    // the lock comes after it.
    SetActive(CursorContainer, true);
    if (!_spriteEnabled) EnableSprite();
    if (InputController::Now->TapUp) {
        LockCursor();
    } else if (InputController::Now->TapDown) {
        UnlockCursor();
        // The container stays active between touches here, so ShowContainer doesn't take this tap
        // for a new one and leaves the hand alone.
        SetActive(HandFTUE, false);
    }
}

void InteractCursor::UpdateElsewhere() {
    auto& input = *InputController::Now;
    SetMode(CursorMode::point);
    if (_locked) UnlockCursor();
    if (input.Touching && input.TouchTime >= CURSOR_DELAY && !_spriteEnabled) {
        EnableSprite();
        SetActive(HandFTUE, false);
    }
    // The counterpart of the hold above: a touch released before CURSOR_DELAY gets a burst at the
    // cursor's place instead of a sprite.
    if (input.TapUp && !input.TouchingUI && input.TouchTime < CURSOR_DELAY) {
        auto tap = ParticleManager::Play(EffectId::InteractTap, Object().Position());
        if (tap) tap->Object().SetLayerBelow(Object().Layer());
    }
}
