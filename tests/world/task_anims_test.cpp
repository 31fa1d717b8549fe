/*
 * Plays the task animation components on small objects made from template text, and checks how
 * long they say they take, how they look midway and how they end. The tests build their objects
 * through Make, start an animation with PlayAnimation or PlayBounceAnimation, and move the stepped
 * clock on with RunSeconds. The number given to PlayAnimation is a wait in seconds before the
 * motion starts, so the moments checked are that wait plus a part of the animation.
 */
#include "effects/standing_picture.h"
#include "engine/animation/animator.h"
#include "engine/base/clock.h"
#include "engine/platform/files.h"
#include "engine/render/renderer.h"
#include "tests/engine/scene/content_folder.h"
#include "tests/support/source_dir.h"
#include "world/tasks/anim_break.h"
#include "world/tasks/anim_colors.h"
#include "world/tasks/anim_fall.h"
#include "world/tasks/anim_scale.h"

namespace {

// Things with pictures that the components of these templates move.
class TaskAnimsTest : public ContentFolderTest {
protected:
    TaskAnimsTest() {
        engine::Files->SetFolders(SourceDir("/content"), folder + "_kept", folder + "_temporary");
        // Time moves only by what the tests run, so a check at 1.32 s doesn't depend on the speed
        // of the machine.
        engine::Time->SetStepped(true);
    }
    // Joins the fields, a root sprite and the children into one template and returns the T found
    // on the new object. The fields must hold at least one member and no comma at the end, since a
    // comma follows them directly. A child holds a Base at (1, 2, 3) of scale 2 with a Moss on it,
    // and beside it a RockShadow of scale 3.
    template <class T> Ref<T> Make(const std::string& fields, int children = 0) {
        std::string text = "{" + fields + R"(, "Sprite": {"Image": "Pictures/World/Well"}, "children": [)";
        // Each child ends in a comma, the last one too, so this relies on Template::Read accepting
        // a comma before the closing bracket.
        for (int i = 0; i < children; i++)
            text +=
                R"({"children": [{"name": "Base", "position": [1, 2, 3], "scale": 2, "Sprite": {"Image": "Pictures/World/Rock"},
                       "children": [{"name": "Moss", "position": [0, 1], "angles": [0, 0, 30]}]},
                       {"name": "RockShadow", "scale": 3}]},)";
        return engine::Instantiate(Template::Read(text + "]}", "Thing.template"))->template Find<T>();
    }
};

TEST_F(TaskAnimsTest, EachTellsHowLongItTakes) {
    struct Case {
        Ref<AnimBase> anim;
        float length;
    };
    const char* cascade = R"("Delay": 0.5, "ObjectMode": "Multiple", "CascadeDelay": 0.25)";
    auto with = [&](const char* name) { return std::string("\"") + name + "\": {" + cascade + "}"; };
    const Case cases[] = {
        {Make<AnimScale>(with("AnimScale"), 3), 1.5f},     {Make<AnimFall>(with("AnimFall"), 3), 1.7f},
        {Make<AnimBreak>(with("AnimBreak"), 3), 1.5f},     {Make<AnimFade>(with("AnimFade"), 3), 1},
        {Make<AnimEffect>(with("AnimEffect"), 3), 1},      {Make<AnimScale>(with("AnimScale")), 0.75f},
        {Make<AnimWaterTint>(with("AnimWaterTint")), 2.5f}};
    // The wait of 7 is in none of the expected lengths. Three children make AnimScale 0.75 s
    // longer than none, which is three times the CascadeDelay of 0.25.
    for (auto& [anim, length] : cases) EXPECT_FLOAT_EQ(anim->PlayAnimation(7), length) << anim->GetType().Name();
}

// The second call must not start the wait anew: with 2 s the first child would still have no size
// at 1.32 s.
TEST_F(TaskAnimsTest, ThingsGrowOneAfterTheOtherToTheirOwnSize) {
    auto scale = Make<AnimScale>(R"("AnimScale": {"ObjectMode": "Multiple", "CascadeDelay": 0.5})", 2);
    auto size = [&](int child) { return scale->Object().Child(child)->Child("Base")->LocalScale(); };
    scale->PlayAnimation(1);
    // Tasks play it twice, before the first time is over.
    scale->PlayAnimation(2);
    // The size is taken away at once, not only when the wait is over, or the things would be seen
    // before they grow.
    EXPECT_EQ(size(0), Vector3());
    // The first child is 0.32 s into its growth. The second begins 0.5 s after it, at 1.5 s, and
    // has no size yet.
    engine::RunSeconds(1.32f);
    EXPECT_FLOAT_EQ(size(0).y, 2) << "the height is there first";
    EXPECT_LT(size(0).z, 2.3f);
    EXPECT_EQ(size(1), Vector3());
    // At 2.22 s both are done, and back at the Base's own scale of 2 instead of 1.
    engine::RunSeconds(0.9f);
    EXPECT_EQ(size(0), Vector3(2, 2, 2));
    EXPECT_EQ(size(1), Vector3(2, 2, 2));
    EXPECT_EQ(scale->Object().Child(0)->Child("RockShadow")->LocalScale(), Vector3(3, 3, 3));
}

