/*
 * Keeps the list of quests, and the choice in it, in step with the quests themselves. Init takes
 * the dictionary and makes a row for each quest, and AddRow connects the events of the row to the
 * handlers of the panel. Creating, renaming and deleting change _context, and the rows,
 * _selectedQuest and the edit panel follow. Names and confirmations are asked for in dialogs, so
 * the work itself is done in a later call, once the answer has come.
 */
#include "tools/editors/quests/quest_selection.h"
#include "core/log/log.h"
#include "engine/render/text/label.h"
#include "engine/ui/controls.h"
#include "gs/data/format.h"
#include "tools/editors/quests/quest_edit.h"
#include "tools/editors/quests/quest_popups.h"
#include "tools/editors/quests/quest_references.h"

static const Register<QuestSelectionElement> element("QuestSelectionElement");
static const Register<QuestSelectionPanel> panel("QuestSelectionPanel");

using gs::data::Dictionary, gs::data::Format;
using Text = std::optional<std::string>;

// ---------------------------------------------------------------------- A row

void QuestSelectionElement::Describe(Fields& fields) {
    fields("Text", _text);
    fields("Toggle", _toggle);
    fields("Rename", &QuestSelectionElement::Rename);
    fields("OnDeleted", &QuestSelectionElement::OnDeleted);
}
void QuestSelectionElement::OnCreated() {
    if (!_toggle) return;
    _toggle->Changed.Register(this, [this](bool on) {
        if (on) return SelectedEvent.Invoke(this);
        // A second press leaves it chosen.
        if (_toggle->Group && !_toggle->Group->Active()) ShowSelected(true);
    });
}
void QuestSelectionElement::OnStart() {
    if (_toggle) _toggle->Group = Object().FindAbove<engine::ToggleGroup>();
}
void QuestSelectionElement::initInternal() {
    if (_text) _text->SetText(Id);
}
// The question names the quests that depend on this one, but a confirmation deletes it all the
// same, and their formulas stay as they are.
void QuestSelectionElement::OnDeleted() {
    auto question = Format("Are you sure you want to delete {0}?", Id);
    auto list = Object().FindAbove<QuestSelectionPanel>();
    auto asking = list ? list->WhoAsksAbout(Id) : "";
    if (!asking.empty()) question += " It is missed in the formulas of " + asking + ".";
    QuestPopupUtil::OpenConfirmation("Confirmation", question, "Confirm",
                                     [self = Ref<QuestSelectionElement>(this)](const Text&) {
                                         if (self) self->RaiseDeleted();
                                     });
}
void QuestSelectionElement::ShowSelected(bool isSelected) const {
    // Silently, so that marking a row doesn't raise SelectedEvent as well: SelectQuest calls
    // Select itself.
    if (_toggle) _toggle->SetSilently(isSelected);
}

// ---------------------------------------------------------------------- The list

void QuestSelectionPanel::Describe(Fields& fields) {
    fields("List", _list);
    fields("QuestCountText", _questCountText);
    fields("EditPanel", _editPanel);
    fields("OnFilterChanged", &QuestSelectionPanel::OnFilterChanged);
    fields("OnCreateQuestPressed", &QuestSelectionPanel::OnCreateQuestPressed);
}

void QuestSelectionPanel::OnStart() {
    if (_list) _list->UpdatedEvent.Register(this, &QuestSelectionPanel::ShowCount);
}
void QuestSelectionPanel::ShowCount() {
    if (_questCountText && _list) _questCountText->SetText(std::to_string(_list->Count()) + " total quests");
}

void QuestSelectionPanel::Init(const Dictionary& quests) {
    _context = quests;
    if (_list) _list->Clear();
    // The rows have been cleared, and the chosen one with them, so the edit panel must let go of
    // its quest too.
    ClearSelection();
    if (_context)
        for (auto [id, quest] : _context) AddRow(std::string(id), quest.AsDictionary());
    ShowCount();
}

void QuestSelectionPanel::AddRow(const std::string& id, const Dictionary& quest) {
    // The quest becomes the context of the row, which Select hands to the edit panel.
    auto added = _list ? _list->Add(id, quest) : nullptr;
    auto row = added ? added->Object().Find<QuestSelectionElement>() : nullptr;
    if (!row) return;
    row->SelectedEvent.Register(this, &QuestSelectionPanel::Select);
    row->RenamedEvent.Register(this, &QuestSelectionPanel::OnRenamePressed);
    // By then the list may have destroyed the row.
    row->DeletedEvent.Register(this, [this, id](const Ref<ObjectMapElementBase>&) { DeleteQuest(id); });
}

