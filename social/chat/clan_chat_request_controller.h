#pragma once
#include "core/engine.h"

namespace engine {
class Image;
class Label;
}

// Beside the wishes: when the gifts of the day are there again.
class ClanChatRequestController : public Component {
public:
    void Describe(Fields& fields) override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnTick();

    // The template has them.
    Ref<engine::Label> Label1, Label2, Label3;
    Ref<engine::Image> Icon1, Icon2, Icon3;

    Ref<engine::Label> RefillTimerLabel;
};
