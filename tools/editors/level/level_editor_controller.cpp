/*
 * Runs the editing scene around the level held in Editing, which outlives the scene. Each frame it
 * turns mouse input into edits of single cells through TileEdits, whose results go to the board
 * display. Events from Editing come back here to redraw the board, refill the panels and set the
 * undo buttons. Saving first gathers what the panels hold, then checks the level, settles its name
 * and possible conflicts, and only then writes the file. Whatever would replace or leave the level
 * goes through one question about unsaved work. Nothing is edited until the deferred part of
 * OnStart has run.
 */
#include "tools/editors/level/level_editor_controller.h"
#include "app/flow/board_ports.h"
#include "app/game/game_manager.h"
#include "board/level/board_util.h"
#include "board/level/spawner_model.h"
#include "board/model/game_resource_manager.h"
#include "board/rules/board_model.h"
#include "board/screens/in_game_root.h"
#include "core/constants/object_names.h"
#include "core/util/objects.h"
#include "engine/base/text.h"
#include "engine/input/input.h"
#include "engine/platform/app.h"
#include "engine/platform/device.h"
#include "engine/platform/files.h"
#include "engine/render/text/label.h"
#include "engine/scene/scenes.h"
#include "tools/editors/editor_panel.h"
#include "tools/editors/level/basic_panel.h"
#include "tools/editors/level/editor_camera.h"
#include "tools/editors/level/level_checks.h"
#include "tools/editors/level/level_editing.h"
#include "tools/editors/level/level_names.h"
#include "tools/editors/level/user_input.h"
#include "tools/editors/panels/block_selector.h"
#include "tools/editors/panels/piece_tip.h"
#include "tools/editors/panels/spawner_maker.h"
#include "tools/editors/quests/quest_panel.h"
#include "tools/editors/tutorial/tutorial_panel.h"

static const Register<LevelEditorController> registered("LevelEditorController");

using Mode = LevelEditing::State;

void LevelEditorController::Describe(Fields& fields) {
    ENGINE_FIELDS(PopupUIs, NonPopupBtns, GameResourceMgrRef, ErrorPopupInstance, Question, NamePopup, UnsavedMark,
                  NameField, UndoButton, RedoButton, NewForm, Hint, Doing, PieceInHand, NameInHand, NameOfRemoved,
                  Modes, PlaceTabs, RemoveTabs, LevelPage, PageTabs, Tutorial, ImportPanel);
    // The string stands apart from the method, so renaming the method doesn't carry its name
    // along.
    fields("TakeMark", &LevelEditorController::TakeMark);
    fields("SetPopsicleSize", &LevelEditorController::SetPopsicleSize);
    fields("ShowPage", &LevelEditorController::ShowPage);
    fields("OnNewPressed", &LevelEditorController::OnNewPressed);
    fields("OnOpenPressed", &LevelEditorController::OnOpenPressed);
    fields("ShowLevelPage", &LevelEditorController::ShowLevelPage);
    fields("OnUndo", &LevelEditorController::OnUndo);
    fields("OnRedo", &LevelEditorController::OnRedo);
    fields("OnSaveCompressed", &LevelEditorController::OnSaveCompressed);
    fields("TestLevel", &LevelEditorController::TestLevel);
    fields("OnDiscard", &LevelEditorController::OnDiscard);
    fields("OnLevelSelectBtn", &LevelEditorController::OnLevelSelectBtn);
    fields("OnQuestsPressed", &LevelEditorController::OnQuestsPressed);
    fields("OnNameEntered", &LevelEditorController::OnNameEntered);
    fields("OpenPopup", &LevelEditorController::OpenPopup);
    fields("ClosePopupPanel", &LevelEditorController::ClosePopupPanel);
}

// ---------------------------------------------------------------------- Start and end

