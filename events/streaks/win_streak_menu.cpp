/*
 * Shows the win streak as a row of steps with their rewards. Fill reads the wins and stages from
 * the active event and switches marks, glow and texts to match; around a level it also swaps the
 * play button for the one to continue. A newly reached stage lets its trophy fall into place. The
 * event's flags decide this, and they are cleared only when the menu is destroyed.
 */
#include "events/streaks/win_streak_menu.h"
#include "app/store/redeemable_item.h"
#include "core/events/global_event.h"
#include "core/util/objects.h"
#include "engine/ui/image.h"
#include "events/streaks/win_streak_event.h"
#include "ui/reward_cluster.h"

static const Register<WinStreakEventMenu> registered("WinStreakEventMenu");

Ref<BaseEvent> WinStreakEventMenu::Event() const { return WinStreakEvent::instance(); }
OzmEvent<>& WinStreakEventMenu::StatusChanged() const { return GlobalEvent->WinStreakEventChanged; }

void WinStreakEventMenu::Describe(Fields& fields) {
    EventMenu::Describe(fields);
    ENGINE_FIELDS(PlayButton, ContinueButton, Glows, Sparkles, CheckMarks, Trophies, RewardClusters, ForLost,
                  ForOthers);
    fields("SetFromPostGame", &WinStreakEventMenu::SetFromPostGame);
}

void WinStreakEventMenu::Fill() {
    auto event = WinStreakEvent::instance();
    int streak = event->GetPlayerWins();
    auto& stages = event->Milestones();
    // Rewards are filled in only if there are exactly as many clusters as stages; otherwise none
    // is touched.
    for (std::size_t i = 0; stages.size() == RewardClusters.size() && i < stages.size(); i++)
        if (RewardClusters[i]) RewardClusters[i]->Init(RedeemableItem::Create(stages[i].Rewards));
    // With a row of 2, marks and sparkles 0 and 1 are on, and the glow is on index 2.
    for (int i = 0; i < int(CheckMarks.size()); i++) CGUtil::SetActive(CheckMarks[i], i < streak);
    for (int i = 0; i < int(Sparkles.size()); i++) CGUtil::SetActive(Sparkles[i], i < streak);
    // What the next win reaches.
    for (int i = 0; i < int(Glows.size()); i++) CGUtil::SetActive(Glows[i], i == streak);
    // streakLost may still be set from an earlier level, so a row that has begun again hides the
    // loss.
    bool isLost = event->streakLost && streak == 0;
    for (auto& part : ForLost) CGUtil::SetActive(part, isLost);
    for (auto& part : ForOthers) CGUtil::SetActive(part, !isLost);
    if (IsAroundLevel()) SetFromPostGame();
    // Trophies count from 0, so a row of 1 drops the first. A row longer than the list drops none.
    if (event->newMilestoneReached && streak > 0 && streak <= int(Trophies.size())) DropTrophy(Trophies[streak - 1]);
}

// It falls onto its step and gives way a little.
void WinStreakEventMenu::DropTrophy(const Ref<engine::Image>& trophy) {
    constexpr float untilTheMenuIsThere = 0.4f, height = 120, fall = 0.3f, squash = 0.12f;
    if (!trophy) return;
    Ref<SceneObject> cup(trophy->Object());
    // Read before the cup is lifted, as this is where the fall must end.
    float ground = cup->LocalPosition().y;
    cup->SetLocalPosition({cup->LocalPosition().x, ground + height, 0});
    engine::MoveLocalY(cup, ground, fall).Delay(untilTheMenuIsThere).With(Ease::InQuad);
    // The cup lands after 0.7 seconds, is flattened for 0.12 and takes 0.24 to spring back.
    After(untilTheMenuIsThere + fall, [cup] {
        engine::Scale(cup, {1.15f, 0.8f, 1}, squash);
        engine::Scale(cup, 1, 2 * squash).Delay(squash).With(Ease::OutBack);
    });
}

void WinStreakEventMenu::SetFromPostGame() {
    // The buttons change only together, so a missing one can't leave the menu without either.
    if (!PlayButton || !ContinueButton) return;
    PlayButton->SetActive(false);
    ContinueButton->SetActive(true);
}

void WinStreakEventMenu::OnDestroyed() {
    if (auto event = WinStreakEvent::instance()) event->newMilestoneReached = event->streakLost = false;
    EventMenu::OnDestroyed();
}
