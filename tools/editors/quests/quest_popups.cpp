/*
 * Opens the dialogs of the quest editor and fills the one that offers keys of the player's state.
 * The openers all go through Open, which finds a dialog by name under the editor's panel, wraps
 * its answers so that they hide it, and shows it. OpenSmartSelection then has SmartSelectionDialog
 * walk the state into a list of rows. A row that is switched on raises SelectedEvent, and the
 * dialog writes its path into the input, whose changes in turn filter the list.
 */
#include "tools/editors/quests/quest_popups.h"
#include "app/player/state_key.h"
#include "core/log/log.h"
#include "engine/render/text/label.h"
#include "engine/ui/controls.h"
#include "gs/data/data.h"

static const Register<SmartSelectionDialog> smartSelectionDialog("SmartSelectionDialog");
static const Register<SmartSelectionElement> smartSelectionElement("SmartSelectionElement");

using gs::data::Data, gs::data::Dictionary, gs::data::Value;

// ---------------------------------------------------------------------- Dialogs by name

namespace QuestPopupUtil {
static Ref<EntryDialog> Open(const char* name, const std::string& title, const std::string& description,
                             const std::string& okText, const std::string& defaultText, Answer onOk, Answer onCancel) {
    // Each of these steps may find nothing. Then an empty reference goes back, and neither answer
    // is called.
    auto panel = engine::FindObject(QUEST_EDITOR_PANEL_ROOT);
    auto object = panel ? panel->Child(name) : nullptr;
    auto dialog = object ? object->Find<EntryDialog>() : nullptr;
    if (!dialog) return {};
    // It closes first, since the answer may open it again.
    auto closing = [object](Answer answer) {
        return [object, answer = std::move(answer)](const std::optional<std::string>& text) {
            if (object) object->SetActive(false);
            if (answer) answer(text);
        };
    };
    dialog->Init(title, description, okText, defaultText, closing(std::move(onOk)), closing(std::move(onCancel)));
    object->SetActive(true);
    // The largest index asks for the last place among the siblings, whatever their number.
    object->SetSiblingIndex(INT32_MAX);
    return dialog;
}

void OpenEntry(const std::string& title, const std::string& description, const std::string& okText,
               const std::string& defaultText, Answer onOk, Answer onCancel) {
    Open(ENTRY_DIALOG, title, description, okText, defaultText, std::move(onOk), std::move(onCancel));
}
void OpenConfirmation(const std::string& title, const std::string& description, const std::string& okText, Answer onOk,
                      Answer onCancel) {
    Open(CONFIRMATION_DIALOG, title, description, okText, "", std::move(onOk), std::move(onCancel));
}
void OpenDetailedError(const std::string& title, const std::string& description, const std::string& okText,
                       Answer onOk) {
    Open(DETAILED_ERROR_DIALOG, title, description, okText, "", std::move(onOk), {});
}
void OpenSmartSelection(const std::string& title, const std::string& description, const std::string& defaultText,
                        const Dictionary& state, Answer onOk) {
    auto dialog = Open(SMART_SELECTION_DIALOG, title, description, "Ok", defaultText, std::move(onOk), {});
    // Init comes after Open, since it filters the keys by the text that the input holds by then.
    if (auto selection = dialog ? dialog->Object().Find<SmartSelectionDialog>() : nullptr) selection->Init(state);
}
}

// ---------------------------------------------------------------------- Keys of the player's state

void SmartSelectionDialog::Describe(Fields& fields) {
    fields("List", _list);
    fields("Input", _input);
}

void SmartSelectionDialog::OnStart() {
    if (!_input) return;
    _input->Changed.Register(this, [this](const std::string& text) {
        if (_list) _list->FilterBy(text);
    });
}

void SmartSelectionDialog::Init(const Dictionary& state) {
    if (!_list) return;
    _list->Clear();
    // The state goes in twice: the branch moves down the tree, while the whole stays with each
    // row, which looks itself up by its full path.
    AddKeys("", state, state);
    if (_input) _list->FilterBy(_input->Text());
    // A whole formula is part of no key. Then all are offered.
    auto isShown = [](auto& key) { return key && key->Object().Active(); };
    if (std::ranges::none_of(*_list, isShown)) _list->FilterBy("");
}

// Branches are left out, as AddKeys goes into them instead. A value of a type not named here gets
// no row.
static bool IsListed(const Value& value) {
    return value.IsText() || value.Is<int>() || value.Is<std::int64_t>() || value.Is<float>() || value.Is<bool>();
}

// Goes depth first and joins the keys with dots. Where the state holds quests, that holds wins_1,
// and that holds a state of 4, the two branches give no row, and the one row is
// quests.wins_1.state.
void SmartSelectionDialog::AddKeys(const std::string& path, const Dictionary& branch, const Dictionary& state) {
    if (!branch) return;
    for (auto [key, value] : branch) {
        auto place = path.empty() ? SingleKey(key) : path + "." + SingleKey(key);
        AddKeys(place, value.AsDictionary(), state);
        if (!IsListed(value)) continue;
        auto row = _list->Add(place, state);
        auto element = row ? row->Object().Find<SmartSelectionElement>() : nullptr;
        if (!element) continue;
        element->SelectedEvent.Register(this, [this](const Ref<SmartSelectionElement>& selected) {
            if (_input) _input->Set(selected->Id);
        });
    }
}

void SmartSelectionElement::Describe(Fields& fields) {
    ObjectMapElementBase::Describe(fields);
    fields("Toggle", _toggle);
    fields("Key", _key);
    fields("Value", _value);
}

void SmartSelectionElement::OnCreated() {
    if (!_toggle) return;
    // Only switching on is told, so the row that gives way to another stays silent.
    _toggle->Changed.Register(this, [this](bool on) {
        if (on) SelectedEvent.Invoke(this);
    });
}
void SmartSelectionElement::OnStart() {
    if (_toggle) _toggle->Group = Object().FindAbove<engine::ToggleGroup>();
}

void SmartSelectionElement::initInternal() {
    if (_key) _key->SetText(Id);
    if (!_value) return;
    // Without a context, or when the value can't be turned into text, the label stays as it was
    // and a warning names the key.
    auto value = Context ? gs::data::TryConvert<std::string>(Data::Opt<Value>(Context, Id)) : std::nullopt;
    if (value)
        _value->SetText("Value:<color=lime>" + *value + "</color>");
    else
        Log::Warning(this, "Cannot find smart selection key: " + Id);
}
