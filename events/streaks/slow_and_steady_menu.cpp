/*
 * Builds the tortoise's track, and the panel that shows what a loss takes away. Fill reads the
 * wins and the track's length from the active event; LayTrack then copies a model place for each
 * step, and PlaceTortoise puts the tortoise on the last step won or lets it walk there. Scrolling
 * shifts the hills behind. The panel shares nothing with the track but the event, from which it
 * takes two sets of bonuses that it shows in turn.
 */
#include "events/streaks/slow_and_steady_menu.h"
#include "app/store/redeemable_item.h"
#include "core/events/global_event.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "engine/ui/scroll_view.h"
#include "engine/ui/ui_rect.h"
#include "events/streaks/slow_and_steady_event.h"
#include "ui/reward_cluster.h"

static const Register<SlowAndSteadyMenuMilestone> milestone("SlowAndSteadyMenuMilestone");
static const Register<SlowAndSteadyEventMenu> menu("SlowAndSteadyEventMenu");
static const Register<SlowAndSteadyOOM> loss("SlowAndSteadyOOM");

void SlowAndSteadyMenuMilestone::Describe(Fields& fields) {
    ENGINE_FIELDS(Parent, CheckpointFlag, RewardMilestone, Ground, Sign, WiderWithEachGift, Next, Reached);
}
void SlowAndSteadyMenuMilestone::Init(const std::vector<std::shared_ptr<RedeemableItem>>& rewards, bool claimed,
                                      int index, bool isCheckpoint) {
    CGUtil::SetActive(Parent, index > 0);
    // Step 0 is only the start of the track, so it stays hidden and gets neither rewards nor a
    // tick.
    if (index <= 0) return;
    CGUtil::SetActive(CheckpointFlag, isCheckpoint);
    if (!RewardMilestone) return;
    RewardMilestone->Init(rewards);
    // Each reward after the first widens the sign. If a sign of 100 grows by 60 for each, three
    // rewards need 220; a place 150 wide leaves 138, so sign and gifts shrink to 138/220, about
    // 0.63. What fits keeps its size. Both start from their present values, so a second call on
    // the same place would add up.
    if (Sign && rewards.size() > 1) {
        constexpr float gap = 12;
        float width = Sign->Size().x + WiderWithEachGift * float(rewards.size() - 1);
        // Where there are many, they are smaller: the next sign stands close by.
        float share = std::min((Object().Find<engine::UIRect>()->Size().x - gap) / width, 1.f);
        Sign->SetSize({width * share, Sign->Size().y});
        auto& gifts = RewardMilestone->Object();
        gifts.SetLocalScale(gifts.LocalScale() * share);
    }
    ShowClaimed(claimed);
}
void SlowAndSteadyMenuMilestone::ShowClaimed(bool claimed) {
    if (RewardMilestone) CGUtil::SetActive(RewardMilestone->CheckMark, claimed);
    for (auto& part : Reached) CGUtil::SetActive(part, claimed);
}
void SlowAndSteadyMenuMilestone::ShowNext(bool isNext) { CGUtil::SetActive(Next, isNext); }

// ---------------------------------------------------------------------- The track

Ref<BaseEvent> SlowAndSteadyEventMenu::Event() const { return SlowAndSteadyEvent::instance(); }
OzmEvent<>& SlowAndSteadyEventMenu::StatusChanged() const { return GlobalEvent->SlowAndSteadyEventChanged; }

void SlowAndSteadyEventMenu::Describe(Fields& fields) {
    EventMenu::Describe(fields);
    ENGINE_FIELDS(EventSubText, ScrollRect, FinishLine, DirectionArrowClone, Tortuga, MilestoneClone, Footprints,
                  CurrentRewards, AllCompleteRewards, Mountains, Bushes, MountainSpeed, BushSpeed, AllComplete,
                  MilestoneIncrement, MilestoneRise, TortugaOffset, TortugaStart, FinishLineOffset, DirectionOffset,
                  DirectionIncrement);
    fields("HandleValueChanged", &SlowAndSteadyEventMenu::HandleValueChanged);
}

void SlowAndSteadyEventMenu::Fill() {
    // The hills' starting places must be read before LayTrack, which ends by moving them.
    if (Mountains) _mountainsStart = Mountains->Position().x;
    if (Bushes) _bushesStart = Bushes->Position().x;
    auto event = SlowAndSteadyEvent::instance();
    int steps = event->GetPlayerWins(), all = event->GetWinsToCompleteAllMilestones();
    LayTrack(steps, all);
    ShowBonuses(steps, all);
}

