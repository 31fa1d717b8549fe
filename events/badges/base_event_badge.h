#pragma once
#include "core/engine.h"
#include "engine/render/text/label.h"
#include "engine/ui/image.h"
#include "events/base_event.h"

class BaseMeter;

// The badge of a live event with a schedule, in the world or beside a level. It shows itself while the event runs, and
// opens its menu. A badge of a kind says which event that is, and what its meter shows.
class BaseEventBadge : public Component {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnEnabled() override { setProgress(); }
    void OnDestroyed() override { unregisterForEvents(); }

    // Its button.
    virtual void OnTap();

    Ref<engine::Image> Icon;

    // May be missing. The clock around it hides while there are more than 99 days.
    Ref<engine::Label> TimeLeftLabel;
    Ref<SceneObject> Clock;

    Ref<BaseMeter> Meter;

    // After a level: first shows how it stood, then what the win has added. It takes no taps.
    bool AnimateBar = false;

protected:
    virtual Ref<BaseEvent> FindEvent() const = 0;

    // The notice that this kind of event raises, also for a badge that is older than the event.
    virtual OzmEvent<>& StatusChanged() const = 0;

    virtual void setProgress() {}
    virtual void setTimeLeft();
    virtual void handleEventChanged();
    virtual void registerForEvents();
    virtual void unregisterForEvents();
    virtual void onTick();

    Ref<BaseEvent> _event;
};
