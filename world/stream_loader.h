#pragma once
#include "core/engine.h"
#include "core/util/pose.h"
#include <array>

namespace engine {
class Camera;
}

// A place in the world that scripts know by name.
struct StreamLocator {
    std::string Id;
    PRTransform Location;
    void Describe(Fields& fields);
};

// Makes the place of its object known under the object's name.
class StreamObject : public Component {
public:
    virtual std::vector<StreamLocator> GetLocators() const;

protected:
    PRTransform Pose() const { return {Object().Position(), Object().Rotation()}; }
};

// A piece of the land that is there only while it can be seen.
struct StreamAssetEntry {
    std::string Name;

    // Of its template, by the name that the asset manager knows.
    std::string PrefabName;

    // What it fills in the world, shadows included, and the ball around that. A larger ball has it come earlier.
    engine::Bounds Bounds;
    float Radius = 0;

    PRTransform Location;

    // It comes at once, and stays.
    bool KeepLoaded = false;

    // Of its load. 0: it isn't loaded.
    std::uint32_t UID = 0;

    Ref<SceneObject> streamObj;

    // Seconds out of view.
    float UnloadTimer = 0;

    void Describe(Fields& fields);

    // Its template. None while that isn't on the device.
    std::shared_ptr<Template> Read() const;
};

// The land is larger than what is in memory: this brings its pieces as the camera comes near, and lets go of those that
// it has left behind. It also knows the named places of the world:
//     if (StreamLoader::HasLocator("lionbed", true)) lion->GoTo(StreamLoader::GetLocator("lionbed", true).pos);
// Upper and lower case are the same, but an object that isn't one of those places is only found by its exact name.
class StreamLoader : public Component {
public:
    std::vector<StreamAssetEntry> AssetEntry;

    // Places within pieces, which are known before these are there. All others tell theirs by a StreamObject.
    std::vector<StreamLocator> Locators;

    // Above the pieces.
    Ref<SceneObject> Main;

    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnStart() override { Stream(); }
    void OnUpdate() override { Stream(); }
    void OnDestroyed() override;

    // The world is there as far as it is seen.
    static bool HasUpdated();

    static bool HasLocator(std::string_view id, bool allowFindObject);

    // All zero for an unknown place.
    static PRTransform GetLocator(std::string_view id, bool allowFindObject);

    // Without a "_pf(Clone)" at its end.
    static std::string_view TrimExtension(std::string_view name);

private:
    // What the camera sees: the corners of its view one unit ahead and at its end, and the planes around it, which look
    // inwards.
    struct FrustumInfo {
        std::array<Vector3, 4> fnear, ffar;
        std::array<engine::Vector4, 6> fplanes;
        Vector3 camPosition;
        float camFarclip = 0;
        engine::Bounds frustumBounds;
        void Refresh(const engine::Camera& camera);
        bool Sees(const StreamAssetEntry& entry) const;
    };

    void Stream();
    bool IsVisible(const StreamAssetEntry& entry) const;
    void LoadPieces();
    void UnloadPieces();
    void Place(StreamAssetEntry& entry, const std::shared_ptr<Template>& asset) const;
    static void Unload(StreamAssetEntry& entry);

    bool _isStreaming = false, _hasCutscene = false;

    // Since the last look at all pieces.
    float _timeStep = 0;

    FrustumInfo _frustum;
};
