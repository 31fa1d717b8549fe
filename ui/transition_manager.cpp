/*
 * Runs one screen transition at a time through a fixed course: Begin stores its data and plays the
 * intro, OnCovered calls the first callback, End asks for the outro, and OnOpened clears the data
 * and calls the last callback. The controllers only play the views and report back through
 * OnCovered and OnOpened. End may come before the screen is covered, in which case the outro waits
 * for OnCovered. Controllers may call back at once, so the shared state can change or vanish
 * during any call to them.
 */
#include "ui/transition_manager.h"
#include "core/constants/menus.h"
#include "core/constants/sfx_names.h"
#include "core/log/log.h"
#include "services/sound_manager.h"
#include "ui/menu_manager.h"
#include "ui/transitions/cloud_transition_controller.h"
#include "ui/transitions/fade_to_color_transition_controller.h"
#include "ui/transitions/leaves_transition_controller.h"
#include "ui/transitions/logo_transition_controller.h"

static constinit Global<std::unique_ptr<TransitionManager::TransitionInfo>> current;

static void Call(const TransitionManager::Callback& callback) {
    if (callback) callback();
}

// Data may write the type as a number.
static void TellOfUnknown(TransitionType type) {
    // LOGO reaches the same default branch as unknown values, so it has to be left out of the
    // warning.
    if (type != TransitionType::LOGO)
        Log::Warning("TransitionManager", "Transition type not found, using Logo Transition instead.");
}

static const char* MenuOf(TransitionType type) {
    switch (type) {
    case TransitionType::FADE: return GameConst::Menu_FadeToColorTransitionMenu;
    case TransitionType::LEAVES: return GameConst::Menu_LeavesTransitionMenu;
    case TransitionType::CLOUD: return GameConst::Menu_CloudTransitionMenu;
    default: return GameConst::Menu_LogoTransitionMenu;
    }
}

const TransitionManager::TransitionInfo* TransitionManager::GetTransitionInfo() {
    auto& transition = *current;
    // A view that is gone ends the transition without its callbacks. hasView tells this apart from
    // a transition that has no view yet, as during PlayIntro.
    if (transition && transition->hasView && !transition->view) transition = nullptr;
    return transition.get();
}

void TransitionManager::Begin(TransitionType type, float duration, Callback callback, std::optional<Color> primary,
                              std::optional<Color> secondary) {
    if (HasTransition()) {
        Log::Warning("TransitionManager", "Transition begin called while transition already in progress.");
        return Call(callback);
    }
    constexpr Color black{0, 0, 0, 1};
    // Stored before the intro plays, because the controllers and OnCovered look for a running
    // transition.
    auto& transition = *current = std::make_unique<TransitionInfo>();
    transition->inCallback = std::move(callback);
    transition->type = type;
    transition->inDuration = duration;
    transition->colorPrimary = primary.value_or(black);
    transition->colorSecondary = secondary.value_or(black);
    PlayIntro();
    // Without a view the intro calls back at once, and a callback that calls End can finish the
    // whole transition before PlayIntro returns. It may even have begun another, so the view is
    // looked up by the type that is current now.
    if (!*current) return;
    (*current)->view = MenuManager->GetMenu(MenuOf((*current)->type));
    (*current)->hasView = bool((*current)->view);
}

void TransitionManager::PlayIntro() {
    auto& transition = **current;
    float duration = transition.inDuration;
    switch (transition.type) {
    case TransitionType::FADE:
        return FadeToColorTransitionController::PlayIntro(&OnCovered, transition.colorPrimary, duration);
    case TransitionType::LEAVES:
        SoundManager::PlaySFX(SFXNames::FOLIAGE_TRANSITION_CLOSE);
        LeavesTransitionController::PlayIntro(&OnCovered, duration);
        return;
    case TransitionType::CLOUD:
        CloudTransitionController::PlayIntro(&OnCovered, duration, transition.colorPrimary, transition.colorSecondary);
        return;
    default: TellOfUnknown(transition.type); LogoTransitionController::PlayIntro(&OnCovered, duration);
    }
}

void TransitionManager::OnCovered() {
    if (!HasTransition()) return;
    auto& transition = **current;
    transition.isCovered = true;
    // Who ends it only in the callback opens the screen there.
    bool wasEnding = transition.isEnding;
    // The callback is taken out before it runs, so it can't be called a second time.
    Call(std::exchange(transition.inCallback, {}));
    // Only an End from before the callback is served here. One made inside it finds isCovered set
    // and plays the outro itself, so a second outro must not follow. The callback may also have
    // lost the view along with its scene, hence the new check.
    if (wasEnding && HasTransition()) PlayOutro();
}

void TransitionManager::End(Callback callback, float duration) {
    if (!HasTransition()) {
        Log::Warning("TransitionManager", "Transition end called with no transition in progress.");
        return Call(callback);
    }
    auto& transition = **current;
    // A repeated End replaces the callback and the duration, but doesn't start a second outro.
    bool wasEnding = std::exchange(transition.isEnding, true);
    transition.outCallback = std::move(callback);
    transition.outDuration = duration;
    if (transition.isCovered && !wasEnding) PlayOutro();
}

void TransitionManager::PlayOutro() {
    auto& transition = **current;
    float duration = transition.outDuration;
    switch (transition.type) {
    case TransitionType::FADE:
        return FadeToColorTransitionController::PlayOutro(&OnOpened, transition.colorPrimary, duration);
    case TransitionType::LEAVES:
        SoundManager::PlaySFX(SFXNames::FOLIAGE_TRANSITION_OPEN);
        LeavesTransitionController::PlayOutro(&OnOpened, duration);
        return;
    case TransitionType::CLOUD: CloudTransitionController::PlayOutro(&OnOpened, duration); return;
    default: TellOfUnknown(transition.type); LogoTransitionController::PlayOutro(&OnOpened, duration);
    }
}

void TransitionManager::OnOpened() {
    // The state is emptied before the callback runs, so that the callback can begin the next
    // transition instead of being turned away.
    if (auto ended = std::exchange(*current, nullptr)) Call(ended->outCallback);
}
