#pragma once
#include "app/player/mail.h"
#include "services/social/mail_service.h"

// The mail that lies on this device: rewards that the player has forgotten to take. It lists them, gives what came with
// them, and removes them.
class DeviceMailService : public IMailService, public engine::Owner {
public:
    DeviceMailService();
    std::vector<std::shared_ptr<Mail>> Mailbox() const override;
    int Count() const override;
    void AcceptMail(const std::vector<std::string>& mailIds) override;
    void DeclineRequest(const std::string& mailId) override;
    std::optional<SocialFriend> GetSenderFromMail(const Mail& mail) const override;
    OzmEvent<>* MailUpdatedEvent() override { return &_updated; }

private:
    // Reads it anew before others hear of a change.
    void refreshMail() { _mail = Read(); }

    static std::vector<std::shared_ptr<Mail>> Read();

    static void RedeemGiftIfAny(Mail& mail);
    OzmEvent<> _updated;

    // Rows hold these, so they stay the same until the next change.
    mutable std::vector<std::shared_ptr<Mail>> _mail;
};
