/*
 * Repeats a tap that a cover has caught, once that cover is switched off: on the next cover, if
 * one lies there, or else on the button.
 */
#include "ui/kept_tap.h"
#include "engine/ui/control.h"

static const Register<KeptTap> registered("KeptTap");

void KeptTap::OnDisabled() {
    // The place is copied into the call, which then needs nothing of this object.
    if (auto place = std::exchange(_place, std::nullopt)) engine::After(Nobody, 0, [place] { TapAt(*place); });
}

void KeptTap::TapAt(Vector2 place) {
    auto touched = engine::Pointer->ElementsAt(place);
    if (touched.empty()) return;
    // The next one may cover the button already.
    if (auto next = touched.front()->Find<KeptTap>()) {
        next->_place = place;
    } else if (auto button = touched.front()->FindAbove<engine::Button>()) {
        if (button->Interactable()) button->Press();
    }
}