void LevelEditorController::OnCreated() {
    BoardPorts::Connect();
    // Taken back in OnDestroyed.
    BoardPorts::SetLevelEditorActive(true);
    // One that is already there is used again, so a second visit to the editor doesn't make
    // another.
    if (!GameResourceManager::instance() && GameResourceMgrRef) engine::Instantiate(GameResourceMgrRef);
    // Registered before OnStart, whose deferred part opens or makes a level, so that the news of
    // it already reaches the board and the panels.
    Editing->LevelReplaced.Register(this, &LevelEditorController::OnLevelReplaced);
    Editing->Changed.Register(this, &LevelEditorController::ShowState);
    Editing->BoardChanged.Register(this, &LevelEditorController::OnBoardChanged);
    Editing->Message.Register(this, &LevelEditorController::ShowMessage);
    engine::App->Closing.Register(this, &LevelEditorController::OnClosing);
}

// A finger can't rest on a piece to see what is known of it, but a mouse can. Other tools that lie over the editor get
// the device as it was, since game services start on none but some.
void LevelEditorController::OnEnabled() { _wasMobile = std::exchange(engine::Device->IsMobile, false); }
void LevelEditorController::OnDisabled() { engine::Device->IsMobile = _wasMobile; }

void LevelEditorController::OnStart() {
    // The panels start in this frame, too.
    After(0, [this] {
        // Loaded once per run, since Editing keeps it over a change of scene.
        if (!Editing->EditorConfig) Editing->EditorConfig = engine::Resources->Load<LevelEditorConfig>("EditorConfig");
        // A click on any of these buttons outside the popups also closes the popups that are open.
        // Empty entries and objects without a button are passed over.
        for (auto& object : NonPopupBtns)
            if (auto button = object ? object->Find<engine::Button>() : nullptr)
                button->Clicked.Register(this, &LevelEditorController::ClosePopupPanel);
        BoardUtil::ClearRefs();
        // After a test play the level is still there, with its steps.
        if (Editing->LevelDef->BoardModel) {
            // No level is opened or made on this way, so nobody else announces it; OnLevelReplaced
            // is called by hand to fill the new scene's board and panels.
            BoardUtil::SetBoardModel(Editing->Board());
            OnLevelReplaced();
        } else if (Editing->CurrentLevelStr.empty() || !Editing->ImportLevelCompressed(Editing->CurrentLevelStr)) {
            Editing->NewBoard();
        }
        // It begins with a piece in hand, ready to place.
        auto selector = BlockSelector::Find();
        // With something chosen before a test play the choice stays in Editing, but the views of
        // this scene are new and have yet to hear of it. So it is announced again without being
        // changed.
        if (selector && Editing->TypePlacing().empty())
            selector->OnGamePieceClicked("any");
        else
            Editing->PlacingChanged.Invoke(Editing->TypePlacing());
        // The state outlives the scene too, so one left at REMOVING or TUTORIAL is put back here.
        Editing->MyState = Mode::PLACING;
        OpenLastPage();
        LevelEditorInitialized.Invoke();
        Initialized = true;
        // The wish to close is taken and cleared in one go, so it counts once. It comes after the
        // level and the panels are in place, since the question about unsaved work looks at both.
        if (std::exchange(Editing->IsClosing, false)) engine::App->Close();
        auto keys = UserInputManager::instance();
        if (!keys) return;
        auto bind = [&](CmdTypes type, void (LevelEditorController::*step)()) {
            // The manager keeps this function, so it holds a Ref that is tested at each call and
            // not a bare pointer to the controller.
            keys->RegisterShortcut(type, [self = Ref<LevelEditorController>(this), step] {
                if (self) ((*self).*step)();
            });
        };
        bind(CmdTypes::UNDO, &LevelEditorController::OnUndo);
        bind(CmdTypes::REDO, &LevelEditorController::OnRedo);
    });
}

// Editing lives on after this scene, so its events have to let go of this controller. The pairs of
// object and method are the same as in OnCreated.
void LevelEditorController::OnDestroyed() {
    BoardPorts::SetLevelEditorActive(false);
    Editing->LevelReplaced.UnRegister(this, &LevelEditorController::OnLevelReplaced);
    Editing->Changed.UnRegister(this, &LevelEditorController::ShowState);
    Editing->BoardChanged.UnRegister(this, &LevelEditorController::OnBoardChanged);
    Editing->Message.UnRegister(this, &LevelEditorController::ShowMessage);
}

// ---------------------------------------------------------------------- What is shown

