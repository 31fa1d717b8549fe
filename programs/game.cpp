// The game itself: opens its window, loads the first scene and runs until the player leaves. With --localhost it keeps the
// player's progress on the backend of this machine, too (backend/main.cpp). With --console, control and space open a console
// over the game.
#include "core/text/localizer.h"
#include "core/text/script_localization.h"
#include "engine/platform/app.h"
#include "engine/platform/device.h"
#include "engine/platform/one_game.h"
#include "engine/scene/frame.h"
#include "engine/scene/scenes.h"
#include "programs/usage.h"
#include "services/environment.h"
#include "services/service_factory.h"
#include "tools/devtools/cheat_gui.h"
#include <string_view>
#include <vector>

// Two games on one folder would take back each other's progress. So a second one ends, while editors and runs that nobody
// sees go on with a copy of the folder and without a server.
enum class Folder { Own, Copied, Refused };
static Folder TakeFolder(engine::PersistentHold& hold, const engine::StartOptions& options) {
    // Tests have folders of their own.
    if (!options.Tests.empty()) return Folder::Own;
    bool isSeen = !options.Headless && options.Screenshot.empty();
    bool isGame = options.Scene == "Start" || options.Scene == "GameMain";
    // Whoever closes the game and opens it at once finds the first one still writing.
    constexpr float closing = 2;
    if ((isGame || !isSeen) && hold.Take(isSeen ? closing : 0)) return Folder::Own;
    if (isGame && isSeen) return Folder::Refused;
    hold.TakeCopy();
    return Folder::Copied;
}

static void SayThatItIsOpen() {
    ScriptLocalization::SetCurrentLanguage(ScriptLocalization::LanguageOfCode(engine::Device->Locale.substr(0, 2)));
    engine::SayWithoutWindow(Localizer::Key("already_open_title"), Localizer::Key("already_open_message"));
}

int main(int count, char** arguments) {
    std::vector<char*> others(arguments, arguments + count);
    bool isLocal = std::erase_if(others, [](std::string_view each) { return each == "--localhost"; });
    bool hasConsole = std::erase_if(others, [](std::string_view each) { return each == "--console"; });
    engine::StartOptions options;
    if (!options.Read(int(others.size()), others.data())) {
        bool isAsked = AsksForHelp(count, arguments);
        (isAsked ? std::cout : std::cerr) << "       and [--localhost] [--console]\n";
        return isAsked ? 0 : 2;
    }
    engine::PersistentHold hold;
    auto folder = TakeFolder(hold, options);
    if (folder == Folder::Refused) {
        SayThatItIsOpen();
        engine::ResetEngine();
        return 1;
    }
    if (isLocal && folder == Folder::Own) ServiceManager::SetEnvironment(CreateLocalhostConfig());
    if (!engine::LoadScene(options.Scene)) return 1;
    if (hasConsole) CheatGui::Start();
    int exitCode = engine::App->Run(options);
    engine::ResetEngine();
    return exitCode;
}
