#include "app/player/mail.h"
#include "app/player/social_friend.h"
#include "app/store/redeemable_item.h"
#include "core/log/log.h"
#include "core/text/localizer.h"
#include "gs/data/data.h"
#include "services/service_manager.h"
#include "services/social/mail_service.h"

using gs::data::Data, gs::data::Dictionary;

void Mail::Accept() const { ServiceManager::Mail().AcceptMail({MailId}); }

std::optional<SocialFriend> Mail::Sender() const { return ServiceManager::Mail().GetSenderFromMail(*this); }

std::string Mail::CompletedMessage() const {
    if (!Gift) return {};
    switch (Category) {
    case MailCategory::Gift:
    case MailCategory::ChainedGift:
    case MailCategory::DailyQuestUnclaimed:
    case MailCategory::RankUpReward: return Localizer::Key("inbox_redeemed_gift", {Gift->GetLocalization()});
    case MailCategory::ChainedRequest: return Localizer::Key("inbox_sent_gift", {Gift->GetLocalization()});
    default: break;
    }
    Log::Warning(typeid(Mail),
                 "Unexpected case, no completed message for category: " + std::string(engine::NameOf(Category)));
    return {};
}
std::string Mail::DeclinedMessage() { return Localizer::Key("inbox_declined"); }

Mail Mail::FromObject(const Dictionary& stored) {
    Mail mail;
    mail.MailId = Data::Opt<std::string>(stored, "id");
    mail.FromId = Data::Opt<std::string>(stored, "fromId");
    mail.Message = Data::Opt<std::string>(stored, "subject");
    mail.Category =
        engine::EnumOf<MailCategory>(Data::Opt<std::string>(stored, "type", "Gift")).value_or(MailCategory::Unknown);
    if (mail.Category != MailCategory::ClanInvite)
        mail.Gift =
            RedeemableItem::Create(Data::Opt<std::string>(stored, "data.type"), Data::Opt<int>(stored, "data.num"));
    mail.ClanId = Data::Opt<std::string>(stored, "data.clanId");
    mail.IsFree = Data::Opt<bool>(stored, "data.isFree");
    mail.IsSocialOnly = Data::Opt<bool>(stored, "social");
    return mail;
}

Dictionary Mail::ToObject(bool persisting) const {
    Dictionary object = Dictionary::New();
    if (!MailId.empty()) object.Set("id", MailId);
    if (!FromId.empty()) object.Set("fromId", FromId);
    object.Set("type", engine::NameOf(Category));
    if (!Message.empty()) object.Set("subject", Message);
    if (Gift && !Gift->Type().empty())
        object.Set("data", Data::Obj("type", Gift->Type(), "num", Gift->Amount(), "isFree", IsFree));
    else if (!ClanId.empty())
        object.Set("data", Data::Obj("clanId", ClanId));
    if (persisting && IsSocialOnly) object.Set("social", true);
    return object;
}
