#pragma once
#include "engine/ui/control.h"

namespace engine {

class ToggleGroup;

// Is on or off, and changes with every click.
class Toggle : public Control {
public:
    void Describe(Fields& fields) override;
    bool On() const { return _on; }
    void Set(bool on); // in a group, the others follow
    void SetSilently(bool on);
    Ref<SceneObject> Mark; // shown while it is on
    Ref<ToggleGroup> Group;
    std::vector<Binding> Change; // given the new state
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
    std::vector<Ref<Toggle>> Toggles() const; // the earliest made first
    void OnStart() override;
    void Settle(); // where none or several are on
};
}
