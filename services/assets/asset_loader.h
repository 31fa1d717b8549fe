#pragma once
#include "core/engine.h"
#include "core/util/objects.h"
#include <functional>
#include <memory>

class AnimalBase;

// Puts copies of templates that lie in bundles below its object, and owns them. What it made goes with it, or when it is
// told to, and so does what the copies need in memory.
//     AssetLoader::Spawn<AssetLoader>(stage, "pfLion.prefab", [](Ref<SceneObject> lion) { ... });
// A template that is loaded already is copied inside the call, others a few frames later. Without such a template the
// callback gets none. It belongs to the loader, and is never called after it.
class AssetLoader : public Component {
public:
    using Copy = Ref<SceneObject>;
    using SpawnCB = std::function<void(Copy copy)>;
    using SpawnCBNamed = std::function<void(Copy copy, const std::string& name)>;
    using SpawnAnimalCB = std::function<void(Ref<AnimalBase> animal)>;

    // Copies the templates of the list when the loader is made, and again whenever a pool hands it out.
    bool LoadOnAwake = false;
    std::vector<std::string> LoadList;

    // Shown until a copy has come.
    Copy TempObject;

    // Gives every copy the scale 1.
    bool NormalizeScale = false;

    void Describe(Fields& fields) override;
    void OnCreated() override { OnSpawned(); }
    void OnDestroyed() override { OnDespawned(); }

    // A pool calls these on what it hands out and takes back.
    void OnSpawned();
    void OnDespawned();

    // They answer the id of the load, or 0 for an empty name. Animals stand at the loader's own place.
    std::uint32_t Spawn(std::string_view name, SpawnCB callback = {});
    std::uint32_t Spawn2(std::string_view name, SpawnCBNamed callback);
    std::uint32_t SpawnAnimal(std::string_view name, SpawnAnimalCB callback = {});

    // Destroys one copy, or all. An id also ends a load that hasn't answered yet.
    void Despawn(Copy copy);
    void Despawn(std::uint32_t id);
    void DespawnAll();

    // Hands a copy over to the caller, who unloads the id when the copy is gone.
    std::uint32_t UnRef(Copy copy);

    // The same by the object that carries the loader. Spawning gives it a loader of that class, unless it has one of any
    // class. An animal is asked for by its name in AnimalConfig; an unknown one is the lion.
    template <std::derived_from<AssetLoader> T>
    static std::uint32_t Spawn(const Copy& object, std::string_view name, SpawnCB callback = {}) {
        auto loader = On<T>(object);
        return loader ? loader->Spawn(name, std::move(callback)) : 0;
    }
    template <std::derived_from<AssetLoader> T>
    static std::uint32_t Spawn2(const Copy& object, std::string_view name, SpawnCBNamed callback) {
        auto loader = On<T>(object);
        return loader ? loader->Spawn2(name, std::move(callback)) : 0;
    }
    template <std::derived_from<AssetLoader> T> static std::uint32_t
    SpawnAnimal(const Copy& object, std::string_view animal, bool useLowRes, SpawnAnimalCB callback = {}) {
        return SpawnAnimalWithSkin<T>(object, TemplateOf(animal, useLowRes), std::move(callback));
    }
    template <std::derived_from<AssetLoader> T>
    static std::uint32_t SpawnAnimalWithSkin(const Copy& object, std::string_view skin, SpawnAnimalCB callback = {}) {
        auto loader = On<T>(object);
        return loader ? loader->SpawnAnimal(SkinOrLion(skin), std::move(callback)) : 0;
    }

    // The animal that the player has chosen.
    template <std::derived_from<AssetLoader> T>
    static std::uint32_t SpawnCurrentAnimal(const Copy& object, bool useLowRes, SpawnCB callback = {}) {
        return Spawn<T>(object, TemplateOfCurrentAnimal(useLowRes), std::move(callback));
    }

    static void Despawn(const Copy& object, Copy copy);
    static void Despawn(const Copy& object, std::uint32_t id);
    static void DespawnAll(const Copy& object);
    static std::uint32_t UnRef(const Copy& object, Copy copy);

protected:
    // Called with each copy before anybody else gets it.
    virtual void OnLoaded(Copy) {}

private:
    // One for each request, in their order.
    struct LoadedAsset {
        std::uint32_t UID = 0;
        std::string assetName;

        // None until it has come.
        Copy assetObj;
    };
    using Asset = std::shared_ptr<LoadedAsset>;
    enum class Pose { AsWritten, Zero };

    template <class T> static Ref<AssetLoader> On(const Copy& object) {
        if (CGUtil::IsNullOrDestroyed(object)) return {};
        auto loader = object->template Find<AssetLoader>();
        return loader ? loader : object->template Add<T>();
    }
    static Ref<AssetLoader> WarnWithout(const Copy& object);
    static std::string TemplateOf(std::string_view animal, bool useLowRes);
    static std::string TemplateOfCurrentAnimal(bool useLowRes);
    static std::string SkinOrLion(std::string_view skin);

    std::uint32_t Request(std::string_view name, Pose pose, SpawnCB callback);
    Copy MakeCopy(LoadedAsset& asset, const std::shared_ptr<Template>& from, Pose pose);

    // Takes the asset of a copy off the list.
    Asset Take(const Copy& copy);

    static void Release(LoadedAsset& asset);

    std::vector<Asset> _loadedAssets;

    // A new copy of a pool is created and handed out, which is one reason to spawn the list, not two.
    bool _hasSpawnedList = false;
};

// These give what they load the layer of the place where it stands.

class BoardAnimalLoader : public AssetLoader {
    void OnLoaded(Copy copy) override;
};

class FTUEAnimalLoader : public AssetLoader {
public:
    using AssetLoader::Spawn;
    static void Spawn(const Copy& object, std::string_view name, SpawnCB callback) {
        AssetLoader::Spawn<FTUEAnimalLoader>(object, name, std::move(callback));
    }

private:
    void OnLoaded(Copy copy) override;
};

class WorldAnimalLoader : public AssetLoader {
    void OnLoaded(Copy copy) override;
};

class SafariLoader : public AssetLoader {
    void OnLoaded(Copy copy) override;
};
