#pragma once
#include "core/engine.h"
#include "engine/ui/control.h"

// For developers: a button for each of the first entries of the audio catalogue. The buttons are copies of two
// templates in the scene, which it hides.
class AudioTestPanel : public Component {
public:
    Ref<engine::Button> MusicButton, SFXButton;
    void Describe(Fields& fields) override;
    void OnStart() override;
};
