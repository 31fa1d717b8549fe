/*
 * Runs the popup that asks for a name. Filter removes refused signs while the player types, and
 * SubmitPressed tests the whole name, then either saves it or shows the warning. Save and
 * ClosePressed both end in Leave, which plays the outro and takes the menu away. One flag decides
 * whether the player's name or the baby's is read and written.
 */
#include "social/friends/name_enter_controller.h"
#include "app/config/config_sections.h"
#include "app/config/game_config.h"
#include "app/player/player_names.h"
#include "core/constants/menus.h"
#include "core/constants/sfx_names.h"
#include "core/text/localizer.h"
#include "core/text/profanity_filter.h"
#include "core/util/objects.h"
#include "core/util/random.h"
#include "engine/animation/animator.h"
#include "engine/base/text.h"
#include "engine/ui/text_field.h"
#include "services/analytics.h"
#include "services/service_manager.h"
#include "services/sound_manager.h"
#include "ui/menu_manager.h"

static const Register<NameEnterController> registered("NameEnterController");

// What can't be written at all, and what a name that came another way may not have.
static constexpr std::string_view neverTyped = "`\"'\\!@#$%^&*()_+|-={}[]:;<>?,./";
// Unlike the list above it has the blanks, which Filter lets through. "Anna Bell" can therefore be
// typed, but is refused on submitting.
static constexpr std::string_view restricted = " \t\r\n\v\f@^%()#!|[]{}:;<>.=";

void NameEnterController::Describe(Fields& fields) {
    ENGINE_FIELDS(MainAnim, NameEnterField, SubmitButton, CloseButton, WarningPanel);
    fields("IsBabyNameEnter", _isBabyNameEnter);
    fields("SubmitPressed", &NameEnterController::SubmitPressed);
    fields("ClosePressed", &NameEnterController::ClosePressed);
}

bool NameEnterController::IsNameSet() const {
    return _isBabyNameEnter ? PlayerState::IsBabyNameSet() : PlayerState::IsPlayersNameSet();
}

void NameEnterController::Init() {
    SoundManager::PlaySFX(SFXNames::POPUP_OPEN);
    // Without a name there is nothing to go back to, so the button is hidden.
    CGUtil::SetActive(CloseButton, IsNameSet());
    if (NameEnterField) NameEnterField->Changed.Register(this, &NameEnterController::Filter);
}
void NameEnterController::OnDestroyed() {
    // The step at the end of the tweens uses this object, so it must not run after it is gone.
    if (WarningPanel) engine::CancelTweens(WarningPanel);
}

void NameEnterController::Filter(const std::string& text) {
    std::string allowed = text;
    // The refused signs are plain ASCII, so erasing single bytes can't cut a longer UTF-8
    // character in two.
    auto refused = std::erase_if(allowed, [](char character) { return neverTyped.find(character) != neverTyped.npos; });
    if (!refused) return;
    // They were typed just before it.
    int caret = NameEnterField->Caret() - int(refused);
    // With "ab!" and the caret at 3, one sign is refused and the caret goes to 2. Should Set
    // report a change again, the second run finds nothing to refuse and stops.
    NameEnterField->Set(allowed);
    NameEnterField->SetCaret(caret);
}

// ---------------------------------------------------------------------- What a name may be

bool NameEnterController::ContainsSurrogates(std::string_view text) {
    // Characters above this limit take two units, a surrogate pair, in UTF-16. U+00E9 passes,
    // U+1F600 doesn't.
    constexpr char32_t lastOfTheBasicPlane = 0xFFFF;
    for (std::size_t position = 0; position < text.size();)
        if (engine::NextCharacter(text, position) > lastOfTheBasicPlane) return true;
    return false;
}
// Those of other scripts.
static bool HasWideBlank(std::string_view text) {
    // These blanks take several bytes in UTF-8, so the text has to be decoded; a search byte by
    // byte, as for the restricted signs, wouldn't do.
    for (std::size_t position = 0; position < text.size();) {
        char32_t c = engine::NextCharacter(text, position);
        if (c == 0x85 || c == 0xA0 || c == 0x1680 || (c >= 0x2000 && c <= 0x200A) || c == 0x2028 || c == 0x2029 ||
            c == 0x202F || c == 0x205F || c == 0x3000)
            return true;
    }
    return false;
}
bool NameEnterController::IsValidName(std::string_view text) {
    return text.find_first_of(restricted) == text.npos && !HasWideBlank(text) &&
           !ProfanityFilter::ContainsProfanity(text) && !ContainsSurrogates(text);
}

void NameEnterController::ShowWarning() {
    constexpr float growing = 0.4f, shown = 3, shrinking = 0.2f;
    if (!WarningPanel) return;
    // A second refusal may come while the panel still moves. The old tweens would otherwise hide
    // it too early.
    engine::CancelTweens(WarningPanel);
    WarningPanel->SetActive(true);
    WarningPanel->SetLocalScale(0);
    engine::Scale(WarningPanel, 1, growing).With(Ease::OutBack);
    // Grown at 0.4, it stays until 3.4 and is gone at 3.6, counted from the call.
    engine::Scale(WarningPanel, 0, shrinking).Delay(growing + shown).With(Ease::InBack).Then(WarningPanel, [this] {
        WarningPanel->SetActive(false);
    });
}

// ---------------------------------------------------------------------- Buttons

void NameEnterController::SubmitPressed() {
    if (!NameEnterField) return;
    auto& analytics = ServiceManager::Analytics();
    std::string name(engine::Trimmed(NameEnterField->Text()));
    auto& config = GameConfig::instance();
    // Whoever writes nothing keeps the name that is there.
    if (name.empty() && IsNameSet()) return ClosePressed();
    // A name that fails the test falls through to the warning below. An empty one gets there too,
    // unless the mode hands out random names.
    if (!name.empty()) {
        analytics.AppPopupClicked(Object().Name(), "true");
        if (IsValidName(name)) return Save(name);
    } else if (config.Mode->RandomName) {
        analytics.AppPopupClicked(GameConst::Menu_NameEnterMenu, "false");
        if (!config.RandomNameKeys.empty()) {
            pregen = Localizer::Key(CGUtil::PickRandom(config.RandomNameKeys));
            NameEnterField->Set(pregen);
        }
        return Save(pregen);
    }
    NameEnterField->Set("");
    ShowWarning();
}

void NameEnterController::Save(const std::string& name) {
    // A warning from an earlier try may still be up.
    CGUtil::SetActive(WarningPanel, false);
    SoundManager::PlaySFX(SFXNames::POPUP_CLOSE);
    if (_isBabyNameEnter)
        PlayerState::SetBabyName(name);
    else
        PlayerState::SetPlayerName(name);
    // The new name is stored before this message, so the settings can read it when they get it.
    if (auto settings = MenuManager->GetMenu(GameConst::Menu_SettingsMenu)) settings->Send("LoadNewName");
    Leave();
}

void NameEnterController::ClosePressed() {
    // Switched off at once, so it can't be pressed again during the outro.
    CGUtil::SetActive(CloseButton, false);
    SoundManager::PlaySFX(SFXNames::POPUP_CLOSE);
    Leave();
}

void NameEnterController::Leave() {
    if (MainAnim) MainAnim->Play("Outro");
    MenuManager->PopMenu(&Object(), 0.25f);
}
