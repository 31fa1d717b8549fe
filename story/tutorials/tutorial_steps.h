#pragma once
#include "core/flow/fsm.h"
#include <string>

// Steps around tutorials. Where a panel can't be shown, nobody waits for it.

// Follows a tutorial through all of its panels, or only to the end of the first one.
class ActionPlayTutorial : public FSMBase {
public:
    ActionPlayTutorial(std::string tutorialName, bool exitOnFirstDone)
        : _tutorialName(std::move(tutorialName)), _exitOnDone(exitOnFirstDone) {}
    void OnEnter() override;
    void OnUpdate() override;
    void OnExit() override;

private:
    void tutorialDismissed(const std::string& menu);
    std::string _tutorialName;
    bool _exitOnDone;
};

// Waits until the player has been through a tutorial.
class ActionWaitFTUE : public FSMBase {
public:
    explicit ActionWaitFTUE(std::string ftueName) : _ftueName(std::move(ftueName)) {}
    void OnEnter() override;
    void OnExit() override;

private:
    void OnCompleted(const std::string& name);
    std::string _ftueName;
};

// Explains the friends in the journal, once the story has come to them.
class ActionFriendsFTUE : public FSMBase {
public:
    void OnEnter() override;
};

// Draws the eye to a button around the world, such as "MapPlayButton".
class ActionHighlightStatusMenu : public FSMBase {
public:
    explicit ActionHighlightStatusMenu(std::string item) : _item(std::move(item)) {}
    void OnEnter() override;

private:
    std::string _item;
};

// A talk in tutorial panels is over.
class ActionEndDialog : public FSMBase {
public:
    void OnEnter() override;
};

// The camera goes with an animal, and the player learns how.
class ActionFollowAnimalTutorial : public FSMBase {
public:
    void OnEnter() override;
};
