#pragma once
#include "ui/steps/common_steps.h"
#include "ui/steps/menu_steps.h"

class CurrentLevel;
class PregameMenuController;

// From the world into a level and back.

// A level is played. It waits for GameManager->CurrentLevel, and ends when it is asked to.
class StateBoard : public FSMBase {
public:
    StateBoard();
    void OnUpdate() override;
    void RequestExit() override;
    void OnExit() override;

private:
    bool _waitingToEnter = true;
};

// Enters the next level, or shows first what the player can bring along.
class ActionStartLatestLevel : public FSMBase {
public:
    explicit ActionStartLatestLevel(bool skipPregame) : _skipPregamePopup(skipPregame) {}
    void OnEnter() override;

private:
    bool _skipPregamePopup;
};

// Shows what can be taken along into a level, after all that is chained already.
class ActionPreGame : public FSMBase {
public:
    explicit ActionPreGame(int levelToPlay) : _levelToPlay(levelToPlay) {}
    void OnEnter() override;

private:
    int _levelToPlay;
};

// The screen before a level. Who closes it is back in the world; who plays leaves it to StateBoard.
class ActionPreGameMenu : public ActionMenu {
public:
    explicit ActionPreGameMenu(std::shared_ptr<CurrentLevel> level);
    void OnEnter() override;
    void OnExit() override;

private:
    void playPressed() { _playPressed = true; }
    std::shared_ptr<CurrentLevel> _level;
    bool _playPressed = false;
    engine::Ref<PregameMenuController> _controller;
};

// Makes the board as soon as the old one has gone.
class ActionLoadBoardLevel : public FSMBase {
public:
    ActionLoadBoardLevel();
    explicit ActionLoadBoardLevel(std::shared_ptr<CurrentLevel> level) : _currentLevel(std::move(level)) {}

    // So many levels after the current one.
    explicit ActionLoadBoardLevel(int levelOffset);

    void OnUpdate() override;

private:
    std::shared_ptr<CurrentLevel> _currentLevel;
    int _levelOffset = 0;
};

class ActionExitBoardMode : public FSMBase {
public:
    void OnEnter() override;
    void OnUpdate() override;
};

class ActionHideBoardForPostGame : public FSMBase {
public:
    void OnEnter() override;
};

// What a won level has brought: that of the moment in which the step is made.
class ActionPostGameMenu : public ActionMenu {
public:
    ActionPostGameMenu();
    void OnEnter() override;

private:
    std::shared_ptr<CurrentLevel> _curLevel;

    // The pictures of the screen, which is whole at once.
    std::shared_ptr<engine::Pending> _drawn;
};

// Offers a lost level again.
class ActionRetryPregameMenu : public ActionMenu {
public:
    ActionRetryPregameMenu();
    void OnEnter() override;
};

class ActionNotify : public FSMBase {
public:
    void OnEnter() override;
};

// A place beside the world that has nothing of its own.
class StateSafari : public FSMBase {};

// Moments of the flow that have nothing of their own, either.
struct ActionIntroExitSafari : FSMBase {
    void OnEnter() override { ExitState(); }
};
struct ActionPostTutorialCheck : FSMBase {
    void OnEnter() override { ExitState(); }
};
struct ActionAnimalThink : FSMBase {
    ActionAnimalThink(std::string /*animalName*/, std::string /*topic*/) {}
    void OnEnter() override { ExitState(); }
};
