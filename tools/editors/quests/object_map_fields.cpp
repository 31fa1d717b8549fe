/*
 * Binds text inputs, dropdowns and toggles to one key of a record each. Values travel as text
 * between control and record: Stored reads and converts them for display, and Store converts an
 * edit back by the field's type and then tells ChangedEvent. Init has to come before a field is of
 * use, as it sets the key, record and type that both directions need. The controls are filled
 * silently and listened to only afterwards, so showing a value doesn't write it back.
 */
#include "tools/editors/quests/object_map_fields.h"
#include "core/log/log.h"
#include "engine/render/text/label.h"
#include "engine/ui/controls.h"
#include "gs/data/data.h"
#include "services/qubo_client.h"
#include "services/service_manager.h"
#include "tools/editors/quests/quest_popups.h"

static const Register<ObjectMapInputField> inputField("ObjectMapInputField");
static const Register<ObjectMapDropdown> dropdown("ObjectMapDropdown");
static const Register<ObjectMapToggle> toggle("ObjectMapToggle");

using gs::data::Data, gs::data::Dictionary, gs::data::Value, gs::data::TryConvert;

// ---------------------------------------------------------------------- Values and their texts

static void WarnOf(BackingDataType type) {
    Log::Warning("QuestRewardElement", "Unknown convert to type: " + std::to_string(int(type)));
}

// Reading never adds a missing key to the record. A missing Int, for example, is returned as 0,
// while the record stays without it until an edit.
Value ObjectMapElementUtils::ReadFromContext(const std::string& key, const Dictionary& context, BackingDataType type) {
    if (!context) return {};
    auto stored = Data::Opt<Value>(context, key);
    switch (type) {
    case BackingDataType::Int: return TryConvert<int>(stored).value_or(0);
    case BackingDataType::String: return TryConvert<std::string>(stored).value_or("");
    case BackingDataType::Bool: return TryConvert<bool>(stored).value_or(false);
    }
    WarnOf(type);
    return {};
}

void ObjectMapElementUtils::UpdateContext(const std::string& key, const Dictionary& context, const std::string& text,
                                          BackingDataType type) {
    if (!context) return;
    // Takes an optional or a pointer, as both can be tested and dereferenced. A failed conversion
    // is empty and leaves the old value: "abc" for an Int stores nothing. The address of the text
    // is never null, so a String is stored even when it is empty.
    auto store = [&](const auto& value) {
        if (value) Data::Set(context, key, *value);
    };
    switch (type) {
    case BackingDataType::Int: return store(TryConvert<int>(text));
    case BackingDataType::String: return store(&text);
    case BackingDataType::Bool: return store(TryConvert<bool>(text));
    }
    // Each known type has returned by now, so only a number outside the enum gets here.
    WarnOf(type);
}

// ---------------------------------------------------------------------- All fields

void ObjectMapRowElementBase::Describe(Fields& fields) { fields("Label", _label); }

void ObjectMapRowElementBase::Init(const std::string& label, const std::string& key, const Dictionary& context,
                                   BackingDataType type) {
    _key = key;
    _context = context;
    _type = type;
    if (_label) _label->SetText(label);
}

std::optional<std::string> ObjectMapRowElementBase::Stored() const {
    return TryConvert<std::string>(ObjectMapElementUtils::ReadFromContext(_key, _context, _type));
}
// Listeners get the text as it was entered, even if it couldn't be converted and the record kept
// its old value. Whoever needs the stored value has to read the record.
void ObjectMapRowElementBase::Store(const std::string& text) {
    ObjectMapElementUtils::UpdateContext(_key, _context, text, _type);
    ChangedEvent.Invoke(text);
}

// ---------------------------------------------------------------------- A text or a number

void ObjectMapInputField::Describe(Fields& fields) {
    ObjectMapRowElementBase::Describe(fields);
    fields("Input", _input);
    fields("OnSmartSelectionPressed", &ObjectMapInputField::OnSmartSelectionPressed);
}

