/*
 * Shows the cheat console on screen: a button for each command, grouped in panels that fold, the
 * log as coloured text, and a field to type in. Start makes the console and then the panel; on its
 * creation the panel copies what the console already has and registers for its events, so later
 * commands, lines and changes arrive by themselves. Input runs the other way: a button or the
 * submitted line calls the action that came with the command, and opening goes through
 * CheatConsole, whose event then switches the panel. The list of elements serves both completion
 * and submitting, so only commands with a button can be run from the field.
 */
#include "tools/devtools/cheat_gui.h"
#include "core/log/assert.h"
#include "engine/base/text.h"
#include "engine/input/input.h"
#include "engine/platform/services.h"
#include "engine/render/text/label.h"
#include "engine/ui/image.h"
#include "services/input_controller.h"

static const Register<CheatGroup> group("CheatGroup");
// A field lets go of the keyboard first, so that it can get it back.
static const Register<CheatGui> gui("CheatGui", 10);

static constexpr auto FAVORITE_GROUP = "Favorite";

// ---------------------------------------------------------------------- Groups

Color ColorPalette::Next() {
    // An empty palette gives a default colour, and the remainder below is never taken by zero.
    if (_groupColorPalette.empty()) return {};
    return _groupColorPalette[std::size_t(_groupColorPaletteIndex++) % _groupColorPalette.size()];
}

void CheatGroup::Describe(Fields& fields) {
    fields("ButtonsParent", _buttonsParent);
    fields("GroupToggleButton", _groupToggleButton);
    fields("GroupText", _groupText);
    fields("GroupImage", _groupImage);
    fields("ButtonImage", _buttonImage);
}
void CheatGroup::OnCreated() {
    if (_groupToggleButton) _groupToggleButton->Clicked.Register(this, &CheatGroup::OnToggle);
}
void CheatGroup::InitGroup(const std::string& groupName, Color color) {
    // A group starts folded; FindOrMakeGroup opens the favourites again.
    if (_buttonsParent) _buttonsParent->SetActive(false);
    if (_groupImage && _buttonImage) {
        _groupImage->SetTint(color);
        _buttonImage->SetTint(color);
    }
    // GroupName is set only when both parts are there, and FindOrMakeGroup recognises a group by
    // that name alone.
    if (!_groupToggleButton || !_groupText) return;
    GroupName = groupName;
    _groupText->SetText(groupName);
}
void CheatGroup::OnToggle() {
    if (_buttonsParent) _buttonsParent->SetActive(!_buttonsParent->Active());
}
void CheatGroup::AddElement(const GuiElement& element) const {
    // The parent has to come first, because the sibling index counts among the children of the new
    // parent.
    element.GuiObject->SetParent(_buttonsParent, Keep::LocalValues);
    element.GuiObject->SetSiblingIndex(element.Priority);
}

// ---------------------------------------------------------------------- Start and end

void CheatGui::Start() {
    // The console has to be there before the panel, since Attach registers only with one that is
    // already current. Both are persistent, so neither outlives the other through a change of
    // scene.
    auto console = SceneObject::Make("CheatConsole");
    if (!console) return;
    console->SetPersistent(true);
    console->Add<Match3CheatConsole>();
    if (auto panel = engine::Instantiate(engine::Resources->Load<Template>("Devtools/CheatPanel")))
        panel->SetPersistent(true);
}

void CheatGui::Describe(Fields& fields) {
    fields("ButtonTemplate", _buttonTemplate);
    fields("LogTemplate", _logTemplate);
    fields("GroupTemplate", _groupTemplate);
    fields("CommandField", _commandField);
    fields("AutoCompleteCommandText", _autoCompleteCommandText);
    fields("ExpandToggleText", _expandToggleText);
    fields("SubmitButton", _submitButton);
    fields("ButtonsParent", _buttonsParent);
    fields("CheatPanel", _cheatPanel);
    fields("LogContent", _logContent);
    fields("LogRect", _logRect);
    fields("TextEntryRect", _textEntryRect);
    fields("CheatRect", _cheatRect);
    ENGINE_FIELDS(MaxLogCount);
    fields("Flip", &CheatGui::Flip);
    fields("OnCommandTextChanged", &CheatGui::OnCommandTextChanged);
    fields("OnLogExpandToggle", &CheatGui::OnLogExpandToggle);
    fields("CopyToClipboard", &CheatGui::CopyToClipboard);
}

