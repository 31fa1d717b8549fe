/*
 * Hands the game's chat calls on to ChatManagerAccess and keeps what doesn't depend on it: the
 * channels asked for and the history of lines. While there is no access, sending does nothing, but
 * Connect still notes its channel, and the access enters it when it is constructed. The last
 * methods pass questions and orders to the chat over the board, and make that chat if a level has
 * none.
 */
#include "social/chat/chat_service.h"
#include "board/screens/in_game_menu_controller.h"
#include "core/constants/menus.h"
#include "services/qubo_client.h"
#include "services/service_factory.h"
#include "services/social/clan_service.h"
#include "social/chat/chat_manager_access.h"
#include "social/chat/clan_chat_controller.h"

static const Register<ChatService> registered("ChatService");
static const DefaultService<IChatService, ChatService> usual("ChatService");

// None until the game services have started.
static ChatManagerAccess* Access() { return ServiceManager::QuboClient().ChatAccess(); }

void ChatService::OnCreated() {
    // Send adds nothing to History itself. A line of the player's own is kept once it comes back
    // as a message, like anybody's.
    ChatMessageReceivedEvent.Register(this, [this](const ChatMessageModel& message) { History.push_back(message); });
}
void ChatService::OnUpdate() {
    if (auto* access = Access()) access->TrySend();
}

void ChatService::Send(const std::string& text) {
    if (auto* access = Access()) access->SendMessage(text);
}
void ChatService::Fulfill(const std::string& requestId) {
    if (auto* access = Access()) access->ReceivedGift(requestId);
}
void ChatService::CancelRequest(const std::string& requestId) {
    if (auto* access = Access()) access->CancelGiftRequest(requestId);
}
void ChatService::Invite(const std::string& playerId) {
    if (auto* access = Access()) access->RequestInvite(playerId);
}
void ChatService::Uninvite(const std::string& playerId) {
    if (auto* access = Access()) access->Uninvite(playerId);
}
void ChatService::SendAchievement(const std::string& achievementId) {
    if (auto* access = Access()) access->SendAchievement(achievementId);
}
void ChatService::SendBoast(const std::string& playerId, int levelId, int score) {
    if (auto* access = Access()) access->SendBoast(playerId, levelId, score);
}

void ChatService::Connect(const std::string& channel) {
    if (auto* access = Access()) access->Connect(channel);
    Channels.insert(channel);
}
void ChatService::Disconnect(const std::string& channel) {
    if (auto* access = Access()) access->Disconnect(channel);
    // Erased without an access too, or the access would enter a channel at its start that has
    // already been left.
    Channels.erase(channel);
    // It was that clan's.
    History.clear();
}

// ---------------------------------------------------------------------- The chat over the board

std::optional<ChatMessageModel> ChatService::GetPendingRequest() {
    auto chat = ClanChatController::InGame();
    return chat ? chat->GetPendingRequest() : std::nullopt;
}

bool ChatService::IsOverBoard() const {
    auto chat = ClanChatController::InGame();
    return chat && chat->HoldsLevel();
}

void ChatService::ShowInGameChat(bool show) {
    // The value of show matters only for a chat that exists. Without one, either value makes it,
    // provided that a level runs and the player has a clan, and its OnStart then hides it.
    auto chat = ClanChatController::InGame();
    if (chat && show) return chat->ShowInGameChat();
    if (chat) return chat->CloseInGameChat();
    // A level makes it at its start, hidden, so that it hears of news.
    auto* level = InGameMenuController::instance();
    if (level && ServiceManager::ClanService().MyClan())
        engine::Instantiate(std::string(GameConst::MENU_RESOURCE_PATH) + GameConst::Menu_InGameChatMenu,
                            &level->Object());
}
