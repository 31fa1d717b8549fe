#include "engine/base/scheduler.h"
#include "engine/platform/app.h"
#include "engine/platform/device.h"
#include "engine/scene/frame.h"
#include "gs/clients/chat/chat_manager.h"
#include "gs/clients/clan/clan_manager.h"
#include "gs/clients/display/display_manager.h"
#include "gs/clients/gifting/gifting.h"
#include "gs/core/client.h"
#include "gs/core/gs.h"
#include "gs/core/tavik/internal_tavik_helper.h"
#include "gs/data/data.h"
#include "gs/data/text.h"
#include "programs/usage.h"
#include <deque>
#include <iostream>
#include <map>
#include <poll.h>
#include <unistd.h>

// A clan and its chat. Each person has a terminal of his own:
//     backend
//     chat_example Mia
//     chat_example Tom
// What somebody types is said to the clan, but for these:
//     found NAME       find TEXT       join NAME       leave       kick PLAYER
//     ask THING        give            the last one gives what was asked for last
// While the backend is away, lines wait; they arrive once it is back, also after a restart of this program. Ctrl+D ends it.

using namespace gs;
using chat::ChatMessage, chat::ChatMessageType;
using data::Data;

namespace {

void Show(const std::string& text) { std::cout << text << std::endl; }

// A text in a search, where some signs have a meaning of their own.
std::string Escaped(const std::string& text) {
    std::string escaped;
    for (char letter : text) {
        if (letter == '%' || letter == '_' || letter == '\\') escaped += '\\';
        if (letter == '\'') escaped += '\'';
        escaped += letter;
    }
    return escaped;
}

class Talker : public engine::Owner {
public:
    explicit Talker(std::string name) : _name(std::move(name)) {}

    // Called when the SDK has started.
    void Open() {
        auto& chat = GS::Api().ChatManager();
        chat.Received.Register(this, [this](const chat::ChatEventArgs& event) {
            for (auto& line : event.Messages) Hear(line);
        });
        chat.Error.Register(this, [this](const chat::ChatEventArgs& event) {
            Show("(" + event.Error + ")");
            if (event.ErrorCode == chat::ChatError::BAD_CLAN_OR_USER)
                Clans().syncUser();
            else
                JoinLater();
        });
        Clans().OnConnect.Register(this, [this](const clan::ClanManagerEventArgs&) {
            Show("You are in " + Clans().currentClan()->displayName());
            Join();
        });
        Clans().OnDisconnect.Register(this, [](const clan::ClanManagerEventArgs&) {
            Show("You are in no clan");
            GS::Api().ChatManager().Disconnect();
        });
        // The clan of the last time. A sync may be under way.
        Clans().OnSyncSuccess.Register(this, [this](const clan::ClanManagerEventArgs&) { Join(); });
        engine::Schedule->Timer(this, 0.1f, 0.1f, [this] { Listen(); });
        TellName([](const auto&) {});
    }

private:
    static clan::ClanManager& Clans() { return GS::Api().ClanManager(); }

    // The chat is for players whom the server knows. So the name goes there first.
    void Join() {
        _isWaiting = false;
        auto clan = Clans().currentClan();
        if (!clan || GS::Api().ChatManager().IsConnected()) return;
        // Without the server this fails, too, but from then on lines can wait for it.
        auto connect = [this, id = clan->id()](const auto&) {
            auto& chat = GS::Api().ChatManager();
            bool isSame = std::exchange(_channel, id) == id;
            chat.Connect(id, isSame ? chat.LastMessage() : -1);
        };
        TellName(connect);
    }
    template <class F> void TellName(F done) {
        GS::Api().DisplayManager().ChangeDisplay(_name, {}, nullptr, this, done, done);
    }

    // After a failure the chat goes on by itself, unless the connection is gone.
    void JoinLater() {
        if (GS::Api().ChatManager().IsConnected() || std::exchange(_isWaiting, true)) return;
        engine::After(this, 3, [this] { Join(); });
    }

    void Hear(const ChatMessage& line) {
        bool isOwn = line.Name == _name;
        _ids[line.Name] = line.Source;
        // Who is in the clan comes along with the answer to a request, and the chat's don't count.
        bool isAboutMembers = line.Tag == ChatMessageType::CLAN_JOIN || line.Tag == ChatMessageType::CLAN_LEAVE ||
                              line.Tag == ChatMessageType::CLAN_KICK;
        if (isAboutMembers) Clans().syncUser();
        switch (line.Tag) {
        case ChatMessageType::TEXT:
            if (isOwn && _unheard) _unheard--;
            return Show(line.Name + ": " + line.Body);
        case ChatMessageType::CLAN_JOIN: return Show(line.Name + " has joined");
        case ChatMessageType::CLAN_LEAVE: return Show(line.Name + " has left");
        case ChatMessageType::CLAN_KICK: return Show(NameOf(line.User) + " was thrown out");
        case ChatMessageType::GIFT_REQUEST:
            if (!isOwn) _asked = line.Request;
            return Show(line.Name + " asks for: " + line.Item);
        case ChatMessageType::GIFT_RECEIVE:
            // Only whoever has asked can accept it.
            if (isOwn) return;
            return GS::Api().Gifting().Accept(_channel, line.Request, this,
                                              [](bool success, const data::Dictionary& gift) {
                                                  if (success) Show("You got: " + Data::Get<std::string>(gift, "type"));
                                              });
        default: return;
        }
    }

