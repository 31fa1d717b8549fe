/*
 * Turns textures and whole frames into PNG or JPEG bytes and decodes them again through a drawing
 * to compare pixels. The first test has no window, so it encodes straight from a texture and
 * expects no frame. The second lets a routine capture one drawn frame, then probes the same places
 * in both formats.
 */
#include "engine/base/routine.h"
#include "engine/render/drawing.h"
#include "engine/render/photo.h"
#include "tests/engine/render/drawn.h"

using namespace engine;

namespace {

// What a picture file shows, with colours multiplied by their alpha.
std::vector<std::uint8_t> Shown(const std::string& file) { return Drawing(file, "photo").Draw(0, 0).rgba; }

// Each corner has a colour of its own, so that nothing can be turned or mirrored.
const std::vector<std::uint8_t> corners{255, 0, 0, 255, 0, 255, 0, 255, 0, 0, 255, 255, 200, 100, 50, 0};

TEST(Photo, WorksWithoutADisplay) {
    ResetEngine();
    auto texture = Texture::FromPixels(2, 2, corners);
    auto shown = Shown(EncodePng(*texture));
    // Three opaque pixels, 12 bytes, come back unchanged. The fourth has alpha 0, so multiplying
    // loses its colour and only its alpha can be compared.
    EXPECT_EQ(std::vector(shown.begin(), shown.begin() + 12), std::vector(corners.begin(), corners.begin() + 12));
    EXPECT_EQ(shown[15], 0);
    EXPECT_FALSE(CaptureFrame());
}

class PhotoTest : public DrawnTest {
protected:
    // Writes through the pointer after the frame has ended, so the caller's variable must live
    // until then.
    static Routine TakePhoto(std::shared_ptr<Texture>* photo) {
        co_await EndOfFrame();
        *photo = CaptureFrame();
    }
};

TEST_F(PhotoTest, ShowsTheFinishedFrameAsPngAndJpeg) {
    MakeCamera();
    auto texture = Texture::FromPixels(2, 2, corners);
    auto sprite = Make("corners")->Add<Sprite>();
    sprite->SetImage(Picture::From(texture));
    sprite->Object().SetLocalScale({100, 100, 1});
    std::shared_ptr<Texture> photo;
    Start(Nobody, &TakePhoto, &photo);
    RunFrames(1);
    ASSERT_TRUE(photo && photo->Width() == 1280 && photo->Height() == 720);

    auto at = [&](const std::vector<std::uint8_t>& pixels, int x, int y) {
        auto* pixel = &pixels[std::size_t(y * 1280 + x) * 4];
        return Vector3(pixel[0], pixel[1], pixel[2]);
    };
    auto png = Shown(EncodePng(*photo));
    auto jpeg = Shown(EncodeJpeg(*photo, 95));
    for (auto& pixels : {png, jpeg}) {
        ASSERT_EQ(pixels.size(), 1280u * 720 * 4);
        // The probes lie 80 pixels to each side of the middle (640, 360), one per opaque corner.
        // The tolerance leaves room for what JPEG loses.
        EXPECT_LT(Distance(at(pixels, 560, 280), Vector3(255, 0, 0)), 12);
        EXPECT_LT(Distance(at(pixels, 720, 280), Vector3(0, 255, 0)), 12);
        EXPECT_LT(Distance(at(pixels, 560, 440), Vector3(0, 0, 255)), 12);
        EXPECT_LT(Distance(at(pixels, 10, 10), Vector3(102, 166, 153)), 12) << "the background";
    }

    // By now this one is on the graphics chip only.
    auto shown = Shown(EncodePng(*texture));
    EXPECT_EQ(std::vector(shown.begin(), shown.begin() + 12), std::vector(corners.begin(), corners.begin() + 12));
}
}
