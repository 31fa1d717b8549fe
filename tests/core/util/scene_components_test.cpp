/*
 * Checks two components that act on objects over time, and the wording of ages and countdowns.
 * Locks and fades are driven by running the engine for frames or seconds and then reading
 * positions and alphas. The wording is tested against a stopped wall clock with the shipped terms,
 * because the names of the units come from the language files.
 */
#include "core/text/script_localization.h"
#include "core/util/components/lock_properties.h"
#include "core/util/components/ss_canvas.h"
#include "core/util/time.h"
#include "core/util/time_formatting.h"
#include "engine/base/clock.h"
#include "engine/render/mesh.h"
#include "engine/render/text/label.h"
#include "tests/engine/scene/content_folder.h"
#include "tests/support/source_dir.h"

namespace {
using engine::Vector3;
class SceneComponentsTest : public ContentFolderTest {};

TEST_F(SceneComponentsTest, ALockedObjectStaysWhereItBegan) {
    for (bool isLocal : {false, true}) {
        auto parent = Make("Parent"), child = parent->AddChild("Child");
        child->SetLocalPosition({1, 2, 3});
        auto lock = child->Add<LockProperties>();
        lock->IsLocal = isLocal;
        lock->Scale = true;
        engine::RunFrames(2);
        // The position is not locked yet and may change, while the scale is locked and has to
        // return from 7 to 1.
        child->SetLocalPosition({5, 5, 5});
        child->SetLocalScale(7);
        // The value at the start counts, not the one at the switch.
        lock->Position = true;
        parent->SetPosition({10, 0, 0});
        engine::RunFrames(1);
        // A local lock moves with the parent: 1 + 10 = 11. A lock in world space holds the child
        // at x = 1 wherever the parent goes.
        EXPECT_EQ(child->Position(), isLocal ? Vector3(11, 2, 3) : Vector3(1, 2, 3));
        EXPECT_EQ(child->LocalScale(), Vector3(1, 1, 1));
    }
}

TEST_F(SceneComponentsTest, AGroupFadesTogether) {
    Write("Shaders/Mist.shader", "uniform float _Alpha;\nvec4 Paint() { return vec4(_Alpha); }");
    auto group = Make("Group");
    auto sprite = group->AddChild("Sprite")->Add<engine::Sprite>();
    auto text = group->AddChild("Text")->Add<engine::Label>();
    // The group has to reach inactive children as well, or they would appear with a stale alpha
    // once shown.
    text->Object().SetActive(false);
    auto mesh = group->AddChild("Mesh")->Add<engine::MeshView>();
    mesh->SetSharedMaterial(engine::Material::Make("Mist"));
    auto fade = group->Add<SSCanvas>();
    auto alphas = [&] {
        return std::vector<float>{sprite->Alpha(), text->Alpha(), mesh->SharedMaterial()->Float("_Alpha")};
    };
    EXPECT_EQ(alphas(), std::vector<float>(3, 1));
    // A step of 0.005 is too small to be passed on to the renderers.
    fade->SetAlpha(0.995f);
    EXPECT_EQ(alphas(), std::vector<float>(3, 1));
    fade->FadeToAlpha(0);
    engine::RunSeconds(0.25f);
    fade->FadeToAlpha(1);
    // A whole fade takes about half a second, so a quarter of a second gets halfway. Turning back
    // continues from there rather than jumping to either end.
    EXPECT_NEAR(fade->CurAlpha, 0.5f, 0.05f);
    // What a pool takes back and hands out again is opaque and stays so.
    fade->FadeToAlpha(0);
    fade->OnDespawned();
    fade->OnSpawned();
    engine::RunSeconds(1);
    EXPECT_EQ(alphas(), std::vector<float>(3, 1));
}

TEST_F(SceneComponentsTest, TimesAreShort) {
    constexpr std::int64_t minute = 60, hour = 3600, day = 86400, now = 1'800'000'000;
    engine::Files->SetFolders(SourceDir("/content"), folder + "_kept", folder + "_temporary");
    engine::Time->SetZone("UTC");
    engine::Time->SetStepped(true); // a slow machine takes a second to read the texts
    engine::Time->SetWallTime(now * 1000);
    auto at = [](std::int64_t seconds) { return CGUtil::GetDateTimeFromSeconds(seconds); };
    struct {
        std::int64_t length;
        // At most two units are shown, and a zero one is left out: 9 days are "1 wk 2 d", 14 days
        // "2 wk". Ages leave seconds out, so 61 seconds read "1 min" and 40 read as nothing, while
        // a countdown shows them.
        const char *age, *left;
    } cases[] = {{9 * day, "1 wk 2 d", "1 wk 2 d"},
                 {14 * day, "2 wk", "2 wk"},
                 {day + 5 * hour, "1 d 5 hr", "1 d 5 hr"},
                 {3 * hour, "3 hr", "3 hr"},
                 {hour + minute, "1 hr 1 min", "1 hr 1 min"},
                 {minute, "1 min", "1 min"},
                 {61, "1 min", "1 min 1 s"},
                 {40, "", "40 s"},
                 {0, "", ""},
                 {-day, "", ""}};
    for (auto [length, age, left] : cases) {
        // An age lies before now and a countdown after it. The negative length swaps the two, and
        // both then give an empty text.
        EXPECT_EQ(TimeFormatting::MessageDisplayTime(at(now - length)), age) << length;
        EXPECT_EQ(TimeFormatting::CountdownDisplayTime(at(now + length)), left) << length;
    }
    ScriptLocalization::SetCurrentLanguage("German");
    EXPECT_EQ(TimeFormatting::MessageDisplayTime(at(now - day - 5 * hour)), "1 T. 5 Std.");
}
}
