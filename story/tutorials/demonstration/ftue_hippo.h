#pragma once
#include "board/view/creatures/river_animals.h"
#include "story/tutorials/demonstration/ftue_anim_clip.h"

class EffectController;
namespace engine {
class Sprite;
}

// The hippo of a demonstration: it comes up with two frogs on its back, and each hit lets one of them hop off. It stands
// on a piece whose units are as large as a cell of the real board.
class FTUEHippo : public Component, public IFTUEAnimListener {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnClipStarted(const FTUEAnimClip& clip) override;

    int NumFrogs = 6;
    std::shared_ptr<Template> IdleEffectPrefab, EmergeEffectPrefab, SubmergeEffectPrefab, ShakeEffectPrefab;

    // Until the hippo and all frogs are there, nothing happens.
    bool AreAssetsLoaded() const { return _areAssetsLoaded; }
    int NumShooedFrogs() const { return _numShooedFrogs; }

private:
    void OnHippoLoaded(const Ref<SceneObject>& hippo);
    void OnFrogLoaded(const Ref<SceneObject>& frog);
    void CheckAssetsLoaded();
    Ref<EffectController> MakeEffect(const std::shared_ptr<Template>& from);

    void Reveal();
    void SeatFrogs();
    void Hide(float duration);
    void TriggerFrogs(float duration);
    void ShooFrog(float duration);

    // The size of a unit of the demonstration, in the world.
    float Unit() const;

    Ref<HippoCreature> _hippoModel;
    std::vector<Ref<HippoFrogCreature>> _frogs;
    Ref<EffectController> _idleEffect, _emergeEffect, _submergeEffect, _shakeEffect;

    // What the piece shows until the hippo has come.
    std::vector<Ref<engine::Sprite>> _standIns;

    bool _areAssetsLoaded = false;
    int _numShooedFrogs = 0;
};
