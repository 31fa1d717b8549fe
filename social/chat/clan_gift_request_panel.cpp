/*
 * Runs the panel where a player wishes for a clan gift, and the small timer beside it that tells
 * when the day's gifts are there again. The panel shows one of three sub-panels through Show,
 * which also stops the countdown, so whoever wants it running registers it after that call.
 * CountDown then works from _nextReset at each tick and goes back to the choices by itself once
 * the moment has come. The timer keeps no moment of its own and asks the gifting service at each
 * tick.
 */
#include "social/chat/clan_gift_request_panel.h"
#include "animals/animal_icon.h"
#include "app/config/game_config.h"
#include "app/store/redeemable_item.h"
#include "core/events/global_event.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "core/util/time.h"
#include "core/util/time_formatting.h"
#include "engine/render/text/label.h"
#include "engine/ui/image.h"
#include "gs/data/format.h"
#include "services/service_manager.h"
#include "services/social/clan_gifting_service.h"
#include "services/social/player_display_data_tracker.h"
#include "social/chat/clan_chat_request_controller.h"
#include "social/friends/other_players.h"
#include "ui/picture_updaters.h"
#include "ui/text_fixer.h"

static const Register<ClanGiftRequestPanel> panel("ClanGiftRequestPanel");
static const Register<ClanChatRequestController> refill("ClanChatRequestController");

void ClanGiftRequestPanel::Describe(Fields& fields) {
    ENGINE_FIELDS(RequestPanel, HasItemPanel, TimerPanel, Icon1, Icon2, Icon3, TimerLabel, PendingRewardIcon,
                  GiftGivenLabel, GifterProfileIcon, GifterAnimalIcon);
}
void ClanGiftRequestPanel::OnEnabled() {
    UpdateGiftIcons();
    // It goes on after another tab was shown.
    if (TimerPanel && TimerPanel->Active()) ShowCooldown(_nextReset);
}
// Only the ticking ends here. TimerPanel stays active and _nextReset keeps its value, and from
// these two OnEnabled takes the countdown up again.
void ClanGiftRequestPanel::OnDisabled() { GlobalEvent->Tick.UnRegister(this, &ClanGiftRequestPanel::CountDown); }

void ClanGiftRequestPanel::UpdateGiftIcons() {
    auto& gifts = GameConfig::instance().ClanGifts;
    const Ref<engine::Image>* icons[] = {&Icon1, &Icon2, &Icon3};
    // The shorter of the two lists ends the loop: with two gifts set up, Icon3 keeps the picture
    // it had, and a fourth gift has no icon.
    for (std::size_t i = 0; i < std::size(icons) && i < gifts.size(); i++)
        if (*icons[i]) (*icons[i])->SetPicture(RedeemableItem::Create(gifts[i])->GetRewardSprite());
}

void ClanGiftRequestPanel::Show(const Ref<SceneObject>& shown) {
    // Comes first for every panel: CountDown ends its own ticking this way when it goes to the
    // choices, and a repeated ShowCooldown doesn't register twice.
    GlobalEvent->Tick.UnRegister(this, &ClanGiftRequestPanel::CountDown);
    for (auto* each : {&RequestPanel, &HasItemPanel, &TimerPanel}) CGUtil::SetActive(*each, *each == shown);
}
void ClanGiftRequestPanel::ShowRequestPanel() { Show(RequestPanel); }

void ClanGiftRequestPanel::ShowHasItemPanel(const RedeemableItem& gift, const std::string& giver) {
    Show(HasItemPanel);
    // Its label shows no tags.
    if (GiftGivenLabel) FixedText(GiftGivenLabel, Localizer::Key("clan_gift_given", {OtherPlayers::NameOf(giver)}));
    OtherPlayers::ShowPortrait(GifterProfileIcon, giver);
    auto* player = ServiceManager::PlayerDisplayDataTracker().PlayerOf(giver);
    if (player && GifterAnimalIcon) GifterAnimalIcon->Init(*player, false, false);
    if (PendingRewardIcon) PendingRewardIcon->SetPicture(gift.GetRewardSprite());
}

void ClanGiftRequestPanel::ShowCooldown(std::int64_t nextRequest) {
    Show(TimerPanel);
    if (!TimerPanel) return;
    _nextReset = nextRequest;
    GlobalEvent->Tick.Register(this, &ClanGiftRequestPanel::CountDown);
    // Fills the label without waiting for the next tick. If the moment is already past, this leads
    // straight to the request panel.
    CountDown();
}

void ClanGiftRequestPanel::CountDown() {
    if (!TimerLabel) return;
    constexpr std::int64_t minute = 60, hour = 60 * minute, day = 24 * hour;
    std::int64_t left = _nextReset - CGUtil::GetUTCSeconds();
    if (left <= 0) return ShowRequestPanel();
    // With 3725 seconds left this gives 02:05, and the hour below makes it 01:02:05. Under an hour
    // the hours are left out.
    auto text = gs::data::Format("{0:00}:{1:00}", left / minute % 60, left % minute);
    std::int64_t hours = left % day / hour;
    TimerLabel->SetText(hours ? gs::data::Format("{0:00}:", hours) + text : text);
}

// ---------------------------------------------------------------------- The day

void ClanChatRequestController::Describe(Fields& fields) {
    ENGINE_FIELDS(Label1, Label2, Label3, Icon1, Icon2, Icon3, RefillTimerLabel);
}
void ClanChatRequestController::OnEnabled() {
    GlobalEvent->Tick.Register(this, &ClanChatRequestController::OnTick);
    OnTick();
}
void ClanChatRequestController::OnDisabled() { GlobalEvent->Tick.UnRegister(this, &ClanChatRequestController::OnTick); }
void ClanChatRequestController::OnTick() {
    if (!RefillTimerLabel) return;
    auto reset = CGUtil::GetDateTimeFromSeconds(ServiceManager::ClanGiftingService().ResetTime());
    RefillTimerLabel->SetText(TimeFormatting::CountdownDisplayTime(reset));
}
