#pragma once
#include "core/engine.h"
#include "effects/effect_controller.h"
#include "engine/base/enum.h"

// What lies under the player's finger in a visit: the sponge while he washes, elsewhere a hand that points, once the
// finger stays for a moment. It sparkles. Short taps leave a small burst.
class InteractCursor : public Component {
public:
    ENGINE_INNER_ENUM(CursorMode, point, brush, sponge)

    // Where it waits, out of everybody's view.
    static constexpr Vector3 PARKED{3.5f, 199, 0};

    void Describe(Fields& fields) override;
    void OnStart() override;
    void OnEnabled() override;
    void OnUpdate() override;

    void SetMode(CursorMode mode);

    // Locked, it stays where it is and doesn't sparkle.
    void LockCursor();
    void UnlockCursor();

    // Holds the pictures, of which one shows.
    Ref<SceneObject> CursorContainer, PointSprite, BrushSprite, SpongeSprite;

    Ref<SceneObject> HandFTUE;

private:
    void EnableSprite();
    void DisableSprite();
    void UpdateSprite();
    void Sparkle(bool sparkles);
    void ShowContainer();
    void Follow();
    void UpdateWhileWashing();
    void UpdateElsewhere();

    CursorMode _currentMode = CursorMode::point;
    bool _spriteEnabled = false, _locked = false;
    Ref<EffectController> _sparkleEffect;
};
