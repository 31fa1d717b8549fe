#pragma once
#include "core/events/event.h"
#include "engine/scene/component.h"

// A cutscene: the timeline on its object. While one is in the scene, the steps of stories are not skipped one by one;
// the cutscene is skipped as a whole.
class CutsceneManager : public engine::Component {
public:
    // The one that is there, or none.
    static engine::Ref<CutsceneManager> instance();
    static bool IsActive() { return bool(instance()); }

    // Its last moment comes next.
    void SkipCutscene();

    void OnCreated() override;
    void OnUpdate() override;
    void OnDestroyed() override;

    // The timeline has come to its end.
    OzmEvent<> CompletedEvent;

private:
    bool _hasPlayed = false;
};
