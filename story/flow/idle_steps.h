#pragma once
#include "core/flow/fsm.h"
#include "engine/scene/object.h"
#include <string>
#include <string_view>

// What comes up when players come back to the world.

// Chains the link that opened the app, and what the server offers. Once, however often the player gets the world back.
void TellNews();

// The lion greets them, once he is well.
class ActionWelcomeBack : public FSMBase {
public:
    void OnEnter() override;

private:
    void Greet();
    engine::Ref<engine::SceneObject> _lion;
};

// Follows the link or the notice that has opened the app.
class ActionHandleContextLink : public FSMBase {
public:
    void OnEnter() override;

    // The part of a link that means a place in the game, or an empty text.
    static std::string GetContext(std::string_view url);
};

// Starts the live events whose time has come.
class ActionInitEvents : public FSMBase {
public:
    void OnEnter() override;
};

// Counts the days in a row on which the game is played.
class ActionTrackConsecutiveDays : public FSMBase {
public:
    void OnEnter() override;
};

// Connects players again whose login to a social network has ended.
class ActionSocialCheck : public FSMBase {
public:
    void OnEnter() override;
};
