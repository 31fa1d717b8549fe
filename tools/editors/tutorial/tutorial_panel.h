#pragma once
#include "tools/editors/editor_panel.h"
#include "tools/editors/tutorial/edit_window.h"

class LevelEditorHighlightParent;
class QuestionPopup;
namespace engine {
class Button;
class Label;
}

ENGINE_ENUM(TutorialWindow, Create, Input, Scrim, Pointer, Hint)

// The tutorial of the working level: which one it is, and what it lights, allows and points at. The panel that is edited
// lies hidden over the editor's board.
class TutorialPanel : public EditorPanel {
public:
    void Describe(Fields& fields) override;
    void OnStart() override;
    void OnDestroyed() override { Drop(); }
    void InitWithData() override;

    // Clicks on the board are for the open tab from now on, until the panel is closed.
    void OnOpenTutorialPanel();
    void OnCloseTutorialPanel();
    void OnSelect(const Ref<TileView>& tile, bool isRightClick);

    // Shows a tutorial, to be edited or to be given to the level. What was changed on the last one and not saved is
    // dropped only after a question.
    void OnTutorialSelect(const std::string& name);

    // Gives the level the one that was picked, or else the one that is shown.
    void OnTutorialSet();
    void OnTutorialClear();

    // Takes the name that was written.
    void OnAutoSetTutorial();

    // Lists those with a part of a name.
    void OnFilter();

    void OnChangeWindow(TutorialWindow next);

    // A save check found no error: what was changed goes into the panel's file. Where that can't be written it answers
    // false, and what was changed is still here.
    bool OnSaving();

    // The editor is about to be left for the game, which shows the tutorial as its file has it. Asks whether what was
    // changed may go there, "Save it and play?". Otherwise the editor stays.
    void WhenSaved(const std::string& toDo, std::function<void()> go);

    // Whether something was changed that isn't saved yet.
    bool HasWorkToLose() const { return ChangedFile().has_value(); }

    // Whether the player could do nothing until it is over, and so it never would be.
    bool LocksBoard() const;

    // Shows the tutorial as its file has it.
    void DropChanges() { Load(std::string(_loaded)); }

    // The one that is shown.
    const std::string& Loaded() const { return _loaded; }

    const std::shared_ptr<FtueBoardEditWrapper>& Edited() const { return _tutorialInstance; }
    TutorialWindow ActiveTab = TutorialWindow::Create;

    // Picked, and not yet given to the level.
    std::string SelectedTutorial;

    Ref<engine::Label> TutorialLabel;
    std::shared_ptr<Template> ListButton;
    Ref<SceneObject> tutorialButtonsPanel;
    Ref<engine::Button> CreateButton, InputButton, ScrimButton, PointerButton, HintButton;
    Ref<engine::TextField> TutorialNamePopupInputField, Filter;
    Ref<LevelEditorHighlightParent> Tabs;
    Ref<QuestionPopup> Question;

private:
    std::array<Ref<engine::Button>, 5> TabButtons() const {
        return {CreateButton, InputButton, ScrimButton, PointerButton, HintButton};
    }
    IBoardEditWindow* Window(TutorialWindow tab) const { return _tabs[std::size_t(tab)]; }
    void refreshTutorialWindow(std::string_view filter);
    void MarkLoaded();
    void GiveToLevel(const std::string& name);
    void Load(const std::string& name);
    void Drop();

    // The text of its file with what was changed. None when that is nothing.
    std::optional<std::string> ChangedFile() const;

    // Calls it at once, or after a question while something isn't saved.
    void WhenSettled(std::function<void()> go);
    void CloseWindow();
    void toggleTutorialTabs(bool on);
    std::shared_ptr<FtueBoardEditWrapper> _tutorialInstance;
    Ref<SceneObject> _holder;

    // The template of the panel that is edited, and its name.
    std::shared_ptr<Template> _template;
    std::string _loaded;

    // The one that the level had when it was last looked at. Whoever edits another keeps it through the steps of the level.
    std::string _ofLevel;

    // Whether the board shows what the open tab speaks of.
    bool _isOpen = false;

    std::vector<Ref<engine::Button>> btns;
    std::array<IBoardEditWindow*, 5> _tabs{};
    std::array<Ref<SceneObject>, 5> _tabObjects;
};
