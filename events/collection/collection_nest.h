#pragma once
#include "app/config/events/collection_config.h"
#include "core/engine.h"
#include "ui/steps/menu_steps.h"

class EffectController;

// A stage is done: some of its pieces lie in the nest.
class CollectionEventRewards1 : public Component {
public:
    void Describe(Fields& fields) override;
    void Init(const CollectionTier& tier);
    Ref<EffectController> Ripples;
};

// Who has bought the offer at the end sees the nest brimming with the last pieces.
class ActionSuperSized : public ActionMenu {
public:
    ActionSuperSized();
    void OnEnter() override;

private:
    bool IsWanted() override;
};
