/*
 * Checks the lists of animals and outfits that ship: ids must be unique, and the figures that an
 * animal names must exist and hold an AnimalBase. The config uses bare names ending in .prefab,
 * while the files are templates in folders, so a table from one form to the other is built first.
 */
#include "animals/animal_base.h"
#include "app/config/animals/animal_config.h"
#include "app/config/animals/outfit_config.h"
#include "engine/scene/template.h"
#include "tests/engine/platform/folders.h"
#include <map>

namespace {

// The animals that ship, and what they wear.
class AnimalContentTest : public FolderTest {
protected:
    // Of all lists together.
    template <class... Entries> static void ExpectOwnIds(const std::vector<Entries>&... lists) {
        // One map for all lists given, so an id is also caught when two lists share it. The map is
        // sorted: with ids 1, 2 and 7 the message proposes 8.
        std::map<int, std::vector<std::string>> names;
        auto add = [&](auto& list) {
            for (auto& entry : list) names[entry.ID].push_back(entry.Name);
        };
        (add(lists), ...);
        for (auto& [id, owners] : names)
            EXPECT_EQ(owners.size(), 1u) << owners[0] << " and " << owners.back() << " have the same id, " << id
                                         << ". The new one can have " << names.rbegin()->first + 1;
    }
};

// Players would have both or neither.
TEST_F(AnimalContentTest, NobodySharesAnId) {
    ExpectOwnIds(AnimalConfig::instance()->AnimalList, AnimalConfig::instance()->BoardAnimals);
    ExpectOwnIds(AnimalOutfitConfig::instance()->OutfitList);
}

// The game looks for these names only when somebody is to come, and goes on without him.
TEST_F(AnimalContentTest, EachAnimalHasItsFigures) {
    // By their bare names.
    std::map<std::string, std::string> templates;
    // Figures/Birds/Owl.template is entered as Owl.prefab, with the value Figures/Birds/Owl, which
    // is what Load takes.
    for (auto& path : engine::Resources->Paths("Figures"))
        if (auto name = path.substr(path.rfind('/') + 1); name.ends_with(".template"))
            templates[name.substr(0, name.rfind('.')) + ".prefab"] = path.substr(0, path.rfind('.'));
    for (auto& animal : AnimalConfig::instance()->AnimalList)
        for (auto& [field, prefab] : {std::pair("HiResPrefabName", animal.HiResPrefabName),
                                      {"HiResWorldPrefabName", animal.HiResWorldPrefabName},
                                      {"LoResPrefabName", animal.LoResPrefabName},
                                      {"CutscenePrefabName", animal.CutscenePrefabName}}) {
            // A name that isn't found gives a null figure, so the check fails with its message and
            // the other names are still tried.
            auto found = templates.find(prefab);
            auto figure = found == templates.end() ? nullptr : engine::Resources->Load<engine::Template>(found->second);
            EXPECT_TRUE(figure && figure->Root().Find<AnimalBase>())
                << animal.Name << ": " << field << " in content/AnimalConfig.record names " << prefab
                << ", which is no figure in content/Figures";
        }
}
}
