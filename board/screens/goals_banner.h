#pragma once
#include "core/engine.h"

namespace engine {
class Image;
class Picture;
}

// Shows what the level asks for, before it begins. The level goes on when the banner is gone, whoever takes it away.
class GoalsBanner : public Component {
public:
    void Describe(Fields& fields) override;
    void OnStart() override;
    void OnDestroyed() override;

    // One goal: its picture, with the number on a label below it.
    Ref<engine::Image> GoalPrefab;

private:
    void AddGoal(const std::shared_ptr<engine::Picture>& picture, const std::string& text);
};
