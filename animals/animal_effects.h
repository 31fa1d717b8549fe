#pragma once
#include "core/engine.h"

class EffectController;
struct EffectData;

// An effect at a part of an animal. Clips write it as JSON, without the locator itself.
struct AnimalEffectData {
    // The bone. Without one it is the first of that name below the animal; an empty name is the animal itself.
    Ref<SceneObject> Locator;
    std::string LocatorName = "root";

    // The effect goes where the bone goes, and is turned as it is.
    bool ParentToLocator = false, AlignToLocator = true;

    std::string EffectPrefabName;

    // In seconds. 0: as long as its template says.
    float Duration = 0;

    // From the bone, in units of the world.
    Vector3 PositionOffset;

    void Describe(Fields& fields);

    // An empty text gives the defaults. Throws engine::JsonError for what is no JSON.
    static AnimalEffectData AnimalEffectDataFromJson(const std::string& json);
    std::string SerializeEffectData() const;
};

// Shows effects at the bones of its animal, such as dust from its paws. The clips of the animal say when.
class AnimalEffects : public Component {
public:
    struct AnimalEffectTemplate {
        std::string Name;
        AnimalEffectData EffectData;
        void Describe(Fields& fields);
    };
    using Effect = Ref<EffectController>;
    void Describe(Fields& fields) override;

    // Answers none without that bone or effect.
    Effect SpawnAnimalEffectFromData(const AnimalEffectData& data);

    // With another template, as detailed as this device can show it.
    Effect SpawnAnimalEffectFromData(AnimalEffectData data, const EffectData& overrideEffect);

    // All of that name in the list, of which it answers the last.
    Effect SpawnEffectByName(const std::string& EffectTemplateName);

    Effect SpawnEffectJson(const std::string& json);

    // Crumbs fall from its jaw.
    void Chew();

    // In scenes before a level: how long after its arrival it stands still.
    float animalPregameStoppingDelay = 1.3f;

    std::vector<AnimalEffectTemplate> AnimalEffectsTemplates;
};

// Shows an effect under an animal that has just arrived in a scene before a level.
class PreGameAnimalEffectController : public Component {
public:
    void Describe(Fields& fields) override;
    void OnStart() override;

    // Whoever brings the animal says which it is, and when it will stand.
    Ref<SceneObject> animalBody;
    float animalStoppingDelay = 1.3f;

    Ref<SceneObject> _animalStoppingEffect;

private:
    void ShowStoppingEffect();
};
