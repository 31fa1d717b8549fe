#include "app/config/quality_config.h"
#include "engine/animation/animator.h"
#include "engine/scene/template.h"
#include "tests/engine/scene/content_folder.h"
#include "tests/support/source_dir.h"

using namespace engine;

// Every figure that ships plays every state: its clips find all parts that they move, and each event calls something
// that exists.
TEST(Figures, HaveAllThatTheirClipsMove) {
    ResetEngine();
    Files->SetFolders(SourceDir("/content"), testing::TempDir() + "kept", testing::TempDir() + "temporary");
    LogLines log;
    // It tells which device this is.
    QualityConfig::Current();
    int played = 0;
    for (auto& from : Resources->LoadFolder<Template>("")) {
        // These start the game, and take their figures from templates.
        if (from->Path().starts_with("Scenes/")) continue;
        if (!from->Root().FindBelow<Animator>(Self::Include, Hidden::Include)) continue;
        // How the template was read is the business of another test.
        log.Take();
        auto figure = Instantiate(from);
        for (auto& animator : figure->FindAllBelow<Animator>()) {
            if (!animator->GetController()) continue;
            auto& layers = animator->GetController()->Layers();
            for (std::size_t layer = 0; layer < layers.size(); layer++)
                for (auto& state : layers[layer].states) {
                    animator->Play(state.name, int(layer), 0);
                    RunFrames(1);
                    played++;
                    for (auto& event : state.clip->Events)
                        EXPECT_TRUE(std::ranges::any_of(
                            Type::All(), [&](const Type* type) { return type->FindOperation(event.operation); }))
                            << from->Path() << ", " << state.name << ": " << event.operation;
                }
        }
        auto lines = log.Take();
        // Without a story these bars go by themselves.
        std::erase(lines, "Letterbox menu left in limbo. Removing itself.");
        EXPECT_EQ(lines, std::vector<std::string>()) << from->Path();
        DestroyNow(figure);
    }
    EXPECT_GT(played, 0);
    ResetEngine();
}
