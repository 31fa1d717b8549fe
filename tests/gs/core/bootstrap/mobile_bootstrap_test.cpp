/*
 * Starts the SDK with the mobile bootstrap against a backend in the same process, and compares the
 * player's tree in the client with the tree that the backend has stored. StartApp resets the SDK
 * and waits until it has begun, so a second StartApp within a test is a restart. Disturb spoils
 * answers, Commit and Kill settle which local changes outlast the app, and Asked tells which
 * requests a start has made.
 */
#include "gs/state/persist/persistence.h"
#include "tests/gs/connected_test.h"

using namespace gs;
using data::Data;

namespace {

class MobileBootstrapTest : public ConnectedTest {
protected:
    data::Dictionary Description() const {
        // Descriptor builds a new dictionary at each call, so the entry added here reaches no
        // other start.
        auto descriptor = Descriptor();
        Data::Get<data::Dictionary>(descriptor, "di").Set("gs.bootstrap.Bootstrap", "gs.bootstrap.MobileBootstrap");
        return descriptor;
    }
    void StartApp() { Start(Description()); }
    // Keys come out in order, not as they were set: birds is set after coins below and yet stands
    // first.
    static std::string Text(const data::Dictionary& tree) { return JSON::StringifyWithOrder(tree); }

    // The backend handles a request before Disturb is called. Offline therefore means that the
    // answer is spoilt, while the request still arrives.
    void SetOnline(bool isOnline) {
        Disturb = nullptr;
        if (!isOnline)
            Disturb = [](const std::string&, backend::HttpAnswer& answer) {
                answer = {.status = 500, .body = "nobody is there"};
            };
    }
};

TEST_F(MobileBootstrapTest, TheGameBeginsWithTheNewestState) {
    StartApp();
    Set("coins", 1);
    engine::RunSeconds(5);
    // Another device of this player has gone on.
    auto& tree = world->Players().SignIn(device).CurrentTree();
    tree.Change(Data::Obj("coins", 2), "other");
    StartApp();
    // The 2 was put into the backend alone, so the start must have fetched it before it ended.
    EXPECT_EQ(Text(Api().State()), R"({"coins":2})");
    engine::RunSeconds(5);
    EXPECT_EQ(Text(Stored()), R"({"coins":2})");

    // An answer with nothing useful in it must not hold up the start. StartApp itself checks that
    // it ends within ten seconds.
    Disturb = [](const std::string&, backend::HttpAnswer& answer) { answer.body = R"({"s":{}})"; };
    StartApp();
}

TEST_F(MobileBootstrapTest, WhatWasDoneOfflineFollows) {
    StartApp();
    Set("coins", 1);
    engine::RunSeconds(5);
    SetOnline(false);
    Set("coins", 2);
    engine::RunSeconds(0.2f);
    // Kill brings back the files as they are before the reset, so the change has to be written by
    // now.
    Api().Persistence().Commit();
    Kill();
    SetOnline(true);
    // Empties the record, so that the check for srcv covers just the requests after the restart.
    Asked();
    StartApp();
    EXPECT_EQ(Text(Api().State()), R"({"coins":2})");
    engine::RunSeconds(5);
    EXPECT_EQ(Text(Stored()), R"({"coins":2})");
    EXPECT_TRUE(Asked().find("srcv") == std::string::npos);

    // Now the answer to an upload is lost, and there is another change before the kill.
    Disturb = [&](const std::string&, backend::HttpAnswer& answer) { answer.manner = backend::HttpAnswer::Lost; };
    // The backend can have stored this upload although the client hears nothing of it. Both sides
    // must still end with the same tree.
    Set("coins", 3);
    engine::RunSeconds(1);
    Set("birds", 1);
    engine::RunSeconds(1);
    Api().Persistence().Commit();
    Kill();
    SetOnline(true);
    StartApp();
    engine::RunSeconds(5);
    EXPECT_EQ(Text(Api().State()), R"({"birds":1,"coins":3})");
    EXPECT_EQ(Text(Stored()), R"({"birds":1,"coins":3})");
}

// An older version of the game has left the id of its player, and nothing else.
TEST_F(MobileBootstrapTest, AnOldPlayerIsAskedForUntilTheServerAnswers) {
    auto& players = world->Players();
    players.TreeOf("fb17").Change(Data::Obj("coins", 9), "other");
    players.Save(players.TreeOf("fb17"));
    Start();
    // The store of the running app writes the old record.
    struct Old : persist::Persistable {
        std::uint32_t PersistableVersion() const override { return 4; }
        void recover(const std::string&, std::uint32_t, const data::Dictionary&) override {}
        data::Dictionary persist(const std::string&) override { return Data::Obj("sid", "fb17"); }
    } record;
    auto handle = Api().Persistence().Register(record, "gs.state.BootstrappableDeviceStateManager");
    Api().Persistence().Commit();
    handle.reset();

    SetOnline(false);
    StartApp();
    // The failed start leaves no id behind, but the old record must outlast it, because the next
    // start needs it.
    EXPECT_FALSE(Api().SocialId());
    engine::RunSeconds(2);
    SetOnline(true);
    Asked();
    StartApp();
    EXPECT_TRUE(Asked().starts_with("sbs "));
    EXPECT_EQ(Api().SocialId(), "fb17");
    EXPECT_EQ(Text(Api().State()), R"({"coins":9})");
    Set("coins", 10);
    engine::RunSeconds(5);
    // The change goes into the tree of the old player, which now belongs to this device.
    EXPECT_EQ(Text(world->Players().TreeOf("fb17").state), R"({"coins":10})");
    Asked();
    StartApp();
    EXPECT_TRUE(Asked().starts_with("dsu ")) << "once is enough";
}
}
