#include "ui/novelty.h"
#include "app/game/game_manager.h"
#include "app/game/world_touch.h"
#include "engine/base/global.h"
#include "services/service_manager.h"
#include "ui/menu_manager.h"
#include "ui/transition_manager.h"
#include "ui/tutorials.h"

namespace {
struct Return {
    // Something has been told, or has come by itself.
    bool isFull = false;
    bool isOver = true;
    int quietFrames = 0;
};
constinit engine::Global<Return> current;

bool HasOpened() {
    auto& story = GameManager->StoryFSM;
    return MenuManager->HasModal() || Tutorials::HasTutorials() || (story && !story->IsEmpty());
}
bool IsQuiet() {
    return ServiceManager::WorldTouch().IsWorldIdle() && GameManager->HUDState() == HUDState::ALL &&
           !GameManager->IdleEventRequested() && !GameManager->IsReloadRequested();
}
// By their order, and each once.
bool TellNext() {
    for (int order = 0; order <= Novelty::Building; order++)
        for (auto* each = Novelty::first; each; each = each->next)
            if (each->order == order && each->tell()) return true;
    return false;
}
}

Novelty::Novelty(Order order, Tell tell) : order(order), tell(tell), next(first) { first = this; }

// Long after a return there is none, either: a new day only brings its present.
bool Novelty::HasRoom() { return !current->isOver && !current->isFull; }

void Novelty::BeginReturn() { *current = {.isOver = false}; }

void Novelty::Update() {
    // Whoever waits for a quiet world comes first.
    constexpr int untilOthersHaveCome = 3;
    // The leaves that open are a menu, too.
    if (current->isOver || TransitionManager::HasTransition()) return;
    current->isFull |= HasOpened();
    current->quietFrames = IsQuiet() ? current->quietFrames + 1 : 0;
    if (current->quietFrames < untilOthersHaveCome) return;
    current->isOver = true;
    if (!current->isFull) current->isFull = TellNext();
}
