/*
 * Runs the game and checks what may stand between a player and the game: a required version,
 * papers to accept, and the record of a failure. Settings reach the game as JSON through
 * ReceiveConfig, at moments chosen before, at or after the title. The cases then let simulated
 * time pass and look at the open menus, at the menu stack and at what a finger in a given place
 * would touch. The device's locale decides about papers and language, so the cases that depend on
 * it set it themselves.
 */
#include "app/start/crash_reporting.h"
#include "app/start/force_update.h"
#include "core/text/script_localization.h"
#include "engine/base/scheduler.h"
#include "engine/input/input.h"
#include "engine/render/screen.h"
#include "engine/ui/pointer.h"
#include "engine/ui/toggle.h"
#include "gs/data/format.h"
#include "gs/data/json.h"
#include "gs/data/log.h"
#include "hud/title/consent_menus.h"
#include "tests/support/game_test.h"

namespace {

using gs::data::Dictionary, gs::data::JSON;

TEST_F(GameTest, AnOldAppGoesNoFurther) {
    // The parts are compared as numbers, so 1.10 is newer than 1.9. A part that isn't a number
    // counts like 0. When one version runs out of parts, the shorter one is older: 2.3 comes
    // before 2.3.0, and an empty one before 1.
    struct {
        const char *installed, *minimum;
        int order;
    } cases[] = {{"2.3.1", "2.3.1", 0}, {"2.3.1", "2.4", -1}, {"1.10", "1.9", 1}, {"2.3", "2.3.0", -1},
                 {"2.x.1", "2.0.1", 0}, {"1", "", 1},         {"", "1", -1},      {"", "", 0}};
    for (auto [installed, minimum, order] : cases) {
        EXPECT_EQ(ForceUpdate::CompareVersion(installed, minimum), order) << installed << " and " << minimum;
        // Swapping the two must turn the sign, so each row checks both directions.
        EXPECT_EQ(ForceUpdate::CompareVersion(minimum, installed), -order) << minimum << " and " << installed;
    }
    ReachWorld();
    engine::RunSeconds(1);
    // A minimum below the installed version opens nothing. The next one opens the menu within the
    // call, before another frame runs.
    client->ReceiveConfig(JSON::Parse<Dictionary>(R"({"MinimumRequiredVersion": "0.9.9"})"));
    EXPECT_FALSE(IsOpen(GameConst::Menu_ForcedUpdateMenu));
    client->ReceiveConfig(JSON::Parse<Dictionary>(R"({"MinimumRequiredVersion": "99.0.0"})"));
    EXPECT_TRUE(IsOpen(GameConst::Menu_ForcedUpdateMenu));
    engine::RunSeconds(3);
    EXPECT_EQ(GameManager->State(), GameState::WARNING);
}

TEST_F(GameTest, ANewerAppCanBeHadFromTheTitle) {
    Launch(0.5f);
    // The client is ready after half a second, and these settings come before there is a title.
    // The demand has to be kept until the title can show it.
    client->ReceiveConfig(JSON::Parse<Dictionary>(R"({"MinimumRequiredVersion": "99.0.0"})"));
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_MainMenu); }));
    engine::RunSeconds(1);
    auto menu = MenuManager->GetMenu(GameConst::Menu_ForcedUpdateMenu);
    ASSERT_TRUE(menu);
    auto button = menu->FindBelow<engine::Button>();
    EXPECT_TRUE(button->Interactable());
    // A button may be enabled and still lie under something else. The first element hit at its
    // place must be the button itself.
    auto touched = engine::Pointer->ElementsAt(button->Object().Position().XY());
    EXPECT_TRUE(!touched.empty() && touched[0] == &button->Object());
}

TEST_F(GameTest, NewsThatComeBeforeALevelAreShownInIt) {
    ReachWorld();
    Press(GameConst::Menu_StatusBanner, "Play");
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_PregameMenu); }, 5));
    engine::RunSeconds(1);
    // The news arrive while the menu before the level is open. They mustn't get lost on the way
    // into the level, which may take up to 20 seconds here.
    client->ReceiveConfig(JSON::Parse<Dictionary>(R"({"MinimumRequiredVersion": "99.0.0"})"));
    Press(GameConst::Menu_PregameMenu, "Play");
    EXPECT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_ForcedUpdateMenu); }, 20));
}

