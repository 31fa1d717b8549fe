/*
 * Fills the meters of the badges that lead to a milestone, either at their present state or as a
 * replay of the last win. For a replay ShowBefore puts the meter back to the earlier count and
 * AnimateGain moves it on from there. The pregame badge starts this by itself after a delay, while
 * a GainBadge waits for AnimateMeter.
 */
#include "events/badges/progression_badges.h"
#include "core/events/global_event.h"
#include "ui/base_meter.h"

static const Register<ProgressionEventPregameBadge> progression("ProgressionEventPregameBadge");
static const Register<FirstWinEventBadge> firstWin("FirstWinEventBadge");
static const Register<LostLoreEventBadge> lostLore("LostLoreEventBadge");

OzmEvent<>& ProgressionEventPregameBadge::StatusChanged() const { return GlobalEvent->ProgressionEventChanged; }
OzmEvent<>& FirstWinEventBadge::StatusChanged() const { return GlobalEvent->FirstWinEventChanged; }
OzmEvent<>& LostLoreEventBadge::StatusChanged() const { return GlobalEvent->LostLoreEventChanged; }

void StageBadge::setProgress() {
    auto event = Event();
    if (event && Meter && event->Milestone())
        Meter->SetFill(event->GetMilestoneProgress(), event->GetWinsToCompleteMilestone());
}

bool StageBadge::ShowBefore() {
    auto event = Event();
    int needed = event && Meter ? event->GetLastMilestoneWins() : 0;
    // Covers a missing event or meter as well as a missing stage, and keeps zero out of the
    // division. Callers may rely on all of these after true.
    if (needed <= 0) return false;
    Meter->SetFill(float(event->GetLastWinsTowardsMilestone()) / float(needed), needed);
    return true;
}
void StageBadge::AnimateGain(int gain, float delay) {
    if (!ShowBefore()) return;
    auto event = Event();
    // Capped at the end of the stage: 4 wins of 5 with a gain of 3 stop at 5, a full bar, not at
    // 7.
    int reached = std::min(event->GetLastWinsTowardsMilestone() + gain, event->GetLastMilestoneWins());
    Meter->AnimateFill(float(reached) / float(event->GetLastMilestoneWins()), delay);
}

void ProgressionEventPregameBadge::setProgress() {
    constexpr float untilTheScreenRests = 3;
    if (AnimateBar)
        AnimateGain(1, untilTheScreenRests);
    else
        StageBadge::setProgress();
}

void GainBadge::Describe(Fields& fields) {
    StageBadge::Describe(fields);
    ENGINE_FIELDS(MedalRT);
}

void GainBadge::setProgress() {
    if (!AnimateBar) return StageBadge::setProgress();
    auto event = Event();
    // The event has no win to replay, so the badge removes itself. Without an event it stays, and
    // ShowBefore then changes nothing.
    if (event && !event->GetAnimatePostGameWin())
        engine::Destroy(&Object());
    else
        ShowBefore();
}

void GainBadge::AnimateMeter() {
    auto event = Event();
    if (AnimateBar && event && event->GetAnimatePostGameWin()) AnimateGain(Gain(), 0);
}

void GainBadge::OnDestroyed() {
    // The replay is used up once this badge goes. A badge without AnimateBar leaves the flag
    // alone, so it can't use up a win that another has yet to show.
    if (auto event = AnimateBar ? Event() : nullptr) event->SetAnimatePostGameWin(false);
    StageBadge::OnDestroyed();
}

int LostLoreEventBadge::Gain() const {
    auto event = LostLoreEvent::instance();
    return event ? event->BooksEarnedInRound() : 0;
}