static void SetX(const Ref<engine::UIRect>& rect, float x) {
    if (rect) rect->SetPosition({x, rect->Position().y});
}

void SlowAndSteadyEventMenu::LayTrack(int steps, int all) {
    auto event = SlowAndSteadyEvent::instance();
    Ref<SlowAndSteadyMenuMilestone> arrived;
    if (MilestoneClone) {
        auto& model = MilestoneClone->Object();
        // Both ends count, so a track of 10 steps has 11 places. With 4 wins, places 1 to 4 are
        // ticked and 5 is marked as next.
        for (int step = 0; step <= all; step++) {
            auto place = engine::Copy(&model, model.Parent());
            if (!place) break;
            place->SetActive(true);
            auto milestone = place->Find<SlowAndSteadyMenuMilestone>();
            milestone->Init(event->GetBonusesForWins(step), steps >= step, step, false);
            milestone->ShowNext(step == steps + 1);
            if (milestone->Ground) milestone->Ground->SetLocalPosition({0, RiseOf(step), 0});
            if (step == steps) arrived = milestone;
        }
        model.SetActive(false);
    }
    SetX(FinishLine, float(all) * MilestoneIncrement + FinishLineOffset);
    // A row longer than the track matches no place, so arrived stays empty and the tortoise
    // doesn't walk.
    PlaceTortoise(steps, all, event->newStepReached ? arrived : nullptr);
    if (DirectionArrowClone) {
        auto& model = DirectionArrowClone->Object();
        // An arrow for every three full steps: 10 steps give three, by default at 350, 650 and
        // 950.
        for (int i = 0; i < all / 3; i++)
            if (auto sign = engine::Copy(&model, model.Parent()))
                SetX(sign->Find<engine::UIRect>(), DirectionOffset + DirectionIncrement * float(i));
        model.SetActive(false);
    }
    for (int i = 0; i < int(Footprints.size()); i++) CGUtil::SetActive(Footprints[i], i < steps);
    if (!ScrollRect || !ScrollRect->Content) return;
    auto& content = ScrollRect->Content;
    // Two steps of room are added behind the last one. By default 10 steps make 1800, and 4 wins
    // then shift the content to -600.
    content->SetSize({float(all) * MilestoneIncrement + 2 * MilestoneIncrement, content->Size().y});
    SetX(content, -MilestoneIncrement * float(steps));
    // Brings the hills in line with the scroll position at once, before anyone drags.
    HandleValueChanged(ScrollRect->Position().x);
}

// To a step that was just won it walks, and only then that is ticked.
void SlowAndSteadyEventMenu::PlaceTortoise(int steps, int all, const Ref<SlowAndSteadyMenuMilestone>& arrived) {
    constexpr float untilTheMenuIsThere = 0.4f, walk = 0.8f;
    if (!Tortuga) return;
    auto placeOf = [&](int step) {
        // By default step 4 lies at 4 * 150 + 155 = 755, while the start has its own place at 125.
        // Steps past the end count as the last.
        float x = step > 0 ? float(std::min(step, all)) * MilestoneIncrement + TortugaOffset : TortugaStart;
        return Vector2(x, RiseOf(std::min(step, all)));
    };
    Vector2 to = placeOf(steps), from = arrived ? placeOf(steps - 1) : to;
    // The tortoise is put at its goal first, so that the goal can be read in local coordinates.
    // Then it is set back by the difference between the two steps and walks that stretch.
    Tortuga->SetPosition({to.x, Tortuga->Position().y + to.y});
    if (!arrived) return;
    Ref<SceneObject> tortoise(Tortuga->Object());
    Vector3 end = tortoise->LocalPosition();
    tortoise->SetLocalPosition({end.x + from.x - to.x, end.y + from.y - to.y, 0});
    engine::MoveLocal(tortoise, end, walk).Delay(untilTheMenuIsThere).With(Ease::InOutQuad);
    // Init has ticked this place already, so the tick is taken back until the walk ends after 1.2
    // seconds.
    arrived->ShowClaimed(false);
    After(untilTheMenuIsThere + walk, [arrived] {
        if (arrived) arrived->ShowClaimed(true);
    });
}

