#pragma once
#include "core/flow/fsm.h"
#include "ui/foreground_manipulator.h"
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

// Draws the eye to a button around the world. With a silhouette all else is dark until a button is pressed. The journal
// and the play button have panels of their own, so for them the step ends at once.
class ActionHighlightStatusMenu : public FSMBase {
public:
    using Item = ForegroundManipulator::MoveableTutorialItem;
    explicit ActionHighlightStatusMenu(Item item, bool silhouette = true) : _item(item), _silhouette(silhouette) {}
    void OnEnter() override;
    void OnUpdate() override;

private:
    Item _item;
    bool _silhouette;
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
