/*
 * Plays the opening clip of a gift box, adds particles to its opening and its leaving, and finally
 * removes it. An event in the clip reaches SafariGiftBoxAnimEventHandler, which passes it on to
 * the controller's CreateOpenBoxEffect. HideBox ends by destroying the controller's own object, so
 * it has to be the last call.
 */
#include "animals/collection/safari_gift_box_controller.h"
#include "core/util/objects.h"
#include "effects/particle_manager.h"
#include "engine/animation/clip_player.h"

static const Register<SafariGiftBoxController> box("SafariGiftBoxController");
static const Register<SafariGiftBoxAnimEventHandler> handler("SafariGiftBoxAnimEventHandler");

void SafariGiftBoxController::Describe(Fields& fields) {
    ENGINE_FIELDS(GiftBoxAnimatioon);
    fields("OpenBox", &SafariGiftBoxController::OpenBox);
    fields("Idle", &SafariGiftBoxController::Idle);
    fields("HideBox", &SafariGiftBoxController::HideBox);
}
void SafariGiftBoxController::OnDestroyed() {
    // HideBox puts its tweens on the model's object, so they are cancelled under that object.
    if (GiftBoxAnimatioon) engine::CancelTweens(&GiftBoxAnimatioon->Object());
}

// The closed box holds the first picture of its opening.
void SafariGiftBoxController::Play(float speed) {
    constexpr auto opening = "Open_Box";
    if (!GiftBoxAnimatioon || !GiftBoxAnimatioon->Has(opening)) return;
    GiftBoxAnimatioon->Speed = speed;
    GiftBoxAnimatioon->Play(opening);
}

void SafariGiftBoxController::CreateOpenBoxEffect() {
    if (!GiftBoxAnimatioon) return;
    auto effect = ParticleManager::Play(EffectId::SafariGiftBoxRevealEffect, {});
    if (!effect) return;
    // As a child of the model, the burst moves and scales with it. The local values come after
    // SetParent because they count from the new parent.
    effect->Object().SetParent(&GiftBoxAnimatioon->Object());
    effect->Object().SetLocalPosition({});
    effect->Object().SetLocalScale(1);
}

void SafariGiftBoxController::HideBox() {
    constexpr float seconds = 0.7f, rest = 0.5f;
    if (!GiftBoxAnimatioon) return;
    auto* model = &GiftBoxAnimatioon->Object();
    // This effect does not become a child of the model, which is about to shrink to 0. It copies
    // the model's world scale once instead.
    if (auto effect = ParticleManager::Play(EffectId::SafariGiftBoxHideEffect, model->Position()))
        effect->Object().SetLocalScale(model->WorldScale());
    engine::TurnAround(model, {0, 1, 0}, 180, seconds);
    engine::Scale(model, 0, seconds).With(Ease::InBack).Then(this, [this] {
        // With 0.7 s of shrinking and 0.5 s of rest, the object goes 1.2 s after the call.
        After(rest, [this] { engine::Destroy(&Object()); });
    });
}

void SafariGiftBoxAnimEventHandler::Describe(Fields& fields) {
    ENGINE_FIELDS(Controller);
    fields("CreateOpenBoxEffect", &SafariGiftBoxAnimEventHandler::CreateOpenBoxEffect);
}
void SafariGiftBoxAnimEventHandler::CreateOpenBoxEffect() {
    if (Controller) Controller->CreateOpenBoxEffect();
}
