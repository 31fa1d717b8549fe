/*
 * Drives the account, profile and id-mapping managers of a client against the test server, and
 * compares the outcome of a request as a string: "done" or the message of the failure. The login
 * code takes a path of its own: the server prints a line, the fixture keeps its last word in
 * `code`, and Authorize hands it back, so SendCode has to come before Authorize(code). Failures
 * are set up with world->Command or Disturb ahead of the request they are meant for. Engine time
 * has to run before the state is checked, because part of it follows after the answer.
 */
#include "gs/clients/display/async_op_display_manager.h"
#include "gs/clients/id/identity_error.h"
#include "gs/clients/id/identity_manager.h"
#include "gs/clients/idmapper/id_mapper.h"
#include "gs/state/state_manager.h"
#include "tests/engine/base/log_lines.h"
#include "tests/gs/clients/clients_test.h"

using namespace gs;

namespace {

class AccountsTest : public ClientsTest {
protected:
    // Each printed line replaces the code before it. Without a space rfind gives npos, npos + 1
    // wraps to 0, and the whole line is taken.
    AccountsTest() {
        // The codes that the server would mail.
        world->Players().Print = [this](const std::string& line) { code = line.substr(line.rfind(' ') + 1); };
    }
    id::IdentityManager& Accounts() { return Api().IdentityManager(); }

    // The default address is in mixed case while that of Authorize is in lower case, so the pair
    // works only if both are taken for the same account.
    std::string SendCode(const std::string& email = "Ann@Example.org") {
        return Ask([&](auto success, auto failure) {
            Accounts().SendAuthCode(email, this, std::move(success), std::move(failure));
        });
    }
    std::string Authorize(const std::string& typed, const std::string& email = "ann@example.org") {
        return Ask([&](auto success, auto failure) {
            Accounts().Authorize(email, typed, {}, this, std::move(success), std::move(failure));
        });
    }
    // Without `forget` the account stays among the authorized ones, and a player without an
    // account gets "done". With it, an account has to be active.
    std::string Logout(bool forget) {
        return Ask([&](auto success, auto failure) {
            Accounts().Logout(forget, this, std::move(success), std::move(failure));
        });
    }
    std::string Rename(const std::string& name) {
        return Ask([&](auto success, auto failure) {
            Api().DisplayManager().ChangeDisplay(name, {}, nullptr, this, std::move(success), std::move(failure));
        });
    }

