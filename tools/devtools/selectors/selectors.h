#pragma once
#include "animals/animal_visit.h"
#include "tools/devtools/selectors/cheat_select_controller.h"

// Plays any cutscene. Those in a folder "Chapter…" of content/Cutscenes have a chapter of their own.
class CutsceneSelectController : public CheatSelectController {
public:
    void Fill() override;

private:
    void playCutscene(const std::string& name);
};

// Begins any of the levels for players who have won all others. Each pool of them is a chapter.
class EocLevelSelectController : public CheatSelectController {
public:
    void Fill() override;

private:
    void playEoCLevel(const std::string& levelName);

    // The number behind a known prefix, or -1.
    int parseLevel(const std::string& levelName) const;
    std::vector<std::string> _prefixes;
};

// Visits any animal, for any reason.
class AnimalInteractSelectController : public CheatSelectController {
public:
    void Fill() override;

private:
    void loadInteractions(const std::string& animalName);
    void playInteraction(const std::string& kind);
    std::string _animalName = "Lion";
};
