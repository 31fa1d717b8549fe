/*
 * Asks the server which identities belong to social ids, and adds or removes a mapping for the
 * connected player. Each method wraps its callbacks in a Helper, which sends the operation and
 * turns error codes into typed errors. GetIdentity, AddMapping and DeleteMapping concern the
 * player's own social id and get their helper from ForConnected; GetIdentities works without a
 * connection.
 */
#include "gs/clients/idmapper/async_op_id_mapper.h"
#include "gs/clients/ids.h"
#include "gs/data/data.h"
#include "gs/data/format.h"
#include "gs/state/state_manager.h"

namespace gs::idmapper {

using data::Data;

namespace {
const di::Register<AsyncOpIdMapper, async::AsyncOpManager, state::StateManager>
    registered("gs.idmapper.AsyncOpIdMapper");
}

// Gives the server's numbered errors the types that callers know from this mapper.
class AsyncOpIdMapper::Helper : public async::AsyncOpHelper {
public:
    using AsyncOpHelper::AsyncOpHelper;

protected:
    std::unique_ptr<APIError> MapErrorCode(const async::AsyncOpError& error) const override {
        switch (error.Code) {
        case 1: return std::make_unique<GameIdMismatchError>(error.Message);
        case 2: return std::make_unique<IdentifierDoesNotExistError>(error.Message);
        case 3: return std::make_unique<NetworkPropertyNotFoundError>(error.Message);
        case 4: return std::make_unique<NetworkNotFoundError>(error.Message);
        // The same type that ForConnected reports from the device, so callers handle both alike.
        case 5: return std::make_unique<UserNotSociallyConnectedError>();
        default:
            return std::make_unique<APIError>(
                data::Format("Unexpected error: {0} {1} {2}", error.CodeString, error.Class, error.Message));
        }
    }
};

std::shared_ptr<AsyncOpIdMapper::Helper> AsyncOpIdMapper::ForConnected(engine::OwnerRef owner, Success success,
                                                                       Failure failure) const {
    auto helper = std::make_shared<Helper>(_manager, owner, std::move(success), std::move(failure));
    if (!_stateManager.IsSocialConnected()) helper->CallFailure(UserNotSociallyConnectedError());
    return helper;
}

void AsyncOpIdMapper::GetIdentity(engine::OwnerRef owner, Success success, Failure failure) {
    auto helper = ForConnected(owner, std::move(success), std::move(failure));
    // An id can hold dots, so it is no path.
    auto own = [this](const data::Dictionary& identities) {
        // The social id is read again when the answer arrives. If the player has changed since the
        // request, the entry isn't found and the operation fails instead of giving one player the
        // identity of another.
        const data::Value* identity = identities.Find(_stateManager.SocialId().value_or(""));
        if (!identity || !identity->IsDictionary()) throw APIError("The answer is about somebody else");
        return identity->AsDictionary();
    };
    helper->CallAsyncOp("idmapper.get", Data::Obj("ids", Data::Arr(_stateManager.SocialId().value_or(""))), own);
}

void AsyncOpIdMapper::GetIdentities(const std::vector<std::string>& socialIds, engine::OwnerRef owner, Success success,
                                    Failure failure) {
    auto helper = std::make_shared<Helper>(_manager, owner, std::move(success), std::move(failure));
    // An empty list is answered at once with an empty dictionary, and the server isn't asked.
    if (socialIds.empty()) return helper->CallSuccess(data::Dictionary::New());
    helper->CallAsyncOp("idmapper.get", Data::Obj("ids", ListOf(socialIds)));
}

void AsyncOpIdMapper::AddMapping(const std::string& id, engine::OwnerRef owner, Success success, Failure failure) {
    // Only the other id is sent; the player's own isn't among the parameters.
    ForConnected(owner, std::move(success), std::move(failure))->CallAsyncOp("idmapper.add", Data::Obj("to", id));
}
void AsyncOpIdMapper::DeleteMapping(const std::string& id, engine::OwnerRef owner, Success success, Failure failure) {
    ForConnected(owner, std::move(success), std::move(failure))->CallAsyncOp("idmapper.del", Data::Obj("to", id));
}
}
