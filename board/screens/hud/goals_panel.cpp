/*
 * Shares the goals of a level out among views: a single one goes to the large view, several go to
 * the small ones, and a trophy counts as a goal. InitFromGoalTrackers() first hides what isn't
 * needed, then places and fills the small views in order. ViewOf() relies on that, as it looks
 * among the active ones.
 */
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

// Where a goal stands on the panel, and its parts in it. The count keeps its size however small the goal is.
static void Place(class GoalTrackerView& view, Vector3 place, float scale, Vector3 picture, Vector3 count, float size) {
    view.Object().SetLocalPosition(place);
    view.Object().SetLocalScale(scale);
    // The view's own scale applies to its parts as well, so it is divided out here. A count of
    // size 32 in a view of scale 0.65 is set to about 49 and looks like 32. The scale must not be
    // zero.
    if (view.GoalImage) view.GoalImage->Object().SetLocalPosition(picture / scale);
    if (view.GoalCheckmark) view.GoalCheckmark->SetLocalPosition(count / scale);
    if (!view.GoalText) return;
    view.GoalText->Object().SetLocalPosition(count / scale);
    view.GoalText->SetSize(size / scale);
}

// Up to three stand in a row, with their counts below them: the fewer, the larger. Four make a square.
static void Place(class GoalTrackerView& view, std::size_t index, std::size_t total) {
    constexpr float rowWidth = 216, viewWidth = 84, widest = 106, countSize = 32;
    if (total > 3) {
        // Even indices stand on the left, and the first two stand above.
        Vector3 place(index % 2 ? 54.f : -54.f, index < 2 ? 29.f : -27.f, 0);
        return Place(view, place, 0.65f, {-25, 0, 0}, {26, 0, 0}, countSize);
    }
    // Two goals get a width of 106 and full scale, at x = -53 and 53. Three get 72 and a scale of
    // about 0.86, at -72, 0 and 72.
    float width = std::min(widest, rowWidth / float(total)), scale = std::min(1.f, width / viewWidth);
    Vector3 place(width * (float(index) - float(total - 1) / 2), 2.5f, 0);
    // Multiplied here and divided again in the other Place(), these offsets shrink along with the
    // view.
    Place(view, place, scale, Vector3(0, 16, 0) * scale, Vector3(0, -36, 0) * scale, countSize);
}

void GoalsPanel::InitFromGoalTrackers(const std::vector<std::shared_ptr<GoalTrackerModel>>& trackers) {
    bool hasTrophy = HasTrophy();
    std::size_t total = trackers.size() + std::size_t(hasTrophy);
    if (!GoalTrackerView || GoalTrackerViews.empty() || !total) return;
    bool isSingle = total == 1;
    CGUtil::SetActive(GoalTrackerView, isSingle);
    for (auto& view : GoalTrackerViews) CGUtil::SetActive(view, false);
    // A single goal with a trophy means that there are no trackers, so front() is read only when
    // there is one.
    if (isSingle)
        return hasTrophy ? GoalTrackerView->InitTrophyTracker(false)
                         : GoalTrackerView->InitFromGoalTracker(*trackers.front(), false);

    std::size_t places = std::min(total, GoalTrackerViews.size());
    for (std::size_t i = 0; i < places; i++) {
        auto& view = GoalTrackerViews[i];
        if (!view) continue;
        view->Object().SetActive(true);
        Place(*view, i, places);
        // The trophy takes the last place even if goals have to be left out: four trackers and a
        // trophy on four views show three trackers and the trophy.
        if (hasTrophy && i + 1 == places)
            view->InitTrophyTracker(false);
        else
            view->InitFromGoalTracker(*trackers[i], false);
    }
}

Ref<GoalTrackerView> GoalsPanel::ViewOf(BlockTypes goal) const {
    // A hidden view may still hold the tracker of an earlier set-up.
    for (auto& view : GoalTrackerViews)
        if (view && view->Object().Active() && view->Counts(goal)) return view;
    return GoalTrackerView;
}

void GoalsPanel::SetGoalImageVisible(bool isVisible) {
    if (GoalTrackerView && GoalTrackerView->GoalImage) GoalTrackerView->GoalImage->SetEnabled(isVisible);
}
