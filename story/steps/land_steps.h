#pragma once
#include "core/flow/fsm.h"
#include <string>

// Steps that change the land itself: its fog, its weather and its great tree.

// The fog over a chapter's land lifts.
class ActionClearFog : public FSMBase {
public:
    explicit ActionClearFog(int chapter) : _chapter(chapter) {}
    void OnEnter() override;

private:
    int _chapter;
};

// "create" brings weather over a tile, "destroy" takes it away after a while. Anything else does nothing.
class ActionStoryWeatherEffect : public FSMBase {
public:
    ActionStoryWeatherEffect(std::string tile, std::string action, std::string type, float delay)
        : _duration(delay), _action(std::move(action)), _type(std::move(type)), _tile(std::move(tile)) {}
    void OnEnter() override;

private:
    float _duration;
    std::string _action, _type, _tile;
};

// How far the great tree has healed.
class ActionUpdateTreeOfLife : public FSMBase {
public:
    explicit ActionUpdateTreeOfLife(int progress) : _progress(progress) {}
    void OnEnter() override;

private:
    int _progress;
};
