#pragma once
#include "core/engine.h"
#include "effects/effect_catalogue.h"

class AnimalBase;
class EffectController;
namespace engine {
class Material;
}

// Shows whether an animal is clean. On a dirty one mud sticks to all parts that name a place in the picture of mud, with
// the values PlaceX and PlaceY of their sprites.
class AnimalDirtyController : public Component {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnEnabled() override;
    void OnDestroyed() override;

    // Once the animal has its data: as the player has left it.
    void Init();

    // Figures in menus and portraits are clean.
    void SetUIAnimal();

    // Shows it once more. With animation, mud is washed off in so many seconds.
    void UpdateCleanState(bool anim, float animDuration);

    // The bone below which all parts lie that can get dirty.
    Ref<SceneObject> MeshRenderer;

    // What crumbles off it, and what lies around its feet. Empty ones are those of all animals.
    EffectData BodyEffect, GroundEffect;

private:
    void OnAnimalClean(std::string animalId, bool anim, float animDuration);
    void OnAnimalDirty(std::string animalId);
    bool IsOwn(const std::string& animalId) const;
    void MakeDirty();
    void MakeClean(bool anim, float animTime);
    void CleanMaterials();
    void ShowDirt(float strength);
    std::shared_ptr<engine::Material> DirtyTwinOf(const std::shared_ptr<engine::Material>& material);
    Ref<EffectController> CreateEffect(EffectData& effect, EffectId usual, std::string_view bone);
    void EndEffect(Ref<EffectController>& effect);

    Ref<AnimalBase> _animalBase;
    Ref<EffectController> _mainDirtyEffect, _groundDirtyEffect;

    // What parts were drawn with, and what they are drawn with now. Parts with one material share its twin.
    struct Twin {
        std::shared_ptr<engine::Material> Clean, Dirty;
    };
    std::vector<Twin> _twins;

    // Washing goes on when somebody else ends the tweens of the animal, to let it walk.
    Tween _washing;
    engine::Owner _washer;

    // Until its data tell.
    bool _isClean = true;
};
