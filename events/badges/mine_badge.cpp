#include "core/events/global_event.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "engine/render/text/label.h"
#include "engine/ui/image.h"
#include "events/badges/event_badge_controller.h"
#include "events/mine_event.h"
#include "ui/base_meter.h"
#include "ui/event_timer.h"
#include "ui/world_buttons.h"

namespace {

// The mine is open: how far the player is, and what is taken off the price.
class ReziRivOruruzoEventBadge : public EventBadgeController {
public:
    void Describe(Fields& fields) override;
    void OnEnabled() override;
    void OnDestroyed() override;
    void OnClick() override;
    Ref<engine::Label> DiscountText;
    Ref<engine::Image> GoalImage;
    Ref<BaseMeter> Meter;
    Ref<SceneObject> DiscountParent, FreeParent;

protected:
    void setVisible() override;
    void registerForEvents() override;
    void onTick() override;

private:
    void handleEventChanged();
    void setDiscount(const ReziRivOruruzoEvent& event);
};
const Register<ReziRivOruruzoEventBadge> registered("ReziRivOruruzoEventBadge");

void ReziRivOruruzoEventBadge::Describe(Fields& fields) {
    EventBadgeController::Describe(fields);
    ENGINE_FIELDS(DiscountText, GoalImage, Meter, DiscountParent, FreeParent);
}

void ReziRivOruruzoEventBadge::registerForEvents() {
    GlobalEvent->ReziRivOruruzoEventChanged.Register(this, &ReziRivOruruzoEventBadge::handleEventChanged);
    EventBadgeController::registerForEvents();
}
void ReziRivOruruzoEventBadge::OnDestroyed() {
    GlobalEvent->ReziRivOruruzoEventChanged.UnRegister(this, &ReziRivOruruzoEventBadge::handleEventChanged);
    EventBadgeController::OnDestroyed();
}

void ReziRivOruruzoEventBadge::handleEventChanged() {
    OnEnabled();
    setVisible();
}
void ReziRivOruruzoEventBadge::setVisible() {
    auto event = ReziRivOruruzoEvent::instance();
    bool isOpen = event && event->IsActive();
    Object().SetActive(isOpen);
    setMapObjectVisible(isOpen);
}
void ReziRivOruruzoEventBadge::onTick() {
    auto event = ReziRivOruruzoEvent::instance();
    if (event && event->IsActive()) ShowTimeLeft(TimerLabel, Clock, event->TimeLeft());
    setVisible();
}

void ReziRivOruruzoEventBadge::OnEnabled() {
    auto event = ReziRivOruruzoEvent::instance();
    int goal = event && event->Bundle() ? event->Bundle()->GetGoalAmount() : 0;
    if (goal <= 0) return;
    if (GoalImage) GoalImage->SetPicture(event->GetGoalSprite());
    if (Meter) Meter->SetFill(event->GetCompletionPercentage(), goal);
    setDiscount(*event);
}
void ReziRivOruruzoEventBadge::setDiscount(const ReziRivOruruzoEvent& event) {
    int percent = int(std::lround(event.GetDiscount() * 100));
    CGUtil::SetActive(FreeParent, percent == 100);
    CGUtil::SetActive(DiscountParent, percent > 0 && percent != 100);
    CGUtil::SetText(DiscountText, Localizer::Percent(percent));
}

void ReziRivOruruzoEventBadge::OnClick() {
    auto world = WorldButtons::instance();
    auto event = ReziRivOruruzoEvent::instance();
    if (!world || world->EventBadgePressed() || !event) return;
    world->SetEventBadgePressed(true);
    event->Tapped();
}
}
