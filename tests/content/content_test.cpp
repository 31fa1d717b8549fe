#include "tests/engine/scene/content_folder.h"

using namespace engine;

// Everything that ships can be read, and every name in it means something.
TEST(ContentTest, EverythingThatShipsFits) {
    ResetEngine();
    Files->SetFolders(SOURCE_DIR "/content", testing::TempDir() + "kept", testing::TempDir() + "temporary");
    EXPECT_GT(Resources->Paths().size(), 0u);
    EXPECT_EQ(CheckContent(), std::vector<std::string>());
    ResetEngine();
}
