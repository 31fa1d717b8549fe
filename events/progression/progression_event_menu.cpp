/*
 * Fills the screen of the progression event from the running event: the text for the wins still
 * missing, the player's wins, the meter and the contents of the next chest. Fill ends with
 * UpdateRewards, which fits those contents into the slots that the scene provides.
 */
#include "events/progression/progression_event_menu.h"
#include "app/store/redeemable_item.h"
#include "core/events/global_event.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "events/progression/progression_event.h"
#include "ui/base_meter.h"
#include "ui/icon_and_label_object.h"

static const Register<ProgressionEventMenu> registered("ProgressionEventMenu");

Ref<BaseEvent> ProgressionEventMenu::Event() const { return ProgressionEvent::instance(); }
OzmEvent<>& ProgressionEventMenu::StatusChanged() const { return GlobalEvent->ProgressionEventChanged; }

void ProgressionEventMenu::Describe(Fields& fields) {
    EventMenu::Describe(fields);
    ENGINE_FIELDS(ProgressMeter, RewardsText, WinsText, Rewards);
}

void ProgressionEventMenu::Fill() {
    auto event = ProgressionEvent::instance();
    // Held at zero: if 5 wins are needed and 6 are counted, 5 - 6 would put -1 into the text.
    int missing = std::max(event->GetWinsToCompleteMilestone() - event->GetWinsTowardsMilestone(), 0);
    bool isGiftNext = event->CanCollectReward();
    CGUtil::SetText(RewardsText, isGiftNext ? "" : Localizer::Key("progression_desc", {std::to_string(missing)}));
    CGUtil::SetText(WinsText, std::to_string(event->GetPlayerWins()));
    if (ProgressMeter) ProgressMeter->SetFill(event->GetTotalProgress());
    UpdateRewards();
}

void ProgressionEventMenu::UpdateRewards() {
    auto rewards = ProgressionEvent::instance()->GetNextChest();
    for (std::size_t i = 0; i < Rewards.size(); i++) {
        auto& slot = Rewards[i];
        if (!slot) continue;
        // Slots beyond the contents are hidden: with 4 slots and 2 rewards, slots 2 and 3 are
        // switched off. Rewards beyond the last slot aren't shown.
        slot->Object().SetActive(i < rewards.size());
        if (i >= rewards.size()) continue;
        if (slot->Icon) slot->Icon->SetPicture(rewards[i]->GetRewardSprite());
        CGUtil::SetText(slot->Label, rewards[i]->AmountToString());
    }
}
