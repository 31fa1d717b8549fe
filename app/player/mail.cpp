/*
 * Turns the dictionaries of the server and of the store into mails and back, and answers what the
 * inbox asks about a mail before and after the player takes its gift. FromObject settles category,
 * text and gift, and HasGift, IsWish and IsLocked build on these, one upon the other. Accepting a
 * mail and finding its sender are left to the mail service.
 */
#include "app/player/mail.h"
#include "app/player/social_friend.h"
#include "app/store/redeemable_item.h"
#include "core/log/log.h"
#include "core/text/localizer.h"
#include "core/util/read_field.h"
#include "gs/data/data.h"
#include "services/qubo_client.h"
#include "services/service_manager.h"
#include "services/social/mail_service.h"

using CGUtil::ReadField, gs::data::Data, gs::data::Dictionary;

bool Mail::IsAdminMail() const { return !FromId.empty() && ServiceManager::QuboClient().IsAdmin(FromId); }

// Gift is null for a clan invite, and an amount of zero counts as no gift, so this has to be asked
// before anything looks into Gift.
bool Mail::HasGift() const { return Gift && Gift->Amount() > 0; }
bool Mail::IsWish() const {
    return HasGift() && (Category == MailCategory::ChainedRequest || Category == MailCategory::ChainedSuggestion);
}
bool Mail::IsLocked() const {
    // The player can send what he can't use yet. The makers' letters are read one by one, so theirs would keep the next one
    // from him.
    return HasGift() && !IsWish() && !IsAdminMail() && Gift->UnlockLevel() && !Gift->CanRedeem();
}

void Mail::Accept() const { ServiceManager::Mail().AcceptMail({MailId}); }

std::optional<SocialFriend> Mail::Sender() const { return ServiceManager::Mail().GetSenderFromMail(*this); }

std::string Mail::CompletedMessage() const {
    if (!HasGift()) return {};
    // A request is worded as sent, since there the player gives instead of taking. Mails without a
    // gift have returned above and cause no warning.
    switch (Category) {
    case MailCategory::Gift:
    case MailCategory::ChainedGift:
    case MailCategory::DailyQuestUnclaimed:
    case MailCategory::RankUpReward:
        return Localizer::Key("inbox_redeemed_gift", {Gift->AmountInWords(), Gift->NameInWords()});
    case MailCategory::ChainedRequest:
        return Localizer::Key("inbox_sent_gift", {Gift->AmountInWords(), Gift->NameInWords()});
    default: break;
    }
    Log::Warning("Mail",
                 "Unexpected case, no completed message for category: " + std::string(engine::NameOf(Category)));
    return {};
}
std::string Mail::DeclinedMessage() { return Localizer::Key("inbox_declined"); }

Mail Mail::FromObject(const Dictionary& stored) {
    Mail mail;
    mail.MailId = ReadField<std::string>(stored, "id");
    mail.FromId = ReadField<std::string>(stored, "fromId");
    auto type = ReadField<std::string>(stored, "type", "Gift");
    // This type is no MailCategory, so the category keeps its default, Gift. ToObject then writes
    // "Gift" with this text as the subject, and the next reading finds the text there.
    if (type == "adminGift")
        mail.Message = Localizer::Key("admin_gift");
    else
        mail.Category = engine::EnumOf<MailCategory>(type).value_or(MailCategory::Unknown);
    if (mail.Message.empty()) mail.Message = ReadField<std::string>(stored, "subject");
    mail.IsSocialOnly = ReadField<bool>(stored, "social");
    const gs::data::Value* nested = stored.Find("data");
    auto data = nested ? nested->AsDictionary() : nullptr;
    // An invite has its clan where the others have their reward, so it returns before a gift is
    // made.
    if (mail.Category == MailCategory::ClanInvite) {
        mail.ClanId = ReadField<std::string>(data, "clanId");
        return mail;
    }
    // Here subType goes before type, and below quantity goes before num. ToObject writes type and
    // num, so a stored mail is read by the second name of each pair.
    auto reward = ReadField<std::string>(data, "subType", ReadField<std::string>(data, "type"));
    // What had no gift was stored as one of nothing.
    if (reward == "None") reward.clear();
    mail.Gift = RedeemableItem::Create(reward == "coins" ? "Coins" : reward,
                                       ReadField<int>(data, "quantity", ReadField<int>(data, "num")));
    // A reward that has a name but came out as type "None" is unknown to this game. An empty name
    // only means that there is no gift.
    mail.IsTooNew = !reward.empty() && mail.Gift->Type() == "None";
    mail.IsFree = ReadField<bool>(data, "isFree");
    return mail;
}

Dictionary Mail::ToObject(bool persisting) const {
    Dictionary object = Dictionary::New();
    if (!MailId.empty()) object.Set("id", MailId);
    if (!FromId.empty()) object.Set("fromId", FromId);
    object.Set("type", engine::NameOf(Category));
    if (!Message.empty()) object.Set("subject", Message);
    // Gift and clan share the field "data", and a gift that has a type goes first.
    if (Gift && !Gift->Type().empty())
        object.Set("data", Data::Obj("type", Gift->Type(), "num", Gift->Amount(), "isFree", IsFree));
    else if (!ClanId.empty())
        object.Set("data", Data::Obj("clanId", ClanId));
    if (persisting && IsSocialOnly) object.Set("social", true);
    return object;
}
