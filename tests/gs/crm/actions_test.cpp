/*
 * Plays promotions of the third generation through, from the first question to the last report,
 * against a service that the fixture acts itself. Serve answers targets under /games/ from the
 * fixture's fields as they stand at each request, so a test can change them while the app runs,
 * whereas `choices` are read in StartWithActions. A test starts the app, gets an action from Check
 * or ShowPopup, presses the button with PressClose, and compares `reports`, which holds the names
 * of accepted reports in their order.
 */
#include "engine/input/input.h"
#include "engine/platform/app.h"
#include "engine/render/photo.h"
#include "engine/render/screen.h"
#include "engine/ui/ui_rect.h"
#include "gs/clients/mtx/storekit_handler.h"
#include "gs/crm/v2/customer_relationship_manager.h"
#include "gs/crm/v3/customer_relationship_action.h"
#include "gs/crm/v3/customer_relationship_canvas.h"
#include "tests/gs/connected_test.h"
#include <fstream>

using namespace gs;

namespace {

// An app that has chosen the third generation of promotions, and a service for it.
class ActionsTest : public ConnectedTest {
protected:
    ActionsTest() {
        StartServer([this](const ::backend::HttpQuestion& question) {
            return question.target.starts_with("/games/") ? Serve(question) : world->Answer(question);
        });
        std::filesystem::create_directories(folder + "/backend/downloads");
        std::vector<std::uint8_t> pixels(4 * 4 * 4, 255);
        std::ofstream(folder + "/backend/downloads/a.png", std::ios::binary)
            << engine::EncodePng(*engine::Texture::FromPixels(4, 4, pixels));
    }
    ::backend::HttpAnswer Serve(const ::backend::HttpQuestion& question) {
        // Without a "?" find returns npos, and substr then takes the whole target.
        // "/games/x/init?y=1" gives the name "init".
        std::string path = question.target.substr(0, question.target.find('?'));
        std::string name = path.substr(path.rfind('/') + 1);
        // Counted before isDown is looked at, so attempts that fail count too.
        introductions += name == "init";
        if (isDown) return {.status = 503};
        // The object stays open here, and each answer below closes it after adding its own part.
        std::string groups = R"({"tests": )" + tests;
        if (name == "init") return {.body = groups + R"(, "assetBundleId": "b1"})"};
        // The list begins with the value of `tests`, which is no address, so one unreadable entry
        // stands before the real picture.
        if (name == "b1") return {.body = R"({"assets": [)" + tests + ", \"" + Url() + R"(/downloads/a.png"]})"};
        if (name == "check") return {.body = groups + R"(, "actions": [)" + definition + "]}"};
        // Whatever is left by now is a report. A refused one uses up a failure and isn't written
        // to `reports`.
        if (failures > 0) {
            failures--;
            return {.status = 500};
        }
        reports += name + " ";
        return {.body = groups + "}"};
    }
    void StartWithActions() {
        auto descriptor = Descriptor();
        Data::Set(descriptor, "crm.url", Url());
        // Tests fill `choices` before they call this. The manager is added to their entries and
        // doesn't replace them.
        choices["gs.crm.CustomerRelationshipManager"] = "gs.crm.v3.KivoCustomerRelationshipManager";
        for (auto& [service, choice] : choices) Data::Get<data::Dictionary>(descriptor, "di").Set(service, choice);
        Start(descriptor);
        Set("coins", 1);
        engine::RunSeconds(3);
    }
    std::shared_ptr<crm::v3::actions::CustomerRelationshipAction> Check(const char* trigger = "shop") {
        // Stays null when the answer holds no action, and also when no answer comes within the
        // second. An error fails the test as well.
        std::shared_ptr<crm::v3::actions::CustomerRelationshipAction> found;
        Api().CRM().CheckForActions(
            trigger, [&](auto& actions) { found = actions.empty() ? nullptr : actions.front(); },
            [](const APIError& error) { ADD_FAILURE() << error.Message(); });
        engine::RunSeconds(1);
        return found;
    }
    // Its popup needs the action, also if nobody here keeps it.
    void ShowPopup(const char* trigger = "shop") {
        // ASSERT_TRUE needs a function that returns void, so the action can't be handed back.
        // Tests that need it afterwards call Check themselves.
        auto action = Check(trigger);
        ASSERT_TRUE(action && action->CanExecute());
        action->Execute();
    }
    // The button lies in the middle of the screen.
    void PressClose() {
        // The button's place, 200 of 400 and 150 of 300, is the middle of the popup.
        engine::Input->Play("click " + std::to_string(engine::Screen->Width() / 2) + " " +
                            std::to_string(engine::Screen->Height() / 2));
        engine::RunSeconds(0.2f);
    }
    // Tests change this text by find and replace, so its spelling and blanks matter: a piece that
    // isn't found would make replace throw.
    std::string definition = R"({"type": "displayable", "id": "a1", "analytics": {}, "campaigns": [], "popup": {
        "width": 400, "height": 300, "intro": {"speed": 2, "direction": "left"}, "outro": {"speed": 2, "direction": "left"},
        "assets": [{"type": "btn", "id": "ok", "x": 200, "y": 150, "width": 100, "height": 50, "hitUrl": [5], "url": ")" +
                             Url() + R"(/downloads/a.png", "onClick": [{"action": "close", "target_id": ""}]}]}})";
    std::string reports, tests = "{}";
    int failures = 0, introductions = 0;
    bool isDown = false;

    // Which classes the app chooses for services.
    std::map<std::string, std::string> choices;
};