    std::string NameOf(const std::string& id) const {
        for (auto& [name, known] : _ids)
            if (known == id) return name;
        return "Somebody";
    }

    void Listen() {
        pollfd input{STDIN_FILENO, POLLIN, 0};
        while (!_hasEnded && poll(&input, 1, 0) > 0) {
            char letter = 0;
            _hasEnded = read(STDIN_FILENO, &letter, 1) < 1;
            if (_hasEnded) engine::After(this, 10, [] { engine::App->Quit(); });
            if (letter && letter != '\n') _typed += letter;
            if (letter == '\n' && !_typed.empty()) _lines.push_back(std::exchange(_typed, {}));
        }
        while (!_lines.empty() && !IsBusy()) {
            auto line = std::move(_lines.front());
            _lines.pop_front();
            Do(line);
        }
        if (_hasEnded && _lines.empty() && !IsBusy() && !_unheard) engine::App->Quit();
    }

    // Each line goes by what the ones before it have done: who founds a clan speaks in that one. So it waits for their answers,
    // for the clan and for its channel.
    bool IsBusy() const {
        auto clan = Clans().currentClan();
        return _isAsking || Clans().syncing() || (clan && clan->id() != _channel);
    }

    void Do(const std::string& text) {
        std::size_t space = std::min(text.find(' '), text.size());
        std::string word = text.substr(0, space), rest = text.substr(std::min(space + 1, text.size()));
        auto clan = Clans().currentClan();
        bool needsClan = word != "found" && word != "find" && word != "join";
        if (needsClan && !clan) return Show("(You are in no clan)");
        auto& chat = GS::Api().ChatManager();
        _isAsking = true;
        if (word == "found") return Clans().create(rest, this, Done(), Fail());
        if (!needsClan) return Find(word, rest);
        if (text == "leave") return clan->leave(this, Done(), Fail());
        if (word == "kick") return clan->kick(_ids[rest], this, Done(), Fail());
        if (word == "ask")
            return GS::Api().Gifting().Request(_channel, rest, nullptr, this,
                                               [this](bool, const data::Dictionary&) { _isAsking = false; });
        if (text == "give") return Give();
        _isAsking = false;
        _unheard++;
        chat.Send(*chat.CreateMessage(ChatMessageType::TEXT, text));
    }

    clan::ClanManager::Success Done() {
        return [this](const data::Dictionary&) { _isAsking = false; };
    }
    clan::ClanManager::Failure Fail() {
        return [this](const APIError& error) {
            _isAsking = false;
            Show("(" + error.Message() + ")");
        };
    }

    // Shows all clans whose name holds the text, or joins the one that has it.
    void Find(const std::string& word, const std::string& text) {
        bool joins = word == "join";
        std::string pattern = Escaped(data::LowerCase(text));
        if (!joins) pattern = "%" + pattern + "%";
        auto found = [joins, this](const data::Dictionary& result) {
            _isAsking = false;
            auto clans = Data::Get<data::List>(result, "clans");
            if (!clans.Count()) Show("(There is none)");
            for (const data::Value& each : clans) {
                auto clan = each.As<clan::ClanPtr>();
                if (!joins) {
                    Show(clan->displayName());
                    continue;
                }
                _isAsking = true;
                return clan->join(nullptr, this, Done(), Fail());
            }
        };
        Clans().search(Data::Arr("lower(d.name) like '" + pattern + "' escape '\\'"), Data::Arr("d.name"), 10, 0, this,
                       found, Fail());
    }

    void Give() {
        GS::Api().Gifting().Fulfill(_channel, _asked, this, [this](bool success, const data::Dictionary&) {
            _isAsking = false;
            if (!success) return;
            auto notice = *GS::Api().ChatManager().CreateMessage(ChatMessageType::GIFT_RECEIVE, "");
            notice.Request = _asked;
            GS::Api().ChatManager().Send(notice);
        });
    }

    const std::string _name;

    // What is being typed, and the lines that wait for the server.
    std::string _typed;
    std::deque<std::string> _lines;
    bool _isAsking = false, _hasEnded = false;

    // Own lines that haven't come back from the server yet.
    int _unheard = 0;

    // The id of the clan.
    std::string _channel;

    // Of everybody who has said something.
    std::map<std::string, std::string> _ids;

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
    if (count != 2 || AsksForHelp(count, arguments)) return ShowUsage(count, arguments, "chat_example NAME");
    // Each name is a device of its own, with its own folders.
    std::string name = arguments[1];
    engine::Device->AppId = "chat_example-" + name;
    Talker talker(name);
    auto descriptor = Data::Obj(
        "gameId", "chat_example", "version", 2, "platform", "android", "appVersion", "1.0.0", "locale", "en_US",
        "store", "android", "deviceIdentifier", engine::Device->AppId, "http",
        Data::Obj("url", "http://localhost:8080/gs/"), "chat", Data::Obj("url", "http://localhost:8080/chat/"), "di",
        Data::Obj("gs.security.Authentication", "gs.security.HMACAuthentication", "gs.configurationv2.ConfigurationV2",
                  "gs.configurationv2.NullConfigurationV2", "gs.clan.ClanManager", "gs.clan.AsyncOpClanManager"));
    GS::Init(descriptor, talker, [&] { talker.Open(); });
    engine::StartOptions options;
    options.Headless = true;
    int exitCode = engine::App->Run(options);
    // Lines that have not arrived are written now.
    GS::Reset();
    engine::ResetEngine();
    return exitCode;
}
