// The game itself: opens its window, loads the first scene and runs until the player leaves. With --localhost it keeps the
// player's progress on the backend of this machine, too (backend/main.cpp). With --console, control and space open a console
// over the game.
#include "engine/platform/app.h"
#include "engine/scene/frame.h"
#include "engine/scene/scenes.h"
#include "services/environment.h"
#include "services/service_factory.h"
#include "tools/devtools/cheat_gui.h"
#include <string_view>
#include <vector>

int main(int count, char** arguments) {
    std::vector<char*> others(arguments, arguments + count);
    bool isLocal = std::erase_if(others, [](std::string_view each) { return each == "--localhost"; });
    bool hasConsole = std::erase_if(others, [](std::string_view each) { return each == "--console"; });
    engine::StartOptions options;
    if (!options.Read(int(others.size()), others.data())) return 2;
    if (isLocal) ServiceManager::SetEnvironment(CreateLocalhostConfig());
    if (!engine::LoadScene(options.Scene)) return 1;
    if (hasConsole) CheatGui::Start();
    int exitCode = engine::App->Run(options);
    engine::ResetEngine();
    return exitCode;
}
