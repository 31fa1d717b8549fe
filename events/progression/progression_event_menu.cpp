#include "events/progression/progression_event_menu.h"
#include "app/store/redeemable_item.h"
#include "core/constants/menus.h"
#include "core/events/global_event.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "engine/render/text/label.h"
#include "events/base_event_badge.h"
#include "events/progression/progression_event.h"
#include "ui/base_meter.h"
#include "ui/icon_and_label_object.h"
#include "ui/menu_base.h"
#include "ui/menu_manager.h"
#include "ui/world_buttons.h"

static const Register<ProgressionEventMenu> registered("ProgressionEventMenu");

void ProgressionEventMenu::Describe(Fields& fields) {
    fields("TimeLeftLabel", TimeLeftLabel);
    fields("Clock", Clock);
    fields("ProgressMeter", ProgressMeter);
    fields("RewardsText", RewardsText);
    fields("WinsText", WinsText);
    fields("ButtonText", ButtonText);
    fields("Rewards", Rewards);
    fields("PlayButtonPressed", &ProgressionEventMenu::PlayButtonPressed);
    fields("ClosePressed", &ProgressionEventMenu::ClosePressed);
}

void ProgressionEventMenu::OnStart() {
    auto event = ProgressionEvent::instance();
    if (!event) {
        if (auto menu = Object().Find<MenuBase>()) menu->Close();
        return;
    }
    GlobalEvent->Tick.Register(this, &ProgressionEventMenu::setTimeLeft);
    event->EventStatusChanged().Register(this, &ProgressionEventMenu::onEventStatusChanged);
    setRewardsText();
    UpdateRewards();
    setProgress();
    _isFromPregame = bool(MenuManager->GetMenu(GameConst::Menu_PregameMenu));
    CGUtil::SetText(ButtonText, Localizer::Key(_isFromPregame ? "button_great" : "play"));
    setTimeLeft();
}
void ProgressionEventMenu::OnDestroyed() {
    GlobalEvent->Tick.UnRegister(this, &ProgressionEventMenu::setTimeLeft);
    GlobalEvent->ProgressionEventChanged.UnRegister(this, &ProgressionEventMenu::onEventStatusChanged);
}

void ProgressionEventMenu::setTimeLeft() {
    auto event = ProgressionEvent::instance();
    if (!event || !TimeLeftLabel) return;
    if (event->TimeLeft() <= 0) return CloseNow();
    auto text = TimeLeftText(*event);
    CGUtil::SetActive(Clock, !text.empty());
    TimeLeftLabel->SetText(text);
}

void ProgressionEventMenu::setRewardsText() {
    auto event = ProgressionEvent::instance();
    int missing = event->GetWinsToCompleteMilestone() - event->GetWinsTowardsMilestone();
    CGUtil::SetText(RewardsText, Localizer::Key("progression_desc", {std::to_string(missing)}));
    CGUtil::SetText(WinsText, std::to_string(event->GetPlayerWins()));
}

void ProgressionEventMenu::UpdateRewards() {
    auto rewards = RedeemableItem::Create(ProgressionEvent::instance()->GetRewards());
    for (std::size_t i = 0; i < Rewards.size(); i++) {
        auto& slot = Rewards[i];
        if (!slot) continue;
        slot->Object().SetActive(i < rewards.size());
        if (i >= rewards.size()) continue;
        if (slot->Icon) slot->Icon->SetPicture(rewards[i]->GetRewardSprite());
        CGUtil::SetText(slot->Label, rewards[i]->AmountToString());
    }
}

void ProgressionEventMenu::setProgress() {
    if (ProgressMeter) ProgressMeter->SetFill(ProgressionEvent::instance()->GetTotalProgress());
}

void ProgressionEventMenu::onEventStatusChanged() {
    if (!ProgressionEvent::instance()) CloseNow();
}

void ProgressionEventMenu::PlayButtonPressed() {
    auto world = WorldButtons::instance();
    if (world && !_isFromPregame) {
        GameManager->ClearActions();
        world->PlayButtonPressed();
    }
    ClosePressed();
}
void ProgressionEventMenu::ClosePressed() { MenuManager->PopMenu(&Object(), 0.25f); }
void ProgressionEventMenu::CloseNow() { MenuManager->PopMenu(&Object()); }
