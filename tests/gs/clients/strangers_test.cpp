/*
 * Sends the backend requests that the game itself would not make, and checks that neither the
 * server nor another player suffers from them. Most go straight to an operation or request handler
 * through Do or Find, past the client, so a Refusal reaches the test as an exception. The client
 * plays the other side, the player who wants to go on, and Become decides who that is. The tests
 * with inhabitants also move a ClanLife by hand, since joining by request and answers to lines
 * depend on its Step.
 */
#include "backend/chat.h"
#include "backend/clan_life.h"
#include "backend/clans.h"
#include "backend/inhabitants.h"
#include "gs/clients/display/display_manager.h"
#include "gs/clients/inbox/inbox.h"
#include "tests/gs/clients/clients_test.h"

using namespace gs;

namespace {

// Somebody who writes requests without the game's help, beside a player who wants to go on.
class StrangersTest : public ClientsTest {
protected:
    // Deleting the files makes the client start without any memory of the player before. The
    // device has to be set ahead of Start, which signs in with it.
    void Become(const std::string& name) {
        DeleteFiles();
        device = name;
        Start();
    }
    backend::Player& Player(const std::string& name) { return world->Players().SignIn(name); }

    // Has the server do an operation for somebody, as if it had been asked to.
    static data::Value Do(backend::Player& player, const char* operation, const data::Dictionary& params) {
        return backend::Operation::Find(operation)(player, params);
    }
    // Wraps the number 1 in that many lists: Nested(2) is [[1]], and Nested(0) is the bare 1.
    static data::Value Nested(int levels) {
        data::Value nested = 1;
        for (int i = 0; i < levels; i++) nested = Data::Arr(nested);
        return nested;
    }
};

TEST_F(StrangersTest, NobodyShutsABoxOrHidesFriends) {
    auto& tom = Player("tom");
    Become("mia");
    Set("maxLevel", "far");
    Set("levels", 7);
    engine::RunSeconds(3);
    // Each could be read here, but no longer inside the answer to whom it is for, nor by the server after a restart.
    std::string told;
    Api().inbox().Send(tom.id, "Gift", "", Data::Obj("type", Nested(508)), this,
                       [&](bool success) { told = success ? "sent" : "refused"; });
    engine::RunSeconds(3);
    EXPECT_EQ(told, "refused");
    EXPECT_NE(Ask([&](auto success, auto failure) {
                  Api().DisplayManager().ChangeDisplay("Mia", {}, Data::Obj("a", Nested(508)), this, std::move(success),
                                                       std::move(failure));
              }),
              "done");
    // Neither an id of 100'002 characters nor the name of an inhabitant may be taken on as one's
    // own.
    for (const std::string& id : {"ov" + std::string(100'000, 'x'), std::string("inhabitant Fern")})
        EXPECT_TRUE(backend::Request::Find("dsu")(Player("mia"), Data::Obj("s", id)).Has("m")) << id.substr(0, 20);

    auto friends = Data::Obj("friends", Data::Arr(Player("mia").id), "level", 3);
    Become("tom");
    // Mia's maxLevel is the text "far". Her friend gets 0 for it, and the rest of the answer stays
    // whole.
    EXPECT_EQ(JSON::Stringify(Data::Opt<data::Value>(Call("GetFriendsMapDataOp", friends), "r.friends[0].data")),
              R"({"maxLevel":0})");
    // Her levels are the number 7, in which no level can be looked up, so she is left out of this
    // list.
    EXPECT_EQ(Data::Opt<data::List>(Call("GetFriendsLevelDataOp", friends), "r.friends").Count(), 0u);
}

// Registers its address when the program starts, before a test runs. The handler throws on each
// call, to show that Answer turns even this into a status.
const backend::Address refusal("/refusal", [](backend::Records&, const backend::HttpQuestion&) -> backend::HttpAnswer {
    throw backend::Refusal{1, "AnyError", "It can't be done"};
});

TEST_F(StrangersTest, NoRequestEndsTheServer) {
    EXPECT_EQ(world->Answer({.target = "/refusal"}).status, 500);

    // A path makes the containers on its way.
    std::string path = "a";
    // The path ends up with 601 keys, so the one change would make containers nested 601 deep.
    for (int i = 0; i < 600; i++) path += ".a";
    auto changes = Data::Arr(Data::Arr(path, 1));
    auto upload = [&](const char* name, const data::Dictionary& params) {
        return backend::Request::Find(name)(Player("mia"), params);
    };
    auto version = *upload("dsu", Data::Obj("u", Data::Obj("coins", 1))).Find("v");
    EXPECT_TRUE(upload("dsu", Data::Obj("v", version, "u", changes)).Has("m"));
    EXPECT_THROW(upload("stu", Data::Obj("v", 0, "s", Data::Obj("u", Data::Obj()), "sd", changes, "sn", 1)), Error);
    // Writing and reading back shows that the refused uploads left nothing behind, neither in
    // memory nor in the file.
    world->Players().Commit();
    StartBackend();
    EXPECT_EQ(JSON::Stringify(Player("mia").CurrentTree().state), R"({"coins":1})");
}

TEST_F(StrangersTest, AFullClanKeepsNobodyFromSigningInOrLeaving) {
    Become("mia");
    auto &mia = Player("mia"), &tom = Player("tom");
    auto content = [](std::size_t size) { return std::string(size, 'x'); };
    auto found = [&](std::size_t size) {
        auto fields = Data::Obj("name", "Elks", "data", Data::Obj("a", content(size)));
        return Do(mia, "clan.create", Data::Obj("data", fields));
    };
    EXPECT_THROW(found(70'000), backend::Refusal);
    auto clan = Data::Get<std::string>(found(60'000), "id");
    Do(tom, "clan.join", Data::Obj("id", clan));
    // This is a trial with a lasting effect: when the server accepts the size, the clan keeps that
    // content.
    auto isFull = [&](std::size_t size) {
        try {
            Do(mia, "clan.updateData", Data::Obj("id", clan, "delta", Data::Arr(Data::Arr("a", content(size)))));
            return false;
        } catch (const backend::Refusal&) {
            return true;
        }
    };
    // Grows the content by 20 characters until it is refused. The last accepted size stays, so
    // fewer than 20 more would fit.
    for (std::size_t size = 64'500; !isFull(size);) size += 20;

    // The new id has 122 characters, more than the clan has room for. Replacing the old id in the
    // clan must work all the same.
    auto name = "ov" + content(120);
    Api().SetSocialId(name);
    engine::RunSeconds(3);
    EXPECT_TRUE(Api().IsSocialConfirmed());
    EXPECT_TRUE(backend::IsInClan(world->Players(), name, clan));
    Do(tom, "clan.leave", Data::Obj("id", clan));
    EXPECT_FALSE(backend::IsInClan(world->Players(), tom.id, clan));
}

TEST_F(StrangersTest, NobodyCrowdsOutTheGiftsOfOthers) {
    auto &tom = Player("tom"), &mia = Player("mia"), &pest = Player("pest");
    tom.CurrentTree().Change(Data::Obj(), tom.id);
    auto clan = *Do(tom, "clan.create", Data::Obj("data", Data::Obj("name", "Otters"))).AsDictionary().Find("id");
    Do(pest, "clan.join", Data::Obj("id", clan));
    auto wish = Do(tom, "gift.request", Data::Obj("gid", clan, "type", "ROCKET:1")).AsDictionary().Find("rid")->Text();
    auto about = Data::Obj("gid", clan, "rid", std::string(wish));
    Do(pest, "gift.fulfill", about);
    // Each wish has its own type and each letter its own subject, so the server can't take them
    // for repeats of one another.
    for (int i = 0; i < 300; i++) {
        Do(pest, "gift.request", Data::Obj("gid", clan, "type", std::to_string(i)));
        Do(pest, "SendMessageToFriendsOp", Data::Obj("target", Data::Arr(tom.id), "subject", std::to_string(i)));
    }
    Do(mia, "SendMessageToFriendsOp", Data::Obj("target", Data::Arr(tom.id), "type", "Gift"));
    // The gift was given before the 300 wishes and letters, and must still be there to accept
    // after them.
    EXPECT_TRUE(Data::Get<bool>(Do(tom, "gift.accept", about), "s"));
    auto& letters = tom.CurrentTree().inbox;
    // Mia wrote last, so her letter has to be the last in the inbox, however many the pest sent
    // before.
    EXPECT_EQ(Data::Get<std::string>(letters[letters.Count() - 1], "fromId"), mia.id);
}

TEST_F(StrangersTest, ManyInvitationsAreOnePieceOfNews) {
    auto& tom = Player("tom");
    auto& mia = Player("mia");
    auto clan = Do(mia, "clan.create", Data::Obj("data", Data::Obj("name", "Pests"))).AsDictionary();
    auto about = Data::Obj("id", *clan.Find("id"), "player", tom.id);
    // A hundred rounds of inviting and taking back make 200 operations, of which Tom hears as one
    // event.
    for (int i = 0; i < 100; i++)
        for (auto operation : {"clan.invite", "clan.uninvite"}) Do(mia, operation, about);
    EXPECT_EQ(tom.events.Count(), 1u);
    auto delta = Data::Arr(Data::Arr("a", Nested(508)));
    EXPECT_THROW(Do(mia, "clan.updateData", Data::Obj("id", *clan.Find("id"), "delta", delta)), backend::Refusal);
}

TEST_F(StrangersTest, ThoseWhoLiveOnTheServerStayThemselves) {
    auto& players = world->Players();
    backend::Settle(
        players, Data::Obj("players", Data::Arr(Data::Obj("name", "Fern", "animal", "Lion", "icon", 1, "level", 5))));
    auto file = JSON::Parse(*engine::Files->Read(SourceDir("/backend/clans.json"))).AsDictionary();
    backend::ClanLife life(players, file);
    auto clan = std::string((*players.Shared("clans").begin()).key);

    // A line that asks for nothing that could be named.
    Become("tom");
    auto& tom = Player("tom");
    Do(tom, "clan.join", Data::Obj("id", clan));
    backend::WriteLine(tom, clan, Data::Obj("t", 2, "b", "", "r", Data::Obj()), tom.id);
    // Thirty steps a second apart give the inhabitants time to come upon the line and try to
    // answer it.
    for (int i = 0; i < 30; i++) {
        Call("id.refresh");
        EXPECT_NO_THROW(life.Step());
        engine::RunSeconds(1);
    }

    // A device that bears an inhabitant's name must get a player of its own and not sign in as the
    // inhabitant.
    Become("inhabitant Fern");
    EXPECT_NE(Api().ClientId(), backend::Inhabitants(players).at(0));
}

TEST_F(StrangersTest, ARequestEndsOnceAnotherClanIsFound) {
    auto& players = world->Players();
    auto person = [](const char* name) { return Data::Obj("name", name, "animal", "Lion", "icon", 1, "level", 5); };
    backend::Settle(players, Data::Obj("players", Data::Arr(person("Fern"), person("Moss"))));
    auto file = JSON::Parse(*engine::Files->Read(SourceDir("/backend/clans.json"))).AsDictionary();
    // With two inhabitants and one member for each clan, the first lives in Summit and the second
    // in Owls. Joining Summit only leaves a request that a member has to grant, while Owls lets
    // people in.
    file.Set("clans", Data::Arr(Data::Obj("name", "Summit", "joinPermission", 1, "members", 1),
                                Data::Obj("name", "Owls", "joinPermission", 0, "members", 1)));
    backend::ClanLife life(players, file);
    auto summit = backend::ClanOf(players, backend::Inhabitants(players).at(0));
    auto owls = backend::ClanOf(players, backend::Inhabitants(players).at(1));

    Become("tom");
    auto& tom = Player("tom");
    auto clanAfterAWhile = [&] {
        for (int i = 0; i < 15; i++) {
            Call("id.refresh");
            life.Step();
            engine::RunSeconds(1);
        }
        return backend::ClanOf(players, tom.treeKey);
    };
    Do(tom, "clan.join", Data::Obj("id", summit));
    Do(tom, "clan.join", Data::Obj("id", owls));
    EXPECT_EQ(clanAfterAWhile(), owls);
    Do(tom, "clan.leave", Data::Obj("id", owls));
    EXPECT_EQ(clanAfterAWhile(), "") << "the old request isn't granted any more";
    // A fresh request is granted within the same fifteen rounds. So the empty answer before it
    // means that the old request was dropped, not that the time was too short.
    Do(tom, "clan.join", Data::Obj("id", summit));
    EXPECT_EQ(clanAfterAWhile(), summit);
}
}
