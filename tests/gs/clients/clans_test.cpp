/*
 * Runs clients of several players against the test server and compares what they see of their clan
 * with the server's records. News travels with the answers to requests, so a test changes
 * something through one client, or directly on the server, and then pings another client to let it
 * hear of it. Outcomes come as strings from Ask, while `heard.result` keeps the data of the last
 * answer, from which Enter takes the clan that Search has found. Two tests at the end work with
 * random actions: one lets answers get lost and expects all devices to agree with the server, the
 * other compares the client's own permission checks with the server's.
 */
#include "backend/operation.h"
#include "gs/clients/clan/async_op_clan_manager.h"
#include "gs/clients/clan/clan_error.h"
#include "gs/core/events.h"
#include "tests/gs/clients/clients_test.h"
#include "tests/gs/sdk_lines.h"
#include <random>

using namespace gs;
using clan::ClanPtr, clan::Rank;

namespace {

class ClanTest : public ClientsTest {
protected:
    // The instances are reset while the fixture, which owns the handlers, still exists.
    ~ClanTest() override { GS::Reset(); }

    // Names the implementation to use for the clan manager. This has to be in the descriptor
    // before GS::Init gets it.
    data::Dictionary ClanDescriptor() const {
        auto descriptor = Descriptor();
        Data::Get<data::Dictionary>(descriptor, "di").Set("gs.clan.ClanManager", "gs.clan.AsyncOpClanManager");
        return descriptor;
    }

    // Starts the instance of one device of several.
    clan::ClanManager& Join(const std::string& name) {
        auto descriptor = ClanDescriptor();
        descriptor.Set("deviceIdentifier", name);
        bool started = false;
        GS::Init(
            descriptor, this, [&] { started = true; }, name);
        engine::RunUntil([&] { return started; }, 10);
        // A player who already had a clan, for instance before a kill, knows of it by the time
        // Join returns.
        Ping(name);
        return Clans(name);
    }
    static clan::ClanManager& Clans(const std::string& name) { return GS::GetAPI(name)->ClanManager(); }

    // Any request brings the news.
    void Ping(const std::string& name) {
        // The result is of no interest, so there is no callback. The 2 seconds cover the answer
        // and a quick request that the client may make because of it.
        GS::GetAPI(name)->AsyncOp("id.sync", nullptr, this, {});
        engine::RunSeconds(2);
    }

    std::string Found(const std::string& founder, const std::string& name, const data::Dictionary& data = nullptr) {
        return Ask([&](auto success, auto failure) {
            Clans(founder).create(name, data, this, std::move(success), std::move(failure));
        });
    }
    std::string Search(const std::string& name, const data::Value& filter, const data::Value& order = "d.name") {
        // Who asks too often isn't heard.
        engine::RunSeconds(2);
        std::string answer = Ask([&](auto success, auto failure) {
            Clans(name).search(Data::Arr(filter), Data::Arr(order), 10, 0, this, std::move(success),
                               std::move(failure));
        });
        if (answer != "done") return answer;
        // The names stay in the order of the answer, so the results of a search also show how it
        // was sorted. A failed search returns its message instead.
        std::string names;
        for (const data::Value& clan : Data::Get<data::List>(heard.result, "clans"))
            names += (names.empty() ? "" : ", ") + clan.As<ClanPtr>()->displayName();
        return names;
    }
    std::string Enter(const std::string& name, const std::string& clanName) {
        // The name goes into the pattern as it is, so % and _ would act as wildcards here and a
        // quote would end the text.
        Search(name, "d.name like '" + clanName + "' escape '\\'");
        // Takes the first hit, so the search must have found one.
        auto clan = Data::Get<ClanPtr>(heard.result, "clans[0]");
        return Ask([&](auto success, auto failure) {
            clan->join(Data::Obj("maxLevel", 7), this, std::move(success), std::move(failure));
        });
    }