TEST_F(ActionsTest, APopupSlidesInAndOutAndIsReportedOnce) {
    StartWithActions();
    ShowPopup();
    auto container = engine::FindObject("popupContainer");
    ASSERT_TRUE(container);
    // No time has passed since Execute, so this is where the slide begins. It ends at 0.
    EXPECT_EQ(container->Find<engine::UIRect>()->Position().x, 1080);
    engine::RunSeconds(0.6f);
    EXPECT_EQ(container->Find<engine::UIRect>()->Position().x, 0);
    engine::RunSeconds(0.5f);
    EXPECT_EQ(reports, "start ");
    EXPECT_FALSE(Check()) << "the trigger is busy";
    // The second press comes while the popup is leaving already, and must not bring a second
    // "complete".
    PressClose();
    EXPECT_LT(container->Find<engine::UIRect>()->Position().x, 0);
    PressClose();
    engine::RunSeconds(1);
    // Hidden objects are searched too, so a container that was merely switched off would fail
    // here.
    EXPECT_FALSE(engine::FindObject("popupContainer", engine::Hidden::Include));
    EXPECT_EQ(reports, "start complete ");
    auto action = Check();
    ASSERT_TRUE(action) << "the trigger is free again";
    EXPECT_TRUE(action->CanExecute());
}

TEST_F(ActionsTest, APopupThatIsClosedWhileItArrivesIsReportedToo) {
    StartWithActions();
    ShowPopup();
    engine::RunSeconds(0.2f);
    // The start is reported when the popup has arrived, not when it sets out. Closing it early
    // must still bring both reports in order.
    EXPECT_EQ(reports, "");
    engine::FindComponent<crm::v3::ui::CustomerRelationshipCanvas>()->ClosePopup();
    engine::RunSeconds(2);
    EXPECT_EQ(reports, "start complete ");
    EXPECT_TRUE(Check()) << "the trigger is free again";
}

TEST_F(ActionsTest, TheSDKMayEndWhileAPopupShows) {
    StartWithActions();
    auto action = Check();
    ASSERT_TRUE(action && action->CanExecute());
    action->Execute();
    engine::RunSeconds(1);
    // The popup and the action outlive the SDK here. The button must still close the one, and the
    // other must refuse to run.
    gs::GS::Reset();
    PressClose();
    EXPECT_FALSE(engine::FindObject("popupContainer"));
    EXPECT_FALSE(action->CanExecute());
}

TEST_F(ActionsTest, GroupsAndPicturesThatCantBeReadKeepNoActionFromItsEnd) {
    // Has to be set before the start, because the first answer and the list of pictures contain it
    // already.
    tests = "5";
    StartWithActions();
    ShowPopup();
    engine::RunSeconds(1);
    PressClose();
    engine::RunSeconds(1);
    EXPECT_EQ(reports, "start complete ");
    EXPECT_TRUE(Check()) << "the trigger is free again";
}

