/*
 * Drives the chat service through ChatManagerAccess, with a channel whose connection, lines and
 * errors come from the test. What the player writes goes from the service through the access to
 * the channel's sent list. What the channel brings goes the other way into the history, with a
 * stop while names are fetched. The channel notes each connect and disconnect in one string, which
 * shows when the access reconnects and from which line.
 */
#include "social/chat/chat_manager_access.h"
#include "social/friends/player_identity_access.h"
#include "tests/social/server_client.h"

namespace {

using gs::chat::ChatMessage, gs::chat::ChatMessageType, gs::data::Data;

// A channel that connects when the test says so.
struct Channel : gs::chat::NullChatManager {
    // Only notes the call, for example "otters-1 " for a start without any line. The test sets
    // isConnected itself, so an attempt can stay open as long as it likes.
    bool Connect(const std::string& topic, int last) override {
        calls += topic + std::to_string(last) + " ";
        lastMessage = last;
        return true;
    }
    void Disconnect() override {
        calls += "left ";
        isConnected = false;
        Disconnected.Invoke();
    }
    bool IsConnected() const override { return isConnected; }
    int LastMessage() const override { return lastMessage; }
    std::optional<ChatMessage> CreateMessage(ChatMessageType tag, const std::string& body, const std::string& userTag,
                                             const gs::data::Value& userData) override {
        ChatMessage message;
        // A counter instead of a clock gives each message its own time and keeps them in order.
        message.Timestamp = ++time;
        message.Tag = tag;
        message.Source = "local";
        message.Body = body;
        message.UserTag = userTag;
        message.UserData = userData;
        return message;
    }
    void Send(const ChatMessage& message) override { sent.push_back(message); }
    void Bring(std::vector<ChatMessage> lines) {
        // Counted before the lines are moved away. From -1, six lines lead to 5, the number the
        // next connect must name.
        lastMessage += int(lines.size());
        Received.Invoke({.Messages = std::move(lines), .LastMessage = lastMessage});
    }
    std::string calls;
    std::vector<ChatMessage> sent;
    bool isConnected = false;
    int lastMessage = -1, time = 0;
};

class ChatClient : public ServerClient {
public:
    ChatManagerAccess* ChatAccess() override { return access; }
    IPlayerIdentityAccess* PlayerIdAccess() override { return names; }
    // Both pointers are borrowed: the fixture sets this one, and a test that sets the other has to
    // clear it again.
    ChatManagerAccess* access = nullptr;
    IPlayerIdentityAccess* names = nullptr;
};
const engine::Register<ChatClient> chatClient("ChatClient");

class ChatAccessTest : public PlayerTestWith<ChatClient> {
protected:
    ChatAccessTest() { client->access = &access; }
    static ChatMessage Line(ChatMessageType tag, int time, const char* user = "", const char* userTag = "") {
        ChatMessage line;
        line.Tag = tag;
        line.Timestamp = time;
        line.Source = "oskar";
        line.User = user;
        line.UserTag = userTag;
        return line;
    }
    std::string History() {
        std::string all;
        for (auto& line : chat.History) all += std::string(engine::NameOf(line.Type)) + " ";
        return all;
    }
    // Stands before access, which refers to it, so that it is built first and destroyed last.
    Channel channel;
    IChatService& chat = ServiceManager::ChatService();
    ChatManagerAccess access{channel};
};

// Ten lines and a boast wait while there is no connection, and all go out in the first frame after
// it is there. The boast has no body and carries its score in the user data, so the joined text
// still ends with 9.
TEST_F(ChatAccessTest, WhatIsWrittenOfflineGoesOutInOrder) {
    chat.Connect("otters");
    for (int i = 0; i < 10; i++) chat.Send(std::to_string(i));
    chat.SendBoast("p1", 7, 300);
    engine::RunFrames(3);
    EXPECT_TRUE(channel.sent.empty());
    channel.isConnected = true;
    engine::RunFrames(1);
    std::string all;
    for (auto& line : channel.sent) all += line.Body;
    EXPECT_EQ(all, "0123456789");
    EXPECT_EQ(channel.sent.back().User, "p1");
    EXPECT_EQ(Data::Get<int>(channel.sent.back().UserData, "s"), 300);
}

// Its writer was thrown out and has joined another one.
TEST_F(ChatAccessTest, WhatWaitsForOneClanNeverReachesTheNext) {
    chat.Connect("otters");
    chat.Send("Dear otters");
    // Leaving drops the line that still waits, and what is written between two clans is dropped as
    // well.
    chat.Disconnect("otters");
    chat.Send("Dear otters, why?");
    chat.Connect("owls");
    chat.Send("Dear owls");
    channel.isConnected = true;
    engine::RunFrames(1);
    ASSERT_EQ(channel.sent.size(), 1u);
    EXPECT_EQ(channel.sent[0].Body, "Dear owls");
}

TEST_F(ChatAccessTest, LinesStayInOrderWhileTheServerIsAskedForNames) {
    struct SlowNames : FakePlayerIdentityAccess {
        void FetchDisplay(const std::vector<std::string>&, const FetchCallback& callback) override {
            asked.push_back(callback);
        }
        std::vector<FetchCallback> asked;
    } names;
    client->names = &names;
    chat.Connect("otters");
    channel.isConnected = true;
    channel.Bring({Line(ChatMessageType::TEXT, 1)});
    ASSERT_EQ(names.asked.size(), 1u);
    // This line arrives while the first still waits for names. It has to wait behind it, or the
    // history would begin with the gift.
    channel.Bring({Line(ChatMessageType::GIFT_REQUEST, 2)});
    EXPECT_EQ(History(), "");
    // An answer without any names is enough to let both lines through.
    names.asked[0](std::vector<PlayerData>());
    EXPECT_EQ(History(), "Text RequestGift ");
    // The local object dies before the client, which must not keep a pointer to it.
    client->names = nullptr;
}

TEST_F(ChatAccessTest, AfterAFailureItComesBackWithoutLosingOrDoublingALine) {
    using enum ChatMessageType;
    chat.Connect("otters");
    chat.Connect("otters");
    channel.isConnected = true;
    LogLines log;
    // Six lines arrive and three are shown. The unknown system message is only logged, and the
    // kick of the player's own id "local" and the ban without a user are left out.
    channel.Bring({Line(TEXT, 1), Line(GIFT_REQUEST, 2), Line(SYSTEM, 3, "", "yodel"), Line(CLAN_KICK, 4, "local"),
                   Line(CLAN_KICK, 5, "b"), Line(CLAN_BAN, 6)});
    EXPECT_EQ(History(), "Text RequestGift Kick ");
    EXPECT_EQ(log.Take(), std::vector<std::string>{"unknown system message: yodel"});
    EXPECT_EQ(std::exchange(channel.calls, ""), "otters-1 ") << "a line can't throw anybody out";

    channel.isConnected = false;
    // Three errors in a row lead to one new attempt. It names 5, the last of the six lines
    // received, so the server need not begin from the start.
    for (int i = 0; i < 3; i++) channel.Error.Invoke({});
    engine::RunSeconds(16);
    EXPECT_EQ(std::exchange(channel.calls, ""), "otters5 ");
    channel.Error.Invoke({});
    engine::RunSeconds(31);
    EXPECT_EQ(std::exchange(channel.calls, ""), "otters5 ");
    channel.Error.Invoke({});
    // The return of the network does not wait for the planned attempt. It connects at once and
    // replaces that attempt, so the 61 seconds after it bring no second call.
    for (int i = 0; i < 2; i++) access.OnNetworkAvailable();
    engine::RunSeconds(61);
    EXPECT_EQ(std::exchange(channel.calls, ""), "otters5 ") << "at once, and only once";
    channel.isConnected = true;
    // The line with time 1 is already in the history and is dropped, while the one with time 7 is
    // added.
    channel.Bring({Line(TEXT, 1), Line(TEXT, 7)});
    EXPECT_EQ(History(), "Text RequestGift Kick Text ");

    chat.Disconnect("otters");
    // Long enough for a planned attempt to show itself, but after leaving none may follow.
    engine::RunSeconds(400);
    EXPECT_EQ(channel.calls, "left ");
    EXPECT_TRUE(chat.Channels.empty());
    EXPECT_EQ(History(), "") << "the next clan would read it";
}
}
