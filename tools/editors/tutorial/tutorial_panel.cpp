/*
 * Lets the maker pick a tutorial, edit it in five tabs, give its name to the working level and
 * write the changes to its file. Load wraps a hidden instance of the template in
 * _tutorialInstance, which the tab windows work on. No flag tells whether something is unsaved:
 * ChangedFile compares the file's text with what TutorialFile::With makes of the instance. Picking
 * another tutorial or clearing goes through WhenSettled, which asks before changes are lost, and
 * Load begins with Drop, which closes the open window while its instance still exists.
 */
#include "tools/editors/tutorial/tutorial_panel.h"
#include "core/constants/tutorials.h"
#include "core/util/objects.h"
#include "engine/platform/files.h"
#include "engine/render/text/label.h"
#include "engine/ui/canvas.h"
#include "engine/ui/controls.h"
#include "story/tutorials/ftue_coaching.h"
#include "tools/editors/level/editor_util.h"
#include "tools/editors/level/level_editing.h"
#include "tools/editors/level/tab_flow.h"
#include "tools/editors/tutorial/edit_windows.h"
#include "tools/editors/tutorial/tutorial_file.h"

static const Register<TutorialPanel> registered("TutorialPanel");

void TutorialPanel::Describe(Fields& fields) {
    ENGINE_FIELDS(TutorialLabel, ListButton, tutorialButtonsPanel, CreateButton, InputButton, ScrimButton,
                  PointerButton, HintButton, TutorialNamePopupInputField, Filter, Tabs, Question);
    fields("OnOpenTutorialPanel", &TutorialPanel::OnOpenTutorialPanel);
    fields("OnTutorialSet", &TutorialPanel::OnTutorialSet);
    fields("OnTutorialClear", &TutorialPanel::OnTutorialClear);
    fields("OnAutoSetTutorial", &TutorialPanel::OnAutoSetTutorial);
    fields("OnFilter", &TutorialPanel::OnFilter);
}

void TutorialPanel::OnStart() {
    // A window that isn't found leaves null in both arrays, so they must be tested before a window
    // is called.
    auto find = [this]<class T>(TutorialWindow tab, const Ref<T>& window) {
        _tabs[std::size_t(tab)] = window.Get();
        if (window) _tabObjects[std::size_t(tab)] = &window->Object();
    };
    find(TutorialWindow::Create, Object().FindBelow<CreateEditWindow>(Self::Include, Hidden::Include));
    find(TutorialWindow::Input, Object().FindBelow<InputEditWindow>(Self::Include, Hidden::Include));
    find(TutorialWindow::Scrim, Object().FindBelow<ScrimEditWindow>(Self::Include, Hidden::Include));
    find(TutorialWindow::Pointer, Object().FindBelow<PointerEditWindow>(Self::Include, Hidden::Include));
    find(TutorialWindow::Hint, Object().FindBelow<HintEditWindow>(Self::Include, Hidden::Include));
    // TabButtons has the order of TutorialWindow, so the index serves as the tab: 2 is ScrimButton
    // and TutorialWindow::Scrim. A new tab needs the same place in both.
    for (std::size_t i = 0; i < TabButtons().size(); i++)
        if (auto button = TabButtons()[i])
            button->Clicked.Register(this, [this, i] {
                OnOpenTutorialPanel();
                OnChangeWindow(TutorialWindow(i));
            });
    if (!TutorialLabel) Log::Error(this, "No Text Component");
    refreshTutorialWindow("");
}

// ---------------------------------------------------------------------- The list

void TutorialPanel::refreshTutorialWindow(std::string_view filter) {
    auto names = TutorialFile::Names();
    // Finds the part anywhere in the name, and case counts. An empty filter is found in every
    // name, so the whole list stays.
    std::erase_if(names, [&](auto& name) { return name.find(filter) == name.npos; });
    if (!ListButton) return Log::Error(this, "Attemping to instantiate a null prefab");
    ResizeRows(btns, names.size(), ListButton, tutorialButtonsPanel, [this](auto& button) {
        // The name is read at the click, not when the row is made, because the loop below gives
        // rows other names whenever the filter changes.
        button->Clicked.Register(this, [this, button] { OnTutorialSelect(button->Object().Name()); });
    });
    for (std::size_t i = 0; i < std::min(names.size(), btns.size()); i++) {
        auto& object = btns[i]->Object();
        object.SetName(names[i]);
        if (auto label = object.FindBelow<engine::Label>(Self::Skip, Hidden::Include)) label->SetText(names[i]);
    }
    MarkLoaded();
}
void TutorialPanel::MarkLoaded() {
    constexpr Color green{0.424f, 0.741f, 0.463f, 1};
    for (auto& button : btns) {
        auto tab = button->Object().Find<LevelEditorTabHighlight>();
        if (!tab) continue;
        tab->SetHighlightColor(green);
        tab->Toggle(button->Object().Name() == _loaded);
    }
}
void TutorialPanel::OnFilter() { refreshTutorialWindow(Filter ? Filter->Text() : ""); }

