/*
 * Shows players what leaving would cost them. Warn() collects the losses of the running events,
 * has AddIcon() copy the model for each one with a picture, and adds the row of wins if that is at
 * stake. It opens the panel only if something was found, and its answer tells the caller whether
 * to hold the leaving back.
 */
#include "board/screens/out_of_moves/event_losses.h"
#include "app/game/streak_events.h"
#include "app/store/redeemable_item.h"
#include "board/level/board_util.h"
#include "core/util/objects.h"
#include "engine/render/text/label.h"
#include "engine/ui/tweens.h"
#include "services/service_manager.h"
#include "services/social/social_events_manager.h"

void EventLosses::Describe(Fields& fields) { ENGINE_FIELDS(EventLossPanel, EventLossIconClone, SlowAndSteadyPrefail); }

static void AddIcon(const Ref<engine::Image>& model, const PrefailData& loss) {
    auto icon = engine::Copy(&model->Object(), model->Object().Parent());
    if (!icon) return;
    icon->Find<engine::Image>()->SetPicture(loss.Sprite);
    icon->SetActive(true);
    auto amount = icon->FindBelow<engine::Label>(Self::Include, Hidden::Include);
    // A single loss shows just its picture; a loss of 3 gets the number 3.
    if (!amount || loss.Amount < 2) return;
    amount->SetText(std::to_string(loss.Amount));
    amount->Object().SetActive(true);
}

bool EventLosses::Warn() {
    // An open panel means the warning has been given. Stopping here also keeps the icons from
    // being copied twice.
    if (!EventLossPanel || EventLossPanel->Active()) return false;
    bool isAtStake = false;
    for (auto& loss : ServiceManager::SocialEventsManager().GetPrefailData()) {
        if (!loss.Sprite) continue;
        isAtStake = true;
        if (EventLossIconClone) AddIcon(EventLossIconClone, loss);
    }
    CGUtil::SetActive(EventLossIconClone, false);
    // Whoever gets something into a level has a row of wins to lose. The endless path costs none.
    auto steady = StreakEvents->SlowAndSteady;
    bool hasRow = steady && !BoardUtil::IsInfinitePath() && !steady->GetInLevelBonuses().empty();
    CGUtil::SetActive(SlowAndSteadyPrefail, hasRow);
    if (!isAtStake && !hasRow) return false;
    EventLossPanel->SetActive(true);
    EventLossPanel->SetLocalScale(0);
    engine::Scale(EventLossPanel, 1, 0.25f).With(Ease::OutBack);
    return true;
}
