#pragma once
#include "core/engine.h"
#include "engine/ui/controls.h"
#include "tools/devtools/cheat_console.h"

// A button of the panel, which runs a command.
struct GuiElement {
    Ref<SceneObject> GuiObject;
    std::string ElementName;
    std::function<void(std::string_view)> Action;
    std::string Group;
    int Priority = 0;
};

// Colours that are handed out in turn.
class ColorPalette {
public:
    void Add(Color color) { _groupColorPalette.push_back(color); }
    Color Next();

private:
    std::vector<Color> _groupColorPalette;
    int _groupColorPaletteIndex = 0;
};

// Buttons that belong together, below a title that shows and hides them.
class CheatGroup : public Component {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override;
    void InitGroup(const std::string& groupName, Color color);
    void OnToggle();
    void AddElement(const GuiElement& element) const;
    std::string GroupName;

private:
    Ref<SceneObject> _buttonsParent;
    Ref<engine::Button> _groupToggleButton;
    Ref<engine::Label> _groupText;
    Ref<engine::Image> _groupImage, _buttonImage;
};

// The face of the CheatConsole: buttons for its commands, a line to type them, and the last lines of the log. Control and
// space open and close it, and so does a double tap into the upper left corner. The game has it only with --console.
class CheatGui : public Component {
public:
    static constexpr auto NO_COMMAND_TEXT = "no command found";
    static constexpr int MAX_LOG_LENGTH = 10000;

    // Makes console and panel, which stay while scenes come and go.
    static void Start();

    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnUpdate() override;
    void OnDestroyed() override;

    bool IsOpen() const { return _cheatPanel && _cheatPanel->Active(); }
    bool IsHidden() const { return !Object().Active(); }
    void Flip();

    // Without a group the button stands beside the groups.
    void AddButton(const std::string& elementName, int priority, std::function<void(std::string_view)> action,
                   const std::string& groupName);
    void AddElement(const std::string& elementName, int priority, std::function<void(std::string_view)> action) {
        AddButton(elementName, priority, std::move(action), "");
    }

    // The trace isn't shown.
    void AppendLog(std::string_view message, std::string_view stackTrace, std::string_view colorName);

    void OnCommandTextChanged(const std::string& text);
    void OnLogExpandToggle();
    void CopyToClipboard(bool includeStackTraces);

    // How many blocks of text the log has.
    int MaxLogCount = 1;

private:
    void Attach();
    void AddCommand(const CheatCommandInfo& command);
    void ShowLog(const LogInfo& line);
    void ShowOpened(const bool& isOpen);
    void ShowHidden(const bool& isHidden);
    Ref<CheatGroup> FindOrMakeGroup(const std::string& name);
    void Submit();
    void Complete();
    static void Shift(const Ref<engine::UIRect>& area, float higher, float up);

    std::shared_ptr<Template> _buttonTemplate, _logTemplate, _groupTemplate;
    Ref<engine::TextField> _commandField;
    Ref<engine::Label> _autoCompleteCommandText, _expandToggleText;
    Ref<engine::Button> _submitButton;
    Ref<SceneObject> _buttonsParent, _cheatPanel, _logContent;
    Ref<engine::UIRect> _logRect, _textEntryRect, _cheatRect;

    std::vector<GuiElement> _elements;
    std::vector<Ref<CheatGroup>> _groups;
    ColorPalette _groupColors;
    bool _isLogExpanded = false;
};
