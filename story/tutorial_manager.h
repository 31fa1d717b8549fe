#pragma once
#include "core/engine.h"
#include <string_view>

class BoardModel;

// Plays tutorials over the game. There are no panels to show yet, so whoever waits for a tutorial goes on at once.
class TutorialManager : public Component {
public:
    static Ref<TutorialManager> instance();
    void OnCreated() override;

    // The board of the level in play.
    Ref<BoardModel> MyBoardModel;

    // A level that is about to begin goes on when the tutorial has ended.
    void PlayTutorial(std::string_view name, bool isSkippable, bool fadesIn);

    // Ends what is on the screen.
    void RemoveCurrentTutorial() {}

    // Such a one lets the level go on.
    static bool IsHintTutorial(std::string_view name);

    static bool IsPlayingTutorial() { return false; }
    static bool IsPlayingMeterFilledTutorial() { return IsPlayingTutorial(); }
};