void CheatGui::OnCreated() {
    Assert::That(bool(_buttonTemplate), "You cannot make your gui without a button prefab.");
    Assert::That(bool(_groupTemplate), "You cannot make your gui without a group panel prefab.");
    Assert::That(bool(_buttonsParent), "You cannot have a cheat gui without a button parent to attach buttons to");
    Assert::That(bool(_commandField), "You cannot make your gui without a command text field.");
    Assert::That(bool(_submitButton), "You cannot make your gui without a submit button.");
    Assert::That(bool(_cheatPanel), "You cannot make your gui without a cheat panel.");
    Assert::That(bool(_autoCompleteCommandText), "You cannot make your gui without an auto complete text.");
    if (_submitButton) _submitButton->Clicked.Register(this, &CheatGui::Submit);
    // Parts from 0 to 255, which the loop brings to the range from 0 to 1, so 200 becomes about
    // 0.78. They have to be added before Attach, which may already make groups. There are eight,
    // so the ninth group gets the first colour again.
    constexpr int colors[][3] = {{200, 170, 170}, {200, 220, 200}, {180, 200, 240}, {220, 160, 240},
                                 {200, 200, 240}, {255, 200, 200}, {200, 200, 170}, {180, 240, 200}};
    for (auto& [red, green, blue] : colors)
        _groupColors.Add(Color(float(red) / 255, float(green) / 255, float(blue) / 255, 1));
    Attach();
}

void CheatGui::Attach() {
    // The events tell only what happens from now on, so the commands, the lines and both states
    // are first read once. Without a console the two states are still shown, but nothing is
    // registered.
    auto console = CheatConsole::instance();
    if (console)
        for (auto& command : console->Cheats()) AddCommand(command);
    // A line about one of them would change the list.
    auto lines = CheatConsole::Logs();
    for (auto& line : lines) ShowLog(line);
    ShowOpened(CheatConsole::IsOpen());
    ShowHidden(CheatConsole::IsHidden());
    if (!console) return;
    console->CheatCommandAddedEvent.Register(this, &CheatGui::AddCommand);
    console->LogAddedEvent.Register(this, &CheatGui::ShowLog);
    console->ConsoleOpenedEvent.Register(this, &CheatGui::ShowOpened);
    console->ConsoleHiddenEvent.Register(this, &CheatGui::ShowHidden);
}

void CheatGui::OnDestroyed() {
    // The console may have gone first, and then there is nothing left to unregister from.
    auto console = CheatConsole::instance();
    if (!console) return;
    console->CheatCommandAddedEvent.UnRegister(this, &CheatGui::AddCommand);
    console->LogAddedEvent.UnRegister(this, &CheatGui::ShowLog);
    console->ConsoleOpenedEvent.UnRegister(this, &CheatGui::ShowOpened);
    console->ConsoleHiddenEvent.UnRegister(this, &CheatGui::ShowHidden);
}

void CheatGui::ShowOpened(const bool& isOpen) {
    if (_cheatPanel) _cheatPanel->SetActive(isOpen);
}
void CheatGui::ShowHidden(const bool& isHidden) { Object().SetActive(!isHidden); }
void CheatGui::Flip() { CheatConsole::SetIsOpen(!IsOpen()); }

// ---------------------------------------------------------------------- Buttons

void CheatGui::AddCommand(const CheatCommandInfo& command) {
    AddButton(command.ElementName, command.Priority, command.Action, command.GroupName);
}

