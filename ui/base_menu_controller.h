#pragma once
#include "core/engine.h"
#include <optional>
#include <string>

struct LoginResult;
enum class ResponseCode : int;
namespace engine {
class Animator;
}

// What the controllers of many screens have in common: opening and closing menus, and logging out.
class BaseMenuController : public Component {
public:
    void Describe(Fields& fields) override;
    void OnStart() override;
    void OnDestroyed() override;

    // The game is held sideways, so only the landscape panel shows.
    virtual void SetOrientation(bool isPortrait);

    // These close the waiting menu, and tell the player what went wrong.
    virtual void OnLoginCompleted(const std::optional<LoginResult>& result);
    virtual void OnLogoutCompleted(ResponseCode code);

    // Closes the menu that is called like its root object.
    void OnClosePressed(Ref<SceneObject> menu);

    void PushMenu(const std::string& menuName);
    void PopMenu(const std::string& menuName);

    // Asks first.
    void OnLogoutPressed();

    Ref<SceneObject> PortraitPanel, LandscapePanel;
    Ref<engine::Animator> MainAnimator;

protected:
    // A modal menu makes way for the message.
    void PopAndMessageIfError(ResponseCode code);

    void showNoFriendSelectionWarning();

    // Whether a login leads back into the world.
    bool _shouldLoginReturnToWorldState = false;
};
