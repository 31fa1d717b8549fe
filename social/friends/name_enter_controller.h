#pragma once
#include "core/engine.h"
#include <string_view>

namespace engine {
class Animator;
class Button;
class TextField;
}

// Asks for the player's name, or in a variant of the same popup for that of the baby animal. Whoever writes nothing keeps
// the old one, or gets one that the game thinks up. The first name can't be put off.
class NameEnterController : public Component {
public:
    // The template's field takes no more.
    static constexpr int MAX_LENGTH = 16;

    void Describe(Fields& fields) override;
    void OnStart() override { Init(); }
    void OnDestroyed() override;
    void Init();
    void SubmitPressed();
    void ClosePressed();
    void ShowWarning();

    // Without blanks and signs, foul words, and characters that few fonts have.
    static bool IsValidName(std::string_view text);
    static bool ContainsSurrogates(std::string_view text);

    Ref<engine::Animator> MainAnim;
    Ref<engine::TextField> NameEnterField;
    Ref<engine::Button> SubmitButton;
    Ref<SceneObject> CloseButton, WarningPanel;

private:
    void Filter(const std::string& text);
    void Save(const std::string& name);
    void Leave();
    bool IsNameSet() const;
    bool _isBabyNameEnter = false;

    // The name that was thought up last.
    std::string pregen;
};
