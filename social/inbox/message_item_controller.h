#pragma once
#include "core/engine.h"
#include <optional>

class ProfilePicture;
struct ClanModel;
struct Mail;
enum class ResponseCode : int;
namespace engine {
class Image;
class Label;
}

// What a letter asks of the player: to take something, to send something, to join a clan, or only to be read. What is
// locked can be taken from a later level on.
ENGINE_ENUM(MailDisplayOption, Accept, Send, Join, Read, Locked)

// A letter in the list of messages.
class MessageItemController : public Component {
public:
    void Describe(Fields& fields) override;
    void OnDestroyed() override;
    void Init(std::shared_ptr<Mail> mail);
    const std::shared_ptr<Mail>& MyMail() const { return _mail; }

    // Draws the row anew.
    void LoadDetails();
    void LoadDetails(bool redeemed, bool declined);

    static MailDisplayOption OptionOf(const Mail& mail);
    MailDisplayOption GetButtonOption() const { return OptionOf(*_mail); }

    void AcceptButtonPressed();
    void SendButtonPressed();
    void DeclineButtonPressed();
    void JoinButtonPressed();

    Ref<engine::Label> DescriptionLabel, ReceiveCountLabel, LockedText;
    Ref<ProfilePicture> PlayerIcon;
    Ref<SceneObject> DismissedPanel, ClanInvitePanel, SendPanel, ReceivePanel, ClaimPanel, LockedPanel;
    Ref<engine::Image> SendIcon, ReceiveIcon;

private:
    void onAcceptCompleted(ResponseCode) { LoadDetails(); }
    void Accept();
    void ShowSender();
    std::string Sentence() const;

    std::shared_ptr<Mail> _mail;

    // The clan that invites, once it is known.
    std::shared_ptr<ClanModel> _newClan;

    // The server was asked to let the player in. It would refuse a second press, since the first one has worked.
    bool _isJoining = false;

    bool _declined = false;

    // The room that the template leaves at the end of the text.
    std::optional<float> _besideButtons;
};
