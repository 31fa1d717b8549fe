/*
 * Decides which ways out of the win screen are offered and moves the panel that holds them. On
 * creation the panel is put at its hidden place, dressed for the option that GetProceedOption
 * returns, and told to rise 2.5 seconds later. AnimateOut sinks it again and drops a rise that is
 * still due. The choice rests on GameManager's PostGameInfo, so that has to be filled in before
 * this component is created.
 */
#include "board/screens/postgame/postgame_proceed_buttons.h"
#include "app/config/game_config.h"
#include "app/game/current_level.h"
#include "app/game/game_manager.h"
#include "app/game/postgame_proceed_config.h"
#include "app/player/player_state.h"
#include "app/rewards/login_calendar.h"
#include "app/rewards/spirit_chest.h"
#include "core/constants/sfx_names.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "engine/render/text/label.h"
#include "engine/ui/controls.h"
#include "engine/ui/tweens.h"
#include "services/service_manager.h"
#include "services/social/social_events_manager.h"
#include "services/sound_manager.h"
#include "ui/text_fixer.h"
#include "world/story_util.h"

static const Register<PostgameProceedButtons> registered("PostgameProceedButtons");

constexpr Vector2 hidden{0, -70}, shown{0, 40};
constexpr float moveSeconds = 0.4f;

void PostgameProceedButtons::Describe(Fields& fields) {
    ENGINE_FIELDS(rt, ContinueText, LevelNumber, ThornvaleParent, NextLevelParent, ContinueParent, ThornvaleButton,
                  NextLevelButton, ContinueButton, HardModeBtn, SuperHardModeBtn, TaskReadyGlow);
}

void PostgameProceedButtons::OnCreated() {
    constexpr float untilTheyCome = 2.5f;
    if (rt) rt->SetPosition(hidden);
    if (ContinueText) ContinueText->Object().SetLocalScale({0, 0, 1});
    Dress(GetProceedOption());
    CallIn(untilTheyCome, &PostgameProceedButtons::animateIn);
}

// The first rule that applies wins. The early Continue leaves _level and the labels of the next
// level untouched, so those are up to date just when the later rules are reached.
PostgameProceedButtons::ProceedOption PostgameProceedButtons::GetProceedOption() {
    using enum ProceedOption;
    auto& info = GameManager->PostGameInfo;
    auto& config = GameConfig::instance();
    auto& proceed = config.PostgameProceedConfig;
    // Whoever only goes on from level to level comes by the world for the present of the day, and for its goals.
    if (!proceed || !proceed->Offers(info) || CalendarDayReward::IsWaiting()) return Continue;
    _level = info.level + 1;
    CGUtil::SetActive(HardModeBtn, CurrentLevel::IsHardLevel(_level));
    CGUtil::SetActive(SuperHardModeBtn, CurrentLevel::IsSuperHardLevel(_level));
    CGUtil::SetText(LevelNumber, std::to_string(_level));
    // This stands before the check of the highest level, so that a waiting reward leads back even
    // when there is no further level to play.
    if (ServiceManager::SocialEventsManager().IsPendingPostGameRewards() || SpiritChestConfig::IsFirstLevel(_level))
        return MustReturn;
    if (_level > GameConfig::MaxPlayableLevel() || info.level == config.RateAppLevel) return Continue;
    return StoryUtil::IsTaskAffordable() ? ReturnForTask : Both;
}

void PostgameProceedButtons::Dress(ProceedOption option) {
    using enum ProceedOption;
    bool canChoose = option == Both || option == ReturnForTask;
    CGUtil::SetActive(NextLevelParent, canChoose);
    CGUtil::SetActive(ThornvaleParent, canChoose);
    CGUtil::SetActive(ContinueParent, !canChoose);
    CGUtil::SetActive(TaskReadyGlow, option == ReturnForTask);
    // Indexed by the value of ProceedOption, so both orders must stay alike: Both is 1 and takes
    // "tap_task_2", ReturnForTask is 3 and takes "tap_task_1". Continue has no term and keeps the
    // text of the scene, except after main level 1, where it is blanked.
    const char* terms[] = {nullptr, "tap_task_2", "tap_task_3", "tap_task_1"};
    auto& info = GameManager->PostGameInfo;
    if (auto* term = terms[int(option)])
        FixedText(ContinueText, Localizer::Key(term));
    else if (info.level == 1 && info.location == LevelLocation::MAIN)
        CGUtil::SetText(ContinueText, "");
}

void PostgameProceedButtons::animateIn() {
    SoundManager::PlaySFX(SFXNames::POST_GAME_SCREEN_BUTTONS_APPEAR);
    if (rt) engine::MoveAnchored(rt, shown, moveSeconds).With(Ease::OutBack);
    if (ContinueText) engine::Scale(&ContinueText->Object(), 1, moveSeconds).With(Ease::OutBack);
}

void PostgameProceedButtons::AnimateOut() {
    if (!rt) return;
    // Without this, a player who leaves before 2.5 seconds are over would see the panel rise again
    // after it had sunk.
    CancelCalls();
    for (auto& button : {ThornvaleButton, NextLevelButton, ContinueButton})
        if (button) button->SetInteractable(false);
    engine::MoveAnchored(rt, hidden, moveSeconds).With(Ease::InBack);
    if (ContinueText) engine::Scale(&ContinueText->Object(), 0, moveSeconds).With(Ease::InBack);
}
