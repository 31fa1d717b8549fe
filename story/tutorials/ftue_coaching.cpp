/*
 * Applies a tutorial panel's coaching settings once, at the start: one component limits what can
 * be moved, the other sets or disables the hint. Both look up the FTUEObject on their own object
 * and act through it. FTUEObject also calls ToHint itself to see whether the wanted swap is still
 * valid, so ToHint relies on the described fields alone and not on OnStart.
 */
#include "story/tutorials/ftue_coaching.h"
#include "board/rules/hints/hint.h"
#include "core/log/assert.h"
#include "story/tutorials/ftue_object.h"

static const Register<FTUEAllowInput> allowInput("FTUEAllowInput");
static const Register<FTUEHintDisplay> hintDisplay("FTUEHintDisplay");

static Ref<FTUEObject> PanelOf(Component& coaching) {
    auto panel = coaching.Object().Find<FTUEObject>();
    Assert::That(bool(panel), "Force coaching was not set up correctly, needs to be on a ftue object");
    return panel;
}

// ---------------------------------------------------------------------- What can be touched

void FTUEAllowInput::Describe(Fields& fields) {
    ENGINE_FIELDS(GameBoardInputSetting, CustomAllowedMoveablePieces, IsAllowingBooster, AllowedBooster);
}

void FTUEAllowInput::OnStart() {
    _associatedFtue = PanelOf(*this);
    if (!_associatedFtue) return;
    switch (GameBoardInputSetting) {
    // Null stands for no limit to certain cells; a pointer to a list sets one.
    case BoardInputSetting::AllowAnyMove: _associatedFtue->AllowBoardInput(nullptr); break;
    case BoardInputSetting::AllowCustomMoveSet: _associatedFtue->AllowBoardInput(&CustomAllowedMoveablePieces); break;
    case BoardInputSetting::AllowOnlyActiveHint: SetFromHintContext(_associatedFtue->HintContext.get()); break;
    }
    if (IsAllowingBooster) _associatedFtue->AllowBoosterInput(AllowedBooster);
}

void FTUEAllowInput::SetFromHintContext(const Hint* hint) {
    // Without a hint, the board's input is left as it was.
    if (!hint || !_associatedFtue) return;
    std::vector<Vector2Int> swap{{hint->SourceX, hint->SourceY}, {hint->DestinationX, hint->DestinationY}};
    _associatedFtue->AllowBoardInput(&swap);
}

// ---------------------------------------------------------------------- What the board suggests

void FTUEHintDisplay::Describe(Fields& fields) {
    ENGINE_FIELDS(MyHintDisplaySetting, DelayDuration, SourceCoordinate, DestinationCoordinate, CustomMatchCoordinates);
}

void FTUEHintDisplay::OnStart() {
    _associatedFtue = PanelOf(*this);
    if (!_associatedFtue) return Object().SetActive(false);
    // An incomplete custom hint arrives here as null and leaves the panel's hint unchanged.
    auto show = [this](std::shared_ptr<Hint> hint) {
        if (hint) _associatedFtue->ChangeHint(std::move(hint), DelayDuration);
    };
    switch (MyHintDisplaySetting) {
    case HintDisplaySetting::DefaultHintCycle: break;
    case HintDisplaySetting::LockToFirstHintInDefaultCycle: return show(_associatedFtue->HintContext);
    case HintDisplaySetting::MyCustomHint: return show(ToHint());
    case HintDisplaySetting::NoHint: return _associatedFtue->DisableHint();
    }
}

std::shared_ptr<Hint> FTUEHintDisplay::ToHint() const {
    if (!SourceCoordinate || !DestinationCoordinate) return nullptr;
    // A copy, so that repeated calls don't lengthen the field. Cells (1,0) and (2,0) with the
    // destination (3,0) give a match of three; the source is passed on its own.
    auto cells = CustomMatchCoordinates;
    cells.push_back(*DestinationCoordinate);
    return std::make_shared<Hint>(std::move(cells), std::vector<BlockTypes>(), Hint::RANDOM_MATCH, *SourceCoordinate,
                                  *DestinationCoordinate);
}
