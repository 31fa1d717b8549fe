/*
 * Shows the spawners of the editor and the level as buttons, keeps the chosen one in
 * Editing->SelectedSpawner, and opens the form to change it or make another. The ways into the
 * form run TakeOver, Open and a filling call in that order: TakeOver saves through the listener
 * still registered, and Open then replaces it. The form answers through OnSaveNew or OnSaveEdit,
 * which write inside Step and go back to placing. The spawner "default" stands for the board,
 * whose values are kept in its Spawners and not in LevelSpawners.
 */
#include "tools/editors/panels/spawner_panel.h"
#include "board/rules/areas/areas.h"
#include "board/rules/areas/objective_progress.h"
#include "board/rules/areas/spawners.h"
#include "board/rules/board_model.h"
#include "engine/render/text/label.h"
#include "engine/ui/controls.h"
#include "tools/editors/level/level_editing.h"
#include "tools/editors/level/tab_flow.h"
#include "tools/editors/panels/block_selector.h"
#include "tools/editors/panels/color_panel.h"
#include "tools/editors/panels/place_panels.h"

static const Register<SpawnerPanel> registered("SpawnerPanel");

static constexpr std::string_view ofBoard = "default";

void SpawnerPanel::Describe(Fields& fields) {
    fields("SpawnerMaker", Maker);
    ENGINE_FIELDS(PlacePanelRef, SpawnerPickerPanel, ButtonTemplate, DynamicBalanceText);
    fields("OnNew", &SpawnerPanel::OnNew);
    fields("OnClone", &SpawnerPanel::OnClone);
    fields("OnEdit", &SpawnerPanel::OnEdit);
    fields("OnDelete", &SpawnerPanel::OnDelete);
    fields("SelectTop", &SpawnerPanel::SelectTop);
    fields("SelectBottom", &SpawnerPanel::SelectBottom);
    fields("SelectLeft", &SpawnerPanel::SelectLeft);
    fields("SelectRight", &SpawnerPanel::SelectRight);
}

// Weights of the objectives change what SWITCH means.
void SpawnerPanel::OnStart() { Editing->Changed.Register(this, &SpawnerPanel::updateDynamicBalanceText); }
// Has to name the same method as OnStart, or Changed would keep a handler of a panel that is gone.
void SpawnerPanel::OnDestroyed() { Editing->Changed.UnRegister(this, &SpawnerPanel::updateDynamicBalanceText); }

// ---------------------------------------------------------------------- Which one is placed

static std::shared_ptr<SpawnerModel> Find(const std::string& name) {
    // The editor's spawners go first, so they hide a level spawner of the same name.
    for (auto& [known, spawner] : Editing->EditorTemplate.SpawnerDict)
        if (known == name) return spawner;
    auto* spawner = Editing->LevelDef->LevelSpawners.Find(name);
    return spawner ? *spawner : nullptr;
}

void SpawnerPanel::InitWithData() {
    // The level holds other objects now.
    auto chosen = Editing->SelectedSpawner ? Find(Editing->SelectedSpawner->Name) : nullptr;
    // A form for a spawner that is gone, or for one of another level, would be written into this one.
    if (Maker && (!chosen || _filledFor != Editing->Opened())) Maker->Close();
    // The choice has to stand before PopulateSpawnerPicker, which highlights the button with its
    // name. "default" must exist, as it isn't checked.
    Editing->SelectedSpawner = chosen ? chosen : Find(std::string(ofBoard));
    Editing->SelectedSpawner->MyLocation = currentDirection;
    PopulateSpawnerPicker();
    updateDynamicBalanceText();
}

void SpawnerPanel::PopulateSpawnerPicker() {
    constexpr Color green{0.424f, 0.741f, 0.463f, 1};
    std::vector<std::string> names = Editing->EditorTemplate.DefaultSpawners;
    for (auto& [name, spawner] : Editing->LevelDef->LevelSpawners) names.push_back(name);
    // The buttons get their names anew on each call, so the handler reads the name at the moment
    // of the click.
    ResizeRows(SpawnerButtons, names.size(), ButtonTemplate, SpawnerPickerPanel, [this](auto& button) {
        button->Clicked.Register(this, [this, button] { OnSpawnerClicked(button->Object().Name()); });
    });
    for (std::size_t i = 0; i < std::min(names.size(), SpawnerButtons.size()); i++) {
        auto& object = SpawnerButtons[i]->Object();
        object.SetName(names[i]);
        if (auto label = object.FindBelow<engine::Label>()) label->SetText(names[i]);
        auto tab = object.Find<LevelEditorTabHighlight>();
        if (!tab) continue;
        tab->SetHighlightColor(green);
        tab->Toggle(names[i] == Editing->SelectedSpawner->Name);
    }
}

