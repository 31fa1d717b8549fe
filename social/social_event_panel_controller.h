#pragma once
#include "core/engine.h"
#include <memory>

class ISocialEvent;
namespace engine {
class Image;
class Label;
class UIRect;
}

// The live events that run, and those that come next.
class SocialEventPanelController : public Component {
public:
    void Describe(Fields& fields) override;
    void OnEnabled() override { RefreshEvents(); }
    void RefreshEvents();

    Ref<engine::UIRect> ScrollView;

    // A row for an event, and one that says that more is to come.
    std::shared_ptr<Template> DefaultEventPrefab, ComingSoonPrefab;

private:
    float _eventHeight = 155;
};

// A row for one event: what it is, and how long it lasts or when it begins. A press leads to it.
class SocialEventItem : public Component {
public:
    void Describe(Fields& fields) override;
    void OnDestroyed() override;
    void Init(std::shared_ptr<ISocialEvent> event);
    void OnPress();

    Ref<engine::Label> TitleLabel, DescLabel, TimerLabel;
    Ref<SceneObject> Clock;
    Ref<engine::Image> BackgroundArt, RewardIcon;

private:
    void LoadText();
    void onTick();
    std::shared_ptr<ISocialEvent> _currentEvent;
};
