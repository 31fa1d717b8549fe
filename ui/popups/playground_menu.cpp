/*
 * Fills a horizontal strip with cells made from a template and shows details of the one that was
 * pressed. A press goes from the cell to the menu, which unselects the cell before it, remembers
 * the new one and then rewrites panels, texts and icon. Each cell keeps the locked state it got in
 * Init and passes it along, so the menu doesn't look it up.
 */
#include "ui/popups/playground_menu.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "engine/render/text/label.h"
#include "engine/ui/image.h"
#include "engine/ui/scroll_view.h"
#include "ui/menu_manager.h"
#include "ui/text_fixer.h"

static const Register<PlaygroundSelectController> cell("PlaygroundSelectController");
static const Register<PlaygroundMenuController> menu("PlaygroundMenuController");

// Black at 40% opacity for locked, plain white for the others. Cell and large icon share it, so
// both look alike.
static Color TintFor(bool locked) { return locked ? Color{0, 0, 0, 0.4f} : Color{1, 1, 1, 1}; }

void PlaygroundSelectController::Describe(Fields& fields) {
    ENGINE_FIELDS(PlaygroundIcon, SelectedPanel, LockedPanel);
    fields("OnPressed", &PlaygroundSelectController::OnPressed);
}
void PlaygroundSelectController::Init(Ref<PlaygroundMenuController> controller, bool locked) {
    _controller = controller;
    _locked = locked;
    CGUtil::SetActive(LockedPanel, locked);
    if (PlaygroundIcon) PlaygroundIcon->SetTint(TintFor(locked));
}
void PlaygroundSelectController::OnPressed() {
    // A second press must end here. The menu would otherwise unselect its remembered cell, which
    // is this same one, and its mark would vanish.
    if (std::exchange(_selected, true)) return;
    CGUtil::SetActive(SelectedPanel, true);
    if (_controller) _controller->PlaygroundSelected(this, _locked);
}
void PlaygroundSelectController::Unselect() {
    _selected = false;
    CGUtil::SetActive(SelectedPanel, false);
}

void PlaygroundMenuController::Describe(Fields& fields) {
    ENGINE_FIELDS(PlaygroundIcon, PlaygroundTitle, PlaygroundDescription, PlaygroundScrollParent, PlaygroundScrollView,
                  PlaygroundElementPrefab, LockedPanel, UnlockedPanel);
    fields("ClosePressed", &PlaygroundMenuController::ClosePressed);
}
void PlaygroundMenuController::OnStart() { LoadPlaygrounds(); }

void PlaygroundMenuController::LoadPlaygrounds() {
    constexpr int cells = 5, unlocked = 3;
    constexpr float cellWidth = 54;
    if (!PlaygroundScrollParent || !PlaygroundScrollView || !PlaygroundElementPrefab) return;
    for (int i = 0; i < cells; i++) {
        auto made = engine::Instantiate(PlaygroundElementPrefab, &PlaygroundScrollParent->Object());
        // Of the indices 0 to 4, i >= 3 locks 3 and 4.
        if (auto playground = made->Find<PlaygroundSelectController>()) playground->Init(this, i >= unlocked);
    }
    // 5 cells of 54 make the strip 270 wide. Its height stays.
    PlaygroundScrollParent->SetSize({float(cells) * cellWidth, PlaygroundScrollParent->Size().y});
    PlaygroundScrollView->SetHorizontalPosition(0);
}

void PlaygroundMenuController::PlaygroundSelected(Ref<PlaygroundSelectController> playground, bool locked) {
    // Before the assignment, or the new cell would lose its mark instead of the old one.
    if (_selectedElement) _selectedElement->Unselect();
    _selectedElement = playground;
    UpdatePlaygroundInfo(locked);
}

void PlaygroundMenuController::UpdatePlaygroundInfo(bool locked) {
    if (!_selectedElement) return;
    if (LockedPanel && UnlockedPanel) {
        LockedPanel->SetActive(locked);
        UnlockedPanel->SetActive(!locked);
    }
    // The texts depend on the lock alone, so the three unlocked cells share one title and
    // description. Only the icon comes from the cell itself.
    FixedText(PlaygroundTitle, Localizer::Key(locked ? "playground_locked" : "playground_moose"));
    FixedText(PlaygroundDescription, Localizer::Key(locked ? "playground_locked_desc" : "playground_moose_desc"));
    if (!PlaygroundIcon || !_selectedElement->PlaygroundIcon) return;
    PlaygroundIcon->SetPicture(_selectedElement->PlaygroundIcon->GetPicture());
    PlaygroundIcon->SetTint(TintFor(locked));
}

void PlaygroundMenuController::ClosePressed() { MenuManager->PopMenu(&Object()); }
