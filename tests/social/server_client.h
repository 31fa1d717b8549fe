#pragma once
#include "services/social/player_identity_access.h"
#include "tests/services/client/local_client.h"
#include "tests/support/player_test.h"

// The game services without the SDK, with a server that a test plays: it reads what was asked, and answers when it wants.
class ServerClient : public LocalClient {
public:
    std::string Take() {
        std::string names;
        for (auto& call : calls) names += call.Endpoint + " ";
        return names;
    }

    // Answers the oldest call, or the first of that name.
    void Answer(const gs::data::Dictionary& result, std::string_view name = {}) {
        auto call = std::ranges::find_if(calls, [&](auto& each) { return name.empty() || each.Endpoint == name; });
        ASSERT_NE(call, calls.end()) << name;
        auto answered = std::move(*call);
        calls.erase(call);
        bool isRefused = !result;
        if (!isRefused) result.Set("status", "ok");
        auto response = answered.Read(gs::data::Data::Obj("status", !isRefused, "r", result));
        answered.Finish(response.Status);
    }
    void Refuse(std::string_view name = {}) { Answer(nullptr, name); }

    bool HasServer() const override { return true; }
    IPlayerIdentityAccess* PlayerIdAccess() override { return identities; }

    std::vector<OpCall> calls;
    IPlayerIdentityAccess* identities = nullptr;

protected:
    void Send(OpCall call) override { calls.push_back(std::move(call)); }
};
inline const engine::Register<ServerClient> serverClient("ServerClient");

using ServerTest = PlayerTestWith<ServerClient>;
