#pragma once
#include "core/engine.h"

namespace engine {
class Label;
}

// Welcomes the player to a clan, and leads to its chat.
class PackJoinedMenuController : public Component {
public:
    void Describe(Fields& fields) override;
    void Init(const std::string& name);
    void ChatPressed();
    void Close();
    Ref<engine::Label> PackLabel;
};
