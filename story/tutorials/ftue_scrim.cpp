/*
 * Turns cells into a mask of up to two rectangles and some single cells, and has the Scrim show
 * it. A hint goes through RectangleSolver, while cells of the template get plain bounding
 * rectangles. The start chooses between the two by the setting, and a turn of the screen builds
 * the mask again from the same cells. The end of the panel stops the listening first and then
 * fades the dark out if there is time for it.
 */
#include "story/tutorials/ftue_scrim.h"
#include "board/model/rectangle_solver.h"
#include "board/rules/hints/hint.h"
#include "core/log/assert.h"
#include "story/tutorials/ftue_object.h"

static const Register<FTUEScrim> registered("FTUEScrim");

void FTUEScrim::Describe(Fields& fields) {
    ENGINE_FIELDS(MyScrimSetting, CustomMaskCoordinates1, CustomMaskCoordinates2, CustomMaskCoordinatesExtra,
                  ForegroundItem);
}

void FTUEScrim::OnStart() {
    _scrim = Object().Find<Scrim>();
    _associatedFtue = Object().FindAbove<FTUEObject>(Self::Skip);
    Assert::That(bool(_associatedFtue), "FTUEScrim was not set up correctly, needs to be on a ftue object");
    if (!_associatedFtue) return Object().SetActive(false);
    _associatedFtue->OrientationChangedEvent.Register(this, &FTUEScrim::OnOrientationChanged);
    _associatedFtue->TutorialEndedEvent.Register(this, &FTUEScrim::OnTutorialEnded);
    // In this mode ForegroundItem isn't lifted at the start, and without a hint no mask is asked
    // for at all.
    if (MyScrimSetting == ScrimSetting::ScrimActiveHint) {
        _hintContext = _associatedFtue->HintContext;
        if (_hintContext) SetScrimToHint(*_hintContext);
        return;
    }
    SetScrimToCustomCoordinates();
    if (ForegroundItem == MoveableTutorialItem::Invalid) return;
    // The lift is asked for once, here, and before the arrow is put on the item. A turn only
    // aligns the arrow again.
    _associatedFtue->MoveItemToForeground(ForegroundItem);
    _associatedFtue->AlignTutorialArrow(ForegroundItem);
}

void FTUEScrim::OnDestroyed() { StopListening(); }

// Runs when the panel ends and again when the component is destroyed, so the second call finds
// handlers that are already unregistered.
void FTUEScrim::StopListening() {
    if (!_associatedFtue) return;
    _associatedFtue->OrientationChangedEvent.UnRegister(this, &FTUEScrim::OnOrientationChanged);
    _associatedFtue->TutorialEndedEvent.UnRegister(this, &FTUEScrim::OnTutorialEnded);
}

void FTUEScrim::SetScrimToHint(const Hint& hint) {
    if (_scrim && _associatedFtue)
        _scrim->ShowMaskFromTileMask(MapHintToScrimMask(hint), _associatedFtue->FadeInSeconds);
}

void FTUEScrim::SetScrimToCustomCoordinates() {
    if (!_scrim || !_associatedFtue) return;
    bool hasCells =
        !(CustomMaskCoordinates1.empty() && CustomMaskCoordinates2.empty() && CustomMaskCoordinatesExtra.empty());
    // An empty mask leaves nothing light. It must not go through MapCoordinatesToScrimMask, which
    // would make a rectangle of zeros from no cells, and that one lights the cell at (0, 0).
    if (!hasCells) return _scrim->ShowMask({}, _associatedFtue->FadeInSeconds);
    _scrim->ShowMaskFromTileMask(
        MapCoordinatesToScrimMask(CustomMaskCoordinates1, CustomMaskCoordinates2, CustomMaskCoordinatesExtra),
        _associatedFtue->FadeInSeconds);
}

void FTUEScrim::OnTutorialEnded(float fadeSeconds) {
    // A screen that turns now brings nothing back.
    StopListening();
    // Without a fade it goes with its panel: the next one is as dark at once, and nothing flashes between them.
    if (_scrim && fadeSeconds > 0) _scrim->HideMask(fadeSeconds);
}
void FTUEScrim::OnOrientationChanged(bool) {
    // It is dark already.
    _associatedFtue->FadeInSeconds = 0;
    // The hint kept from the start is used, not the one that the panel may hold by now.
    if (MyScrimSetting == ScrimSetting::ScrimActiveHint && _hintContext) return SetScrimToHint(*_hintContext);
    SetScrimToCustomCoordinates();
    if (ForegroundItem != MoveableTutorialItem::Invalid) _associatedFtue->AlignTutorialArrow(ForegroundItem);
}

// ---------------------------------------------------------------------- From cells to rectangles

Scrim::ScrimMask FTUEScrim::MapHintToScrimMask(const Hint& hint) {
    Cells cells = hint.HighlightCoordinates;
    Vector2Int source{hint.SourceX, hint.SourceY};
    // The solver needs the moved cell, too. With the source at (3, 4), the destination at (3, 5)
    // and no highlights, the list becomes (3, 4) here and gets (3, 5) below.
    if (std::ranges::find(cells, source) == cells.end()) cells.push_back(source);
    // A special piece goes off alone. The light also falls on the cell that it is moved to.
    if (cells.size() == 1) cells.emplace_back(hint.DestinationX, hint.DestinationY);
    auto solved = RectangleSolver::Solve(cells);
    auto edges = [](const RectangleSolver::CoordinateRect& rect) {
        return engine::Vector4{float(rect.BottomLeft.x), float(rect.BottomLeft.y), float(rect.TopRight.x),
                               float(rect.TopRight.y)};
    };
    ScrimMask mask;
    mask.SetFirst(edges(solved.Rect1));
    if (solved.HasSecondRect) mask.SetSecond(edges(solved.Rect2));
    return mask;
}

engine::Vector4 FTUEScrim::FitRectToCoordinates(const Cells& cells) {
    if (cells.empty()) return {};
    // With a projection minmax still returns whole cells, hence left.x and bottom.y. The cells (2,
    // 5) and (4, 3) give 2, 3, 4, 5, so all nine cells between these edges are lit, not just the
    // two.
    auto [left, right] = std::ranges::minmax(cells, {}, &Vector2Int::x);
    auto [bottom, top] = std::ranges::minmax(cells, {}, &Vector2Int::y);
    return {float(left.x), float(bottom.y), float(right.x), float(top.y)};
}

Scrim::ScrimMask FTUEScrim::MapCoordinatesToScrimMask(const Cells& first, const Cells& second, const Cells& extra) {
    ScrimMask mask;
    // An empty rectangle would light the cell in the corner, so it lies on one that is lit anyway.
    auto lit = first.empty() ? second : first;
    // Extra cells alone, say (5, 6), give a first rectangle of 5, 6, 5, 6, and the same cell comes
    // once more among the extras. If only the second list has cells, both rectangles are the same.
    if (lit.empty() && !extra.empty()) lit = {extra.front()};
    mask.SetFirst(FitRectToCoordinates(lit));
    if (!second.empty()) mask.SetSecond(FitRectToCoordinates(second));
    for (auto cell : extra) mask.Extras.push_back({float(cell.x), float(cell.y), float(cell.x), float(cell.y)});
    return mask;
}
