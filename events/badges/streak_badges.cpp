/*
 * Shows what a streak has earned, and plays the step from the previous stage to the new one.
 * setProgress chooses between the plain picture and the animation, and both draw through
 * setBonuses, which each kind of badge supplies along with its event and the object to scale. The
 * mark of a new milestone is kept in the event, not in the badge.
 */
#include "events/badges/streak_badges.h"
#include "core/events/global_event.h"
#include "core/util/objects.h"
#include "ui/reward_cluster.h"

static const Register<WinStreakEventBadge> winStreak("WinStreakEventBadge");
static const Register<SlowAndSteadyEventBadge> slowAndSteady("SlowAndSteadyEventBadge");

void StreakBadge::setProgress() {
    auto event = Event();
    if (!event) return;
    if (AnimateBar && event->newMilestoneReached)
        animateNewBonus();
    else
        setBonuses(0);
}

void StreakBadge::animateNewBonus() {
    constexpr float untilTheScreenRests = 2.5f, away = 0.1f, back = 0.25f;
    // With 3 wins the cup for 2 is drawn first. After 2.5 seconds it shrinks for 0.1, is swapped
    // at scale 0, and grows back in 0.25.
    setBonuses(-1);
    auto shown = Shown();
    if (!shown) return;
    engine::Scale(shown, 0, away).With(Ease::InBack).Delay(untilTheScreenRests).Then(this, [this, shown] {
        // It may have ended meanwhile.
        if (Event()) setBonuses(0);
        // Runs even when the event has ended, or the object would stay at scale 0.
        engine::Scale(shown, 1, back).With(Ease::OutBack);
    });
}

void StreakBadge::OnDestroyed() {
    // A badge that doesn't animate leaves both flags alone, so the new milestone is still there
    // for one that does.
    if (auto event = AnimateBar ? Event() : nullptr) {
        event->SetAnimatePostGameWin(false);
        event->newMilestoneReached = false;
    }
    BaseEventBadge::OnDestroyed();
}

void WinStreakEventBadge::Describe(Fields& fields) {
    StreakBadge::Describe(fields);
    ENGINE_FIELDS(Trophy);
}
OzmEvent<>& WinStreakEventBadge::StatusChanged() const { return GlobalEvent->WinStreakEventChanged; }
Ref<SceneObject> WinStreakEventBadge::Shown() const { return Trophy ? &Trophy->Object() : nullptr; }
void WinStreakEventBadge::setBonuses(int offset) {
    if (!Trophy) return;
    // Event() is used unchecked, so a caller must have made sure that there is one.
    auto cup = WinStreakEvent::GetSpriteForWins(Event()->GetPlayerWins() + offset);
    Trophy->Object().SetActive(bool(cup));
    Trophy->SetPicture(cup);
}

void SlowAndSteadyEventBadge::Describe(Fields& fields) {
    StreakBadge::Describe(fields);
    ENGINE_FIELDS(Bonuses);
}
OzmEvent<>& SlowAndSteadyEventBadge::StatusChanged() const { return GlobalEvent->SlowAndSteadyEventChanged; }
Ref<SceneObject> SlowAndSteadyEventBadge::Shown() const { return Bonuses ? &Bonuses->Object() : nullptr; }
void SlowAndSteadyEventBadge::setBonuses(int offset) {
    auto event = Event();
    if (Bonuses) Bonuses->Init(event->GetBonusesForMilestones(event->GetMilestonesCompleted() + offset));
}