TEST_F(ActionsTest, AServiceThatIsDownIsAskedByOneAtATime) {
    isDown = true;
    StartWithActions();
    // Twenty calls wait for the same service. If each tried again by itself, the ten minutes below
    // would bring at least twenty introductions.
    for (int i = 0; i < 20; i++) {
        Api().CRM().CheckForActions(
            "shop", [](auto&) {}, [](const APIError&) {});
        engine::RunSeconds(0.01f);
    }
    engine::RunSeconds(1);
    introductions = 0;
    engine::RunSeconds(600);
    EXPECT_LE(introductions, 8) << "the pause grows to five minutes";
    isDown = false;
    // Longer than the longest pause of five minutes, so the service has been asked again before
    // Check.
    engine::RunSeconds(600);
    EXPECT_TRUE(Check());
}

// Each purchase takes the store its time.
class SlowStore : public di::Service, public mtx::StorekitHandler {
public:
    bool IsReady() const override { return true; }
    void Purchase(const std::string&) override {
        Bought++;
        engine::After(this, Seconds, [this] { OnPurchaseSuccess.Invoke(); });
    }
    std::optional<std::string> GetPrice(const std::string&) const override { return "1"; }
    // Static, so a test reaches them without the instance that the SDK uses. They outlive a test,
    // which therefore sets them first.
    static inline int Bought = 0;
    static inline float Seconds = 1;
};
const di::Register<SlowStore> slowStore("SlowStore");

TEST_F(ActionsTest, ThreeTapsOnASaleBuyOnce) {
    SlowStore::Bought = 0;
    SlowStore::Seconds = 1;
    choices = {{"gs.mtx.StorekitHandler", "SlowStore"}};
    // The counts are the lengths of the replaced texts: 11 for displayable, 7 for close with its
    // quotes.
    definition.replace(definition.find("displayable"), 11, "sale");
    definition.replace(definition.find("\"close\""), 7, "\"purchase\"");
    StartWithActions();
    ShowPopup();
    engine::RunSeconds(1);
    // The taps come at 0, 0.2 and 0.4 seconds, all before the store answers after one second.
    for (int tap = 0; tap < 3; tap++) PressClose();
    EXPECT_EQ(SlowStore::Bought, 1);
    engine::RunSeconds(2);
    EXPECT_EQ(reports, "start complete ");

    // The store answers when there is another popup already.
    SlowStore::Seconds = 4;
    // The first purchase is answered after 4 seconds, when the popup of "map" has been up for more
    // than two. That answer must not close it.
    ShowPopup();
    engine::RunSeconds(1);
    PressClose();
    ShowPopup("map");
    engine::RunSeconds(5);
    EXPECT_TRUE(engine::FindObject("popupContainer"));
}

TEST_F(ActionsTest, ReportsReachTheServiceOnceAndInOrderOverARestart) {
    StartWithActions();
    auto action = Check();
    ASSERT_TRUE(action && action->CanExecute());
    // The count belongs to the fixture and goes on over the restart, so reports may be refused
    // before and after it.
    failures = 9;
    action->Execute();
    engine::RunSeconds(1);
    PressClose();
    engine::RunSeconds(20);
    engine::App->SetPaused(true);
    engine::App->SetPaused(false);
    action = nullptr;
    Kill();
    engine::RunFrames(2);
    StartWithActions();
    engine::RunSeconds(2000);
    EXPECT_EQ(reports, "start complete ");
    EXPECT_TRUE(Check());
}

TEST_F(ActionsTest, BadDocumentsBringNoAction) {
    StartWithActions();
    const std::string good = definition;
    for (auto [from, to] :
         std::initializer_list<std::pair<const char*, const char*>>{{"\"width\": 400", "\"width\": 0"},
                                                                    {"\"type\": \"btn\"", "\"type\": \"odd\""},
                                                                    {"\"id\": \"a1\", ", ""}}) {
        // Each round breaks one thing in a good document. Check fails the test on an error, so a
        // bad document has to arrive as an empty list.
        definition = good;
        definition.replace(definition.find(from), std::strlen(from), to);
        EXPECT_FALSE(Check()) << to;
    }
    // An unknown type isn't dropped like the ones above: the action arrives, but can't be
    // executed.
    definition = R"({"type": "new", "id": "a2", "analytics": {}, "campaigns": []})";
    auto unknown = Check();
    ASSERT_TRUE(unknown);
    EXPECT_FALSE(unknown->CanExecute());
    EXPECT_THROW(unknown->Execute(), APIError);
}
}
