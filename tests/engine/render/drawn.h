#pragma once
#include "engine/render/camera.h"
#include "engine/render/renderer.h"
#include "engine/render/screen.h"
#include "tests/engine/scene/content_folder.h"

// A test that looks at what is drawn, without a display. Its content folder holds the layers of the game and the
// pictures of tests/engine/render/art as "Art/…".
class DrawnTest : public ContentFolderTest {
protected:
    DrawnTest(int width = 1280, int height = 720);

    // A camera 10 units before the middle. It shows 7.2 units from top to bottom, so at a height of 720 a design pixel
    // is one on the screen.
    engine::Ref<engine::Camera> MakeCamera();
    engine::Ref<engine::Sprite> MakeSprite(const std::string& picture, engine::Vector3 position,
                                           const std::string& layer = "Default", int order = 0);

    // Compares the screen with tests/engine/render/pictures/NAME.png. Differences as drivers have them are allowed; of
    // others the present picture is kept in the temporary folder. With KEEP_PICTURES=1 in the environment it becomes
    // the new reference: look at it before.
    void ExpectPicture(const std::string& name);

    // The pixels of a row of the screen. Rows are counted from the top.
    std::vector<engine::Color> Row(int y);

    engine::Color PixelAt(int x, int y) { return Row(y)[std::size_t(x)]; }
};
