/*
 * Shows a counter on a piece and keeps it in step with the model. The text is made when a number
 * is first drawn, then rewritten and punched in size at each tick of the model's event. Alpha and
 * sorting layer set on the piece are handed on to it. Despawning drops the reference, so the next
 * number drawn makes a new text.
 */
#include "board/view/obstacles/timed_block_view.h"
#include "board/model/game_resource_manager.h"
#include "board/obstacles/timed_blocks.h"
#include "core/log/assert.h"
#include "engine/render/text/label.h"
#include "engine/render/tweens.h"

static const Register<MysteryBoxView> mysteryBox("MysteryBoxView");

TimedBlockModel* TimedBlockView::TimedModel() const { return ModelAs<TimedBlockModel>(); }

void TimedBlockView::InitFromBlockModel(BlockModel& model) {
    BlockView::InitFromBlockModel(model);
    // The drawing reads the model without a test of its own, so a view without a timed model must
    // not get there.
    if (TimedModel()) DrawTimerNumber();
}

void TimedBlockView::RegisterForEvents() {
    BlockView::RegisterForEvents();
    if (auto* timed = TimedModel()) Hear(timed->TimerTickEvent, &TimedBlockView::OnTimerTick);
}

void TimedBlockView::DrawTimerNumber() {
    // If the text could not be spawned it stays null, and the next tick tries again.
    if (!TimeText) AddTimerAttachment();
    if (TimeText) TimeText->SetText(std::to_string(TimedModel()->StepsToTrigger));
}

// It hangs on the picture, so that it is squashed and thrown along with it.
void TimedBlockView::AddTimerAttachment() {
    auto* manager = GameResourceManager::instance();
    auto made = manager && _childTransform ? manager->SpawnGameObject("timerText") : nullptr;
    if (!made) return;
    TimeText = made->Find<engine::Label>();
    Assert::That(TimeText != nullptr, "Corrupted text mesh prefab!");
    made->SetParent(_childTransform, Keep::LocalValues);
    // In the white circle of the picture.
    made->SetLocalPosition({0.18f, -0.16f, 0});
    if (TimeText) TimeText->SetAlpha(GetAlpha());
}

void TimedBlockView::OnTimerTick() {
    DrawTimerNumber();
    if (!TimeText) return;
    auto& text = TimeText->Object();
    // A tick may come while the last punch still runs. Without the stop and the reset, the new
    // punch would start from a swollen size.
    engine::CancelTweens(&text);
    text.SetLocalScale(1);
    engine::Scale(&text, 2, 0.75f).With(Ease::Punch);
}

void TimedBlockView::SetAlpha(float alpha) {
    BlockView::SetAlpha(alpha);
    if (TimeText) TimeText->SetAlpha(alpha);
}

void TimedBlockView::SetSpriteSortingLayer(std::string_view layer) {
    if (TimeText) TimeText->SetSortingLayer(layer);
    BlockView::SetSpriteSortingLayer(layer);
}

// The text goes with all else that hangs on the picture.
void TimedBlockView::OnDespawned() {
    TimeText = nullptr;
    BlockView::OnDespawned();
}