void LevelEditorController::OnLevelReplaced() {
    // The tutorial's page marks cells of the new board.
    _display.UpdateBoardView();
    // The board view has to be new before the panels are filled, or the tutorial's page would mark
    // cells of the old one.
    UpdateEditorWithLevelDef();
    LevelEditorUtil::SetWorkingLevel(LevelNames::Current());
    ShowState();
    auto& board = Editing->Board();
    Vector2Int size(board.TileWidth, board.TileHeight);
    // The camera is fitted only when the board's size differs from the one last seen. An undo from
    // 9 by 9 to 9 by 9 leaves the view alone, one to 9 by 10 fits it anew. Without a camera the
    // size isn't noted either, because the test for it comes first, so the next call with a camera
    // still compares with the older size.
    auto eye = engine::FindObject(GameConst::EDITOR_CAMERA);
    auto camera = eye ? eye->Find<LevelEditorCamera>() : nullptr;
    // Whoever steps back looks at the same place as before.
    if (camera && std::exchange(Editing->SizeInView, size) != size) camera->Fit(size.x, size.y);
}

// Names without an object, or whose object has no EditorPanel, are left out, so the result can be
// shorter than the list. The order of the names is kept.
std::vector<LevelEditorController::Panel> LevelEditorController::Panels(std::initializer_list<std::string_view> names) {
    std::vector<Panel> panels;
    for (auto name : names) {
        auto object = engine::FindObject(name);
        if (auto panel = object ? object->Find<EditorPanel>() : nullptr) panels.push_back(panel);
    }
    return panels;
}

// Does nothing at all without the BasicPanel. A panel that shows data of the level belongs in this
// list; if it also has to write its fields back at a save, it belongs in the one of Gather as
// well.
void LevelEditorController::UpdateEditorWithLevelDef() const {
    if (!engine::FindObject("BasicPanel")) return;
    for (auto& panel : Panels({"BasicPanel", "ConveyorPanel", "ColorPanel", "RewardPanel", "GoalsPanel",
                               "SuggestedPanel", "BoardBlockWeightPanel", "SpecialDropPanel", "PointsPanel",
                               "lootPanel", "HippoModePanel", "BlanketPanel", "SpawnerPanel", "TutorialPanel"}))
        panel->InitWithData();
}

void LevelEditorController::ShowMessage(const std::string& text) {
    // Reasons for a failed save end in a blank and a line break, which are cut off here.
    if (ErrorPopupInstance) ErrorPopupInstance->Show(std::string(engine::Trimmed(text)));
}

// The mark also counts the tutorial, which has its own unsaved work, while the two buttons follow
// the steps of the level alone.
void LevelEditorController::ShowState() {
    if (UnsavedMark) UnsavedMark->SetActive(Editing->IsUnsaved() || IsTutorialUnsaved());
    if (UndoButton) UndoButton->SetInteractable(Editing->undoManager.CanUndo());
    if (RedoButton) RedoButton->SetInteractable(Editing->undoManager.CanRedo());
}

// The tab of a bar that stands for something is highlighted, also when a key or another button chose it; none is
// when there is no tab for it.
static void HighlightTab(const Ref<LevelEditorHighlightParent>& bar, std::string_view name) {
    // An empty name clears the bar. A tab that is already selected isn't highlighted a second
    // time.
    if (!bar) return;
    if (name.empty()) bar->HighlightNone();
    for (std::size_t i = 0; i < bar->Highlights.size(); i++)
        if (bar->Highlights[i]->Object().Name() == name && int(i) != bar->SelectedIndex()) bar->Highlight(int(i));
}

// The button that removes such things.
static std::string_view RemoveButtonOf(LevelEditing::RemoveState state) {
    using enum LevelEditing::RemoveState;
    // Kinds without a button of their own give an empty name. WhatIsRemoved then has to find other
    // words, and HighlightTab clears the bar.
    switch (state) {
    case TILES: return "OnTilesBtn";
    case SPAWNERS: return "OnSpawnersBtn";
    case WAFFLE: return "OnWafflesBtn";
    case ICE: return "OnIceBtn";
    case POPSICLE: return "OnPopsicleBtn";
    case COLLECTOR: return "OnCollectorBtn";
    case INVISIBLE_BRICK: return "OnRemoveInvisBrick";
    case COMPANION_TILE: return "OnRemoveCompanionTile";
    case RIVAL_TILE: return "OnRemoveRivalTile";
    case STATIONARY: return "OnRemoveRocks";
    case GOLD: return "OnRemoveGold";
    case CONVEYOR: return "OnConveyorBtn";
    case ALL_BLOCKS: return "OnRemoveAllBlocks";
    case ALL_OBSTACLES: return "OnRemoveObstacles";
    case GAME_PIECES: return "OnBlocksBtn";
    default: return "";
    }
}

