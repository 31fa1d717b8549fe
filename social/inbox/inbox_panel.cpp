/*
 * Slides the inbox in and out and switches its tabs by turning their objects on and off. On start
 * the panel opens itself on the admin tab if the mailbox holds a letter from an admin; otherwise
 * it waits for Init. A tab does its own filling and clearing when it is turned on or off, as the
 * invites tab does in OnEnabled and OnDisabled. Close slides the panel out, and only then are the
 * game state restored and the menu popped.
 */
#include "social/inbox/inbox_panel.h"
#include "app/player/mail.h"
#include "app/player/social_friend.h"
#include "core/util/objects.h"
#include "engine/render/text/label.h"
#include "engine/ui/ui_rect.h"
#include "services/qubo_client.h"
#include "services/service_manager.h"
#include "services/social/mail_service.h"
#include "ui/menu_manager.h"
#include "ui/profile_picture.h"
#include "ui/steps/common_steps.h"

static const Register<InboxTab> tab("InboxTab");
static const Register<InboxPanel> panel("InboxPanel");
static const Register<InviteItem> item("InviteItem");
static const Register<InvitesInboxTab> invites("InvitesInboxTab");

// Places of the panel, counted from the right edge.
static constexpr float outside = 200, inside = -140;

void InboxPanel::Describe(Fields& fields) {
    ENGINE_FIELDS(Tabs, PanelT);
    fields("ShowAdminTab", &InboxPanel::ShowAdminTab);
    fields("ShowInvitesTab", &InboxPanel::ShowInvitesTab);
    // Not "Close", which the menu itself knows: each would stop the other halfway.
    fields("Leave", &InboxPanel::Close);
}

void InboxPanel::OnStart() {
    auto isFromMakers = [](auto& mail) { return ServiceManager::QuboClient().IsAdmin(mail->FromId); };
    if (std::ranges::any_of(ServiceManager::Mail().Mailbox(), isFromMakers)) Init(InboxTabType::ADMIN);
}

void InboxPanel::Init(InboxTabType tab) {
    ShowTab(tab);
    Slide(outside, inside, 0.5f);
}

// Turns on each tab of that type and turns off the others. A type that no tab has leaves the panel
// with none showing.
void InboxPanel::ShowTab(InboxTabType type) {
    for (auto& tab : Tabs)
        if (tab) tab->Object().SetActive(tab->TabType == type);
}
Ref<InboxTab> InboxPanel::GetTab(InboxTabType type) const {
    for (auto& tab : Tabs)
        if (tab && tab->TabType == type) return tab;
    return nullptr;
}

// Moves only x; y is read anew at each step, so a change of height during the slide is kept. The
// tween belongs to the panel's object, which is how Close can find and cancel it.
Tween InboxPanel::Slide(float from, float to, float seconds) {
    return engine::Schedule
        ->Value(&Object(), from, to, seconds,
                [this](float x) {
                    if (PanelT) PanelT->SetPosition({x, PanelT->Position().y});
                })
        .With(Ease::OutQuart);
}

void InboxPanel::Close() {
    // An opening slide that still runs would go on setting x against the closing one.
    engine::CancelTweens(&Object());
    Slide(inside, outside, 0.25f).Then(this, [this] { GiveWorldBack(); });
}
void InboxPanel::GiveWorldBack() {
    Chain<ActionShowResourcesHUD>(true);
    Chain<ActionSetGameState>(GameState::WORLD);
    Chain<ActionSetHUDState>(HUDState::ALL);
    if (GameManager->ActionFSM) GameManager->ActionFSM->PushChain();
    MenuManager->PopMenu(&Object());
}

// ---------------------------------------------------------------------- Invitations

void InviteItem::Describe(Fields& fields) { ENGINE_FIELDS(FriendImageUpdater, Message); }
void InviteItem::Init(const SocialFriend& invitedBy) {
    if (FriendImageUpdater && Message) FriendImageUpdater->Init(invitedBy);
}

void InvitesInboxTab::Describe(Fields& fields) {
    InboxTab::Describe(fields);
    ENGINE_FIELDS(ContentParent, ItemPrefab);
}
void InvitesInboxTab::OnEnabled() { AddItem(SocialFriend("a666", "Robin", "", true)); }
// A row that is already gone is skipped. The list is emptied too, so that the next OnEnabled
// starts without old rows.
void InvitesInboxTab::OnDisabled() {
    for (auto row = _items.rbegin(); row != _items.rend(); ++row)
        if (*row) engine::Destroy(&(*row)->Object());
    _items.clear();
}
void InvitesInboxTab::AddItem(const SocialFriend& invitedBy) {
    if (!ContentParent || !ItemPrefab) return;
    auto row = engine::Instantiate(ItemPrefab, &ContentParent->Object())->Find<InviteItem>();
    if (!row) return;
    row->Init(invitedBy);
    _items.push_back(row);
}