void ObjectMapInputField::Init(const std::string& label, const std::string& key, const Dictionary& context,
                               BackingDataType type) {
    ObjectMapRowElementBase::Init(label, key, context, type);
    if (!_input) return;
    ShowStored();
    // Gives listeners the first value, so they have to be registered before Init to hear it.
    if (auto text = Stored()) ChangedEvent.Invoke(*text);
    _input->Changed.Register(this, &ObjectMapInputField::Store);
}
// Writes to the control silently, so that a value from another field doesn't come back through
// Store as an edit.
void ObjectMapInputField::ShowStored() {
    auto text = Stored().value_or("");
    // Whoever writes in the middle goes on there.
    if (_input && _input->Text() != text) _input->SetSilently(text);
}

void ObjectMapInputField::OnSmartSelectionPressed() {
    auto state = ServiceManager::QuboClient().State();
    if (!state || !_label || !_input) return;
    // The popup answers later, so the callback holds its own reference to the input instead of
    // this component, and tests it in case the input is gone. An answer without a key changes
    // nothing. Set is used rather than SetSilently, so that a choice is stored like a typed edit.
    QuestPopupUtil::OpenSmartSelection(
        _label->Text(), "Choose from the existing keys in Player State.  Or enter a key that's not in there.",
        _input->Text(), state, [field = _input](const std::optional<std::string>& key) {
            if (field && key) field->Set(*key);
        });
}

// ---------------------------------------------------------------------- One of several

void ObjectMapDropdown::Describe(Fields& fields) {
    ObjectMapRowElementBase::Describe(fields);
    fields("DropDown", _dropdown);
}

void ObjectMapDropdown::Init(const std::string& label, const std::string& key, const Dictionary& context,
                             BackingDataType type, const std::vector<std::string>& options) {
    ObjectMapRowElementBase::Init(label, key, context, type);
    if (!_dropdown) return;
    // A shorter list would tell of another choice.
    _dropdown->SetSilently(0);
    _dropdown->SetOptions(options);
    ShowStored();
    // Tells the option that is shown, not the stored text. The two differ if the stored value
    // isn't among the options: the first option is then shown and told, while the record keeps its
    // value until an edit. With no options there is nothing to tell.
    if (Stored() && !options.empty()) ChangedEvent.Invoke(options[std::size_t(_dropdown->Index())]);
    _dropdown->Changed.Register(this, &ObjectMapDropdown::OnChanged);
}

void ObjectMapDropdown::ShowStored() {
    auto text = _dropdown ? Stored() : std::nullopt;
    if (!text) return;
    auto& options = _dropdown->Options;
    auto found = std::ranges::find(options, *text);
    if (found == options.end()) Log::Debug(this, "Unknown dropdown value: " + *text);
    // The index is the distance from the start: "c" in "a", "b", "c" gives 2. An unknown value
    // falls back to 0.
    _dropdown->SetSilently(found == options.end() ? 0 : int(found - options.begin()));
}

// An index outside the options is ignored, so it neither reaches the record nor the listeners.
void ObjectMapDropdown::OnChanged(int index) {
    if (index >= 0 && index < int(_dropdown->Options.size())) Store(_dropdown->Options[std::size_t(index)]);
}

// ---------------------------------------------------------------------- On or off

void ObjectMapToggle::Describe(Fields& fields) {
    ObjectMapRowElementBase::Describe(fields);
    fields("Toggle", _toggle);
}

void ObjectMapToggle::Init(const std::string& label, const std::string& key, const Dictionary& context,
                           BackingDataType type) {
    ObjectMapRowElementBase::Init(label, key, context, type);
    if (!_toggle) return;
    // Without a record the toggle stays as it was and nobody is told. Otherwise the stored text
    // goes through bool, so listeners hear just "True" or "False", the same two texts that
    // OnChanged stores.
    if (auto text = Stored()) {
        bool isOn = TryConvert<bool>(*text).value_or(false);
        _toggle->SetSilently(isOn);
        ChangedEvent.Invoke(isOn ? "True" : "False");
    }
    _toggle->Changed.Register(this, &ObjectMapToggle::OnChanged);
}
void ObjectMapToggle::OnChanged(bool on) { Store(on ? "True" : "False"); }
