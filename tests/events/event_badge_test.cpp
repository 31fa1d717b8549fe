/*
 * Checks the badges of running events on the status banner and the things on the map that belong
 * to them. One made-up event stands behind every badge of the tests, and the templates that show
 * it are shipped before the world is reached, since the banner is built from them. The tests then
 * change the event, tell a badge or let time pass, and look at the labels, the places in the rows
 * and the number of things. A short test of the timer that answers once a cycle closes the file.
 */
#include "engine/render/text/label.h"
#include "engine/ui/control.h"
#include "events/badges/event_badge_controller.h"
#include "hud/status_menu.h"
#include "services/live_events.h"
#include "tests/support/allocations.h"
#include "tests/support/game_test.h"
#include "ui/cycle_timer.h"
#include "world/world_manager.h"

namespace {

struct MadeUpEvent : ISocialEvent {
    std::string Name() const override { return "Berry harvest"; }
    bool IsActive() const override { return isActive; }
    std::int64_t TimeLeft() const override { return left; }
    void ShowEventInfo() override { shown++; }
    bool CanShowIntro() const override { return false; }
    bool CanShowRewards() const override { return false; }
    void SetIntroSeen(bool) override {}
    bool isActive = true;
    // One hour, two minutes and five seconds, so that each part of "01:02:05" has a digit of its
    // own.
    std::int64_t left = 3725;
    int shown = 0;
};
// Shared by all badges: a changed time or a tap shows up here, whichever badge it came through.
Global<MadeUpEvent> madeUp;

class MadeUpBadge : public EventBadgeController {
public:
    ISocialEvent* Event() const override { return &*madeUp; }
    // Sets the event first, since the badge may ask it while it handles the news. Only this one
    // badge is told; the others learn nothing from the call.
    void Change(bool isActive) {
        madeUp->isActive = isActive;
        onEventStatusChanged(isActive);
    }
};
// The name must match the component's key in the template below.
const Register<MadeUpBadge> madeUpBadge("MadeUpBadge");

class EventBadgeTest : public GameTest {
protected:
    EventBadgeTest() {
        // The badge's MapObjectName leads to this template, whose position the first test finds
        // again on the map.
        Ship("Menus/EventBadges/Nest.template", R"({"EventMapObject": {"WorldPos": [3, 0, -2]}})");
        Ship("Menus/EventBadges/MadeUp.template", R"({
            "UIRect": {"Size": [72, 72]}, "LayoutSize": {"Height": 106}, "Image": {}, "Button": {"Click": "OnClick"},
            "MadeUpBadge": {"MapObjectName": "Nest", "TimerLabel": "Time"}, "children": [{"name": "Time", "Label": {}}]})");
        Ship("Menus/StatusBanner.template", WithBadges(3));
    }
    // Takes the real banner and puts the made-up badges in front of its own, so each entry ends
    // with a comma. The list's opening must stand in the file exactly as it is written in row.
    static std::string WithBadges(int count) {
        std::string list, text = *engine::Files->Read(SourceDir("/content/Menus/StatusBanner.template"));
        for (int i = 0; i < count; i++) list += R"("Menus/EventBadges/MadeUp",)";
        std::string_view row = R"("EventBadgePanelManager": {"Badges": [)";
        return text.insert(text.find(row) + row.size(), list);
    }
    void Begin() {
        ReachWorld();
        ASSERT_TRUE(
            engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle() && StatusMenu::instance(); }, 60));
        engine::RunSeconds(2);
    }
    // Searches below the banner only, so a badge made elsewhere isn't counted.
    static auto Badges() { return StatusMenu::instance()->Object().FindAllBelow<MadeUpBadge>(); }
    static std::size_t Things() { return engine::FindComponents<EventMapObject>().size(); }
};

TEST_F(EventBadgeTest, ComesAndGoesWithItsEvent) {
    Begin();
    ASSERT_EQ(Badges().size(), 3u);
    auto badge = Badges()[0];
    auto thing = engine::FindComponents<EventMapObject>()[0];
    EXPECT_EQ(badge->TimerLabel->Text(), "01:02:05");
    EXPECT_EQ(thing->Object().Position(), Vector3(3, 0, -2));
    // One of three badges goes, and its thing on the map with it, while the other two stay.
    badge->Change(false);
    EXPECT_FALSE(badge->Object().Active());
    EXPECT_EQ(Things(), 2u);
    madeUp->left = 60;
    // No frame runs between this call and the check, so the badge must write its label while it
    // handles the change.
    badge->Change(true);
    EXPECT_EQ(badge->TimerLabel->Text(), "01:00") << "the old time would flash up";
    EXPECT_TRUE(badge->Object().Active() && thing->Object().Active());
    EXPECT_EQ(Things(), 3u);

    // Of two that are tapped at once only the first opens.
    badge->Object().Find<engine::Button>()->Press();
    Badges()[1]->Object().Find<engine::Button>()->Press();
    EXPECT_EQ(madeUp->shown, 1);
    // After 0.6 seconds a tap counts again. The thing on the map opens the same event as its
    // badge.
    engine::RunSeconds(0.6f);
    thing->OnTouchDown();
    EXPECT_EQ(madeUp->shown, 2);
    // Outside the world the thing takes no touch, so the count stays at 2.
    GameManager->SetState(GameState::SETTINGS);
    engine::RunSeconds(0.6f);
    thing->OnTouchDown();
    EXPECT_EQ(madeUp->shown, 2);

    // Each time the bars around the world are made anew, so are the things on the map.
    GameManager->SetState(GameState::WORLD);
    // Twice, because things that weren't removed with the old banner would show as 6 and then 9.
    for (int i = 0; i < 2; i++) {
        MenuManager->PopNow(GameConst::Menu_StatusBanner);
        MenuManager->PushMenu(GameConst::Menu_StatusBanner, true);
        GameManager->SetHUDState(HUDState::ALL);
        engine::RunSeconds(0.5f);
        EXPECT_EQ(Things(), 3u);
    }
}

