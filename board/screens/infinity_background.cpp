/*
 * Two equally wide pictures act as one endless strip. Shift raises the distance to reach and a
 * tween carries the current distance towards it, while Place turns that distance into a position
 * for each copy. OnStart reads the width first, because Place takes a remainder by twice that
 * width.
 */
#include "board/screens/infinity_background.h"
#include "core/util/board_cameras.h"
#include "engine/ui/canvas.h"
#include "engine/ui/ui_rect.h"

static const Register<InfinityBackground> registered("InfinityBackground");

void InfinityBackground::Describe(Fields& fields) {
    ENGINE_FIELDS(BG1, BG2, ShiftAmount);
    fields("Shift", &InfinityBackground::Shift);
    fields("Remove", &InfinityBackground::Remove);
}

void InfinityBackground::OnStart() {
    SetCamera();
    if (!BG1 || !BG2) return;
    width = BG1->Size().x;
    Place();
}

void InfinityBackground::SetCamera() {
    auto canvas = Object().FindBelow<engine::Canvas>();
    if (!canvas) return;
    canvas->Viewer = BoardCameras::Board();
    canvas->PlaneDistance = 200;
    canvas->SortingOrder = 1;
}

void InfinityBackground::Shift() {
    constexpr float untilItSlides = 0.5f, sliding = 1;
    if (!BG1 || !BG2) return;
    _goal += ShiftAmount;
    // The next board may come while it still slides.
    _slide.Cancel();
    // Starts from the distance reached so far, so a cut-off slide goes on without a jump.
    _slide = engine::Schedule
                 ->Value(this, _gone, _goal, sliding,
                         [this](float way) {
                             _gone = way;
                             Place();
                         })
                 .Delay(untilItSlides)
                 .With(Ease::InOutSine);
}

void InfinityBackground::Place() {
    // With a width of 100, a distance of 250 leaves 50, so the copies stand at -50 and 50. A
    // distance of 130 gives -130 and -30, and the first copy wraps round to 70.
    float first = std::fmod(_gone, 2 * width);
    auto place = [this](const Ref<engine::UIRect>& copy, float x) {
        copy->SetPosition({x <= -width ? x + 2 * width : x, 0});
    };
    place(BG1, -first);
    place(BG2, width - first);
}

void InfinityBackground::Remove() { engine::Destroy(&Object()); }