    // Empty until the server prints its first line.
    std::string code;
};

TEST_F(AccountsTest, ACodeBringsThePlayerToASecondDevice) {
    Start();
    EXPECT_EQ(Rename("Ann"), "done");
    Set("coins", 5);
    // No code has been sent yet, so the account isn't pending and the typed code doesn't matter.
    EXPECT_EQ(Authorize("000000"), "Account is not pending");
    EXPECT_EQ(SendCode(), "done");
    EXPECT_EQ(lastBody.Find("p")->AsDictionary().Find("e")->Text(), "ann@example.org");
    EXPECT_EQ(Authorize("wrong"), "Auth code specified is invalid");
    // `heard` keeps the last outcome, so this has to follow the refused attempt directly.
    EXPECT_EQ(heard.code, 7);
    int changes = 0;
    Accounts().OnAccountsChanged.Register(this, [&] { changes++; });
    // The counter above is registered first, so it would also show a login that is reported twice
    // because of the repeated request.
    world->Command("lose id.authorize");
    EXPECT_EQ(Authorize(code), "done") << "the answer was lost, but the server has done it";
    EXPECT_EQ(changes, 1);
    EXPECT_EQ(Accounts().ActiveId(), "ann@example.org");
    auto socialId = Api().SocialId();
    EXPECT_TRUE(socialId && socialId->starts_with("qv"));
    engine::RunSeconds(5);

    // Without its files and with another identifier this is a new device. What it knows of Ann
    // afterwards must have come from the server.
    DeleteFiles();
    device = "another device";
    Start();
    EXPECT_NE(Api().DisplayManager().DisplayName(), "Ann");
    EXPECT_EQ(SendCode(), "done");
    EXPECT_EQ(Authorize(code), "done");
    // The profile arrives after the answer to the login, hence the wait.
    ASSERT_TRUE(engine::RunUntil([&] { return Api().DisplayManager().DisplayName() == "Ann"; }, 10));
    EXPECT_EQ(Api().SocialId(), socialId);
    EXPECT_EQ(Data::Opt<int>(Api().State(), "coins"), 5);

    EXPECT_EQ(Logout(false), "done");
    engine::RunSeconds(3);
    EXPECT_FALSE(Api().SocialId() || Accounts().HasActive());
    // The account is no longer active, but it is still in the list.
    EXPECT_EQ(Accounts().AuthorizedAccounts().Count(), 1u);
    EXPECT_EQ(Logout(false), "done") << "nobody is there";
    EXPECT_EQ(Logout(true), "Account is not active");
}

TEST_F(AccountsTest, NobodyGuessesACode) {
    Start();
    SendCode();
    // Five wrong attempts use up the code, so that even the right one fails afterwards.
    for (int i = 0; i < 5; i++) EXPECT_EQ(Authorize("wrong"), "Auth code specified is invalid");
    EXPECT_NE(Authorize(code), "done");
}

TEST_F(AccountsTest, ALoginThatFailsCutsNobodyOff) {
    Start();
    SendCode();
    Authorize(code);
    engine::RunSeconds(5);
    auto ann = Api().SocialId();
    ASSERT_TRUE(ann);
    Set("coins", 5);
    // Both sides must agree: the client has the old id again, and the server signs this device in
    // to the same one.
    std::function<bool()> IsBack = [&] {
        return Api().SocialId() == ann && world->Players().SignIn(device).treeKey == *ann;
    };

    SendCode("bob@example.org");
    // Logging in to a second account leaves the first for a while. After the refusal the client
    // has to find its way back to ann.
    EXPECT_EQ(Authorize("mistyped", "bob@example.org"), "Auth code specified is invalid");
    EXPECT_TRUE(engine::RunUntil(IsBack, 10));
    EXPECT_EQ(Accounts().ActiveId(), "ann@example.org");

    // The app ends while the player is in neither account.
    world->Command("silent id.authorize");
    // Called without the helper, so that the test can go on while the request is still unanswered.
    Accounts().Authorize("bob@example.org", code, {}, this, heard.Success(), heard.Failure());
    // Whichever comes first will do: the request is on its way, or the old id has been given up.
    ASSERT_TRUE(engine::RunUntil([&] { return asked.ends_with("id.authorize ") || !Api().SocialId(); }, 10));
    engine::RunSeconds(5);
    EXPECT_FALSE(Api().SocialId());
    // The server has to be mended before the new start, which would otherwise meet the same
    // silence.
    Kill();
    world->Command("mend");
    Start();
    EXPECT_TRUE(engine::RunUntil(IsBack, 10));
    EXPECT_EQ(Data::Opt<int>(Api().State(), "coins"), 5);

    // The server has done it, but neither this answer arrives nor the next.
    world->Command("lose id.authorize");
    world->Command("lose id.sync");
    // The client can't learn of its success, so it reports a failure and stays with ann, though
    // the server has moved the device to bob. The next start settles it.
    EXPECT_NE(Authorize(code, "bob@example.org"), "done");
    EXPECT_EQ(Api().SocialId(), ann);
    Start();
    EXPECT_TRUE(engine::RunUntil([&] { return Accounts().ActiveId() == "bob@example.org"; }, 10));
    EXPECT_TRUE(engine::RunUntil([&] { return Api().SocialId() && Api().SocialId() != ann; }, 20));
}

TEST_F(AccountsTest, TheLastOfTwoLoginsCounts) {
    Start();
    for (const char* email : {"ann@example.org", "bob@example.org", "carol@example.org"}) {
        SendCode(email);
        EXPECT_EQ(Authorize(code, email), "done");
        engine::RunSeconds(5);
    }
    // The first time the player comes back to the account that was active.
    for (const char* last : {"carol@example.org", "ann@example.org"}) {
        // No time passes between the two calls, so the second overtakes the first. Carol is active
        // in the first round and asks for herself again; in the second she leaves for ann.
        Accounts().Login("bob@example.org", false, this, heard.Success(), heard.Failure());
        Accounts().Login(last, false, this, heard.Success(), heard.Failure());
        engine::RunSeconds(15);
        EXPECT_EQ(Accounts().ActiveId(), last);
        EXPECT_EQ(Api().SocialId(), world->Players().SignIn(device).treeKey);
    }

    // Neither the answer to a login arrives nor the next, and the player goes back to the account that was active.
    auto ann = Api().SocialId();
    for (const char* operation : {"id.login", "id.sync"}) world->Command(std::string("lose ") + operation);
    for (const char* email : {"bob@example.org", "ann@example.org"}) {
        Accounts().Login(email, false, this, heard.Success(), heard.Failure());
        // Long enough for the client to ask again after the lost answers.
        engine::RunSeconds(40);
    }
    EXPECT_EQ(Api().SocialId(), ann);
}

TEST_F(AccountsTest, ALogoutWhoseAnswerIsLostStopsNothing) {
    Start();
    // Two accounts, so that there is another one to log in to after bob's is left.
    for (const char* email : {"ann@example.org", "bob@example.org"}) {
        SendCode(email);
        EXPECT_EQ(Authorize(code, email), "done");
        engine::RunSeconds(5);
    }
    world->Command("lose id.logout");
    // The client still believes in the account that the server has already left.
    EXPECT_NE(Logout(false), "done");
    // The server no longer takes this for the account.
    Set("coins", 6);
    engine::RunSeconds(10);
    EXPECT_EQ(Logout(false), "done");
    engine::RunSeconds(10);
    // The coins were set between the two logouts and must not get lost with the account.
    EXPECT_EQ(Data::Opt<int>(Stored(), "coins"), 6);
    Accounts().Login("ann@example.org", false, this, heard.Success(), heard.Failure());
    engine::RunSeconds(10);
    EXPECT_TRUE(Api().SocialId());
    EXPECT_EQ(Api().SocialId(), world->Players().SignIn(device).treeKey);
}

TEST_F(AccountsTest, NobodyTakesAnAccountByItsId) {
    Start();
    SendCode();
    Authorize(code);
    engine::RunSeconds(5);
    // A copy, because the client it comes from is replaced further down.
    auto socialId = *Api().SocialId();
    Set("coins", 5);
    engine::RunSeconds(5);

    // Friends learn this id.
    DeleteFiles();
    device = "another device";
    Start();
    Api().SetSocialId(socialId);
    engine::RunSeconds(10);
    // The coins were 5 on the first device. Knowing the id alone doesn't bring them here.
    EXPECT_EQ(Data::Opt<int>(Api().State(), "coins"), 0);
}

TEST_F(AccountsTest, AnIdThatTheServerDoesntKnowHoldsUpNoLogin) {
    Start();
    SendCode();
    Api().SetSocialId("ov7");
    EXPECT_EQ(Authorize(code), "done") << "before the server has heard of the other id";
    engine::RunSeconds(10);
    // The login has replaced "ov7". value_or turns a missing id into a failed check instead of an
    // exception.
    EXPECT_TRUE(Api().SocialId().value_or("").starts_with("qv"));
}

TEST_F(AccountsTest, AnAnswerIsTakenWholeOrNotAtAll) {
    Start();
    int changes = 0;
    Accounts().OnAccountsChanged.Register(this, [&] { changes++; });
    // The JSON is valid and reports success, but its content can't be parsed. As long as Disturb
    // is set, it stands in for the body of each answer.
    Disturb = [](const std::string&, ::backend::HttpAnswer& answer) {
        answer.body = R"({"s":true,"r":{"status":true,"r":{"a":"5","aa":{},"ag":[]}}})";
    };
    EXPECT_EQ(Ask([&](auto success, auto failure) { Accounts().Sync(this, std::move(success), std::move(failure)); }),
              "Error during response parsing on id.sync");
    // No event and no account: nothing of the answer was taken over before the parsing failed.
    EXPECT_EQ(changes, 0);
    EXPECT_FALSE(Api().SocialId() || Accounts().HasActive());
}

TEST_F(AccountsTest, TheLogShowsNoCodeAndNoAddress) {
    GS::Debug("gsLogging", true);
    LogLines log;
    Start();
    SendCode();
    Authorize(code);
    GS::Debug("gsLogging", nullptr);
    std::string session = world->Players().Find(*Api().ClientId())->session;
    int lines = 0;
    for (auto& line : log.Take()) {
        lines++;
        // An empty string is found at 0 in every line, so these have to be filled for the check to
        // mean something.
        for (const std::string& secret : {code, session, std::string("ann@example.org"), *Api().SocialId()})
            EXPECT_EQ(line.find(secret), line.npos) << line;
    }
    // An empty log would pass the loop above.
    EXPECT_GT(lines, 50);
}

TEST_F(AccountsTest, TheProfileFollowsThePlayer) {
    Start();
    // The default image belongs to the concrete type. The cast throws if the descriptor supplies
    // another manager.
    auto& display = dynamic_cast<display::AsyncOpDisplayManager&>(Api().DisplayManager());
    // The first character of the client id gives way to "ozm", so "u12" would become "ozm12".
    EXPECT_EQ(display.DisplayName(), "ozm" + Api().ClientId()->substr(1));
    EXPECT_EQ(display.DisplayImage(), display.defaultDisplayImage);
    EXPECT_EQ(display.DisplayData().Count(), 0u);
    EXPECT_EQ(Ask([&](auto success, auto failure) {
                  display.ChangeDisplay("Ann", "https://example.org/a.png", Data::Obj("maxLevel", 3), this,
                                        std::move(success), std::move(failure));
              }),
              "done");
    std::string id = *Api().ClientId();
    Start();
    EXPECT_EQ(Api().DisplayManager().DisplayName(), "Ann") << "it is kept on the device";
    // The unknown id "nobody" causes no failure. It is just absent from the result below.
    EXPECT_EQ(Ask([&](auto success, auto failure) {
                  Api().DisplayManager().GetDisplayInfo({id, "nobody"}, this, std::move(success), std::move(failure));
              }),
              "done");
    EXPECT_EQ(JSON::Stringify(heard.result), R"({"info":{")" + id +
                                                 R"(":{"name":"Ann","img":"https://example.org/a.png",)"
                                                 R"("data":{"maxLevel":3}}}})");
    // Takes what has been asked so far, so that the next Asked() shows just the following call.
    // Without ids it needs no request.
    Asked();
    EXPECT_EQ(Ask([&](auto success, auto failure) {
                  Api().DisplayManager().GetDisplayInfo({}, this, std::move(success), std::move(failure));
              }),
              "done");
    EXPECT_EQ(Asked(), "");
}

TEST_F(AccountsTest, OtherIdsBelongToASocialOne) {
    Start();
    auto& ids = Api().IdMapper();
    auto Add = [&](const std::string& id) {
        return Ask(
            [&](auto success, auto failure) { ids.AddMapping(id, this, std::move(success), std::move(failure)); });
    };
    EXPECT_EQ(Add("fb1"), "User must be socially connected");
    // Dots and brackets have a meaning in paths such as "clans[0]", so this id would be torn apart
    // if it were used as part of one.
    Api().SetSocialId("ov7.x[2]");
    engine::RunSeconds(3);
    EXPECT_EQ(Add("fb1"), "done");
    EXPECT_EQ(Add("xy1"), "Nobody knows this network");
    EXPECT_EQ(Ask([&](auto success, auto failure) { ids.GetIdentity(this, std::move(success), std::move(failure)); }),
              "done");
    // The key is the beginning of the id. The refused "xy1" has left nothing behind.
    EXPECT_EQ(JSON::Stringify(heard.result), R"({"fb":"fb1"})");
}
}
