/*
 * Links the game's chat with the SDK's chat manager in both directions. Lines to be sent are built
 * by Queue, wait in _pendingMessages and leave through TrySend while there is a connection.
 * Received lines come in batches, wait until the player names have been fetched, and then go,
 * turned into the game's model by ModelOf, to the chat service's event. _channel decides whether a
 * failure leads to another attempt: while it is empty, PlanConnect plans none and Queue takes no
 * lines.
 */
#include "social/chat/chat_manager_access.h"
#include "core/log/log.h"
#include "engine/render/text/one_row.h"
#include "gs/core/util/exponential_back_off.h"
#include "gs/data/data.h"
#include "services/qubo_client.h"
#include "services/service_manager.h"
#include "services/social/clan_service.h"
#include "services/social/player_display_data_tracker.h"
#include "social/friends/other_players.h"

using gs::chat::ChatMessage, gs::chat::ChatMessageType, gs::data::Data;

// The user tags of the game's own lines.
namespace ChatMessageSystemSubtype {
// ModelOf tells the SYSTEM lines apart by these, and the Queue calls below write them, so both
// ends have to agree on the exact spelling.
static constexpr auto INVITE = "invite", UNINVITE = "uninvite", BOAST = "score", ACHIEVEMENT = "achievement",
                      CANCEL_REQUEST = "gift_cancel", EVENT_RANK_UP = "event_rank_up",
                      EVENT_RANK_DOWN = "event_rank_down";
}
namespace Subtype = ChatMessageSystemSubtype;

ChatManagerAccess::ChatManagerAccess(gs::chat::ChatManager& chatManager) : _chatManager(&chatManager) {
    Enable();
    // The service notes its channels even before this object exists, so a channel asked for too
    // early is entered now. Only the first is taken, as there is one _channel.
    auto& channels = ServiceManager::ChatService().Channels;
    if (!channels.empty()) Connect(*channels.begin());
}

void ChatManagerAccess::Enable() {
    if (_swappedChatManager) _chatManager = std::exchange(_swappedChatManager, nullptr);
    _chatManager->Received.Register(this, &ChatManagerAccess::OnReceived);
    _chatManager->Error.Register(this, &ChatManagerAccess::OnError);
    _chatManager->Disconnected.Register(this, &ChatManagerAccess::OnDisconnected);
}
void ChatManagerAccess::Disable() {
    // A second call would otherwise store _noChat as the real manager, and Enable could not bring
    // the real one back.
    if (_swappedChatManager) return;
    _chatManager->Received.UnRegister(this, &ChatManagerAccess::OnReceived);
    _chatManager->Error.UnRegister(this, &ChatManagerAccess::OnError);
    _chatManager->Disconnected.UnRegister(this, &ChatManagerAccess::OnDisconnected);
    // With _noChat in its place, the other methods need no check for being switched off.
    _swappedChatManager = std::exchange(_chatManager, &_noChat);
}

// ---------------------------------------------------------------------- The channel

void ChatManagerAccess::ForgetWriters() {
    ServiceManager::PlayerDisplayDataTracker().UnregisterIds({_ids.begin(), _ids.end()});
    _ids.clear();
    _arrived.clear();
    _retry.Cancel();
    _patience = 0;
}

void ChatManagerAccess::Connect(const std::string& channel) {
    // Entering the same channel again would drop the lines that still wait for names.
    if (channel == _channel) return;
    ForgetWriters();
    _channel = channel;
    _chatManager->Connect(channel, -1);
}
void ChatManagerAccess::Disconnect(const std::string& channel) {
    // What follows must not look like a failure.
    if (std::exchange(_channel, "") != channel) return;
    ForgetWriters();
    // They were for that clan.
    _pendingMessages.clear();
    // With _channel already empty, a Disconnected event that follows from this ends in PlanConnect
    // without a new attempt.
    _chatManager->Disconnect();
}

void ChatManagerAccess::PlanConnect() {
    using BackOff = gs::util::ExponentialBackOff;
    constexpr float first = BackOff::DEFAULT_INITIAL_BACK_OFF / 1000.f,
                    longest = BackOff::DEFAULT_MAX_BACK_OFF / 1000.f;
    // An error and a disconnection may both report one failure. The running timer keeps the second
    // from planning another attempt.
    if (_channel.empty() || _chatManager->IsConnected() || _retry.Alive()) return;
    // After a reset _patience is 0, so clamp lifts it to the shortest wait. Later failures
    // multiply it until it stays at the longest.
    _patience = std::clamp(_patience * BackOff::DEFAULT_MULTIPLIER, first, longest);
    // Not all devices at once.
    float spread = BackOff::DEFAULT_RANDOMIZATION_FACTOR * _patience;
    // The spread goes into this wait alone and not into _patience, so it doesn't build up from one
    // attempt to the next. Its upper end can lie beyond the longest wait, hence the min.
    float seconds = std::min(engine::Chance->Range(_patience - spread, _patience + spread), longest);
    _retry = engine::Schedule->Timer(this, seconds, -1, [this] { ConnectAgain(); });
}
void ChatManagerAccess::ConnectAgain() {
    // The timer counts as running until it has returned.
    std::exchange(_retry, {}).Cancel();
    _chatManager->Connect(_channel, _chatManager->LastMessage());
}
void ChatManagerAccess::OnNetworkAvailable() {
    // If this attempt fails too, the next one starts from the shortest wait.
    _patience = 0;
    if (_retry.Alive()) ConnectAgain();
}

