#pragma once
#include "events/badges/event_badge_controller.h"

class BaseMeter;
namespace engine {
class Image;
}

// What the present stage of a collection wants, and how much of it is there.
class CollectionEventBadgeController : public EventBadgeController {
public:
    void Describe(Fields& fields) override;
    void OnEnabled() override;
    void OnDestroyed() override;
    ISocialEvent* Event() const override;

    Ref<engine::Image> GoalImage;
    Ref<BaseMeter> Meter;

protected:
    void registerForEvents() override;
};
