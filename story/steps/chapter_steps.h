#pragma once
#include "core/constants/item_kinds.h"
#include "ui/steps/menu_steps.h"

class ChapterNode;
class RedeemableItem;
class TaskNode;

// The chapters of the story: how far the player is, and what the end brings.

// Opens the next chapter, whose story then begins.
class ActionNextChapter : public FSMBase {
public:
    void OnEnter() override;
};

class ActionClaimChapterRewards : public FSMBase {
public:
    using Rewards = std::vector<std::shared_ptr<RedeemableItem>>;
    ActionClaimChapterRewards(int chapter, Rewards rewards) : _chapter(chapter), _rewards(std::move(rewards)) {}
    void OnEnter() override;

private:
    int _chapter;
    Rewards _rewards;
};

namespace StoryUtil {
// Chains the reward menu and the reward itself on StoryFSM. Whoever calls pushes the chain. Answers what there is.
std::vector<std::shared_ptr<RedeemableItem>> ApplyChapterReward(int chapter);
}

// What follows when the player's chapter is told: its rewards, then the next one with its download.
void EndChapter();

// Waits for a download that the player's chapter needs.
class ActionContentCheck : public FSMBase {
public:
    void OnEnter() override;
    void OnUpdate() override;
};

// Tells at the journal's button that there is a new task.
class ActionChapterTask : public FSMBase {
public:
    explicit ActionChapterTask(const TaskNode* task = nullptr) : _hasTask(task) {}
    void OnEnter() override;

private:
    bool _hasTask;
};

// Shows how far the player is in a chapter. Everything else around the world makes way meanwhile.
class ActionChapterProgressBar : public ActionMenu {
public:
    explicit ActionChapterProgressBar(int chapterNum);
    void OnEnter() override;
    void OnExit() override;

private:
    int _chapterNum;
    bool _hasOpened = false;
    std::vector<ResourceType> _restoreTypes;
};

// Tells the name of a chapter that begins.
class ActionChapterBannerMenu : public ActionMenu {
public:
    explicit ActionChapterBannerMenu(const ChapterNode* chapter);
    void OnEnter() override;

private:
    const ChapterNode* _chapter;
};
