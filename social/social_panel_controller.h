#pragma once
#include "core/engine.h"

class NotificationIcon;
namespace engine {
class Animator;
class Label;
class UIRect;
}

ENGINE_ENUM(SocialPanelTabs, Messages, Map, Invite, Events, Clan, NoClan, None, Settings, Chat)

// The panel that slides in from the edge of the world, with mail, friends, events, chat or the clan in it. A column of
// buttons leads to these; a second press of one closes the panel again. Each part may be missing, and the button of a tab
// that isn't there stays hidden.
class SocialPanelController : public Component {
public:
    void Describe(Fields& fields) override;
    void OnEnabled() override;
    void OnStart() override;
    void OnDisabled() override;
    void OnDestroyed() override;

    // The column of buttons. It shows once the player has come far enough. Hiding it closes an open panel.
    void Animate(bool inToView);
    static bool HasButtons();

    // The panel itself, with the present tab.
    void AnimateMainPanel(bool inToView);

    SocialPanelTabs CurrentTab() const { return _currentTab; }

    void MessagesButtonPressed();
    void MapButtonPressed();
    void InviteFriendsPressed();
    void EventsPressed();
    void ChatPressed();
    void ClanPressed();
    void SettingsPressed();

    // The chat on the clan's page, also when that shows already.
    void OpenClan();

    // The clan's tab for those who have none.
    void ShowNoClanPanel();

    // Shows none of the tabs.
    void TabChanged();

    // An empty title hides the cloth that it stands on.
    void UpdateTitle(const std::string& text);

    Ref<engine::Animator> PanelAnimator;
    Ref<SceneObject> MainPanel, TopLevelBackButton, GemIdleFX;
    Ref<engine::Label> TitleText;
    Ref<SceneObject> Title;

    // All but the dark behind it. It goes while a menu as large lies over it, and comes back as it was.
    Ref<SceneObject> Page;
    void ShowPage();

    // The panel's paper, and the column of buttons.
    Ref<engine::UIRect> BackerImage, SocialPanel;

    // The tabs on the paper. Each shows while the button of the same name does.
    Ref<SceneObject> Tabs;

    Ref<SceneObject> ClanButton, ChatButton, MessageButton, MapButton, InviteButton, EventsButton, SettingsButton;
    Ref<SceneObject> MessagesPanel, MessageIcon, MapPanel, InvitePanel, InviteIcon, EventPanel, EventIcon, ChatPanel,
        ChatIcon, ClanPanel, ClanIcon, NoClanPanel, NoClanIntroPanel, LevelReqPanel, ClansUnavailable, ClanLockedPanel,
        SettingsPanel, SettingIcon;
    Ref<NotificationIcon> MessageNotification, TabNotification;

    // The badge says how many letters wait and can be answered.
    void OnMailUpdated();

private:
    struct Tab {
        SocialPanelTabs tab;
        const Ref<SceneObject>& content;
        std::string title;
        Ref<SceneObject> icon;
    };
    void Toggle(const Tab& tab);
    void CheckSocialObjects();
    void ShowTabs();
    void ShowClanPanel();
    void ShowChat();
    void TeachChat();
    void PlayChatTutorial();
    void OnSocialConnection();
    void OnClanUpdate();
    void onClansDisabled();
    SocialPanelTabs _currentTab = SocialPanelTabs::None;
};
