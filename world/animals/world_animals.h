#pragma once
#include "core/engine.h"
#include "core/util/pose.h"
#include "world/world_base.h"

class WorldAnimalAnimations;
struct AnimalData;

// An animal on the map.
struct MapAnimal {
    const AnimalData* data = nullptr;

    // None until it is loaded.
    Ref<SceneObject> model;

    // Where it stands as long as it has no place of its own.
    PRTransform origin;

    std::uint32_t loadUID = 0;

    // Nobody has seen it here before, so it comes into sight softly.
    bool isNew = false;
};
using MapAnimalPtr = std::shared_ptr<MapAnimal>;

// The animals that live in the world: all that the player has. Whoever has asked for some hears from
// GlobalEvent->WorldAnimalsLoadedEvent when the last of them is there.
class WorldAnimals : public WorldBase {
public:
    ~WorldAnimals() override { Shutdown(); }
    void Init(WorldManager& manager) override;
    void Shutdown();

    // All that are missing.
    void SpawnAnimals();

    // One of them. A position of zero is its home. One that is there already stays, unless it is to be loaded anew.
    void SpawnAnimal(const AnimalData* data, Vector3 pos, engine::Quaternion rot, bool reload);

    // Brings an animal anew, after its outfit has changed.
    void ReloadAnimal(const AnimalData* data);

    void DespawnAnimal(std::string_view animalName);

    // Exchanges all for their closely drawn models, or back.
    void ChangeRes(bool hiRes);
    bool IsUsingHiRes() const { return _usingHiRes; }

    const std::vector<MapAnimalPtr>& GetAnimals() const { return _liveAnimals; }

    // Null when it is not there. Of two with one name the later counts.
    MapAnimalPtr GetMapAnimal(std::string_view animalName) const;

    // None, with a warning, when it isn't there.
    Ref<WorldAnimalAnimations> GetWorldAnimal(std::string_view animalName) const;
    std::vector<Ref<WorldAnimalAnimations>> GetWorldAnimals() const;

    // Lets them all go from sight, for what is shown without them. They live on meanwhile, and come back when everybody
    // who asked for it has taken it back (WorldAnimalHiding). Who is spared stays, if nobody else hides him.
    void Show(bool show, const std::vector<std::string>& spared = {});

    // One after the other, from the first again after the last.
    MapAnimalPtr GetNextAnimal();

    // Animals sit down on the things that they belong to, once these are there.
    void SetAnimalParent();

private:
    void Begin(int count);
    PRTransform Home() const;
    void Load(const MapAnimalPtr& animal, const PRTransform& origin, bool hiRes);
    void OnLoaded(MapAnimal& animal, const std::shared_ptr<Template>& asset);
    void Settle(const MapAnimal& animal) const;
    void CountLoaded(int request);

    // Destroys the model, and lets go of what it needs in memory. A load that hasn't answered ends.
    static void Release(MapAnimal& animal);

    std::vector<MapAnimalPtr> _liveAnimals;

    // Of the latest request.
    int _request = 0, _numAnimalToLoad = 0, _numAnimalsLoaded = 0;

    std::size_t _nextAnimalIndex = 0;
    bool _usingHiRes = false;

    bool IsHidden(const std::string& animalName) const;

    // How many parties want them out of sight, and whom they spare.
    int _hidingCount = 0;
    std::vector<std::string> _spared;
};
