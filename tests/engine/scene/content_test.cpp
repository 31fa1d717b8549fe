/*
 * Fills a content folder with faulty files and checks that each fault gives one line with its file
 * and, where there is one, its line number.
 */
#include "tests/engine/scene/content_folder.h"

using namespace engine;

using BrokenContentTest = ContentFolderTest;

TEST_F(BrokenContentTest, EachBrokenNameIsOneLine) {
    Write("Menus/Good.template", R"({"Probe": {"Name": "good"}})");
    Write("Menus/Bad.template", "{\n\"Probe\": {},\n\"children\": [{\"template\": \"Menus/Godo\"},\n{\"Prode\": {}}]}");
    // "Default" is a layer, "Bord" is none. A name in a list is checked under the key of the list,
    // here "Layers".
    Write("Menus/Low.template", "{\"Sprite\": {\"SortingLayer\": \"Default\"},\n\"children\": [{\"Camera\": "
                                "{\"Layers\": [\"Default\", \"Bord\"]}}]}");
    Write("Levels/1.json", "{\"moves\": 12");
    Write("Sounds/Pop.wave", "");
    // What was logged comes first. Unknown layers and unread files are gathered apart and follow
    // at the end.
    EXPECT_EQ(CheckContent(), (std::vector<std::string>{
                                  "JSON: content/Levels/1.json:1: expected ',' or '}'",
                                  "content/Menus/Bad.template:3: there is no .template .scene file 'Menus/Godo'",
                                  "content/Menus/Bad.template:4: no component is called 'Prode'",
                                  "content/Menus/Low.template:2: there is no layer 'Bord'",
                                  "content/Sounds/Pop.wave: nothing reads such a file",
                              }));
}
