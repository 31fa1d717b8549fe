/*
 * Makes a scroll view come to rest on whole pages. Init finds the view, then measures where the
 * panel stands for each page and makes the dots; the later moves rely on those positions and on
 * the distance between them. A drag or a throw arrives through the view's events and ends in
 * SnapToElement, a button in MoveToItem, and both hand their target to MovePanel. Animating is the
 * shared guard: while it is set, MoveOneOver and the view's scroll reports are ignored, and a new
 * drag clears it.
 */
#include "ui/scroll_paging.h"
#include "core/constants/sfx_names.h"
#include "core/util/objects.h"
#include "engine/ui/image.h"
#include "engine/ui/scroll_view.h"
#include "services/sound_manager.h"

static const Register<ScrollPaging> registered("ScrollPaging");

void ScrollPaging::Describe(Fields& fields) {
    ENGINE_FIELDS(ScrollPanel, DotGridPanel, ScrollDotPrefab, SnapDuration);
    fields("MoveOneOver", &ScrollPaging::MoveOneOver);
}
void ScrollPaging::OnStart() {
    // Init may have been called before the start with another page, which has to stay.
    if (!_scrollRect) Init(1);
}
void ScrollPaging::OnDestroyed() {
    // The move runs on the panel, and its end would call back into this component.
    if (ScrollPanel) engine::CancelTweens(&ScrollPanel->Object());
}

void ScrollPaging::Init(int startElement) {
    Animating = false;
    _startingElement = startElement;
    _scrollRect = Object().Find<engine::ScrollView>();
    if (_scrollRect) {
        _horizontal = _scrollRect->Horizontal;
        _scrollRect->Changed.Register(this, &ScrollPaging::OnScrolled);
        _scrollRect->DragBegan.Register(this, &ScrollPaging::OnDragBegan);
        _scrollRect->DragEnded.Register(this, &ScrollPaging::OnDragEnded);
        MeasurePages();
    }
    // Measuring leaves Animating set when there are two pages or more. The move that begins here
    // clears it at its end.
    SnapToElement();
    if (ScrollPanel) UpdateCurrentDot(ScrollPanel->Object().LocalPosition());
}

void ScrollPaging::SetAlong(float position) {
    if (_horizontal)
        _scrollRect->SetHorizontalPosition(position);
    else
        _scrollRect->SetVerticalPosition(position);
}

void ScrollPaging::MeasurePages() {
    int pages = ScrollPanel ? int(ScrollPanel->Object().Children().size()) : 0;
    // There may have been others before.
    for (auto& dot : std::exchange(_dotList, {}))
        if (dot) engine::Destroy(&dot->Object());
    _elementPositions.clear();
    _elementSize = 0;
    // This also avoids a division by zero below. The size of 0 makes GetCurrentIndex answer 0, and
    // SnapToElement does nothing.
    if (pages < 2) return;
    // What the view reports meanwhile is no scrolling.
    Animating = true;
    float last = float(pages - 1);
    Vector2 size = ScrollPanel->SizeDelta();
    // With 5 pages the panel is longer than the view by 4 of them: 4000 / 4 gives 1000 for one
    // page.
    _elementSize = (_horizontal ? size.x : size.y) / last;
    // The view is sent to each page in turn and the panel's position read back, so snapping uses
    // the places that the view itself gives.
    for (int i = 0; i < pages; i++) {
        SetAlong(float(i) / last);
        _elementPositions.push_back(ScrollPanel->Object().LocalPosition());
        CreateDot();
    }
    // Those of a column are measured from the bottom up.
    _firstPage = _horizontal ? _elementPositions.front() : _elementPositions.back();
    // Page 2 of 5 is at (2 - 1) / 4 = 0.25 in a row, and at (5 - 2) / 4 = 0.75 in a column.
    if (_startingElement < pages) SetAlong(float(_horizontal ? _startingElement - 1 : pages - _startingElement) / last);
}

// ---------------------------------------------------------------------- Dots

