/*
 * Prepares a text for its label by language and stands in for names. FixText is the way in: it
 * shapes the text for Arabic, writes it to the label and then lets FixTextBox adjust typeface,
 * size and alignment. A TextFixer component runs the same path whenever the Localize beside it
 * reports a new text, and remembers the last result so that an unchanged text costs no second
 * layout. BulletpointAlign works on its own and moves list marks when the language changes.
 */
#include "ui/text_fixer.h"
#include "app/player/player_names.h"
#include "core/constants/languages.h"
#include "core/constants/story_words.h"
#include "core/log/log.h"
#include "core/text/localize.h"
#include "core/text/localizer.h"
#include "core/text/script_localization.h"
#include "core/util/text.h"
#include "engine/base/text.h"
#include "engine/render/text/label.h"
#include "engine/ui/ui_rect.h"
#include "ui/text/arabic_text.h"
#include "ui/typing_text.h"

static const Register<TextFixer> textFixer("TextFixer");
static const Register<BulletpointAlign> bulletpointAlign("BulletpointAlign");

// Loaded once for the run.
static constinit Global<std::shared_ptr<engine::Font>> _garuda;

static bool Speaks(std::string_view language) { return ScriptLocalization::CurrentLanguage() == language; }

// ---------------------------------------------------------------------- Names

std::string WithNames(std::string text, bool hasMarkup) {
    // Cleans a name before it replaces its word, since a mark inside it would end the highlight
    // too early or open another. With markup, a player called "A*n<a" appears as "@Ana@"; without
    // markup only the "<" goes.
    auto insert = [&](std::string_view word, std::string name) {
        // Labels read tags in any text.
        std::erase_if(name, [&](char letter) {
            return letter == '<' || (hasMarkup && (letter == '@' || letter == '*' || letter == '^'));
        });
        text = CGUtil::ReplaceAll(std::move(text), word, hasMarkup ? "@" + name + "@" : name);
    };
    insert(GameConst::PLAYER_REPLACE, PlayerState::GetPlayerName());
    insert(GameConst::BABY_REPLACE, PlayerState::GetBabyName());
    return text;
}

// A tag may not hold another one.
std::string WithoutTags(std::string_view written) { return CGUtil::ReplaceAll(std::string(written), "<", "<<b></b>"); }

// ---------------------------------------------------------------------- Numbers

bool TextFixer::IsDigitString(std::string_view text) {
    // The number has to fit an int as well: "42" passes, while "3000000000" is treated as ordinary
    // text.
    auto number = engine::ToInteger(engine::Trimmed(text));
    return number && std::in_range<int>(*number);
}
bool TextFixer::IsTimerString(std::string_view text) {
    // A plain number is no time. With the colons taken out, the rest has to be one number: "12:45"
    // is tested as "1245".
    if (text.find(':') == text.npos) return false;
    std::string digits(text);
    std::erase(digits, ':');
    return IsDigitString(digits);
}

// ---------------------------------------------------------------------- Any text

std::string TextFixer::FixText(const std::string& text, const Label& label) {
    // Without a label there is nothing to shape for, so the text comes back as it was given.
    if (!label) return text;
    auto fixer = label->Object().Find<TextFixer>();
    std::string fixed = ArabicFix(text, label);
    // Skips the work only if the label still holds the remembered text. Had other code written to
    // the label since, the comparison with its present text fails and it is set again.
    if (fixer && fixer->textFixed && fixer->fixedText == fixed && label->Text() == fixed) return fixed;
    // The test uses the text as given, because shaping may already have changed the order of its
    // characters. Such texts also keep the label's typeface and alignment.
    if (IsDigitString(text) || IsTimerString(text)) {
        label->SetText(text);
    } else {
        label->SetText(fixed);
        FixTextBox(label);
    }
    if (fixer) {
        fixer->textFixed = true;
        fixer->fixedText = label->Text();
    }
    return label->Text();
}
std::string TextFixer::FixText(const Label& label) { return label ? FixText(label->Text(), label) : ""; }

void TextFixer::FixTextBox(const Label& label) {
    ThaiFix(label);
    ArabicFix(label);
}

// ---------------------------------------------------------------------- Thai

