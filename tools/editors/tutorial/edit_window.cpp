/*
 * Keeps the marks on the board in step with the cells chosen in an editor window, and passes
 * accepted clicks on to the derived window. Opening stores the context and finds the board before
 * PopulateWindow marks the cells already chosen; closing hides the marks and drops the context.
 * _selectedTiles and _selectionBoxes are filled and emptied together, and a click adds or removes
 * depending on whether its tile is in the first.
 */
#include "tools/editors/tutorial/edit_window.h"
#include "board/view/board_view.h"
#include "board/view/tile_view.h"
#include "core/util/objects.h"
#include "engine/render/renderer.h"
#include "engine/ui/toggle.h"

static const Register<CreateEditWindow> create("CreateEditWindow");

void EditWindowBase::Describe(Fields& fields) {
    ENGINE_FIELDS(MyToggle, IsRightClickAllowed, SelectionBox, LeftClickColor, RightClickColor);
}
void EditWindowBase::OnCreated() {
    if (MyToggle) MyToggle->Changed.Register(this, &EditWindowBase::OnSubWindowToggled);
}

void EditWindowBase::OnWindowOpened(const Context& context) {
    _context = context;
    _selectionBoxes.clear();
    _selectedTiles.clear();
    auto board = engine::FindObject("Board");
    _boardView = board ? board->Find<BoardView>() : nullptr;
    if (!_boardView) return;
    PopulateWindow();
    // PopulateWindow shows its boxes even if the part is off, so they are hidden again here in
    // that case.
    ShowBoxes(!MyToggle || MyToggle->On());
}
void EditWindowBase::OnWindowClosed() {
    ShowBoxes(false);
    WindowClosed();
    _context = nullptr;
}

void EditWindowBase::OnSubWindowToggled(bool isOn) {
    if (!_context) return;
    ShowBoxes(isOn);
    ComponentToggled(isOn);
}
void EditWindowBase::ShowBoxes(bool show) {
    for (auto& box : _selectionBoxes) CGUtil::SetActive(box, show);
}

void EditWindowBase::OnSelect(const Ref<TileView>& tile, bool isRightClick) {
    if (!tile || !_context || (MyToggle && !MyToggle->On()) || (isRightClick && !IsRightClickAllowed)) return;
    Vector2Int cell(tile->X(), tile->Y());
    if (std::ranges::find(_selectedTiles, tile) != _selectedTiles.end()) {
        // The tile leaves the list before CoordinateRemoved runs, because a window may read its
        // cells from what is left.
        HideSelectionBox(tile);
        return CoordinateRemoved(cell, isRightClick);
    }
    if (!ShouldSelectCoordinate(cell, isRightClick)) return;
    // The first call puts the tile into _selectedTiles, where CoordinateAdded may look for it; the
    // second repaints the box in the colour that it answers.
    ShowSelectionBox(cell, LeftClickColor);
    ShowSelectionBox(cell, CoordinateAdded(cell, isRightClick));
}

// A box belongs to its cell: whichever window chooses that cell next shows the same one.
void EditWindowBase::ShowSelectionBox(Vector2Int cell, Color color) {
    auto tile = _boardView ? _boardView->GetTile(cell.x, cell.y, true) : nullptr;
    if (!tile) return;
    auto box = CGUtil::FindChildRecursive(&tile->Object(), SELECTION_BOX_NAME);
    if (!box) box = engine::Instantiate(SelectionBox, &tile->Object(), SELECTION_BOX_NAME);
    if (!box) return;
    box->SetActive(true);
    if (auto sprite = box->Find<engine::Sprite>()) sprite->SetTint(color);
    // A tile already chosen gets the new colour but no second entry.
    if (std::ranges::find(_selectedTiles, tile) != _selectedTiles.end()) return;
    _selectedTiles.push_back(tile);
    _selectionBoxes.push_back(box);
}
void EditWindowBase::HideSelectionBox(const Ref<TileView>& tile) {
    auto box = tile ? CGUtil::FindChildRecursive(&tile->Object(), SELECTION_BOX_NAME) : nullptr;
    CGUtil::SetActive(box, false);
    std::erase(_selectionBoxes, box);
    std::erase(_selectedTiles, tile);
}
