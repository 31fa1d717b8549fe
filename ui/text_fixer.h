#pragma once
#include "core/engine.h"
#include "engine/render/text/font.h"

namespace engine {
class Label;
class UIRect;
}
class Localize;

// Prepares texts for their labels. Labels draw characters from left to right in one typeface, which is too little for two
// languages: Arabic is joined, turned around and aligned to the right, Thai gets its own typeface and smaller letters where
// it would be cut. All others stay as they are.
//     FixedText(title, Localizer::Key("settings"));
// As a component it stands beside a Localize, and does the same to what that writes.
class TextFixer : public Component {
public:
    using Label = Ref<engine::Label>;

    // Shows the text on the label, and answers what the label then holds. Numbers and times are never turned around.
    static std::string FixText(const std::string& text, const Label& label);
    static std::string FixText(const Label& label);

    // The parts of it.
    static void FixTextBox(const Label& label);
    static void ThaiFix(const Label& label);
    static std::string ArabicFix(std::string text, const Label& label);
    static void ArabicFix(const Label& label);
    static engine::TextAlign ArabicAlignment(engine::TextAlign alignment);

    static bool IsDigitString(std::string_view text);

    // Such as 12:45.
    static bool IsTimerString(std::string_view text);

    void OnEnabled() override;
    void OnDisabled() override;

private:
    void fixLabel();
    Ref<Localize> _loc;
    bool textFixed = false;

    // What the label held after the last time.
    std::string fixedText;
};

// Sets a text of the player's language on a label.
inline void FixedText(const TextFixer::Label& label, const std::string& text) { TextFixer::FixText(text, label); }

// Puts the names of the player and of the baby animal in the place of #PLAYER and #BABY. Where the text has markup, they
// are highlighted; a name itself never counts as markup.
std::string WithNames(std::string text, bool hasMarkup);

// What players have written, for a text with tags: it shows as it stands, and nothing in it counts as a tag.
std::string WithoutTags(std::string_view written);

// Moves the marks of a list to the right side for Arabic, and back for others.
class BulletpointAlign : public Component {
public:
    void Describe(Fields& fields) override;
    void OnUpdate() override;
    std::vector<Ref<engine::UIRect>> BulletPoints;

private:
    std::string PrevLanguage;
    float origBulletPosX = 0, arabicBulletPosX = 0;
};
