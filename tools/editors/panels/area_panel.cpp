/*
 * Lets the editor add, remove and choose the areas of a level, and change the colours and animals
 * of the chosen one. CurrentIndex, -1 for none, tells which area the fields stand for.
 * InitWithData brings the rows in line with the level's list and ends in ShowArea, which hands the
 * chosen area to the panels for animals, goals and weights. Edits come back through the OnSave
 * methods, and each change made to the level here runs inside Step.
 */
#include "tools/editors/panels/area_panel.h"
#include "board/rules/areas/areas.h"
#include "board/rules/areas/spawners.h"
#include "board/rules/board_model.h"
#include "core/util/objects.h"
#include "engine/ui/controls.h"
#include "tools/editors/level/level_editing.h"
#include "tools/editors/level/tab_flow.h"
#include "tools/editors/panels/animal_panels.h"
#include "tools/editors/panels/block_selector.h"
#include "tools/editors/panels/goals_panel.h"
#include "tools/editors/panels/weight_panels.h"

static const Register<FocalPtsPanel> focalPtsPanel("FocalPtsPanel");
static const Register<FocalPtColorButton> colorButton("FocalPtColorButton");

void FocalPtsPanel::Describe(Fields& fields) {
    ColorFieldsPanel::Describe(fields);
    ENGINE_FIELDS(EntryTemplate, ListPanel, FocalGoalsPanel, HippoPanel, WeightPanel);
    fields("OnAddFocalPoint", &FocalPtsPanel::OnAddFocalPoint);
    fields("OnSaveColorRatio", &FocalPtsPanel::OnSaveColorRatio);
}
void FocalPtsPanel::OnStart() {
    if (HippoPanel) HippoPanel->NumberEdited.Register(this, &FocalPtsPanel::OnSaveFocalHippo);
}

// ---------------------------------------------------------------------- The list

using AreaList = std::vector<std::shared_ptr<BoardFocalPointModel>>;

// Gives an empty list in place of a null one, so callers can count and loop without a check.
// Whoever edits takes a copy and hands it to SetAreas.
static const AreaList& AreasOfLevel() {
    static const AreaList none;
    auto& areas = Editing->LevelDef->FocalPoints;
    return areas ? *areas : none;
}

// Level and board share the list. There is none on a level of a single area.
static void SetAreas(AreaList areas) {
    auto& level = *Editing->LevelDef;
    // An empty list becomes null, and IsLongLevel follows from that, so it turns false when the
    // last area is removed. The board must get the same pointer, or it would go on with the old
    // list.
    level.FocalPoints = areas.empty() ? nullptr : std::make_shared<AreaList>(std::move(areas));
    level.IsLongLevel = level.FocalPoints != nullptr;
    level.BoardModel->Areas.FocalPoints = level.FocalPoints;
}

std::shared_ptr<BoardFocalPointModel> FocalPtsPanel::CurrentFocalPoint() const {
    auto& areas = AreasOfLevel();
    return CurrentIndex >= 0 && CurrentIndex < int(areas.size()) ? areas[std::size_t(CurrentIndex)] : nullptr;
}

void FocalPtsPanel::InitWithData() {
    auto& areas = AreasOfLevel();
    if (IsJustOpened() || CurrentIndex >= int(areas.size())) CurrentIndex = -1;
    ResizeRows(FocalPointObjects, areas.size(), EntryTemplate, ListPanel, [this](auto& row) {
        if (row->TypeButton) row->TypeButton->Object().SetName("focalBtn");
        row->Removed.Register(this, &FocalPtsPanel::OnRemoveFocalPointEntry);
        row->Choosing.Register(this, &FocalPtsPanel::SelectEntry);
    });
    for (std::size_t i = 0; i < std::min(areas.size(), FocalPointObjects.size()); i++) {
        auto& area = *areas[i];
        // Counted from 1 for the reader: the area at index 0, 9 wide and 8 high, reads "1: 9 x 8
        // at (0, 0)".
        CGUtil::SetText(FocalPointObjects[i]->TypeText,
                        gs::data::Format("{0}: {1} x {2} at ({3}, {4})", int(i) + 1, area.Width, area.Height,
                                         area.Point.x, area.Point.y));
    }
    ShowArea();
}

