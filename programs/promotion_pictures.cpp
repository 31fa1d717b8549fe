// Draws the pictures of the promotions that the stand-in server offers, from the parts of the game's own interface:
//     promotion_pictures backend/pictures/promotions.json backend/downloads/promotions
// They are for a screen of 1080 rows.
#include "core/engine.h"
#include "engine/base/clock.h"
#include "engine/platform/window.h"
#include "engine/render/camera.h"
#include "engine/render/photo.h"
#include "engine/scene/frame.h"
#include "engine/scene/template.h"
#include "engine/ui/canvas.h"
#include "gs/data/data.h"
#include "gs/data/json.h"
#include "programs/usage.h"
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>

using gs::data::Data, gs::data::Dictionary, gs::data::JSON, gs::data::List;

namespace {

// Pixels for a unit.
constexpr float scale = 1.5f;

// How long menus take to arrive.
constexpr float seconds = 1;

// Builds a scene of its own for one picture in one language, renders it into a texture, writes
// that as a PNG and takes the scene down again.
void Draw(const Dictionary& picture, const std::string& path, Dictionary words) {
    auto size = Data::Get<List>(picture, "size");
    engine::Vector2 units{float(size[0].Signed()), float(size[1].Signed())};
    // The size in the list is in units: 400 by 200 becomes 600 by 300 pixels. Fractions are cut
    // off, so 301 units give 451 pixels.
    auto target = engine::RenderTexture::Make(int(units.x * scale), int(units.y * scale));
    auto viewer = engine::SceneObject::Make("Camera");
    // The distance of 10 matches the PlaneDistance of the canvas below.
    viewer->SetPosition({0, 0, -10});
    auto camera = viewer->Add<engine::Camera>();
    camera->Target = target;
    // With an alpha of 0, whatever the parts don't cover stays transparent in the PNG.
    camera->Background = {0, 0, 0, 0};

    std::string text =
        JSON::Stringify(Data::Obj("Canvas", Data::Obj("Mode", "Camera", "PlaneDistance", 10, "ReferenceSize", size),
                                  "children", Data::Get<List>(picture, "parts")));
    // Words are put into the finished JSON text, so a placeholder works in any string of the
    // parts. The 2 stands for the angle brackets: "<title>" takes up 7 characters. The search
    // starts from the front again until none is left.
    for (auto [name, word] : words)
        for (std::size_t at; (at = text.find("<" + std::string(name) + ">")) != text.npos;)
            text.replace(at, name.size() + 2, word.Text());
    auto drawn = engine::Instantiate(engine::Template::Read(text, path));
    // The canvas is in camera mode, so it gets its camera before the first frame runs.
    drawn->Find<engine::Canvas>()->Viewer = camera;
    // The picture is taken only after this, or it would show menus still on their way in.
    engine::RunSeconds(seconds);
    std::ofstream(path, std::ios::binary) << engine::EncodePng(*target);
    engine::Destroy(drawn);
    engine::Destroy(viewer);
    // Lets a frame pass after both were destroyed, before the next picture sets up its scene.
    engine::RunFrames(1);
}

// Draws each picture once for each language, into a folder named after the language: two languages
// and three pictures make six files.
void DrawAll(const std::string& listPath, const std::string& folder) {
    std::ifstream stream(listPath, std::ios::binary);
    auto list = JSON::Parse<Dictionary>(stream);
    for (auto [language, words] : Data::Get<Dictionary>(list, "words")) {
        std::string path = folder + "/" + std::string(language);
        std::filesystem::create_directories(path);
        for (auto [name, picture] : Data::Get<Dictionary>(list, "pictures"))
            Draw(picture.AsDictionary(), path + "/" + std::string(name) + ".png", words.AsDictionary());
    }
}
}

int main(int count, char** arguments) {
    if (count != 3) return ShowUsage(count, arguments, "promotion_pictures LIST.json FOLDER");
    // Nobody has to see them, and no time has to pass.
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    engine::Time->SetStepped(true);
    // The video driver is chosen above because SDL reads that variable when its video starts.
    if (!engine::Window->Open("Pictures")) return 1;
    int exitCode = 0;
    try {
        DrawAll(arguments[1], arguments[2]);
    } catch (const std::exception& failure) {
        std::cerr << arguments[1] << ": " << failure.what() << "\n";
        // The failure is only noted here, so the engine is still reset below. Pictures written
        // before it stay in the folder.
        exitCode = 1;
    }
    engine::ResetEngine();
    return exitCode;
}
