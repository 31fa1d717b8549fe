#include "engine/net/sockets.h"
#include "gs/clients/companion/companion_messages.h"
#include "gs/data/data.h"
#include "gs/data/json.h"
#include "programs/usage.h"
#include <iostream>
#include <unistd.h>

// Finds the game that runs on this machine, reads its settings and tries out others:
//     ./play --localhost
//     companion
//     Board.CascadeSpeed        shows a setting, or null if neither the server nor the companion has set it
//     Board.CascadeSpeed 3      changes it until the game ends; the next level plays by it
//     reset                     brings the old ones back that stand in content/Configs. All others end with the game
// Ctrl+D ends the link.

using namespace gs::companion;
using gs::data::Data, gs::data::Dictionary, gs::data::JSON, gs::data::Value;

namespace {

// Game and companion hear each other on the same port, so each has an address of its own.
constexpr const char* GameAddress = "127.0.0.1";
constexpr const char* OwnAddress = "127.0.0.2";

// Waits until there is an answer, for five seconds at most.
template <class F> auto Await(F answer) {
    for (int i = 0; i < 500; i++) {
        if (auto found = answer()) return found;
        usleep(10'000);
    }
    throw std::runtime_error("The game doesn't answer");
}

class Link {
public:
    Link() : _calls(CompanionSetting::OZM_COMPANION_PORT, OwnAddress) {
        // The game may still be starting.
        auto answer = Await([this, calls = 0]() mutable {
            if (calls++ % 50 == 0) Call("{signature:'companion',id:'companion'}");
            return _calls.Receive();
        });
        std::cout << "Found " << SocketDataReader::StripPrefix(answer.value().Bytes) << std::endl;
        engine::TcpListener listener(OwnAddress);
        Call("{signature:'companion',id:'connect',ip:'" + std::string(OwnAddress) +
             "',port:" + std::to_string(listener.Port()) + "}");
        _connection = Await([&] { return listener.Accept(); });
    }

    void Send(const Dictionary& message) {
        _connection->Send(SocketDataReader::StringToBytesWithPrefix(JSON::Stringify(message)));
    }
    Dictionary Ask(const Dictionary& message) {
        Send(message);
        auto next = [this]() -> std::optional<std::string> {
            auto messages = _reader.Take(_connection->Receive().value());
            return messages.empty() ? std::nullopt : std::optional(messages.front());
        };
        return JSON::Parse<Dictionary>(*Await(next));
    }

private:
    void Call(const std::string& text) {
        _calls.Send(SocketDataReader::StringToBytesWithPrefix(text), GameAddress, CompanionSetting::OZM_COMPANION_PORT);
    }
    engine::UdpSocket _calls;
    std::unique_ptr<engine::TcpConnection> _connection;
    SocketDataReader _reader;
};

void Do(Link& link, const std::string& line) {
    if (line == "reset") {
        link.Ask(Data::Obj("id", CompanionCommand::RESET_CONFIGURATION));
        return;
    }
    std::size_t space = line.find(' ');
    std::string path = line.substr(0, space);
    auto tree = Dictionary::New();
    if (space != line.npos) {
        Data::Set(tree, path, JSON::Parse(line.substr(space + 1)));
        link.Send(Data::Obj("id", CompanionCommand::UPDATE_CONFIGURATION, CompanionUtils::OVERLAY_KEY, tree));
    }
    Data::Set(tree, path, true);
    auto answer = link.Ask(Data::Obj("id", CompanionCommand::READ_CONFIGURATION, "keyPaths", tree));
    std::cout << JSON::Stringify(Data::Opt<Value>(answer, "config." + path)) << std::endl;
}
}

int main(int count, char** arguments) {
    if (count > 1) return ShowUsage(count, arguments, "companion, and then lines such as Board.CascadeSpeed 3");
    try {
        Link link;
        for (std::string line; std::getline(std::cin, line);) try {
                if (!line.empty()) Do(link, line);
            } catch (const gs::Error& error) {
                std::cout << error.Message() << std::endl;
            }
    } catch (const std::exception& error) {
        std::cerr << error.what() << "\n";
        return 1;
    }
    return 0;
}
