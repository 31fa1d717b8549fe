/*
 * Picks one animation of the Pointer and starts it when the panel starts and again after each turn
 * of the screen. A part of the screen comes first, then the setting decides between one cell, a
 * fixed swap and the suggested move. The panel above supplies the hint and the lifted parts, and
 * its orientation event brings control back here.
 */
#include "story/tutorials/ftue_pointer.h"
#include "board/rules/hints/hint.h"
#include "core/log/assert.h"
#include "engine/ui/image.h"
#include "story/tutorials/ftue_object.h"
#include "story/tutorials/pointer.h"

static const Register<FTUEPointer> registered("FTUEPointer");

void FTUEPointer::Describe(Fields& fields) {
    ENGINE_FIELDS(MyPointerSetting, ForegroundItem, SourceCoordinate, DestinationCoordinate);
}

void FTUEPointer::OnStart() {
    _tutorialPointer = Object().Find<Pointer>();
    _associatedFtue = Object().FindAbove<FTUEObject>(Self::Skip);
    Assert::That(bool(_associatedFtue), "FTUEPointer was not set up correctly, needs to be on a ftue object");
    if (!_associatedFtue) return;
    _associatedFtue->OrientationChangedEvent.Register(this, &FTUEPointer::OnOrientationChanged);
    if (auto image = Object().Find<engine::Image>()) image->CatchesPointer = false;
    // Taken once. A later change of the panel's HintContext doesn't reach the pointer, and a turn
    // replays this same move.
    if (MyPointerSetting == PointerSetting::MoveWithActiveHint) _hintContext = _associatedFtue->HintContext;
    SetPointerToDestination();
}

void FTUEPointer::OnDestroyed() {
    if (_associatedFtue) _associatedFtue->OrientationChangedEvent.UnRegister(this, &FTUEPointer::OnOrientationChanged);
}

void FTUEPointer::SetPointerToDestination() {
    if (!_tutorialPointer) return;
    if (ForegroundItem != MoveableTutorialItem::Invalid) {
        auto screen = _associatedFtue ? _associatedFtue->ForegroundManipulator : nullptr;
        // With null the pointer hovers where it stands, and the rotation isn't applied.
        return _tutorialPointer->Follow(screen ? screen->GetTransform(ForegroundItem) : nullptr, CUSTOM_ROTATION);
    }
    switch (MyPointerSetting) {
    case PointerSetting::MoveFromOneTileToAnother:
        if (SourceCoordinate && DestinationCoordinate)
            _tutorialPointer->AnimateBetween(*SourceCoordinate, *DestinationCoordinate);
        break;
    case PointerSetting::PointToTile:
        if (SourceCoordinate) _tutorialPointer->AnimateTo(*SourceCoordinate);
        break;
    case PointerSetting::MoveWithActiveHint:
        if (_hintContext)
            _tutorialPointer->AnimateBetween(Vector2Int(_hintContext->SourceX, _hintContext->SourceY),
                                             Vector2Int(_hintContext->DestinationX, _hintContext->DestinationY));
        break;
    }
}

void FTUEPointer::OnOrientationChanged(bool) {
    // This has to come before the restart: it drops the target and the rotation that Follow sets.
    // Cell positions are worked out when an animation begins, so they are asked for anew after a
    // turn.
    if (_tutorialPointer) _tutorialPointer->CancelAnimations();
    engine::CancelTweens(this);
    After(0, [this] { SetPointerToDestination(); });
}
