/*
 * Checks the stack of menus: which of them take input, when closing is announced, and what happens
 * when one is closed or reused while something is still going on. The fixture ships small menu
 * templates, one for each property and one without, so that a test can stack them freely. Events
 * and Witness record what becomes of a menu, since a closed one can no longer be asked.
 */
#include "engine/ui/canvas.h"
#include "tests/support/game_test.h"

namespace {

// What becomes of menus.
struct Events : engine::Owner {
    Events() {
        MenuManager->MenuPoppedEvent.Register(this, &Events::Popped);
        MenuManager->MenuKilledEvent.Register(this, &Events::Killed);
    }
    void Popped(const std::string& name) { heard += "popped " + name + " "; }
    void Killed(const std::string& name) { heard += "killed " + name + " "; }
    std::string heard;
};

// Keeps how much of a menu was seen in its last frame.
struct Witness : engine::Component {
    void OnDestroyed() override { last = Object().Find<engine::CanvasGroup>()->Alpha; }
    // Static, because the component is gone when the test reads it. It begins at 1, so a menu that
    // was never destroyed fails the test too.
    inline static float last = 1;
};
const Register<Witness> registered("Witness");

class MenuStackTest : public GameTest {
protected:
    MenuStackTest() {
        for (auto name : {"Resident", "NonMaskable", "Modal", "Passive"})
            Ship("Menus/" + std::string(name) + ".template",
                 "{\"CanvasGroup\": {}, \"OzmMenuProperty\": {\"" + std::string(name) + "\": true}}");
        Ship("Menus/Plain.template", R"({"CanvasGroup": {}})");
        MenuManager->Init();
    }
    static bool Interacts(std::string_view name) {
        return MenuManager->GetMenu(name)->Find<engine::CanvasGroup>()->Interactable;
    }
};

// Menus are listed from the bottom up. Resident keeps its input below Plain but not below Modal,
// NonMaskable keeps it even there, and Passive on top takes none away from the menu below it. So
// in the last row Modal still blocks Resident and Plain, and it counts as the top active menu.
TEST_F(MenuStackTest, TheTopMenuTakesInputAndSomeOthersToo) {
    struct {
        std::vector<const char*> menus;
        std::vector<bool> interact;
    } cases[] = {
        {{"Plain", "Modal"}, {false, true}},
        {{"Resident", "Plain"}, {true, true}},
        {{"Resident", "Modal"}, {false, true}},
        {{"NonMaskable", "Modal"}, {true, true}},
        {{"Plain", "Passive"}, {true, true}},
        {{"NonMaskable", "Resident", "Plain", "Modal", "Passive"}, {true, false, false, true, true}},
    };
    for (auto& each : cases) {
        MenuManager->PopAll();
        for (auto menu : each.menus) MenuManager->PushMenu(menu, true);
        for (std::size_t i = 0; i < each.menus.size(); i++)
            EXPECT_EQ(Interacts(each.menus[i]), each.interact[i]) << each.menus[i] << " below " << each.menus.back();
    }
    EXPECT_EQ(MenuManager->TopActiveMenu()->Name(), "Modal");
    MenuManager->PopNow("Modal");
    EXPECT_TRUE(Interacts("Resident") && Interacts("Plain"));
}

TEST_F(MenuStackTest, AStepEndsWithAMenuThatIsClosedWhileItOpens) {
    ReachWorld();
    engine::RunSeconds(1);
    // Closes the menu while PushMenuState is still at work. The step must notice this, or it would
    // wait for a menu that is already gone and keep the state group.
    MenuManager->MenuPushedEvent.Register(engine::Nobody, [](const std::string& name) { MenuManager->PopNow(name); });
    MenuManager->PushMenuState("Plain", GameStateGroup::BOARD, false);
    EXPECT_FALSE(GameManager->HasAction());
    EXPECT_EQ(GameManager->StateGroup, GameStateGroup::NONE);
}

TEST_F(MenuStackTest, AFadingMenuHasLeftTheStackAtOnce) {
    Events events;
    MenuManager->PushMenu("Plain");
    EXPECT_TRUE(MenuManager->PopMenu("Plain", 0.25f));
    EXPECT_EQ(events.heard, "popped Plain ");
    // The menu is still fading but no longer on the stack, so it cannot be popped twice. Killed
    // follows only when the 0.25 seconds are over.
    EXPECT_FALSE(MenuManager->PopMenu("Plain", 0.25f));
    engine::RunSeconds(0.2f);
    EXPECT_EQ(events.heard, "popped Plain ");
    engine::RunSeconds(0.1f);
    EXPECT_EQ(events.heard, "popped Plain killed Plain ");
}

TEST_F(MenuStackTest, AMenuThatIsClosedWhileItComesInDoesNotFlashUpAtItsEnd) {
    MenuManager->PushMenu("Plain", {}, {}, 1, true)->Add<Witness>();
    engine::RunSeconds(0.5f);
    // The menu is only halfway through its first second. If that fade went on beside the new one,
    // it would raise the alpha again before the end.
    MenuManager->PopMenu("Plain", 0.1f);
    engine::RunSeconds(0.2f);
    EXPECT_EQ(Witness::last, 0);
}

// Okay then buys nothing.
TEST_F(MenuStackTest, AMessageOverAnOpenQuestionAnswersNothing) {
    int bought = 0;
    auto popup = MenuManager->PushMenu(GameConst::Menu_WarningPopup, true);
    auto show = [&](auto buttons, WarningController::Callback accept) {
        popup->Find<WarningController>()->Show("Buy it?", "For 10 coins", buttons, std::move(accept), {});
    };
    show(MenuStack::Buttons::ConfirmCancel, [&] { bought++; });
    // Uses the same popup again. The first callback must be replaced by the empty one, or
    // accepting this message would buy what the earlier question offered.
    show(MenuStack::Buttons::Okay, {});
    Press(GameConst::Menu_WarningPopup, "Accept");
    EXPECT_EQ(bought, 0);
}
}