void SlowAndSteadyEventMenu::ShowBonuses(int steps, int all) {
    CGUtil::SetActive(CurrentRewards, false);
    CGUtil::SetActive(AllComplete, steps >= all);
    if (AllCompleteRewards) AllCompleteRewards->Init(SlowAndSteadyEvent::instance()->GetCurrentBonuses());
    CGUtil::SetText(EventSubText,
                    Localizer::Key(steps < all ? "slow_and_steady_event_desc" : "slow_and_steady_maintain"));
}

void SlowAndSteadyEventMenu::HandleValueChanged(float position) {
    // Reckoned from the starting places and not from the present ones, so repeated calls don't add
    // up. By default, position 0.5 moves the mountains 10 to the left and the bushes 25.
    SetX(Mountains, _mountainsStart - position * MountainSpeed);
    SetX(Bushes, _bushesStart - position * BushSpeed);
}

void SlowAndSteadyEventMenu::OnDestroyed() {
    // LayTrack reads newStepReached, so it must last until the menu goes. Cleared here, the same
    // step isn't walked again at the next opening.
    if (auto event = SlowAndSteadyEvent::instance())
        event->newMilestoneReached = event->newStepReached = event->streakLost = false;
    EventMenu::OnDestroyed();
}

// ---------------------------------------------------------------------- What a loss costs

void SlowAndSteadyOOM::Describe(Fields& fields) { ENGINE_FIELDS(RewardsCurrent, RewardsNew, DownArrow); }

void SlowAndSteadyOOM::OnStart() {
    auto event = SlowAndSteadyEvent::instance();
    if (!event || !RewardsCurrent || !RewardsNew || !DownArrow) return Object().SetActive(false);
    // The present wins were already cut when the level began, so the row from before it counts.
    int reached = event->GetMilestonesCompletedForWins(event->GetWinsBeforeLevel());
    // Three gifts shrink the parent to two thirds, four or more to half. The parent carries this
    // because ShowLoss sets the cluster's own scale to 1 in each round.
    auto gifts = event->GetBonusesForMilestones(reached);
    RewardsCurrent->Init(gifts);
    // There is room for two in a row. More are smaller, and from five on there are two rows.
    if (auto place = RewardsCurrent->Object().Parent())
        place->SetLocalScale(place->LocalScale() * (2.f / float(std::clamp(int(gifts.size()), 2, 4))));
    // After three stages this shows the bonuses of two. With none reached it asks for -1, which
    // gives an empty list.
    RewardsNew->Init(event->GetBonusesForMilestones(reached - 1));
    ShowLoss();
}
void SlowAndSteadyOOM::OnDestroyed() {
    // OnStart gives up when a piece is missing, so each may be null here.
    for (auto& shown : {DownArrow, Ref<SceneObject>(RewardsCurrent ? &RewardsCurrent->Object() : nullptr),
                        Ref<SceneObject>(RewardsNew ? &RewardsNew->Object() : nullptr)})
        if (shown) engine::CancelTweens(shown);
}

// Again and again, as long as the panel is there.
void SlowAndSteadyOOM::ShowLoss() {
    auto popIn = [](const Ref<SceneObject>& object, float seconds) {
        object->SetLocalScale({0, 0, 1});
        object->SetActive(true);
        engine::Scale(object, 1, seconds).With(Ease::OutBack);
    };
    // A round lasts 3 seconds. The present bonuses pop in at once, and at 0.5 the arrow follows
    // and slides down until 2.0. At 1.5 the present bonuses shrink and the remaining ones pop in;
    // the arrow vanishes from 2.0 on, the remaining bonuses from 2.5 to 2.8.
    Ref<SceneObject> now(RewardsCurrent->Object()), later(RewardsNew->Object());
    later->SetActive(false);
    DownArrow->SetActive(false);
    // The last round left the arrow 35 lower.
    DownArrow->SetLocalPosition({});
    popIn(now, 0.3f);
    After(0.5f, [this, popIn] {
        popIn(DownArrow, 0.2f);
        engine::MoveLocalY(DownArrow, -35, 1.5f);
    });
    After(1.5f, [this, now, later, popIn] {
        engine::Scale(now, 0, 0.4f).With(Ease::InBack);
        engine::Scale(DownArrow, 0, 0.1f).Delay(0.5f);
        popIn(later, 0.5f);
    });
    After(2.5f, [later] { engine::Scale(later, 0, 0.3f).With(Ease::InBack); });
    After(3, [this] { ShowLoss(); });
}
