#include "ui/transition_manager.h"
#include "core/constants/menus.h"
#include "core/constants/sfx_names.h"
#include "core/log/log.h"
#include "services/sound_manager.h"
#include "ui/menu_manager.h"
#include "ui/transitions/fade_to_color_transition_controller.h"
#include "ui/transitions/leaves_transition_controller.h"

static constinit Global<std::unique_ptr<TransitionManager::TransitionInfo>> current;

static void Call(const TransitionManager::Callback& callback) {
    if (callback) callback();
}

// Logo and clouds have no view of their own, so the leaves cover for them.
static bool IsFade(TransitionType type) { return type == TransitionType::FADE; }

const TransitionManager::TransitionInfo* TransitionManager::GetTransitionInfo() {
    auto& transition = *current;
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
    auto& transition = *current = std::make_unique<TransitionInfo>();
    transition->inCallback = std::move(callback);
    transition->type = type;
    transition->inDuration = duration;
    transition->colorPrimary = primary.value_or(black);
    transition->colorSecondary = secondary.value_or(black);
    if (IsFade(type)) {
        FadeToColorTransitionController::PlayIntro(&OnCovered, transition->colorPrimary, duration);
    } else {
        SoundManager::PlaySFX(SFXNames::FOLIAGE_TRANSITION_CLOSE);
        LeavesTransitionController::PlayIntro(&OnCovered, duration);
    }
    if (!*current) return;
    (*current)->view = MenuManager->GetMenu(IsFade(type) ? GameConst::Menu_FadeToColorTransitionMenu
                                                         : GameConst::Menu_LeavesTransitionMenu);
    (*current)->hasView = bool((*current)->view);
}

void TransitionManager::OnCovered() {
    if (!HasTransition()) return;
    (*current)->isCovered = true;
    Call(std::exchange((*current)->inCallback, {}));
    if (HasTransition() && (*current)->isEnding) PlayOutro();
}

void TransitionManager::End(Callback callback, float duration) {
    if (!HasTransition()) {
        Log::Warning("TransitionManager", "Transition end called with no transition in progress.");
        return Call(callback);
    }
    auto& transition = **current;
    bool wasEnding = std::exchange(transition.isEnding, true);
    transition.outCallback = std::move(callback);
    transition.outDuration = duration;
    if (transition.isCovered && !wasEnding) PlayOutro();
}

void TransitionManager::PlayOutro() {
    auto& transition = **current;
    if (IsFade(transition.type))
        return FadeToColorTransitionController::PlayOutro(&OnOpened, transition.colorPrimary, transition.outDuration);
    SoundManager::PlaySFX(SFXNames::FOLIAGE_TRANSITION_OPEN);
    LeavesTransitionController::PlayOutro(&OnOpened, transition.outDuration);
}

void TransitionManager::OnOpened() {
    if (auto ended = std::exchange(*current, nullptr)) Call(ended->outCallback);
}
