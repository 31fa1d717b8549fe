/*
 * Declares the component that the game reaches as IChatService. Channels, History and the event
 * for received lines are inherited and not declared here; OnCreated ties the event to the history,
 * and OnUpdate sends waiting lines each frame.
 */
#pragma once
#include "core/engine.h"
#include "services/social/chat_service.h"

// The clan's chat, through the game services.
class ChatService : public Component, public IChatService {
public:
    void OnCreated() override;
    void OnUpdate() override;

    void Send(const std::string& text) override;
    void Fulfill(const std::string& requestId) override;
    void CancelRequest(const std::string& requestId) override;
    void Invite(const std::string& playerId) override;
    void Uninvite(const std::string& playerId) override;
    void SendAchievement(const std::string& achievementId) override;
    void SendBoast(const std::string& playerId, int levelId, int score) override;
    void Connect(const std::string& channel) override;
    void Disconnect(const std::string& channel) override;
    std::optional<ChatMessageModel> GetPendingRequest() override;
    void ShowInGameChat(bool show) override;
    bool IsOverBoard() const override;
};