TEST_F(EventBadgeTest, ComesWhenItsEventBeginsUnheard) {
    // Has to be set before the world is reached, because the banner looks at the event when it is
    // built.
    madeUp->isActive = false;
    Begin();
    EXPECT_TRUE(Badges().empty());
    auto badge = engine::Instantiate("Menus/EventBadges/MadeUp");
    EXPECT_FALSE(badge->Active()) << "it would flash up";
    engine::Destroy(badge);
    madeUp->isActive = true;
    // Nobody calls Change here: the badges must find out for themselves within a second and a
    // half.
    engine::RunSeconds(1.5f);
    EXPECT_EQ(Badges().size(), 3u);
    EXPECT_EQ(Things(), 3u);
}

// What doesn't fit above the journal stands beside Play, and comes back when there is room.
TEST_F(EventBadgeTest, ManyOfThemLeaveAllButtonsFree) {
    // Replaces the banner with three badges that the fixture shipped, so it must come before
    // Begin.
    Ship("Menus/StatusBanner.template", WithBadges(7));
    Begin();
    auto badges = Badges();
    ASSERT_EQ(badges.size(), 7u);
    auto* menu = &StatusMenu::instance()->Object();
    // Writes each visible badge as the first letter of its row and its index there, such as "E0"
    // or "M2". Hidden badges keep their index, which is why numbers can be missing. On the way it
    // checks that no badge covers a button.
    auto places = [&] {
        std::string places;
        for (auto& badge : badges) {
            if (!badge->Object().Active()) continue;
            auto row = badge->Object().Parent();
            places += row->Name()[0] + std::to_string(badge->Object().SiblingIndex()) + " ";
            Vector3 own[4], other[4];
            badge->Object().Find<engine::UIRect>()->WorldCorners(own);
            for (auto* button : {"Screen/Places/Journal", "Screen/Places/Chest", "Screen/Play"}) {
                menu->Child(button)->Find<engine::UIRect>()->WorldCorners(other);
                // Apart means above the button, left of it or right of it. A badge below one would
                // count as overlapping.
                bool isApart = own[0].y >= other[1].y || own[2].x <= other[0].x || own[0].x >= other[2].x;
                EXPECT_TRUE(isApart) << places << button;
            }
        }
        return places;
    };
    // They have their places in the first frame that shows them.
    auto show = [&](std::size_t badge, bool shows) {
        // The change is put off to the next frame, so it happens inside the one frame that then
        // runs and the rows have no second frame to settle.
        engine::After(engine::Nobody, 0, [&, badge, shows] { badges[badge]->Object().SetActive(shows); });
        engine::RunFrames(1);
    };
    EXPECT_EQ(places(), "E0 E1 E2 E3 M0 M1 M2 ");
    // With badge 1 hidden the first row has room for a fourth, so badge 4 moves up from M0 to E4
    // and the other two follow to M0 and M1.
    show(1, false);
    EXPECT_EQ(places(), "E0 E2 E3 E4 M0 M1 ");
    // Now badge 6 fits as well. All seven are in the first row, three of them hidden, which makes
    // it E6.
    for (std::size_t badge : {4, 5}) show(badge, false);
    EXPECT_EQ(places(), "E0 E2 E3 E6 ");
    // Badge 5 takes the fourth place back, and badge 6 has to return to the second row.
    show(5, true);
    EXPECT_EQ(places(), "E0 E2 E3 E5 M0 ");
}

TEST_F(EventBadgeTest, AtRestOnlyTheirTimesAreWrittenAnew) {
    Ship("Menus/StatusBanner.template", WithBadges(6));
    Begin();
    ASSERT_EQ(Badges().size(), 6u);
    // They wander about, and each walk has a way of its own.
    GameManager->CurrentWorld->Animals.Shutdown();
    engine::RunSeconds(10);
    // One second changes the time once, and the six badges may allocate once each for their new
    // text.
    auto before = allocations::Count();
    madeUp->left--;
    engine::RunSeconds(1);
    EXPECT_LE(allocations::Count() - before, 6);
}

TEST(CycleTimerTest, TellsOnceACycle) {
    engine::ResetEngine();
    engine::Time->SetStepped(true);
    CycleTimer timer(300000000, 2);
    std::string answers;
    // Asks once a second for 61 seconds. Only the 30th and the 60th answer is true, and the second
    // after that is quiet again.
    for (int second = 1; second <= 61; second++) {
        engine::RunSeconds(1);
        if (timer.OnTick()) answers += std::to_string(second) + " ";
    }
    EXPECT_EQ(answers, "30 60 ");
    EXPECT_EQ(timer.Index, 0);
}
}
