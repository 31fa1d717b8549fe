/*
 * Supplies a level's badge with the out-of-levels event and its notice, and limits the countdown
 * to an extended event. IsExtended decides both whether the timer's parent shows and whether the
 * label gets a new time.
 */
#include "core/events/global_event.h"
#include "core/util/objects.h"
#include "core/util/time.h"
#include "events/badges/base_event_badge.h"
#include "events/out_of_levels_event.h"

namespace {

// Beside a level. It has a clock only on a day that was added.
class OutOfLevelsEventBadge : public BaseEventBadge {
public:
    void Describe(Fields& fields) override {
        BaseEventBadge::Describe(fields);
        ENGINE_FIELDS(ExtendedTimerParent);
    }
    Ref<SceneObject> ExtendedTimerParent;

protected:
    Ref<BaseEvent> FindEvent() const override { return OutOfLevelsEvent::instance(); }
    OzmEvent<>& StatusChanged() const override { return GlobalEvent->OutOfLevelsEventChanged; }
    bool IsExtended() const {
        auto event = OutOfLevelsEvent::instance();
        // An extension counts only while the event is active; without an event the answer is
        // false.
        return event && event->IsActive() && event->GetEventExtended();
    }
    void handleEventChanged() override {
        BaseEventBadge::handleEventChanged();
        CGUtil::SetActive(ExtendedTimerParent, IsExtended());
    }
    void setTimeLeft() override {
        // Takes the place of the base's version, which isn't called. When the event isn't extended
        // the label is left untouched.
        if (IsExtended() && TimeLeftLabel) TimeLeftLabel->SetText(CGUtil::GetTimerString(double(_event->TimeLeft())));
    }
};
const Register<OutOfLevelsEventBadge> badge("OutOfLevelsEventBadge");
}