// Takes no null. The direction is written into the spawner itself, so a newly chosen one gets the
// direction picked last.
void SpawnerPanel::Choose(std::shared_ptr<SpawnerModel> spawner) {
    Editing->SelectedSpawner = std::move(spawner);
    Editing->SelectedSpawner->MyLocation = currentDirection;
    PopulateSpawnerPicker();
}

void SpawnerPanel::OnSpawnerClicked(const std::string& name) {
    // Asked before TakeOver, since a save closes the form. If spawner 0 was changed and 1 is
    // clicked, 0 is saved, the form closes, 1 is chosen, and OnEdit opens the form again for 1.
    bool isOpen = Maker && Maker->Object().Active();
    if (!TakeOver()) return;
    Deselect();
    if (auto spawner = Find(name)) Choose(spawner);
    if (PlacePanelRef) {
        if (!isOpen) PlacePanelRef->OnSpawnerBtn();
        PlacePanelRef->UpdatePlacingText("Spawner " + name);
    }
    Log::Debug(this, "Spawner {0} selected", name);
    if (isOpen) OnEdit();
}

void SpawnerPanel::SetDirection(SpawnerModel::SpawnerLocation direction) {
    currentDirection = direction;
    Editing->SelectedSpawner->MyLocation = direction;
}

// ---------------------------------------------------------------------- The form

void SpawnerPanel::Deselect() {
    if (!Maker) return;
    // The panel doesn't remember which of the two is registered, so both are taken off.
    Maker->SpawnerSaved.UnRegister(this, &SpawnerPanel::OnSaveNew);
    Maker->SpawnerSaved.UnRegister(this, &SpawnerPanel::OnSaveEdit);
}

// With no form, or a closed one, there is nothing to save and the answer is true. A save can
// replace Editing->SelectedSpawner, so no reference to the old one may be kept across this call.
bool SpawnerPanel::TakeOver() { return !Maker || !Maker->Object().Active() || Maker->SaveChanges(); }

// One listener at a time: a save makes a new spawner or changes one, never both.
void SpawnerPanel::Open(Handler whenSaved) {
    BlockSelector::DropAnyRequest();
    Deselect();
    _filledFor = Editing->Opened();
    Maker->SpawnerSaved.Register(this, whenSaved);
    // Only a change of "default" hides these parts. A clone of it becomes a spawner of its own and
    // can have them.
    Maker->ShowForBoard(whenSaved == &SpawnerPanel::OnSaveEdit && Editing->SelectedSpawner->Name == ofBoard);
    Maker->Object().SetActive(true);
    Maker->Object().SetSiblingIndex(INT32_MAX);
    updateDynamicBalanceText();
}

// What the spawner of the board is made from.
static SpawnerMaker::Form FormOfBoard() {
    auto& spawners = Editing->Board().Spawners;
    SpawnerMaker::Form form;
    // Without a map the board gives a single row, which holds from SWITCH 0 on.
    if (spawners.ColorRatioMap)
        form.Colors = *spawners.ColorRatioMap;
    else
        form.Colors["0"] = ColorFieldsPanel::ColorsOfBoard();
    if (spawners.SpawnTable) form.SpawnTable = *spawners.SpawnTable;
    if (spawners.ForcedQueue) form.ForcedQueue = *spawners.ForcedQueue;
    form.MaxDropsPerColumn = spawners.DropBlocksColumnLimit;
    form.MaxDropsPerBoard = spawners.DropBlocksBoardLimit;
    return form;
}
static bool AreSame(const ColorRatioTable& a, const ColorRatioTable& b) {
    // Compares the weights and not the pointers, since the form makes new objects when it is read.
    // The order of the rows counts too.
    return std::ranges::equal(a, b, [](auto& x, auto& y) { return x.first == y.first && *x.second == *y.second; });
}
static ColorRatioTable ColorMapOfBoard() {
    auto& map = Editing->Board().Spawners.ColorRatioMap;
    return map ? *map : *LevelDefinition::DefaultColorRatioMap();
}

void SpawnerPanel::OnNew() {
    if (!Maker || !TakeOver()) return;
    Open(&SpawnerPanel::OnSaveNew);
    // If nobody changes these values, a later TakeOver makes no spawner of them. OnSave does.
    Maker->InitWithData({.Colors = ColorMapOfBoard()});
}

void SpawnerPanel::OnClone() {
    if (!Maker || !Editing->SelectedSpawner || !TakeOver()) return;
    Open(&SpawnerPanel::OnSaveNew);
    // That one is empty itself: it gives what the board says.
    if (Editing->SelectedSpawner->Name == ofBoard) return Maker->InitWithData(FormOfBoard());
    Maker->InitWithSpawner(SpawnerModel(*Editing->SelectedSpawner));
}

