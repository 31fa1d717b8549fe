/*
 * Paints on the land in the TexturePainter scene with scripted mouse input and judges the result
 * by reading the map's pixels back. SetUp opens a small offscreen window and loads the scene, Play
 * runs a script and lets the paint settle, and Difference compares two readings. The tests cover
 * undo, the merging of dabs, the panel, memory, saving and the camera.
 */
#include "engine/input/input.h"
#include "engine/platform/device.h"
#include "engine/platform/window.h"
#include "engine/render/camera.h"
#include "engine/render/photo.h"
#include "engine/render/screen.h"
#include "engine/render/text/label.h"
#include "engine/scene/scenes.h"
#include "tests/engine/base/log_lines.h"
#include "tests/engine/platform/folders.h"
#include "tests/support/allocations.h"
#include "tools/devtools/texture_painter.h"

namespace {
class TexturePainterTest : public FolderTest {
protected:
    void SetUp() override {
        // The driver is chosen through the environment, so this must come before the window is
        // opened.
        setenv("SDL_VIDEODRIVER", "offscreen", 1);
        // Each frame is drawn without a chip, so it shall be small.
        engine::Device->ScreenWidth = 320;
        engine::Device->ScreenHeight = 180;
        engine::Window->Open("Test");
        ASSERT_TRUE(engine::LoadScene("TexturePainter"));
        engine::RunFrames(1);
        painter = engine::FindComponent<TexturePainter>();
        ASSERT_TRUE(painter);
        // A small map keeps drawing and reading back quick. The frames after it let the painter
        // take up the new size.
        painter->MapSize = 128;
        engine::RunFrames(3);
    }
    static void Play(const std::string& script) {
        engine::Input->Play(script);
        engine::RunUntil([] { return !engine::Input->Playing(); });
        // The script's end is not yet the end of painting: these frames bring the last dabs into
        // the map.
        engine::RunFrames(3);
    }
    using Bytes = std::vector<std::uint8_t>;
    Bytes Map() { return painter->Map()->ReadPixels(); }
    static int Difference(const Bytes& a, const Bytes& b) {
        int most = 0;
        // Gives the largest difference of any byte, not a sum, so 0 means identical. The bytes
        // become int before subtracting, so a negative result is no trouble. b must be at least as
        // long as a.
        for (std::size_t i = 0; i < a.size(); i++) most = std::max(most, std::abs(a[i] - b[i]));
        return most;
    }
    LogLines log;
    Ref<TexturePainter> painter;
};

TEST_F(TexturePainterTest, TheOldestOfElevenStrokesStays) {
    auto before = Map();
    Play("drag 125 75 130 75 0.1");
    auto first = Map();
    EXPECT_GT(Difference(first, before), 100);
    for (int i = 1; i <= 10; i++) {
        auto y = std::to_string(75 + 4 * i);
        Play("drag 150 " + y + " 175 " + y + " 0.1");
    }
    log.Take();
    // Ten steps can be undone. The eleventh call finds nothing and logs it, so the first stroke
    // remains in the map.
    for (int i = 0; i < 11; i++) painter->Undo();
    engine::RunFrames(3);
    EXPECT_EQ(Difference(Map(), first), 0);
    EXPECT_EQ(log.Take(), std::vector<std::string>{"No more steps left to Undo"});
}

TEST_F(TexturePainterTest, AThousandDabsBecomeTheGround) {
    painter->SetBrushSize(0.15f);
    // The script never lets go of the button, so dabs keep coming while the modes change below.
    Play("press 125 75\nwait 0.2\nmove 175 105");
    // Both channels have something to lose.
    painter->SetBrushMode(PainterBrushMode::ALPHA);
    painter->SetAlphaValue(0.3f);
    engine::RunFrames(20);
    painter->SetBrushMode(PainterBrushMode::PAINT);
    ASSERT_TRUE(engine::RunUntil([&] { return painter->BrushCount() >= TexturePainter::MAX_BRUSH_COUNT; }));
    // Stops new dabs, so that the count after the next frame shows whether the old ones were
    // merged.
    painter->IsActive = false;
    engine::RunFrames(1);
    // By now the dabs are gone.
    EXPECT_EQ(painter->BrushCount(), 0);
    auto before = Map();
    engine::RunFrames(3);
    // Once merged, the ground must stay put. One step per channel is allowed for rounding.
    EXPECT_LE(Difference(Map(), before), 1);
    auto lines = log.Take();
    ASSERT_FALSE(lines.empty());
    // Merging takes the undo steps with it, so the warning comes here and Undo has nothing left.
    EXPECT_TRUE(lines.back().starts_with("<color=red>Warning</color>: Undo stack cleared"));
    painter->Undo();
    EXPECT_EQ(log.Take(), std::vector<std::string>{"No more steps left to Undo"});
}

TEST_F(TexturePainterTest, APressOnThePanelPaintsNothing) {
    auto before = Map();
    // The drag begins on the panel and ends over the land. Where the press began decides, so the
    // land stays bare.
    Play("drag 25 150 150 75 0.2");
    EXPECT_EQ(painter->BrushCount(), 0);
    EXPECT_EQ(Difference(Map(), before), 0);
}

TEST_F(TexturePainterTest, PaintingTakesNoMoreMemoryWithTime) {
    // The first frames may still set things up, so the measure is taken after them.
    engine::RunFrames(30);
    auto textures = engine::LastDraw().textures;
    auto bytes = allocations::LiveBytes();
    engine::RunFrames(300);
    EXPECT_EQ(engine::LastDraw().textures, textures);
    EXPECT_LE(allocations::LiveBytes() - bytes, 1000);
}

TEST_F(TexturePainterTest, SavesTheLandOnlyWhenAllowed) {
    // The folders are changed after the scene was loaded, because loading needs the real content.
    engine::Files->SetFolders(folder + "/content", folder + "/kept", folder + "/temporary");
    auto path = folder + "/" + painter->BakeTexturePath;
    painter->SaveTexture();
    EXPECT_FALSE(engine::Files->Exists(path));
    painter->BakeToDiffuse = true;
    painter->SaveTexture();
    EXPECT_GT(engine::Files->Size(path), 3000);
    painter->BakeTexturePath = "";
    log.Take();
    painter->SaveTexture();
    EXPECT_EQ(log.Take(), std::vector<std::string>{"Skipping Bake Texture because path field empty"});
}

TEST_F(TexturePainterTest, ASliderChoosesTheGroundThatIsPainted) {
    auto panel = engine::FindComponent<TexturePainterGUI>();
    EXPECT_EQ(panel->RLabel->Text(), "1.00");
    panel->GSlider->Set(0.75f);
    // The sliders exclude each other: raising green takes red from 1.00 down to 0.
    EXPECT_EQ(panel->RSlider->Value(), 0);
    EXPECT_EQ(panel->RLabel->Text() + panel->GLabel->Text() + panel->BLabel->Text(), "0.000.750.00");
    Play("drag 150 75 175 75 0.1");
    auto map = Map();
    // The paint is green alone.
    int green = 0, red = 0;
    // Four bytes make a pixel, red first and green second. The same count after Undo is subtracted
    // below, so just the stroke is left in the sums.
    for (std::size_t i = 0; i < map.size(); i += 4) {
        green += map[i + 1] > 100;
        red += map[i] > 100;
    }
    painter->Undo();
    engine::RunFrames(3);
    map = Map();
    for (std::size_t i = 0; i < map.size(); i += 4) {
        green -= map[i + 1] > 100;
        red -= map[i] > 100;
    }
    EXPECT_GT(green, 100);
    EXPECT_LE(red, 0);
}

TEST_F(TexturePainterTest, TheCameraStaysAroundTheLand) {
    // Nobody has to see it.
    engine::Window->Close();
    auto eye = engine::FindComponent<TexturePainterCameraController>();
    auto away = [&] { return engine::Distance(eye->Object().Position(), eye->target->Position()); };
    // Forty turns go well past the nearest distance, so what is measured after the easing is the
    // limit, 0.6 here and 20 the other way.
    for (int i = 0; i < 40; i++) engine::Input->ReportWheel(10), engine::RunFrames(5);
    engine::RunSeconds(3);
    EXPECT_NEAR(away(), 0.6f, 0.01f);
    for (int i = 0; i < 40; i++) engine::Input->ReportWheel(-10), engine::RunFrames(5);
    engine::RunSeconds(3);
    EXPECT_NEAR(away(), 20, 0.1f);
    // Two long drags in one direction push the pitch against its limit.
    Play("hold alt\ndrag middle 150 175 150 2 0.5\ndrag middle 150 175 150 2 0.5\nfree alt");
    EXPECT_GE(eye->Pitch(), -80);
    EXPECT_LE(eye->Pitch(), 80);
}
}