void ChatManagerAccess::OnError(const gs::chat::ChatEventArgs& event) {
    // The clan has removed the player, who would wait here for nothing: the news comes along with any answer of the game
    // services.
    if (event.ErrorCode == gs::chat::ChatError::BAD_CLAN_OR_USER) ServiceManager::ClanService().UpdatePlayer({});
    PlanConnect();
}

// ---------------------------------------------------------------------- What comes

void ChatManagerAccess::OnReceived(const gs::chat::ChatEventArgs& event) {
    // Even an event without lines shows that the channel answers, so the next failure starts from
    // the shortest wait.
    _patience = 0;
    if (event.Messages.empty()) return;
    auto& players = ServiceManager::PlayerDisplayDataTracker();
    for (auto& message : event.Messages) {
        if (message.Source != SYSTEM && !message.Source.empty()) {
            _ids.insert(message.Source);
            players.RegisterId(message.Source);
        }
        players.RegisterId(message.User);
    }
    // Who has come or gone stands in the clan, too. Its news comes along with any answer of the game services.
    constexpr ChatMessageType changes[] = {ChatMessageType::CLAN_JOIN, ChatMessageType::CLAN_LEAVE,
                                           ChatMessageType::CLAN_KICK, ChatMessageType::CLAN_PROMOTE,
                                           ChatMessageType::CLAN_DEMOTE};
    if (std::ranges::any_of(event.Messages, [&](auto& line) { return std::ranges::count(changes, line.Tag) > 0; }))
        ServiceManager::ClanService().UpdatePlayer({});
    // Queued before Fetch, so that a callback that ran at once would find it. If ForgetWriters
    // drops the batch meanwhile, the callback still holds it, and marking it ready has no further
    // effect.
    auto batch = _arrived.emplace_back(std::make_shared<Batch>(Batch{event.Messages}));
    players.Fetch([self = engine::Ref(this), batch] {
        batch->isReady = true;
        if (self) self->HandOn();
    });
}

void ChatManagerAccess::HandOn() {
    // A listener of the event may destroy this object, so self is checked before members are used
    // again.
    engine::Ref self(this);
    while (self && !_arrived.empty() && _arrived.front()->isReady) {
        auto batch = _arrived.front();
        // Taken out before its lines are told, as a listener may lead back to ForgetWriters, which
        // empties _arrived. The local pointer keeps the lines alive.
        _arrived.pop_front();
        for (auto& message : batch->lines) {
            auto model = self ? self->ModelOf(message) : std::nullopt;
            if (!model) continue;
            // After a failure some lines come again.
            auto& chat = ServiceManager::ChatService();
            // The service's own listener adds each told line to History, so a line that stands
            // twice in one batch is found here as well.
            bool isKnown = std::ranges::any_of(chat.History, [&](auto& line) { return line.IsSame(*model); });
            if (!isKnown) chat.ChatMessageReceivedEvent.Tell(*model);
        }
    }
}