void QuestSelectionPanel::OnFilterChanged(std::string_view filter) const {
    if (_list) _list->FilterBy(filter);
}

// ---------------------------------------------------------------------- Choosing one

void QuestSelectionPanel::SelectQuest(const std::string& id) {
    // Marks the row before choosing it, as a press on its toggle would have done. An unknown id
    // leaves the choice as it is and logs a warning.
    if (_list)
        for (auto& each : *_list)
            if (auto row = each && each->Id == id ? each->Object().Find<QuestSelectionElement>() : nullptr) {
                row->ShowSelected(true);
                return Select(row);
            }
    Log::Warning(this, "Quest could not be found: " + id);
}
void QuestSelectionPanel::Select(const Row& row) {
    _selectedQuest = row;
    if (_editPanel) _editPanel->Init(row->Id, row->Context);
}
void QuestSelectionPanel::ClearSelection() {
    if (_selectedQuest) _selectedQuest->ShowSelected(false);
    _selectedQuest = nullptr;
    if (_editPanel) _editPanel->Clear();
}

// ---------------------------------------------------------------------- Quests come and go

// A second quest of the same id would take the place of the first.
bool QuestSelectionPanel::IsFree(const std::string& id) const {
    // More than a test: for an id that is taken it also opens an error dialog.
    if (!_context.Has(id)) return true;
    QuestPopupUtil::OpenDetailedError("Error", Format("There is a quest '{0}' already.", id), "Ok");
    return false;
}

void QuestSelectionPanel::OnCreateQuestPressed() {
    QuestPopupUtil::OpenEntry("New Quest", "Please enter the name for this quest:", "Create", "",
                              [self = Ref<QuestSelectionPanel>(this)](const Text& id) {
                                  if (self && id) self->CreateQuest(*id);
                              });
}
void QuestSelectionPanel::CreateQuest(const std::string& id) {
    // IsFree comes last, so that its dialog opens only for an id that could otherwise be used.
    if (!_context || !_list || id.empty() || !IsFree(id)) return;
    auto quest = DefaultQuestFactory::CreateDefaultQuest();
    _context.Set(id, quest);
    AddRow(id, quest);
}

void QuestSelectionPanel::OnRenamePressed(const Row& row) {
    QuestPopupUtil::OpenEntry("Rename", "Please enter the new name for this quest:", "Rename", row->Id,
                              [self = Ref<QuestSelectionPanel>(this), row](const Text& id) {
                                  if (self && id) self->RenameQuest(row, *id);
                              });
}
void QuestSelectionPanel::RenameQuest(const Row& row, const std::string& id) {
    // An unchanged name must end here, or IsFree would report the quest's own id as taken.
    if (!_context || !_list || !row || id.empty() || id == row->Id) return;
    auto* known = row->Id.empty() ? nullptr : _context.Find(row->Id);
    if (!known || !IsFree(id)) return;
    // Value and id are copied before the removals, since known points into the dictionary and the
    // row may go when the list drops it.
    auto quest = *known;
    auto oldId = row->Id;
    _context.Remove(oldId);
    _list->Remove(row);
    _context.Set(id, quest);
    // The quest must be back under its new id by now, since Rename goes through _context and the
    // quest's own formulas may name it too. From wins_1 to wins_2, quests.wins_1.state >= 4
    // becomes quests.wins_2.state >= 4.
    QuestReferences::Rename(oldId, id, _context);
    AddRow(id, quest.AsDictionary());
    // Whichever quest was chosen, the choice is dropped, as the edit panel may still show the old
    // id or old formulas.
    ClearSelection();
}

std::string QuestSelectionPanel::WhoAsksAbout(const std::string& id) const {
    std::string names;
    for (auto& name : QuestReferences::To(id, _context)) names += (names.empty() ? "" : ", ") + name;
    return names;
}

// Deals with the dictionary and the choice, not with the row. Another chosen quest stays chosen.
// When no row is chosen, or the chosen one is gone already, the edit panel is emptied as well.
void QuestSelectionPanel::DeleteQuest(const std::string& id) {
    if (_context && !id.empty()) _context.Remove(id);
    if (!_selectedQuest || _selectedQuest->Id == id) ClearSelection();
}
