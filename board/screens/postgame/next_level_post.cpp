/*
 * Shows the next level's number and one of four suggestions, then reports a single answer. Init
 * picks the suggestion from two facts, an affordable task and a full chest, and Show turns it into
 * a line and a picture. Both buttons go through Answer, which raises the event that belongs to the
 * press; the post doesn't close itself then, as Close is a separate call.
 */
#include "board/screens/postgame/next_level_post.h"
#include "app/config/game_config.h"
#include "app/game/current_level.h"
#include "app/game/game_manager.h"
#include "app/player/player_state.h"
#include "app/rewards/spirit_chest.h"
#include "board/screens/hard_mode_assets.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "engine/animation/animator.h"
#include "engine/render/text/label.h"
#include "services/analytics.h"
#include "services/service_manager.h"
#include "ui/menu_manager.h"
#include "ui/text_fixer.h"
#include "world/story_util.h"

static const Register<NextLevelPost> registered("NextLevelPost");

void NextLevelPost::Describe(Fields& fields) {
    ENGINE_FIELDS(MainAnim, LevelNumber, ContinueText, HardContinueText, SuperHardContinueText, PlayMoreLevelsImage,
                  RewardAvailableImage, TaskAvailableImage, ComboImage, TaskNotice);
    fields("NextLevelPressed", &NextLevelPost::NextLevelPressed);
    fields("BackToThornvalePressed", &NextLevelPost::BackToThornvalePressed);
}

static bool HasFullChest() {
    return !SpiritChestConfig::GetMilestones(SpiritChestConfig::SpiritChestProgress::Completed).empty();
}

void NextLevelPost::Init() {
    int level = GameManager->PostGameInfo.level + 1;
    FixedText(LevelNumber, Localizer::Key("level_title_v0", {std::to_string(level)}));
    // The two facts form a number from 0 to 3 that matches the order of ProceedOption. A task
    // without a chest gives 2 * 1 + 0 = 2, ReturnForTask; both give 3, Combo.
    Show(ProceedOption(2 * int(StoryUtil::IsTaskAffordable()) + int(HasFullChest())));
    // Clamped, because there may be no level after the highest one completed.
    int next = GameConfig::ClampLevel(PlayerState::MaxLevelCompleted() + 1);
    if (auto dress = Object().Find<HardModeAssets>())
        dress->InitWithDifficulty(CurrentLevel("", next, LevelLocation::MAIN).Difficulty);
}

void NextLevelPost::Show(ProceedOption option) {
    // Indexed by the option, like the pictures below. Whoever reorders the enum must reorder both
    // lists.
    constexpr const char* lines[] = {"tap_task_3", "tap_task_4", "tap_task_1", "tap_task_2"};
    for (auto& text : {ContinueText, HardContinueText, SuperHardContinueText})
        FixedText(text, Localizer::Key(lines[int(option)]));
    Ref<SceneObject> pictures[] = {PlayMoreLevelsImage, RewardAvailableImage, TaskAvailableImage, ComboImage};
    for (int i = 0; i < 4; i++) CGUtil::SetActive(pictures[i], i == int(option));
    CGUtil::SetActive(TaskNotice, option != ProceedOption::NextLevel);
}

void NextLevelPost::Close() {
    if (MainAnim) MainAnim->Play("Outro");
    MenuManager->PopMenu(&Object(), 0.2f);
}

void NextLevelPost::Answer(std::string_view click, OzmEvent<>& event) {
    // The flag is set before anything else, so a second press does nothing, even on the other
    // button or while the event runs. It is never reset.
    if (std::exchange(_isAnswered, true)) return;
    ServiceManager::Analytics().AppPopupClicked("postgamescreen", click);
    event.Invoke();
}
void NextLevelPost::NextLevelPressed() { Answer("nextlevel", NextLevelEvent); }
void NextLevelPost::BackToThornvalePressed() { Answer("thornvale", BackToThornvaleEvent); }
