#pragma once
#include "core/constants/item_kinds.h"
#include "core/engine.h"
#include <functional>
#include <vector>

namespace engine {
class Animator;
class Label;
}

// The message box of the game: a title, a message and one or two buttons. Whoever wants one asks
// MenuManager->ShowWarning.
class WarningController : public Component {
public:
    ENGINE_INNER_ENUM(ButtonCategories, Okay, Redeem, Accept, Confirm, AcceptDecline, KickCancel, ConfirmCancel,
                      ReportCancel, ContinueQuit, PlayNextLevel, HelpClose, TryOrReset)
    using Callback = std::function<void()>;

    void Describe(Fields& fields) override;

    // Takes the place of a message that is still open, with its callbacks.
    void Show(const std::string& title, const std::string& message, ButtonCategories buttons, Callback accept,
              Callback decline);

    // The popup closes first, so that a callback may open the next one.
    void AcceptButtonPressed();
    void DeclineButtonPressed();
    void ClosePanel();

    Ref<engine::Animator> MainAnim;
    Ref<engine::Label> TitleLabel, MessageLabel;
    Ref<SceneObject> SingleButtonObject, DualButtonsObject, CloseButton;
    Ref<engine::Label> Single1Label, Dual1Label, Dual2Label;

private:
    void UpdateButtons(ButtonCategories buttons);
    Callback _acceptCallback, _declineCallback;

    // The player's balances that show when it closes.
    std::vector<ResourceType> _topBarShowing;
};
