#pragma once
#include "ui/base_menu_controller.h"
#include <set>

struct Mail;
enum class MailDisplayOption : int;
namespace engine {
class Button;
class UIRect;
}

// The player's letters, a row for each. What was answered stays in the list until it closes.
class MessagePanelController : public BaseMenuController {
public:
    void Describe(Fields& fields) override;
    void OnEnabled() override;
    void OnUpdate() override;
    void OnDisabled() override;
    void AcceptAllButtonPressed();
    void SendAllButtonPressed();

    Ref<engine::UIRect> ScrollView;

    // The list, and what shows in place of an empty one.
    Ref<SceneObject> SignedInPanel, SignedOutPanel, ConnectLayout, NoMessagesLayout;

    std::shared_ptr<Template> MessagePrefab;

    // For players with a social network, and for others.
    Ref<SceneObject> ConnectedSend, StandardSend;

    Ref<engine::Button> SendAllButton, AcceptAllButton;

private:
    // A letter in the list, and the number of its row, which is there only while it is in sight.
    struct Letter {
        std::shared_ptr<Mail> mail;
        int row;
    };
    void Refresh();
    void ChooseLayout(bool isEmpty);
    void LoadMessages();
    void AddRows();
    void initSendButtons();
    void OnAnyMailAccepted(ResponseCode code);
    void Drop(const Letter& letter);
    std::vector<std::string> IdsWith(MailDisplayOption option) const;

    int _messageHeight = 60;
    std::vector<Letter> _letters;

    // The letters whose rows have been in view.
    std::set<std::string> _seen;

    // Counts the refreshes. An answer to an older one comes too late.
    int _refresh = 0;

    bool _updateAcceptedOnClose = false;
};
