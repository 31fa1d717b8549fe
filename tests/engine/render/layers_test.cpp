#include "engine/platform/files.h"
#include "engine/render/layers.h"
#include "engine/scene/frame.h"
#include <gtest/gtest.h>

using namespace engine;

// The masks and sorting of the game count on these places.
TEST(LayersTest, KeepTheirPlaces) {
    ResetEngine();
    Files->SetFolders(SOURCE_DIR "/content", testing::TempDir() + "kept", testing::TempDir() + "temporary");
    EXPECT_EQ(Layers->Object("Default"), 0);
    EXPECT_EQ(Layers->Object("Board"), 8);
    EXPECT_EQ(Layers->ObjectName(8), "Board");
    EXPECT_EQ(Layers->Object("Cellar"), -1);
    EXPECT_EQ(MaskOf({"Default", "Board", "Cellar"}), 0x101u);
    EXPECT_EQ(Layers->Sorting("Cellar"), 0);
    int last = -1;
    for (auto name : {"Default", "Background", "GamePieceLast", "GamePieceUnder", "GamePiece", "GamePieceOver", "Foreground", "Foreground2", "Booster", "UI",
                      "FTUE", "AboveFTUE"})
        EXPECT_EQ(Layers->Sorting(name), ++last);
    ResetEngine();
}
