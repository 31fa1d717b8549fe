#pragma once
#include "core/constants/item_kinds.h"
#include "core/engine.h"
#include "core/events/event.h"
#include <string>
#include <vector>

namespace engine {
class Canvas;
}

// Stands on the root of a menu and prepares it: the camera that draws it, its size on square screens, how it comes in,
// and which balances of the player show above it.
class MenuBase : public Component {
public:
    ENGINE_INNER_ENUM(CamType, NONE, UI, BOARD, WORLD)

    // Plays the animation "Outro", if there is one, and closes the menu.
    void Close();

    // Comes once, after all of the above.
    OzmEvent<> InitFinishedEvent;

    void Describe(Fields& fields) override;
    void OnStart() override;
    void OnDestroyed() override;

    // With NONE the canvas stays as the template says.
    CamType CameraType = CamType::NONE;

    int PlaneDistance = 0, SortingOrder = 0;
    std::string SortingLayer;
    bool AnimateIntro = false;

    // Leaves the balances at the top of the screen as they are.
    bool IgnoreResources = false;

    // The balances that show while the menu is open.
    bool Gold = false, Leaves = false, Special = false;

    // When it goes, those from before show again, or none at all.
    bool RestoreOnClose = false, HideOnClose = false;

    bool ScaleForAspectRatio = true;
    float ScaleAmount = 0.85f;

    // Empty for the menu itself.
    Ref<SceneObject> ScaleTarget;

    // The menu closes. What comes next finds the balances from before, which are seen once it has faded.
    void GiveBack(float fadeTime);

protected:
    virtual void animate();
    virtual void scale();
    virtual void showResources();
    virtual void initUICamera();

private:
    Ref<engine::Canvas> canvas;
    std::vector<ResourceType> _restoreTypes;

    // When it took the balances over.
    double _since = 0;
    bool _isClosed = false;
};