// All four are looked at midway, at 0.25 s, and after their end, at 0.55 s.
TEST_F(TaskAnimsTest, WhatGoesIsHiddenAndWhatTurnsEndsUpright) {
    auto shrinks = Make<AnimScale>(R"("AnimScale": {"ScaleMode": "Out"})");
    auto breaks = Make<AnimBreak>(R"("AnimBreak": {})");
    auto turns = Make<AnimScale>(R"("AnimScale": {"Spin": true}, "angles": [0, 40, 0])");
    auto card = Make<AnimScale>(R"("AnimScale": {"Spin": true}, "StandingPicture": {})");
    for (auto& anim : std::vector<Ref<AnimBase>>{shrinks, breaks, turns, card}) anim->PlayAnimation(0);
    engine::RunSeconds(0.25f);
    EXPECT_TRUE(shrinks->Object().Active());
    EXPECT_NE(breaks->Object().LocalPosition(), Vector3()) << "it shakes";
    // With a StandingPicture the spin goes into the picture's Turn. Without one it is the object
    // itself that turns, from 40 degrees to none at the end.
    EXPECT_NE(card->Object().Find<StandingPicture>()->Turn, engine::Quaternion());
    engine::RunSeconds(0.3f);
    EXPECT_FALSE(shrinks->Object().Active());
    EXPECT_FALSE(breaks->Object().Active());
    EXPECT_EQ(turns->Object().LocalRotation(), engine::Quaternion());
    EXPECT_EQ(card->Object().Find<StandingPicture>()->Turn, engine::Quaternion());
}

TEST_F(TaskAnimsTest, WhatGrowsOutOfNothingKeepsItsShadow) {
    engine::Instantiate(Template::Read(R"({"angles": [31, 180, 0], "Camera": {}})", "Camera.template"));
    auto soup = Make<StandingPicture>(R"("StandingPicture": {"Shadow": "Pictures/World/Shadow"})");
    // The pictures are turned once while the soup is tiny and once at full size. A shadow offset
    // worked out for a scale of 0.01 and then kept would be a hundred times too long at scale 1.
    for (float size : {0.01f, 1.f}) {
        soup->Object().SetLocalScale(size);
        StandingPicture::TurnAll();
    }
    EXPECT_LT(Distance(soup->Object().Child("Shadow")->Position(), soup->Object().Position()), 0.2f);
}

TEST_F(TaskAnimsTest, WhatFallsKeepsItsShapeAndIsHiddenUntilItFalls) {
    auto fall =
        Make<AnimFall>(R"("AnimFall": {"ObjectMode": "Multiple", "FallType": "HEAVY", "AnimDuration": 0.5})", 1);
    auto base = fall->Object().Child(0)->Child("Base");
    // By now the children of Base hang below a node ANIMROOT. Their place in the world must not
    // change by that: Base at (1, 2, 3) with scale 2 puts a Moss at local (0, 1) to (1, 4, 3).
    auto moss = base->Child("ANIMROOT/Moss");
    ASSERT_TRUE(moss);
    EXPECT_EQ(moss->Position(), Vector3(1, 4, 3));
    EXPECT_NEAR(moss->Angles().z, 30, 1e-3f);
    fall->PlayAnimation(0.5f);
    EXPECT_FALSE(base->Active());
    // The fall has begun 0.1 s ago, after the wait of 0.5 s.
    engine::RunSeconds(0.6f);
    EXPECT_TRUE(base->Active());
    EXPECT_GT(moss->Position().y, 8) << "it is still high up";
    // At 1.05 s the wait and the AnimDuration, 0.5 s each, are over.
    engine::RunSeconds(0.45f);
    EXPECT_EQ(moss->Position(), Vector3(1, 4, 3));
    EXPECT_EQ(Logged(), "");
}

// Templates may write them as numbers.
TEST_F(TaskAnimsTest, UnknownWaysToFallAndTurnAreToldOf) {
    // 900 is no known kind. Each component tells of it once, not in every frame, and in the order
    // of the calls.
    Make<AnimFall>(R"("AnimFall": {"FallType": 900})")->PlayAnimation(0);
    Make<AnimScale>(R"("AnimScale": {"Spin": true, "SpinAxis": 900})")->PlayAnimation(0);
    engine::RunSeconds(1);
    EXPECT_EQ(Logged(), "Invalid Fall Anim Type\nSpin axis not found\n");
}

TEST_F(TaskAnimsTest, ThingsFadeInAndHopBackToTheirPlace) {
    auto fade = Make<AnimFade>(R"("AnimFade": {"Duration": 1})");
    auto sprite = fade->Object().Find<engine::Sprite>();
    fade->PlayAnimation(1);
    EXPECT_EQ(sprite->Alpha(), 0);
    // The wait of 1 s is over and half of the Duration has passed, so about half of the alpha is
    // there.
    engine::RunSeconds(1.5f);
    EXPECT_NEAR(sprite->Alpha(), 0.5f, 0.05f);

    auto scale = Make<AnimScale>(R"("AnimScale": {"ObjectMode": "Multiple"})", 1);
    auto base = scale->Object().Child(0)->Child("Base");
    // A bounce may move and stretch the Base on its way, but has to give back exactly the place
    // and scale it found.
    scale->PlayBounceAnimation(true);
    engine::RunSeconds(0.2f);
    EXPECT_GT(base->Position().y, 2.05f);
    EXPECT_NE(base->LocalScale(), Vector3(2, 2, 2));
    engine::RunSeconds(0.5f);
    EXPECT_EQ(base->LocalPosition(), Vector3(1, 2, 3));
    EXPECT_EQ(base->LocalScale(), Vector3(2, 2, 2));
}

}