void TextFixer::ThaiFix(const Label& label) {
    if (!label || !Speaks(GameConst::LANGUAGE_THAI)) return;
    // The typeface is loaded when the first Thai label needs it and is kept for those that follow.
    if (!*_garuda) *_garuda = engine::Resources->Load<engine::Font>("Fonts/Garuda");
    label->SetFont(*_garuda);
    auto& style = label->Style();
    float height = label->TextBox().height;
    // Measured only after the typeface was changed, since that changes the height. Labels that
    // don't cut their text keep their size.
    if (!style.cut || label->PreferredSize().y <= height) return;
    while (style.size > 1 && label->PreferredSize().y > height) style.size = std::max(style.size - 1, 1.f);
    // Once the size fits or has reached 1, cutting is turned off, so that the label drops nothing
    // of what remains.
    style.cut = false;
}

// ---------------------------------------------------------------------- Arabic

engine::TextAlign TextFixer::ArabicAlignment(engine::TextAlign alignment) {
    // Only left turns into right. Centred and right-aligned labels stay, so applying this again to
    // the same label changes nothing.
    return alignment == engine::TextAlign::Left ? engine::TextAlign::Right : alignment;
}
void TextFixer::ArabicFix(const Label& label) {
    if (label && Speaks(GameConst::LANGUAGE_ARABIC)) label->Style().align = ArabicAlignment(label->Style().align);
}

std::string TextFixer::ArabicFix(std::string text, const Label& label) {
    // For other languages the text returns untouched, with the words for the names still in it.
    if (!label || !Speaks(GameConst::LANGUAGE_ARABIC)) return text;
    // The names come first, since they may be Arabic themselves.
    text = ShapeArabic(WithNames(std::move(text), true));
    float width = label->TextBox().width;
    // The line breaks are set here because the text is already turned around: a label breaking it
    // by itself would put the end of the sentence on the first line.
    if (!label->Style().wrap || width <= 0) return text;
    return WrapFromTheRight(text, width, [&](const std::string& line) { return label->PreferredSize(line).x; });
}

// ---------------------------------------------------------------------- Beside a Localize

void TextFixer::OnEnabled() {
    // Forgets the last result, so that the label is prepared anew each time the component is
    // enabled.
    textFixed = false;
    fixedText.clear();
    _loc = Object().Find<Localize>();
    if (!_loc) return;
    _loc->Localized.Register(this, &TextFixer::fixLabel);
    // The Localize may have written its text before this was registered, so the label is fixed
    // once right away.
    fixLabel();
}
void TextFixer::OnDisabled() {
    if (_loc) _loc->Localized.UnRegister(this, &TextFixer::fixLabel);
}
void TextFixer::fixLabel() {
    // Texts that are typed see to it themselves.
    if (!_loc->Enabled() || _loc->Term == "-" || Object().Find<TypingText>()) return;
    // The text is fetched anew by its key instead of from the label, whose Arabic would already be
    // turned around.
    FixText(Localizer::Key(_loc->Term), Object().Find<engine::Label>());
}

// ---------------------------------------------------------------------- Lists

void BulletpointAlign::Describe(Fields& fields) { ENGINE_FIELDS(BulletPoints); }

void BulletpointAlign::OnUpdate() {
    auto language = ScriptLocalization::CurrentLanguage();
    if (BulletPoints.empty() || !BulletPoints[0] || language == PrevLanguage) return;
    // Runs before any mark is moved, as the place for Arabic is mirrored from the original one: in
    // a parent 400 wide, a mark at 30 goes to 370. Without a parent PrevLanguage stays empty, and
    // the next update tries again.
    if (PrevLanguage.empty()) {
        auto parent = BulletPoints[0]->ParentRect();
        if (!parent) return Log::Error(this, "Bullet point has no parent with a rect.");
        origBulletPosX = BulletPoints[0]->Position().x;
        arabicBulletPosX = parent->Size().x - origBulletPosX;
    }
    // All marks share the x of the first one and keep their own y.
    float x = language == GameConst::LANGUAGE_ARABIC ? arabicBulletPosX : origBulletPosX;
    for (auto& bullet : BulletPoints)
        if (bullet) bullet->SetPosition({x, bullet->Position().y});
    PrevLanguage = language;
}
