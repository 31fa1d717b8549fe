#pragma once
#include "core/engine.h"
#include "core/events/event.h"
#include "core/util/pose.h"
#include "engine/render/camera.h"

namespace engine {
class RawImage;
}

// The stage of a menu: what it is called, and what was loaded of it.
struct ParkLoadData {
    std::string Name, FolderName, PrefabName;
    Ref<SceneObject> Model;
    std::uint32_t ModelUID = 0;
};

// A small stage that is drawn into a picture of a menu: the RawImage on this object. It is prepared when the menu shows,
// and all of it is gone when that closes. Derived classes say what stands on it; by itself it shows the lion who points
// at new levels, or waits for them.
class BaseDialogSceneController : public Component {
public:
    using Objects = std::vector<Ref<SceneObject>>;
    using SpawnCB = std::function<void(const Objects& animals)>;

    void Describe(Fields& fields) override;
    void OnEnabled() override { initScene(); }
    void OnDisabled() override;
    void OnDestroyed() override;

    // Puts the actors in their places.
    virtual void displayScene();

    Ref<engine::Camera> SceneCam;

    // An orthographic camera sees less the larger it is.
    float OrthoCamSize = 5;

    // Where the camera stands in its parent.
    Vector3 CamPos{-200, 0, 0};

    // What the stage is for: "playmore" or "endofcontent", and what derived classes know.
    std::string DialogType;

    // What lies over the stage as its light, and what else floats there.
    std::shared_ptr<Template> BasicLightRigRef, BasicEffectsRef;

    // The animals of the lion's own scenes are in place.
    OzmEvent<> SceneLoaded;

protected:
    void initRenderTexture();
    void scaleCamSize();

    static Ref<SceneObject> Spawn(const std::shared_ptr<Template>& from);

    // The template of a light. None, with a warning, where there is none.
    Ref<SceneObject> spawnLightRig(const std::shared_ptr<Template>& from);

    // Puts all of these at the same place, and calls once they are there. Unknown names keep it from calling.
    void loadMapAnimalsFromList(const std::vector<std::string>& animalNames, const PRSTransform& trans, SpawnCB cb);
    void loadBoardAnimalsFromList(const std::vector<std::string>& animalNames, const PRSTransform& trans, SpawnCB cb);

    // Does nothing without such a state. One that plays already goes on, unless it is to begin anew.
    static void playAnim(const Ref<SceneObject>& object, const std::string& animName, bool restartAnim);

    Ref<SceneObject> _lightRig, _effects;

private:
    void initScene();
    void ShowLion(float height, std::string animation);
    void LoadAnimals(const std::vector<std::string>& names, const PRSTransform& trans, SpawnCB cb, bool isOnMap);
    void FreeTexture();

    Ref<engine::RawImage> _rawImage;
    std::shared_ptr<engine::RenderTexture> _renderTexture;
    bool _camScaled = false;
};

// Holds the stages, apart from all menus.
Ref<SceneObject> StageRoot();

// Half the height that such a camera shows, on a screen of this shape. 0 without a canvas above the object.
float DialogCameraSize(const SceneObject& object, float orthoCamSize);
