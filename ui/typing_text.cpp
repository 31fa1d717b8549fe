/*
 * Types text onto a label bit by bit, for two users that share the loop in RevealText. Init or
 * OnStart starts a routine that waits a moment, builds a TypedText and hands it to that loop,
 * which writes the present state of the text once a frame. The flag _skipped is how SkipToEnd
 * stops the loop from outside. Silence ends the typing sound on every way out: at the end, on a
 * skip and on destruction.
 */
#include "ui/typing_text.h"
#include "core/constants/languages.h"
#include "core/constants/sfx_names.h"
#include "core/constants/story_words.h"
#include "core/text/script_localization.h"
#include "core/util/objects.h"
#include "engine/render/text/label.h"
#include "engine/ui/ui_rect.h"
#include "services/sound_manager.h"
#include "ui/blink_object.h"
#include "ui/text_fixer.h"

static const Register<ZkTypingText> zkTypingText("ZkTypingText");
static const Register<AutoTypingText> autoTypingText("AutoTypingText");

Routine TypingText::RevealText(TypedText text, float interval) {
    SoundManager::PlaySFX(SFXNames::NOTIFICATION_TYPING, 0, &Object(), true);
    // SkipToEnd sets _skipped and writes the whole text itself. The flag is checked before the
    // next write, so a partial text doesn't replace the whole one.
    while (TextLabel && !_skipped && !text.IsComplete()) {
        text.Advance(engine::Time->GameTime(), interval);
        TextLabel->SetText(text.Now());
        co_await engine::NextFrame();
    }
    Silence();
}

void TypingText::Silence() {
    SoundManager::StopSFX(SFXNames::NOTIFICATION_TYPING);
    engine::CancelTweens(&Object());
}

// ---------------------------------------------------------------------- ZkTypingText

void ZkTypingText::Describe(Fields& fields) {
    TypingText::Describe(fields);
    ENGINE_FIELDS(LetterSpeed);
}

void ZkTypingText::Init(std::string text) {
    // A routine that still types is stopped first, or two of them would write on the same label.
    StopAndClear();
    _origText = std::move(text);
    ReferencesPlayer = _origText.find(GameConst::PLAYER_REPLACE) != std::string::npos;
    Start(&ZkTypingText::init);
}

Routine ZkTypingText::init() {
    co_await engine::Seconds(0.25f);
    if (!TextLabel) co_return;
    TypedText text(WithNames(_origText, true), TextLabel->Style().tags);
    // Speed becomes seconds per letter: 200 gives 1 / 200 = 0.005. Zero or less counts as 1, which
    // avoids a division by zero.
    co_await RevealText(std::move(text), 1 / std::max(LetterSpeed, 1.f));
    // Also comes when the label vanished during typing, but not after StopAndClear, which stops
    // this routine.
    TypingComplete.Invoke();
}

void ZkTypingText::StopAndClear() {
    StopRoutines();
    Silence();
    CGUtil::SetText(TextLabel, "");
}

// ---------------------------------------------------------------------- AutoTypingText

void AutoTypingText::Describe(Fields& fields) {
    TypingText::Describe(fields);
    ENGINE_FIELDS(TextPanel, ContinueObject, LetterDelay, SkipTyping, IsAutoCompleting, AutoCompleteEventDelay,
                  AutoAdjustPanelHeight);
    fields("SkipToEnd", &AutoTypingText::SkipToEnd);
}

void AutoTypingText::OnStart() {
    // The text has to be taken before the label is cleared, as it is given nowhere else.
    if (TextLabel) _origText = TextLabel->Text();
    CGUtil::SetText(TextLabel, "");
    Start(&AutoTypingText::init);
}

Routine AutoTypingText::init() {
    co_await engine::Seconds(0.5f);
    if (!TextLabel || !TextPanel) co_return;
    // A skip during the half second above has already written the whole text, so there is nothing
    // left to prepare or type.
    if (!_skipped) Prepare();
    // Comes after Prepare, because SkipToEnd doesn't fit the panel to the text.
    if (SkipTyping) SkipToEnd();
    if (!_skipped) {
        TypedText text(_origText, TextLabel->Style().tags);
        co_await RevealText(std::move(text), std::max(LetterDelay, 0.0001f));
    }
    Finish();
    if (!IsAutoCompleting) co_return;
    co_await engine::Seconds(AutoCompleteEventDelay);
    AutoCompleteEvent.Invoke();
}

// The text as it will be typed, and room for it.
void AutoTypingText::Prepare() {
    constexpr float _startingHeightOffset = 40, lowest = 80, highest = 105;
    IsDone = false;
    _origText = WithNames(_origText, true);
    // The label gets the whole text first, so that its preferred size below is that of the
    // finished text.
    TextLabel->SetText(TypedText::strippedString(TypedText(_origText, TextLabel->Style().tags).getFinalString()));
    if (AutoAdjustPanelHeight) {
        float height = TextLabel->PreferredSize().y + _startingHeightOffset;
        // A text 50 high gives 50 + 40 = 90. One of 20 gives 60 and is raised to 80, one of 100
        // gives 140 and is held at 105.
        TextPanel->SetSize({TextPanel->Size().x, std::clamp(height, lowest, highest)});
    }
    auto rect = TextLabel->Object().Find<engine::UIRect>();
    if (rect && ScriptLocalization::CurrentLanguage() == GameConst::LANGUAGE_ARABIC)
        rect->SetOffsetMax({-40, rect->OffsetMin().y});
    std::ranges::replace(_origText, ':', ',');
    // The result stays in _origText, which both the typing and a later SkipToEnd read.
    _origText = TextFixer::FixText(_origText, TextLabel);
    showContinueObject(false);
}

void AutoTypingText::SkipToEnd() {
    _skipped = true;
    IsDone = true;
    Silence();
    showContinueObject(true);
    if (TextLabel && TextPanel)
        TextLabel->SetText(TypedText(WithNames(_origText, true), TextLabel->Style().tags).getFinalString());
}

void AutoTypingText::Finish() {
    IsDone = true;
    Silence();
    showContinueObject(true);
}

void AutoTypingText::showContinueObject(bool show) {
    if (!ContinueObject) return;
    auto blink = ContinueObject->Find<BlinkObject>();
    // Without a BlinkObject the object is simply switched on or off.
    if (!blink) return ContinueObject->SetActive(show);
    if (show)
        blink->StartBlink();
    else
        blink->StopBlink();
}
