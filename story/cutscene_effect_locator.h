#pragma once
#include "core/engine.h"
#include "effects/effect_catalogue.h"

class EffectController;

// A place for an effect, which a clip of a cutscene plays, stops and destroys.
class CutsceneEffectLocator : public Component {
public:
    EffectData Effect;
    bool ParentToLocator = false;

    // Added to the locator's place, and to the effect's own size.
    Vector3 PositionOffset, ScaleOffset;

    void Play();
    void Stop();
    void Destroy();

    void Describe(Fields& fields) override;
    void OnDestroyed() override { Destroy(); }

private:
    void Spawn();
    Ref<EffectController> _effect;
    bool _isPlaying = false;
};
