/*
 * Feeds the input by direct reports, by window events and by scripts, and reads it back a frame at
 * a time as one line of text. What is reported between frames waits in order and is spread over as
 * many frames as it needs, so that a press and its release don't fall together. A call of Seen
 * uses up a frame, hence the order of the expectations is part of what they test.
 */
#include "engine/input/input.h"
#include "engine/platform/device.h"
#include "engine/platform/window.h"
#include "tests/engine/scene/content_folder.h"

#include <SDL.h>

using namespace engine;

namespace {

class InputTest : public ContentFolderTest {
protected:
    // One frame, and all that the game can read in it.
    std::string Seen() {
        // The frame has to run first, since it takes in what was reported and replaces what the
        // last one showed.
        RunFrame(1.f / 60);
        std::string text;
        auto add = [&](const std::string& part) { text += (text.empty() ? "" : ", ") + part; };
        auto place = [](Vector2 at) { return ToText(at.x) + " " + ToText(at.y); };
        for (int key : Input->Pressed()) add("+" + std::to_string(key));
        for (int key : Input->Released()) add("-" + std::to_string(key));
        for (auto& touch : Input->Touches())
            add(std::to_string(touch.finger) + " " + std::string(NameOf(touch.phase)) + " " + place(touch.position));
        if (Input->MouseDelta() != Vector2()) add("by " + place(Input->MouseDelta()));
        if (!Input->Typed().empty()) add("'" + Input->Typed() + "'");
        return text;
    }
    // Both reports come without a frame between them, so it takes two calls of Seen to read them.
    void Tap(int key) {
        Input->ReportKey(key, true);
        Input->ReportKey(key, false);
    }
};

}

// Whatever happens between two frames, the game sees each press and each release, in a frame of its own and where the
// pointer was.
TEST_F(InputTest, NothingIsLostBetweenFrames) {
    Input->ReportMouse({10, 20});
    Tap(Key::Mouse0);
    // This move waits behind the first release. It shows up with the second press, as 300 - 10 =
    // 290.
    Input->ReportMouse({300, 20});
    Tap(Key::Mouse0);
    EXPECT_EQ(Seen(), "+323, 0 Began 10 20, by 10 20");
    EXPECT_TRUE(Input->IsHeld(Key::Mouse0));
    EXPECT_EQ(Seen(), "-323, 0 Ended 10 20");
    EXPECT_FALSE(Input->IsHeld(Key::Mouse0));
    EXPECT_EQ(Seen(), "+323, 0 Began 300 20, by 290 0");
    EXPECT_EQ(Seen(), "-323, 0 Ended 300 20");
    EXPECT_EQ(Seen(), "");

    Device->IsMobile = false;
    Tap(Key::Mouse0);
    EXPECT_EQ(Seen(), "+323") << "a desktop has no fingers";
}

TEST_F(InputTest, KeysAreInOrderAndTextComesAfterThem) {
    // Pressed in the order 304, 98, 97 and listed by number.
    for (int key : {Key::LeftShift, int('b'), int('a')}) Input->ReportKey(key, true);
    EXPECT_EQ(Seen(), "+97, +98, +304");
    EXPECT_EQ(Input->Held(), (std::vector{97, 98, 304}));
    // Text that was typed before a key has a frame ahead of it, and text after the key comes once
    // the press has been seen.
    Input->ReportText("ä");
    Tap(Key::Backspace);
    Input->ReportText("b");
    EXPECT_EQ(Seen(), "'ä'");
    EXPECT_EQ(Seen(), "+8") << "it takes away what was typed before it";
    EXPECT_EQ(Seen(), "-8, 'b'");
    // The key is still down from the start of the test, so this is a repeat: it counts as typed,
    // but not as a new press.
    Input->ReportKey('a', true);
    EXPECT_EQ(Seen(), "");
    EXPECT_TRUE(Input->WasTyped('a')) << "repeated while it is held";
    EXPECT_FALSE(Input->WasPressed('a'));
}

TEST_F(InputTest, SeveralFingers) {
    Input->ReportTouch(0, TouchPhase::Began, {10, 10});
    Input->ReportTouch(1, TouchPhase::Began, {500, 10});
    EXPECT_EQ(Seen(), "+323, 0 Began 10 10, 1 Began 500 10, by 10 10") << "the first finger is the mouse, too";
    // Two moves of one finger join into one frame, with the sum of their ways: 520 - 500 = 20.
    Input->ReportTouch(1, TouchPhase::Moved, {510, 10});
    Input->ReportTouch(1, TouchPhase::Moved, {520, 10});
    EXPECT_EQ(Seen(), "0 Stationary 10 10, 1 Moved 520 10");
    EXPECT_EQ(Input->Touches()[1].delta, Vector2(20, 0));
    Input->ReportTouch(0, TouchPhase::Cancelled, {10, 10});
    EXPECT_EQ(Seen(), "-323, 0 Cancelled 10 10, 1 Stationary 520 10");

    // With this off, a further finger isn't seen while finger 1 is still down.
    Input->MultiTouch = false;
    Input->ReportTouch(2, TouchPhase::Began, {10, 10});
    Input->ReportTouch(2, TouchPhase::Ended, {10, 10});
    EXPECT_EQ(Seen(), "1 Stationary 520 10");
}