// As its button names it.
std::string LevelEditorController::WhatIsRemoved() const {
    // The words come from the first source that has any: the label of the button, the kind of the
    // piece in hand if that piece is what would be removed, and last the name of the enum value.
    // ICE_CAGE has no button, so without a fitting piece in hand it reads "ice cage".
    Ref<SceneObject> tabs = RemoveTabs ? &RemoveTabs->Object() : nullptr;
    auto button = CGUtil::FindChildRecursive(tabs, RemoveButtonOf(Editing->MyRemoveState));
    auto label = button ? button->FindBelow<engine::Label>() : nullptr;
    // Without a button it is what was placed last.
    auto& hand = Editing->BlockPlacing();
    if (!label && hand && LevelEditing::WhatRemoves(*hand) == Editing->MyRemoveState)
        if (auto kind = PieceTip::KindOf(hand->ToString()); !kind.empty()) return kind;
    std::string name(label ? label->Text() : engine::NameOf(Editing->MyRemoveState));
    std::ranges::replace(name, '_', ' ');
    return engine::ToLower(name);
}

void LevelEditorController::ShowWhatAClickDoes() {
    auto& now = *Editing;
    // SelectedSpawner is read without a test, so it has to be set before the first update.
    auto direction = now.SelectedSpawner->MyLocation;
    // This runs every frame, so it returns early while none of the four values has changed.
    // Anything new that the texts or tabs depend on has to join Click, or the display goes stale.
    // Resetting _shownClick forces the next call through.
    if (_shownClick && _shownClick->state == now.MyState && _shownClick->removes == now.MyRemoveState &&
        _shownClick->places == now.TypePlacing() && _shownClick->direction == int(direction))
        return;
    _shownClick = Click{now.MyState, now.MyRemoveState, now.TypePlacing(), int(direction)};
    bool isPlacing = now.MyState == Mode::PLACING, isRemoving = now.MyState == Mode::REMOVING;
    std::string removes = WhatIsRemoved();
    // Later lines override earlier ones, so their order matters: the warning about spawners has to
    // come after the usual text for placing. This first text remains for the states EDITING and
    // GOAL_SELECT.
    std::string hint = "Choose a piece or Place to go on";
    if (isPlacing) hint = "Left button places, right button removes " + removes;
    if (now.MyState == Mode::TUTORIAL) hint = "Clicks choose cells for the tutorial";
    bool isFromAside = now.TypePlacing() == "spawner" && direction != SpawnerModel::SpawnerLocation::TOP;
    if (isPlacing && isFromAside) hint = "Nothing is placed: cells take spawners from above only";
    if (isRemoving) hint = "Both buttons remove " + removes;
    if (Hint) Hint->SetText(hint);
    if (Doing) Doing->SetText(isRemoving ? "Removing " + removes : "Placing");
    if (NameInHand) NameInHand->SetActive(!isRemoving);
    // An empty name counts as a piece here, which is why the drawing of it below tests for that
    // separately.
    bool isPiece = now.TypePlacing() != "tile" && now.TypePlacing() != "spawner";
    if (PieceInHand) PieceInHand->SetActive(!isRemoving && isPiece);
    if (isPiece && !now.TypePlacing().empty()) LevelEditorUtil::ShowPiece(PieceInHand, now.TypePlacing());
    if (isPlacing) HighlightTab(Modes, "Place");
    if (isRemoving) HighlightTab(Modes, "Remove");
    if (Modes && !isPlacing && !isRemoving) Modes->HighlightNone();
    std::string_view kind = isPiece ? "Blocks" : "Tiles";
    if (now.TypePlacing() == "spawner") kind = "Spawners";
    HighlightTab(PlaceTabs, kind);
    // Set while placing too, because the right button removes in that state as well.
    HighlightTab(RemoveTabs, RemoveButtonOf(now.MyRemoveState));
}

