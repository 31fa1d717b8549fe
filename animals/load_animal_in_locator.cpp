/*
 * Spawns an animal's low-detail template below this object and fits it to the screen. OnStart does
 * so for the animal named in the fields, and Init can be called at any time to bring another. The
 * rest happens in the spawn callback, so Animal is empty until AnimalLoadedEvent fires.
 */
#include "animals/load_animal_in_locator.h"
#include "animals/animal_base.h"
#include "app/config/animals/animal_config.h"
#include "core/util/objects.h"
#include "engine/animation/animator.h"
#include "services/assets/asset_loader.h"

static const Register<LoadAnimalInLocator> registered("LoadAnimalInLocator");

void LoadAnimalInLocator::Describe(Fields& fields) { ENGINE_FIELDS(AnimalName, Rotation, Scale, AnimName); }

void LoadAnimalInLocator::OnStart() {
    if (!AnimalName.empty()) Init(AnimalName, Rotation, Scale);
}
void LoadAnimalInLocator::OnDestroyed() {
    // The shrinking begun by HideAnimal may still be running.
    if (_animalObj) engine::CancelTweens(_animalObj);
}

void LoadAnimalInLocator::Init(std::string_view animalName, Vector3 rotation, float scale) {
    // The handle is kept after the animal has come, so this covers both a pending load and a
    // finished one.
    if (_loading) AssetLoader::Despawn(&Object(), std::exchange(_loading, 0));
    auto* data = AnimalConfig::Find(animalName);
    if (!data) return;
    _loading = AssetLoader::Spawn<AssetLoader>(&Object(), data->GetPrefabNameHiLo(true), [=, this](auto animal) {
        if (!animal) return;
        _animalObj = animal;
        animal->SetParent(&Object());
        CGUtil::SetLayerAll(animal, "UI");
        CGUtil::ResetTransformLocal(animal);
        animal->SetLocalScale(scale);
        animal->SetLocalAngles(rotation);
        Animal = animal->template Find<AnimalBase>();
        // AnimName is played only on figures without an AnimalBase.
        auto animator = Animal ? nullptr : animal->template FindBelow<engine::Animator>(Self::Include);
        if (animator) animator->Play(AnimName);
        AnimalLoadedEvent.Invoke();
    });
}

void LoadAnimalInLocator::HideAnimal() {
    constexpr float vanishing = 0.1f;
    if (_animalObj) engine::Scale(_animalObj, 0, vanishing).With(Ease::InBack);
}