void CheatGui::AddButton(const std::string& elementName, int priority, std::function<void(std::string_view)> action,
                         const std::string& groupName) {
    // Made below the common parent at first; a group takes it over further down, once the element
    // is complete.
    auto object = engine::Instantiate(_buttonTemplate, _buttonsParent);
    auto button = object ? object->Find<engine::Button>() : nullptr;
    if (!button) {
        Log::Warning(this, "Your button prefab does not have a button component!");
        if (object) engine::Destroy(object);
        return;
    }
    if (auto text = object->FindBelow<engine::Label>()) text->SetText(elementName);
    // The name alone serves as the line, so a button runs its command without parameters:
    // TimeScale then switches between normal and fast. The action is copied here, as the original
    // is moved into the list next.
    button->Clicked.Register(this, [elementName, action] { action(elementName); });
    _elements.push_back({object, elementName, std::move(action), groupName, priority});
    if (groupName.empty())
        object->SetSiblingIndex(priority);
    else if (auto owner = FindOrMakeGroup(groupName))
        owner->AddElement(_elements.back());
}

Ref<CheatGroup> CheatGui::FindOrMakeGroup(const std::string& name) {
    // A group that has been destroyed leaves an empty reference in the list, which is passed over,
    // so its name gets a new panel.
    for (auto each = _groups.rbegin(); each != _groups.rend(); ++each)
        if (*each && (*each)->GroupName == name) return *each;
    auto object = engine::Instantiate(_groupTemplate, _buttonsParent);
    auto made = object ? object->Find<CheatGroup>() : nullptr;
    if (!made) {
        Log::Warning(this, "Your group prefab does not have a cheat group component!");
        if (object) engine::Destroy(object);
        return {};
    }
    made->InitGroup(name, _groupColors.Next());
    bool isFavorite = name == FAVORITE_GROUP;
    // The size is taken before the new group is added: the first goes to index 0, the second to 1.
    // Favourites go to the front whenever they are made, and are toggled once to undo the folding
    // of InitGroup.
    object->SetSiblingIndex(isFavorite ? 0 : int(_groups.size()));
    if (isFavorite) made->OnToggle();
    _groups.push_back(made);
    return made;
}

// ---------------------------------------------------------------------- The log

void CheatGui::ShowLog(const LogInfo& line) {
    using enum LogInfo::Kind;
    const char* color = "white";
    // Log and Assert keep the white.
    if (line.Type == Error || line.Type == Exception) color = "red";
    if (line.Type == Warning) color = "yellow";
    AppendLog(line.Condition, line.StackTrace, color);
}

void CheatGui::AppendLog(std::string_view message, std::string_view /*stackTrace*/, std::string_view colorName) {
    constexpr std::string_view format = "<color=\"{0}\">{1}</color>";
    // Cut before the markup is added, so that the closing tag survives. The format has 24
    // characters; the tags take 18 of them and the longest colour name, "yellow", 6 more, so a
    // line that was cut just fits the limit.
    if (engine::CountCharacters(message) > MAX_LOG_LENGTH)
        message = engine::FirstCharacters(message, MAX_LOG_LENGTH - int(format.size()));
    auto entry = gs::data::Format(format, colorName, message);
    if (!_logContent) return;
    int count = _logContent->ChildCount();
    auto last = count ? _logContent->Child(count - 1)->Find<engine::Label>() : nullptr;
    // Short lines share a label as long as they fit. The comparison is strict because the line
    // break adds one more character.
    if (last && engine::CountCharacters(last->Text()) + engine::CountCharacters(entry) < MAX_LOG_LENGTH)
        return last->SetText(last->Text() + "\n" + entry);
    // When the list is full, the oldest label is used again for the new text and moved to the end.
    // The very first label is made even if MaxLogCount is 0.
    bool hasRoom = count < MaxLogCount || !count;
    auto next = hasRoom ? engine::Instantiate(_logTemplate, _logContent) : _logContent->Child(0);
    if (!next) return;
    next->SetSiblingIndex(INT32_MAX);
    if (auto label = next->Find<engine::Label>()) label->SetText(entry);
}

void CheatGui::CopyToClipboard(bool includeStackTraces) {
    std::string text;
    // Takes the lines from the console and not from the labels, so the copy has no colour tags and
    // no shortened messages, but reaches back only as far as Logs does.
    for (auto& line : CheatConsole::Logs()) {
        text += line.Condition + "\n";
        if (includeStackTraces && !line.StackTrace.empty()) text += line.StackTrace + "\n";
    }
    engine::Services->Clipboard->Set(text);
}

void CheatGui::Shift(const Ref<engine::UIRect>& area, float higher, float up) {
    if (!area) return;
    area->SetSize(area->Size() + Vector2(0, higher));
    area->SetPosition(area->Position() + Vector2(0, up));
}

