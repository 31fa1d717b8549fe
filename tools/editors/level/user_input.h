#pragma once
#include "core/engine.h"
#include "core/events/event.h"
#include <unordered_map>

// The keyboard of the level editor: which keys call what.
//     UserInputManager::instance()->RegisterShortcut(CmdTypes::UNDO, this, &LevelEditorController::Undo);

ENGINE_ENUM(CmdTypes, UI_ELEM_TAB, UI_ELEM_BACK_TAB, UI_PANEL_TAB, UI_PANEL_BACK_TAB, UI_SUB_PANEL_TAB,
            UI_SUB_PANEL_BACK_TAB, CMD_COPY, CMD_PASTE, CMD_QUIT, QS_PALETTE_1, QS_PALETTE_2, QS_PALETTE_3,
            QS_PALETTE_4, QS_PALETTE_5, QS_PALETTE_6, UNDO, REDO)

// Keys that are held together, in their order. Each is in it once.
class KeyInput {
public:
    KeyInput() = default;
    KeyInput(std::initializer_list<int> keys) {
        for (int key : keys) Push(key);
    }
    void Push(int key);

    // Answers the key at the reading position, and goes on.
    int Pop() { return _keyInputs.at(_front++); }
    void Reset();
    std::size_t Length() const { return _keyInputs.size(); }
    std::string ToString() const;

    // An empty one equals none.
    struct EqualityComparer {
        bool operator()(const KeyInput& a, const KeyInput& b) const {
            return a.Length() && a._keyInputs == b._keyInputs;
        }
        std::size_t operator()(const KeyInput& keys) const;
    };

private:
    std::vector<int> _keyInputs;
    std::size_t _front = 0;
};

struct KeyCmd {
    CmdTypes CmdType;
    KeyInput Sequence;
    engine::Callback<void()> CommandFunc;
    std::string Name;
    void Exec() {
        if (CommandFunc) CommandFunc();
    }
};

// The commands that ran last.
class CommandManager {
public:
    static constexpr std::size_t MAX_HISTORY_SIZE = 10;
    void Execute(const std::shared_ptr<KeyCmd>& command);
    std::shared_ptr<KeyCmd> LastCommand() const { return _history.empty() ? nullptr : _history.back(); }
    std::size_t HistorySize() const { return _history.size(); }

private:
    std::vector<std::shared_ptr<KeyCmd>> _history;
};

class KeyboardCmdMap {
public:
    // The first function of a kind stays.
    void RegisterCmd(CmdTypes type, engine::Callback<void()> function);
    std::shared_ptr<KeyCmd> GetCmd(const KeyInput& keys) const;
    bool RunCmd(const KeyInput& keys) const;
    void SetCmdManager(CommandManager& manager) { _cmdManager = &manager; }

private:
    std::unordered_map<KeyInput, std::shared_ptr<KeyCmd>, KeyInput::EqualityComparer, KeyInput::EqualityComparer>
        _cmdMap;
    CommandManager* _cmdManager = nullptr;
};

// Reads the keys of each frame. One that is held runs its command at once, after a second, and then ten times a second.
// While somebody types a text, keys are only text.
class UserInputManager : public Component {
public:
    static constexpr float COMMAND_INTERMISSION = 0.1f, REPEAT_DELAY = 1;

    // That of the editor in front.
    static Ref<UserInputManager> instance();
    void OnEnabled() override;
    void OnUpdate() override;

    void RegisterShortcut(CmdTypes type, engine::Callback<void()> function) {
        _keyMap.RegisterCmd(type, std::move(function));
    }
    void ExecShortcut(const KeyInput& keys) const { _keyMap.RunCmd(keys); }
    const CommandManager& Commands() const { return _cmdManager; }

private:
    void Rest();
    CommandManager _cmdManager;
    KeyboardCmdMap _keyMap;
    KeyInput _currentInput;
    std::shared_ptr<KeyCmd> _cachedCmd;
    float _cmdCoolDown = 0, _intermission = COMMAND_INTERMISSION;
};
