/*
 * Turns the keys held in a frame into one sequence, looks up the command registered for it and
 * runs it, with a wait between runs. Lookup compares sequences in order, so OnUpdate puts the
 * modifiers first, as KeysOf lists them. Commands run through the CommandManager, whose last entry
 * OnUpdate keeps to tell a repeat from a first run. A command has to be registered, and OnEnabled
 * must have handed over the manager, before a key has an effect.
 */
#include "tools/editors/level/user_input.h"
#include "core/log/assert.h"
#include "engine/input/input.h"
#include "tools/editors/editor_panel.h"

static const Register<UserInputManager> registered("UserInputManager");
static constinit Global<Ref<UserInputManager>> current;

namespace Key = engine::Key;

// Window systems keep their own key for themselves, so control stands in for it.
static constexpr int leftCommand = Key::System;
static int Meant(int key) { return key == Key::LeftControl ? leftCommand : key; }

static KeyInput KeysOf(CmdTypes type) {
    using enum CmdTypes;
    switch (type) {
    case UI_ELEM_TAB: return {Key::Tab};
    case UI_ELEM_BACK_TAB: return {Key::LeftShift, Key::Tab};
    case UI_PANEL_TAB: return {leftCommand, ']'};
    case UI_PANEL_BACK_TAB: return {leftCommand, '['};
    case UI_SUB_PANEL_TAB: return {leftCommand, '\''};
    case UI_SUB_PANEL_BACK_TAB: return {leftCommand, ';'};
    case QS_PALETTE_1:
    case QS_PALETTE_2:
    case QS_PALETTE_3:
    case QS_PALETTE_4:
    case QS_PALETTE_5:
    // Counts on the six palette values standing side by side in the enum: QS_PALETTE_3 gives '1' +
    // 2, which is '3'.
    case QS_PALETTE_6: return {'1' + int(type) - int(QS_PALETTE_1)};
    case UNDO: return {'z'};
    case REDO: return {'x'};
    default: return {};
    }
}

// ---------------------------------------------------------------------- Keys

void KeyInput::Push(int key) {
    // OnUpdate pushes the modifiers and then all held keys, modifiers among them. Without this
    // check they would be in the sequence twice and no shortcut would match.
    if (std::ranges::find(_keyInputs, key) == _keyInputs.end()) _keyInputs.push_back(key);
}
void KeyInput::Reset() {
    _keyInputs.clear();
    _front = 0;
}
std::string KeyInput::ToString() const {
    std::string text;
    for (int key : _keyInputs) text += key > ' ' && key < Key::Delete ? std::string(1, char(key)) : std::to_string(key);
    return text;
}
std::size_t KeyInput::EqualityComparer::operator()(const KeyInput& keys) const {
    // Depends on the order of the keys, as equality does. The key 'z' alone gives 122 + 23 * 17 =
    // 513; being unsigned, long sequences simply wrap around.
    std::uint32_t hash = 17;
    for (int key : keys._keyInputs) hash = std::uint32_t(key) + 23 * hash;
    return hash;
}

// ---------------------------------------------------------------------- Commands

void CommandManager::Execute(const std::shared_ptr<KeyCmd>& command) {
    if (!command) return;
    command->Exec();
    _history.push_back(command);
    if (_history.size() >= MAX_HISTORY_SIZE) _history.erase(_history.begin());
}

void KeyboardCmdMap::RegisterCmd(CmdTypes type, engine::Callback<void()> function) {
    auto keys = KeysOf(type);
    std::string name(engine::NameOf(type));
    Assert::That(keys.Length(), "Unmapped CmdType: " + name);
    // An empty sequence does not even equal itself, so an entry under it could never be found.
    if (!keys.Length()) return;
    _cmdMap.try_emplace(keys, std::make_shared<KeyCmd>(type, keys, std::move(function), name));
}
std::shared_ptr<KeyCmd> KeyboardCmdMap::GetCmd(const KeyInput& keys) const {
    auto found = _cmdMap.find(keys);
    return found == _cmdMap.end() ? nullptr : found->second;
}
bool KeyboardCmdMap::RunCmd(const KeyInput& keys) const {
    auto command = GetCmd(keys);
    if (!command || !_cmdManager) return false;
    _cmdManager->Execute(command);
    return true;
}

// ---------------------------------------------------------------------- The keyboard

Ref<UserInputManager> UserInputManager::instance() { return *current; }
// The one enabled last becomes the current one. The map gets a pointer to a member of this same
// object; until then RunCmd answers false.
void UserInputManager::OnEnabled() {
    *current = this;
    _keyMap.SetCmdManager(_cmdManager);
}

// Ends the wait and forgets the last command, so a key let go and pressed again runs at once and
// counts as a first press.
void UserInputManager::Rest() {
    _cmdCoolDown = 0;
    _cachedCmd = nullptr;
}

void UserInputManager::OnUpdate() {
    _cmdCoolDown -= engine::Time->UnscaledFrameTime();
    auto& held = engine::Input->Held();
    _currentInput.Reset();
    if (held.empty()) return Rest();
    // Pressing ']' before control still gives leftCommand, ']', as modifiers go in first and in
    // this order. Other keys keep the order in which they are held.
    constexpr int modifiers[] = {Key::LeftShift, leftCommand, Key::LeftAlt};
    for (int modifier : modifiers)
        if (std::ranges::find(held, modifier, Meant) != held.end()) _currentInput.Push(modifier);
    for (int key : held) _currentInput.Push(Meant(key));
    auto command = _keyMap.GetCmd(_currentInput);
    // Tab leads from field to field, also out of one in which somebody writes.
    bool isText = command && command->Sequence.Length() == 1 && command->CmdType != CmdTypes::UI_ELEM_TAB;
    if (!command || (isText && EditorFields::IsTyping())) return Rest();
    if (_cmdCoolDown > 0) return;
    _intermission = command == _cachedCmd ? COMMAND_INTERMISSION : REPEAT_DELAY;
    _keyMap.RunCmd(_currentInput);
    _cmdCoolDown = _intermission;
    // Execute records a command after running it, so the last one is the one just run. If it comes
    // again next time, the short wait applies.
    _cachedCmd = _cmdManager.LastCommand();
}
