// Renders the sounds that ship with the app. Each build runs it, and it renders those whose recipe has changed:
//     sounds content
#include "engine/audio/sound.h"
#include "engine/base/work.h"
#include "engine/platform/files.h"
#include "engine/scene/frame.h"
#include "programs/usage.h"
#include <set>

using namespace engine;

int main(int count, char** arguments) {
    if (count != 2 || AsksForHelp(count, arguments)) return ShowUsage(count, arguments, "sounds CONTENT");
    Files->SetFolders(arguments[1], "", "");
    auto sounds = Resources->LoadFolder<Sound>("");
    for (auto& sound : sounds) RunOnWorker(Nobody, [sound] { sound->SamplesFile(); }, {});
    FinishWorkers();
    std::set<std::string> needed;
    for (auto& sound : sounds) needed.insert(sound->SamplesFile());
    bool isWhole = std::ranges::all_of(needed, [](auto& file) { return Files->Exists(file); });
    for (auto& name : Files->List(Sound::SamplesFolder()))
        if (std::string file = Sound::SamplesFolder() + "/" + name; !needed.contains(file)) Files->Delete(file);
    ResetEngine();
    return isWhole ? 0 : 1;
}