// Fields are left before the check, so that whatever this still changes is counted. Without a
// Question to ask, go runs at once.
void TutorialPanel::WhenSettled(std::function<void()> go) {
    EditorFields::Leave();
    if (!HasWorkToLose() || !Question) return go();
    Question->Ask(_loaded + " isn't saved. Drop the changes?", std::move(go));
}

void TutorialPanel::OnTutorialSelect(const std::string& name) {
    // The one that is shown is only picked again. Loading it anew would drop its unsaved changes.
    if (name == _loaded) {
        SelectedTutorial = name;
        return;
    }
    // The pick changes inside the callback, together with the panel, so a refused question leaves
    // both as they were.
    WhenSettled([this, name] {
        SelectedTutorial = name;
        Load(name);
    });
}
void TutorialPanel::OnTutorialSet() {
    // Taking the pick also empties it, so a second call falls back to the one that is shown.
    auto picked = std::exchange(SelectedTutorial, {});
    GiveToLevel(picked.empty() ? _loaded : picked);
}
void TutorialPanel::GiveToLevel(const std::string& name) {
    Step([&] { Editing->LevelDef->Tutorial = name; });
}
void TutorialPanel::OnTutorialClear() {
    // The level's name is cleared only in the callback, too: whoever keeps the changes also keeps
    // the level's tutorial.
    WhenSettled([this] {
        SelectedTutorial.clear();
        GiveToLevel("");
        Load("");
    });
}
void TutorialPanel::OnAutoSetTutorial() {
    auto name = TutorialNamePopupInputField ? TutorialNamePopupInputField->Text() : "";
    if (name.empty()) return;
    auto names = TutorialFile::Names();
    bool isKnown = std::ranges::find(names, name) != names.end();
    EditorFields::SetWrong(TutorialNamePopupInputField, !isKnown);
    if (!isKnown) return;
    // Goes by way of the pick, because OnTutorialSet would otherwise give the level the one that
    // is shown.
    SelectedTutorial = name;
    OnTutorialSet();
}

// ---------------------------------------------------------------------- The panel over the board

void TutorialPanel::InitWithData() {
    auto& name = Editing->LevelDef->Tutorial;
    if (TutorialLabel) TutorialLabel->SetText(name.empty() ? "none" : name);
    // True only if the level's name differs both from the last one seen and from the one shown.
    // With _ofLevel "A", "B" shown and the level still at "A", it is false and "B" stays; once the
    // level has "C", it is true. The exchange stands first so that _ofLevel is updated on every
    // call.
    bool isOther = std::exchange(_ofLevel, name) != name && name != _loaded;
    // What was changed stays until it is saved, or dropped after a question.
    if (!_tutorialInstance || (isOther && !HasWorkToLose())) {
        // What was looked at in another level isn't meant for this one.
        if (isOther) SelectedTutorial.clear();
        return Load(name);
    }
    // The board has new cells, which show no boxes yet.
    OnChangeWindow(ActiveTab);
}

// An empty name, or an instance that isn't valid, ends on the Create tab with the other four
// switched off. _loaded is set even then, so the list still marks the name.
void TutorialPanel::Load(const std::string& name) {
    Drop();
    _loaded = name;
    if (!name.empty()) {
        _template = engine::Resources->Load<Template>(std::string(GameConst::USED_TUTORIAL_PATH) + "/" + name);
        // Below what is switched off its parts don't wake. Some would hide others, and a save would write that.
        _holder = SceneObject::Make("EditedTutorial");
        _holder->SetActive(false);
        auto instance = _template ? engine::Instantiate(_template, _holder, name) : nullptr;
        _tutorialInstance = std::make_shared<FtueBoardEditWrapper>(instance);
        _tutorialInstance->SetToEditState();
    }
    MarkLoaded();
    bool isWhole = _tutorialInstance && _tutorialInstance->IsValid;
    toggleTutorialTabs(isWhole);
    OnChangeWindow(isWhole ? ActiveTab : TutorialWindow::Create);
}

// CloseWindow has to come first, since it calls the window only while there is a valid instance.
// _loaded keeps its name; without an instance ChangedFile reports nothing to save.
void TutorialPanel::Drop() {
    CloseWindow();
    if (_holder) engine::Destroy(_holder);
    _tutorialInstance = nullptr;
    _template = nullptr;
}

void TutorialPanel::toggleTutorialTabs(bool on) {
    // CreateButton is left out on purpose of this list's use: Load falls back to its tab when the
    // others are off.
    for (auto& button : {InputButton, ScrimButton, PointerButton, HintButton}) {
        if (!button) continue;
        button->SetInteractable(on);
        if (auto group = button->Object().Find<engine::CanvasGroup>()) group->Alpha = on ? 1 : 0.4f;
    }
}

