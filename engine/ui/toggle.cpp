/*
 * Switches a mark on and off by click, and keeps the toggles of a group to one that is on. Set and
 * SetSilently both end in Turn, which also turns the others of the group off; the group itself
 * holds no list but searches its toggles anew each time. Settle repairs a group in which none or
 * several are on.
 */
#include "engine/ui/toggle.h"

namespace engine {

static const Register<Toggle> toggle("Toggle");
static const Register<ToggleGroup> toggleGroup("ToggleGroup");

void Toggle::Describe(Fields& fields) {
    Control::Describe(fields);
    fields("On", _on);
    ENGINE_FIELDS(Mark, Group, Change);
    fields("Set", &Toggle::Set);
}
void ToggleGroup::Describe(Fields& fields) { ENGINE_FIELDS(AllowNone); }

void Toggle::OnEnabled() {
    if (Mark) Mark->SetActive(_on);
}
void Toggle::OnStart() {
    // A toggle that joins a running group may bring a second one that is on, so the group is
    // settled again.
    if (Group) Group->Settle();
}
void Toggle::ShowTint(Color tint) {
    Control::ShowTint(tint);
    if (Mark) _tintedMark.Show(Mark->Find<Renderer>(), tint);
}
void Toggle::OnPointerClick(const PointerEvent&) {
    if (Interactable()) Set(!_on);
}
void Toggle::Set(bool on) { Turn(on, false); }
void Toggle::SetSilently(bool on) { Turn(on, true); }

void Toggle::Turn(bool on, bool isSilent) {
    if (_on == on) return;
    auto others = Group ? Group->Toggles() : std::vector<Ref<Toggle>>();
    std::erase_if(others, [this](auto& other) { return other == this || !other->_on; });
    // The last one that is on can't be turned off unless the group allows none.
    if (!on && Group && !Group->AllowNone && others.empty()) return;
    // This must come before the others are turned off: each of them looks for another one that is
    // on, and would refuse to go off without finding it.
    _on = on;
    if (Mark) Mark->SetActive(on);
    if (on)
        for (auto& other : others)
            if (other) other->Turn(false, isSilent);
    // A listener of the others may have turned it back.
    if (isSilent || _on != on) return;
    Raise(Change, on);
    Changed.Invoke(on);
}

std::vector<Ref<Toggle>> ToggleGroup::Toggles() const {
    auto toggles = FindComponents<Toggle>(Hidden::Include);
    std::erase_if(toggles, [this](auto& toggle) { return toggle->Group != this; });
    return toggles;
}

Ref<Toggle> ToggleGroup::Active() const {
    for (auto& toggle : Toggles())
        if (toggle->On()) return toggle;
    return {};
}

// What a template or a new list leaves open: the first that is on stays so, or the first of all is turned on.
void ToggleGroup::OnStart() { Settle(); }
void ToggleGroup::Settle() {
    auto toggles = Toggles();
    // The first that is on wins: with B and C on out of A, B and C, B stays and C goes off. These
    // changes go through Set, so listeners hear of them.
    auto active = Active();
    if (!active && !AllowNone && !toggles.empty()) return toggles[0]->Set(true);
    for (auto& toggle : toggles)
        if (toggle && toggle != active) toggle->Set(false);
}
}