void ScrollPaging::CreateDot() {
    if (!ScrollDotPrefab || !DotGridPanel) return;
    auto dot = engine::Instantiate(ScrollDotPrefab, DotGridPanel);
    if (auto image = dot->Find<engine::Image>()) _dotList.push_back(image);
}
int ScrollPaging::GetCurrentIndex(Vector3 panelPosition) const {
    if (_elementSize <= 0) return 0;
    Vector3 way = panelPosition - _firstPage;
    // Later pages move the panel left in a row and up in a column, so only the distance counts.
    // With pages of 1000, a distance of 1400 is page 1 and 1600 is page 2.
    return int(std::lround(std::abs(_horizontal ? way.x : way.y) / _elementSize));
}
void ScrollPaging::UpdateCurrentDot(Vector3 panelPosition) {
    constexpr Color present{1, 1, 1, 1}, other{0, 0, 0, 0.1f};
    int page = GetCurrentIndex(panelPosition);
    for (std::size_t i = 0; i < _dotList.size(); i++)
        if (_dotList[i]) _dotList[i]->SetTint(int(i) == page ? present : other);
}

// ---------------------------------------------------------------------- Moves

Vector3 ScrollPaging::FindClosestElement(Vector3 start) const {
    auto closest = std::ranges::min_element(_elementPositions, {}, [&](Vector3 at) { return Distance(at, start); });
    return closest == _elementPositions.end() ? Vector3() : *closest;
}

void ScrollPaging::MovePanel(Vector3 to) {
    Animating = true;
    // The view's own momentum would pull against the move. The next drag turns it on again.
    _scrollRect->Inertia = false;
    engine::MoveLocal(&ScrollPanel->Object(), to, SnapDuration).With(Ease::OutExpo).Then(this, [this] {
        Animating = false;
    });
}

void ScrollPaging::SnapToElement() {
    if (!_scrollRect || !ScrollPanel || _elementPositions.size() < 2) return;
    Vector3 to = FindClosestElement(ScrollPanel->Object().LocalPosition());
    MovePanel(to);
    UpdateCurrentDot(to);
    // Told when the move begins, with the place it will reach, not when it gets there.
    ScrollEnded.Invoke(to);
}

void ScrollPaging::MoveOneOver(bool positiveDirection) {
    // During a move the panel stands between pages, so the page to count from would be uncertain.
    if (Animating || !ScrollPanel) return;
    int page = GetCurrentIndex(ScrollPanel->Object().LocalPosition()) + (positiveDirection ? 1 : -1);
    if (page < 0 || page >= int(_elementPositions.size())) return;
    SoundManager::PlaySFX(SFXNames::INVALID_SWAP);
    MoveToItem(page, true);
}
void ScrollPaging::MoveToItem(int pageIndex, bool playSound) {
    if (!ScrollPanel || !_scrollRect) return;
    ScrollStarted.Invoke();
    engine::CancelTweens(&ScrollPanel->Object());
    // Only the coordinate along the pages changes. The index is taken as it is: MoveOneOver has
    // checked its own, and other callers must stay within the pages.
    Vector3 to = ScrollPanel->Object().LocalPosition();
    if (_horizontal)
        to.x = _firstPage.x - _elementSize * float(pageIndex);
    else
        to.y = _firstPage.y + _elementSize * float(pageIndex);
    MovePanel(to);
    if (playSound) SoundManager::PlaySFX(SFXNames::BUTTON_PRESS);
    UpdateCurrentDot(to);
    ScrollEnded.Invoke(to);
}

// ---------------------------------------------------------------------- The finger

// A panel that moves slower than this comes to its page. The view itself stops what is nearly at rest.
static constexpr float slow = 100;

float ScrollPaging::Speed() const {
    Vector2 velocity = _scrollRect->Velocity;
    return std::abs(_horizontal ? velocity.x : velocity.y);
}

void ScrollPaging::OnDragBegan() {
    // The move is cancelled below, so its end can't be relied on to clear this.
    Animating = false;
    _nowDragging = true;
    _scrollRect->Inertia = true;
    ScrollStarted.Invoke();
    if (ScrollPanel) engine::CancelTweens(&ScrollPanel->Object());
}
void ScrollPaging::OnDragEnded() {
    _nowDragging = false;
    // One that was let go at rest stays there until it moves again.
    if (Speed() > 0 && Speed() < slow) SnapToElement();
}
void ScrollPaging::OnScrolled(Vector2) {
    if (_nowDragging || Animating) return;
    // A throw at 800 runs on freely and snaps once it has slowed below 100. MovePanel then sets
    // Animating, so the reports that follow don't snap again.
    if (Speed() > 1 && Speed() < slow) SnapToElement();
}
