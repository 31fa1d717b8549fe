#pragma once
#include "gs/core/async/async_op_helper.h"
#include "gs/core/di/service.h"

namespace gs::idmapper {

// The social networks. The id of a player in one of them begins with its key.
struct Network {
    std::string_view Value;
    static const Network FACEBOOKID, ORVISTAID, CORVANEID, OZMID, CLIENTID;
    static const std::array<Network, 5> ALL;
};
inline constexpr Network Network::FACEBOOKID{"fb"}, Network::ORVISTAID{"ov"}, Network::CORVANEID{"qv"},
    Network::OZMID{"ozm"}, Network::CLIENTID{"c"};
inline constexpr std::array<Network, 5> Network::ALL{FACEBOOKID, ORVISTAID, CORVANEID, OZMID, CLIENTID};

// Why the server knows nothing of an id. The text is its own.
class GameIdMismatchError : public APIError {
    using APIError::APIError;
};
class IdentifierDoesNotExistError : public APIError {
    using APIError::APIError;
};
class NetworkPropertyNotFoundError : public APIError {
    using APIError::APIError;
};
class NetworkNotFoundError : public APIError {
    using APIError::APIError;
};
class UserNotSociallyConnectedError : public APIError {
public:
    UserNotSociallyConnectedError() : APIError("User must be socially connected") {}
};

// Tells which ids belong to the same player. All but the second call are for a player with a social id.
class IdMapper {
public:
    using Success = async::AsyncOpHelper::Success;
    using Failure = async::AsyncOpHelper::Failure;

    virtual ~IdMapper() = default;

    // The player's own ids.
    virtual void GetIdentity(engine::OwnerRef owner, Success success, Failure failure) = 0;

    // Those of other players, each under the id that was asked for.
    virtual void GetIdentities(const std::vector<std::string>& socialIds, engine::OwnerRef owner, Success success,
                               Failure failure) = 0;

    virtual void AddMapping(const std::string& id, engine::OwnerRef owner, Success success, Failure failure) = 0;
    virtual void DeleteMapping(const std::string& id, engine::OwnerRef owner, Success success, Failure failure) = 0;
};
inline const di::Register<IdMapper> idMapperInterface("gs.idmapper.IdMapper");
}