TEST_F(GameTest, ThePrivacyPolicyIsForSomeRegions) {
    Launch();
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_MainMenu); }));
    // Until the settings name regions, no locale is protected.
    EXPECT_FALSE(PolicyHelper::ProtectedLocale());
    client->ReceiveConfig(JSON::Parse<Dictionary>(R"({"GdprLocales": ["de", "AT"]})"));
    // It is the region that counts, in upper or lower case: "de" stands for DE and not for the
    // language, so de_CH isn't protected. A script such as Latn is skipped. In de_Latn_CH_AT the
    // region is CH, and the AT behind it changes nothing.
    for (auto [locale, isProtected] : {std::pair("de_DE", true),
                                       {"de_CH", false},
                                       {"de_at", true},
                                       {"AT", true},
                                       {"de_Latn_AT", true},
                                       {"de_Latn_CH_AT", false},
                                       {"", false}}) {
        engine::Device->Locale = locale;
        EXPECT_EQ(PolicyHelper::ProtectedLocale(), isProtected) << locale;
    }
    // The loop leaves an empty locale behind, so this check has no reason to open the menu.
    PolicyHelper::CheckPolicyAcceptance();
    EXPECT_FALSE(IsOpen(GameConst::Menu_ForcedPrivacyPolicyMenu));
}

TEST_F(GameTest, ThePrivacyPolicyIsAcceptedBeforeTheTitle) {
    engine::Device->Locale = "de_DE";
    Launch(0.5f);
    // Both settings protect DE and both come before the title. Together they must lead to one
    // menu, which a single Accept closes for good.
    for (auto* regions : {R"({"GdprLocales": ["de"]})", R"({"GdprLocales": ["de", "AT"]})"})
        client->ReceiveConfig(JSON::Parse<Dictionary>(regions));
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_MainMenu); }));
    engine::RunSeconds(1);
    auto menu = MenuManager->GetMenu(GameConst::Menu_ForcedPrivacyPolicyMenu);
    ASSERT_TRUE(menu);
    Vector2 middle{float(engine::Screen->Width()) / 2, float(engine::Screen->Height()) / 2};
    // The menu has to lie over the title: what a finger hits first in the middle of the screen
    // belongs to it.
    EXPECT_TRUE(engine::Pointer->ElementsAt(middle).at(0)->IsBelow(menu));
    Press(GameConst::Menu_ForcedPrivacyPolicyMenu, "Accept");
    engine::RunSeconds(1);
    // Each start and each level looks again.
    PolicyHelper::CheckPolicyAcceptance();
    // Time for a menu to open if the check had asked for it. That the state is TITLE and the world
    // can be entered shows that nothing of the menu is left.
    engine::RunSeconds(1);
    EXPECT_FALSE(IsOpen(GameConst::Menu_ForcedPrivacyPolicyMenu)) << "once is enough";
    EXPECT_EQ(GameManager->State(), GameState::TITLE);
    EnterWorld();
}

TEST_F(GameTest, PlayersReadTheLanguageOfTheirDevice) {
    engine::Device->Locale = "de_AT";
    Launch();
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_MainMenu); }));
    // The language is chosen by the first part of the locale, so Austria reads German, too.
    EXPECT_EQ(ScriptLocalization::CurrentLanguage(), "German");
}

TEST_F(GameTest, KoreanPlayersAgreeToTwoPapersOnce) {
    engine::Device->Locale = "ko_KR";
    Launch();
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_TermsKORPopup); }));
    // The papers come one after the other. The second may open only when the first is done, so the
    // stack holds two menus in both rounds.
    for (auto* menu : {GameConst::Menu_TermsKORPopup, GameConst::Menu_PrivacyKORPopup}) {
        engine::RunSeconds(0.5f);
        EXPECT_EQ(MenuManager->GetMenuStack().size(), 2u) << "the title and one paper";
        auto paper = MenuManager->GetMenu(menu)->Find<TermsPrivacyKORController>();
        // Taking the agreement back must lock the button again. The row ends with true, because
        // Continue is pressed next.
        for (bool agrees : {true, false, true}) {
            paper->CheckMark->Set(agrees);
            EXPECT_EQ(paper->ContinueButton->Interactable(), agrees);
        }
        Press(menu, "Continue");
    }
    auto title = MenuManager->GetMenu(GameConst::Menu_MainMenu);
    EXPECT_EQ(MenuManager->GetMenuStack().size(), 1u);
    // Switching the title off and on is a new start for it. The papers are accepted by now and
    // mustn't come back.
    title->SetActive(false);
    title->SetActive(true);
    engine::RunSeconds(0.5f);
    EXPECT_EQ(MenuManager->GetMenuStack().size(), 1u);
}

