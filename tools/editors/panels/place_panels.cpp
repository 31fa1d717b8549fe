/*
 * Turns the buttons of the level editor into changes of the shared Editing state, which says
 * whether a click places, removes or edits, and what. PlacePanel also listens to the block
 * selector and to PlacingChanged, so the name it shows follows choices made elsewhere, and it
 * opens or closes the extra panels for popsicles and animal spawners. RemovePanel keeps the choice
 * of what to remove apart from the switch to removing. ScalingPanel leaves that state alone and
 * moves or zooms the editor's camera.
 */
#include "tools/editors/panels/place_panels.h"
#include "board/rules/board_model.h"
#include "core/constants/object_names.h"
#include "engine/render/camera.h"
#include "engine/render/text/label.h"
#include "tools/editors/level/editor_camera.h"
#include "tools/editors/level/editor_util.h"
#include "tools/editors/level/level_editing.h"
#include "tools/editors/panels/animal_panels.h"
#include "tools/editors/panels/block_selector.h"
#include "tools/editors/panels/piece_tip.h"

static const Register<PlacePanel> placePanel("PlacePanel");
static const Register<RemovePanel> removePanel("RemovePanel");
static const Register<ScalingPanel> scalingPanel("ScalingPanel");

using Mode = LevelEditing::State;

// ---------------------------------------------------------------------- Placing

void PlacePanel::Describe(Fields& fields) {
    ENGINE_FIELDS(BlocksPanel, BlockNameTxt, PopsicleEditPanel, MyHippoSpawnerPicker);
    fields("OnTilesBtn", &PlacePanel::OnTilesBtn);
    fields("OnSpawnerBtn", &PlacePanel::OnSpawnerBtn);
    fields("OnBlockBtn", &PlacePanel::OnBlockBtn);
    fields("OnPlace", &PlacePanel::OnPlace);
}

// Both registrations are taken back in OnDestroyed, so neither event calls a panel that is gone.
// The selector is looked up once and may be missing, which is why its uses are guarded.
void PlacePanel::OnStart() {
    _selector = BlockSelector::Find();
    if (_selector) _selector->BlockSelected.Register(this, &PlacePanel::OnSelect);
    Editing->PlacingChanged.Register(this, &PlacePanel::UpdatePlacingText);
}
void PlacePanel::OnDestroyed() {
    if (_selector) _selector->BlockSelected.UnRegister(this, &PlacePanel::OnSelect);
    Editing->PlacingChanged.UnRegister(this, &PlacePanel::UpdatePlacingText);
}

void PlacePanel::ShowName(const std::string& name) {
    if (auto text = BlockNameTxt ? LevelEditorUtil::GetTextInObject(BlockNameTxt, "BlockName") : nullptr)
        text->SetText(PieceTip::WordsFor(name));
}
// Only closes the extra panels and never opens one. Opening is left to OnSelect, which knows that
// somebody has just chosen the piece.
void PlacePanel::UpdatePlacingText(const std::string& name) {
    ShowName(name);
    // What belongs to another piece would cover the buttons below.
    bool isAnimal = name.find("hippospawner") != name.npos;
    if (MyHippoSpawnerPicker && !isAnimal) MyHippoSpawnerPicker->Object().SetActive(false);
    if (PopsicleEditPanel && name != "popsicle") PopsicleEditPanel->SetActive(false);
}

// What it carries stands behind its name.
static std::string NameWithModifiers(const BlockModel& block) {
    std::string name = block.ToString();
    // Goes by number up to and including BAHBAH, so a modifier numbered above it would not appear
    // in the name. Each one that is set adds an underscore and its name, in the order of the enum.
    for (int i = 0; i <= int(BlockModel::BlockModifier::BAHBAH); i++)
        if (auto modifier = BlockModel::BlockModifier(i); block.Has(modifier))
            name += "_" + std::string(engine::NameOf(modifier));
    return name;
}

// A choice comes as a piece, as a name alone, or as neither. The first two switch to placing. With
// neither, the extra panels close and the state stays as it was.
void PlacePanel::OnSelect(const BlockPtr& block, const std::string& name) {
    if (_selector) _selector->Object().SetActive(true);
    if (MyHippoSpawnerPicker) MyHippoSpawnerPicker->Object().SetActive(false);
    if (block) {
        auto type = block->ToString();
        Log::Debug(this, "selected : {0}", type);
        Editing->MyState = Mode::PLACING;
        ShowName(NameWithModifiers(*block));
        // Both the piece and the name must say "popsicle", so a popsicle that arrives under
        // another name or without one doesn't open the panel.
        if (type == "popsicle" && name == "popsicle" && PopsicleEditPanel) {
            PopsicleEditPanel->SetActive(true);
            // Returns here because the last line of the method would hide the panel again. The
            // large index puts it behind its siblings in order.
            return PopsicleEditPanel->SetSiblingIndex(INT32_MAX);
        }
    } else if (!name.empty()) {
        Log::Info(this, "selected : {0}", name);
        Editing->MyState = Mode::PLACING;
        ShowName(name);
        // The picker was hidden at the top of the method, so it is open after a choice only if
        // that choice was an animal spawner.
        if (name.find("hippospawner") != name.npos && MyHippoSpawnerPicker) MyHippoSpawnerPicker->Open();
    }
    if (PopsicleEditPanel) PopsicleEditPanel->SetActive(false);
}

