/*
 * Shows one localised text over a full-screen background and closes its own menu afterwards.
 * OnCreated makes both transparent, Init fades in the background and then the text, and CloseLater
 * waits, fades them out in the opposite order and pops the menu. Init may be called again while a
 * text is showing, because it first stops the old routine and the running fades.
 */
#include "story/full_screen_text.h"
#include "core/text/localizer.h"
#include "engine/render/text/label.h"
#include "engine/ui/tweens.h"
#include "ui/menu_manager.h"
#include "ui/text_fixer.h"

static const Register<FullScreenText> registered("FullScreenText");

void FullScreenText::Describe(Fields& fields) {
    ENGINE_FIELDS(Text, TextFadeDuration, Background, BackgroundFadeDuration);
}

void FullScreenText::OnCreated() {
    if (!Text || !Background) return;
    // The colours are those of the template.
    auto hide = [](auto& drawn) {
        auto tint = drawn->Tint();
        tint.a = 0;
        drawn->SetTint(tint);
    };
    hide(Text);
    hide(Background);
}

void FullScreenText::Init(std::string_view locKey, float duration) {
    if (!Text || !Background) {
        MenuManager->PopMenu(&Object());
        return;
    }
    // Another text may have been shown just now, and begun to go.
    StopRoutines();
    engine::CancelTweens(&Text->Object());
    engine::CancelTweens(&Background->Object());
    FixedText(Text, Localizer::Key(locKey));
    engine::Fade(Background, 1, BackgroundFadeDuration);
    engine::Fade(Text, 1, TextFadeDuration).Delay(BackgroundFadeDuration);
    Start(&FullScreenText::CloseLater, std::max(duration, 0.f));
}

Routine FullScreenText::CloseLater(float duration) {
    // With a background fade of 1 second, a text fade of 0.5 and a duration of 3, the way out
    // begins after 4.5 seconds, so the text stands in full for 3.
    float fades = TextFadeDuration + BackgroundFadeDuration;
    co_await engine::Seconds(duration + fades);
    engine::Fade(Text, 0, TextFadeDuration);
    engine::Fade(Background, 0, BackgroundFadeDuration).Delay(TextFadeDuration);
    co_await engine::Seconds(fades);
    MenuManager->PopMenu(&Object());
}