// The question whether to leave comes later than they do, and so do their own messages.
TEST_F(GameTest, MessagesLieOverWhatHasToBeAccepted) {
    Launch();
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_MainMenu); }));
    for (auto* menu : {GameConst::Menu_TermsKORPopup, GameConst::Menu_PrivacyKORPopup,
                       GameConst::Menu_ForcedPrivacyPolicyMenu, GameConst::Menu_ForcedUpdateMenu}) {
        // Pushed directly, so neither region nor version has a say in whether the menu opens.
        MenuManager->PushMenu(menu);
        engine::RunSeconds(1);
        // Escape brings up the question whether to leave, which has to be the topmost thing in the
        // middle of the screen.
        engine::Input->Play("key escape");
        engine::RunSeconds(1);
        ASSERT_TRUE(IsOpen(GameConst::Menu_WarningPopup));
        Vector2 middle{float(engine::Screen->Width()) / 2, float(engine::Screen->Height()) / 2};
        EXPECT_TRUE(engine::Pointer->ElementsAt(middle).at(0)->IsBelow(MenuManager->TopMenu())) << menu;
        Press(GameConst::Menu_WarningPopup, "Decline");
        // The menu is taken away without being accepted, so the next round begins with the title
        // alone.
        MenuManager->PopNow(menu);
        engine::RunSeconds(0.5f);
    }
}

// What the logger "crash" writes.
class CrashRecords : public gs::log::LogManager {
public:
    // From here on loggers write through this object. IsLogEnabled lets one name pass, so other
    // loggers leave no lines.
    CrashRecords() { gs::LoggerFactory::SetManager(this); }
    bool IsLogEnabled(const std::string& name, gs::log::LogLevel) override { return name == "crash"; }
    void Log(gs::log::LogLevel, const std::string&, std::string_view format,
             std::span<const gs::data::Value> arguments) override {
        // Without arguments the text is a finished message and is kept as it stands. Formatting
        // could mistake parts of it for placeholders.
        lines.push_back(arguments.empty() ? std::string(format) : gs::data::FormatValues(format, arguments));
    }
    std::vector<std::string> lines;
};

TEST_F(GameTest, AFailureIsRecordedOnceAndProgressIsWritten) {
    CrashRecords records;
    Launch();
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_MainMenu); }));
    // A reload starts the game anew.
    CrashReporting::Init();
    // Counted after the second Init. If Init hooked itself in twice, the failure would leave two
    // records and might commit twice.
    int commits = client->Commits;
    LogLines quiet;
    // An error in the log is no failure of the program and mustn't become a record. The single
    // record below belongs to the exception.
    engine::Log->Error("no crash");
    // Thrown from a scheduled call, so no code of this case stands around it. The game has to
    // catch it and run on.
    engine::After(engine::Nobody, 0.1f, [] { throw std::logic_error("<b>a < b</b> failed"); });
    engine::RunSeconds(0.5f);
    ASSERT_EQ(records.lines.size(), 1u);
    EXPECT_TRUE(records.lines[0].starts_with("Unhandled exception: ")) << records.lines[0];
    // The closing tag stood between "failed" and the trace. That they now follow each other shows
    // that it was taken out.
    EXPECT_NE(records.lines[0].find("failed trace: "), std::string::npos) << records.lines[0];
    EXPECT_EQ(records.lines[0].find("<Missing"), std::string::npos) << records.lines[0];
    EXPECT_EQ(client->Commits, commits + 1);
    // An empty message and an empty trace are each replaced by a text that says so. A real
    // failure, as above, has to bring both.
    EXPECT_EQ(CrashReporting::exceptionLog("", ""),
              "Unhandled exception: <Missing Exception message> trace: <Missing Stack Trace>");
    EXPECT_EQ(CrashReporting::exceptionLog("<b>Oh</b> no", "here"), "Unhandled exception: Oh no trace: here");
}
}
