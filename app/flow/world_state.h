#pragma once
#include "core/flow/fsm.h"

// The player is in the world. It stays at the bottom of WorldFSM while a level is played above it. Entering it chains
// all that brings the world to the screen: for new players after a film, for others with what has come up meanwhile.
class StateWorld : public FSMBase {
public:
    // The story node that ends the first play.
    static constexpr auto OpeningStory = "P6-o-BBcp0ak7uY6tahOPQ";

    void OnEnter() override;
    void OnSuspend() override;
    void OnResume() override;
    void OnUpdate() override;
    void OnAlwaysUpdate() override;
    void OnExit() override;

private:
    void onWorldStateChanged();
    void onOpeningCutscene();
    void onPaused(bool paused);

    // Raises the event that was asked for, as soon as nothing happens in the world.
    static void CheckIdle();

    // Phones keep an app for weeks, and desktops a window. What belongs to a day comes there, too, once the world is quiet:
    // after a night, after a level, or at midnight.
    void CheckDay();

    // Starts the game anew, if that was asked for and the world is quiet.
    void CheckReload();

    // Gives the world back to a player whom nothing leads on, though the screen is covered or nothing can be pressed.
    void RescuePlayer();

    bool _fromTitleScreen = false, _hasEntered = false;

    // The last one that has brought what belongs to it.
    std::int64_t _day = 0;

    // Seconds in which nothing has happened.
    float _stuckTime = 0;
};
