#pragma once
#include "core/engine.h"

class ProfilePicture;
namespace engine {
class Label;
class UIRect;
}

ENGINE_ENUM(InboxTabType, INVITES, ADMIN)

// One kind of content in the inbox. It fills itself when it is enabled, and clears itself when it is disabled.
class InboxTab : public Component {
public:
    void Describe(Fields& fields) override { ENGINE_FIELDS(TabType); }
    InboxTabType TabType = InboxTabType::INVITES;
};

// The inbox, which slides in from the side. It comes by itself when the makers of the game have written.
class InboxPanel : public Component {
public:
    void Describe(Fields& fields) override;
    void OnStart() override;

    // Shows that tab, and slides in.
    void Init(InboxTabType tab);

    void ShowTab(InboxTabType tab);
    void ShowAdminTab() { ShowTab(InboxTabType::ADMIN); }
    void ShowInvitesTab() { ShowTab(InboxTabType::INVITES); }

    // None when it has no such tab.
    Ref<InboxTab> GetTab(InboxTabType tab) const;

    // Slides out, and gives the world back to the player.
    void Close();

    std::vector<Ref<InboxTab>> Tabs;
    Ref<engine::UIRect> PanelT;

private:
    Tween Slide(float from, float to, float seconds);
    void GiveWorldBack();
};

// A friend who has invited the player.
class InviteItem : public Component {
public:
    void Describe(Fields& fields) override;
    void Init(const struct SocialFriend& invitedBy);
    Ref<ProfilePicture> FriendImageUpdater;
    Ref<engine::Label> Message;
};

// The invitations. So far there is one, made up.
class InvitesInboxTab : public InboxTab {
public:
    void Describe(Fields& fields) override;
    void OnEnabled() override;
    void OnDisabled() override;
    Ref<engine::UIRect> ContentParent;
    std::shared_ptr<Template> ItemPrefab;

private:
    void AddItem(const struct SocialFriend& invitedBy);
    std::vector<Ref<InviteItem>> _items;
};
