#pragma once
#include "gs/clients/display/display_manager.h"
#include "services/social/player_identity_access.h"

// Players' profiles through the SDK, which replaces the whole profile at a time.
class PlayerIdentityAccess : public IPlayerIdentityAccess, public engine::Owner {
public:
    explicit PlayerIdentityAccess(gs::display::DisplayManager& displayManager) : _displayManager(displayManager) {}
    void UpdateDisplayData(const gs::data::Dictionary& data, const Callback& callback) override;
    void UpdateImage(const std::string& url, const Callback& callback) override;
    void UpdateName(const std::string& name, const Callback& callback) override;
    void FetchDisplay(const std::vector<std::string>& playerIds, const FetchCallback& callback) override;

private:
    struct Profile {
        std::optional<std::string> name;
        std::string image;
        gs::data::Dictionary data;
    };

    // What the next change starts from.
    Profile Present() const;
    void Send(Profile profile, const Callback& callback);

    gs::display::DisplayManager& _displayManager;

    // Answers may come in any order, so this one counts. None before the first, and when it has failed: then the server's
    // own holds.
    std::optional<Profile> _sentLast;
    int _sendCount = 0;
};

// The same for tests inside the app: every change works, and these are the players that there are.
class FakePlayerIdentityAccess : public IPlayerIdentityAccess {
public:
    void UpdateDisplayData(const gs::data::Dictionary&, const Callback& callback) override { Succeed(callback); }
    void UpdateImage(const std::string&, const Callback& callback) override { Succeed(callback); }
    void UpdateName(const std::string&, const Callback& callback) override { Succeed(callback); }
    void FetchDisplay(const std::vector<std::string>&, const FetchCallback& callback) override {
        GetIdFriends(callback);
    }
    void GetIdFriends(const FetchCallback& callback) {
        if (callback) callback(FetchedPlayerData);
    }
    std::optional<std::vector<PlayerData>> FetchedPlayerData;

private:
    static void Succeed(const Callback& callback) {
        if (callback) callback(PlayerUpdateResult::Success);
    }
};
