/*
 * Runs ClanManagerAccess against a scripted clan manager, partly directly and partly through the
 * service from ServiceManager::ClanService(). The fakes answer inside the call, so most results
 * can be compared at once; a sync is the exception and stays open until the test ends it with
 * EndSync. What the fakes were asked gathers in strings that a test reads and clears between
 * steps. The service sees no clan access until Connect() has handed one to the client, and several
 * tests put a clan in place before that call.
 */
#include "core/events/global_event.h"
#include "engine/platform/device.h"
#include "gs/clients/clan/clan_error.h"
#include "gs/data/json.h"
#include "services/social/chat_service.h"
#include "services/social/clan_service.h"
#include "social/clans/clan_manager_access.h"
#include "tests/social/server_client.h"

namespace {

using gs::clan::ClanPtr, gs::data::Data, gs::data::Dictionary, gs::data::Value;

// A clan whose every operation fails with the same text, or works.
struct ScriptedClan : gs::clan::Clan {
    ScriptedClan(std::string id, Dictionary players) : _id(std::move(id)), _players(std::move(players)) {}
    const std::string& id() const override { return _id; }
    bool connected() const override { return true; }
    std::string createdBy() const override { return ""; }
    std::int64_t createdAt() const override { return 5; }
    std::string updatedBy() const override { return ""; }
    std::int64_t updatedAt() const override { return 5; }
    std::string displayName() const override { return "Clan " + _id; }
    std::string displayImage() const override { return "badgeFrog"; }
    std::string motto() const override { return "Hop"; }
    std::string description() const override { return ""; }
    gs::clan::Visibility visibility() const override { return gs::clan::Visibility::Public; }
    gs::clan::JoinPermission joinPermission() const override { return gs::clan::JoinPermission::Private; }
    std::string language() const override { return "en"; }
    std::string country() const override { return ""; }
    gs::clan::Region region() const override { return gs::clan::Region::Europe; }
    Dictionary players() const override { return _players; }
    // The pending player has a level but no rank, which the first test uses to check that such a
    // player manages nobody.
    Dictionary pending() const override { return Data::Obj("p", Data::Obj("maxLevel", 3)); }
    Dictionary banned() const override { return Dictionary::New(); }
    Dictionary data() const override { return Dictionary::New(); }

