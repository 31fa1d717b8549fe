#pragma once
#include "ui/steps/common_steps.h"
#include "ui/steps/menu_steps.h"

// What a story shows around its scenes.

// A sentence on a black screen. The story goes on below it as soon as the screen is covered.
class ActionFullScreenText : public ActionMenu {
public:
    ActionFullScreenText(std::string locKey, float duration);
    void OnEnter() override;

private:
    std::string _locKey;
    float _duration;
};

// The dark bars above and below the picture.
class ActionLetterBox : public ActionSkippable {
public:
    explicit ActionLetterBox(bool active) : _active(active) {}
    void OnEnter() override;
    void OnSkipped(bool didEnter) override;

private:
    bool _active;
};

// The journal of tasks.
class ActionOpenGuide : public FSMBase {
public:
    void OnEnter() override;
};

class ActionFeatureUnlock : public FSMBase {
public:
    explicit ActionFeatureUnlock(std::string featureId) : _featureId(std::move(featureId)) {}
    void OnEnter() override;

private:
    std::string _featureId;
};
