/*
 * Drives the app through pauses, changes of focus, low memory, failures and quitting, and compares
 * the order in which the news arrives. A component and a set of listeners write to one shared
 * string, the listeners in brackets, and the fixture empties it before each test. Running the app
 * destroys the scene at its end, so what shall happen during the run is handed to the component
 * beforehand. Endings that would take the test program along happen in a child process, whose exit
 * status and saved preferences tell the parent how it went.
 */
#include "engine/base/clock.h"
#include "engine/platform/app.h"
#include "engine/platform/device.h"
#include "engine/platform/preferences.h"
#include "engine/platform/window.h"
#include "engine/scene/component.h"
#include "engine/scene/resources.h"
#include "engine/scene/template.h"
#include "tests/engine/base/log_lines.h"
#include "tests/engine/platform/folders.h"
#include "tests/support/source_dir.h"
#include <SDL.h>
#include <csignal>
#include <thread>

using namespace engine;

namespace {

// It is global because listeners and actions without captures write to it too.
std::string heard;

// The text can only be had by throwing the failure again, so there must be one. What isn't a
// std::exception passes on to the caller.
std::string TextOf(std::exception_ptr failure) {
    try {
        std::rethrow_exception(failure);
    } catch (const std::exception& known) {
        return known.what();
    }
}

// Writes down what the app reports.
class Ear : public Component {
public:
    void OnPaused(bool paused) override { heard += paused ? "paused, " : "resumed, "; }
    void OnFocus(bool focus) override { heard += focus ? "focus, " : "no focus, "; }
    void OnLowMemory() override { heard += "low memory, "; }
    void OnFailure(std::exception_ptr failure) override { heard += "failure " + TextOf(failure) + ", "; }
    void OnQuit() override {
        // While the engine shuts down, both making and copying have to give nothing, or new
        // objects would outlive the cleaning up.
        bool empty = !SceneObject::Make("Menu") && !Copy(Object());
        heard +=
            std::string("quit") + (ShuttingDown() ? " for good" : "") + (empty ? ", " : " and yet made something, ");
        // Shows the parent process in the test of signals that a quit still leaves time to write.
        Preferences->SetText("last words", "saved");
    }
    void OnDisabled() override { heard += "disabled, "; }
    void OnDestroyed() override { heard += "destroyed, "; }
    void OnUpdate() override {
        // Act is cleared before it is called, so it runs once, in the first update after it was
        // set.
        if (Act) std::exchange(Act, nullptr)();
    }
    // A plain function pointer takes only lambdas without captures; what they need has to be
    // static or global.
    void (*Act)() = nullptr;
};
const Register<Ear> ear("Ear");

class AppTest : public FolderTest {
protected:
    AppTest() {
        heard.clear();
        component = SceneObject::Make("Ear")->Add<Ear>();
        App->PauseChanged.Register(&owner, [](bool paused) { heard += paused ? "(paused) " : "(resumed) "; });
        App->FocusChanged.Register(&owner, [](bool focus) { heard += focus ? "(focus) " : "(no focus) "; });
        App->LowMemory.Register(&owner, [] { heard += "(low memory) "; });
        App->Quitting.Register(&owner, [] { heard += "(quit) "; });
        App->Failed.Register(&owner, [](std::exception_ptr failure) { heard += "(failure " + TextOf(failure) + ") "; });
    }
    Owner owner;
    Ref<Ear> component;
};
}

TEST_F(AppTest, EveryReportReachesComponentsAndListeners) {
    App->SetFocused(false);
    App->SetPaused(true);
    // This is no news.
    App->SetPaused(true);
    App->SetPaused(false);
    App->SetFocused(true);
    App->ReportLowMemory();
    App->ReportFailure(std::make_exception_ptr(std::runtime_error("spilt milk")));
    // Quit only asks for the end: the rest of the update still runs, and so "(goes on)" comes
    // before "quit". The 3 comes back as the result of Run.
    component->Act = [] {
        App->Quit(3);
        heard += "(goes on) ";
    };
    EXPECT_EQ(App->Run({.Headless = true}), 3);
    EXPECT_EQ(heard, "no focus, (no focus) paused, (paused) resumed, (resumed) focus, (focus) low memory, (low memory) "
                     "failure spilt milk, (failure spilt milk) (goes on) quit for good, (quit) disabled, destroyed, ");
    // The reference empties itself when its component is destroyed.
    EXPECT_FALSE(component);
}

TEST_F(AppTest, LowMemoryDropsWhatNobodyHolds) {
    // A weak pointer keeps nothing alive, so from here on only Resources holds the text.
    std::weak_ptr<Text> layers = Resources->Load<Text>("Layers");
    ASSERT_FALSE(layers.expired());
    App->ReportLowMemory();
    EXPECT_TRUE(layers.expired());
}

