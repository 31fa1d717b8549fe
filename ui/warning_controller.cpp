/*
 * Fills a message popup and passes the player's choice back to whoever asked. Show keeps both
 * callbacks, writes the texts and lets UpdateButtons choose the labels, the layout with one or two
 * buttons and what the back key presses. A pressed button closes the popup through ClosePanel and
 * then runs its callback. Meanwhile _topBarShowing holds the balances that were visible, so that
 * closing can bring them back.
 */
#include "ui/warning_controller.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "engine/animation/animator.h"
#include "engine/render/text/label.h"
#include "engine/ui/control.h"
#include "services/sound_manager.h"
#include "ui/menu_manager.h"
#include "ui/physical_back_button.h"
#include "ui/resources_hud.h"
#include "ui/text_fixer.h"

static const Register<WarningController> registered("WarningController");

void WarningController::Describe(Fields& fields) {
    ENGINE_FIELDS(MainAnim, TitleLabel, MessageLabel, SingleButtonObject, DualButtonsObject, CloseButton, Single1Label,
                  Dual1Label, Dual2Label);
    fields("AcceptButtonPressed", &WarningController::AcceptButtonPressed);
    // A single okay button counts as accepting, so its callback is the one given as accept.
    fields("OkayButtonPressed", &WarningController::AcceptButtonPressed);
    fields("DeclineButtonPressed", &WarningController::DeclineButtonPressed);
    fields("ClosePanel", &WarningController::ClosePanel);
}

void WarningController::Show(const std::string& title, const std::string& message, ButtonCategories buttons,
                             Callback accept, Callback decline) {
    // The screen below may still be choosing which balances it wants.
    constexpr float untilItRests = 0.25f;
    auto remember = [this] { _topBarShowing = ResourcesHUD::GetActiveTypes(); };
    // Remembered at once as well, for a popup that closes before the quarter second is over.
    remember();
    After(untilItRests, remember);
    SoundManager::PlaySFX("popup_open");
    _acceptCallback = std::move(accept);
    _declineCallback = std::move(decline);
    FixedText(TitleLabel, title);
    FixedText(MessageLabel, message);
    // Without a title the popup is lower.
    if (TitleLabel) TitleLabel->Object().SetActive(!title.empty());
    UpdateButtons(buttons);
}

namespace {
// What the buttons say. With a second label there are two of them.
struct ButtonLayout {
    const char *first, *second;

    // What the device's back key presses. In a question that is the button that changes nothing.
    enum { First, Second, Cross, Nothing } back = First;
};
// Doesn't check the label. UpdateButtons makes sure of all three before it comes here.
Ref<engine::Button> ButtonOf(const Ref<engine::Label>& label) { return label->Object().FindAbove<engine::Button>(); }
// Indexed by the value of ButtonCategories, so the rows must keep the order of that enum.
// KickCancel is 5 and finds "kick" and "cancel", with the back key on the second. A new category
// needs its row at the same place.
constexpr ButtonLayout layouts[] = {
    {"button_okay", nullptr},
    {"redeem", nullptr},
    {"accept", nullptr},
    {"confirm", nullptr},
    {"accept", "decline", ButtonLayout::Second},
    {"kick", "cancel", ButtonLayout::Second},
    {"confirm", "cancel", ButtonLayout::Second},
    {"report", "cancel", ButtonLayout::Second},
    {"out_of_moves_continue", "quit_game_button"},
    {"out_of_moves_continue", nullptr, ButtonLayout::Cross},
    {"support", nullptr, ButtonLayout::Cross},
    {"try_again", "reset_game", ButtonLayout::Nothing},
};
}

void WarningController::UpdateButtons(ButtonCategories buttons) {
    if (!Single1Label || !Dual1Label || !Dual2Label || !SingleButtonObject || !DualButtonsObject) return;
    // A value outside of the table leaves the buttons as they were.
    if (int(buttons) < 0 || int(buttons) >= int(std::size(layouts)))
        return Log::Warning(this, "Could not update Warning message button labels.");
    auto& layout = layouts[int(buttons)];
    bool isDual = layout.second;
    SingleButtonObject->SetActive(!isDual);
    DualButtonsObject->SetActive(isDual);
    if (isDual) {
        FixedText(Dual1Label, Localizer::Key(layout.first));
        FixedText(Dual2Label, Localizer::Key(layout.second));
    } else {
        FixedText(Single1Label, Localizer::Key(layout.first));
    }
    // With the other layouts the cross stays as it was.
    if (layout.back == ButtonLayout::Cross) CGUtil::SetActive(CloseButton, true);
    auto key = Object().Find<PhysicalBackButton>();
    if (!key) return;
    switch (layout.back) {
    // For ContinueQuit, which has two buttons and names no back key, this is the first of the two,
    // the one that continues.
    case ButtonLayout::First: key->ThisCloseButton = ButtonOf(isDual ? Dual1Label : Single1Label); break;
    case ButtonLayout::Second: key->ThisCloseButton = ButtonOf(Dual2Label); break;
    case ButtonLayout::Cross: key->ThisCloseButton = CloseButton ? CloseButton->Find<engine::Button>() : nullptr; break;
    // Emptied on purpose, or the key would keep the button it was given before.
    case ButtonLayout::Nothing: key->ThisCloseButton = nullptr; break;
    }
}

void WarningController::AcceptButtonPressed() {
    // Copied, because the callback may call Show again, which assigns the member. Without the copy
    // the function would be replaced while it runs.
    auto callback = _acceptCallback;
    ClosePanel();
    if (callback) callback();
}
void WarningController::DeclineButtonPressed() {
    auto callback = _declineCallback;
    ClosePanel();
    if (callback) callback();
}
// Called by itself it runs neither callback, so the one who asked hears nothing.
void WarningController::ClosePanel() {
    // What lies below may show others by now, or a story have begun there.
    bool areGone = ResourcesHUD::GetActiveTypes().empty() && GameManager->HUDState() != HUDState::NONE;
    // Brought back only where no balances show and the HUD isn't switched off, so the choice of
    // the screen below wins.
    if (areGone) ResourcesHUD::ShowTypes(_topBarShowing);
    SoundManager::PlaySFX("popup_close");
    if (MainAnim) MainAnim->Play("Outro");
    MenuManager->PopMenu(&Object(), 0.25f);
}
