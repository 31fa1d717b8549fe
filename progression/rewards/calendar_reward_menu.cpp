/*
 * Shows the seven days of the login calendar and hands out today's reward. OnStart finds out
 * whether it was already taken, and refresh uses that to lay out the tiles and remember today's
 * one. Collect gives the reward, plays that tile's animation and closes the menu once it has had
 * time to run. _rewardClaimed ties these together, and OnUpdate reads it to show the timer.
 */
#include "app/config/game_config.h"
#include "app/rewards/login_calendar.h"
#include "core/constants/menus.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "engine/animation/animator.h"
#include "engine/render/text/label.h"
#include "engine/ui/canvas.h"
#include "engine/ui/tweens.h"
#include "progression/rewards/calendar_reward_item.h"
#include "services/device_manager.h"
#include "services/sound_manager.h"
#include "ui/camera_manager.h"
#include "ui/menu_manager.h"
#include "ui/text_fixer.h"

namespace {

// The week of presents. Today's can be taken; then the screen closes by itself.
class CalendarRewardMenu : public Component {
public:
    void Describe(Fields& fields) override {
        ENGINE_FIELDS(Canvas, MainAnim, CollectButton, ScalePanel, DayItems, DescText, TimerText, Timer);
        fields("Collect", &CalendarRewardMenu::Collect);
    }
    void OnCreated() override {
        if (Canvas) Canvas->Viewer = CameraManager->GetUICamera();
        if (ScalePanel && DeviceManager::IsSquareScreenRatio()) ScalePanel->SetLocalScale(1);
    }
    void OnStart() override {
        // The step that opens it has drawn the present. Another one would be drawn unseen, and rest all the same.
        _rewardClaimed = CalendarDayReward::TimeUntilReward() > 0;
        SoundManager::PlaySFX("popup_open");
        // Needs _rewardClaimed from above: with it set, no tile becomes today's.
        refresh();
        FixedText(DescText, Localizer::Key("tap_returnAnotherTime"));
        CGUtil::SetActive(DescText, _rewardClaimed);
        CGUtil::SetActive(CollectButton, !_rewardClaimed);
    }
    void OnUpdate() override {
        CGUtil::SetActive(Timer, _rewardClaimed);
        CGUtil::SetText(TimerText, CalendarDayReward::ParsedTimeUntilReward());
    }

    void Collect() {
        // Only the first press counts. The flag is never cleared, so a second press can neither
        // ask for the reward again nor set another Close going.
        if (std::exchange(_collectPressed, true)) return;
        float closing = 0;
        // If the reward is already taken or GiveRewards returns false, closing stays 0 and no tile
        // is animated.
        if (!_rewardClaimed && CalendarDayReward::GiveRewards()) {
            _rewardClaimed = true;
            // The time until the next present takes the place of the button.
            engine::FadeOut(CollectButton, 0.2f);
            engine::FadeIn(Timer, 0.2f);
            if (_currentDay) _currentDay->PlayCollectionAnim();
            closing = _currentDay && _currentDay->isDay7() ? 4.5f : 3.5f;
        }
        engine::After(&Object(), closing, [this] { Close(); });
    }

    Ref<engine::Canvas> Canvas;
    Ref<engine::Animator> MainAnim;
    Ref<SceneObject> CollectButton, ScalePanel;
    std::vector<Ref<CalendarRewardItem>> DayItems;
    Ref<engine::Label> DescText;

    // When the next present comes, once today's is taken.
    Ref<engine::Label> TimerText;
    Ref<SceneObject> Timer;

private:
    void refresh() {
        constexpr std::size_t days = 7;
        auto& config = GameConfig::instance().CalendarConfig;
        // Unless tiles and configured days both number exactly seven, no tile is set up and
        // _currentDay stays empty, which Collect allows for.
        if (DayItems.size() != days || !config || config->Days.size() != days) return;
        int next = CalendarDayReward::GetNumDays();
        for (int i = 0; i < int(days); i++) {
            auto& tile = DayItems[std::size_t(i)];
            if (!tile) continue;
            // With next at 3, i = 0 and 1 are unlocked, since 1 and 2 are below 3, and i = 2 is
            // today's unless it is claimed. Later ones stay closed.
            bool isToday = i == next - 1 && !_rewardClaimed;
            // A copy, so that replacing its rewards leaves the shared config as it was.
            auto day = config->Days[std::size_t(i)];
            day.Rewards = {CalendarDayReward::GetRewardForDay(i + 1)};
            tile->Init(day, i, i + 1 < next, isToday);
            if (isToday) _currentDay = tile;
        }
    }
    void Close() {
        SoundManager::PlaySFX("popup_close");
        if (MainAnim) MainAnim->Play("Outro");
        MenuManager->PopMenu(GameConst::Menu_CalendarMenu, 0.25f);
    }

    Ref<CalendarRewardItem> _currentDay;
    bool _rewardClaimed = false, _collectPressed = false;
};
const Register<CalendarRewardMenu> registered("CalendarRewardMenu");
}
