/*
 * Shows how much of each tracked resource has been collected, as a picture with a count. The panel
 * gives its trackers to the views in order and hides the views left over. With CollectAnimation
 * on, a view in the panel follows its tracker: a collected piece renews the count, makes the view
 * pulse and sends a block flying from its tile to the picture. A popup view is filled at set-up
 * and doesn't register.
 */
#include "board/screens/hud/resource_panel.h"
#include "board/level/resource_tracker_model.h"
#include "board/model/board_config.h"
#include "board/model/game_resource_manager.h"
#include "board/view/block_pictures.h"
#include "board/view/board_view.h"
#include "core/log/assert.h"
#include "core/util/objects.h"
#include "engine/render/text/label.h"
#include "engine/ui/image.h"

static const Register<ResourceTrackerView> resourceTrackerView("ResourceTrackerView");
static const Register<ResourcePanel> resourcePanel("ResourcePanel");

void ResourceTrackerView::Describe(Fields& fields) { ENGINE_FIELDS(ResourceImage, ResourceText); }

void ResourceTrackerView::InitFromResourceTracker(ResourceTrackerModel& tracker, bool isPopup) {
    _resourceTracker = tracker;
    // Has to be set before the first text update, which reads it to choose between pulsing and
    // hiding.
    _animateTextOnUpdate = !isPopup;
    // One event drives both the count and the flight, so it is registered for both or for neither.
    if (!isPopup && BoardConfig::instance().CollectAnimation)
        tracker.ResourceCollectedEvent.Register(this, &ResourceTrackerView::onCollectResource);
    updateResourceTextFromModel();
    if (!ResourceImage || !tracker.MyBlockModel) return;
    auto name = GameResourceManager::ViewName(*tracker.MyBlockModel);
    ResourceImage->SetPicture(LevelEditorUtil::GetSpriteForBlockType(name));
}

void ResourceTrackerView::OnDestroyed() {
    if (_resourceTracker)
        _resourceTracker->ResourceCollectedEvent.UnRegister(this, &ResourceTrackerView::onCollectResource);
}

void ResourceTrackerView::updateResourceTextFromModel() {
    if (!_resourceTracker || !ResourceText) return;
    ResourceText->SetText(std::to_string(_resourceTracker->Progress));
    // Switches the text's parent, so that whatever else hangs there comes and goes with the
    // number.
    if (!_animateTextOnUpdate)
        return CGUtil::SetActive(ResourceText->Object().Parent(), _resourceTracker->Progress > 0);
    // Pieces may come faster than the pulse ends. Cancelling lets each one start it anew, without
    // two tweens pulling at the same scale.
    engine::CancelTweens(&Object());
    engine::ScaleX(&Object(), 1.2f, 0.1f).Then(this, [this] {
        engine::Scale(&Object(), 1, 0.5f).With(Ease::OutElastic);
    });
}

void ResourceTrackerView::onCollectResource(TileModel* tile, BlockModel* block, float) {
    constexpr float seconds = 1, endScale = 0.75f;
    // Comes before the checks, so the count is right even when no block can fly or the picture is
    // hidden.
    updateResourceTextFromModel();
    if (!tile || !block || !ResourceImage || !ResourceImage->Object().ActiveInTree()) return;
    BoardView::FlyBlockOnBoard(block->BlockName(), BoardView::BoardTransform({float(tile->X()), float(tile->Y()), 0}),
                               ResourceImage->Object().Position(), endScale, seconds, Ease::Linear, {}, true);
}

void ResourcePanel::Describe(Fields& fields) { ENGINE_FIELDS(ResourceTrackerViews); }

void ResourcePanel::InitFromResourceTrackers(const std::vector<std::shared_ptr<ResourceTrackerModel>>& trackers) {
    if (trackers.empty()) return Object().SetActive(false);
    Assert::That(trackers.size() <= ResourceTrackerViews.size(),
                 "We don't have enough views to show all the resources");
    // Runs over the views, not the trackers: with 2 trackers and 3 views the third is switched
    // off.
    for (std::size_t i = 0; i < ResourceTrackerViews.size(); i++) {
        auto& view = ResourceTrackerViews[i];
        bool isUsed = i < trackers.size();
        CGUtil::SetActive(view, isUsed);
        if (isUsed && view) view->InitFromResourceTracker(*trackers[i], false);
    }
}
