// Makes the bundles that ship with the app. Each build runs it:
//     bundles content
#include "engine/platform/files.h"
#include "engine/scene/frame.h"
#include "programs/bundles/bundle_maker.h"
#include "programs/usage.h"
#include <iostream>

int main(int count, char** arguments) {
    if (count != 2 || AsksForHelp(count, arguments)) return ShowUsage(count, arguments, "bundles CONTENT");
    std::string content = arguments[1];
    int exitCode = 0;
    try {
        auto list = engine::Files->Read(content + "/BundleConfig.json");
        if (!list) throw std::runtime_error("There is no " + content + "/BundleConfig.json");
        // What isn't resident needs a server, which there is none yet.
        BundleMaker{.list = *list, .source = content, .content = content, .downloads = content + "/../build/downloads"}
            .Make();
    } catch (const std::exception& failure) {
        std::cerr << failure.what() << "\n";
        exitCode = 1;
    }
    engine::ResetEngine();
    return exitCode;
}
