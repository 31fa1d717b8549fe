#pragma once
#include "core/engine.h"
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

// A small stage that is drawn into a picture of a menu: the RawImage on this object. Derived classes say what stands on
// it.
class BaseDialogSceneController : public Component {
public:
    void Describe(Fields& fields) override;
    void OnEnabled() override { initScene(); }
    void OnDisabled() override;

    // Puts the actors in their places.
    virtual void displayScene() = 0;

    Ref<engine::Camera> SceneCam;

    // An orthographic camera sees less the larger it is.
    float OrthoCamSize = 5;

    // Where the camera stands in its parent.
    Vector3 CamPos{-200, 0, 0};

protected:
    void scaleCamSize();

private:
    void initScene();
    void initRenderTexture(engine::RawImage& picture);
    bool _camScaled = false;
};

// Holds the stages, apart from all menus.
Ref<SceneObject> StageRoot();

// Half the height that such a camera shows, on a screen of this shape. 0 without a canvas above the object.
float DialogCameraSize(const SceneObject& object, float orthoCamSize);