    using Id = const std::string&;
    using Tree = const Dictionary&;
    void join(Tree, engine::OwnerRef, Success s, Failure f) override { Answer("join", s, f); }
    void leave(engine::OwnerRef, Success s, Failure f) override { Answer("leave", s, f); }
    void accept(Id, Tree, engine::OwnerRef, Success s, Failure f) override { Answer("accept", s, f); }
    void invite(Id, Tree, engine::OwnerRef, Success s, Failure f) override { Answer("invite", s, f); }
    void uninvite(Id, engine::OwnerRef, Success s, Failure f) override { Answer("uninvite", s, f); }
    void decline(Id, engine::OwnerRef, Success s, Failure f) override { Answer("decline", s, f); }
    void promote(Id, gs::clan::Rank, engine::OwnerRef, Success s, Failure f) override { Answer("promote", s, f); }
    void demote(Id, gs::clan::Rank, engine::OwnerRef, Success s, Failure f) override { Answer("demote", s, f); }
    void kick(Id, engine::OwnerRef, Success s, Failure f) override { Answer("kick", s, f); }
    void ban(Id, std::int64_t, Tree, engine::OwnerRef, Success s, Failure f) override { Answer("ban", s, f); }
    void unban(Id, engine::OwnerRef, Success s, Failure f) override { Answer("unban", s, f); }
    void update(const std::optional<std::string>&, Tree, engine::OwnerRef, Success s, Failure f) override {
        Answer("update", s, f);
    }
    void updateData(Tree, engine::OwnerRef, Success s, Failure f) override { Answer("data", s, f); }
    void change(Tree, engine::OwnerRef, Success s, Failure f) override { Answer("change", s, f); }
    // Notes the call before answering, so failed calls are in the log too. The answer comes before
    // the method returns, and problem is read at that moment: a test can change it between two
    // calls and needs no frames in between.
    void Answer(const char* name, Success& success, Failure& failure) {
        called += std::string(name) + " ";
        if (problem)
            failure(gs::APIError(problem));
        else
            success(Dictionary::New());
    }
    std::string called;
    // Null lets the operations succeed. Only the pointer is kept, so the text must outlive the
    // calls; the tests use literals.
    const char* problem = nullptr;

private:
    std::string _id;
    Dictionary _players;
};

// Holds the player's clan and plays the two ways it can change: Enter for coming and going, and
// syncUser with EndSync for a server that is asked anew.
struct ScriptedClans : gs::clan::NullClanManager {
    bool syncing() const override { return isSyncing; }
    // During a sync there seems to be no clan although the member still holds it, so a caller
    // can't tell from this null that the player has left.
    ClanPtr currentClan() const override { return isSyncing ? nullptr : clan; }
    void search(const gs::data::List& filters, const gs::data::List&, int limit, int, engine::OwnerRef, Success success,
                Failure) override {
        // Keeps the filters and the limit of the latest search, replacing those of the one before.
        // The sort order and the offset aren't noted.
        asked = gs::data::JSON::Stringify(filters) + " " + std::to_string(limit);
        // A null found answers with no "clans" entry at all, which is a different case from an
        // empty list.
        success(found ? Data::Obj("clans", found) : Dictionary::New());
    }
    using NullClanManager::create;
    // Founding fails with a connection error each time, so what became of it can be learnt only
    // from the sync that follows.
    void create(const std::string&, const Dictionary&, engine::OwnerRef, Success, Failure failure) override {
        failure(gs::APIError("connection"));
    }
    // Raises the flag and fires nothing. The sync lasts until a test calls EndSync.
    void syncUser() override { isSyncing = true; }
    // The flag is lowered and the clan set before the event fires; a listener that reads
    // currentClan() inside its handler would otherwise get null or the former clan.
    void EndSync(ClanPtr next) {
        isSyncing = false;
        clan = std::move(next);
        OnSyncSuccess.Invoke({});
    }
    // Announces leaving and entering one after the other. Going from "a" to "b" fires OnDisconnect
    // with no clan set and then OnConnect with "b"; Enter(nullptr) fires the first at most.
    void Enter(ClanPtr next) {
        if (clan) {
            clan = nullptr;
            OnDisconnect.Invoke({});
        }
        clan = std::move(next);
        if (clan) OnConnect.Invoke({});
    }
    ClanPtr clan;
    bool isSyncing = false;
    gs::data::List found;
    std::string asked;
};

// Gives the service its way to the clan. The pointer is null until the fixture's Connect() fills
// it, and the fixture owns the object.
class ClanClient : public ServerClient {
public:
    ClanManagerAccess* ClanAccess() override { return access; }
    std::string SocialId() const override { return socialId; }
    ClanManagerAccess* access = nullptr;
    std::string socialId;
};
const engine::Register<ClanClient> clanClient("ClanClient");

struct Chat : IChatService {
    void Connect(const std::string& channel) override { *calls += "+" + channel; }
    void Disconnect(const std::string& channel) override { *calls += "-" + channel; }
    // Static, so a test can read the log without holding the Chat object that was installed as the
    // service.
    static inline constinit engine::Global<std::string> calls;
};

class ClanAccessTest : public PlayerTestWith<ClanClient> {
protected:
    // Builds the access on the scripted manager and makes it reachable for the service. Tests that
    // keep to the access itself call this as well, since it creates the object.
    void Connect() {
        access = std::make_unique<ClanManagerAccess>(clans);
        client->access = access.get();
    }
    // Three kinds of member: "local" with level and rank, "b" without a rank, and "c" whose entry
    // is a number where a dictionary belongs.
    static std::shared_ptr<ScriptedClan> Make(const char* id) {
        return std::make_shared<ScriptedClan>(
            id, Data::Obj("local", Data::Obj("maxLevel", 10, "rank", 2), "b", Data::Obj("maxLevel", 20), "c", 7));
    }
    static std::string NameOf(const std::optional<ClanError>& error) {
        return error ? std::string(engine::NameOf(*error)) : "ok";
    }
    const DefaultService<IChatService, Chat> chat;
    ScriptedClans clans;
    // Declared after clans and therefore destroyed before it, so the manager it was built on still
    // exists while it is torn down.
    std::unique_ptr<ClanManagerAccess> access;
};

TEST_F(ClanAccessTest, TheChatFollowsTheClanAlsoWhileTheServerIsAskedAnew) {
    auto& service = ServiceManager::ClanService();
    std::string answer;
    auto note = [&](const ClanPlayerResult& result) { answer += NameOf(result.error); };
    // Connect() hasn't run, so there is no access. The callback must still be answered, and within
    // the call.
    service.Join(ClanModel("a"), note);
    EXPECT_EQ(answer, "NotConnected");
    EXPECT_FALSE(service.MyClan());

    clans.clan = Make("a");
    Connect();
    // Only time passes here. The service has to find the clan and join its chat by itself, before
    // MyClan() is first called.
    engine::RunSeconds(6);
    EXPECT_EQ(std::exchange(*Chat::calls, ""), "+a") << "nobody has asked for the clan";
    auto clan = service.MyClan();
    // Two calls give the same object, so the model is kept while nothing changes and pointers into
    // it can be compared.
    EXPECT_EQ(clan, service.MyClan());
    // The levels are 10 and 20, and "c" has none that can be read. The expected 10 is (10 + 20 +
    // 0) / 3, so the malformed member counts as one of level 0.
    EXPECT_EQ(clan->AverageLevel, 10);
    EXPECT_EQ(clan->ClanPlayers.at("b")->Rank, ClanRank::Member);
    auto own = service.MyClanPlayer();
    ASSERT_TRUE(own);
    // Rank 2 lies between the others: it may manage players, but neither the clan nor its bans.
    EXPECT_TRUE(own->CanManagePlayers() && !own->CanManageClan() && !own->CanManageBans());
    EXPECT_FALSE(clan->PendingPlayers.at("p")->CanManagePlayers());
    client->socialId = "b";
    EXPECT_EQ(service.MyClanPlayer(), clan->ClanPlayers.at("b")) << "a partner's profile is a name of its own";
    client->socialId = "";

    // What the player has done since reaches the clan, every five seconds at most.
    auto& members = static_cast<ScriptedClan&>(*clans.clan);
    members.called = "";
    // While updates fail they have to be tried again, which must not make them more frequent than
    // successful ones.
    members.problem = "busy";
    for (int i = 0; i < 4; i++) GlobalEvent->LeavesChanged.Invoke();
    engine::RunSeconds(14);
    // Fourteen seconds have room for updates at 0, 5 and 10, so at most three. The log is measured
    // by length: "update " has 7 characters, which allows 21.
    EXPECT_LE(members.called.size(), 3 * std::string("update ").size());
    members.problem = nullptr;
    // Long enough for another attempt, which now succeeds. After that nothing is left to send, and
    // the next eleven seconds must stay silent.
    engine::RunSeconds(6);
    members.called = "";
    engine::RunSeconds(11);
    EXPECT_EQ(members.called, "");

    // Sets the flag directly, so no sync event fires. The clan can't be read now, and a change
    // reported meanwhile must leave the former model standing.
    clans.isSyncing = true;
    clans.clan->OnChange.Invoke({});
    EXPECT_EQ(service.MyClan(), clan);
    clans.isSyncing = false;
    // The change wasn't lost: once the clan can be read again, a new model takes the place of the
    // old one.
    EXPECT_NE(service.MyClan(), clan);
    // An empty log shows that the chat was neither left nor joined again on account of the sync.
    EXPECT_EQ(*Chat::calls, "");
    clans.Enter(Make("b"));
    clans.Enter(nullptr);
    EXPECT_EQ(std::exchange(*Chat::calls, ""), "-a+b-b");
}

TEST_F(ClanAccessTest, WhatTheServerHasLeftOutCostsNobodyTheClan) {
    struct Odd : ScriptedClan {
        using ScriptedClan::ScriptedClan;
        // Reads a key that isn't there, while pending() below finds a number where a dictionary
        // belongs. Both must come out as empty values and not keep the model from being built.
        std::string motto() const override { return Data::Get<std::string>(Dictionary::New(), "motto"); }
        Dictionary pending() const override { return Data::Get<Dictionary>(Data::Obj("pending", 5), "pending"); }
    };
    clans.clan = std::make_shared<Odd>("a", Data::Obj("local", Data::Obj("rank", 2)));
    Connect();
    auto clan = ServiceManager::ClanService().MyClan();
    ASSERT_TRUE(clan);
    EXPECT_EQ(clan->ClanName + clan->Motto, "Clan a");
    EXPECT_TRUE(ServiceManager::ClanService().MyClanPlayer());
}

TEST_F(ClanAccessTest, WithoutANetworkNothingIsOrderedThatWouldHappenLater) {
    clans.clan = Make("a");
    Connect();
    auto& service = ServiceManager::ClanService();
    auto& clan = static_cast<ScriptedClan&>(*clans.clan);
    std::string answers;
    auto note = [&](const auto& result) { answers += NameOf(result.error) + " "; };
    for (auto network : {engine::Reachability::None, engine::Reachability::LocalNetwork}) {
        engine::Device->Reachability = network;
        // Gives the game time to notice the new state. The log is cleared after this wait and not
        // before, because an update sent meanwhile would be counted as an answer to the calls
        // below.
        engine::RunSeconds(2.5f);
        clan.called = "";
        service.Change(ClanModel("a"), note);
        service.KickPlayer("b", note);
        service.Leave(note);
        bool isOnline = network != engine::Reachability::None;
        // Offline the three callbacks are still answered, each with NotConnected, and the next
        // check makes sure that nothing reached the clan.
        EXPECT_EQ(std::exchange(answers, ""), isOnline ? "ok ok ok " : "NotConnected NotConnected NotConnected ");
        EXPECT_EQ(clan.called.empty(), !isOnline) << clan.called;
    }
}

TEST_F(ClanAccessTest, AFailureComesDownToACode) {
    Connect();
    auto clan = Make("a");
    using Call = void (ClanManagerAccess::*)(const std::string&, const ClanManagerAccess::PlayerCallback&);
    // Each row pairs the server's text with the code expected. "not found, no auth" contains both
    // key words and must give PlayerNotFound, so "not found" takes precedence; "no" matches
    // neither and falls to InvalidState.
    for (auto [isIn, problem, expected] : {std::tuple(false, (const char*)nullptr, "NotFound"),
                                           {true, nullptr, "ok"},
                                           {true, "not found, no auth", "PlayerNotFound"},
                                           {true, "bad auth", "NotAuthorized"},
                                           {true, "no", "InvalidState"}}) {
        // The local pointer keeps the clan and its log alive through the round without a clan, so
        // calls add up over the rounds.
        clans.clan = isIn ? clan : nullptr;
        clan->problem = problem;
        std::string answers;
        auto note = [&](const ClanPlayerResult& result) { answers += NameOf(result.error) + " "; };
        for (Call call :
             {&ClanManagerAccess::InvitePlayer, &ClanManagerAccess::AcceptPlayer, &ClanManagerAccess::DeclinePlayer,
              &ClanManagerAccess::KickPlayer, &ClanManagerAccess::BanPlayer, &ClanManagerAccess::UnbanPlayer})
            (access.get()->*call)("b", note);
        access->PromotePlayer("b", 1, note);
        access->DemotePlayer("b", 3, note);
        std::string all;
        // Eight answers: six from the loop over the methods, then one promotion and one demotion.
        for (int i = 0; i < 8; i++) all += std::string(expected) + " ";
        EXPECT_EQ(answers, all);
    }
    // The round without a clan logs nothing, so the log begins with the second round. It shows
    // that each method reaches its own counterpart once.
    EXPECT_TRUE(clan->called.starts_with("invite accept decline kick ban unban promote demote "));
    std::string answer;
    access->PromotePlayer("b", 7, [&](const ClanPlayerResult& result) { answer = NameOf(result.error); });
    EXPECT_EQ(answer, "InvalidState");
}

TEST_F(ClanAccessTest, WhetherALostAnswerMeansAFailureTheServerTells) {
    Connect();
    auto clan = Make("x");
    clan->problem = "connection";
    // Join knows a clan by the results of a search, so "x" has to be found before it can be
    // joined.
    clans.found = Data::Arr(Value::Hold(ClanPtr(clan)));
    access->Search({}, {}, true, {});
    std::string told;
    auto found = [&] {
        // The temporary id isn't that of the clan that appears later, but the name is: Make("x")
        // is displayed as "Clan x".
        access->Create(ClanModel("temp", "Clan x"),
                       [&](const ClanUpdateResult& result) { told += "founded " + NameOf(result.error) + " "; });
    };
    auto join = [&] {
        access->Join("x", [&](const ClanPlayerResult& result) { told += "joined " + NameOf(result.error) + " "; });
    };
    // Each request is made twice, and its answer is lost both times. The first sync ends without a
    // clan and means failure, the second ends with one and means success. The dots are written
    // before the sync ends, so their place in the text proves that nobody was told too early.
    for (auto& ask : {std::function<void()>(found), {join}}) {
        ask();
        told += "... ";
        clans.EndSync(nullptr);
        ask();
        clans.EndSync(clan);
        // Taken away without an event, so the next request starts with no clan again.
        clans.clan = nullptr;
    }
    EXPECT_EQ(std::exchange(told, {}), "... founded InvalidState founded ok ... joined InvalidState joined ok ");
    // This time no sync ends, so only the time limit can bring the answer.
    join();
    engine::RunSeconds(ClanManagerAccess::LONGEST_DOUBT + 1);
    EXPECT_EQ(told, "joined InvalidState ") << "nobody waits for ever";
}

TEST_F(ClanAccessTest, ASearchFindsWhatTheTextSays) {
    Connect();
    // The 7 isn't a clan and is passed over, so the search counts one result.
    clans.found = Data::Arr(Value::Hold(ClanPtr(Make("x"))), 7);
    std::string found;
    auto note = [&](const ClanSearchResult& result) {
        found = result.error ? NameOf(result.error) : std::to_string(result.clans.size());
    };
    access->Search({}, {}, true, note);
    EXPECT_EQ(found + clans.asked, R"(1["d.joinPermission = 0"] 10)");
    access->Search("%_Ö'", "Asia", false, note);
    // The text becomes lower case, % and _ get a backslash so that they match themselves, and the
    // quote is doubled to stay inside the literal. Stringify then doubles each backslash: \% in
    // the filter reads \\% here.
    EXPECT_EQ(clans.asked, R"(["lower(d.name) like '%\\%\\_ö''%' escape '\\'","d.region = 5"] 10)");
    std::string joined;
    auto answer = [&](const ClanPlayerResult& result) { joined += NameOf(result.error); };
    access->Join("x", answer);
    access->Join("y", answer);
    // "x" was among the latest results and can be joined; "y" was not, and is answered without
    // success.
    EXPECT_EQ(joined, "okNotFound");
    access->Fetch("x", note);
    EXPECT_EQ(clans.asked, R"(["id like 'clan:x' escape '\\'"] 1)");
    // The answer now has no "clans" entry. That counts as NotFound, not as a search with zero
    // results.
    clans.found = nullptr;
    access->Search({"x", "y"}, note);
    EXPECT_EQ(found + clans.asked, R"x(NotFound["(id like '%x' escape '\\' or id like '%y' escape '\\')"] 100)x");
}
}
