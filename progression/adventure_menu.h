#pragma once
#include "core/engine.h"
#include "engine/base/enum.h"
#include <vector>

class AdventureTaskController;
class BaseMeter;
class ChapterNode;
class ForegroundManipulator;
class IconAndLabelObject;
class QuestTracker;
class TaskNode;
enum class GameState : int;
namespace engine {
class Image;
class Label;
class LineLayout;
class ScrollView;
}

// The pages of the journal, in the order of their tabs.
ENGINE_ENUM(TabType, Tasks, Friends, Dailies, Feats, None)

// A tab at the edge of the book, and the list on its page.
struct JournalTab {
    void Describe(Fields& fields);
    Ref<SceneObject> Button, Chosen, Notice;
    Ref<engine::Image> Icon;
    Ref<engine::Label> Name;
    Ref<engine::ScrollView> List;
    std::shared_ptr<Template> Entry;
};

// The journal of the story: what can be mended for leaves, who lives in the vale, the goals of the day, and the long
// ones. When it opens, it finishes the tasks whose stories have been told.
class AdventureMenuController : public Component {
public:
    void Describe(Fields& fields) override;
    void OnStart() override;
    void OnDestroyed() override;

    void TabPressed(int tab);

    // Gives the world back to the player. Nothing closes the journal while leaves fly or a task is ticked off.
    void ClosePressed();
    static void GiveWorldBack();
    void SetCloseEnabled(bool enabled) { _closeEnabled = enabled; }
    bool IsAnimating() const { return !_closeEnabled; }

    // What the game turns to once the journal is gone: the world, unless a level is about to start.
    void SetNextGameState(GameState state) { _gameState = state; }

    // Fills the chapter's bar. When it is full the journal closes, and the world ends the chapter.
    void AnimateBar(float from, float to);

    // For rows of goals: one of them was claimed.
    void UpdateListCheck();

    // Its place goes to others, so for a moment a press may have been meant for what was there.
    void NoteReward();
    bool HasJustRewarded() const;

    // What the end of the chapter brings.
    void PrizePressed();

    // Closes the journal and goes on to the next level, from any page.
    void EOCPlayPressed();

    // The first rows are made while nobody has explained them.
    static bool IsNew();
    Ref<ForegroundManipulator> FMan;

    // A hand for the button of the first task.
    Ref<SceneObject> TutorialArrow;

    Ref<SceneObject> CloseButton;

    // Sits on the edge of the book, except while the page of friends shows it.
    Ref<SceneObject> Parakeet;
    std::vector<JournalTab> Tabs;

    // The left page. An old photograph gets its colours back as far as the chapter is restored.
    Ref<engine::Image> SidebarIcon, OldPhoto;
    Ref<engine::Label> ChapterNumber, ChapterTitle;
    Ref<BaseMeter> ChapterProgress;
    Ref<SceneObject> PrizeButton, PrizeBubble;
    std::vector<Ref<IconAndLabelObject>> Prizes;

    // Drawn on the paper of the right page. It would look out between the rows of a long list.
    Ref<SceneObject> Sketch;

    // At the lower edge of the book, while the journal can be closed and there is a next level. The page without tasks
    // has a larger one of its own.
    Ref<SceneObject> PlayButton;
    Ref<engine::Label> PlayLevel;

    // In place of the tasks when there are none.
    Ref<SceneObject> EndOfContent;
    Ref<engine::Label> EndOfContentTitle;
    Ref<engine::Image> EndOfContentButton;

    // In place of the goals of the day.
    Ref<SceneObject> NoDailiesPanel;
    Ref<engine::Label> NoDailiesResetLabel;

private:
    JournalTab& Tab(TabType tab) { return Tabs[std::size_t(tab)]; }
    void OnStateChanged();

    // What the chosen tab holds now.
    void FillPage();

    // Takes all rows away, and answers the tab.
    JournalTab& Empty(TabType tab);
    static Ref<SceneObject> MakeRow(const JournalTab& tab);
    template <class Row> static Ref<Row> AddRow(const JournalTab& tab) {
        auto row = MakeRow(tab);
        return row ? row->Find<Row>() : nullptr;
    }
    void LoadFriendEntries();
    void LoadDailyEntries();
    void LoadFeatEntries();
    void ShowSidebar();
    void ShowNotices();
    void ShowPlayButton();
    void OnTick();

    // Those on the page of the day.
    std::vector<std::shared_ptr<QuestTracker>> _goals;
    double _rewarded = -10;

    // ---------------------------------------------------------------- What it explains: journal_tutorials.cpp
    void CheckTutorials();
    void ExplainTasks();
    void ExplainLevels();
    void TutorialCompleted(const std::string& name);

    // The tabs stay as they are.
    bool _tutorialPlaying = false;

    // ---------------------------------------------------------------- The tasks: adventure_tasks.cpp
    using TaskRow = Ref<AdventureTaskController>;
    void LoadTaskEntries();
    void ShowChapter(const ChapterNode* chapter);
    void ShowEndOfContent();
    TaskRow AddTask(TaskNode& task);
    TaskRow getEntryForTask(const TaskNode* task) const;
    void checkForCompletedTasks();

    // Replaces the row of a finished task by what can be done now. The next part of the same task is there at once.
    void ReloadNewTasks(const TaskRow& finished, bool reloadingMultiTask);
    void SlideRows(const std::vector<std::pair<TaskRow, Vector2>>& from);

    std::vector<TaskRow> _tasks;
    TabType _currentTab = TabType::None;
    GameState _gameState{};
    bool _closeEnabled = true;
};
