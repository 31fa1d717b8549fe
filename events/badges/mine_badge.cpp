/*
 * Shows the mine event on a badge: progress towards the goal, the goal's picture and the discount.
 * It reads MineEvent::instance() and leaves Event() alone, so it replaces the base's visibility,
 * tick and click, but still uses the base's map object. A change of the event refreshes the
 * contents first and the visibility after; a tick renews the time and the visibility, not the
 * meter.
 */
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
class MineEventBadge : public EventBadgeController {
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
    void setDiscount(const MineEvent& event);
};
const Register<MineEventBadge> registered("ReziRivOruruzoEventBadge");

void MineEventBadge::Describe(Fields& fields) {
    EventBadgeController::Describe(fields);
    ENGINE_FIELDS(DiscountText, GoalImage, Meter, DiscountParent, FreeParent);
}

void MineEventBadge::registerForEvents() {
    GlobalEvent->MineEventChanged.Register(this, &MineEventBadge::handleEventChanged);
    EventBadgeController::registerForEvents();
}
void MineEventBadge::OnDestroyed() {
    GlobalEvent->MineEventChanged.UnRegister(this, &MineEventBadge::handleEventChanged);
    EventBadgeController::OnDestroyed();
}

void MineEventBadge::handleEventChanged() {
    OnEnabled();
    setVisible();
}
void MineEventBadge::setVisible() {
    auto event = MineEvent::instance();
    bool isOpen = event && event->IsActive();
    Object().SetActive(isOpen);
    // The base's setVisible isn't called, so the map object has to be switched here.
    setMapObjectVisible(isOpen);
}
void MineEventBadge::onTick() {
    auto event = MineEvent::instance();
    if (event && event->IsActive()) ShowTimeLeft(TimerLabel, Clock, event->TimeLeft());
    // Runs on each tick, also when the event is gone, which is what hides the badge at the end.
    setVisible();
}

void MineEventBadge::OnEnabled() {
    auto event = MineEvent::instance();
    // No event, no bundle and no goal all come out as 0, so past the next check the event can be
    // used without asking again.
    int goal = event && event->Bundle() ? event->Bundle()->GetGoalAmount() : 0;
    if (goal <= 0) return;
    if (GoalImage) GoalImage->SetPicture(event->GetGoalSprite());
    if (Meter) Meter->SetFill(event->GetCompletionPercentage(), goal);
    setDiscount(*event);
}
void MineEventBadge::setDiscount(const MineEvent& event) {
    // Rounded, because a fraction times 100 can land just below the whole number, and a plain cast
    // would then lose one percent.
    int percent = int(std::lround(event.GetDiscount() * 100));
    // At most one of the two shows: 100 counts as free, 1 to 99 as a discount, and 0 shows
    // neither. A discount of 0.25 gives 25 and shows DiscountParent.
    CGUtil::SetActive(FreeParent, percent == 100);
    CGUtil::SetActive(DiscountParent, percent > 0 && percent != 100);
    CGUtil::SetText(DiscountText, Localizer::Percent(percent));
}

void MineEventBadge::OnClick() {
    auto world = WorldButtons::instance();
    auto event = MineEvent::instance();
    if (!world || world->EventBadgePressed() || !event) return;
    world->SetEventBadgePressed(true);
    event->Tapped();
}
}
