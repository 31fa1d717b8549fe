#pragma once
#include "core/engine.h"
#include "core/records/rewards.h"
#include "engine/render/text/label.h"

class BaseEvent;
class RewardToolTip;

// The menu of a live event, with a clock, and a button that leads to the next level. It closes when its event ends.
class EventMenu : public Component {
public:
    void Describe(Fields& fields) override;
    void OnStart() override;
    void OnDestroyed() override;

    // From the world it goes on to the next level; around a level, or before a gift that waits, it only closes.
    void Play();
    virtual void Close();
    static bool LeadsToLevel(const Ref<BaseEvent>& event);

    // What a button says that plays, or only closes.
    static std::string PlayText(bool leadsToLevel);

    // The screen before a level or after it is open, from whose badges such menus open, too.
    static bool IsAroundLevel();

    // Drops what was still to come in the world. Around a level that would take away the level, or the way back.
    static void ClearActions();

    // A stage was pressed: shows for a moment what it pays. Its name ends in the number of the stage, from 0.
    void RewardPressed(const Ref<SceneObject>& stage);

    // The clock hides while there are more than 99 days.
    Ref<engine::Label> Timer;
    Ref<SceneObject> Clock;

    Ref<engine::Label> ButtonText;

    Ref<RewardToolTip> RewardToolTipClone;

protected:
    virtual Ref<BaseEvent> Event() const = 0;
    virtual OzmEvent<>& StatusChanged() const = 0;

    // The event is there: fill the menu.
    virtual void Fill() {}

private:
    void onTick();
    void handleEventChange();

    // When its window closes.
    std::int64_t _end = 0;
};
