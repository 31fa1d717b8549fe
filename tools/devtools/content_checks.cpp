// Checks of what the game ships.
#include "app/config/levels_resource_manager.h"
#include "app/game/level_filter.h"
#include "board/rules/areas/starting_colors.h"
#include "board/rules/board_model.h"
#include "core/log/assert.h"
#include "core/text/localize.h"
#include "engine/base/text.h"
#include "engine/render/text/label.h"
#include "engine/testing/integration_test.h"
#include "tools/devtools/tests/test_util.h"

namespace {

// Lists the labels that don't follow the player's language: in the scene, and in the screens that each player sees. Some
// are set by code, so this only reports.
class LocalizationTest : public engine::IntegrationTest {
    void OnStart() override {
        // What is hidden does nothing.
        auto screens = Object().AddChild("Screens");
        screens->SetActive(false);
        for (auto screen : {"Menus/MainMenu", "Menus/PregameMenu", "Board/InGameUI"})
            engine::Instantiate(engine::Resources->Load<Template>(screen), screens);
        TestIfNoLocalizedLabels();
        Pass();
    }
    // A label that code writes is empty, or has a number to show its size.
    static bool FollowsTheLanguage(const engine::Label& label) {
        auto localize = label.Object().Find<Localize>();
        bool hasLetters = engine::ToUpper(label.Text()) != engine::ToLower(label.Text());
        return localize && (localize->Term != "-" || !hasLetters);
    }
    void TestIfNoLocalizedLabels() {
        int found = 0;
        for (auto& label : engine::FindComponents<engine::Label>(Hidden::Include)) {
            if (FollowsTheLanguage(*label)) continue;
            found++;
            std::string path = label->Object().Name();
            for (auto parent = label->Object().Parent(); parent; parent = parent->Parent())
                path = parent->Name() + "->" + path;
            Log::Warning(this, "Please localize this text and its font with Localize:\n" + path);
        }
        Log::Info(this, "{0} labels aren't localized", found);
    }
};
const Register<LocalizationTest> localization("LocalizationTest");

// Pieces of one group get one colour, whichever it is.
class RandomColorShadeTest : public engine::IntegrationTest {
    void OnStart() override {
        auto board = BoardModel::CreateSimpleBoard(9);

        for (int x = 0; x < 4; x++)
            for (int y : {0, 1}) {
                TestUtil::CreateBlockFromName(board.get(), x, y, "random");
                board->StartingColors.AddToRandomGroup(x, {x, y});
            }
        board->StartingColors.ReplaceAnyBlocks(*LevelDefinition::DefaultColorRatios());
        auto color = [&](int x, int y) { return board->GetSwappableBlock(x, y)->Color; };
        for (int x = 0; x < 4; x++)
            if (color(x, 0) != color(x, 1) || color(x, 0) == BlockColors::NONE)
                Fail("There were color mismatches in the same random colored group");
        Pass();
    }
};
const Register<RandomColorShadeTest> randomColorShade("RandomColorShadeTest");

// Whoever reads little of a level still knows its type.
class LevelFilterTest : public engine::IntegrationTest {
    void OnStart() override {
        auto plain = LevelsResourceManager::GetLevelsJson();
        std::erase_if(plain, [](auto& text) { return !IsLevel(text->FileName()); });
        Compare(plain, false);
        Compare(LevelsResourceManager::GetLevelsJsonCompressed(), true);
        Pass();
    }
    // They are named by world and number: "12_3".
    static bool IsLevel(std::string_view name) {
        auto parts = engine::Split(name, '_');
        return parts.size() > 1 && engine::ToInteger(parts[0]) && engine::ToInteger(parts[1]);
    }
    static void Compare(const LevelsResourceManager::Texts& levels, bool isCompressed) {
        for (std::size_t i = 0; i < levels.size(); i++) {
            auto& text = levels[i]->Content;
            auto lite = LevelFilterUtils::FromJsonLite(text, isCompressed)->GetLevelType();
            auto full = LevelDefinition::FromJson(text, isCompressed, levels[i]->Path())->GetLevelType();
            Assert::That(lite == full, "Tested level {0}{1}, lite version ({2}) differed from expected version ({3}).",
                         i, isCompressed ? " compressed" : "", lite, full);
        }
    }
};
const Register<LevelFilterTest> levelFilter("LevelFilterTest");
}
