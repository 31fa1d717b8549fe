#pragma once
#include "app/player/player_data.h"
#include "core/events/event.h"
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

class ILoader;
struct PlayerIconData;

// Names, animals and levels of other players, as screens show them. Name those whom you are about to show, ask, and show
// them again when the answer is there:
//     players.RegisterId(id);
//     players.Fetch(CGUtil::SafeAction(this, [this] { ShowNames(); }));
// What is still unknown is empty.
class IPlayerDisplayDataTracker {
public:
    using Ids = std::vector<std::string>;

    virtual ~IPlayerDisplayDataTracker() = default;

    // Called once the game services have started.
    virtual void Init() {}

    // From now on what that player looks like is of interest. Who is no longer of interest is asked for anew when named
    // again.
    virtual void RegisterId(std::string_view /*playerId*/) {}
    void RegisterIds(const Ids& playerIds) {
        for (auto& id : playerIds) RegisterId(id);
    }
    virtual void UnregisterIds(const Ids& /*playerIds*/) {}

    // Asks for all who were named and not yet asked for, or for these. The callback comes when the answer is there, at
    // once when there is nothing to ask, and also after a failure.
    virtual void Fetch(const std::function<void()>& callback) { callback(); }
    virtual void Fetch(const Ids& /*playerIds*/, const std::function<void()>& callback) { callback(); }

    // None when nothing is known. It stays in place for the whole run.
    virtual const PlayerData* PlayerOf(std::string_view /*playerId*/) const { return nullptr; }

    virtual std::string GetDisplayName(std::string_view /*playerId*/) const { return {}; }
    std::string GetPlayerName(std::string_view playerId) const;
    std::string GetCreature(std::string_view playerId) const;
    const PlayerIconData* GetPlayerIcon(std::string_view playerId) const;

    // From 1 to the highest level that there is.
    std::optional<int> GetMaxLevel(std::string_view playerId) const;

    // None when there is no picture.
    virtual std::shared_ptr<ILoader> GetProfilePictureLoader(std::string_view /*playerId*/) const { return {}; }

    // Raised with the new record when one brings something new.
    virtual OzmEvent<PlayerData>* GetPlayerUpdateEvent(std::string_view /*playerId*/) { return nullptr; }
};
