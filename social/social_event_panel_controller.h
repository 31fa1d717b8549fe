#pragma once
#include "core/engine.h"
#include <memory>
#include <string>
#include <vector>

class ISocialEvent;
namespace engine {
class Image;
class Label;
class Picture;
class UIRect;
}

// The live events that run, and those that come next.
class SocialEventPanelController : public Component {
public:
    void Describe(Fields& fields) override;
    void OnEnabled() override;
    void OnDisabled() override;
    void RefreshEvents();

    Ref<engine::UIRect> ScrollView;

    // A row for an event, one for an event that begins later, and the line above those.
    std::shared_ptr<Template> DefaultEventPrefab, UpcomingEventPrefab, ComingSoonPrefab;

    // Shown while there are no events.
    Ref<SceneObject> NoEventsPanel;

private:
    void onTick();
    float _eventHeight = 155;

    // The names of those that it shows.
    std::vector<std::string> _shown;
};

// How a list shows a kind of event.
struct EventLook {
    // Known by the term of its title, or by a word in the name that the server gives it.
    std::string Title, Word;

    // The term of a line about it.
    std::string Text;

    std::shared_ptr<engine::Picture> Icon;

    // Lies behind the picture.
    Color Ground{1, 1, 1, 1};

    void Describe(Fields& fields);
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

    std::vector<EventLook> Looks;

private:
    void LoadText();
    void onTick();
    std::shared_ptr<ISocialEvent> _currentEvent;
};