// Also leads out of removing or the tutorial's mode, so the next left click places what was taken.
void LevelEditorController::TakeMark(const std::string& name) {
    Editing->MyState = Mode::PLACING;
    Editing->SetTypePlacing(name);
    ClosePopupPanel();
}

void LevelEditorController::OpenPopup(const Ref<SceneObject>& popup) {
    if (!popup) return;
    popup->SetActive(true);
    // The largest index makes it the last of its siblings, in front of the others.
    popup->SetSiblingIndex(INT32_MAX);
}
void LevelEditorController::ClosePopupPanel() {
    for (auto& popup : PopupUIs)
        if (popup && popup->Active()) popup->SetActive(false);
}

// ---------------------------------------------------------------------- The mouse on the board

void LevelEditorController::OnUpdate() {
    // Until the deferred start is through there may be no board to edit or describe.
    if (!Initialized) return;
    ShowWhatAClickDoes();
    // A bracket or a "p" typed into a text field must not switch the view.
    if (!EditorFields::IsTyping()) ToggleLayers();
    EditWithMouse();
}

void LevelEditorController::ToggleLayers() {
    auto& view = _display.View();
    auto& input = *engine::Input;
    // With control these keys lead from panel to panel.
    if (!view || input.Pressed().empty() || input.IsHeld(engine::Key::LeftControl)) return;
    if (input.WasPressed('[')) view->ToggleVisibleLayers(true);
    if (input.WasPressed(']')) view->ToggleVisibleLayers(false);
    if (input.WasPressed('p')) view->ToggleMatchProbability();
}

// True only if there is a tutorial panel. WhenSettled relies on that when it asks the panel for
// its name.
bool LevelEditorController::IsTutorialUnsaved() const { return Tutorial && Tutorial->HasWorkToLose(); }

void LevelEditorController::EditTutorialWithMouse() {
    auto& input = *engine::Input;
    // Its tabs change it in many ways. Each ends with a key or a button that is let go.
    if (!input.Released().empty()) After(0, [this] { ShowState(); });
    // Only the press counts, not the holding, so dragging doesn't choose a row of cells. If both
    // buttons go down in one frame, it counts as the right one.
    bool isRight = input.WasPressed(engine::Key::Mouse1);
    if ((!isRight && !input.WasPressed(engine::Key::Mouse0)) || engine::Pointer->IsOverInterface()) return;
    auto* tile = _display.CellAt(input.MousePosition());
    if (tile) Tutorial->OnSelect(_display.View()->GetTile(tile->X(), tile->Y(), true), isRight);
}

void LevelEditorController::EditWithMouse() {
    if (Editing->MyState == Mode::TUTORIAL && Tutorial) return EditTutorialWithMouse();
    auto& input = *engine::Input;
    // From the exchange on, _wasHeld tells of this frame and wasHeld of the one before. So
    // "_wasHeld && !wasHeld" is the moment at which a drag begins, and whether it may draw is
    // decided there for its whole length.
    bool left = input.IsHeld(engine::Key::Mouse0), right = input.IsHeld(engine::Key::Mouse1);
    bool wasHeld = std::exchange(_wasHeld, left || right);
    // A press begins a new drag, so its edits are counted from zero.
    if (input.WasPressed(engine::Key::Mouse0) || input.WasPressed(engine::Key::Mouse1)) Editing->DragCount = 0;
    // Whoever slides off a button draws nothing.
    if (_wasHeld && !wasHeld) _isDrawing = !engine::Pointer->IsOverInterface();
    if (!_wasHeld) {
        // Forgotten on release, so that the next press on the same cell edits it again.
        _lastPlacingTile = nullptr;
        return;
    }
    bool isEditing = Editing->MyState == Mode::PLACING || Editing->MyState == Mode::REMOVING;
    if (!isEditing || !_isDrawing || engine::Pointer->IsOverInterface()) return;
    auto* tile = _display.CellAt(input.MousePosition());
    // While a button is held, a cell is edited once each time the mouse comes to it. Ten frames on
    // cell A make one edit; going from A to B and back to A makes three, since only the last cell
    // is remembered.
    if (!tile || (wasHeld && _lastPlacingTile == tile)) return;
    _lastPlacingTile = tile;
    // Only the left button while placing adds. The right button in either state, and the left one
    // while removing, come to the other branch; with both held while placing, the left one wins.
    if (left && Editing->MyState == Mode::PLACING) {
        // A hint that nothing was removed may still be standing; this lets the next frame write
        // the usual one.
        _shownClick.reset();
        AddToTile(*tile);
    } else {
        RemoveAt(*tile);
    }
}

