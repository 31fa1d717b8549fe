/*
 * Draws a scene in an offscreen window and judges it by its pixels. The constructor fills the
 * test's content folder and opens the window, and the two Make functions put a camera and sprites
 * into the scene. ExpectPicture and Row then save a screenshot and read it back through ReadPng,
 * the one to compare it with a stored reference, the other to hand out one line of colours.
 */
#include "tests/engine/render/drawn.h"
#include "engine/platform/device.h"
#include "engine/platform/window.h"
#include "engine/render/drawing.h"
#include "engine/render/photo.h"
#include "tests/support/source_dir.h"

#include <cstdlib>

using namespace engine;

DrawnTest::DrawnTest(int width, int height) {
    // SDL looks at this variable when its video starts, so it has to be set before the window
    // opens.
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    std::filesystem::copy(SourceDir("/content/Layers.json"), folder);
    std::filesystem::copy(SourceDir("/tests/engine/render/art"), folder + "/Art");
    Device->ScreenWidth = width;
    Device->ScreenHeight = height;
    Window->Open("Test");
}

Ref<Camera> DrawnTest::MakeCamera() {
    auto camera = Make("Camera")->Add<Camera>();
    // Size is half of the visible height: 2 * 3.6 units on 720 pixels make 100 pixels a unit, so a
    // width of 1280 shows x from -6.4 to 6.4.
    camera->Object().SetPosition({0, 0, -10});
    camera->Size = 3.6f;
    camera->Background = {0.4f, 0.65f, 0.6f, 1};
    return camera;
}

Ref<Sprite> DrawnTest::MakeSprite(const std::string& picture, Vector3 position, const std::string& layer, int order) {
    auto sprite = Make(picture)->Add<Sprite>();
    sprite->Object().SetPosition(position);
    sprite->SetImage(Resources->Load<Picture>("Art/" + picture));
    sprite->SetSortingLayer(layer);
    sprite->SetSortingOrder(order);
    return sprite;
}

namespace {

Pixels ReadPng(const std::string& path) {
    auto bytes = Files->Read(path);
    return bytes ? Drawing(*bytes, path).Draw(0, 0) : Pixels();
}

// Edges may fall a little to either side: a pixel fits when the reference has one like it in its place or beside it.
int CountDifferences(const Pixels& seen, const Pixels& wanted) {
    // Both pictures must have the same size, as the width of the one also finds the rows of the
    // other.
    int count = 0;
    for (int y = 0; y < seen.height; y++)
        for (int x = 0; x < seen.width; x++) {
            auto* pixel = &seen.rgba[std::size_t(y * seen.width + x) * 4];
            bool fits = false;
            for (int nextY = std::max(y - 1, 0); nextY <= std::min(y + 1, seen.height - 1) && !fits; nextY++)
                for (int nextX = std::max(x - 1, 0); nextX <= std::min(x + 1, seen.width - 1) && !fits; nextX++) {
                    auto* other = &wanted.rgba[std::size_t(nextY * seen.width + nextX) * 4];
                    fits = std::abs(pixel[0] - other[0]) <= 12 && std::abs(pixel[1] - other[1]) <= 12 &&
                           std::abs(pixel[2] - other[2]) <= 12;
                }
            count += !fits;
        }
    return count;
}

}

void DrawnTest::ExpectPicture(const std::string& name) {
    std::string reference = SourceDir("/tests/engine/render/pictures/") + name + ".png",
                present = testing::TempDir() + name + ".png";
    ASSERT_TRUE(SaveScreenshot(present));
    // Any value counts, even an empty one. The copy is made before the reference is read, so the
    // picture is then compared with itself.
    if (std::getenv("KEEP_PICTURES"))
        std::filesystem::copy_file(present, reference, std::filesystem::copy_options::overwrite_existing);
    Pixels seen = ReadPng(present), wanted = ReadPng(reference);
    ASSERT_EQ(std::pair(seen.width, seen.height), std::pair(wanted.width, wanted.height)) << present;
    EXPECT_LE(CountDifferences(seen, wanted), 40) << "Compare " << present << " with " << reference;
    // HasFailure covers the whole test, so a check that failed earlier keeps the picture too.
    if (!HasFailure()) std::filesystem::remove(present);
}

std::vector<Color> DrawnTest::Row(int y) {
    std::string path = folder + "_row.png";
    // ASSERT_TRUE can't stand here, as it returns without a value.
    EXPECT_TRUE(SaveScreenshot(path));
    Pixels seen = ReadPng(path);
    std::filesystem::remove(path);
    std::vector<Color> row;
    // With four bytes a pixel, row 360 of a screen 1280 wide starts at byte 1843200.
    for (auto *pixel = &seen.rgba[std::size_t(y * seen.width) * 4], *end = pixel + seen.width * 4; pixel != end;
         pixel += 4)
        row.push_back({float(pixel[0]) / 255, float(pixel[1]) / 255, float(pixel[2]) / 255, float(pixel[3]) / 255});
    return row;
}
