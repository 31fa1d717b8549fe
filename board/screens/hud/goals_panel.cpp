#include "board/screens/hud/goals_panel.h"
#include "board/level/board_util.h"
#include "board/rules/board_model.h"
#include "board/rules/companion/companion_and_rival.h"
#include "board/screens/hud/goal_tracker_view.h"
#include "core/util/objects.h"
#include "engine/render/text/label.h"
#include "engine/ui/image.h"

static const Register<GoalsPanel> registered("GoalsPanel");

void GoalsPanel::Describe(Fields& fields) { ENGINE_FIELDS(GoalTrackerView, GoalTrackerViews); }

static bool HasTrophy() {
    auto* board = BoardUtil::BoardModel();
    return board && board->Walkers.MyCompanionMode != BoardModel::CompanionMode::NONE;
}

// The fewer there are, the larger they are. Their counts shrink less than their pictures.
static void PlaceInRow(class GoalTrackerView& view, std::size_t index, std::size_t total) {
    constexpr float rowWidth = 216, viewWidth = 84, widest = 106, countSize = 32, smallestCount = 27;
    float width = std::min(widest, rowWidth / float(total)), scale = std::min(1.f, width / viewWidth);
    view.Object().SetLocalPosition({width * (float(index) - float(total - 1) / 2), 2.5f, 0});
    view.Object().SetLocalScale(scale);
    if (view.GoalText) view.GoalText->SetSize(std::max(countSize, smallestCount / scale));
}

void GoalsPanel::InitFromGoalTrackers(const std::vector<std::shared_ptr<GoalTrackerModel>>& trackers) {
    bool hasTrophy = HasTrophy();
    std::size_t total = trackers.size() + std::size_t(hasTrophy);
    if (!GoalTrackerView || GoalTrackerViews.empty() || !total) return;
    bool isSingle = total == 1;
    CGUtil::SetActive(GoalTrackerView, isSingle);
    for (auto& view : GoalTrackerViews) CGUtil::SetActive(view, false);
    if (isSingle)
        return hasTrophy ? GoalTrackerView->InitTrophyTracker(false)
                         : GoalTrackerView->InitFromGoalTracker(*trackers.front(), false);

    std::size_t places = std::min(total, GoalTrackerViews.size());
    for (std::size_t i = 0; i < places; i++) {
        auto& view = GoalTrackerViews[i];
        if (!view) continue;
        view->Object().SetActive(true);
        PlaceInRow(*view, i, places);
        if (hasTrophy && i + 1 == places)
            view->InitTrophyTracker(false);
        else
            view->InitFromGoalTracker(*trackers[i], false);
    }
}

void GoalsPanel::SetGoalImageVisible(bool isVisible) {
    if (GoalTrackerView && GoalTrackerView->GoalImage) GoalTrackerView->GoalImage->SetEnabled(isVisible);
}
