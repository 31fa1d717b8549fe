#pragma once
#include "core/engine.h"
#include "tools/editors/quests/quest_io.h"

class LevelEditorHighlightParent;
class QuestGraph;
class QuestSelectionPanel;

// The quest editor: all quests in a list with the chosen one beside it, or in a graph that shows which opens which. It
// works on the quests themselves, and only a save writes them.
class QuestPanel : public Component {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnStart() override;

    // Lays the quests over another editor, which rests until they are closed.
    static void OpenOver(const Ref<SceneObject>& editor);

    // Names what is wrong, and writes nothing as long as something is.
    void SaveQuests();

    // These two ask before they drop changes.
    void ReloadAllQuests();
    void Close();

    void ShowList() { Show(false); }
    void ShowGraph() { Show(true); }

private:
    void Load();
    void Show(bool isGraph);
    void OnQuestSelected(const std::string& id);
    void Leave();
    void OnClosing(bool& isKept);

    // Calls it at once, or after a question while something isn't saved.
    void WhenSettled(void (QuestPanel::*go)());
    void LeaveAndCloseWindow();
    void Write();
    void ShowUnsaved();
    Ref<QuestSelectionPanel> _listPanel;
    Ref<QuestGraph> _graphPanel;
    Ref<LevelEditorHighlightParent> _highlight;
    Ref<SceneObject> _closeButton, _unsavedMark;
    QuestIO _io;

    // The editor below.
    Ref<SceneObject> _below;
};