// Signals end the program as closing its window does: with the last chance to write.
TEST_F(AppTest, SignalsAreAQuit) {
    for (int signal : {SIGTERM, SIGINT, SIGHUP}) {
        int pipe[2];
        ASSERT_EQ(::pipe(pipe), 0);
        pid_t child = Launch([&] {
            // The tests may run under nohup.
            ::signal(SIGHUP, SIG_DFL);
            // Static, because the lambda below may not capture anything.
            static int out = pipe[1];
            // The byte is sent from the first update, when Run is surely under way. The parent
            // waits for it, since a signal that came before Run could simply kill the child.
            component->Act = [] { EXPECT_EQ(write(out, "!", 1), 1); };
            _exit(App->Run({.Headless = true}));
        });
        char running;
        ASSERT_EQ(read(pipe[0], &running, 1), 1);
        close(pipe[0]);
        close(pipe[1]);
        kill(child, signal);
        int status = Await(child);
        // The child has to end by itself with 0; death by the signal would fail the first half.
        EXPECT_TRUE(WIFEXITED(status) && WEXITSTATUS(status) == 0) << status;
        // The child saved its words in another process, so the parent starts the engine anew to
        // read them. That takes the old component along, and the next round needs another.
        BeginAnew();
        EXPECT_EQ(Preferences->Text("last words"), "saved");
        // Otherwise the next signal would pass with the words of this one.
        Preferences->Remove("last words");
        component = SceneObject::Make("Ear")->Add<Ear>();
    }
}

TEST_F(AppTest, AFailureThatNobodyCaughtIsReportedBeforeTheEnd) {
    int status = Await(Launch([&] {
        // The app has run and ended, and the engine was reset, before the failure comes. The
        // report must still work then.
        App->Run({.Headless = true, .Frames = 0});
        ResetEngine();
        Files->SetFolders(SourceDir("/content"), folder + "/kept", folder + "/temporary");
        App->Failed.Register(Nobody,
                             [](std::exception_ptr failure) { Preferences->SetText("failure", TextOf(failure)); });
        Log->SetOutput(false);
        // An exception that leaves a thread's function calls std::terminate, which ends the whole
        // process; join never gets to return.
        std::thread([] { throw std::runtime_error("a hole in the floor"); }).join();
    }));
    // Reporting doesn't swallow the failure: the process still ends by abort.
    EXPECT_TRUE(WIFSIGNALED(status) && WTERMSIG(status) == SIGABRT);
    EXPECT_EQ(Preferences->Text("failure"), "a hole in the floor");
}

// The window system's events, in their order, on the driver that needs no display.
TEST_F(AppTest, TheWindowReportsWhatHappensToIt) {
    // SDL reads this when its video part starts, so it has to be set before the window opens.
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    ASSERT_TRUE(Window->Open("Test"));
    // Opening a window may bring events of its own. They are read and forgotten, so that only
    // those pushed below count.
    Window->ReadEvents();
    heard.clear();
    for (auto id : {SDL_WINDOWEVENT_FOCUS_LOST, SDL_WINDOWEVENT_MINIMIZED, SDL_WINDOWEVENT_RESTORED,
                    SDL_WINDOWEVENT_FOCUS_GAINED}) {
        SDL_Event event{
            .window = {.type = SDL_WINDOWEVENT, .windowID = SDL_GetWindowID(Window->Handle()), .event = Uint8(id)}};
        SDL_PushEvent(&event);
    }
    SDL_SetWindowSize(Window->Handle(), 640, 480);
    Window->ReadEvents();
    EXPECT_EQ(std::exchange(heard, {}), "no focus, (no focus) paused, (paused) resumed, (resumed) focus, (focus) ");
    EXPECT_EQ(Device->SafeArea(), (Rect{0, 0, 640, 480}));

    // Counts the key presses that reach the listener.
    static int left = 0;
    Window->Events.Register(&owner, [](const SDL_Event& event) { left += event.type == SDL_KEYDOWN; });
    // Somebody has something to save. Only the end of the window system doesn't wait for that.
    App->Closing.Register(&owner, [](bool& isKept) { isKept = true; });
    // The key press stands in the queue behind the request to close and must still be delivered.
    // SDL_QUIT comes last and ends the run although the listener above objects.
    for (auto type : {SDL_WINDOWEVENT, SDL_KEYDOWN, SDL_QUIT}) {
        SDL_Event event{.window = {.type = Uint32(type), .event = SDL_WINDOWEVENT_CLOSE}};
        SDL_PushEvent(&event);
    }
    EXPECT_EQ(App->Run({}), 0);
    EXPECT_EQ(left, 1);
    // There is one quit, not two: the refused request to close left no trace.
    EXPECT_EQ(heard, "quit for good, (quit) disabled, destroyed, ");
}
