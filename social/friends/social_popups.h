#pragma once
#include "ui/base_menu_controller.h"
#include <memory>

class RedeemableItem;
class SelectableFriendList;
namespace engine {
class Button;
class Canvas;
class Label;
}

// The tab of the social panel in which the player asks friends into the game. Without a connection to the social network
// it says so instead.
class SocialFriendInviteController : public BaseMenuController {
public:
    void Describe(Fields& fields) override;
    void OnEnabled() override;
    void OnDisabled() override;
    void RefreshLayout();
    void ClearFriends();
    void SendButtonPressed();
    void OnSendCompleted(ResponseCode code);
    Ref<SceneObject> SignedInPanel, SignedOutPanel;
    Ref<SelectableFriendList> FriendList;

    // What shows when there are friends to ask, and when there are none.
    Ref<SceneObject> FriendsPanel, NobodyPanel;

    Ref<engine::Button> SendButton;

private:
    void OnSocialConnectionUpdated() { RefreshLayout(); }
    void OnFriendSelectionUpdated(bool hasSelection);
};

// Lets the player pick friends of the social network, and asks them into the game.
class InviteFriendsController : public BaseMenuController {
public:
    void Describe(Fields& fields) override;
    void OnStart() override;
    void OnDisabled() override;
    void OnSendPressed();
    void ClosePressed();
    void ClosePopup();
    void UpdateSendButton(bool hasSelection);

    Ref<class SelectableFriendList> FriendList;
    Ref<engine::Button> SendButton;

private:
    // Until the answer comes, the back key does nothing.
    void OnSendCompleted(ResponseCode code);
};

// Asks for a look at the player's friends, and stays until they are there.
class SocialPermissionPopup : public BaseMenuController {
public:
    void Describe(Fields& fields) override;
    void OnEnabled() override;
    void OnDestroyed() override;
    void ShowFriendsPressed();
    void ClosePressed();

private:
    void OnPermissionsCompleted(bool granted);
    void OnFriendsUpdated();
    void ClosePopup();
};

// Tells what a login brings. It goes once the player has logged in.
class SocialBenefitsController : public BaseMenuController {
public:
    void Describe(Fields& fields) override;
    void OnStart() override;
    void OnLoginCompleted(const std::optional<LoginResult>& result) override;
    void OnAbTestsUpdated() { RefreshLayout(); }
    void RefreshLayout();
    void ClosePressed();
    static std::string MapSocialIncentiveToLocalizedText(const std::shared_ptr<RedeemableItem>& item);
    Ref<engine::Label> PortraitTitleText, PortraitDescriptionText, LandscapeTitleText, LandscapeDescriptionText;
};

// Thanks for the first login. The gift itself comes with that.
class SocialLoginThanksController : public Component {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override;
    void CollectPressed();
    Ref<engine::Canvas> CameraCanvas;

private:
    bool _isCollected = false;
};