// Whoever clicks on something that stays hears why.
void LevelEditorController::RemoveAt(TileModel& tile) {
    // Whether anything went is read from the steps: the same entry before and after means that no
    // step was recorded. This needs RemoveFromTile to record its step before it returns.
    auto before = Editing->undoManager.Now();
    RemoveFromTile(tile);
    _shownClick.reset();
    if (Editing->undoManager.Now() != before) return;
    // Called first so that _shownClick is filled again. Otherwise the next frame would find it
    // empty and write the usual hint over the one set below.
    ShowWhatAClickDoes();
    if (Hint) Hint->SetText("Nothing removed. Choose below Removes what shall go");
}

void LevelEditorController::Step(void (LevelEditing::*step)()) {
    // A field that is still being typed into is left before the step is taken, so that whatever
    // leaving it does comes first and not on top of the restored level.
    EditorFields::Leave();
    ((*Editing).*step)();
}

// ---------------------------------------------------------------------- Other levels

void LevelEditorController::WhenSettled(std::function<void()> go) {
    // Leaving the field comes first, since it may still change what the tests below look at.
    EditorFields::Leave();
    auto form = engine::FindComponent<SpawnerMaker>();
    bool isLevelUnsaved = Editing->HasWorkToLose() || (form && form->IsChanged());
    // With nothing unsaved, or no popup to ask with, it goes on at once, within this call.
    // Otherwise go runs only from the answer, possibly much later, so callers must not count on it
    // having happened when this returns.
    if ((!isLevelUnsaved && !IsTutorialUnsaved()) || !Question) return go();
    // One question covers both. If level and tutorial are unsaved, the level's name is the one
    // shown, yet the answer drops the tutorial's changes as well. The level's own changes are left
    // to go, which replaces the level or quits.
    auto name = isLevelUnsaved ? LevelNames::Current() : Tutorial->Loaded();
    Question->Ask(name + " isn't saved. Drop the changes?", [this, go = std::move(go)] {
        if (Tutorial) Tutorial->DropChanges();
        go();
    });
}

// What lies over the editor asks for itself first. Then the window is closed again.
void LevelEditorController::OnClosing(bool& isKept) {
    // If somebody else already keeps the window open, or the editor is switched off, it asks
    // nothing.
    if (isKept || !Object().ActiveInTree()) return;
    isKept = true;
    WhenSettled([] { engine::App->Quit(); });
}

void LevelEditorController::OnNewPressed() {
    WhenSettled([this] {
        if (NewForm) NewForm->Open();
    });
}
// Needs no question, as the panel only comes to the front here. Editing->Page isn't changed
// either, so after a test play the page from before is the one that returns.
void LevelEditorController::OnOpenPressed() {
    LeaveTutorial();
    if (ImportPanel) ImportPanel->SetSiblingIndex(INT32_MAX);
}

// The board is for drawing again.
void LevelEditorController::LeaveTutorial() const {
    if (Tutorial) Tutorial->OnCloseTutorialPanel();
    if (Editing->MyState == Mode::TUTORIAL) Editing->MyState = Mode::PLACING;
}
void LevelEditorController::ShowPage(const Ref<SceneObject>& page) {
    if (!page) return;
    LeaveTutorial();
    page->SetSiblingIndex(INT32_MAX);
    // Tab and page have to bear the same name: the tab is found by it here, and again in
    // OpenLastPage when the scene starts anew.
    HighlightTab(PageTabs, page->Name());
    Editing->Page = page->Name();
}
void LevelEditorController::OpenLastPage() const {
    auto tab = PageTabs ? PageTabs->Object().Child(Editing->Page) : nullptr;
    // Pressing the tab's button takes the same way as a click on it, so whatever hangs on the
    // button happens too.
    if (auto button = tab ? tab->Find<engine::Button>() : nullptr) button->Press();
}

