#pragma once
#include "events/base_event_badge.h"
#include "events/progression/progression_event.h"

// How far the player is to the next stage.
class ProgressionEventPregameBadge : public BaseEventBadge {
protected:
    Ref<BaseEvent> FindEvent() const override { return ProgressionEvent::instance(); }
    OzmEvent<>& StatusChanged() const override;
    void setProgress() override;
};
