/*
 * Changes one part of this player's profile at a time and looks up other players, both through a
 * DisplayManager. As ChangeDisplay takes name, image and data together, each update gets a whole
 * profile from Present, alters its part and hands it to Send. Send keeps it in _sentLast at once,
 * so a second change made before the first is answered builds on the first.
 */
#include "social/friends/player_identity_access.h"
#include "core/log/log.h"
#include "core/util/read_field.h"

using gs::data::Dictionary;

PlayerIdentityAccess::Profile PlayerIdentityAccess::Present() const {
    if (_sentLast) return *_sentLast;
    return {_displayManager.DisplayName(), _displayManager.DisplayImage(), _displayManager.DisplayData()};
}

void PlayerIdentityAccess::Send(Profile profile, const Callback& callback) {
    _sentLast = profile;
    auto answer = [callback](PlayerUpdateResult result) {
        if (callback) callback(result);
    };
    _displayManager.ChangeDisplay(
        profile.name, profile.image, profile.data, this,
        [answer](const Dictionary&) { answer(PlayerUpdateResult::Success); },
        [this, answer, number = ++_sendCount](const gs::APIError&) {
            // Just the newest send may drop _sentLast. If sends 1 and 2 are under way and 1 fails,
            // the count is 2 and the second profile stays; if 2 fails, Present goes back to the
            // manager.
            if (number == _sendCount) _sentLast.reset();
            answer(PlayerUpdateResult::Connectivity);
        });
}

void PlayerIdentityAccess::UpdateDisplayData(const Dictionary& data, const Callback& callback) {
    auto profile = Present();
    auto chosenIn = [](const Dictionary& from) {
        return CGUtil::ReadField<std::string>(from, PlayerData::PLAYER_NAME);
    };
    // Another device may have changed the name, or it is that of a player who has signed out here.
    if (auto name = chosenIn(data); !name.empty())
        profile.name = name;
    else if (profile.name == chosenIn(profile.data))
        profile.name.reset();
    // This must follow the comparison, which needs the old data. With "Ann" both as name and in
    // the old data, the name goes; a "Bob" set through UpdateName differs from it and stays.
    profile.data = data;
    Send(std::move(profile), callback);
}
void PlayerIdentityAccess::UpdateImage(const std::string& url, const Callback& callback) {
    auto profile = Present();
    profile.image = url;
    Send(std::move(profile), callback);
}
void PlayerIdentityAccess::UpdateName(const std::string& name, const Callback& callback) {
    if (name.empty()) {
        Log::Warning("PlayerIdentityAccess", "We should not be updating the player with a blank or null name!");
        if (callback) callback(PlayerUpdateResult::Unknown);
        return;
    }
    auto profile = Present();
    profile.name = name;
    Send(std::move(profile), callback);
}

static std::optional<std::vector<PlayerData>> ReadPlayers(const Dictionary& answer) {
    const gs::data::Value* found = answer ? answer.Find("info") : nullptr;
    auto info = found ? found->AsDictionary() : nullptr;
    // None means that the answer had no info. An info in which nobody has a name gives an empty
    // list instead.
    if (!info) return {};
    std::vector<PlayerData> players;
    // Who has no name yet isn't shown.
    for (auto [id, record] : info)
        if (auto player = PlayerData::FromObject(id, record); player && !player->DisplayName.empty())
            players.push_back(std::move(*player));
    return players;
}

void PlayerIdentityAccess::FetchDisplay(const std::vector<std::string>& playerIds, const FetchCallback& callback) {
    if (!callback) return;
    _displayManager.GetDisplayInfo(
        playerIds, this, [callback](const Dictionary& answer) { callback(ReadPlayers(answer)); },
        [callback](const gs::APIError&) { callback({}); });
}
