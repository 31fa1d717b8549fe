#pragma once
#include "board/level/level_definition.h"
#include "core/engine.h"
#include "engine/ui/controls.h"
#include "ui/dev/level_searcher.h"

class FileBrowser;

// A level of the editor's list, with the words that find it.
class EditorLevelButton : public LevelButton {
public:
    // None when the file has a mistake. Then the button has a red ring.
    std::shared_ptr<LevelDefinition> MyLevel;

    // What kind of level it is: "panda", "tortoise".
    std::string LevelType;

    // What is known of the level is taken from the text of its file.
    void ShowLevel(const std::string& json);

    void PopulateLevelTags();
    void PopulateBlockTags(std::string_view levelJson);
    void OtherTags();
};

// Lists the levels of the project in one column, and those that were read from other files in another.
class LevelBtnsPanel : public Component {
public:
    static constexpr float X_OFFSET = 72, BUTTON_HEIGHT = 45, BUTTON_GAP = 30;
    void Describe(Fields& fields) override;
    void OnStart() override;
    void OnUpdate() override;
    void OnDestroyed() override;

    // Only those whose names contain the filter.
    void PopulateLevelButtons(std::string_view filter);
    void OnLevelSelected(const std::string& name, bool local, const Ref<SceneObject>& button);
    void OnReverseLevelOrder();
    void OnLoadLevelButtonPressed();
    void LoadFiles(std::vector<std::string> paths);

    // "mt_6" from "/levels/mt_6.json".
    static std::string GetFileName(std::string_view path);

    using Buttons = std::vector<Ref<SceneObject>>;
    const Buttons& LevelBtns() const { return _levels; }
    const Buttons& LocalLevelBtns() const { return _local; }

    std::shared_ptr<Template> ButtonTemplate;
    Ref<LevelSearcher> SearchTool;
    Ref<FileBrowser> LoadLevelBrowser;
    Ref<engine::UIRect> Content;

    // Says what the empty column is for.
    Ref<SceneObject> NoFiles;

private:
    void Build(const std::string& name, const std::string& json, bool local);
    void Arrange(const Buttons& buttons, bool local);
    void FitContent();
    // The present level can't be pressed.
    void Mark(const Ref<SceneObject>& button);
    void Highlight(const Ref<SceneObject>& button);
    void MarkOpened();
    void HighlightOpened();
    Ref<SceneObject> ButtonOfOpened() const;
    void Scroll(float place);
    void ShowSearchResults(const std::vector<int>& found);
    void OnLevelChanged();
    void Go(int step);
    void SwitchColumn();
    bool IsInFront() const;

    Buttons _levels, _local;

    // The present level in each column; -1 where it isn't.
    int _selected = -1, _localSelected = -1;
};
