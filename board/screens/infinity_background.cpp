#include "board/screens/infinity_background.h"
#include "board/level/board_util.h"
#include "engine/ui/canvas.h"
#include "engine/ui/ui_rect.h"

static const Register<InfinityBackground> registered("InfinityBackground");

void InfinityBackground::Describe(Fields& fields) {
    fields("BG1", BG1);
    fields("BG2", BG2);
    fields("ShiftAmount", ShiftAmount);
    fields("Shift", &InfinityBackground::Shift);
    fields("Remove", &InfinityBackground::Remove);
}

void InfinityBackground::OnStart() {
    SetAlpha(0);
    engine::Schedule->Value(this, 0, 1, 1, [this](float alpha) { SetAlpha(alpha); });
    SetCamera();
    if (!BG1 || !BG2) return;
    width = BG1->Size().x;
    BG1->SetPosition({0, 0});
    BG2->SetPosition({width, 0});
}
void InfinityBackground::OnDestroyed() {
    engine::CancelTweens(&Object());
    for (auto& copy : {BG1, BG2})
        if (copy) engine::CancelTweens(&copy->Object());
}

void InfinityBackground::SetCamera() {
    auto canvas = Object().FindBelow<engine::Canvas>();
    if (!canvas) return;
    canvas->Viewer = BoardUtil::BoardCamera();
    canvas->PlaneDistance = 200;
    canvas->SortingOrder = 1;
}
void InfinityBackground::SetAlpha(float alpha) {
    if (auto group = Object().Find<engine::CanvasGroup>()) group->Alpha = alpha;
}

void InfinityBackground::Shift() {
    constexpr float untilItSlides = 0.5f, sliding = 1, untilItHasGone = 2;
    if (!BG1 || !BG2) return;
    for (auto& copy : {BG1, BG2}) {
        Vector2 from = copy->Position();
        auto slide = [copy](Vector2 at) { copy->SetPosition(at); };
        engine::Schedule->Value(&copy->Object(), from, Vector2{from.x - ShiftAmount, from.y}, sliding, slide)
            .Delay(untilItSlides)
            .With(Ease::InOutSine);
    }
    After(untilItHasGone, [this] { Wrap(); });
}

void InfinityBackground::Wrap() {
    if (BG1->Position().x <= -width) BG1->SetPosition({BG2->Position().x + width, 0});
    if (BG2->Position().x <= -width) BG2->SetPosition({BG1->Position().x + width, 0});
}

void InfinityBackground::Remove() {
    SetAlpha(0);
    engine::Destroy(&Object());
}
