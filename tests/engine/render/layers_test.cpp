/*
 * Pins the numbers of the layers in the game's own content folder, with the engine reset before
 * and after.
 */
#include "engine/render/layers.h"
#include "tests/engine/scene/content_folder.h"
#include "tests/support/source_dir.h"

using namespace engine;

// Masks and stored orders count on these.
TEST(LayersTest, KeepTheirPlaces) {
    ResetEngine();
    Files->SetFolders(SourceDir("/content"), testing::TempDir() + "kept", testing::TempDir() + "temporary");
    EXPECT_EQ(Layers->Object("Default"), 0);
    EXPECT_EQ(Layers->Object("Board"), 8);
    EXPECT_EQ(Layers->Object("Bord"), -1);
    // Default is bit 0 and Board bit 8, so 1 + 256 = 0x101; the unknown name adds no bit.
    EXPECT_EQ(MaskOf({"Default", "Board", "Bord"}), 0x101u);
    int last = -1;
    for (auto name : {"Default", "Background", "GamePieceLast", "GamePieceUnder", "GamePiece", "GamePieceOver",
                      "Foreground", "Foreground2", "Booster", "UI", "FTUE", "AboveFTUE"})
        EXPECT_EQ(Layers->Sorting(name), ++last) << name;
    // An unknown sorting layer counts as the first one, while an unknown object layer gives -1.
    EXPECT_EQ(Layers->Sorting("Middle"), 0);
    EXPECT_EQ(Layers->SortingName(4), "GamePiece");
    EXPECT_EQ(Layers->SortingName(99), "");
    ResetEngine();
}
