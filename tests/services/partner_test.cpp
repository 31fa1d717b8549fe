/*
 * Signs partner profiles in and out and checks that the game changes players one step at a time,
 * each with progress of its own. Sign-ins go from the partner to the game, which sets the social
 * id on ConnectingClient. That client takes the id at once but confirms it a second later through
 * its connect and disconnect events. It also notes each id it is given, so tests can compare order
 * and timing. Time is stepped, which makes waits such as 0.9 and 1.5 seconds repeatable.
 */
#include "app/player/player_state.h"
#include "core/text/script_localization.h"
#include "services/partner/orvista_integrator.h"
#include "services/partners.h"
#include "tests/support/game_test.h"
#include "tests/support/partner.h"
#include "ui/steps/transition_steps.h"
#include "ui/world_buttons.h"

namespace {

// A client whose server needs a second to connect a player and to let go of one.
class ConnectingClient : public LocalClient {
public:
    std::string SocialId() const override { return _id; }
    void SetSocialId(const std::optional<std::string>& id) override {
        // Thrown before anything is noted or changed, so a refused id leaves the client as it was.
        if (id && id->find("bad") != id->npos) throw gs::APIError("Invalid socialId " + *id);
        Note(id ? *id : "none");
        // No id and an empty id count as the same. Asking for the current id is noted but starts
        // no wait and raises no event.
        if (id.value_or("") == _id) return;
        _id = id.value_or("");
        // Reads the id when the second is over, not when it was asked for. If a confirmed player
        // signs out and another signs in within that second, the first call finds an id again,
        // sees no change and raises nothing.
        After(1, [this] {
            bool wasConfirmed = std::exchange(_isConfirmed, !_id.empty());
            if (wasConfirmed == _isConfirmed) return;
            (_id.empty() ? SocialDisconnectEvent : SocialConnectEvent).Invoke();
        });
    }
    bool HasServer() const override { return true; }
    bool IsSocialConfirmed() const override { return _isConfirmed; }
    // The server takes a player without a profile for somebody else, until it is told.
    void Mistake() {
        _isConfirmed = true;
        SocialConnectEvent.Invoke();
    }
    void UpdateServer() override {
        LocalClient::UpdateServer();
        // The id is tested first, so a player who has one keeps the confirmation. Without an id it
        // is taken back at once, and the event follows a second later.
        if (_id.empty() && std::exchange(_isConfirmed, false)) After(1, [this] { SocialDisconnectEvent.Invoke(); });
    }
    void Note(const std::string& what) {
        steps += what + " ";
        lastStep = engine::Time->RealTime();
    }
    std::string steps;
    double lastStep = 0;

private:
    std::string _id;
    bool _isConfirmed = false;
};
const engine::Register<ConnectingClient> connectingClient("ConnectingClient");

class PartnerTest : public GameTest {
protected:
    // Partner and client must be in place before GameMain loads, because the services start with
    // that scene. It ends at the title, where the tests sign in.
    void Begin() {
        engine::Time->SetStepped(true);
        engine::Device->Locale = "en_US";
        partner = Partner::Appear();
        connecting = ServiceFactory::AddPersistentComponent<ConnectingClient>("GSService");
        ServiceManager::SetQuboClient(connecting);
        ASSERT_TRUE(engine::LoadScene("GameMain"));
        ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_MainMenu); }));
    }
    // Hands over the notes and empties them, so each check sees only what came since the last one.
    std::string Steps() { return std::exchange(connecting->steps, {}); }
    static bool CanPlay() { return !MenuManager->WaitForNewPlayerState; }
    Partner* partner = nullptr;
    engine::Ref<ConnectingClient> connecting;
};

TEST_F(PartnerTest, EachProfileHasItsOwnProgress) {
    Begin();
    partner->SignIn("A");
    // No frame has run yet, so the title must be locked within the sign-in itself.
    EXPECT_FALSE(CanPlay());
    engine::RunSeconds(3);
    EXPECT_EQ(Steps(), "ovA ");
    EXPECT_TRUE(CanPlay());
    EXPECT_EQ(partner->locale, "en/US/");
    PlayerState::SetMaxLevelCompleted(3);

    // The same again changes nothing.
    partner->SignIn("A");
    engine::RunSeconds(3);
    EXPECT_EQ(Steps(), "");

    // Another one waits until the server has let go of the old one, and then half a second.
    partner->SignIn("B");
    double asked = engine::Time->RealTime();
    // Just short of the second the server needs. Progress is still that of A, and pressing Play
    // must not leave the title, or B would begin with A's levels.
    engine::RunSeconds(0.9f);
    EXPECT_EQ(PlayerState::MaxLevelCompleted(), 3);
    Press(GameConst::Menu_MainMenu, "Play");
    EXPECT_EQ(GameManager->State(), GameState::TITLE);
    engine::RunSeconds(4);
    EXPECT_EQ(PlayerState::MaxLevelCompleted(), 0);
    EXPECT_EQ(Steps(), "none ovB ");
    // One second until the server lets go and half a second of waiting make 1.5. The tolerance
    // covers the length of the frames.
    EXPECT_NEAR(connecting->lastStep - asked, 1.5, 0.1);
    EXPECT_TRUE(CanPlay());
}

