#pragma once
#include "core/engine.h"

namespace engine {
class Animator;
class Label;
}

// A text, in which #PLAYER and #BABY become the names that the player has given, in green.
class GenericInfoPopup : public Component {
public:
    void Describe(Fields& fields) override;

    // A tap anywhere closes it, if that is wanted.
    void Init(std::string text, bool tapToClose, bool dimScreen);

    void Close();

    Ref<engine::Animator> MainAnim;
    Ref<engine::Label> Text;
    Ref<SceneObject> Dim, Tap;
};
