/*
 * Turns a message from the chat service into what one line of the chat shows: a sentence, a name,
 * the player it belongs to and, for a wish, the gift. The constructor does all of it at once. It
 * starts with the sender and the body as they came, then the type of the message decides which of
 * these are replaced by a localized sentence or by another player. Wishes and scores carry their
 * details in the message's data, which two helpers read.
 */
#include "social/chat/clan_chat_message_model.h"
#include "app/store/redeemable_item.h"
#include "core/log/log.h"
#include "core/text/localizer.h"
#include "core/util/read_field.h"
#include "services/qubo_client.h"
#include "services/service_manager.h"
#include "services/social/clan_gifting_service.h"
#include "social/friends/other_players.h"

using OtherPlayers::NameOf;

ClanChatMessageModel::ClanChatMessageModel(const ChatMessageModel& message)
    : DisplayName(NameOf(message.SenderId)), SenderPlayerID(message.SenderId), Message(message.Body),
      RequestID(message.Id), TimestampUTC(message.Timestamp) {
    // The server tells what was done with a member, and the line is the member's.
    auto isAboutMember = [&](const char* term) {
        Message = Localizer::Key(term);
        // For these types the message's id is the member's player id, so RequestID holds that same
        // id here.
        DisplayName = NameOf(message.Id);
        SenderPlayerID = message.Id;
    };
    // The whole clan is told how the player has done, under the player's own name.
    auto isOwn = [this] {
        // Has to be set before the name is looked up, as the name comes from it. The callers store
        // only the name.
        SenderPlayerID = ServiceManager::QuboClient().ClientId();
        return NameOf(SenderPlayerID);
    };
    switch (message.Type) {
    case ChatType::Text:
    case ChatType::ReceiveGift:
    case ChatType::JoinRequest:
    case ChatType::JoinInvite:
    case ChatType::JoinUninvite:
    case ChatType::JoinAccept:
    case ChatType::JoinDecline:
    case ChatType::ProposedInvite:
    case ChatType::ProposedUninvite:
    // All of these keep the sender and the body as they came.
    case ChatType::CancelGift: break;
    case ChatType::RequestGift: ReadGift(message.Data); break;
    case ChatType::Joined: Message = Localizer::Key("clan_chat_joined"); break;
    case ChatType::Left: Message = Localizer::Key("clan_chat_left"); break;
    case ChatType::Kick: isAboutMember("clan_chat_kicked"); break;
    case ChatType::ClanPromote: isAboutMember("clan_chat_promoted"); break;
    case ChatType::ClanDemote: isAboutMember("clan_chat_demoted"); break;
    case ChatType::Achievement:
        // Data that isn't text leaves the body in place.
        if (message.Data.IsText())
            Message = Localizer::Key("clan_chat_achievement", {std::string(message.Data.Text())});
        break;
    case ChatType::Score: ReadScore(message.Data); break;
    case ChatType::EventRankUp:
        Message = Localizer::Key("challenge_event_rank_up");
        DisplayName = isOwn();
        break;
    case ChatType::EventRankDown:
        Message = Localizer::Key("challenge_event_rank_down", {message.DisplayName});
        DisplayName = isOwn();
        break;
    // An unknown type is logged, yet the line still shows its sender and body.
    default:
        Log::Error("ClanChatMessageModel", "New ChatType should be defined in ClanChatMessageModel: " +
                                               std::string(engine::NameOf(message.Type)));
    }
}

void ClanChatMessageModel::ReadGift(const gs::data::Value& written) {
    auto wish = GiftIn(written);
    // Data and Gift stay empty here, so whoever uses Gift must check it first.
    if (!wish) {
        Message = Localizer::Key("clan_chat_request");
        return;
    }
    Data = wish->ColonSeparatedString();
    Gift = RedeemableItem::Create(*wish);
    // Some wishes have a sentence of their own.
    auto own = "clan_chat_request_" + wish->Id;
    // A wish stored as "ROCKET:1" looks for "clan_chat_request_ROCKET" and fills in "1". Without
    // such a key, the common sentence names the gift instead.
    Message = Localizer::HasKey(own) ? Localizer::Key(own, {std::to_string(wish->Count)})
                                     : Localizer::Key("clan_chat_request_gift", {Gift->GetLocalization()});
}

void ClanChatMessageModel::ReadScore(const gs::data::Value& written) {
    auto score = written.AsDictionary();
    // Both entries are needed. If one is missing, the body stays as the text.
    if (!score || !score.Has("p") || !score.Has("l")) return;
    auto* level = score.Find("l");
    // The range is checked before the number is used. With a 32-bit int, a level of 3000000000
    // doesn't fit and is shown as 0, just like one that isn't an integer.
    bool isLevel = level->IsInteger() && std::in_range<int>(level->Signed());
    Message =
        Localizer::Key("clan_chat_score", {NameOf(SenderPlayerID), NameOf(CGUtil::ReadField<std::string>(score, "p")),
                                           std::to_string(isLevel ? level->Signed() : 0)});
}
