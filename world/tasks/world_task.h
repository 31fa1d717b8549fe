#pragma once
#include "world/stream_loader.h"

// A place in the world that the player mends. The task node of the story with the same id is what it costs, and what is
// told of it.
class WorldTask : public StreamObject {
public:
    std::string TaskId;
    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnDestroyed() override;

    // Also known by the id of the task.
    std::vector<StreamLocator> GetLocators() const override;
};

// One for which the player picks one of several forms.
class ChoiceTask : public WorldTask {};
