/*
 * Builds a row of goals by copying a model slot for each goal, and on path and race levels once
 * more in front for the companion.
 */
#include "board/screens/goal_row.h"
#include "app/game/current_level.h"
#include "board/view/block_view.h"
#include "core/util/objects.h"
#include "engine/render/text/label.h"
#include "engine/ui/image.h"

// Sizes as shares of the model's picture.
constexpr float goalSize = 1, companionSize = 50.f / 35;

static void AddSlot(const Ref<SceneObject>& model, const std::shared_ptr<engine::Picture>& picture,
                    const std::string& text, float size) {
    auto slot = engine::Copy(model, model->Parent());
    if (!slot) return;
    // Switched on explicitly, as the model may be hidden from an earlier fill.
    slot->SetActive(true);
    if (auto image = slot->FindBelow<engine::Image>(Self::Skip)) {
        if (picture) image->SetPicture(picture);
        auto rect = image->Object().Find<engine::UIRect>();
        // A model picture 35 wide stays 35 for a goal and becomes 50 for the companion.
        rect->SetSize(rect->Size() * size);
        // Nothing stands below it.
        if (text.empty()) rect->SetPosition({rect->Position().x, 0});
    }
    CGUtil::SetText(slot->FindBelow<engine::Label>(), text);
}

void FillGoalRow(const Ref<SceneObject>& slot, std::string_view levelType, const std::vector<Goal>& goals) {
    if (!slot) return;
    if (CurrentLevel::IsPathOrRace(levelType)) AddSlot(slot, nullptr, "", companionSize);
    for (auto& goal : goals)
        AddSlot(slot, BlockView::GetSpriteFromBlockTypeAndColor(goal.BlockType, goal.Color), std::to_string(goal.Value),
                goalSize);
    // Hidden last and even without goals, so the model itself never shows as an empty slot.
    slot->SetActive(false);
}
