// The game itself: opens its window, loads the first scene and runs until the player leaves.
#include "engine/platform/app.h"
#include "engine/scene/frame.h"
#include "engine/scene/scenes.h"

int main(int count, char** arguments) {
    engine::StartOptions options;
    if (!options.Read(count, arguments)) return 2;
    if (!engine::LoadScene(options.Scene)) return 1;
    int exitCode = engine::App->Run(options);
    engine::ResetEngine();
    return exitCode;
}
