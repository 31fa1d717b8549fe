/*
 * Keeps the manager that was created last as the shared instance, and answers a request for a
 * tutorial by moving the board's start on to its next state.
 */
#include "story/tutorial_manager.h"
#include "board/rules/board_model.h"
#include "board/view/board_startup_manager.h"
#include "core/log/log.h"
#include "engine/base/text.h"

static const Register<TutorialManager> registered("TutorialManager");
static constinit Global<Ref<TutorialManager>> current;

Ref<TutorialManager> TutorialManager::instance() { return *current; }
void TutorialManager::OnCreated() { *current = this; }

bool TutorialManager::IsHintTutorial(std::string_view name) {
    // Upper and lower case don't matter: "BoosterHint" counts as well.
    return engine::ToLower(name).find("hint") != std::string::npos;
}

void TutorialManager::PlayTutorial(std::string_view name, bool, bool) {
    Log::Debug(this, "There is nothing to show of the tutorial {0}", name);
    BoardStartupManager::AdvanceState();
}
