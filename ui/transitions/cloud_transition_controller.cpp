/*
 * Covers the screen with clouds in the colours of the transition and parts them again. PlayIntro
 * opens the menu, colours it and plays the closing animation; PlayOutro finds the same menu
 * through initMenu, plays the opening and closes the menu. A reload closes it at any point.
 */
#include "ui/transitions/cloud_transition_controller.h"
#include "app/config/config_sections.h"
#include "app/config/game_config.h"
#include "core/constants/menus.h"
#include "core/events/global_event.h"
#include "engine/render/material.h"
#include "ui/menu_manager.h"

static const Register<CloudTransitionController> registered("CloudTransitionController");

void CloudTransitionController::Describe(Fields& fields) {
    BaseTransitionController::Describe(fields);
    ENGINE_FIELDS(ImageList, BackgroundSpriteRenderer);
}

Ref<CloudTransitionController> CloudTransitionController::initMenu() {
    return Open<CloudTransitionController>(GameConst::Menu_CloudTransitionMenu);
}

void CloudTransitionController::OnCreated() {
    // Stays registered as long as the object lives, and is taken back in OnDestroyed.
    GlobalEvent->ReloadEvent.Register(this, &CloudTransitionController::handleReload);
}

void CloudTransitionController::handleReload() { MenuManager->PopMenu(&Object()); }

void CloudTransitionController::OnDestroyed() {
    GlobalEvent->ReloadEvent.UnRegister(this, &CloudTransitionController::handleReload);
}

void CloudTransitionController::ApplyCloudColor(Color primary, Color secondary) {
    if (!BackgroundSpriteRenderer || !BackgroundSpriteRenderer->SharedMaterial()) return;
    // The colours go into a copy, since other renderers may share the original material and would
    // change with it. The background and the images all get this one copy, so they match.
    coloredMat = BackgroundSpriteRenderer->SharedMaterial()->Copy();
    coloredMat->SetColor("_ColorTop", primary);
    coloredMat->SetColor("_ColorBottom", secondary);
    BackgroundSpriteRenderer->SetSharedMaterial(coloredMat);
    for (auto& image : ImageList)
        if (image) image->SetSharedMaterial(coloredMat);
}

float CloudTransitionController::PlayIntro(Callback callback, float duration, std::optional<Color> primary,
                                           std::optional<Color> secondary) {
    auto view = initMenu();
    // With no view to animate, the callback doesn't wait for the duration, though the duration is
    // still answered.
    if (!view) {
        callback();
        return duration;
    }
    auto& ui = *GameConfig::instance().UI;
    // Each colour falls back by itself, so a caller can give one and leave the other to the
    // configuration.
    view->ApplyCloudColor(primary.value_or(ui.CloudTransitionColorPrimary),
                          secondary.value_or(ui.CloudTransitionColorSecondary));
    view->Play("CloudTransitionIntro", std::move(callback), duration);
    return duration;
}

float CloudTransitionController::PlayOutro(Callback callback, float duration) {
    if (auto view = initMenu())
        view->PlayAndClose("CloudTransitionOutro", std::move(callback), duration);
    else
        callback();
    return duration;
}
