#pragma once
#include "engine/ui/controls.h"
#include "tools/editors/level/board_display.h"
#include "tools/editors/level/editor_util.h"
#include "tools/editors/level/level_editing.h"
#include "tools/editors/level/tab_flow.h"

class EditorPanel;
class LevelEditorCamera;
class NewLevelForm;
class TutorialPanel;

// The scene of the level editor: edits the cells under the mouse, keeps board and panels equal to the working level, and
// saves it, tries it out and leaves. What it works on stands in Editing.
class LevelEditorController : public Component {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnStart() override;
    void OnUpdate() override;
    void OnDestroyed() override;

    // It is there, with its level.
    bool Initialized = false;
    OzmEvent<> LevelEditorInitialized;

    // ------------------------------------------------------------------ Buttons of the bar
    void OnNewPressed();
    void OnOpenPressed();
    void ShowLevelPage() { ShowPage(LevelPage); }

    // Pages cover one another. None is ever switched off, since others find panels by the names of active objects.
    void ShowPage(const Ref<SceneObject>& page);
    void OnUndo() { Step(&LevelEditing::Undo); }
    void OnRedo() { Step(&LevelEditing::Redo); }

    // Saves the level, and asks for what is missing.
    void OnSaveCompressed();
    void TestLevel();
    void OnDiscard();
    void OnLevelSelectBtn();

    // Lays the quests over the level.
    void OnQuestsPressed();

    // Takes something by its name in hand: a mark, a way.
    void TakeMark(const std::string& name);
    void SetPopsicleSize(const std::string& size) { TileEdits::SetPopsicleSize(size); }

    // What was entered when a new level was saved for the first time.
    void OnNameEntered();
    void OpenPopup(const Ref<SceneObject>& popup);
    void ClosePopupPanel();

    // Calls it at once, or after a question while something isn't saved.
    void WhenSettled(std::function<void()> go);

    void AddToTile(TileModel& tile) { _display.Show(TileEdits::AddToTile(tile)); }
    void RemoveFromTile(TileModel& tile) { _display.Show(TileEdits::RemoveFromTile(tile)); }
    const BoardDisplay& Display() const { return _display; }

    std::vector<Ref<SceneObject>> PopupUIs, NonPopupBtns;
    std::shared_ptr<Template> GameResourceMgrRef;
    Ref<ErrorPopup> ErrorPopupInstance;
    Ref<QuestionPopup> Question;
    Ref<SceneObject> NamePopup, UnsavedMark;
    Ref<engine::TextField> NameField;
    Ref<engine::Button> UndoButton, RedoButton;
    Ref<NewLevelForm> NewForm;

    // What a click does now, in words and on the tabs.
    Ref<engine::Label> Hint, Doing;
    Ref<SceneObject> PieceInHand, NameInHand, NameOfRemoved;
    Ref<LevelEditorHighlightParent> Modes, PlaceTabs, RemoveTabs;

    // The pages of the right column.
    Ref<SceneObject> LevelPage, ImportPanel;
    Ref<LevelEditorHighlightParent> PageTabs;
    Ref<TutorialPanel> Tutorial;

private:
    using Panel = Ref<EditorPanel>;
    void Step(void (LevelEditing::*step)());
    void OnLevelReplaced();
    void OnClosing(bool& isKept);
    void OnBoardChanged() { _display.UpdateBoardView(); }
    void UpdateEditorWithLevelDef() const;
    void ShowState();
    void ShowMessage(const std::string& text);
    void EditWithMouse();
    void RemoveAt(TileModel& tile);
    std::string WhatIsRemoved() const;
    void EditTutorialWithMouse();
    void LeaveTutorial() const;
    void OpenLastPage() const;
    bool IsTutorialUnsaved() const;
    void ToggleLayers();

    // The panels that are there, by the names of their objects.
    static std::vector<Panel> Panels(std::initializer_list<std::string_view> names);
    void Gather() const;

    // What was typed into an open form counts, as after its own Save. False, with a message: it can't be read.
    bool TakeOverSpawner();
    bool SaveLevelAt(bool isToBeWritten);
    void SaveAs(const std::string& name);
    void Write(const std::string& name);
    void PlayLevel();

    // What was noticed when the level was looked at last. A save tells it.
    std::string _report;

    BoardDisplay _display;

    // The cell that was edited last while a button is held.
    Ref<TileModel> _lastPlacingTile;
    bool _wasHeld = false, _isDrawing = false;

    // Whether the game takes the device for a phone.
    bool _wasMobile = false;

    // What the interface shows of the state.
    void ShowWhatAClickDoes();
    struct Click {
        LevelEditing::State state = LevelEditing::State::PLACING;
        LevelEditing::RemoveState removes = LevelEditing::RemoveState::GAME_PIECES;
        std::string places;

        // Where pieces would come from.
        int direction = 0;
        bool operator==(const Click&) const = default;
    };
    std::optional<Click> _shownClick;
};
