#pragma once
#include "tools/devtools/selectors/cheat_select_controller.h"

// Shows the game in any of its languages.
class LanguageSelectController : public CheatSelectController {
public:
    void Fill() override;

private:
    void selectLanguage(const std::string& name);
};

// Tells any story of the first world, each under its chapter.
class StorySelectController : public CheatSelectController {
public:
    void Fill() override;

private:
    void playStory(const std::string& name);
};
