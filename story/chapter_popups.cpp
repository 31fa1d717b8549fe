/*
 * Runs two menus that close themselves: the banner for a new chapter and the bar with the player's
 * progress in it. The banner works with two timers, one that allows a tap and one that removes it,
 * and both ways out go through Remove. The bar is a chain of tweens in which the end of one starts
 * the next, and the last pops the menu.
 */
#include "app/config/world/story_graph.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "engine/animation/animator.h"
#include "engine/render/text/label.h"
#include "engine/render/tweens.h"
#include "engine/ui/tweens.h"
#include "services/sound_manager.h"
#include "story/chapter_banner_menu.h"
#include "story/chapter_progress_bar.h"
#include "ui/base_meter.h"
#include "ui/menu_manager.h"
#include "ui/text_fixer.h"
#include "ui/world_buttons.h"
#include "world/story_util.h"

static const Register<ChapterBannerMenu> banner("ChapterBannerMenu");
static const Register<ChapterProgressBar> progressBar("ChapterProgressBar");

static std::string ChapterNumber(int chapter) { return Localizer::Key("chapter_num", {std::to_string(chapter)}); }

// ---------------------------------------------------------------------- A chapter begins

void ChapterBannerMenu::Describe(Fields& fields) {
    ENGINE_FIELDS(TitleText, SubTitleText);
    fields("Tapped", &ChapterBannerMenu::Tapped);
}

void ChapterBannerMenu::Init(const ChapterNode* chapter) {
    constexpr float readable = 2, shown = 2.5f;
    After(readable, [this] { _enableTap = true; });
    CallIn(shown, &ChapterBannerMenu::Remove);
    if (!chapter) return;
    // They come back with the other buttons, which stories hide.
    if (auto hud = WorldButtons::instance()) hud->ShowEventBadges(false);
    CGUtil::SetText(TitleText, ChapterNumber(chapter->Chapter));
    FixedText(SubTitleText, Localizer::Key(chapter->LocKey));
    SoundManager::PlaySFX("new_chapter_title_appear");
}

void ChapterBannerMenu::Tapped() {
    if (_dismissed || !_enableTap) return;
    // Otherwise the timer would call Remove again while the banner fades, and pop it a second
    // time.
    CancelCalls(&ChapterBannerMenu::Remove);
    Remove();
}
void ChapterBannerMenu::Remove() {
    constexpr float fading = 2.5f;
    _dismissed = true;
    if (auto animator = Object().Find<engine::Animator>()) animator->Play("Outro");
    MenuManager->PopMenu(&Object(), fading);
}

// ---------------------------------------------------------------------- How far it is

void ChapterProgressBar::Describe(Fields& fields) { ENGINE_FIELDS(Meter, TaskText, Body); }

// Without a task, a chapter or a body the menu is popped at once, since no tween would run to do
// it later.
void ChapterProgressBar::Init(int chapterNum) {
    constexpr float comes = 1, stays = 1.5f, goes = 0.5f, fading = 0.2f;
    static constexpr Vector2 below{0, -110}, place{0, 34};
    auto* chapter = StoryUtil::GetChapterNode(chapterNum);
    if (!StoryUtil::GetCurrentTask() || !chapter || !Body) {
        MenuManager->PopMenu(&Object());
        return;
    }
    Body->SetPosition(below);
    CGUtil::SetText(TaskText, ChapterNumber(chapterNum) + ": " + Localizer::Key(chapter->LocKey));
    if (Meter) Meter->SetFill(0);
    engine::MoveAnchored(Body, place, comes).With(Ease::OutQuart).Then(this, [this] {
        if (Meter) Meter->AnimateFill(StoryUtil::GetChapterProgress());
        if (TaskText) engine::Fade(TaskText, 0, fading).Delay(1);
        // Counted from the arrival: the text fades from 1 to 1.2 seconds, the bar leaves at 1.5
        // and is popped at 2.
        engine::MoveAnchored(Body, below, goes).Delay(stays).With(Ease::OutQuart).Then(this, [this] {
            MenuManager->PopMenu(&Object());
        });
    });
}