    // What the server has of all clans.
    data::Dictionary OnServer() { return world->Players().Shared("clans"); }
};

bool AreEqual(const data::Dictionary& a, const data::Dictionary& b) {
    // Asked in both directions, so a difference that shows in just one of the deltas counts too.
    return !data::Data::GetDelta(a, b).Count() && !data::Data::GetDelta(b, a).Count();
}

TEST_F(ClanTest, MembersFollowTheirClan) {
    auto& ann = Join("ann");
    auto& bob = Join("bob");
    std::string told;
    // When the event comes, the manager must already have the clan that the event speaks of.
    // Otherwise a handler would still see the old state.
    ann.OnConnect.Register(this, [&](const clan::ClanManagerEventArgs& event) {
        told += Data::Get<ClanPtr>(event.data, "clan") == ann.currentClan() ? "in " : "too early ";
    });
    ann.OnDisconnect.Register(this, [&](const clan::ClanManagerEventArgs&) { told += "out "; });
    EXPECT_EQ(Found("ann", ""), "The specified id is in an invalid format");
    EXPECT_EQ(Found("ann", "Apples", Data::Obj("motto", "Core!")), "done");
    EXPECT_EQ(Found("ann", "Pears"), "User is already in a clan");
    // The server also sends the founder the news of joining. It must not raise the event a second
    // time.
    Ping("ann");
    EXPECT_EQ(std::exchange(told, {}), "in ") << "also after the founder's own event";

    // With a social id the player is known by another name, which can hold anything.
    GS::GetAPI("bob")->SetSocialId("ov7.x[2]");
    // Time for the server to learn the new id before bob joins under it.
    engine::RunSeconds(3);
    EXPECT_EQ(Enter("bob", "Apples"), "done");
    engine::RunSeconds(1);
    EXPECT_EQ(bob.userId(), "ov7.x[2]");
    ASSERT_TRUE(bob.currentClan() && bob.currentClan()->connected());
    EXPECT_EQ(bob.currentClan()->motto(), "Core!");

    // Taken once, before the news of bob's joining has come, and not fetched again. It still has
    // to show 2 players afterwards.
    auto players = ann.currentClan()->players();
    EXPECT_EQ(players.Count(), 1u);
    Ping("ann");
    ASSERT_EQ(players.Count(), 2u) << "a view follows the clan";
    // 0 means that the text begins like this. Further fields may follow.
    EXPECT_EQ(JSON::Stringify(players.Find("ov7.x[2]")->AsDictionary().Copy()).find(R"({"maxLevel":7,"rank":3)"), 0u);
    EXPECT_THROW(players.Remove("ov7.x[2]"), NotSupportedError);

    // Hides the Ask of the fixture and adds a second after each answer, so that its effects have
    // arrived before the next check.
    auto Ask = [&](auto call) {
        auto answer =
            ClientsTest::Ask([&](auto success, auto failure) { call(std::move(success), std::move(failure)); });
        engine::RunSeconds(1);
        return answer;
    };
    EXPECT_EQ(Ask([&](auto success, auto failure) {
                  bob.currentClan()->changeMotto("Mine", this, std::move(success), std::move(failure));
              }),
              "This user is not authorized to perform this action");
    // Bob gets the highest rank first, so the clan still has a leader after ann has left.
    EXPECT_EQ(Ask([&](auto success, auto failure) {
                  ann.currentClan()->promote("ov7.x[2]", Rank::Leader, this, std::move(success), std::move(failure));
              }),
              "done");
    EXPECT_EQ(Ask([&](auto success, auto failure) {
                  ann.currentClan()->leave(this, std::move(success), std::move(failure));
              }),
              "done");
    EXPECT_EQ(told, "out ");
    EXPECT_FALSE(ann.currentClan());
    Ping("bob");
    EXPECT_EQ(bob.currentClan()->players().Count(), 1u);
    EXPECT_EQ(Ask([&](auto success, auto failure) {
                  bob.currentClan()->leave(this, std::move(success), std::move(failure));
              }),
              "done");
    EXPECT_EQ(OnServer().Count(), 0u) << "a clan without players is gone";
}

TEST_F(ClanTest, NewsThatCannotBeReadStillLeadIntoTheClan) {
    Join("ann");
    auto& bob = Join("bob");
    EXPECT_EQ(Found("ann", "Apples"), "done");
    // Another device of the player joins.
    auto clan = std::string((*OnServer().begin()).key);
    // The operation is carried out on the server without a request from bob's client, which learns
    // of it with the next ping.
    auto& player = *world->Players().Find(*bob.userId());
    ::backend::Operation::Find("clan.join")(player, Data::Obj("id", clan));
    Disturb = [](const std::string&, ::backend::HttpAnswer& answer) {
        // The text is inserted after "d": and gives "d":5,"other":{...}. The answer remains valid
        // JSON, but the news has a number in place of its data. Answers without this news stay as
        // they are.
        std::string start = R"("t":"OZM_CLAN_CONNECT","d":)";
        if (auto at = answer.body.find(start); at != std::string::npos)
            answer.body.insert(at + start.size(), R"(5,"other":)");
    };
    Ping("bob");
    Disturb = nullptr;
    // The broken news is enough of a hint for the client to find out about the clan in another
    // way.
    EXPECT_TRUE(bob.currentClan());
}

TEST_F(ClanTest, APlayerWhoIsNewInANetworkBringsAlongTheClan) {
    auto& ann = Join("ann");
    auto& bob = Join("bob");
    Found("ann", "Apples");
    Enter("bob", "Apples");
    GS::GetAPI("ann")->SetSocialId("ov8");
    engine::RunSeconds(5);
    EXPECT_EQ(ann.userId(), "ov8");
    ASSERT_TRUE(ann.currentClan() && ann.currentClan()->connected());
    Ping("bob");
    EXPECT_TRUE(bob.currentClan()->players().Has("ov8"));
    // The new id replaces the old one. Had it been added beside it, there would be 3.
    EXPECT_EQ(bob.currentClan()->players().Count(), 2u);

    // The server tells it only once.
    engine::RunSeconds(10);
    Ping("bob");
    // Since the server doesn't repeat the news, the restarted client must know of "ov8" from what
    // it kept on the device.
    KillInstance("bob");
    EXPECT_TRUE(Join("bob").currentClan()->players().Has("ov8"));

    // Takes the requests made so far, so the next Asked() shows those of the hour alone.
    Asked();
    engine::RunSeconds(3600);
    EXPECT_EQ(Asked(), "") << "a quiet hour causes no request";
}

TEST_F(ClanTest, SearchesUnderstandOnlyTheirLanguage) {
    // The names differ in just the characters that matter in patterns: a literal % and _, a quote,
    // and a letter of two bytes. The two that begin with 1 get the joinPermission 1, the others 0.
    for (auto& [founder, name] :
         {std::pair("ann", "100%_o'clock"), {"bob", "100 o'clock"}, {"cai", "Äpfel"}, {"dan", "apples"}}) {
        Join(founder);
        EXPECT_EQ(Found(founder, name, Data::Obj("joinPermission", int(name[0] == '1'))), "done");
    }
    std::string id((*OnServer().begin()).key);
    // The escaped \% and \_ stand for themselves, and the doubled quote for a single one. So this
    // finds "100%_o'clock" and not "100 o'clock".
    EXPECT_EQ(Search("dan", R"(lower(d.name) like '%\%\_o''%' escape '\')"), "100%_o'clock");
    // Without an escape _ stands for any one character, here the space. In "100%_o'clock" two
    // characters lie between 100 and the o, so it doesn't match.
    EXPECT_EQ(Search("dan", R"(lower(d.name) like '100_o%' escape '\')"), "100 o'clock");
    EXPECT_EQ(Search("dan", R"(d.name like '_pfel' escape '\')"), "Äpfel")
        << "one character, though it takes two bytes";
    // Lower case has to work for Ä as well, not just for plain letters.
    EXPECT_EQ(Search("dan", R"(lower(d.name) like 'äpf%' escape '\')"), "Äpfel");
    // Sorted by name, where the plain a comes before Ä.
    EXPECT_EQ(Search("dan", "d.joinPermission = 0"), "apples, Äpfel");
    EXPECT_EQ(Search("dan", "id = 'clan:" + id + "'"), "100%_o'clock");
    EXPECT_EQ(Search("dan", "(id like '%" + id + R"(' escape '\' or d.name like 'app%' escape '\'))"),
              "100%_o'clock, apples");
    EXPECT_EQ(Enter("ann", "apples"), "User is already in a clan");
    // Each of these comes close to a valid filter: the right field with a wrong operator, an
    // unknown field, an open quote or bracket, a missing escape, something appended. None may be
    // taken for the valid part of it.
    for (const char* wrong : {"", "d.name = 'apples'", "d.joinPermission = 0 or d.joinPermission = 1", "e.name = 1",
                              "id = 'clan:1", "d.name like 'a'", "(d.region = 0", "d.region = 0; drop", "d.region = x"})
        EXPECT_TRUE(Search("dan", wrong).starts_with("Unexpected error: 0 ClanError")) << wrong;
    // The filter is valid here, so it is the order that is refused.
    EXPECT_EQ(Search("dan", "d.region = 0", "poly_length(d.players) asc").find("Unexpected error: 0"), 0u);
}

TEST_F(ClanTest, AClanThatWasLostComesBackWithTheNextAnswer) {
    auto& ann = Join("ann");
    Found("ann", "Apples");
    Ping("ann");
    std::string told;
    auto Note = [&](auto& event, const char* name) {
        // The name is captured by value, because the handler lives longer than the call that
        // registers it.
        event.Register(this, [&told, name](const clan::ClanManagerEventArgs&) { told += name; });
    };
    Note(ann.OnSyncFail, "fail ");
    Note(ann.OnConnect, "in ");
    Note(ann.OnDisconnect, "out ");
    // There are two ways back after the client has given up: with the answer to any other request,
    // or with the news that there is a network.
    for (bool hasNetworkAgain : {false, true}) {
        world->Command("status 500 x*");
        ann.syncUser();
        // While the client asks anew, it shows no clan.
        EXPECT_FALSE(ann.currentClan());
        // Long enough for the attempts to end. The event of the failure comes once, and syncing()
        // is false afterwards.
        engine::RunSeconds(600);
        EXPECT_EQ(std::exchange(told, {}), "fail ");
        EXPECT_FALSE(ann.currentClan() || ann.syncing());
        world->Command("mend");
        if (hasNetworkAgain)
            GS::GetAPI("ann")->FireGameEvent(GSEvent::NETWORK_AVAILABLE);
        else
            Ping("ann");
        engine::RunSeconds(1);
        // There was no "out " before, since a failed sync doesn't mean that the player has left
        // the clan.
        EXPECT_EQ(std::exchange(told, {}), "in ");
        EXPECT_TRUE(ann.currentClan());
    }

    // Before that, the next attempt doesn't wait.
    world->Command("status 500 x*");
    ann.syncUser();
    // Short enough for the client to be still trying, so there is no "fail " yet.
    engine::RunSeconds(100);
    world->Command("mend");
    // The first event brings the next attempt forward. The second comes while that attempt is
    // under way and must not disturb it.
    for (int i = 0; i < 2; i++) GS::GetAPI("ann")->FireGameEvent(GSEvent::NETWORK_AVAILABLE);
    engine::RunSeconds(1);
    EXPECT_TRUE(ann.currentClan());
    EXPECT_EQ(told, "") << "it was never lost";

    // The next time it is gone for good.
    world->Command("status 500 x*");
    ann.syncUser();
    engine::RunSeconds(600);
    // The clan disappears while the client can't reach the server. The "out " comes when the
    // server says so, after the "fail " of giving up.
    OnServer().Clear();
    world->Command("mend");
    Ping("ann");
    EXPECT_EQ(told, "fail out ");
}

// Somebody else has let her in.
TEST_F(ClanTest, AfterNewsThatCannotBeReadThePlayerAsksForTheClan) {
    auto& ann = Join("ann");
    Join("bob");
    Found("bob", "Pears");
    auto id = std::string((*OnServer().begin()).key);
    auto& player = *world->Players().Find(*GS::GetAPI("ann")->ClientId());
    ::backend::Operation::Find("clan.join")(player, Data::Obj("id", id, "data", Data::Obj()));
    // The first "id" behind the name of the news becomes "no", four characters for four. So the
    // news can be parsed but doesn't say which clan it is about.
    Disturb = [](const std::string&, ::backend::HttpAnswer& answer) {
        auto news = answer.body.find(GSServerEvent::CLAN_CONNECT);
        if (news != answer.body.npos) answer.body.replace(answer.body.find(R"("id")", news), 4, R"("no")");
    };
    Ping("ann");
    EXPECT_TRUE(ann.currentClan());
}

// The record of a refusal must not read as that of a player without a clan.
TEST_F(ClanTest, ARefusedSyncIsAFailedAttempt) {
    auto& ann = Join("ann");
    Found("ann", "Apples");
    Ping("ann");
    // The first answer refuses and carries a record without a clan. The second reports success,
    // but a number stands in place of the bans.
    for (const char* answer : {R"({"s":true,"r":{"status":false,"r":{"error":3},"m":"No"}})",
                               R"({"s":true,"r":{"status":true,"r":{"userId":"a","bans":5}}})"}) {
        Disturb = [&](const std::string&, ::backend::HttpAnswer& given) { given.body = answer; };
        ann.syncUser();
        engine::RunSeconds(3);
        // Still syncing after the answer, so it was counted as a failed attempt and not as "no
        // clan".
        EXPECT_TRUE(ann.syncing());
        // Disturb refers to the variable of the loop, so it has to be cleared within the round.
        // The next attempt then gets a proper answer.
        Disturb = nullptr;
        engine::RunSeconds(10);
        EXPECT_TRUE(ann.currentClan());
    }
}

TEST_F(ClanTest, AfterAChangeThatCannotBeReadTheClanIsFetched) {
    auto& ann = Join("ann");
    auto& bob = Join("bob");
    Found("ann", "Apples");
    Enter("bob", "Apples");
    Ping("ann");
    ClientsTest::Ask([&](auto success, auto failure) {
        ann.currentClan()->changeMotto("Core!", this, std::move(success), std::move(failure));
    });
    Disturb = [](const std::string&, ::backend::HttpAnswer& answer) {
        // If there is no such news, the inner find gives npos, the search from there finds
        // nothing, and the answer stays untouched.
        auto version = answer.body.find(R"("v":)", answer.body.find("OZM_CLAN_CHANGE"));
        // Turns "v" into "w", so the change arrives without its version and can't be applied.
        if (version != std::string::npos) answer.body[version + 1] = 'w';
    };
    // Slows down the answer with the whole clan, so that the next change can overtake it.
    world->Command("trickle 200 clan.fetch");
    Ping("bob");
    // Neither source has brought the motto yet: the change was unreadable, and the clan is still
    // on its way.
    EXPECT_EQ(bob.currentClan()->motto(), "");
    // The next change comes before that clan has arrived.
    Disturb = nullptr;
    ClientsTest::Ask([&](auto success, auto failure) {
        ann.currentClan()->changeDescription("Apples for all", this, std::move(success), std::move(failure));
    });
    Ping("bob");
    engine::RunSeconds(20);
    // The description from the later change and the motto from the fetched clan must both be
    // there. Losing either would mean that one has overwritten the other.
    EXPECT_EQ(bob.currentClan()->motto() + bob.currentClan()->description(), "Core!Apples for all");
}

// The server keeps only the last changes for a device that is away.
TEST_F(ClanTest, WhoWasAwayForManyChangesMissesNone) {
    auto& ann = Join("ann");
    auto& bob = Join("bob");
    Found("ann", "Apples");
    Enter("bob", "Apples");
    Ping("ann");
    Ping("bob");
    for (int change = 0; change < 12; change++) {
        // The motto changes in the first round alone; the rounds 1 to 11 change the description.
        // If bob got just the last changes, he would have the description "11" but no motto.
        auto fields = change ? Data::Obj("description", std::to_string(change)) : Data::Obj("motto", "Core!");
        ClientsTest::Ask([&](auto success, auto failure) {
            ann.currentClan()->change(fields, this, std::move(success), std::move(failure));
        });
        engine::RunSeconds(1);
    }
    Ping("bob");
    EXPECT_EQ(bob.currentClan()->motto() + bob.currentClan()->description(), "Core!11");
}

// Every member's device ends with what the server has, whatever gets lost.
TEST_F(ClanTest, AllDevicesAgreeInTheEnd) {
    // The seed is fixed, so the sequence of random numbers is the same in each run.
    std::mt19937 chance(5);
    const std::vector<std::string> names = {"ann", "bob", "cai", "dan", "eve"};
    for (auto& name : names) Join(name);
    // One answer in five is lost after the server has dealt with the request, whatever the
    // operation.
    Disturb = [&](const std::string&, ::backend::HttpAnswer& answer) {
        if (chance() % 5 == 0) answer.manner = ::backend::HttpAnswer::Lost;
    };
    int done = 0, refused = 0;
    auto success = [&](const data::Dictionary&) { done++; };
    auto failure = [&](const APIError&) { refused++; };
    for (int i = 0; i < 1000; i++) {
        auto& name = names[chance() % names.size()];
        auto& manager = Clans(name);
        // Can be the player himself or somebody outside the clan, so refusals are part of the run.
        auto other = PlayerOf(names[chance() % names.size()]);
        auto rank = Rank(chance() % 5);
        auto clan = manager.currentClan();
        // Without a clan, one time in three a new one is founded. Otherwise the player looks for a
        // single clan at the position 0, 1 or 2 and joins it if there is one.
        if (!clan && chance() % 3 == 0)
            manager.create("clan " + std::to_string(i), Data::Obj("joinPermission", int(chance() % 2)), this, success,
                           failure);
        else if (!clan)
            manager.search(
                nullptr, nullptr, 1, int(chance() % 3), this,
                [&, success, failure](const data::Dictionary& result) {
                    for (const data::Value& found : Data::Get<data::List>(result, "clans"))
                        found.As<ClanPtr>()->join(Data::Obj("level", i), this, success, failure);
                },
                failure);
        else
            switch (chance() % 10) {
            case 0: clan->leave(this, success, failure); break;
            case 1: clan->accept(other, nullptr, this, success, failure); break;
            case 2: clan->invite(other, nullptr, this, success, failure); break;
            case 3: clan->decline(other, this, success, failure); break;
            case 4: clan->promote(other, rank, this, success, failure); break;
            case 5: clan->demote(other, rank, this, success, failure); break;
            case 6: clan->kick(other, this, success, failure); break;
            case 7: clan->ban(other, 20'000, nullptr, this, success, failure); break;
            case 8: clan->update(std::nullopt, Data::Obj("level", i), this, success, failure); break;
            case 9: clan->updateData(Data::Obj("a", i, "b", Data::Arr(i % 3)), this, success, failure); break;
            }
        // Between 0 and just under 2 seconds, so that requests of different players, and repeated
        // ones, overlap.
        engine::RunSeconds(float(chance() % 1000) / 500);
        // In the rounds 199, 399, 599, 799 and 999 the app of the current player ends abruptly and
        // starts again from what it kept.
        if (i % 200 == 199) {
            KillInstance(name);
            Join(name);
        }
    }
    // Agreement would mean little if hardly anything had happened, or if nothing had been refused.
    EXPECT_GT(done, 200);
    EXPECT_GT(refused, 100);
    Disturb = nullptr;
    // With no more losses, the requests that are still being repeated can come to an end.
    engine::RunSeconds(300);
    // The first one acknowledges what has come, and brings the rest. What doesn't fit is then asked for.
    for (int i = 0; i < 3; i++)
        for (auto& name : names) Ping(name);
    std::size_t members = 0;
    for (auto& name : names) {
        // For a player without a clan the pointer is null and stays null after the cast.
        auto clan = std::dynamic_pointer_cast<clan::AsyncOpClan>(Clans(name).currentClan());
        auto id = PlayerOf(name);
        int clans = 0;
        for (auto [clanId, record] : OnServer()) {
            // Goes through all clans of the server instead of looking up the client's, so a player
            // who is in two of them, or in one that the client doesn't know, is found.
            if (!Data::Get<data::Dictionary>(record, "d.players").Has(id)) continue;
            clans++;
            ASSERT_TRUE(clan) << name;
            EXPECT_EQ(clan->id(), clanId);
            EXPECT_EQ(Data::Get<int>(clan->toObj(), "v"), Data::Get<int>(record, "v"));
            EXPECT_TRUE(
                AreEqual(Data::Get<data::Dictionary>(clan->toObj(), "d"), Data::Get<data::Dictionary>(record, "d")));
        }
        // Also covers the other direction: a client that believes in a clan while the server has
        // the player in none.
        EXPECT_EQ(clans, clan ? 1 : 0) << name;
        members += std::size_t(clans);
    }
    // If nobody were in a clan, the comparisons above would never have run.
    EXPECT_GT(members, 0u);
}

// Notes which operation a client asks for, and never answers.
class SilentOperations : public di::Service, public async::AsyncOpManager {
public:
    // The callback is never called and no handler is returned, so a request ends here after its
    // name and parameters have been noted.
    std::unique_ptr<async::AsyncOpHandler> AsyncOp(const std::string& name, const data::Dictionary& params,
                                                   engine::OwnerRef, AsyncOpCallback) override {
        asked = name;
        given = params;
        return nullptr;
    }
    // Static, because the instance is created from its registered name and the test has no pointer
    // to it.
    inline static std::string asked;
    inline static data::Dictionary given;
};
// The name under which the descriptor in the test below selects this class.
const di::Register<SilentOperations> silentOperations("test.SilentOperations");

TEST_F(ClanTest, ClientAndServerAllowTheSame) {
    // The first start uses the ordinary operations, so that the server gets to know the device.
    // After the second, no operation reaches it from the client.
    ConnectedTest::Start(Descriptor());
    engine::RunSeconds(2);
    auto descriptor = ClanDescriptor();
    Data::Get<data::Dictionary>(descriptor, "di").Set("gs.async.AsyncOpManager", "test.SilentOperations");
    ConnectedTest::Start(descriptor);
    auto& player = world->Players().SignIn(device);
    // The player is among the targets, since acting on oneself has rules of its own. The dot in
    // "b.c" would split the id if it were used as part of a path.
    const std::string me = player.id, others[] = {"a", "b.c", me};
    std::mt19937 chance(3);
    std::int64_t now = player.Now();
    // Sets the field in half of the cases, so records with one, both or none of their times come
    // up.
    auto Maybe = [&](const data::Dictionary& record, const char* key, std::int64_t value) {
        if (chance() % 2) record.Set(key, value);
    };
    std::map<std::string, int> verdicts;
    for (int i = 0; i < 5000; i++) {
        auto players = Data::Obj(), pending = Data::Obj(), banned = Data::Obj();
        for (const std::string& id : others) {
            auto record = Data::Obj();
            // Three out of four are members. The others can be pending, banned, both or neither.
            if (chance() % 4) {
                players.Set(id, Data::Obj("rank", int(chance() % 5)));
                continue;
            }
            Maybe(record, "requestedAt", now);
            Maybe(record, "invitedAt", now);
            // An entry without a request or an invitation isn't put in.
            if (record.Count()) pending.Set(id, record);
            record = Data::Obj("why", "noise");
            // The end of a ban lies in the future or the past, or is missing, so bans that still
            // hold, that are over and that have no end are all tried.
            Maybe(record, "bannedTo", now + (chance() % 2 ? 1'000'000 : -1'000'000));
            if (chance() % 2) banned.Set(id, record);
        }
        // One more member who is never the target, so the clan has somebody in it whatever was
        // drawn for the others.
        players.Set("z", Data::Obj("rank", int(chance() % 5)));
        auto document = Data::Obj("name", "n", "joinPermission", int(chance() % 3), "players", players, "pending",
                                  pending, "banned", banned, "data", Data::Obj("a", 1));
        auto record = Data::Obj("id", "x", "v", 1, "d", document);
        // Both sides start from the same state in each round. The server gets a copy, because its
        // operation changes the record, while the client's clan must stay as it was.
        OnServer().Clear();
        OnServer().Set("x", Data::Obj("v", 1, "d", Data::Clone(document), "deltas", Data::Arr()));

        auto clan = Api().ClanManager().createLocal(record);
        const std::string& target = others[chance() % 3];
        auto rank = Rank(chance() % 5);
        // One set of parameters for all operations; those an operation doesn't need do no harm.
        auto params = Data::Obj("id", "x", "player", target, "data", Data::Obj("motto", "m"), "rank", int(rank),
                                "duration", 5, "delta", Data::Arr());
        const char* operations[] = {"clan.join",       "clan.leave",     "clan.accept",  "clan.invite",
                                    "clan.uninvite",   "clan.decline",   "clan.promote", "clan.demote",
                                    "clan.kick",       "clan.ban",       "clan.unban",   "clan.updatePlayer",
                                    "clan.updateData", "clan.updateClan"};
        // Chooses the name in the list above and the case in the switch below, so the two must
        // keep the same order. A new operation needs an entry in both at the same position.
        std::size_t which = chance() % std::size(operations);
        std::string client = "allowed", server = "allowed";
        // Cleared in each round, or the name from an earlier one would look like a request.
        SilentOperations::asked.clear();
        auto success = [](const data::Dictionary&) {};
        // The client's check refuses before anything is sent, so the message is there as soon as
        // the call returns.
        auto failure = [&](const APIError& error) { client = error.Message(); };
        switch (which) {
        case 0: clan->join(nullptr, this, success, failure); break;
        case 1: clan->leave(this, success, failure); break;
        case 2: clan->accept(target, nullptr, this, success, failure); break;
        case 3: clan->invite(target, nullptr, this, success, failure); break;
        case 4: clan->uninvite(target, this, success, failure); break;
        case 5: clan->decline(target, this, success, failure); break;
        case 6: clan->promote(target, rank, this, success, failure); break;
        case 7: clan->demote(target, rank, this, success, failure); break;
        case 8: clan->kick(target, this, success, failure); break;
        case 9: clan->ban(target, 5, nullptr, this, success, failure); break;
        case 10: clan->unban(target, this, success, failure); break;
        case 11: clan->update(target, nullptr, this, success, failure); break;
        case 12: clan->updateData(Data::Obj("b", 2), this, success, failure); break;
        case 13: clan->changeMotto("m", this, success, failure); break;
        }
        // The client must ask for exactly the operation that it allows, and for nothing when it
        // refuses.
        EXPECT_EQ(SilentOperations::asked, client == "allowed" ? operations[which] : "");
        try {
            ::backend::Operation::Find(operations[which])(player, params);
        } catch (const ::backend::Refusal& refusal) {
            // The server refuses with a code, which is turned into the client's message, so the
            // reasons are compared and not just the fact of a refusal.
            server = clan::ClanError::create(refusal.code)->Message();
        }
        // Stops at the first disagreement and shows the whole clan, since later rounds would
        // mostly repeat it.
        ASSERT_EQ(client, server) << operations[which] << " " << target << " " << int(rank) << " by " << me << " in "
                                  << JSON::Stringify(document);
        verdicts[client]++;
    }
    // "allowed" and 11 different refusals. With fewer, the random states would have left a rule
    // untried.
    EXPECT_EQ(verdicts.size(), 12u) << "all refusals but those of full clans and wrong ids";
}
}
