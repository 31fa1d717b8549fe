#pragma once
#include "core/flow/fsm.h"
#include <memory>
#include <vector>

class RedeemableItem;

// The end of a chapter.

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
