#include "story/graph/chapter_steps.h"
#include "app/game/game_manager.h"
#include "app/store/player_rewards.h"

static const engine::Register<ActionNextChapter> nextChapter("ActionNextChapter");
static const engine::Register<ActionClaimChapterRewards> claimChapterRewards("ActionClaimChapterRewards");

void ActionNextChapter::OnEnter() {
    GameManager->AdvanceChapter();
    ExitState();
}
void ActionClaimChapterRewards::OnEnter() {
    PlayerState::AddGameBonus(_rewards, "ChapterRewards-" + std::to_string(_chapter), false);
    ExitState();
}
