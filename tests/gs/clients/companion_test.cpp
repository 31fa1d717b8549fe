/*
 * Plays a development tool that talks to a running instance of the SDK over sockets. A datagram
 * asks the game who it is or tells it where to connect; the game then opens a TCP connection back
 * to the tool, and messages with a length prefix read, overlay and reset its settings. The fixture
 * puts the game at own address 7 and the tool at 8, and its helpers run the engine briefly so that
 * the game can answer. One test follows a whole session, the other sends calls and streams that
 * must be turned down.
 */
#include "gs/clients/companion/udp_companion_service.h"
#include "gs/config/configuration/configuration.h"
#include "gs/core/backend/backend.h"
#include "gs/core/companion/companion_timeout_service.h"
#include "gs/core/environment/environment.h"
#include "gs/core/metrics/metrics_service.h"
#include "tests/gs/clients/clients_test.h"
#include "tests/gs/sdk_lines.h"
#include "tests/support/own_address.h"

using namespace gs;
using companion::CompanionSetting, companion::SocketDataReader;

namespace {

class CompanionTest : public ClientsTest {
protected:
    // Hides the Start of ClientsTest and goes straight to ConnectedTest, since the companion
    // service, its address and the settings must be in the descriptor before the instance starts.
    void Start() {
        auto descriptor = Descriptor();
        Data::Get<data::Dictionary>(descriptor, "di")
            .Set("gs.companion.CompanionService", "gs.companion.UDPCompanionService");
        Data::Set(descriptor, "companion.address", OwnAddress(7));
        descriptor.Set("config0", Data::Obj("a", 1, "b", Data::Obj("c", 2, "d", 3), "e", 4, "g", Data::Arr(1)));
        ConnectedTest::Start(descriptor);
    }
    void Call(const std::string& text) {
        // The four characters fill the place of the length prefix, which the game's own datagrams
        // carry as well and StripPrefix takes off.
        tool.Send("1234" + text, OwnAddress(7), CompanionSetting::OZM_COMPANION_PORT);
        engine::RunSeconds(0.1f);
    }
    std::unique_ptr<engine::TcpConnection> Connect() {
        Call("{signature:'companion',id:'connect',ip:'" + OwnAddress(8) + "',port:" + std::to_string(listener.Port()) +
             "}");
        auto connection = listener.Accept();
        engine::RunSeconds(0.1f);
        return connection;
    }

    // The answers that have come, one after the other.
    std::string Heard(engine::TcpConnection& connection) {
        engine::RunSeconds(0.1f);
        std::string answers;
        for (auto& answer : reader.Take(connection.Receive().value_or(""))) answers += answer + " ";
        return answers;
    }
    static engine::Ref<CompanionDisplay> Display() { return engine::FindComponent<CompanionDisplay>(); }

    // Has the same port as the game, which works because the two are bound to different addresses.
    engine::UdpSocket tool{CompanionSetting::OZM_COMPANION_PORT, OwnAddress(8)};
    engine::TcpListener listener{OwnAddress(8)};
    SocketDataReader reader;
};

TEST_F(CompanionTest, FindsTheGameAndReadsItsSettings) {
    Start();
    Call("{signature:'companion',id:'companion'}");
    auto answer = tool.Receive();
    ASSERT_TRUE(answer);
    auto manifest = JSON::Parse<data::Dictionary>(SocketDataReader::StripPrefix(answer->Bytes));
    EXPECT_EQ(Data::Get<std::string>(manifest, "id") + Data::Get<std::string>(manifest, "gameId"), "gsgarden");
    EXPECT_EQ(Display()->DeviceId(), device.substr(0, 4));
    EXPECT_FALSE(Display()->Visible());

    auto connection = Connect();
    ASSERT_TRUE(connection);
    EXPECT_TRUE(Display()->Visible());
    // One message in ten pieces, and two in one.
    std::string ping = SocketDataReader::StringToBytesWithPrefix(R"({"id":"ping"})");
    std::string read = SocketDataReader::StringToBytesWithPrefix(
        R"({"id":"readConfiguration","keyPaths":{"a":true,"b":{"c":1},"e":{"x":1},"f":true}})");
    // With a prefix of 4 bytes and 81 of JSON, size() / 9 is 9, so nine pieces of 9 bytes go out
    // and a tenth with the last 4.
    for (std::size_t i = 0; i < read.size(); i += read.size() / 9) {
        connection->Send(read.substr(i, read.size() / 9));
        engine::RunSeconds(0.1f);
    }
    connection->Send(ping + SocketDataReader::StringToBytesWithPrefix(R"({"id":"readMetrics"})"));
    // The key paths act as a filter: b.d wasn't asked for, e is a number and so has no x, and f
    // doesn't exist, so all three are left out without an error.
    EXPECT_EQ(Heard(*connection), R"({"id":"configuration","config":{"a":1,"b":{"c":2}}} )"
                                  R"({"id":"pong"} {"id":"metrics","metrics":[]} )");

    auto order = [&](const char* text) { connection->Send(SocketDataReader::StringToBytesWithPrefix(text)); };
    order(R"({"id":"update","overlay":{"a":5}})");
    EXPECT_EQ(Heard(*connection), "");
    EXPECT_EQ(Data::Get<int>(Api().Config(), "a"), 5);
    // A list has no such entry.
    order(R"({"id":"update","overlay":{"g":{"x":5}}})");
    EXPECT_EQ(Heard(*connection), "");
    order(R"({"id":"reset"})");
    EXPECT_EQ(Heard(*connection), R"({"id":"configuration","config":{"a":1,"b":{"c":2,"d":3},"e":4,"g":[1]}} )");

    // A new link takes the place of the old one, whose end changes nothing.
    auto next = Connect();
    ASSERT_TRUE(next);
    connection.reset();
    next->Send(ping);
    EXPECT_EQ(Heard(*next), R"({"id":"pong"} )");
    next.reset();
    engine::RunSeconds(0.1f);
    EXPECT_FALSE(Display()->Visible());
}

TEST_F(CompanionTest, NobodyElseCanUseIt) {
    Start();
    SDKLines log;
    // Nobody is called by strangers, and the app connects to the caller only.
    Call("{id:'companion'}");
    EXPECT_FALSE(tool.Receive());
    Call("{signature:'companion',id:'connect',ip:'" + OwnAddress(9) + "',port:" + std::to_string(listener.Port()) +
         "}");
    EXPECT_FALSE(listener.Accept() || Display()->Visible());
    Call("{signature:'companion',id:'connect'}");
    Call("nonsense");
    Call("{signature:'companion'}");
    // The five calls above leave four lines in all, so not each of them is logged.
    EXPECT_EQ(std::ranges::count(log.text, '\n'), 4) << log.text;

    // The first prefix is a length that can't be right, the second announces 3 bytes that are
    // valid JSON but a list instead of an object. The size 7 is given since the zero bytes would
    // end a C string; in the first text it takes in the closing zero.
    for (const char* bytes : {"\xFF\xFF\xFF\xFF{}", "\x00\x00\x00\x03[1]"}) {
        auto connection = Connect();
        ASSERT_TRUE(connection) << "whatever came before";
        log.Take();
        connection->Send(std::string(bytes, 7));
        engine::RunSeconds(0.1f);
        EXPECT_FALSE(connection->Receive());
        EXPECT_TRUE(log.Take().starts_with("Error reading stream"));
        EXPECT_FALSE(Display()->Visible());
    }
}
}
