#pragma once
#include "engine/base/handlers.h"
#include "gs/core/async/async_op_helper.h"
#include "gs/core/di/service.h"

namespace gs::display {

// What players see of each other: a name, a picture and whatever else the game wants to show. Changes are answered by the
// server's whole profile of the player, {"n", "i", "d"}.
class DisplayManager {
public:
    using Success = async::AsyncOpHelper::Success;
    using Failure = async::AsyncOpHelper::Failure;

    virtual ~DisplayManager() = default;

    // The player's own profile has changed.
    engine::Handlers<> OnDisplayChanged;

    // Players without a name are called by their client id. None before there is one.
    virtual std::optional<std::string> DisplayName() const = 0;

    // The address of the picture.
    virtual std::string DisplayImage() const = 0;

    virtual data::Dictionary DisplayData() const = 0;

    // Asks the server for the profile.
    virtual void RefreshDisplay(engine::OwnerRef owner, Success success, Failure failure) = 0;

    // Replaces the whole profile. None leaves out the name or the picture.
    virtual void ChangeDisplay(const std::optional<std::string>& name, const std::optional<std::string>& imageUrl,
                               const data::Dictionary& data, engine::OwnerRef owner, Success success,
                               Failure failure) = 0;

    // Answers {"info": {id: {"name", "img", "data"}}} of other players.
    virtual void GetDisplayInfo(const std::vector<std::string>& playerIds, engine::OwnerRef owner, Success success,
                                Failure failure) = 0;
};
inline const di::Register<DisplayManager> displayManagerInterface("gs.display.DisplayManager");
}
