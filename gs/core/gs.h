#pragma once
#include "engine/base/callback.h"
#include "engine/base/owner.h"
#include "gs/data/value.h"
#include <optional>
#include <string>

namespace gs {

class Client;

// Receives the answer of an operation that the server does. A key "_error" in it means failure.
using AsyncOpCallback = engine::Callback<void(const data::Dictionary& answer)>;

// The way into the SDK. A game starts one instance from a descriptor and reaches everything through its client:
//     GS::Init(descriptor, this, [this] { ... GS::Api() ... });
// Further instances can live beside it, each under an identifier of its own.
class GS {
public:
    // None stands for the instance that Api() answers. Any other one is the name of a folder, for the files of its instance.
    using Identifier = std::optional<std::string>;
    static constexpr const char* NULL_KEY = "#null#";

    // Builds the services of an instance. It is started in a later frame, and then calls back. Whatever is wrong with
    // the descriptor is an APIError.
    static void Init(const data::Dictionary& apiDescriptor, engine::OwnerRef owner, engine::Callback<void()> callback,
                     const Identifier& identifier = {});

    // Raises an APIError before Init.
    static Client& Api();

    static Client* GetAPI(const Identifier& identifier);

    // Ends one instance, whatever state it is in. Its pending changes are written.
    static void Reset(const Identifier& identifier);

    // Ends all instances.
    static void Reset();

    // Sets a debug flag for all later instances and answers its old value.
    static data::Value Debug(std::string_view flag, const data::Value& value);
};
}
