/*
 * Runs the quest editor: it loads the quests, shows them as a list or a graph, and writes them
 * back on demand. OnCreated connects the events, OnStart then loads through _io, and both views
 * are filled from the same _io.Quests, which SaveQuests later checks and writes. Close and the
 * closing of the window both pass through WhenSettled, which asks first while _io reports changes.
 * Leave then takes back the registration with the window and wakes the editor below, if there is
 * one.
 */
#include "tools/editors/quests/quest_panel.h"
#include "engine/platform/app.h"
#include "services/qubo_client.h"
#include "services/service_manager.h"
#include "tools/editors/level/level_editing.h"
#include "tools/editors/level/tab_flow.h"
#include "tools/editors/quests/quest_graph.h"
#include "tools/editors/quests/quest_popups.h"
#include "tools/editors/quests/quest_selection.h"
#include "tools/editors/quests/quest_validation.h"

static const Register<QuestPanel> registered("QuestPanel");

void QuestPanel::Describe(Fields& fields) {
    fields("ListPanel", _listPanel);
    fields("GraphPanel", _graphPanel);
    fields("Highlight", _highlight);
    fields("CloseButton", _closeButton);
    fields("UnsavedMark", _unsavedMark);
    fields("SaveQuests", &QuestPanel::SaveQuests);
    fields("ReloadAllQuests", &QuestPanel::ReloadAllQuests);
    fields("Close", &QuestPanel::Close);
    fields("ShowList", &QuestPanel::ShowList);
    fields("ShowGraph", &QuestPanel::ShowGraph);
}

// ---------------------------------------------------------------------- Start and end

void QuestPanel::OnCreated() {
    // Its quest manager knows the language of the formulas, and its state how far this device's player is.
    ServiceManager::QuboClient().InitService(this, [] {
        // It is made when it is first asked for, and then notes the quests that the player hasn't met yet.
        ServiceManager::QuboClient().QuestManager();
    });
    if (_graphPanel) _graphPanel->QuestSelectedEvent.Register(this, &QuestPanel::OnQuestSelected);
    // Held until Leave takes it back, so that this panel is asked before the window goes.
    engine::App->Closing.Register(this, &QuestPanel::OnClosing);
}
void QuestPanel::OnStart() {
    Load();
    ShowList();
    CallEvery(0.3f, 0.3f, &QuestPanel::ShowUnsaved);
}
void QuestPanel::ShowUnsaved() {
    if (_unsavedMark) _unsavedMark->SetActive(_io.HasChanges());
}

void QuestPanel::OpenOver(const Ref<SceneObject>& editor) {
    editor->SetActive(false);
    auto object = engine::Instantiate(engine::Resources->Load<Template>("Editor/QuestEditor"), {},
                                      QuestPopupUtil::QUEST_EDITOR_ROOT);
    auto panel = object ? object->Find<QuestPanel>() : nullptr;
    // Without a panel nothing would bring the editor below back later, so it is shown again at
    // once.
    if (!panel) return editor->SetActive(true);
    panel->_below = editor;
    if (panel->_closeButton) panel->_closeButton->SetActive(true);
}
void QuestPanel::WhenSettled(void (QuestPanel::*go)()) {
    // Without changes the step runs at once, before this call returns. Otherwise it waits for the
    // answer, and a refusal runs nothing.
    if (!_io.HasChanges()) return (this->*go)();
    QuestPopupUtil::OpenConfirmation("Confirmation", "Are you sure you want to revert all your changes?", "Confirm",
                                     [self = Ref<QuestPanel>(this), go](auto&) {
                                         // The panel may be gone by the time of the answer.
                                         if (self) ((*self).*go)();
                                     });
}
void QuestPanel::Close() { WhenSettled(&QuestPanel::Leave); }

// The editor below asks for itself when the quests are settled.
void QuestPanel::OnClosing(bool& isKept) {
    // The answer can come long after this returns, so the window is kept in either case.
    // LeaveAndCloseWindow asks for the closing anew.
    isKept = true;
    WhenSettled(&QuestPanel::LeaveAndCloseWindow);
}
void QuestPanel::LeaveAndCloseWindow() {
    // Leave comes first: it unregisters OnClosing, which would otherwise keep the window open
    // again on this second request.
    Leave();
    engine::App->Close();
}

void QuestPanel::Leave() {
    engine::App->Closing.UnRegister(this, &QuestPanel::OnClosing);
    // Parts of the editor stop the placing when they open, but its maker goes on where the quests began.
    auto mode = Editing->MyState;
    if (_below) _below->SetActive(true);
    Editing->MyState = mode;
    engine::Destroy(&Object());
}

// ---------------------------------------------------------------------- The file

// What a file says against it, for the maker.
static void ShowError(const std::exception& error) { QuestPopupUtil::OpenDetailedError("Error", error.what(), "Ok"); }

// Serves both the start and ReloadAllQuests. When reading throws, the views aren't filled anew and
// keep what they showed before.
void QuestPanel::Load() {
    try {
        _io.LoadQuests();
    } catch (const std::exception& error) {
        return ShowError(error);
    }
    if (_listPanel) _listPanel->Init(_io.Quests);
    if (_graphPanel) _graphPanel->Init(_io.Quests);
}

void QuestPanel::SaveQuests() {
    // The check comes before the question about the changes of others, so that nobody is asked to
    // replace quests with some that can't be saved anyway.
    auto result = QuestValidationUtil::ValidateQuests(_io.Quests);
    if (!result.IsValid()) {
        std::string problems;
        for (auto& problem : result.Errors) problems += (problems.empty() ? "" : "\n") + problem;
        return QuestPopupUtil::OpenDetailedError("Error",
                                                 "You cannot save until you correct the following problems:\n"
                                                 "<color=maroon>" +
                                                     problems + "</color>",
                                                 "Ok");
    }
    if (!_io.WasChangedByOthers()) return Write();
    QuestPopupUtil::OpenConfirmation("Confirmation", "Somebody has changed the quests meanwhile. Replace them?",
                                     "Confirm", [self = Ref<QuestPanel>(this)](auto&) {
                                         if (self) self->Write();
                                     });
}
void QuestPanel::Write() {
    try {
        // A failed save ends in a dialog here, so neither SaveQuests nor the handler of the answer
        // sees the exception.
        _io.SaveQuests();
    } catch (const std::exception& error) {
        ShowError(error);
    }
}

void QuestPanel::ReloadAllQuests() {
    // Unlike Close, this asks even when nothing has changed.
    QuestPopupUtil::OpenConfirmation("Confirmation", "Are you sure you want to revert all your changes?", "Confirm",
                                     [self = Ref<QuestPanel>(this)](auto&) {
                                         if (self) self->Load();
                                     });
}

// ---------------------------------------------------------------------- List and graph

void QuestPanel::Show(bool isGraph) {
    if (_graphPanel) _graphPanel->Object().SetActive(isGraph);
    if (_listPanel) _listPanel->Object().SetActive(!isGraph);
}
// A choice in the graph ends in the list: that is shown first, and SelectQuest then marks the row
// and opens its quest for editing.
void QuestPanel::OnQuestSelected(const std::string& id) {
    if (_highlight) _highlight->Highlight(0);
    ShowList();
    if (_listPanel) _listPanel->SelectQuest(id);
}
