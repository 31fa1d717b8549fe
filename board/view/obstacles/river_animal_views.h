#pragma once
#include "board/view/obstacles/large_obstacle_view.h"
#include "effects/effect_names.h"

class AssetLoader;
class EffectController;
class HippoCreature;
class HippoFrogCreature;

// A hippo in the water, with a frog on its back for each hit that it takes. It loads both as figures, which come when they
// are ready. Each hit sends a frog to the goals, and with the last one the animal sinks.
class HippoView : public LargeObstacleView {
public:
    void InitFromBlockModel(BlockModel& model) override;
    void Break(float delay) override;
    void OnDespawned() override;
    void OnDestroyed() override;
    void SetAlpha(float alpha) override;

    // By the way it faces: where it lies, and how it is turned.
    void setPos(float z);
    void setRotation();

    // None while they are loading.
    Ref<HippoCreature> MyCreature;
    const std::vector<Ref<HippoFrogCreature>>& Frogs() const { return _frogs; }

protected:
    // What differs between the animals.
    struct Kind {
        // In AnimalConfig.
        const char* AnimalName;

        // From its anchor to its own place when it looks down, and how far it is turned from its picture then.
        Vector2 Place;
        float Angle;

        EffectId Idle, Emerge, Underwater, Shake, Submerge;

        // Whether the effects are turned with the animal.
        bool TurnsEffects;

        // Of its effects, which are made for a hippo or for the animal itself.
        float EffectSize = 1;
    };
    virtual const Kind& MyKind() const;
    void ShowHit(int left) override;

private:
    using Effect = Ref<EffectController>;
    void ShowFlatPicture();
    void Load(std::string_view animal, void (HippoView::*loaded)(const Ref<SceneObject>&));
    void OnCreatureLoaded(const Ref<SceneObject>& object);
    void OnFrogLoaded(const Ref<SceneObject>& object);
    void Emerge(const Effect& underwater);
    void CheckAnimalsLoaded();
    void spawnFrogs();
    std::vector<Vector3> GetSpawnLocations() const;
    static Vector3 GetLilyPadDestination();
    void Submerge(float untilTheFrogsLanded);
    void WarpBoard() const;
    Effect CreateAnimalEffect(EffectId id, float z) const;
    Effect CreateUnderwaterEffect() const;
    void DestroyIdleEffect();

    std::vector<Ref<HippoFrogCreature>> _frogs;
    std::size_t _frogIndex = 0;
    Effect _idleEffect;
    double _initTime = 0;
    bool _initialized = false, _haveFrogsBeenSpawned = false, _isShaking = false;
};

class CrocView : public HippoView {
protected:
    const Kind& MyKind() const override;
};
class CrocMirrorView : public HippoView {
protected:
    const Kind& MyKind() const override;
};
class SmallSnakeView : public HippoView {
protected:
    const Kind& MyKind() const override;
};
class LargeSnakeView : public HippoView {
protected:
    const Kind& MyKind() const override;
};
