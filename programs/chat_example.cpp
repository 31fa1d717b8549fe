#include "engine/base/scheduler.h"
#include "engine/platform/app.h"
#include "engine/platform/device.h"
#include "engine/scene/frame.h"
#include "gs/clients/chat/chat_manager.h"
#include "gs/clients/display/display_manager.h"
#include "gs/clients/gifting/gifting.h"
#include "gs/core/client.h"
#include "gs/core/gs.h"
#include "gs/core/tavik/internal_tavik_helper.h"
#include "gs/data/data.h"
#include <iostream>
#include <poll.h>
#include <unistd.h>

// Two or more people in one chat, each in a terminal of their own:
//     backend
//     chat_example Mia orchard
//     chat_example Tom orchard
// What somebody types is said to all. "ask apple" asks for an apple, and "give" gives what was asked for last. While the
// backend is away, lines wait; they arrive once it is back, also after a restart of this program. Ctrl+D ends it.

using namespace gs;
using chat::ChatMessage, chat::ChatMessageType;
using data::Data;

namespace {

class Talker : public engine::Owner {
public:
    Talker(std::string name, std::string channel) : _name(std::move(name)), _channel(std::move(channel)) {}

    // Called when the SDK has started.
    void Open() {
        auto& chat = GS::Api().ChatManager();
        chat.Received.Register(this, [this](const chat::ChatEventArgs& event) {
            for (auto& line : event.Messages) Hear(line);
        });
        chat.Error.Register(this, [this](const chat::ChatEventArgs& event) {
            std::cout << "(" << event.Error << ")" << std::endl;
            JoinLater();
        });
        Join();
        engine::Schedule->Timer(this, 0.1f, 0.1f, [this] { Listen(); });
    }

private:
    // The chat is for players whom the server knows. So the name goes there first.
    void Join() {
        _isWaiting = false;
        // Without the server this fails, too, but from then on lines can wait for it.
        auto connect = [this](const auto&) {
            auto& chat = GS::Api().ChatManager();
            chat.Connect(_channel, chat.LastMessage());
        };
        GS::Api().DisplayManager().ChangeDisplay(_name, {}, nullptr, this, connect, connect);
    }

    // After a failure the chat goes on by itself, unless the connection is gone.
    void JoinLater() {
        if (GS::Api().ChatManager().IsConnected() || std::exchange(_isWaiting, true)) return;
        engine::After(this, 3, [this] { Join(); });
    }

    void Hear(const ChatMessage& line) {
        bool isOwn = line.Name == _name;
        if (line.Tag == ChatMessageType::TEXT) std::cout << line.Name << ": " << line.Body << std::endl;
        if (line.Tag == ChatMessageType::GIFT_REQUEST) {
            std::cout << line.Name << " asks for: " << line.Item << std::endl;
            if (!isOwn) _asked = line.Request;
        }
        // Only whoever has asked can accept it.
        if (line.Tag == ChatMessageType::GIFT_RECEIVE && !isOwn)
            GS::Api().Gifting().Accept(
                _channel, line.Request, this, [this](bool success, const data::Dictionary& gift) {
                    if (success) std::cout << "You got: " << Data::Get<std::string>(gift, "type") << std::endl;
                });
    }

    void Listen() {
        pollfd input{STDIN_FILENO, POLLIN, 0};
        while (poll(&input, 1, 0) > 0) {
            char letter = 0;
            if (read(STDIN_FILENO, &letter, 1) < 1) return engine::App->Quit();
            if (letter != '\n')
                _typed += letter;
            else if (!_typed.empty())
                Say(std::exchange(_typed, {}));
        }
    }

    void Say(const std::string& text) {
        auto& chat = GS::Api().ChatManager();
        if (text.starts_with("ask "))
            GS::Api().Gifting().Request(_channel, text.substr(4), nullptr, this, {});
        else if (text == "give")
            GS::Api().Gifting().Fulfill(_channel, _asked, this, [this](bool success, const data::Dictionary&) {
                if (!success) return;
                auto notice = *GS::Api().ChatManager().CreateMessage(ChatMessageType::GIFT_RECEIVE, "");
                notice.Request = _asked;
                GS::Api().ChatManager().Send(notice);
            });
        else
            chat.Send(*chat.CreateMessage(ChatMessageType::TEXT, text));
    }

    const std::string _name, _channel;
    std::string _typed;

    // The last request of somebody else.
    std::string _asked;

    bool _isWaiting = false;
};

// The SDK asks the app who this device is. A real one has a service for that.
class Identity : public tavik::IdentityProvider {
public:
    std::string GetTAVIK() override { return engine::Device->UniqueId(); }
};
const engine::Register<Identity> identity("gs.tavik.TavikManager");
}

int main(int count, char** arguments) {
    if (count != 3) {
        std::cerr << "Usage: chat_example NAME CHANNEL\n";
        return 2;
    }
    // Each name is a device of its own, with its own folders.
    std::string name = arguments[1];
    engine::Device->AppId = "chat_example-" + name;
    Talker talker(name, arguments[2]);
    auto descriptor = Data::Obj(
        "gameId", "chat_example", "version", 2, "platform", "android", "appVersion", "1.0.0", "locale", "en_US",
        "store", "android", "deviceIdentifier", engine::Device->AppId, "http",
        Data::Obj("url", "http://localhost:8080/gs/"), "chat", Data::Obj("url", "http://localhost:8080/chat/"), "di",
        Data::Obj("gs.security.Authentication", "gs.security.HMACAuthentication", "gs.configurationv2.ConfigurationV2",
                  "gs.configurationv2.NullConfigurationV2"));
    GS::Init(descriptor, talker, [&] { talker.Open(); });
    engine::StartOptions options;
    options.Headless = true;
    int exitCode = engine::App->Run(options);
    // Lines that have not arrived are written now.
    GS::Reset();
    engine::ResetEngine();
    return exitCode;
}