void LevelEditorController::OnDiscard() {
    WhenSettled([] {
        // One that was never saved begins anew.
        auto name = Editing->File.Name();
        if (name.empty())
            Editing->NewBoard();
        else if (Editing->File.IsInProject())
            Editing->ImportLevelCompressed(name);
        else
            Editing->ImportLocalLevel(name);
    });
}

void LevelEditorController::OnLevelSelectBtn() {
    WhenSettled([] {
        // All that Editing would bring back at the next start is emptied: the name to open, the
        // page and the level. LevelDef gets an empty definition and not null, because OnStart
        // looks into it without a test.
        Editing->CurrentLevelStr.clear();
        Editing->Page.clear();
        Editing->LevelDef = std::make_shared<LevelDefinition>();
        InGameRoot::SetCurrentLevelSelection(nullptr);
        engine::LoadScene("GameMain");
    });
}

void LevelEditorController::OnQuestsPressed() { QuestPanel::OpenOver(&Object()); }

// ---------------------------------------------------------------------- Saving

void LevelEditorController::Gather() const {
    // Called before each check of the level, since values may still stand only in the panels. The
    // field in use is left first, so that its panel has the final text when OnSave takes it.
    EditorFields::Leave();
    for (auto& panel : Panels({"HippoModePanel", "BasicPanel", "SuggestedPanel", "RewardPanel", "GoalsPanel",
                               "SpecialDropPanel", "ColorPanel", "BoardBlockWeightPanel"}))
        panel->OnSave();
}

// Whether a red field keeps all that was typed beside it out of the level. The first panel takes each field by itself, and
// the spawner's form was asked before.
static bool HoldsBack(EditorPanel& panel) {
    return panel.Object().Name() != "BasicPanel" && !panel.Object().FindAbove<SpawnerMaker>();
}

// Brings the level up to date and checks it; the file itself is written later by Write. True means
// that nothing forbids a save.
bool LevelEditorController::SaveLevelAt(bool isToBeWritten) {
    Gather();
    auto& level = *Editing->LevelDef;
    if (Editing->EditorConfig) level.LevelEditorVersion = Editing->EditorConfig->Version;
    // Two kinds of findings are kept apart: _report holds remarks that don't stop a save, why
    // collects the reasons that do. An empty why at the end is what lets the level through.
    _report = LevelChecks::SaveReport(level);
    std::string why;
    // Looks at all panels below this object, not just at the page in front, so a mistake on a
    // covered page counts too.
    for (auto& panel : Object().FindAllBelow<EditorPanel>())
        if (auto mistake = panel->Mistake(); mistake && HoldsBack(*panel))
            why += "- '" + *mistake + "' can't be taken. Mend its red field \n";
    if (Tutorial && Tutorial->LocksBoard())
        why += "- Nobody can play on in the tutorial. Choose cells, a booster or a button \n";
    LevelChecks::findInvalidLevelData(level, &why);
    if (why.empty()) {
        // For a test play the tutorial isn't told of a save, as none follows.
        if (Tutorial && isToBeWritten) Tutorial->OnSaving();
        ShowState();
        return true;
    }
    Log::Error(this, "Error saving board: \n " + _report + why);
    // A test play goes on in spite of mistakes, so there they are only logged.
    if (isToBeWritten) ShowMessage("The level isn't saved:\n" + why);
    return false;
}

bool LevelEditorController::TakeOverSpawner() {
    auto form = engine::FindComponent<SpawnerMaker>();
    return !form || form->SaveChanges();
}

void LevelEditorController::OnSaveCompressed() {
    // The spawner's form comes first, so that the level is checked with what was typed there. If
    // the form can't be read, nothing is gathered or checked.
    if (!TakeOverSpawner() || !SaveLevelAt(true)) return;
    auto name = LevelNames::Current();
    // A level without a valid name isn't saved yet: the popup opens with a free name filled in,
    // and OnNameEntered goes on from there. The check has passed by then and isn't repeated.
    if (LevelNames::IsValid(name)) return SaveAs(name);
    if (!NamePopup) return;
    EditorFields::Show(NameField, LevelFile::NextFreeName());
    OpenPopup(NamePopup);
}

