/*
 * Searches the text of the SVG files that ship for elements and attributes that would have no
 * effect, then draws each at 64 by 64 to see that something appears.
 */
#include "engine/platform/files.h"
#include "engine/render/drawing.h"
#include "engine/scene/frame.h"
#include "engine/scene/resources.h"
#include "tests/support/source_dir.h"
#include <gtest/gtest.h>

using namespace engine;

// What the reader of pictures leaves out or draws differently, as docs/pictures.md lists it.
TEST(ContentTest, PicturesUseOnlyWhatIsDrawn) {
    ResetEngine();
    Files->SetFolders(SourceDir("/content"), testing::TempDir() + "kept", testing::TempDir() + "temporary");
    // The space before an attribute keeps " mask=" from matching the end of a longer name, such as
    // data-mask=.
    const char* lost[] = {"<text",    "<use",         "<symbol",       "<image",        "<pattern",
                          "<filter",  "<mask",        "<clipPath",     " clip-path=",   " mask=",
                          " filter=", " visibility=", " fx=",          " fy=",          "rgba(",
                          "hsl(",     "currentColor", " paint-order=", " spreadMethod="};
    for (auto& file : Resources->Paths()) {
        if (!file.ends_with(".svg")) continue;
        std::string text = *Files->Read(Files->Content() + "/" + file);
        for (auto part : lost)
            EXPECT_EQ(text.find(part), text.npos) << "content/" << file << ": '" << part << "' has no effect";
        // The first and the last place are the same only if there is no second one.
        EXPECT_EQ(text.find("<svg"), text.rfind("<svg")) << "content/" << file << " has a picture in the picture";
        Pixels drawn = Drawing(text, file).Draw(64, 64);
        // Alpha counts as well, so a picture in plain black passes.
        EXPECT_TRUE(std::ranges::any_of(drawn.rgba, [](std::uint8_t value) { return value != 0; }))
            << "content/" << file << " shows nothing";
    }
    ResetEngine();
}
