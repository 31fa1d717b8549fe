/*
 * Runs three popups: one offers to copy a result or view screenshots, one shows lines of a log,
 * and one lets the user choose a git tag. The callers' Init brings the data and callbacks, and the
 * buttons lead back to them. In the tag popup, a row that is switched on raises TagSelectedEvent,
 * which fills SelectedTag. The final callback takes no argument, so the choice has to be read from
 * there.
 */
#include "tools/editors/delta/delta_dialogs.h"
#include "engine/render/text/label.h"

static const Register<DeltaCompletePopup> completePopup("DeltaCompletePopup");
static const Register<DeltaLogPopup> logPopup("DeltaLogPopup");
static const Register<DeltaTagElement> tagElement("DeltaTagElement");
static const Register<ChooseTagPopup> chooseTagPopup("ChooseTagPopup");

// ---------------------------------------------------------------------- The changes are ready

void DeltaCompletePopup::Describe(Fields& fields) {
    ENGINE_FIELDS(TitleText, SizeText, CopyToClipboardButton, CopyToClipboardText, ViewScreenshotsButton);
    fields("Close", &DeltaCompletePopup::Close);
}
void DeltaCompletePopup::OnCreated() {
    // Registered once at creation. Init may run again and only swaps the callbacks, so one press
    // never calls twice.
    if (CopyToClipboardButton) CopyToClipboardButton->Clicked.Register(this, &DeltaCompletePopup::OnCopyPressed);
    if (ViewScreenshotsButton) ViewScreenshotsButton->Clicked.Register(this, &DeltaCompletePopup::OnViewPressed);
}
void DeltaCompletePopup::Init(std::function<void()> copy, std::function<void()> viewScreenshots) {
    // Takes back the "Copied" that an earlier press left on the button.
    if (CopyToClipboardText) CopyToClipboardText->SetText("Copy to\nClipboard");
    _copy = std::move(copy);
    _viewScreenshots = std::move(viewScreenshots);
}
void DeltaCompletePopup::OnCopyPressed() {
    if (CopyToClipboardText) CopyToClipboardText->SetText("Copied");
    if (_copy) _copy();
}
void DeltaCompletePopup::OnViewPressed() {
    if (_viewScreenshots) _viewScreenshots();
}

// ---------------------------------------------------------------------- The log

void DeltaLogPopup::Describe(Fields& fields) {
    ENGINE_FIELDS(TextBox);
    fields("Close", &DeltaLogPopup::Close);
}
void DeltaLogPopup::Init(const std::vector<std::string>& lines) const {
    std::string text;
    for (auto& line : lines) text += line + "\n";
    if (TextBox) TextBox->SetText(text);
}

// ---------------------------------------------------------------------- The tags

void DeltaTagElement::Describe(Fields& fields) { ENGINE_FIELDS(Text, Toggle); }
void DeltaTagElement::OnCreated() {
    if (Toggle) Toggle->Changed.Register(this, &DeltaTagElement::OnToggled);
}
void DeltaTagElement::OnToggled(const bool& on) {
    // Switching off raises nothing, so when another row takes over, only the new choice is
    // reported.
    if (on && Tag) TagSelectedEvent.Invoke(*Tag);
}

void ChooseTagPopup::Describe(Fields& fields) {
    ENGINE_FIELDS(Row, Content, Group, Filter, Error);
    fields("OnChoosePressed", &ChooseTagPopup::OnChoosePressed);
    fields("Close", &ChooseTagPopup::Close);
}
void ChooseTagPopup::OnCreated() {
    if (Filter) Filter->Changed.Register(this, &ChooseTagPopup::ShowMatching);
}

void ChooseTagPopup::Init(const std::vector<ozm::git::Tag>& tags, std::function<void()> closed) {
    _closed = std::move(closed);
    // Forgets the choice from an earlier Init, which could otherwise be confirmed without a row
    // being selected.
    SelectedTag.reset();
    for (auto& row : _rows)
        if (row) engine::Destroy(&row->Object());
    _rows.clear();
    if (!Row) return;
    for (auto& tag : tags) {
        auto object = engine::Instantiate(Row, Content);
        auto row = object ? object->Find<DeltaTagElement>() : nullptr;
        if (!row) return;
        row->Tag = tag;
        if (row->Text) row->Text->SetText(tag.Name);
        // The rows share one group, which ties their toggles together as a single choice.
        if (row->Toggle) row->Toggle->Group = Group;
        row->TagSelectedEvent.Register(this, [this](const ozm::git::Tag& chosen) { SelectedTag = chosen; });
        _rows.push_back(row);
    }
    // The filter may still hold text from before, so the new rows have to pass it at once.
    ShowMatching(Filter ? Filter->Text() : "");
}

void ChooseTagPopup::ShowMatching(const std::string& filter) {
    // Finds the text anywhere in the name and minds upper and lower case: "1.2" keeps "v1.2.0" and
    // hides "v1.1.0". Hiding a row doesn't change SelectedTag.
    for (auto& row : _rows)
        if (row) row->Object().SetActive(filter.empty() || (row->Tag && row->Tag->Name.find(filter) != filter.npos));
}

void ChooseTagPopup::OnChoosePressed() {
    if (SelectedTag) {
        // The popup is told to close before the callback runs. Without a choice it stays open and
        // shows the error.
        Close();
        if (_closed) _closed();
    } else if (Error) {
        Error->Show("You must choose a tag.");
    }
}
