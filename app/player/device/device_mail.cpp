#include "app/player/device/device_mail.h"
#include "app/player/device/device_state.h"
#include "app/player/mail.h"
#include "app/player/player_change.h"
#include "app/player/player_state.h"
#include "app/player/state_key.h"
#include "app/store/redeemable_item.h"
#include "core/constants/state_keys.h"
#include "core/log/log.h"
#include "core/util/numbers.h"
#include "core/util/text.h"
#include "engine/base/random.h"
#include "engine/platform/device.h"
#include "gs/data/data.h"
#include "gs/data/json.h"
#include "services/service_manager.h"
#include "services/social/mail_service.h"
#include "services/social/social_service.h"

using gs::data::Data, gs::data::Dictionary, gs::data::JSON, gs::data::Value;

static std::string KeyOf(std::string_view mailId) { return StateKey(GameConst::PERSISTENCE_MAIL, mailId); }

// What has happened to the mail of this device stands in the player's state as well, with the gift or the quest that it
// belongs to. That is written first, so whatever the device has missed can be made up for. Gone mail is noted as false.
// Other devices of the player have notes of their own. The id of the device is a secret, so it isn't written as it is.
static std::string NotesKey() {
    return StateKey(GameConst::PLAYER_MAIL_NOTES, CGUtil::MD5(engine::Device->UniqueId()).substr(0, 12));
}
static constexpr auto PAID_MAIL = "mailPaid";
static void Note(std::string_view mailId, Value mail) {
    PlayerState::SetValue(StateKey(NotesKey(), mailId), std::move(mail));
}

// Empty when each id that was drawn is taken.
static std::string NewId(MailCategory category) {
    for (int attempt = 0; attempt < 3; attempt++) {
        auto id = std::string(engine::NameOf(category)) + ":" + std::to_string(std::int32_t(engine::Random->Bits()));
        if (!DeviceState::GetMailById(id)) return id;
    }
    return {};
}

// Of the same category, with a gift of the same type. Its id is empty when there is none.
static Mail Alike(MailCategory category, const RedeemableItem& item) {
    for (auto& stored : DeviceState::GetAllMail()) {
        Mail mail = Mail::FromObject(stored);
        if (mail.Category == category && mail.Gift && mail.Gift->Type() == item.Type()) return mail;
    }
    return {};
}

namespace DeviceState {

std::vector<Dictionary> GetAllMail() {
    std::vector<Dictionary> all;
    if (auto mails = GetValue<Dictionary>(GameConst::PERSISTENCE_MAIL))
        for (auto [id, mail] : mails)
            if (auto object = mail.AsDictionary()) all.push_back(object);
    return all;
}
Dictionary GetMailById(std::string_view mailId) { return GetValue<Dictionary>(KeyOf(mailId)); }
void AddMail(std::string_view mailId, const Mail& value) {
    Note(mailId, value.ToObject(true));
    SetValue(KeyOf(mailId), value.ToObject(true));
}
void RemoveMail(std::string_view mailId) {
    if (!GetMailById(mailId)) return;
    Note(mailId, false);
    DeleteKey(KeyOf(mailId));
}
void SettleMail() {
    auto notes = Data::Clone(PlayerState::GetValue(NotesKey())).AsDictionary();
    if (!notes) return;
    for (auto [id, note] : notes) {
        Dictionary noted = note.AsDictionary(), stored = GetMailById(id);
        if (JSON::Stringify(noted) == JSON::Stringify(stored))
            PlayerState::Remove(StateKey(NotesKey(), id));
        else if (noted)
            SetValue(KeyOf(id), noted);
        else
            DeleteKey(KeyOf(id));
    }
}
int GetMailCount() {
    auto mails = GetValue<Dictionary>(GameConst::PERSISTENCE_MAIL);
    return mails ? int(mails.Count()) : 0;
}

bool HasPaid(std::string_view mailId) { return PlayerState::HasValue(StateKey(PAID_MAIL, mailId)); }
void NotePaid(const Mail& mail) {
    // Should it come back, its gift matters and not its text, which may be long.
    auto letter = mail.ToObject(true);
    letter.Remove("subject");
    if (mail.IsAdminMail()) letter.Set("type", "adminGift");
    PlayerState::SetValue(StateKey(PAID_MAIL, mail.MailId), letter);
    auto paid = PlayerState::GetValue(PAID_MAIL).AsDictionary();
    if (paid && paid.Count() > 100) PlayerState::Remove(StateKey(PAID_MAIL, std::string((*paid.begin()).key)));
}
void ReturnMail(const Dictionary& givenUp, const Dictionary& kept) {
    auto paid = Data::Opt<Dictionary>(givenUp, PAID_MAIL), known = Data::Opt<Dictionary>(kept, PAID_MAIL);
    if (!paid) return;
    for (auto [id, letter] : paid)
        if (auto object = letter.AsDictionary(); object && (!known || !known.Has(id)))
            AddMail(id, Mail::FromObject(object));
    if (auto* updated = ServiceManager::Mail().MailUpdatedEvent()) PlayerChange::Raise(*updated);
}

void AddRewardsToMail(MailCategory category, const std::vector<std::shared_ptr<RedeemableItem>>& redeemableItems) {
    if (category == MailCategory::Unknown) return;
    bool stored = false;
    for (auto& item : redeemableItems) {
        if (!item) continue;
        Mail old = Alike(category, *item);
        Mail mail{.MailId = old.MailId,
                  .Gift = item,
                  .Category = category,
                  .FromId = ServiceManager::SocialService().ClientId()};
        if (old.Gift)
            mail.Gift = RedeemableItem::Create(item->Type(), CGUtil::Sum(old.Gift->Amount(), item->Amount()));
        else
            mail.MailId = NewId(category);
        if (mail.MailId.empty()) {
            Log::Error("DeviceState",
                       "DeviceState.AddRewardsToMail: Error finding unique Id for rewards added to mailbox");
            continue;
        }
        AddMail(mail.MailId, mail);
        stored = true;
    }
    auto* updated = ServiceManager::Mail().MailUpdatedEvent();
    if (stored && updated) PlayerChange::Raise(*updated);
}
}
