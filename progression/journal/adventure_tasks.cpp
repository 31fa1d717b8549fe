/*
 * Fills the Tasks page and settles the tasks whose stories are over. LoadTaskEntries moves on from
 * a finished chapter, makes one row for each active task and then lets checkForCompletedTasks pay
 * for those already told. Each of these is replaced through ReloadNewTasks, at once for a part in
 * the middle of a task and after an animation otherwise. _tasks mirrors the rows on the page, so
 * both are changed together. Automatic tasks are completed before the active ones are listed,
 * because they can open up others.
 */
#include "app/config/game_config.h"
#include "app/game/game_manager.h"
#include "app/store/player_rewards.h"
#include "app/store/redeemable_item.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "engine/render/text/label.h"
#include "engine/ui/image.h"
#include "engine/ui/layout.h"
#include "engine/ui/scroll_view.h"
#include "engine/ui/tweens.h"
#include "progression/adventure_menu.h"
#include "progression/journal/adventure_task.h"
#include "ui/base_meter.h"
#include "ui/text_fixer.h"
#include "ui/world_buttons.h"
#include "world/story_util.h"

// The tasks in the journal. Those whose stories have been told are finished when it opens.

// Tasks that go on by themselves are done as soon as their turn comes. The world tells their stories first.
static void CompleteAutomaticTasks() {
    for (auto* task : StoryUtil::GetActiveTasks()) {
        auto* automatic = dynamic_cast<AutoTaskNode*>(task);
        if (!automatic || !automatic->AutoComplete || task->GetNextStory()) continue;
        automatic->SetComplete();
        // Completing a task can change which ones are active, so the search starts over with a
        // fresh list. It ends with a pass that finds nothing to complete.
        return CompleteAutomaticTasks();
    }
}
static std::vector<TaskNode*> getActiveTaskNodes() {
    CompleteAutomaticTasks();
    return StoryUtil::GetActiveTasks();
}

// The world had no time to end the chapter. It pays all the same, unless another device has done so.
static void BeginNextChapter(const ChapterNode& chapter) {
    // Asked and paid before AdvanceChapter, since the question is about the chapter the player is
    // in now.
    if (chapter.Rewards && StoryUtil::IsPlayerChapterTold())
        PlayerState::AddGameBonus(RedeemableItem::Create(*chapter.Rewards),
                                  "ChapterRewards-" + std::to_string(chapter.Chapter), false);
    StoryUtil::AdvanceChapter();
}

void AdventureMenuController::LoadTaskEntries() {
    Empty(TabType::Tasks);
    _tasks.clear();
    auto tasks = getActiveTaskNodes();
    auto* chapter = StoryUtil::GetChapterNode();
    // An empty list alone isn't enough; the progress must be full as well. If chapter 3 of 10 is
    // over, the page is loaded again for chapter 4, and so on until a chapter has something left
    // or the last one is reached.
    bool isOver = chapter && tasks.empty() && StoryUtil::GetChapterProgress() >= 1;
    if (isOver && chapter->Chapter < GameConfig::MaxChapter()) {
        BeginNextChapter(*chapter);
        return LoadTaskEntries();
    }
    ShowChapter(chapter);
    for (auto* task : tasks)
        if (auto row = AddTask(*task)) _tasks.push_back(row);
    if (_tasks.empty()) ShowEndOfContent();
    checkForCompletedTasks();
}

void AdventureMenuController::ShowChapter(const ChapterNode* chapter) {
    CGUtil::SetActive(PrizeButton, chapter && chapter->Rewards);
    // Taken before the loop puts an earlier chapter in place of a missing one. Past the last
    // chapter the bar is therefore full, and the prize button above is already hidden.
    float progress = chapter ? StoryUtil::GetChapterProgress() : 1;
    // After the last chapter that one is still on the page. A server may have released further ones than ship here.
    for (int last = GameConfig::MaxChapter(); !chapter && last > 0; last--) chapter = StoryUtil::GetChapterNode(last);
    if (!chapter) return;
    FixedText(ChapterNumber, Localizer::Key("chapter_num", {std::to_string(chapter->Chapter)}));
    FixedText(ChapterTitle, Localizer::Key(chapter->LocKey));
    if (ChapterProgress) ChapterProgress->SetFill(progress);
}

void AdventureMenuController::ShowEndOfContent() {
    constexpr Color more{1, 1, 1, 1}, none{0.8f, 0.8f, 0.8f, 0.5f};
    CGUtil::SetActive(EndOfContent, true);
    // Whoever has played a newer version can be further than any chapter here.
    auto chapter = std::to_string(std::min(StoryUtil::GetPlayerChapter(), GameConfig::MaxChapter() + 1));
    // Chapters below 10 get a zero in front: 7 gives "ch07_title" and 12 gives "ch12_title". With
    // 9 as the last chapter, a player in chapter 14 is capped at 10 and sees "ch10_title".
    FixedText(EndOfContentTitle, Localizer::Key((chapter.size() < 2 ? "ch0" : "ch") + chapter + "_title"));
    auto buttons = WorldButtons::instance();
    if (EndOfContentButton) EndOfContentButton->SetTint(buttons && buttons->HasLevel() ? more : none);
}

