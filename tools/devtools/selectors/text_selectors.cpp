/*
 * Lists the languages and the stories of world entry 0, and acts on the one that is pressed. A
 * language is set as soon as the menu has been told to close, while a story is chained first and
 * starts with PushChain.
 */
#include "tools/devtools/selectors/text_selectors.h"
#include "app/config/world/world_config.h"
#include "core/text/script_localization.h"
#include "story/play_story.h"
#include "ui/steps/common_steps.h"

static const Register<LanguageSelectController> languages("LanguageSelectController");
static const Register<StorySelectController> stories("StorySelectController");

void LanguageSelectController::Fill() {
    Begin("Language Select");
    auto all = ScriptLocalization::Languages();
    if (!all.empty()) AddChapter();
    for (auto& language : all) AddEntry(language, [this](auto& name) { selectLanguage(name); });
    Resize();
    ClearPrefabs();
}
void LanguageSelectController::selectLanguage(const std::string& name) {
    CloseMenu();
    ScriptLocalization::SetCurrentLanguage(name);
}

void StorySelectController::Fill() {
    Begin("Story Select");
    for (auto& chapter : WorldConfig::GetWorldEntry(0).StoryConfigs) {
        AddChapter();
        // The head is added before this check, so that an unset chapter keeps its number and the
        // later ones don't move up.
        if (!chapter) continue;
        for (auto& story : chapter->Stories) AddEntry(story.Name, [this](auto& name) { playStory(name); });
    }
    Resize();
    ClearPrefabs();
}
void StorySelectController::playStory(const std::string& name) {
    CloseMenu();
    ChainStoryByName(name);
    GameManager->ActionFSM->PushChain();
}
