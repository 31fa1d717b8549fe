/*
 * Checks which levels a search text finds, by letting the searcher report places in a list and
 * writing them down as digits, with a dot after each report.
 */
#include "engine/ui/text_field.h"
#include "tests/engine/platform/folders.h"
#include "ui/dev/level_searcher.h"

namespace {

TEST_F(FolderTest, LevelsAreFoundByNameAndTag) {
    auto searcher = SceneObject::Make("Search")->Add<LevelSearcher>();
    auto field = searcher->Object().Add<engine::TextField>();
    searcher->InputSpace = &searcher->Object();
    std::string found;
    searcher->LevelSearchDoneEvent.Register(engine::Nobody, [&](const std::vector<int>& places) {
        for (int place : places) found += std::to_string(place);
        found += ".";
    });
    searcher->OnInput();
    EXPECT_EQ(found, "") << "nothing is there to be searched";

    std::vector<Ref<SceneObject>> items{nullptr, SceneObject::Make("no level")};
    for (auto& [name, tags] : std::map<std::string, std::vector<std::string>>{
             {"mt_1", {"Race", "honey jar"}}, {"mt_2", {"race"}}, {"mt_3_ip", {}}, {"mt_4_ip", {"honey"}}}) {
        items.push_back(SceneObject::Make(name));
        items.back()->Add<LevelButton>()->MyTags = tags;
    }
    // The map sorts by name, so mt_1 to mt_4_ip take the places 2 to 5, behind an empty entry and
    // an object without a LevelButton.
    searcher->SetSearchSpace(items);
    struct {
        const char *text, *places;
    } cases[] = {{"", "23."},           {"Race, 2", "3."},    {"honey", "25."},   {"honey,", "2."},
                 {"race&&honey", "2."}, {"_ip, honey", "5."}, {"race&&nuts", "."}};
    // Parts between commas must all match, by name or tag and in either case: "Race, 2" leaves
    // mt_2. An empty text or part drops the names with _ip, so "honey," loses place 5. Finding
    // nothing still reports.
    for (auto [text, places] : cases) {
        found.clear();
        field->SetSilently(text);
        searcher->OnInput();
        EXPECT_EQ(found, places) << text;
    }
    found.clear();
    searcher->FilterTurtleTracks(true);
    searcher->FilterTurtleTracks(false);
    EXPECT_EQ(found, "45.23.");
}
}