AdventureMenuController::TaskRow AdventureMenuController::AddTask(TaskNode& task) {
    auto row = AddRow<AdventureTaskController>(Tab(TabType::Tasks));
    // The caller has to put the row into _tasks; null means that none could be made.
    if (row) row->InitTask(this, task);
    return row;
}
AdventureMenuController::TaskRow AdventureMenuController::getEntryForTask(const TaskNode* task) const {
    auto found = std::ranges::find_if(_tasks, [task](auto& row) { return row && row->Task() == task; });
    return found == _tasks.end() ? nullptr : *found;
}

// ---------------------------------------------------------------------- Finished tasks

void AdventureMenuController::checkForCompletedTasks() {
    constexpr float ticked = 0.25f, gone = 1.75f;
    // Goes through a copy, because ReloadNewTasks removes and adds rows in _tasks during the loop.
    for (auto& row : std::vector(_tasks)) {
        auto* task = row->Task();
        // An active task with no story left has been told in full and is due to be paid.
        if (!task->IsActive() || task->GetNextStory()) continue;
        row->SetComplete();
        CompleteAutomaticTasks();
        auto* part = dynamic_cast<const MultiTaskNode*>(task);
        // Part 2 of 3 makes way for part 3 at once, without leaving the page empty in between.
        // Part 3 of 3 goes on below like a plain task.
        if (part && part->Part < part->TotalParts) {
            ReloadNewTasks(row, true);
            continue;
        }
        // AnimateOut reaches AnimateBar, which lets the journal be closed again.
        _closeEnabled = false;
        row->AnimateAllChecks();
        engine::After(row, ticked, [row] { row->AnimateOut(); });
        // The row slides out at 0.25 and is destroyed at 1.75, when its animation has had 1.5 to
        // play.
        After(gone, [this, row] { ReloadNewTasks(row, false); });
    }
    // The payments above may have left too few leaves for the others. Completed rows are passed
    // over, as this would bring back the buttons that SetComplete has hidden.
    for (auto& row : _tasks)
        if (!row->Task()->IsComplete()) row->ShowWhetherItCanBePaid();
}

void AdventureMenuController::ReloadNewTasks(const TaskRow& finished, bool reloadingMultiTask) {
    auto& page = Tab(TabType::Tasks);
    auto layout = page.List ? page.List->Content->Object().Find<engine::LineLayout>() : nullptr;
    if (!layout) return;
    // Removed before the places are noted, so that SlideRows doesn't try to move a destroyed row.
    std::erase(_tasks, finished);
    if (finished) engine::Destroy(&finished->Object());

    std::vector<std::pair<TaskRow, Vector2>> from;
    // Noted before new rows come in and the order changes: SlideRows starts the old rows from
    // here.
    for (auto& row : _tasks) from.emplace_back(row, row->Object().Find<engine::UIRect>()->Position());
    auto tasks = getActiveTaskNodes();
    for (int i = 0; i < int(tasks.size()); i++) {
        auto row = getEntryForTask(tasks[std::size_t(i)]);
        if (!row) {
            row = AddTask(*tasks[std::size_t(i)]);
            if (!row) continue;
            _tasks.push_back(row);
            reloadingMultiTask ? row->AnimateLastCheck() : row->SlideIn(i);
        }
        // Rows that stay are put in the order of the active tasks too, not just the new ones.
        row->Object().SetSiblingIndex(i);
    }
    // Done at once rather than later, because SlideRows reads the new places right away.
    layout->LayOut();
    if (reloadingMultiTask)
        ShowChapter(StoryUtil::GetChapterNode());
    else
        SlideRows(from);
}

void AdventureMenuController::SlideRows(const std::vector<std::pair<TaskRow, Vector2>>& from) {
    constexpr float sliding = 0.25f, apart = 0.05f;
    auto layout = Tab(TabType::Tasks).List->Content->Object().Find<engine::LineLayout>();
    // The layout would pull the rows to their final places while they are still moving.
    layout->SetEnabled(false);
    float delay = 0;
    for (auto& [row, place] : from) {
        auto rect = row->Object().Find<engine::UIRect>();
        Vector2 to = rect->Position();
        // The row already stands where it should end. It is put back where it was and moves from
        // there, so the change looks smooth.
        rect->SetPosition(place);
        engine::MoveAnchored(rect, to, sliding).With(Ease::OutQuart).Delay(delay += apart);
    }
    // For three rows the delays are 0.05, 0.1 and 0.15. The last one arrives at 0.4, and the
    // layout takes over again at 0.45.
    engine::After(layout, delay + sliding + apart, [layout] { layout->SetEnabled(true); });
}
