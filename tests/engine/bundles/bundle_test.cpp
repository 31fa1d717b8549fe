/*
 * Writes a bundle in memory, reads it back and checks that its text can be loaded while it is open
 * and is gone once it is unloaded. Bytes that are cut short or altered have to throw.
 */
#include "engine/bundles/bundle.h"
#include "tests/engine/platform/folders.h"

using namespace engine;

using BundleFileTest = FolderTest;

TEST_F(BundleFileTest, OnlyAWholeBundleIsRead) {
    BundleWriter writer;
    writer.Add("Owls/Note.txt", "hoot");
    writer.Name("Figures/Lion.svg");
    std::string whole = writer.Bytes();
    auto bundle = Bundle::Read(whole);
    bundle->Open();
    EXPECT_EQ(Resources->Load<Text>("Owls/Note")->Content, "hoot");
    bundle->Unload();
    EXPECT_FALSE(Resources->Has("Owls/Note"));

    for (std::size_t length = 0; length < whole.size(); length++)
        EXPECT_ANY_THROW(Bundle::Read(whole.substr(0, length))) << length;
    // The header states the true length of the index, as in "bundle 1 1\n5", so the damage lies in
    // what follows it.
    auto bytes = [](const std::string& index, const std::string& files = "") {
        return "bundle 1 " + std::to_string(index.size()) + "\n" + index + files;
    };
    // Among these are paths that lead out of the bundle and a size that doesn't fit into 64 bits.
    for (auto& damaged : {whole + "?", bytes("5"), bytes("{}"), bytes(R"([["a.txt"]])"), bytes(R"([["", 0]])"),
                          bytes(R"([["../a.txt", 1]])", "x"), bytes(R"([["/a.txt", 1]])", "x"),
                          bytes(R"([["a.txt", 99999999999999999999]])", "x"), std::string("bundle 1 -1\n[]"),
                          std::string("bundle 2 2\n[]"), std::string("<html>Please sign in</html>\n")})
        EXPECT_ANY_THROW(Bundle::Read(damaged)) << damaged;
}
