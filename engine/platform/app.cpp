#include "engine/platform/app.h"
#include "engine/scene/component.h"
#include "engine/scene/frame.h"
#include "engine/scene/resources.h"

#ifdef __GLIBC__
#include <malloc.h>
#endif

namespace engine {

void Application::SetPaused(bool paused) {
    if (std::exchange(_paused, paused) == paused) return;
    if (paused)
        TellComponents([](Component& component) { component.OnPaused(true); }, "OnPaused");
    else
        TellComponents([](Component& component) { component.OnPaused(false); }, "OnPaused");
    PauseChanged.Invoke(paused);
    if (!paused) return;
    Saving.Invoke();
    Resources->ReleaseUnused();
#ifdef __GLIBC__
    // This C library keeps what was freed until it is asked.
    malloc_trim(0);
#endif
}

void Application::SetFocused(bool focused) {
    if (std::exchange(_focused, focused) == focused) return;
    if (focused)
        TellComponents([](Component& component) { component.OnFocus(true); }, "OnFocus");
    else
        TellComponents([](Component& component) { component.OnFocus(false); }, "OnFocus");
    FocusChanged.Invoke(focused);
    // Whoever logs out has turned to something else first. The window system may then end the process without a word.
    if (!focused) Saving.Invoke();
}

void Application::ReportLowMemory() {
    TellComponents([](Component& component) { component.OnLowMemory(); }, "OnLowMemory");
    LowMemory.Invoke();
    // This comes last, since the others may just have let go of something.
    Resources->ReleaseUnused();
}

void Application::ReportFailure(std::exception_ptr failure) {
    _failure = failure;
    TellComponents([](Component& component) { component.OnFailure(App->_failure); }, "OnFailure");
    Failed.Invoke(failure);
}

void Application::Close() {
    bool isKept = false;
    Closing.Invoke(isKept);
    if (!isKept) Quit();
}

void Application::Quit(int exitCode) {
    if (!std::exchange(_quit, true)) _exitCode = exitCode;
}
}
