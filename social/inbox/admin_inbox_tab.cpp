/*
 * Shows one unredeemed letter from the game's admin and lets the player claim its gift.
 * refreshLayout looks for the letter once the senders' data has been fetched and hands it to Show,
 * which fills the tab. Claim accepts it, and claimComplete plays the flight and closes the inbox.
 * While _isClaiming is set, mail updates don't replace the letter; OnDisabled resets it and clears
 * the tab.
 */
#include "social/inbox/admin_inbox_tab.h"
#include "app/player/mail.h"
#include "app/player/player_names.h"
#include "app/store/redeemable_item.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "core/util/safe_call.h"
#include "effects/flights/icon_fly.h"
#include "effects/particle_manager.h"
#include "engine/render/text/label.h"
#include "engine/ui/control.h"
#include "engine/ui/image.h"
#include "services/qubo_client.h"
#include "services/service_manager.h"
#include "services/social/mail_service.h"
#include "services/social/player_display_data_tracker.h"
#include "ui/menu_manager.h"
#include "ui/resources_hud.h"
#include "ui/reward_view.h"
#include "ui/text_fixer.h"
#include "ui/world_buttons.h"

static const Register<AdminInboxTab> registered("AdminInboxTab");

void AdminInboxTab::Describe(Fields& fields) {
    InboxTab::Describe(fields);
    ENGINE_FIELDS(MainPanel, Message, UserName, ClaimText, RewardsBacker, RewardsParent, ClaimButton, Reward);
    fields("Claim", &AdminInboxTab::Claim);
}

void AdminInboxTab::OnEnabled() {
    refreshLayout();
    if (auto* news = ServiceManager::Mail().MailUpdatedEvent()) news->Register(this, &AdminInboxTab::refreshLayout);
}
void AdminInboxTab::OnDisabled() {
    auto* news = ServiceManager::Mail().MailUpdatedEvent();
    // Leaves the event before Accept and Invoke below, so that the tab doesn't refresh itself
    // while closing.
    if (news) news->UnRegister(this, &AdminInboxTab::refreshLayout);
    if (_isClaiming && _mail) _mail->AcceptCompletedEvent.UnRegister(this, &AdminInboxTab::claimComplete);
    // One without a gift has been read by now, and makes room for the next.
    if (_mail && !_mail->IsRedeemed && !_mail->HasGift()) _mail->Accept();
    bool isTaken = _mail && _mail->IsRedeemed;
    _isClaiming = false;
    Show({});
    // The letter no longer waits.
    if (news && isTaken) news->Invoke();
}

bool AdminInboxTab::isAdminMail(const Mail& mail) {
    return !mail.FromId.empty() && ServiceManager::QuboClient().IsAdmin(mail.FromId);
}

void AdminInboxTab::refreshLayout() {
    if (_isClaiming) return;
    std::string name = PlayerState::GetPlayerName();
    if (UserName)
        FixedText(UserName,
                  name.empty() ? Localizer::Key("inbox_greeting") : Localizer::Key("inbox_greeting_v0", {name}));
    Show({});
    auto& players = ServiceManager::PlayerDisplayDataTracker();
    for (auto& mail : ServiceManager::Mail().Mailbox()) players.RegisterId(mail->FromId);
    players.Fetch(CGUtil::SafeAction(this, [this] {
        // Between the request and the answer the player may have pressed the button or closed the
        // tab. The first fitting letter in the mailbox's order wins; without one the tab stays
        // empty.
        if (_isClaiming || !Object().ActiveInTree()) return;
        for (auto& mail : ServiceManager::Mail().Mailbox())
            if (isAdminMail(*mail) && !mail->IsRedeemed) return Show(mail);
    }));
}

void AdminInboxTab::Show(std::shared_ptr<Mail> mail) {
    _mail = std::move(mail);
    if (RewardsBacker) {
        engine::CancelTweens(RewardsBacker);
        // Noted once, before a claim can slide the panel away, since a later reading could find it
        // off its place. Tweens are cancelled first, or a running slide would move it again.
        if (!_rewardPlace) _rewardPlace = RewardsBacker->LocalPosition();
        RewardsBacker->SetLocalPosition(*_rewardPlace);
    }
    bool hasGift = _mail && _mail->HasGift();
    CGUtil::SetActive(RewardsBacker, hasGift && Reward);
    if (Message) FixedText(Message, _mail ? _mail->Message : Localizer::Key("inbox_nothing_new"));
    if (!hasGift || !Reward) return;
    CGUtil::SetText(ClaimText, Localizer::Key("claim"));
    if (ClaimButton) ClaimButton->SetInteractable(true);
    Reward->InitFromReward(_mail->Gift);
    if (Reward->Icon) Reward->Icon->SetEnabled(true);
}

// ---------------------------------------------------------------------- The gift

void AdminInboxTab::Claim() {
    constexpr float flying = 1.2f;
    // The exchange comes last, so the flag is set only if there is a gift. A second press finds it
    // set and stops.
    if (!_mail || !_mail->HasGift() || std::exchange(_isClaiming, true)) return;
    ResourcesHUD::PauseCoinUpdateFor(flying);
    // Registered before Accept, because the answer may come while Accept is still running.
    _mail->AcceptCompletedEvent.Register(this, &AdminInboxTab::claimComplete);
    _mail->Accept();
}

void AdminInboxTab::claimComplete(ResponseCode code) {
    if (!_mail) return;
    _mail->AcceptCompletedEvent.UnRegister(this, &AdminInboxTab::claimComplete);
    if (code != ResponseCode::Ok) {
        // Reset first, as refreshLayout does nothing during a claim. After a success the flag
        // stays set until the tab is disabled, which keeps the claimed letter in place for the
        // flight.
        _isClaiming = false;
        refreshLayout();
        return MenuManager->MessageUserIfError(code);
    }
    if (ClaimButton) ClaimButton->SetInteractable(false);
    CGUtil::SetText(ClaimText, Localizer::Key("button_claimed"));
    if (!RewardsBacker) return;
    FlyReward();
    // The slide waits 0.8 seconds and takes 0.3, so the inbox closes about 1.1 seconds after the
    // answer.
    engine::MoveLocalX(RewardsBacker, 500, 0.3f).With(Ease::InQuad).Delay(0.8f).Then(this, [this] {
        if (MainPanel) MainPanel->Close();
    });
}

void AdminInboxTab::FlyReward() {
    if (!Reward || !Reward->Icon) return;
    // The flying copy takes over from the icon, which Show turns on again for the next gift.
    Reward->Icon->SetEnabled(false);
    Vector3 from = Reward->Object().Position(), to;
    auto world = WorldButtons::instance();
    if (_mail->Gift->Type() == engine::NameOf(ResourceType::Coins))
        to = ResourcesHUD::GetGoldPosition();
    else if (world && world->PlayButton)
        to = world->PlayButton->Position();
    auto effect = ParticleManager::Play(EffectId::InboxIconFlyEffect, from);
    auto flight = effect ? effect->Object().Find<IconFly>() : nullptr;
    if (!flight) return;
    CGUtil::SetLayerAll(&flight->Object(), "UI");
    flight->SetIcon(_mail->Gift->GetRewardSprite());
    // Keeps the starting depth, so the icon flies in one plane.
    flight->Destination = {to.x, to.y, from.z};
    flight->StartAnimation();
}
