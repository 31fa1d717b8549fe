#pragma once
#include "app/config/events/collection_config.h"
#include "core/engine.h"
#include "ui/steps/menu_steps.h"

class EffectController;

// Brings a nest to the object "GoalTypes" of a menu. In the named part of it lie pieces of the goal; without one it is
// empty.
void BringNest(const engine::Ref<engine::SceneObject>& menu, const CollectionGoal& goal, const char* pieces,
               std::function<void()> whenThere = {});

// A stage is done: some of its pieces lie in the nest.
class CollectionEventRewards1 : public Component {
public:
    void Describe(Fields& fields) override;
    void Init(const CollectionTier& tier);
    Ref<EffectController> Ripples;
};

// The animal says more about the nest. A few pieces of the stage that is done still lie in it.
class ActionNestTalk : public ActionMenu {
public:
    ActionNestTalk(std::string menuName, CollectionGoal goal)
        : ActionMenu(std::move(menuName), GameStateGroup::NONE), _goal(std::move(goal)) {}
    void OnEnter() override;

private:
    CollectionGoal _goal;
};

// Who has bought the offer at the end sees the nest brimming with the last pieces.
class ActionSuperSized : public ActionMenu {
public:
    ActionSuperSized();
    void OnEnter() override;

private:
    bool IsWanted() override;
};