void SpawnerPanel::OnEdit() {
    if (!Maker || !TakeOver()) return;
    Open(&SpawnerPanel::OnSaveEdit);
    auto& chosen = *Editing->SelectedSpawner;
    if (chosen.Name == ofBoard) return Maker->InitWithData(FormOfBoard());
    // A copy, so that showing the board's weights doesn't put them into the chosen record. Saving
    // a change does, because the form hands over its colours whole.
    SpawnerModel shown(chosen);
    if (!shown.DColorRatioMap) shown.DColorRatioMap = std::make_shared<ColorRatioTable>(ColorMapOfBoard());
    Maker->InitWithSpawner(shown);
}

void SpawnerPanel::ChangeToPlacingSpawnerMode() const {
    Maker->Close();
    Editing->MyState = LevelEditing::State::PLACING;
    Editing->SetTypePlacing("spawner");
    Editing->MyRemoveState = LevelEditing::RemoveState::SPAWNERS;
}

// The new record is chosen, and cells with that name follow it.
void SpawnerPanel::Keep(const std::string& name, const Form& form) {
    // A save makes a new record, so SelectedSpawner has to move on to it, or it would still point
    // at the replaced one.
    auto spawner = form.Spawner(name);
    Editing->LevelDef->LevelSpawners[name] = spawner;
    Editing->LevelDef->UpdateCustomSpawners();
    Editing->SelectedSpawner = spawner;
}

void SpawnerPanel::OnSaveNew(const Form& form) {
    Deselect();
    Step([&] {
        // The lowest free number becomes the name: with 0, 1 and 3 in use it is 2. A deleted
        // spawner's number is used again.
        int number = 0;
        while (Editing->LevelDef->LevelSpawners.Has(std::to_string(number))) number++;
        Keep(std::to_string(number), form);
    });
    ChangeToPlacingSpawnerMode();
}

void SpawnerPanel::OnSaveEdit(const Form& form) {
    Deselect();
    Step([&] {
        // A copy, because Keep replaces SelectedSpawner. The return below leaves only the lambda,
        // so the change to placing still follows.
        std::string name = Editing->SelectedSpawner->Name;
        if (name != ofBoard) return Keep(name, form);
        auto& spawners = Editing->Board().Spawners;
        // What the level leaves out stays out until somebody sets it.
        if (spawners.ColorRatioMap || !AreSame(form.Colors, FormOfBoard().Colors))
            spawners.ColorRatioMap = std::make_shared<ColorRatioTable>(form.Colors);
        if (spawners.SpawnTable || !form.SpawnTable.empty())
            spawners.SpawnTable = std::make_shared<BlockTable>(form.SpawnTable);
        // Unlike the colours and the table, the queue and the limits are written on every save,
        // even when the queue is empty.
        spawners.ForcedQueue = std::make_shared<BlockQueue>(form.ForcedQueue);
        spawners.DropBlocksBoardLimit = form.MaxDropsPerBoard;
        spawners.DropBlocksColumnLimit = form.MaxDropsPerColumn;
    });
    ChangeToPlacingSpawnerMode();
}

void SpawnerPanel::OnDelete() {
    std::string name = Editing->SelectedSpawner->Name;
    if (name == ofBoard) return;
    // Goes without TakeOver: what was typed into the form is dropped.
    Deselect();
    if (Maker) Maker->Close();
    Step([&] {
        Editing->LevelDef->LevelSpawners.Remove(name);
        auto common = Find(std::string(ofBoard));
        // Cells are found by the spawner's name, and each gets its own copy of "default" instead
        // of sharing one.
        Editing->Board().ForAllTiles([&](TileModel& tile) {
            if (tile.GetSpawnerTop() && tile.GetSpawnerTop()->Name == name)
                tile.SetSpawnerTop(std::make_shared<SpawnerModel>(*common));
        });
        Editing->SelectedSpawner = common;
    });
    // The cells show the letters of their spawners.
    Editing->BoardChanged.Invoke();
}

// ---------------------------------------------------------------------- What SWITCH means

void SpawnerPanel::updateDynamicBalanceText() {
    if (!DynamicBalanceText || !Editing->LevelDef->BoardModel) return;
    auto& board = Editing->Board();
    bool followsProgress = board.Objectives.ObjectiveWeight != nullptr;
    // Where there are focal points, they alone decide. A weight on the board no longer counts
    // then, and if no area has one the text is MOVE.
    if (board.Areas.FocalPoints)
        followsProgress =
            std::ranges::any_of(*board.Areas.FocalPoints, [](auto& area) { return area->ObjectiveWeight != nullptr; });
    DynamicBalanceText->SetText(followsProgress ? "OBJECTIVE" : "MOVE");
}