void FocalPtsPanel::ShowArea() {
    constexpr Color green{0.424f, 0.741f, 0.463f, 1};
    for (std::size_t i = 0; i < FocalPointObjects.size(); i++) {
        auto& button = FocalPointObjects[i]->TypeButton;
        auto tab = button ? button->Object().Find<LevelEditorTabHighlight>() : nullptr;
        if (!tab) continue;
        tab->SetHighlightColor(green);
        tab->Toggle(int(i) == CurrentIndex);
    }
    auto area = CurrentFocalPoint();
    auto ofBoard = Editing->Board().Spawners.GetBoardColorRatio();
    if (area && area->InitialColorRatio)
        ShowColors(*area->InitialColorRatio);
    else
        ShowColors(ofBoard ? *ofBoard : ColorRatio());
    if (HippoPanel) HippoPanel->Fill(area ? area->HippoModeMgr : nullptr);
    if (FocalGoalsPanel) FocalGoalsPanel->SetArea(area);
    if (WeightPanel) WeightPanel->SetSelectedFP(area);
    // What is written for no area would be lost.
    for (auto& field : ColorInput)
        if (field) field->SetInteractable(area != nullptr);
    if (HippoPanel) HippoPanel->Object().SetActive(area != nullptr);
    if (WeightPanel) WeightPanel->Object().SetActive(area != nullptr);
}

// A row's place is also the index of its area, as InitWithData fills both in the same order. -1
// stands for a row that isn't in the list.
int FocalPtsPanel::PlaceOf(const Ref<BlockValueEntry>& row) const {
    auto found = std::ranges::find(FocalPointObjects, row);
    return found == FocalPointObjects.end() ? -1 : int(found - FocalPointObjects.begin());
}
void FocalPtsPanel::SelectEntry(const Ref<BlockValueEntry>& row) {
    BlockSelector::DropAnyRequest();
    CurrentIndex = PlaceOf(row);
    ShowArea();
}

void FocalPtsPanel::OnAddFocalPoint() {
    BlockSelector::DropAnyRequest();
    Step([this] {
        auto areas = AreasOfLevel();
        // Taken before the new area is added, so it is the index that area will get: 2 where there
        // were two.
        CurrentIndex = int(areas.size());
        areas.push_back(std::make_shared<BoardFocalPointModel>());
        SetAreas(std::move(areas));
    });
}

void FocalPtsPanel::OnRemoveFocalPointEntry(const Ref<BlockValueEntry>& row) {
    int place = PlaceOf(row);
    if (place < 0) return;
    Step([&] {
        auto areas = AreasOfLevel();
        areas.erase(areas.begin() + place);
        SetAreas(std::move(areas));
        // The areas behind the removed one move up by one, so an index kept from before could mean
        // another area.
        CurrentIndex = -1;
    });
}

// ---------------------------------------------------------------------- The chosen area

void FocalPtsPanel::OnSaveColorRatio() {
    auto area = CurrentFocalPoint();
    if (!area) return;
    auto ofBoard = Editing->Board().Spawners.GetBoardColorRatio();
    auto source = area->InitialColorRatio ? area->InitialColorRatio : ofBoard;
    // Starts from the weights that the fields were filled with, so the comparison tells whether
    // anything was edited. An area that shows the colours of the board gets its own only once one
    // of them differs.
    auto weights = source ? *source : ColorRatio(), before = weights;
    if (!TakeColors(weights) || weights == before) return;
    // A new object is made, as the weights may have come from the board, whose own must stay as
    // they are.
    Step([&] { area->InitialColorRatio = std::make_shared<ColorRatio>(weights); });
}

void FocalPtsPanel::OnSaveFocalHippo() {
    auto area = CurrentFocalPoint();
    auto manager = area && HippoPanel ? HippoPanel->GetManager() : std::nullopt;
    // This tests the optional, not the pointer in it. No value means there is nothing to save,
    // while a null manager would be stored like any other.
    if (manager) Step([&] { area->HippoModeMgr = *manager; });
}

// ---------------------------------------------------------------------- Its colours

void FocalPtColorButton::Describe(Fields& fields) {
    ENGINE_FIELDS(ColorRatioPanel);
    fields("OnClick", &FocalPtColorButton::OnClick);
}
void FocalPtColorButton::OnClick() {
    if (ColorRatioPanel) ColorRatioPanel->SetActive(!ColorRatioPanel->Active());
}