TEST_F(PartnerTest, TheTitleWakesAgainHoweverASwitchEnds) {
    Begin();
    LogLines log;
    // SetSocialId throws on this id, and the title has to be released all the same. The error
    // message contains the id, so it may not reach the log as it is.
    partner->SignIn("bad id of a player");
    engine::RunSeconds(3);
    EXPECT_TRUE(CanPlay());
    for (auto& line : log.Take()) EXPECT_EQ(line.find("bad id"), line.npos) << line;
    partner->SignIn("A");
    engine::RunSeconds(3);
    // Somebody signs out in the middle of a switch.
    partner->SignIn("B");
    // Half a second falls inside the second in which the server lets go of A, so the sign-out
    // arrives while B is still waiting.
    engine::RunSeconds(0.5f);
    partner->listener->ProfileChanged({});
    engine::RunSeconds(4);
    EXPECT_TRUE(CanPlay());
    // Back from the world, another profile begins at the title.
    partner->SignIn("A");
    engine::RunSeconds(4);
    GameTest::EnterWorld();
    EXPECT_TRUE(partner->isButtonShown);
    auto buttons = WorldButtons::instance();
    partner->listener->OverlayShown();
    EXPECT_TRUE(buttons->AreButtonsLocked());
    partner->listener->OverlayHidden();
    // The buttons stay locked for a while after the overlay closes: still at half a second, no
    // longer at one.
    engine::RunSeconds(0.5f);
    EXPECT_TRUE(buttons->AreButtonsLocked()) << "the tap that closed it";
    engine::RunSeconds(0.5f);
    EXPECT_FALSE(buttons->AreButtonsLocked());
    // Signing in from the world leads back to the title without any press, and only there does the
    // switch finish.
    partner->SignIn("C");
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_MainMenu); }));
    engine::RunSeconds(4);
    EXPECT_TRUE(CanPlay());
    EXPECT_EQ(connecting->SocialId(), "ovC");
}

TEST_F(PartnerTest, WithoutAServerWhoeverIsThereGoesOn) {
    // Begin isn't used, as it would put ConnectingClient in place. The first profile gives its id,
    // the second changes nothing, and in both rounds the title is released.
    engine::Time->SetStepped(true);
    partner = Partner::Appear();
    ASSERT_TRUE(engine::LoadScene("GameMain"));
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_MainMenu); }));
    for (const char* id : {"A", "B"}) {
        partner->SignIn(id);
        engine::RunSeconds(3);
        EXPECT_TRUE(CanPlay()) << id;
        EXPECT_EQ(ServiceManager::QuboClient().SocialId(), "ovA");
    }
}

TEST_F(PartnerTest, TheLanguageFollowsTheProfile) {
    for (auto& [name, code] : {std::pair{"Brazilian", "pt-BR"}, {"Chinese", "zh-TW"}, {"Spanish", "es-US"}})
        Ship(std::string("Terms/") + name + ".json", "{\"language_code\": \"" + std::string(code) + "\"}");
    // Portuguese depends on the country: BR finds Brazilian, PT falls back to English. Chinese and
    // Spanish are found for CN and MX although their files name TW and US. French comes last, so
    // its English is a real fallback and not the language left by the case before.
    constexpr const char* cases[][3] = {{"de", "DE", "German"},    {"zh-Hans", "CN", "Chinese"},
                                        {"pt", "BR", "Brazilian"}, {"pt", "PT", "English"},
                                        {"es", "MX", "Spanish"},   {"fr", "FR", "English"}};
    for (auto& [language, country, expected] : cases) {
        OrvistaIntegrator::SetOrvistaLocale(language, country);
        EXPECT_EQ(ScriptLocalization::CurrentLanguage(), expected) << language << country;
    }
    Begin();
    partner->SignIn("A", "de", "DE");
    engine::RunSeconds(3);
    ReturnToSplash();
    engine::RunSeconds(3);
    EXPECT_EQ(ScriptLocalization::CurrentLanguage(), "German") << "also when the game begins again";
}

TEST_F(PartnerTest, AProfileThatComesBeforeTheServicesWaitsForThem) {
    engine::Time->SetStepped(true);
    partner = Partner::Appear();
    connecting = ServiceFactory::AddPersistentComponent<ConnectingClient>("GSService");
    // Holds the services back for two seconds, so both sign-ins come before there is anything to
    // receive them.
    connecting->StartDelay = 2;
    ServiceManager::SetQuboClient(connecting);
    ASSERT_TRUE(engine::LoadScene("GameMain"));
    engine::RunFrames(2);
    partner->SignIn("A");
    partner->SignIn("B");
    engine::RunSeconds(1);
    // One second is less than the delay, so no id has been set. Later only B is, because the newer
    // profile replaces the one that was waiting.
    EXPECT_EQ(Steps(), "");
    engine::RunSeconds(5);
    EXPECT_EQ(Steps(), "ovB ");
}

TEST_F(PartnerTest, AProfileWithoutAnIdIsNobodys) {
    Begin();
    partner->SignIn("");
    engine::RunSeconds(4);
    // The other ids get "ov" in front. An empty one must not become a bare "ov", which all such
    // players would share.
    EXPECT_EQ(connecting->SocialId(), "");
    EXPECT_TRUE(CanPlay());
}

TEST_F(PartnerTest, WhoNeverHadAProfileLosesNothingToAWrongAnswer) {
    Begin();
    PlayerState::SetMaxLevelCompleted(3);
    // Confirms a player while the id is empty. Only UpdateServer can take that back here, because
    // SetSocialId returns early when the id stays empty. The disconnect that follows must not wipe
    // the levels.
    connecting->Mistake();
    engine::RunSeconds(4);
    EXPECT_FALSE(connecting->IsSocialConfirmed());
    EXPECT_EQ(PlayerState::MaxLevelCompleted(), 3);
    EXPECT_TRUE(CanPlay());
}
}
