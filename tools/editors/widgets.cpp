/*
 * Three small parts for the editors: a dialog that hands its text to callbacks, a hint that
 * depends on what is typed, and a toggle that shows a panel. The dialog needs Init before each
 * question, since it sets the texts and both answers. The other two register on their controls
 * once and then follow the events.
 */
#include "tools/editors/widgets.h"
#include "engine/render/text/label.h"
#include "engine/ui/controls.h"

static const Register<EntryDialog> entryDialog("EntryDialog");
static const Register<InputFieldTooltip> inputFieldTooltip("InputFieldTooltip");
static const Register<TogglePanel> togglePanel("TogglePanel");

// ---------------------------------------------------------------------- A question

void EntryDialog::Describe(Fields& fields) {
    fields("Title", _title);
    fields("Description", _description);
    fields("Input", _input);
    fields("OkButton", _okButton);
    fields("OnOkPressed", &EntryDialog::OnOkPressed);
    fields("OnCancelPressed", &EntryDialog::OnCancelPressed);
}

void EntryDialog::Init(const std::string& title, const std::string& description, const std::string& okText,
                       const std::string& defaultText, Answer onOk, Answer onCancel) {
    if (_title) _title->SetText(title);
    if (_description) _description->SetText(description);
    auto caption = _okButton ? _okButton->FindBelow<engine::Label>(Self::Include, Hidden::Include) : nullptr;
    if (caption) caption->SetText(okText);
    if (_input) _input->SetSilently(defaultText);
    _onOkPressed = std::move(onOk);
    _onCancelPressed = std::move(onCancel);
}

// Calls a copy, because Init may replace the stored answer while it runs, which would destroy the
// function under way. An empty answer is skipped, so either callback may be left out.
void EntryDialog::Tell(const Answer& answer) const {
    // The answer may ask the next question with this dialog.
    if (auto present = answer) present(_input ? std::optional(_input->Text()) : std::nullopt);
}

// ---------------------------------------------------------------------- A hint

void InputFieldTooltip::Describe(Fields& fields) {
    ENGINE_FIELDS(MatchText);
    fields("Input", _input);
    fields("Hint", _hint);
}

void InputFieldTooltip::OnCreated() {
    if (!_input) return;
    _input->Selected.Register(this, [this](const std::string&) { OnSelected(); });
    _input->Changed.Register(this, &InputFieldTooltip::OnValueChanged);
    // Hides the hint whatever the text is, so it never outlasts the typing.
    _input->Ended.Register(this, [this](const std::string&) { Show(false); });
}

void InputFieldTooltip::OnSelected() {
    if (_input) Show(Matches(_input->Text()));
}
// The text can also change while nobody is in the field; asking for the focus keeps the hint away
// then.
void InputFieldTooltip::OnValueChanged(const std::string& text) { Show(_input->Focused() && Matches(text)); }
bool InputFieldTooltip::Matches(const std::string& text) const {
    return !text.empty() && text.find(MatchText) != text.npos;
}
void InputFieldTooltip::Show(bool isShown) {
    if (_hint) _hint->SetActive(isShown);
}

// ---------------------------------------------------------------------- A panel that opens

void TogglePanel::Describe(Fields& fields) { ENGINE_FIELDS(MyToggle, Panel); }
void TogglePanel::OnStart() {
    if (!MyToggle || !Panel) return;
    // Called once by hand, so that the panel agrees with the toggle before its first change.
    OnToggle();
    MyToggle->Changed.Register(this, [this](bool) { OnToggle(); });
}
void TogglePanel::OnToggle() {
    if (MyToggle && Panel) Panel->SetActive(MyToggle->On());
}