void LevelEditorController::OnNameEntered() {
    auto name = NameField ? NameField->Text() : "";
    // Called for good names as well, which takes the mark off a field that was wrong before.
    EditorFields::SetWrong(NameField, !LevelNames::IsValid(name));
    if (!LevelNames::IsValid(name)) return ShowMessage("Names of levels look like " + LevelFile::NextFreeName() + ".");
    NamePopup->SetActive(false);
    SaveAs(name);
}

// Whether the level was read from the project's file of that name.
static bool IsFileOf(const std::string& name) { return Editing->File.IsInProject() && name == Editing->File.Name(); }

void LevelEditorController::SaveAs(const std::string& name) {
    bool isOwn = IsFileOf(name);
    // For the level's own file the danger is a change made since it was read; for another name it
    // is that a file exists at all. A level read from one file and saved under the name of a
    // second existing one therefore asks the second question.
    bool isOthers = isOwn ? Editing->File.WasChangedByOthers() : LevelFile::Exists(name);
    if (!isOthers || !Question) return Write(name);
    auto what = isOwn ? "Somebody has changed " + name + " meanwhile. Replace it?"
                      : "There is a level " + name + " already. Replace it?";
    // The name is copied into the callback, since the reference may be gone when the answer comes.
    Question->Ask(what, [this, name] { Write(name); });
}

void LevelEditorController::Write(const std::string& name) {
    auto& level = *Editing->LevelDef;
    // The name goes into the level before the comparison and the writing, so that both see it.
    if (name != LevelNames::Current()) LevelNames::Give(level, name);
    // With nothing changed the file isn't touched, unless it is gone or somebody else's.
    bool isAsRead = IsFileOf(name) && LevelFile::Exists(name) && !Editing->File.WasChangedByOthers();
    // Compared before the revision is raised, so that raising it can't itself pass for a change.
    if (isAsRead && !Editing->File.Differs(level)) return;
    // Counts on from the file, not from the level, and has to be set before With takes the level's
    // contents. With the file at revision 7 the level is written as 8; if that fails, it goes back
    // to 7.
    level.Revision = Editing->File.Revision() + 1;
    if (!engine::Files->Replace(LevelFile::PathOf(name), Editing->File.With(level))) {
        level.Revision--;
        return ShowMessage(LevelFile::PathOf(name) + " can't be written.");
    }
    Editing->Saved(name);
    LevelEditorUtil::SetWorkingLevel(name);
    UpdateEditorWithLevelDef();
    // The remarks come from the check in SaveLevelAt. They are kept in a field because a popup for
    // the name or a question may have stood in between.
    if (!_report.empty()) ShowMessage(name + " is saved, but look at this:\n" + _report);
}

// ---------------------------------------------------------------------- Trying it out

void LevelEditorController::TestLevel() {
    if (!TakeOverSpawner()) return;
    // The result is left aside on purpose of the play: an unfinished level can be tried too. The
    // call is still needed, since it gathers the panels' values into the level.
    SaveLevelAt(false);
    // With a tutorial panel the play begins only when WhenSaved calls back.
    if (Tutorial) return Tutorial->WhenSaved("play", [this] { PlayLevel(); });
    PlayLevel();
}

void LevelEditorController::PlayLevel() {
    constexpr auto name = LevelEditorIOManager::TEMP_LEVEL_NAME;
    // The play runs under a temporary name, so the real one is kept here.
    Editing->TestedLevel = LevelNames::Current();
    Log::Debug(this, "Testing level {0}", name);
    // The game gets the level as JSON text and not the working object. That object stays in
    // Editing with its steps, and OnStart picks it up when the editor's scene is loaded again.
    InGameRoot::SetCurrentLevelSelection(std::make_shared<CachedLevel>(name, Editing->LevelDef->ToJson()));
    GameManager->SetState(GameState::BOARD);
    engine::LoadScene("TestGameBoardScene");
}
