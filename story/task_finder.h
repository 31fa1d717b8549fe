#pragma once
#include "core/engine.h"

// Shows and hides the places of tasks, by id, for scenes and timelines whose events call it.
class TaskFinder : public Component {
public:
    void Describe(Fields& fields) override;

    // In seconds. A delay counts for the next call only.
    void SetShowDelay(float delay) { _showDelay = delay; }
    void SetHideDelay(float delay) { _hideDelay = delay; }

    void ShowTaskObject(std::string taskId) { SwitchIn(_showDelay, std::move(taskId), true); }
    void HideTaskObject(std::string taskId) { SwitchIn(_hideDelay, std::move(taskId), false); }
    static void SetTaskActive(std::string_view taskId, bool active);

    // None, with a line in the log, when no place has that id. Hidden ones count.
    static Ref<SceneObject> GetTaskObject(std::string_view taskId);

private:
    void SwitchIn(float& delay, std::string taskId, bool active);
    float _showDelay = 0, _hideDelay = 0;
};