TEST_F(InputTest, TheWindowReports) {
    // Sends a key event the way the window hands on those of the system.
    auto press = [](SDL_Keycode code, bool down) {
        SDL_Event event{};
        event.type = down ? SDL_KEYDOWN : SDL_KEYUP;
        event.key.keysym.sym = code;
        Window->Events.Invoke(event);
    };
    Seen();
    // Six keys go in and five come out, for the volume key has no number here.
    for (SDL_Keycode code : {SDLK_AC_BACK, SDLK_LSHIFT, SDLK_a, SDLK_F5, SDLK_LGUI, SDLK_VOLUMEUP}) press(code, true);
    EXPECT_EQ(Seen(), "+27, +97, +286, +304, +310") << "the back key is Escape";

    SDL_Event event{};
    // Places of fingers are fractions of the window, counted from its top. In 1280 by 720 that
    // gives 0.5 * 1280 = 640 and (1 - 0.25) * 720 = 540. The ids of the system become the small
    // numbers 0 and 1.
    event.tfinger = {.type = SDL_FINGERDOWN, .fingerId = 77123, .x = 0.5f, .y = 0.25f};
    Window->Events.Invoke(event);
    event.tfinger.fingerId = 4;
    Window->Events.Invoke(event);
    event.tfinger = {.type = SDL_FINGERUP, .fingerId = 77123, .x = 0.5f, .y = 0.25f};
    Window->Events.Invoke(event);
    EXPECT_EQ(Seen(), "+323, 0 Began 640 540, 1 Began 640 540, by 640 540");
    EXPECT_EQ(Seen(), "-323, 0 Ended 640 540, 1 Stationary 640 540");
    // The system names each touch anew. The game follows the first finger, whichever that is.
    event.tfinger = {.type = SDL_FINGERDOWN, .fingerId = 77124, .x = 0.5f, .y = 0.25f};
    // The new id takes the number 0 that was freed, but stands last in the list because it arrived
    // last. The pointer was here already, so there is no movement.
    Window->Events.Invoke(event);
    EXPECT_EQ(Seen(), "+323, 1 Stationary 640 540, 0 Began 640 540");
    event.tfinger.type = SDL_FINGERUP;
    Window->Events.Invoke(event);
    Seen();

    event = {};
    event.button = {.type = SDL_MOUSEBUTTONDOWN, .button = SDL_BUTTON_LEFT, .x = 5, .y = 0};
    Window->Events.Invoke(event);
    // Row 0 becomes 720 - 1 - 0 = 719. The movement counts from the last place of the pointer: 5 -
    // 640 = -635 and 719 - 540 = 179.
    EXPECT_EQ(Seen(), "+323, 1 Stationary 640 540, 0 Began 5 719, by -635 179")
        << "the window's first row is the uppermost";
}

TEST_F(InputTest, Scripts) {
    Input->Play("// a click, then a word\n\nclick 100 200 // here\n0.1 type Hé llo\nwheel -2\nkey return\nwait 0.5");
    EXPECT_EQ(Seen(), "+323, 0 Began 100 200, by 100 200");
    EXPECT_EQ(Seen(), "-323, 0 Ended 100 200");
    // The number before "type" is a wait in seconds. The word comes six frames after the press,
    // which is 0.1 s at 60 frames a second.
    for (int i = 0; i < 4; i++) EXPECT_EQ(Seen(), "");
    EXPECT_EQ(Seen(), "'Hé llo'");
    EXPECT_EQ(Seen(), "");
    // Seen doesn't tell of the wheel, so the frame just read looks empty and the wheel is asked
    // for by itself.
    EXPECT_EQ(Input->MouseWheel(), -2);
    EXPECT_EQ(Seen(), "+13");
    EXPECT_EQ(Seen(), "-13");
    EXPECT_TRUE(Input->Playing()) << "a wait at the end counts";
    RunSeconds(0.6f);
    EXPECT_FALSE(Input->Playing());

    // 0.05 s are three frames, so the pointer goes 90 / 3 = 30 in each. It first has to come back
    // from 100 200, where the last script left it.
    Input->Play("drag 0 0 90 0 0.05");
    EXPECT_EQ(Seen(), "+323, 0 Began 0 0, by -100 -200");
    EXPECT_EQ(Seen(), "0 Moved 30 0, by 30 0");
    EXPECT_EQ(Seen(), "0 Moved 60 0, by 30 0");
    EXPECT_EQ(Seen(), "0 Moved 90 0, by 30 0");
    EXPECT_EQ(Seen(), "-323, 0 Ended 90 0");

    // The other buttons touch nothing, and a key stays down until it is freed.
    Input->Play("hold shift\nkey z\nfree shift\nclick right 5 6");
    EXPECT_EQ(Seen(), "+304");
    EXPECT_EQ(Seen(), "+122");
    EXPECT_EQ(Seen(), "-122");
    EXPECT_EQ(Seen(), "-304");
    // The drag ended at 90 0, hence 5 - 90 = -85. There is no touch in the line, unlike with the
    // left button.
    EXPECT_EQ(Seen(), "+324, by -85 6");
    EXPECT_EQ(Seen(), "-324");

    // The scripts so far were understood in full.
    EXPECT_EQ(Logged(), "");
    // Lines are counted from 1, and those that make no sense are reported at once, before a frame
    // has run.
    Input->Play("press\nclick 3\nkey enter\njump");
    EXPECT_EQ(
        Logged(),
        "The input script, line 2: what does 'click 3' mean?\nThe input script, line 3: what does 'key enter' mean?\n"
        "The input script, line 4: what does 'jump' mean?\n");
}
