/*
 * Shows the state of the event as a badge: a text, a meter, the time left, and a mark when
 * something waits for the player. OnEnabled draws text, meter and mark, and runs again whenever
 * the event signals a change. A tick renews just the clock and the visibility. A tap is handed to
 * the event, which chooses the menu to open.
 */
#include "core/events/global_event.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "engine/render/text/label.h"
#include "engine/ui/image.h"
#include "events/catwalk_event.h"
#include "events/event_badge_controller.h"
#include "ui/event_timer.h"
#include "ui/text_fixer.h"
#include "ui/world_buttons.h"

namespace {

// The catwalk is open, or its last clothes are sold.
class ZaduduvAzuzodEventBadge : public EventBadgeController {
public:
    void Describe(Fields& fields) override {
        EventBadgeController::Describe(fields);
        fields("ProgressText", ProgressText);
        fields("Meter", Meter);
        fields("FreeParent", FreeParent);
    }
    void OnEnabled() override;
    void OnDestroyed() override {
        GlobalEvent->ZaduduvAzuzodEventChanged.UnRegister(this, &ZaduduvAzuzodEventBadge::handleEventChanged);
        EventBadgeController::OnDestroyed();
    }
    void OnClick() override {
        auto world = WorldButtons::instance();
        auto event = ZaduduvAzuzodEvent::instance();
        // The flag is shared through the world's buttons and set before the event is told, so
        // further taps are dropped while it stands.
        if (!world || world->EventBadgePressed() || !event) return;
        world->SetEventBadgePressed(true);
        event->Tapped();
    }

    Ref<engine::Label> ProgressText;
    Ref<engine::Image> Meter;

    // There is something to open, or to buy.
    Ref<SceneObject> FreeParent;

protected:
    void registerForEvents() override {
        GlobalEvent->ZaduduvAzuzodEventChanged.Register(this, &ZaduduvAzuzodEventBadge::handleEventChanged);
        EventBadgeController::registerForEvents();
    }
    void setVisible() override {
        auto event = ZaduduvAzuzodEvent::instance();
        Object().SetActive(event && (event->IsActive() || event->IsActiveLastChance()));
    }
    void onTick() override {
        // Once the event isn't active, the clock counts down the last chance instead.
        if (auto event = ZaduduvAzuzodEvent::instance())
            ShowTimeLeft(TimerLabel, Clock, event->IsActive() ? event->TimeLeft() : event->LastChanceTimeLeft());
        // Time can run out without a signal, so the badge checks with each tick whether it still
        // has a reason to be seen.
        setVisible();
    }

private:
    void handleEventChanged() {
        OnEnabled();
        setVisible();
    }
    void Show(const std::string& text, float share, bool isReady) {
        FixedText(ProgressText, text);
        if (Meter) {
            Meter->FillAmount = share;
            // Shorter instead of cut, so that its end stays round.
            Meter->Object().Find<engine::UIRect>()->SetAnchors({0, 0}, {share, 1});
        }
        CGUtil::SetActive(FreeParent, isReady);
    }
};
const Register<ZaduduvAzuzodEventBadge> badge("ZaduduvAzuzodEventBadge");

void ZaduduvAzuzodEventBadge::OnEnabled() {
    auto event = ZaduduvAzuzodEvent::instance();
    if (!event) return;
    // The order matters: a full catwalk has no present stage to count, and in the last chance the
    // count no longer helps. Both show a full meter and the mark.
    if (event->IsCatwalkComplete()) return Show(Localizer::Key("prize_ready"), 1, true);
    if (event->IsActiveLastChance()) return Show(Localizer::Key("last_chance"), 1, true);
    int collected = event->GetCollected();
    // Numbers are those of the present stage, not of the whole way. With stages of 10 and 20
    // pieces, 14 collected read as 4/20 and fill the meter to 0.2.
    auto count = std::to_string(event->GetTierNumerator(collected)) + "/" +
                 std::to_string(event->GetTierDenominator(collected));
    Show(count, event->GetFillForCollected(collected), false);
}

// What is left of the days on which it is open.
class ZaduduvAzuzodEventTimer : public EventTimer {
    // Follows the open days alone, and doesn't turn to the last chance as the badge does.
    void onTick() override {
        if (auto event = ZaduduvAzuzodEvent::instance()) setTimerLabel(double(event->TimeLeft()));
    }
};
const Register<ZaduduvAzuzodEventTimer> timer("ZaduduvAzuzodEventTimer");
}