void PlacePanel::OnTilesBtn() {
    Editing->MyState = Mode::PLACING;
    Editing->SetTypePlacing("tile");
}
void PlacePanel::OnSpawnerBtn() {
    Editing->MyState = Mode::PLACING;
    Editing->SetTypePlacing("spawner");
    // Aims removing at spawners too, so a later switch to removing starts with them. OnTilesBtn
    // leaves that choice alone.
    Editing->MyRemoveState = LevelEditing::RemoveState::SPAWNERS;
}
// Opens the selector for browsing and goes back to editing. Placing begins only when a choice
// reaches OnSelect.
void PlacePanel::OnBlockBtn() {
    if (_selector) {
        _selector->Object().SetActive(true);
        _selector->EndRequest();
    }
    Editing->MyState = Mode::EDITING;
}
// Goes on placing what was chosen before. A question that another panel has put to the selector is
// dropped first.
void PlacePanel::OnPlace() {
    if (_selector) _selector->DropRequest();
    Editing->MyState = Mode::PLACING;
}

// ---------------------------------------------------------------------- Removing

using Removes = LevelEditing::RemoveState;
// The state is part of the type, so each button gets a method of its own without arguments, as
// Describe needs for binding. It changes what would be removed, not the mode: clicks begin to
// remove only after OnRemove.
template <int state> void RemovePanel::Choose() {
    Editing->MyRemoveState = Removes(state);
    UpdateRemoveText();
}

void RemovePanel::Describe(Fields& fields) {
    ENGINE_FIELDS(RemovingPanelTxt);
    fields("OnRemove", &RemovePanel::OnRemove);
    fields("OnBlocksBtn", &RemovePanel::Choose<int(Removes::GAME_PIECES)>);
    fields("OnTilesBtn", &RemovePanel::Choose<int(Removes::TILES)>);
    fields("OnSpawnersBtn", &RemovePanel::Choose<int(Removes::SPAWNERS)>);
    fields("OnWafflesBtn", &RemovePanel::Choose<int(Removes::WAFFLE)>);
    fields("OnIceBtn", &RemovePanel::Choose<int(Removes::ICE)>);
    fields("OnPopsicleBtn", &RemovePanel::Choose<int(Removes::POPSICLE)>);
    fields("OnCollectorBtn", &RemovePanel::Choose<int(Removes::COLLECTOR)>);
    fields("OnRemoveInvisBrick", &RemovePanel::Choose<int(Removes::INVISIBLE_BRICK)>);
    fields("OnRemoveCompanionTile", &RemovePanel::Choose<int(Removes::COMPANION_TILE)>);
    fields("OnRemoveRivalTile", &RemovePanel::Choose<int(Removes::RIVAL_TILE)>);
    fields("OnRemoveRocks", &RemovePanel::Choose<int(Removes::STATIONARY)>);
    fields("OnRemoveGold", &RemovePanel::Choose<int(Removes::GOLD)>);
    fields("OnConveyorBtn", &RemovePanel::Choose<int(Removes::CONVEYOR)>);
    fields("OnRemoveAllBlocks", &RemovePanel::Choose<int(Removes::ALL_BLOCKS)>);
    fields("OnRemoveObstacles", &RemovePanel::Choose<int(Removes::ALL_OBSTACLES)>);
}
// Keeps the last choice of what to remove. The selector's open request is dropped first, as in
// PlacePanel::OnPlace.
void RemovePanel::OnRemove() {
    BlockSelector::DropAnyRequest();
    Editing->MyState = Mode::REMOVING;
}
// Shows the name of the enum value itself, so renaming a RemoveState changes the text on the
// panel.
void RemovePanel::UpdateRemoveText() {
    auto text = RemovingPanelTxt ? RemovingPanelTxt->FindBelow<engine::Label>() : nullptr;
    if (text) text->SetText("Removing " + std::string(engine::NameOf(Editing->MyRemoveState)));
}

// ---------------------------------------------------------------------- The eye

void ScalingPanel::Describe(Fields& fields) {
    fields("OnShiftUp", &ScalingPanel::OnShiftUp);
    fields("OnShiftDown", &ScalingPanel::OnShiftDown);
    fields("OnShiftLeft", &ScalingPanel::OnShiftLeft);
    fields("OnShiftRight", &ScalingPanel::OnShiftRight);
    fields("OnScaleUp", &ScalingPanel::OnScaleUp);
    fields("OnScaleDown", &ScalingPanel::OnScaleDown);
    fields("ResetCameraPos", &ScalingPanel::ResetCameraPos);
}
// The camera is found by its object's name. Without it _eye stays null and the buttons of this
// panel do nothing.
void ScalingPanel::OnStart() {
    auto eye = engine::FindObject(GameConst::EDITOR_CAMERA);
    if (eye) _eye = eye->Find<LevelEditorCamera>();
}
// The goal is counted from where the eye stands at this moment. An axis with no shift gets no
// movement, so a step to the side leaves a vertical one alone.
void ScalingPanel::Shift(Vector2 way) {
    if (!_eye) return;
    auto object = Ref<SceneObject>(&_eye->Object());
    auto place = object->Position();
    constexpr float seconds = 0.2f;
    if (way.x != 0) engine::MoveX(object, place.x + way.x, seconds).With(Ease::InOutQuad);
    if (way.y != 0) engine::MoveY(object, place.y + way.y, seconds).With(Ease::InOutQuad);
}
// A smaller size shows less of the board, so it looks larger: that is why OnScaleUp passes -1. The
// size stops at MIN_ZOOM_VALUE, and there is no limit the other way.
void ScalingPanel::Scale(float by) {
    if (_eye && _eye->MyCamera)
        _eye->MyCamera->Size = std::max(_eye->MyCamera->Size + by, LevelEditorCamera::MIN_ZOOM_VALUE);
}
// The fit needs the board's width and height, so nothing happens while the level has no board.
void ScalingPanel::ResetCameraPos() {
    if (_eye && Editing->LevelDef->BoardModel) _eye->Fit(Editing->Board().TileWidth, Editing->Board().TileHeight);
}
