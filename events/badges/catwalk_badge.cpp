/*
 * Shows the catwalk on a badge with a meter, a clock and a button, and runs a separate timer for
 * the same event. The badge leaves Event() as the base has it and asks CatwalkEvent::instance()
 * instead, so it brings its own visibility, tick and click. CatwalkEventChanged and Tick are
 * registered from creation to destruction, also while the badge is hidden, so that it can come
 * back.
 */
#include "core/events/global_event.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "engine/render/text/label.h"
#include "events/badges/event_badge_controller.h"
#include "events/catwalk_event.h"
#include "ui/base_meter.h"
#include "ui/event_timer.h"
#include "ui/text_fixer.h"
#include "ui/world_buttons.h"

namespace {

// The catwalk is open, or its last clothes are sold.
class CatwalkEventBadge : public EventBadgeController {
public:
    void Describe(Fields& fields) override {
        EventBadgeController::Describe(fields);
        ENGINE_FIELDS(ProgressText, Meter, FreeParent);
    }
    void OnEnabled() override;
    void OnDestroyed() override {
        GlobalEvent->CatwalkEventChanged.UnRegister(this, &CatwalkEventBadge::handleEventChanged);
        EventBadgeController::OnDestroyed();
    }
    void OnClick() override {
        auto world = WorldButtons::instance();
        auto event = CatwalkEvent::instance();
        if (!world || world->EventBadgePressed() || !event) return;
        // The flag lives in WorldButtons and is shared by the badges: while it is set, a tap on
        // this one or on another does nothing. It isn't cleared here.
        world->SetEventBadgePressed(true);
        event->Tapped();
    }

    Ref<BaseMeter> Meter;

    // What is written on the meter.
    Ref<engine::Label> ProgressText;

    Ref<SceneObject> FreeParent;

protected:
    void registerForEvents() override {
        GlobalEvent->CatwalkEventChanged.Register(this, &CatwalkEventBadge::handleEventChanged);
        EventBadgeController::registerForEvents();
    }
    // The base would ask Event(), which this class never fills, and would hide the badge. This one
    // also stays through the last chance, and leaves the map object alone.
    void setVisible() override {
        auto event = CatwalkEvent::instance();
        Object().SetActive(event && (event->IsActive() || event->IsActiveLastChance()));
    }
    void onTick() override {
        if (auto event = CatwalkEvent::instance())
            ShowTimeLeft(TimerLabel, Clock, event->IsActive() ? event->TimeLeft() : event->LastChanceTimeLeft());
        setVisible();
    }

private:
    void handleEventChanged() {
        // Called directly, so that the meter follows a change while the badge is already showing.
        OnEnabled();
        setVisible();
    }
    // There is something to open, or to buy: the bar is full, and has words in place of a count.
    void ShowFull(const char* term) {
        if (Meter) Meter->SetFill(1);
        FixedText(ProgressText, Localizer::Key(term));
        CGUtil::SetActive(FreeParent, true);
    }
};
const Register<CatwalkEventBadge> badge("ZaduduvAzuzodEventBadge");

void CatwalkEventBadge::OnEnabled() {
    auto event = CatwalkEvent::instance();
    if (!event) return;
    // The order decides: a complete catwalk announces its prize even during the last chance. After
    // both, fill and denominator are asked for the same count, so that they belong to one tier.
    if (event->IsCatwalkComplete()) return ShowFull("prize_ready");
    if (event->IsActiveLastChance()) return ShowFull("last_chance");
    int collected = event->GetCollected();
    if (Meter) Meter->SetFill(event->GetFillForCollected(collected), event->GetTierDenominator(collected));
    CGUtil::SetActive(FreeParent, false);
}

// What is left of the days on which it is open.
class CatwalkEventTimer : public EventTimer {
    void onTick() override {
        if (auto event = CatwalkEvent::instance()) ShowTimeLeft(TimerLabel, Object().Parent(), event->TimeLeft());
    }
};
const Register<CatwalkEventTimer> timer("ZaduduvAzuzodEventTimer");
}
