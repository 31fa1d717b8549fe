#pragma once
#include "engine/ui/control.h"

namespace engine {

class ToggleGroup;

// Is on or off, and changes with every click.
class Toggle : public Control {
public:
    void Describe(Fields& fields) override;
    bool On() const { return _on; }

    // In a group, the others follow.
    void Set(bool on);
    void SetSilently(bool on);

    // Shown while it is on.
    Ref<SceneObject> Mark;

    Ref<ToggleGroup> Group;

    // Called with the new state.
    std::vector<Binding> Change;

    Handlers<bool> Changed;
    bool TakesClicks() const override { return true; }
    void OnPointerClick(const PointerEvent&) override;
    void OnEnabled() override;
    void OnStart() override;

private:
    void ShowTint(Color tint) override;
    void Turn(bool on, bool isSilent);
    bool _on = false;
    Tinted _tintedMark;
};

// Of its toggles one is on, hidden ones included. Turning one on turns the other off.
class ToggleGroup : public Component {
public:
    void Describe(Fields& fields) override;
    bool AllowNone = false;
    Ref<Toggle> Active() const;

    // The earliest made comes first.
    std::vector<Ref<Toggle>> Toggles() const;

    void OnStart() override;

    // Brings it into order when none or several are on.
    void Settle();
};
}
