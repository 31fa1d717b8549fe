#pragma once
#include "core/engine.h"
#include "engine/ui/pointer.h"

// On what covers buttons that can still be seen, for a moment in which they can't be used. A tap on one of them isn't lost:
// it counts as soon as nothing covers the button any more. Whoever shows something meanwhile can ask whether the player
// waits.
class KeptTap : public Component, public engine::PointerListener {
public:
    bool IsKept() const { return _place.has_value(); }

    bool TakesClicks() const override { return true; }
    void OnPointerClick(const engine::PointerEvent& tap) override { _place = tap.position; }
    void OnDisabled() override;

private:
    static void TapAt(Vector2 place);
    std::optional<Vector2> _place;
};