// ---------------------------------------------------------------------- Its tabs

void TutorialPanel::CloseWindow() {
    // Doesn't ask for _isOpen, so a window must bear OnWindowClosed without having been opened
    // before.
    bool isOpen = _tutorialInstance && _tutorialInstance->IsValid && _tabObjects[std::size_t(ActiveTab)];
    if (isOpen) Window(ActiveTab)->OnWindowClosed();
}

void TutorialPanel::OnChangeWindow(TutorialWindow next) {
    // Closes by ActiveTab, so it must run before that changes. Passing the tab that is already
    // active closes and reopens it, which is how InitWithData shows it on new cells.
    CloseWindow();
    ActiveTab = next;
    for (std::size_t i = 0; i < _tabObjects.size(); i++) CGUtil::SetActive(_tabObjects[i], i == std::size_t(next));
    if (Tabs && !Tabs->Highlights.empty()) Tabs->Highlight(int(next));
    bool isWhole = _tutorialInstance && _tutorialInstance->IsValid && Window(next);
    // While the panel is closed the tab is still switched, but its window isn't opened until
    // OnOpenTutorialPanel.
    if (isWhole && _isOpen) Window(next)->OnWindowOpened(_tutorialInstance);
    if (!isWhole)
        Log::Debug(this, "This tutorial could not be parsed by the editor. Make sure it has all the components "
                         "included on the base tutorial.");
}

void TutorialPanel::OnOpenTutorialPanel() {
    Editing->MyState = LevelEditing::State::TUTORIAL;
    // Must be set before OnChangeWindow, which otherwise wouldn't open the window.
    _isOpen = true;
    OnChangeWindow(ActiveTab);
}
void TutorialPanel::OnCloseTutorialPanel() {
    // The instance, its changes and ActiveTab all stay, so opening the panel again goes on where
    // it was left.
    CloseWindow();
    _isOpen = false;
}
void TutorialPanel::OnSelect(const Ref<TileView>& tile, bool isRightClick) {
    if (_tabObjects[std::size_t(ActiveTab)]) Window(ActiveTab)->OnSelect(tile, isRightClick);
}

// ---------------------------------------------------------------------- Its file

std::optional<std::string> TutorialPanel::ChangedFile() const {
    // No valid instance, no template or an unreadable file gives none, the same answer as no
    // change. The file is read anew on each call, and so for each HasWorkToLose.
    if (!_tutorialInstance || !_tutorialInstance->IsValid || !_template) return {};
    auto text = engine::Files->Read(TutorialFile::PathOf(_loaded));
    if (!text) return {};
    auto changed = TutorialFile::With(*text, *_tutorialInstance, _template->Root());
    return changed == *text ? std::nullopt : std::optional(changed);
}

bool TutorialPanel::LocksBoard() const {
    // One way out is enough for false: an active continue button, a single piece in the custom
    // set, or boosters. Only a custom set that is empty, with none of these, locks the board.
    if (!_tutorialInstance || !_tutorialInstance->IsValid || _tutorialInstance->FtueContinueButton->Active())
        return false;
    auto& input = *_tutorialInstance->FtueAllowInput;
    return input.Enabled() && input.GameBoardInputSetting == FTUEAllowInput::BoardInputSetting::AllowCustomMoveSet &&
           input.CustomAllowedMoveablePieces.empty() && !input.IsAllowingBooster;
}

void TutorialPanel::WhenSaved(const std::string& toDo, std::function<void()> go) {
    auto leave = [this, go = std::move(go)] {
        // With nothing to save OnSaving answers true at once, so this serves both paths. After a
        // failed write go isn't called and the instance stays.
        if (!OnSaving()) return;
        Drop();
        go();
    };
    if (!HasWorkToLose() || !Question) return leave();
    Question->Ask("The tutorial " + _loaded + " isn't saved. Save it and " + toDo + "?", leave);
}

bool TutorialPanel::OnSaving() {
    auto changed = ChangedFile();
    if (!changed) return true;
    auto path = TutorialFile::PathOf(_loaded);
    // Written before anything is dropped, so that a failure leaves the instance and its changes
    // untouched.
    if (!engine::Files->Replace(path, *changed)) {
        Editing->Message.Invoke(path + " can't be written.");
        return false;
    }
    // Whoever plays it next reads the file anew.
    auto name = _loaded;
    // Lets go of the template before ReleaseUnused, which could not release it while it is held
    // here. Load then takes instance and template from the new file, so the next comparison starts
    // from what was saved.
    Drop();
    engine::Resources->ReleaseUnused();
    Load(name);
    return true;
}