std::optional<ChatMessageModel> ChatManagerAccess::ModelOf(const ChatMessage& message) const {
    // As long as what can be typed in ClanChat.template.
    constexpr int longestLine = 200, longestName = 24;
    // The id is what later lines refer to: the request for gifts, the player for joining and
    // leaving. If player p1 asks to join, the id is p1, and a later CLAN_ACCEPT whose User is p1
    // leads to the same entry in the chat.
    auto model = [&](ChatType type, const std::string& id = {}) {
        return ChatMessageModel{type,
                                id,
                                message.Source,
                                engine::InOneRow(message.Name, longestName),
                                message.Timestamp,
                                engine::InOneRow(message.Body, longestLine),
                                message.Item.empty() ? message.UserData : gs::data::Value(message.Item)};
    };
    auto& tag = message.UserTag;
    switch (message.Tag) {
    case ChatMessageType::TEXT: return model(ChatType::Text);
    case ChatMessageType::GIFT_REQUEST:
        if (message.Source == SYSTEM) return {};
        return model(ChatType::RequestGift, message.Request);
    case ChatMessageType::GIFT_RECEIVE:
        if (message.Source == SYSTEM) return {};
        return model(ChatType::ReceiveGift, message.Request);
    case ChatMessageType::SYSTEM:
        if (tag == Subtype::CANCEL_REQUEST) return model(ChatType::CancelGift, message.Request);
        if (tag == Subtype::INVITE) return model(ChatType::ProposedInvite, message.User);
        if (tag == Subtype::UNINVITE) return model(ChatType::ProposedUninvite, message.User);
        if (tag == Subtype::BOAST) return model(ChatType::Score, message.User);
        if (tag == Subtype::ACHIEVEMENT) return model(ChatType::Achievement);
        if (tag == Subtype::EVENT_RANK_UP) return model(ChatType::EventRankUp);
        if (tag == Subtype::EVENT_RANK_DOWN) return model(ChatType::EventRankDown);
        Log::Warning("ChatManagerAccess", "unknown system message: " + tag);
        return {};
    case ChatMessageType::CLAN_REQUEST: return model(ChatType::JoinRequest, message.Source);
    case ChatMessageType::CLAN_INVITE: return model(ChatType::JoinInvite, message.User);
    case ChatMessageType::CLAN_ACCEPT: return model(ChatType::JoinAccept, message.User);
    case ChatMessageType::CLAN_REJECT: return model(ChatType::JoinDecline, message.User);
    case ChatMessageType::CLAN_JOIN: return model(ChatType::Joined, message.Source);
    case ChatMessageType::CLAN_LEAVE: return model(ChatType::Left, message.Source);
    case ChatMessageType::CLAN_KICK:
        // Any member could write that. Only the clan itself says whether the player is still in it.
        if (OtherPlayers::IsLocal(message.User)) return {};
        return model(ChatType::Kick, message.User);
    case ChatMessageType::CLAN_PROMOTE: return model(ChatType::ClanPromote, message.User);
    case ChatMessageType::CLAN_DEMOTE: return model(ChatType::ClanDemote, message.User);
    default: return {};
    }
}

// ---------------------------------------------------------------------- What goes

ChatMessage* ChatManagerAccess::Queue(ChatMessageType tag, const std::string& body, const std::string& userTag,
                                      const gs::data::Value& userData) {
    // Without a clan it would wait for the next one.
    if (_channel.empty()) return nullptr;
    auto message = _chatManager->CreateMessage(tag, body, userTag, userData);
    if (!message) return nullptr;
    // A deque keeps its elements in place when more are added at the end, so the caller can fill
    // in the returned line. It has to do so at once, because TrySend takes the line out later.
    return &_pendingMessages.emplace_back(std::move(*message));
}

void ChatManagerAccess::TrySend() {
    // The connection is checked for each line. If it is lost halfway, the rest stay in their order
    // for a later frame.
    while (!_pendingMessages.empty() && _chatManager->IsConnected()) {
        auto message = std::move(_pendingMessages.front());
        _pendingMessages.pop_front();
        _chatManager->Send(message);
    }
}

void ChatManagerAccess::SendMessage(const std::string& text) { Queue(ChatMessageType::TEXT, text); }
void ChatManagerAccess::ReceivedGift(const std::string& requestId) {
    if (auto* message = Queue(ChatMessageType::GIFT_RECEIVE, "")) message->Request = requestId;
}
void ChatManagerAccess::CancelGiftRequest(const std::string& requestId) {
    if (auto* message = Queue(ChatMessageType::SYSTEM, "", Subtype::CANCEL_REQUEST)) message->Request = requestId;
}
void ChatManagerAccess::RequestInvite(const std::string& playerId) {
    if (auto* message = Queue(ChatMessageType::SYSTEM, "", Subtype::INVITE, playerId)) message->User = playerId;
}
void ChatManagerAccess::Uninvite(const std::string& playerId) {
    if (auto* message = Queue(ChatMessageType::SYSTEM, "", Subtype::UNINVITE, playerId)) message->User = playerId;
}
void ChatManagerAccess::SendAchievement(const std::string& achievementId) {
    Queue(ChatMessageType::SYSTEM, "", Subtype::ACHIEVEMENT, achievementId);
}
void ChatManagerAccess::SendBoast(const std::string& playerId, int levelId, int score) {
    // ModelOf hands this on as the model's data when the line has no Item. Player p1 with 500
    // points on level 7 becomes p = p1, l = 7, s = 500.
    auto data = Data::Obj("p", playerId, "l", levelId, "s", score);
    if (auto* message = Queue(ChatMessageType::SYSTEM, "", Subtype::BOAST, data)) message->User = playerId;
}