void CheatGui::OnLogExpandToggle() {
    constexpr float more = 120;
    // Opening makes the log 120 higher and moves it down by 60, so with positions in the middle of
    // an area its top edge stays. The text entry moves down by 120, and the cheats lose 120 of
    // height and move by 60, which keeps their lower edge. Closing uses the same numbers with the
    // opposite sign and leads back exactly.
    float grows = _isLogExpanded ? -more : more;
    _isLogExpanded = !_isLogExpanded;
    Shift(_logRect, grows, -grows / 2);
    Shift(_textEntryRect, 0, -grows);
    Shift(_cheatRect, -grows, -grows / 2);
    if (_expandToggleText) _expandToggleText->SetText(_isLogExpanded ? "+" : "-");
}

// ---------------------------------------------------------------------- The command line

void CheatGui::OnCommandTextChanged(const std::string& text) {
    if (!_autoCompleteCommandText) return;
    std::string shown;
    // After a blank the name is finished and parameters follow, so nothing is suggested.
    if (!text.empty() && text.find(' ') == text.npos) {
        auto begins = [&](const GuiElement& element) {
            // Compares as many characters of the name as were typed, in any case: "time" finds
            // TimeScale. A name shorter than the text cannot match.
            return engine::EqualsIgnoringCase(std::string_view(element.ElementName).substr(0, text.size()), text);
        };
        // The first in order of adding wins: "debug_" suggests DEBUG_GiveRewards, and only
        // "debug_c" gets to Debug_Collect. A name typed in full suggests nothing more.
        auto found = std::ranges::find_if(_elements, begins);
        if (found == _elements.end())
            shown = NO_COMMAND_TEXT;
        else if (found->ElementName.size() > text.size())
            shown = found->ElementName;
    }
    _autoCompleteCommandText->SetText(shown);
}

void CheatGui::Submit() {
    if (!_commandField) return;
    auto line = _commandField->Text();
    // Only the search uses the bare name; the action gets the whole line and splits off the
    // parameters itself. An empty line or an unknown name runs nothing.
    auto name = line.substr(0, line.find(' '));
    auto called = [&](const GuiElement& element) { return engine::EqualsIgnoringCase(element.ElementName, name); };
    auto element = std::ranges::find_if(_elements, called);
    if (element != _elements.end()) element->Action(line);
}

void CheatGui::Complete() {
    auto name = _autoCompleteCommandText ? _autoCompleteCommandText->Text() : "";
    // The label also carries the notice that no command fits, which must not end up in the field
    // as if it were one.
    if (!_commandField || name.empty() || name == NO_COMMAND_TEXT) return;
    _commandField->Set(name);
    _commandField->Focus();
    // Counted in characters, not in bytes, so the caret lands behind the last one.
    _commandField->SetCaret(engine::CountCharacters(name));
}

void CheatGui::OnUpdate() {
    constexpr Vector2 corner(0.15f, 0.85f);
    auto& touch = *InputController::Now;
    auto& input = *engine::Input;
    // Both limits have to hold: a double tap at (0.1, 0.9) flips the console, one at (0.2, 0.9)
    // does not.
    if (touch.DoubleTap && touch.DoubleTapPos.x < corner.x && touch.DoubleTapPos.y > corner.y) Flip();
    bool isControl = input.IsHeld(engine::Key::LeftControl);
    if (isControl && input.WasPressed(engine::Key::Space)) Flip();
    if (isControl && input.WasPressed('c')) {
        // Copying comes before the notice, which would otherwise be part of the copied text.
        CopyToClipboard(true);
        CheatConsole::AppendLog("Copied to clipboard.");
    }
    // The shortcuts above also work while the console is closed, as one of them has to open it.
    // What follows is for the field.
    if (!IsOpen()) return;
    if (input.WasPressed(engine::Key::Return)) {
        Submit();
        // Asked again, because the command may have closed the console, as TimeScale does; the
        // field must not take the keyboard then.
        if (_commandField && IsOpen()) _commandField->Focus();
    }
    if (input.WasPressed(engine::Key::Tab)) Complete();
}
